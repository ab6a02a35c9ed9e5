#include "platform/inifile.h"

#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/sametext.h"

#include <QDir>
#include <QFileInfo>
#include <QLockFile>

static bool isNamed(const QString &written, const QString &name)
{
    return sameText(written.trimmed(), name.trimmed());
}

namespace
{
struct Place {
    qsizetype line = -1; // of the key, or where it would go; -1 when the file lacks the section
    bool found = false;
};
} // namespace

static Place placeOf(const QList<QByteArray> &lines, const QString &section, const QString &key)
{
    Place place;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const QString line = fromKorean(lines[i]).trimmed();
        const bool inside = place.line >= 0;
        if (line.startsWith('[')) {
            if (inside) break;
            if (isNamed(line.mid(1, line.lastIndexOf(']') - 1), section)) place.line = i + 1;
        } else if (inside && line.contains('=') && isNamed(line.section('=', 0, 0), key)) {
            return {i, true};
        } else if (inside && !line.isEmpty()) {
            place.line = i + 1;
        }
    }
    return place;
}

QString IniFile::value(const QString &section, const QString &key) const
{
    const QList<QByteArray> lines = rawLines(path_);
    const Place place = placeOf(lines, section, key);
    if (!place.found) return {};
    const QString value = fromKorean(lines[place.line]).section('=', 1).trimmed();
    const bool quoted =
        value.size() > 1 && value.front() == value.back() && (value[0] == '"' || value[0] == '\'');
    return quoted ? value.mid(1, value.size() - 2) : value;
}

bool IniFile::setValue(const QString &section, const QString &key, const QString &value) const
{
    // Two programs of a workstation write different keys of one file; neither may undo the other's.
    QDir().mkpath(QFileInfo(path_).path());
    QLockFile lock(path_ + ".lock");
    if (!lock.tryLock(3000)) return false;

    QList<QByteArray> lines = rawLines(path_);
    const Place place = placeOf(lines, section, key);
    const QByteArray line = toKorean(key + '=' + QString(value).replace('\r', ' ').replace('\n', ' '));
    if (place.found)
        lines[place.line] = line;
    else if (place.line >= 0)
        lines.insert(place.line, line);
    else
        lines << toKorean('[' + section + ']') << line;
    return replaceFile(path_, lines.join("\r\n") + "\r\n");
}
