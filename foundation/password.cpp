#include "foundation/password.h"

#include "platform/sametext.h"

#include <QPasswordDigestor>
#include <QRandomGenerator>

static const QString mark = "pbkdf2:";

static QString hashed(const QString &password, const QByteArray &salt)
{
    const int rounds = 100'000, length = 32;
    const QByteArray key = QPasswordDigestor::deriveKeyPbkdf2(
        QCryptographicHash::Sha256, password.toCaseFolded().toUtf8(), salt, rounds, length);
    return mark + salt + ':' + key.toBase64();
}

QString hashedPassword(const QString &password)
{
    std::array<quint32, 4> salt;
    QRandomGenerator::system()->fillRange(salt.data(), salt.size());
    return hashed(password, QByteArray(reinterpret_cast<const char *>(salt.data()), sizeof salt).toBase64());
}

bool isPassword(const QString &typed, const QString &stored)
{
    if (stored.isEmpty()) return true;
    if (!stored.startsWith(mark)) return sameText(typed, stored);
    return hashed(typed, stored.section(':', 1, 1).toLatin1()) == stored;
}
