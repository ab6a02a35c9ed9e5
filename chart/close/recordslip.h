#pragma once
#include "chart/close/issue.h"
#include "platform/printing/printout.h"

// The short record of a closed visit: patient, symptoms, diagnoses, orders and what is to be paid.

QByteArray rollRecordSlip(const IssuedVisit &visit,
                          SlipKind kind); // in the codes of the receipt printer's model
Printout driverRecordSlip(const IssuedVisit &visit, SlipKind kind);  // for one that has the system's driver
QByteArray plainRecordSlip(const IssuedVisit &visit, SlipKind kind); // without any codes
Printout recordPage(const IssuedVisit &visit);                       // two columns on ordinary paper
