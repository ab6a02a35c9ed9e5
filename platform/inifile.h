#pragma once
#include <QByteArray>
#include <QList>
#include <QString>

// A file of "[section]" and "key=value" lines in the Korean code page, which people and other programs edit
// too: writing a value leaves every other line as it is. Letters' case does not matter in sections and keys.
class IniFile
{
public:
    explicit IniFile(const QString &path) : path_(path) {}

    QString value(const QString &section, const QString &key) const; // empty when there is none
    bool setValue(const QString &section, const QString &key, const QString &value) const;

private:
    QString path_;
};
