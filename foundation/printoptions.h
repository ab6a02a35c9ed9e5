#pragma once
#include <QString>

class Printout;

// The options of printed receipts and bills, which every program of this workstation shares: which form,
// which items, how far to move the print on the paper. They stand in the ini folder of the clinic's
// databases, those of section "처방전" in Ps.ini and all others in QeloChart.ini. A value has at most 99
// bytes.

QString IniRead(const QString &section, const QString &key, const QString &missing = {}); // in capitals
bool IniWrite(const QString &section, const QString &key, const QString &value); // whether it is kept
// The same for another file, which lies in that folder too unless its name has one; the value as it is
// stored.
QString IniReadFrom(const QString &file, const QString &section, const QString &key,
                    const QString &missing = {});
bool IniWriteTo(const QString &file, const QString &section, const QString &key, const QString &value);

// Forms have a printer of their own:
//     UsePrescriptionPrinter();
//     print(form);
//     UseNormalPrinter();
void UseNormalPrinter();
void UsePrescriptionPrinter();
void printForm(const Printout &form); // these three steps; the normal printer is back also after a Failure
