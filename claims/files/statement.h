#pragma once
#include "claims/master/master.h"
#include "fee/month/claimrow.h"
#include "platform/longrun.h"
#include "visit/diagnoses.h"

#include <QMap>
#include <functional>

// A claim of the master with everything that its statement shows, whether in a file or on paper.

struct LoadedLine {
    QString hang, mok;
    QString codeKind, priceKind; // 1 fee, 3 drug and so on; 1 material, 2 procedure
    QString claimCode, orderCode, name;
    double unitPrice, dose, days, amount;
    QString date; // YYYYMMDD; "L/" and YYMMDD of an outsourced test; mostly empty
    QString outsourced, mark;
    QString laboratory = {}; // institution code of where an outsourced test went
};

// A drug that a pharmacy gave out.
struct PrescribedDrug {
    QString ymd, number; // of the prescription
    QString claimCode, name;
    int codeKind;
    double dose, times, days;
    int line;                // among the drugs of its prescription, the longest first
    double prescriptionDays; // of that first one
};

struct LoadedStatement {
    int serial = 0;
    MasterHead head;
    QList<LoadedLine> lines;
    QMap<int, QString> anaesthetist; // 1 licence, 2 resident number, 3 name
    QMap<int, QString> reference;    // of a claim made before: 3 its receipt, 4 its serial, 5 the reason
    QList<DiagnosisLine> diagnoses;  // with the code and name of the classification, the main one first
    QList<PrescribedDrug> prescribed;
    QStringList paidByPatient; // prescribed too, but only mentioned: memos of 35 bytes
    QList<int> visitDays;      // of an outpatient, ascending

    bool isInpatient() const { return ClaimClass::isInpatient(head.Rec_JoHap_Bun); }
    bool isAid() const { return ClaimClass::insurer(head.Rec_JoHap_Bun) == ClaimClass::MedicalAid; }
    bool isPublicDuty() const;
    QString startDate(const QString &month) const; // YYYYMMDD
    // Days that medicine was given for. Summed, those that overlap count twice.
    int medicationDays(bool summed) const;
    // On diskette and paper: those of medicine or those with a visit, whichever are more.
    int treatmentDays(const Class_Setup &setup) const;
    // The claim's own, then the diagnoses that name a side or that are beyond the sixth.
    QStringList memos() const;
    ClaimAmounts amounts() const; // in whole won
    QString title() const { return head.Rec_Code.text() + ' ' + head.Rec_Nm.text(); }
};

// Loads the claims one after the other from the working master of a month YYYYMM and the copies that
// LoadClaimCandidates made, until the clerk stops it. What can't be loaded or is left is named. Throws
// Failure.
void forEachStatement(const Class_Setup &setup, const QString &month, int kind, const QList<ClaimRow> &claims,
                      LongRun &run, const std::function<void(const LoadedStatement &)> &take);

QString insurerKindName(int insurer); // of a ClaimClass::Insurer, on statements and labels: "국민공단"

// Stays and public duty are claimed for a period, which may begin before the month.
struct ClaimPeriod {
    QString from, to;
};
std::optional<ClaimPeriod> periodOf(const MasterHead &head);

// Throws the Failure that there is none.
void requireMaster(const Class_Setup &setup, const QString &month, int kind);

inline const QString firstMonthWithPrescriptions = "200008";
QString chartCopy(const Class_Setup &setup, const QString &month);
// Where the prescriptions of a month's visits are, as YYMM: some are dated to another month.
QStringList prescriptionMonths(const Class_Setup &setup, const QString &yymm);
