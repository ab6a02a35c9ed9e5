#include "platform/latinkeys.h"

#include <QStringList>

QString latinKeys(const QString &text)
{
    // In their order in the character set: first consonants, vowels, last consonants.
    static const struct {
        char16_t first;
        QStringList keys;
    } letters[] = {
        {u'\u1100', QString("r R s e E f a q Q t T d w W c z x v g").split(' ')},
        {u'\u1161', QString("k o i O j p u P h hk ho hl y n nj np nl b m ml l").split(' ')},
        {u'\u11A8', QString("r R rt s sw sg e f fr fa fq ft fx fv fg a q qt t T d w c z x v g").split(' ')}};
    QString keys;
    for (const QChar letter : text.normalized(QString::NormalizationForm_KD)) { // takes the syllables apart
        QString key = letter;
        for (const auto &[first, of] : letters) key = of.value(letter.unicode() - first, key);
        keys += key;
    }
    return keys;
}
