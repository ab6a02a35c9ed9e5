#pragma once
#include "visit/saving/prescription.h"

#include <QImage>

class Class_Person;

// The whole prescription for the pharmacy's scanner, in fields of fixed widths: a head of 266 bytes and 26
// for each item, also for those that the clinic gives itself. A symbol holds 16 items, so there may be
// several.
QList<QByteArray> prescriptionBarcodeTexts(const Prescription &prescription, const Class_Asks &claim,
                                           const Class_Person &patient);

// Their symbols. The texts and the first picture are left in C:\barcode.txt and .bmp where those can be
// written. Throws Failure when a symbol can't be made.
QList<QImage> buildPrescriptionBarcodes(const QList<QByteArray> &texts);
