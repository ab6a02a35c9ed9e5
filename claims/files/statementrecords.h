#pragma once
#include "claims/files/filerecord.h"
#include "claims/files/statement.h"

// What a statement's records have in common in every kind of claim file. Their layouts name these fields
// alike.

// With the patient, his visit days, the consultations and the sums.
FileRecord generalRecordOf(const RecordLayout &layout, const LoadedStatement &statement);
QString formNumber(const LoadedStatement &statement); // "H021"

// Without surgery, date and route, for which each kind of file has a rule of its own.
FileRecord diagnosisRecord(const RecordLayout &layout, const DiagnosisLine &diagnosis,
                           const Class_Setup &setup);
int admissionRoute(const DiagnosisLine &diagnosis); // how the patient arrived and was admitted: 32

// A subtotal of a file, with the categories of the statement that it sums.
struct FiledSubtotal {
    QString hang;
    int mok;
    QList<int> categories;
};
struct EntryRules {
    const QList<FiledSubtotal> &subtotals;
    std::function<bool(const LoadedLine &, const FiledSubtotal &)> standsUnder;
    std::function<void(FileRecord &entry, const LoadedLine &)> complete; // behind the amount
};
// Each subtotal, and behind it the lines that it stands for. At least one record, also without entries.
QList<FileRecord> lineRecordsOf(const RecordLayout &layout, const EntryRules &rules,
                                const LoadedStatement &statement, LongRun &run);

// Names the memos beyond the most.
QList<FileRecord> memoRecordsOf(const RecordLayout &layout, const QStringList &memos, int most,
                                const LoadedStatement &statement, LongRun &run);

// Numbers the records from 1; each names the next one, the last one only nines.
void chainRecords(QList<FileRecord> &records, const LoadedStatement &statement, const Class_Setup &setup);

void nameLosses(const FileRecord &record, const QString &whose, LongRun &run);

// For a file's header.
QString claimantName(const Class_Setup &setup);
QString claimWriterId(const Class_Setup &setup); // without its dash
