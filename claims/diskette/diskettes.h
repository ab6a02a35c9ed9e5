#pragma once
#include "foundation/settings.h"
#include "platform/printing/printout.h"

// The files that a diskette run has left, and how they get onto diskettes with their labels.

QChar insurerLetter(int insurer); // A, B or C for a ClaimClass::Insurer

struct Diskette {
    int insurer;
    int number;    // from 1
    int count = 0; // of its insurer's diskettes

    QString extension() const; // ".B_0"
    QString position() const;  // " 1 OF 2"
    QString entry() const;     // "2.공단  1 OF 2"
};

struct BuiltDiskFiles {
    const Class_Setup &setup;
    QString month; // YYYYMM
    int kind;      // ClaimKind

    QString folder() const; // throws Failure when there is none
    QString statementFile(const Diskette &diskette) const;
    QString institutionFile(int insurer) const;

    QList<Diskette> diskettes() const; // of all insurers
    bool has(const Diskette &diskette) const;

    // Its two files. In a drive they are named by the institution code. Both throw Failure.
    void copyToDrive(const Diskette &diskette, QChar drive) const;
    void keepIn(const Diskette &diskette, const QString &keepFolder) const;

    // A sheet has eight labels, two across; those before the first (from 1) are used up.
    Printout labelSheets(const QList<Diskette> &diskettes, int first) const;
    QByteArray rawLabel(const Diskette &diskette) const; // for a narrow printer
};
