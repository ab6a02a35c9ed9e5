#pragma once
#include "claims/files/filerecord.h"

// A diskette's records have 512 bytes each and no line ends. The header stands first in a group's first file.
// A statement is its general record, its line records and up to three records of memos, chained as in an EDI
// file, with 99 at the end. The old EDI file has the same records, longer.
struct StatementLayouts {
    RecordLayout header, general, lines, memo;
};
const StatementLayouts &diskLayouts();
const StatementLayouts &oldEdiLayouts();

inline constexpr int diskRecordLength = 512;

// The diskette since pharmacies give out the medicine: one record a line, its type in byte 17. Only read.
namespace DiskClaimLineFile
{
extern const RecordLayout header, general, diagnosis, line, memo;
}
