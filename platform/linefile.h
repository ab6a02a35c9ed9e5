#pragma once
#include <QStringList>

// Small files of plain lines, one value a line, in the Korean code page. The programs keep in them what
// belongs to this workstation: places of windows, colours, search options. A name without a folder is a file
// of the program's ini folder.

// The lines of the file. Those that it does not have come from the defaults.
QStringList readLines(const QString &name, const QStringList &defaults = {});
// Replaces the whole file, or leaves it as it was and answers false.
bool writeLines(const QString &name, const QStringList &lines);

// The same for bytes, and for any file by its path: its lines without their ends, and a content for it. The
// old file stays until the new one is complete.
QList<QByteArray> rawLines(const QString &path);
bool replaceFile(const QString &path, const QByteArray &content);
