#include "payment/receipts/receipt.h"

#include "foundation/codes.h"
#include "foundation/printoptions.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "platform/rounding.h"

#include <algorithm>

using namespace ReceiptRow;

void Charges::add(int category, bool isMaterial, double amount)
{
    if (category < 1 || category > Categories) return;
    const bool isConsultation = category <= 4;
    (isMaterial || isConsultation ? I : II)[category] += amount;
}

QString ReceiptNumber::text() const
{
    return isValid() ? day.toString("yyyyMMdd-") + zeroPadded(serial, 3) : QString();
}

QString Issuer::addressOfSettings()
{
    return (Setup(Setting::Address1) + ' ' + Setup(Setting::Address2)).trimmed().toUpper();
}

Issuer Issuer::ofSettings(int lineBytes)
{
    const QString address = addressOfSettings(), first = LeftBytesNoPad(address, lineBytes);
    return {Setup(Setting::BusinessNumber).toUpper(), Setup(Setting::ClinicName).toUpper(),
            Setup(Setting::DoctorName).toUpper(), first.trimmed(), address.mid(first.size()).trimmed()};
}

// ---- labels and free lines

static const char *const labelSection = "영수증항목";
static QString labelKey(int row) { return QString::number(row - First + 1); }

static const char *const freeSection = "영수증";
static QString freeKey(int line) { return "임의활용" + QString::number(20 + line); }

Receipt Receipt::blank(Kind kind, const QString &chtNo, const QString &name)
{
    static const char *const labels[] = {"진   찰   료",
                                         "입   원   료",
                                         "식        대",
                                         "투약및조제료",
                                         "주   사   료",
                                         "마   취   료",
                                         "처치및수술료",
                                         "검   사   료",
                                         "영상진단  및 방사선치료료",
                                         "치 료 재료대",
                                         "전액본인부담",
                                         "재활및물리치료료",
                                         "정 신 요법료",
                                         "CT 진 단 료",
                                         "MRI 진 단 료",
                                         "초음파진단료",
                                         "보철ㆍ교정료",
                                         "수   혈   료",
                                         "선 택 진료료",
                                         "",
                                         "",
                                         "기        타"};
    static_assert(std::size(labels) == Last - First + 1);

    Receipt receipt;
    receipt.kind = kind;
    receipt.title =
        kind == Outpatient ? "외래 진료비 계산서ㆍ영수증" : "입원(퇴원[   ]중간[   ]) 진료비 계산서ㆍ영수증";
    receipt.issued = Clock::today();
    receipt.issuer = Issuer::ofSettings(38);
    receipt.chtNo = chtNo;
    receipt.name = name;
    receipt.marks = "ㅁ야간   ㅁ공휴일";
    for (int row = First; row <= Last; ++row)
        receipt.item(row).label = IniRead(labelSection, labelKey(row), labels[row - First]);
    for (int line = 0; line < freeLineCount; ++line)
        receipt.freeLines[line] = IniRead(freeSection, freeKey(line));
    return receipt;
}

static void sayUnless(bool isKept)
{
    if (!isKept) tell("영수증에 쓴 내용을 저장하지 못하였습니다.", {}, Sign::Warning);
}

void Receipt::keepLabel(int row) const { sayUnless(IniWrite(labelSection, labelKey(row), item(row).label)); }

void Receipt::keepFreeLines() const
{
    bool isKept = true;
    for (int line = 0; line < freeLineCount; ++line)
        isKept = IniWrite(freeSection, freeKey(line), freeLines[line]) && isKept;
    sayUnless(isKept);
}

// ---- amounts

bool Receipt::isEmpty() const
{
    const auto isZero = [](const Item &item) { return !item.covered && !item.uncovered; };
    return chtNo.isEmpty() || (std::all_of(items_.begin(), items_.end(), isZero) && !total);
}

