#pragma once
#include "claims/files/filerecord.h"
#include "platform/database.h"
#include "platform/sheet.h"

#include <QMap>

// A claim file read back, as the viewer shows it. The window is the same for every format.

// A field of the row with this key, one blank when there is none. The names are the program's own.
QString LookupField(const Database &database, const QString &table, const QString &index, const QString &key,
                    const QString &field);

// The names that stand beside the codes. Without its master a code has none.
class CodeNames
{
public:
    CodeNames(const QString &diseases, const QString &items);
    QString disease(const QString &code) const; // as files hold it, without its dot
    QString item(const QString &claimCode) const;

private:
    std::optional<Database> diseases_, items_;
};

// Which files the clerk wants to see: the places of her choices in their lists.
struct FileChoice {
    int year, month;
    int insurer, kind, careForm;
};

struct FiledStatement {
    QString name, copayment;
    QList<QByteArray> records;
};

struct StatementSheets {
    Sheet general, diagnoses, lines;
};

class ClaimFormat
{
public:
    struct Choices {
        QStringList kinds, careForms; // no care forms: a file holds both
        int firstInsurer;
        bool prefersLastNumber;
    };
    virtual ~ClaimFormat() = default;

    virtual QString title() const = 0;
    virtual Choices choices() const = 0;
    // The names of the files, by their claim numbers. Throws nothing.
    virtual QMap<QString, QString> files(const QString &folder, const FileChoice &choice) const = 0;

    virtual QList<FiledStatement> statements(const QList<QByteArray> &records) const = 0;
    // An empty record, or none, leaves the sheets with their labels.
    virtual void showHeader(const QByteArray &record, Sheet &sheet) const = 0;
    virtual void showStatement(const QList<QByteArray> &records, const CodeNames &names,
                               StatementSheets &sheets) const = 0;
};

const ClaimFormat &ediFormat();
const ClaimFormat &oldEdiFormat();
