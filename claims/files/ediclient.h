#pragma once
#include "foundation/settings.h"

#include <QMap>

// The EDI client is the network operator's program, which converts claim files and sends them. It takes one
// job at a time from its send folder: files named by the clinic's institution code, and medlog.enc, which
// says what they are. So each job empties that folder first.
//
// A month is YYYYMM. All of this throws a Failure that names the setting or the file.

QString ediFolder(const Class_Setup &setup);         // where the claim files are kept, as a real path
QString ediFileStem(const QString &month, int kind); // "re0305", before number and extension
QString sendFolder(const Class_Setup &setup);        // refused unless it is one that may be emptied

// The files of one run, by name.
void keepAndHandOver(const Class_Setup &setup, const QString &month, int kind,
                     const QMap<QString, QByteArray> &files);

struct KeptEdiFile {
    QString name;
    QString month;
    int kind;

    QString label() const; // "건강보험 외래:0007"
};
QList<KeptEdiFile> keptEdiFiles(const Class_Setup &setup, const QString &month, int kind);

// Makes this one file the job and starts the converter.
void convertEdiFile(const Class_Setup &setup, const KeptEdiFile &file);

enum class EdiProgram { Converter, Sender, Transfers, Configuration };
void startEdiProgram(EdiProgram program);
