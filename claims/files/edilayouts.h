#pragma once
#include "claims/files/filerecord.h"

// The electronic claim file: one record a line, CR LF behind each. The header comes first; then for each
// statement its general record, its line records, a record for each prescribed drug and one for its memos.
// 확장번호 numbers a statement's records from 001, and next확장번호 names the following one, 999 none.
namespace Edi
{
extern const RecordLayout header040, header050; // 청구서
extern const RecordLayout earlyHeader;          // before headers had a version; only read
extern const RecordLayout general, diagnosis;   // 일반내역
extern const RecordLayout lines, entry;         // 진료내역
extern const RecordLayout prescription;         // 처방전내역
extern const RecordLayout memo;                 // 메모내역
inline constexpr char prescriptionMark[] = "+", memoMark[] = "*";
} // namespace Edi

// The same from before pharmacies gave out the medicine: no prescriptions, and years of two digits.
namespace OldEdi
{
extern const RecordLayout header, totals;
extern const RecordLayout general, diagnosis;
extern const RecordLayout lines, entry;
extern const RecordLayout memo;
} // namespace OldEdi