void Receipt::add(const Charges &charges, int insuranceClass)
{
    enum Part { MaterialsOnly, NoSurcharge, Both, MaterialsApart };
    static const struct {
        int first, last, row;
        Part part = Both;
    } places[] = {
        {2, 6, Consultation, MaterialsOnly}, // their amount II counts visits at night
        {7, 13, Stay, NoSurcharge},
        {14, 16, Drugs},
        {17, 21, Injections},
        {22, 22, Anaesthesia},
        {23, 23, Rehabilitation},
        {24, 24, Psychotherapy},
        {25, 26, Treatment, MaterialsApart},
        {27, 27, Transfusion},
        {28, 28, Treatment, MaterialsApart},
        {29, 30, Tests},
        {31, 32, Imaging},
        {33, 33, Meals},
        {34, 34, Ct},
        {35, 35, Mri},
        {Charges::CarOthers, Charges::CarOthers, Other},
    };
    const bool uninsured =
        insuranceClass == InsuranceClass::GeneralOut || insuranceClass == InsuranceClass::GeneralIn;
    const auto put = [&](int row, double amount) {
        (uninsured ? item(row).uncovered : item(row).covered) += qint64(roundHalfUp(amount));
    };
    for (const auto &place : places)
        for (int category = place.first; category <= place.last; ++category) {
            const double materials = charges.I[category], procedures = charges.II[category];
            const double surcharged = procedures * (100 + charges.surcharge) / 100;
            switch (place.part) {
            case MaterialsOnly: put(place.row, materials); break;
            case NoSurcharge: put(place.row, materials + (kind == Inpatient ? procedures : 0)); break;
            case Both: put(place.row, materials + surcharged); break;
            case MaterialsApart:
                put(place.row, surcharged);
                put(Materials, materials);
                break;
            }
        }
    for (int group = 1; group <= Charges::Groups; ++group) {
        const int category = Charges::LastCovered + group;
        const double amount = charges.I[category] + charges.II[category];
        if (amount >= 1) addUncovered(group, qint64(roundHalfUp(amount)));
    }
}

void Receipt::addUncovered(int group, qint64 amount)
{
    // Two groups span two items each, and go where the covered part of the bill points.
    const int rows[Charges::Groups] = {
        item(Stay).covered > 0 ? Stay : Consultation,
        Drugs,
        Rehabilitation,
        Treatment,
        Tests,
        item(Ct).covered > 0 ? Ct : Imaging,
        Meals,
        PaidWholly, // eye treatment
        Prostheses, // braces
        Stay,       // a better room
        ChosenDoctor,
        Prostheses,
        PaidWholly, // telephone
        PaidWholly, // certificates
        Ultrasound,
        Materials,
        PaidWholly, // all else
    };
    item(rows[group - 1]).uncovered += amount;
}

static qint64 inTens(qint64 won) { return won / 10 * 10; }

void Receipt::sumUp()
{
    coveredTotal = uncoveredTotal = 0;
    for (const Item &item : items_) {
        coveredTotal += item.covered;
        uncoveredTotal += item.uncovered;
    }
    total = inTens(patientShare + insurerShare + uncoveredTotal);
    patientTotal = inTens(patientShare + uncoveredTotal);
    toPay = patientTotal - paidBefore + debts;
}

void Receipt::settle(qint64 patient, qint64 insurer, qint64 received)
{
    const qint64 bill = received - debts;
    patientShare = patient;
    insurerShare = insurer;
    sumUp();
    item(Other).uncovered += bill - patientTotal;
    sumUp();
    patientTotal = bill;
    toPay = received - paidBefore;
}

QString debtTerm(qint64 debts) { return debts > 0 ? " + 미수입금" : debts < 0 ? " - 미수금" : ""; }

// ---- the words of its head

QString patientClassText(int insuranceClass)
{
    static const QStringList texts{
        "일반외래", "보험외래", "보호1종외래", "보호2종외래", "보호2종장애외래", "보호2종장애2차외래",
        "입반입원", "보험입원", "보호1종입원", "보호2종입원", "보호2종장애입원", "보호2종장애2차입원",
        "자보통원", "자보입원", "산재통원",    "산재입원",    "공상외래",        "공상입원"};
    return texts.value(insuranceClass);
}

QString nightMarks(int visitKind)
{
    using namespace VisitKind;
    switch (visitKind) {
    case None:
    case VisitKind::First:
    case Return:
    case FirstAndReturn:
    case ReturnAndReturn:
    case VisitKind::Family:
    case TreatmentOnly:
    case FirstNightAndReturn: return "ㅁ야간  ㅁ공휴일";
    case FirstNight:
    case ReturnNight:
    case FirstAndReturnNight:
    case ReturnAndReturnNight:
    case FirstNightAndReturnNight:
    case ReturnNightAndReturnNight:
    case AdmittedFirstNight:
    case AdmittedReturnNight: return "■야간  ㅁ공휴일";
    default: return "ㅁ야간  ■공휴일";
    }
}

bool marksNight(const QString &marks) { return marks.contains("■야간"); }
bool marksHoliday(const QString &marks) { return !marksNight(marks) && marks.contains("■공휴일"); }
