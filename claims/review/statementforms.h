#pragma once
#include "fee/month/storedstatement.h"
#include "platform/printing/printout.h"

// A claim's stored statement on the forms of the insurers who want paper. The claim has at least one visit.

// "요양급여비용명세서", of health insurance and medical aid: patient, diagnoses and sums, and beside them 44
// rows of lines a page. The number is the one that the clerk gives it.
Printout statementForm(const StoredStatement &stored, const QString &number);

// "진료비내역서", of an industrial accident: the head sheet, then the lines by category, 60 rows a page.
Printout accidentForm(const StoredStatement &stored);
