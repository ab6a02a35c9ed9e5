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
    bool isDiskette; // in a drive, where files have other names

    QString stem() const; // "re0305"
};

struct FiledStatement {
    QString name;
    QStringList cells; // of its row in the list
    QList<QByteArray> records = {};
};

struct FiledClaim {
    QByteArray header;
    QList<FiledStatement> statements;
    QStringList faults; // for the clerk, each with its file's name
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
        bool prefersLastNumber = false;
        bool hasDrives = false; // and no claim numbers: all files that are found are one claim
        bool saysLoaded = false;
    };
    virtual ~ClaimFormat() = default;

    virtual QString title() const = 0;
    virtual Choices choices() const = 0;
    virtual QList<Sheet::Column> listColumns() const = 0;
    virtual QString pattern(const FileChoice &choice) const = 0; // of the name of a claim's first file
    // The names of the files, by their claim numbers or in their order. Neither of the two throws.
    virtual QMap<QString, QString> files(const QString &folder, const FileChoice &choice) const = 0;
    virtual FiledClaim read(const QString &folder, const QStringList &names) const = 0;

    // An empty record, or none, leaves the sheets with their labels.
    virtual void showHeader(const QByteArray &record, Sheet &sheet) const = 0;
    virtual void showStatement(const QList<QByteArray> &records, const CodeNames &names,
                               StatementSheets &sheets) const = 0;
};

const ClaimFormat &ediFormat();
const ClaimFormat &oldEdiFormat();

// What the formats fill their sheets with.
using LabelledTexts = QList<std::pair<QString, QString>>;
LabelledTexts labelledFields(const FileRecord &record, bool withSpares); // visit days as "3,10,17"
void showLabelled(const LabelledTexts &texts, Sheet &sheet);
void showDiagnoses(const FileRecord &general, const CodeNames &names, Sheet &sheet);
using LineCells = QList<std::pair<int, QString>>; // column and text
int addLineRow(Sheet &sheet, const LineCells &cells, Fill fill);
int addMemoRow(Sheet &sheet, int hangColumn, int textColumn, const QString &memo);
