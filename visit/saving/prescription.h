#pragma once
#include "fee/asks.h"
#include "visit/orders.h"

#include <optional>

// A drug or an injection of a visit, as a prescription has it.
struct PrescriptionItem {
    OrderLine order;
    QString name;      // begins with "비급여-" or "부담100%-" where the patient pays
    QString claimCode; // or "비급여"
    QString usage;     // in words
    double dose = 0;   // each time
    double times = 1;  // a day
    double amount = 0; // won
    bool injection = false;
    bool outside = false; // a pharmacy supplies it; the others the clinic gives itself
    bool maySubstitute = false;
};

// A prescription for an outside pharmacy. Numbers run anew each day, for each doctor from his own
// base, and a visit has one prescription, whatever day it is dated to: issued again it keeps its number.
struct Prescription {
    static constexpr int most = 50; // items

    QString ymd;    // of issue
    int number = 0; // 0: the next one
    QList<PrescriptionItem> items;
    QString usageNote, pharmacyNote;
    int validDays = 1, copies = 2;
    bool showsDiagnoses = true;

    struct Doctor {
        QString name, licence;
    };
    std::optional<Doctor> doctor = {}; // without one this workstation's
};

// Whether a visit has one at all. What is issued is printed and stored, never only one of them.
bool hasPrescription(int insuranceClass, int specialCase);

bool isInjection(const OrderItem &item); // the medicine, not the fee for giving it

// The prescription that follows from the orders, spelt out, and the clinic's defaults; without a number.
Prescription prescriptionOf(const QList<OrderLine> &orders, const Class_Asks &claim);

// "처방명칭 (보험:9014, 일반:0)": what the pharmacy's items cost.
QString prescriptionTotals(const QList<PrescriptionItem> &items);

int insuranceKind(int insuranceClass); // as PrescriptionHead::Rec_Ins

QString prescriptionNumberText(int number); // "00012"

// The number of the patient's visit of that day; when it has none, the next one of the doctor. Throws
// DbError.
int prescriptionNumber(const Database &prescriptions, const QString &ymd, const QString &chtNo);
// Whether the number is another patient's.
bool isOthersNumber(const Database &prescriptions, const QString &ymd, int number, const QString &chtNo);

// Replaces the prescription of the claim's visit in this month; one without items only goes. Answers its
// number, which is the next free one when the wanted one is taken by now, or 0. Inside the save's
// transaction, so that two doctors never get the same.
int storePrescription(const Database &prescriptions, const Prescription &prescription,
                      const Class_Asks &claim);

enum class Sent { Too, Not }; // to the pharmacy
// Its number was given out and stays taken, by a head without patient and lines.
void removePrescription(const Database &prescriptions, const QString &visitYmd, const QString &chtNo,
                        Sent sent);

// Where a visit's prescription is, as its claim says.
struct IssuedUnder {
    QString ymd; // the visit's own when it has none
    int number = 0;

    static IssuedUnder read(const Database &claims, const QString &visitYmd, const QString &chtNo);
    void storeIn(Class_Asks &claim) const;
    QString path() const; // of that month's prescriptions
    bool operator==(const IssuedUnder &) const = default;
};

// ---- the two tables of a month. The reception sends prescriptions on to a pharmacy from them, and claims
// take their lines.

class PrescriptionHead : public TableRow
{
public:
    PrescriptionHead();
    Text Rec_ChtNo{this, "Chtno", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Text Rec_Seq{this, "Seq", 5};
    Number Rec_Ins{this, "ins"}; // 1 health insurance, 2 medical aid, 3 accident, 4 car, 5 other
    Text Rec_HNo{this, "HNo", 8};
    Text Rec_HNm{this, "HNm", 30};
    Text Rec_JoHap_Code{this, "htel", 20}; // these three columns hold the patient's insurance
    Text Rec_JoHap_Id{this, "hfax", 20};
    Text Rec_JoHap_PNm{this, "hemail", 50};
    Text Rec_DrNm{this, "Drnm", 12};
    Text Rec_DrNo{this, "drbno", 10}; // licence
    Text Rec_Nm{this, "Pnm", 8};
    Text Rec_Id{this, "Pid", 13};
    Number Rec_DisSw{this, "dsw"}; // the diagnoses are printed
    Family<Text, 2> Rec_DisCode{this, "Dcode", 10};
    Number Rec_HpSw{this, "hpsw"};
    Single Rec_UDay{this, "uday"};
    Single Rec_PrNo{this, "prno"};
    Text Rec_UsageNote{this, "mdoc", 64000};
    Text Rec_PharmacyNote{this, "phdoc", 64000};
    enum Tn { Sent = 1, AidType = 3 }; // a pharmacy has it; medical aid type 1 or 2
    enum Tt { SentAt = 1, VisitDay };  // the visit's only when the prescription is dated to another
    Family<Number, 3, Tn> Rec_Tn{this, "tn"};
    Family<Text, 3, Tt> Rec_Tt{this, "tt", 10};
};

class PrescriptionLine : public TableRow
{
public:
    PrescriptionLine();
    Text Rec_ChtNo{this, "Chtno", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Text Rec_Seq{this, "Seq", 5};
    Number Rec_RowNo{this, "rowno"};
    Text Rec_Nm{this, "mnm", 60};
    Double Rec_Dose{this, "mcap"};
    Single Rec_Times{this, "mdos"};
    Single Rec_Days{this, "mday"};
    Text Rec_Usage{this, "mdoc", 60};
    Text Rec_YCode{this, "MCode", 9};                  // claim code
    enum Br { Class = 1, Modifier };                   // ItemClass, 0 when it isn't claimed, and FeeModifier
    enum Tn { MaySubstitute = 1, Outside, Insurance }; // Insurance as Rec_Ins of the head
    enum Tt { OrderCode = 1, UsageCode, Institution };
    Family<Single, 2, Br> Rec_Br{this, "mbr"};
    Family<Single, 3, Tn> Rec_Tn{this, "tn"};
    Family<Text, 3, Tt> Rec_Tt{this, "tt", 20};
};

// A visit's prescription as the tables hold it.
struct StoredPrescription {
    PrescriptionHead head;
    QList<PrescriptionLine> lines; // none when the visit has no prescription

    static StoredPrescription read(const Database &prescriptions, const QString &visitYmd,
                                   const QString &chtNo);
    bool isSent() const { return head.Rec_Tn(PrescriptionHead::Sent) != 0; }
    // Whether it gives the patient the same medicine, with the same notes.
    bool saysTheSame(const Prescription &prescription) const;
    // What the orders give now, with all that the doctor added in the dialog: the head, the ticks of the
    // items that are still there, and the notes that didn't come from the orders as they were before.
    Prescription carriedInto(Prescription now, const Prescription &before) const;
    // Under the head as it is, in the database that it was read from. Nothing when there is none.
    void replaceLines(const Database &prescriptions, Prescription now, const Class_Asks &claim) const;
};
