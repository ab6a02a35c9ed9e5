#include "fee/month/claimrecord.h"

#include "fee/claimcodes.h"
#include "fee/visitfacts.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/rounding.h"

qint64 wholeWon(double amount) { return amount < 1e7 ? qint64(roundHalfUp(amount)) : qRound64(amount); }

QString decimalText(double value)
{
    if (value == std::trunc(value)) return QString::number(qint64(value));
    const int wholeDigits = int(std::floor(std::log10(std::abs(value)))) + 1;
    QString text = QString::number(value, 'f', qMax(0, 7 - wholeDigits));
    while (text.contains('.') && (text.endsWith('0') || text.endsWith('.'))) text.chop(1);
    return text;
}

static double asWritten(float value) { return value == int(value) ? value : decimalText(value).toDouble(); }
static QString doseText(float dose) { return decimalText(dose).left(5); }

static bool isAccident(int insuranceClass)
{
    return insuranceClass == InsuranceClass::AccidentOut || insuranceClass == InsuranceClass::AccidentIn;
}
static bool isCar(int insuranceClass)
{
    return insuranceClass == InsuranceClass::CarOut || insuranceClass == InsuranceClass::CarIn;
}

namespace
{
class ClaimMerger
{
public:
    ClaimMerger(const ClaimRow &row, const Class_Setup &setup, const MergePolicy &policy, ClaimRecord &claim)
        : row(row), setup(setup), policy(policy), claim(claim)
    {
    }
    void merge();

private:
    bool takes(const AskLine &stored) const;
    bool isCoveredElsewhere(const AskLine &stored) const;
    void add(const AskLine &stored);
    ClaimLine lineOf(const AskLine &stored) const;
    bool reached(const QString &day) const { return day.size() == 8 && visit->Rec_Ymd.text() >= day; }
    QString markOf(const AskLine &stored, const QString &letter) const;
    QString lineMark(const AskLine &stored) const;
    QString dateText(const ClaimLine &line, bool clashes) const;
    void countVisit();
    void sumCategories();
    void orderLines();

    const ClaimRow &row;
    const Class_Setup &setup;
    const MergePolicy &policy;
    ClaimRecord &claim;
    const Class_Asks *visit = nullptr; // the one at hand, in the end the last
};
} // namespace

void ClaimMerger::merge()
{
    if (claim.visits.empty()) return;
    for (const Class_Asks &next : claim.visits) {
        visit = &next;
        countVisit();
        for (const AskLine &stored : next.Lines) {
            if (takes(stored))
                add(stored);
            else if (isCoveredElsewhere(stored))
                claim.unclaimed += wholeWon(stored.Rec_NaePrice);
        }
    }
    sumCategories();
    orderLines();
    shareClaim(claim, setup);
}

// ---- which lines

bool ClaimMerger::takes(const AskLine &stored) const
{
    const QString &section = stored.Rec_NaeHang;
    if (policy.isSent && stored.Rec_NaeTt1 == "1") return false;
    if (section == "MO" || section == "MA" || section == "C" || section == "M") return true;
    if (section == "ME") return policy.isSent;
    if (isAccident(visit->Rec_NaeWon_Bun)) return section >= "15" && section <= "40";
    return section >= "01" && section <= "12";
}

// Of section "J." the sterile room, meals and other consultations are covered for everybody, and the rest for
// inpatients of health insurance and for public duty.
bool ClaimMerger::isCoveredElsewhere(const AskLine &stored) const
{
    using namespace InsuranceClass;
    return stored.Rec_NaeHang == "J." && (isOneOf(stored.Rec_NaeMok->toInt(), {1, 2, 12}) ||
                                          isOneOf(visit->Rec_NaeWon_Bun, {InsuredIn, DutyOut, DutyIn}));
}

// ---- marks: since pharmacies give out the medicine, the clinic says why it did so itself

static QString modifierLetter(int modifier)
{
    static const QString letters = "CDEEEEEEFGHI";
    const int place = modifier - FeeModifier::EpidemicPrevention;
    return place < 0 ? QString() : letters.mid(place, 1);
}

QString ClaimMerger::markOf(const AskLine &stored, const QString &letter) const
{
    if (!reached(setup.Setup(Setting::InjectionsBackFrom))) return letter;
    if (stored.Rec_NaeBun2 == FeeModifier::AlwaysOutside) return {};
    const int item = stored.Rec_NaeBun1;
    return item >= ItemClass::Injection && item <= ItemClass::InjectionMaterial ? "K" : letter;
}

QString ClaimMerger::lineMark(const AskLine &stored) const
{
    static const QString specialLetters = "234567B";
    if (!reached(setup.Setup(Setting::SeparationFrom))) return {};
    const int item = stored.Rec_NaeBun1, special = visit->Rec_TukYe_Bun;
    if (stored.Rec_NaeIII != 1 || item < ItemClass::OralDrug || item > ItemClass::OtherTest)
        return markOf(stored, {});
    if (item <= ItemClass::Anaesthesia && stored.Rec_NaeHang == "03" && stored.Rec_NaeMok == "03")
        return markOf(stored, "Z");
    if (special >= SpecialCase::Emergency && special <= SpecialCase::Transplant)
        return markOf(stored, specialLetters.mid(special - SpecialCase::Emergency, 1));
    return markOf(stored, modifierLetter(stored.Rec_NaeBun2));
}

// ---- merging

ClaimLine ClaimMerger::lineOf(const AskLine &stored) const
{
    ClaimLine line{stored.Rec_NaeHang, stored.Rec_NaeMok, stored.Rec_NaeGu, stored.Rec_NaeIII};
    // The insurer numbers these two 7 and 8.
    if (policy.isSent && isOneOf(line.gu, {PriceType::AgreedMaterial, PriceType::GeneralMaterial}))
        line.gu += 2;
    line.claimCode =
        policy.datesMemos && line.hang == "MO" ? visit->Rec_Ymd.text() : stored.Rec_NaeYCode->toUpper();
    line.orderCode = stored.Rec_NaeMCode->toUpper();
    line.name = stored.Rec_NaeMem;
    line.unitPrice = qint64(roundHalfEven(stored.Rec_NaeDanGa));
    line.dose = doseText(stored.Rec_NaeTot);
    line.days = asWritten(stored.Rec_NaeDay);
    line.amount = wholeWon(asWritten(stored.Rec_NaeTot) * line.days * line.unitPrice);
    line.suTak = stored.Rec_NaeSuTak;
    if (policy.comparesMarks) line.mark = lineMark(stored);
    line.isPrescribed = stored.Rec_NaeTt1 == "1";
    line.firstDay = line.lastDay = visit->Rec_Ymd;
    return line;
}

void ClaimMerger::add(const AskLine &stored)
{
    ClaimLine line = lineOf(stored);
    const QString mark =
        policy.comparesMarks ? markOf(stored, modifierLetter(stored.Rec_NaeBun2)) : QString();
    // Two memos of a day have the same day for a code, and are two all the same.
    const bool isDatedMemo = policy.datesMemos && line.hang == "MO";
    bool clashes = false;
    // The fields of a statement's head may read alike: review round 1, serial number 1.
    const bool isHeadField = line.hang == "MA" || line.hang == "ME";
    for (ClaimLine &earlier : claim.lines) {
        if (isHeadField && (earlier.hang != line.hang || earlier.mok != line.mok)) continue;
        const bool samePrice = earlier.unitPrice == line.unitPrice,
                   sameCode = earlier.claimCode == line.claimCode;
        bool fits = false;
        if (earlier.claimCode.isEmpty()) {
            fits = samePrice && earlier.name == line.name.toUpper() &&
                   earlier.dose == (policy.isSent ? doseText(stored.Rec_NaeDos) : line.dose);
        } else if (sameCode && samePrice && earlier.dose == line.dose) {
            // One code may stand for several drugs or materials.
            const bool byName = isDatedMemo || (policy.isSent && isOneOf(earlier.gu, {3, 8}));
            fits = earlier.mark == mark && (!byName || earlier.name == line.name);
            clashes |= !fits;
        }
        if (fits) {
            earlier.days += line.days;
            earlier.amount = wholeWon(earlier.unitPrice * leadingNumber(earlier.dose) * earlier.days);
            earlier.lastDay = line.lastDay;
            return;
        }
        if (line.orderCode.isEmpty())
            clashes |= !line.claimCode.isEmpty() && sameCode && !samePrice;
        else
            clashes |= earlier.orderCode == line.orderCode && !(sameCode && samePrice);
    }
    if (policy.isSent) line.dateText = dateText(line, clashes);
    claim.lines += line;
}

QString ClaimMerger::dateText(const ClaimLine &line, bool clashes) const
{
    static const QString newPoints = "20030101"; // in a stay over this day, the fees after it are dated
    if (clashes) return line.firstDay;
    if (line.suTak > 0) return "L/" + line.firstDay.right(6);
    const bool across = row.stay && ClaimClass::isInpatient(row.ClaimClassCode) &&
                        row.stay->ChoStartil <= newPoints && line.firstDay >= newPoints;
    return across && line.gu == PriceType::Fee ? line.firstDay : QString();
}

// ---- sums

// Days of medicine and injections are counted by the visit, not by its lines. Prescriptions too, unless their
// drugs are left out.
static bool isCountedByVisit(int category, const MergePolicy &policy)
{
    return category >= StatementCategory::OralDrug && category <= StatementCategory::IvInjection &&
           !(policy.isSent && category == StatementCategory::Prescription);
}

void ClaimMerger::countVisit()
{
    if (isAccident(visit->Rec_NaeWon_Bun)) return;
    for (int category = StatementCategory::OralDrug; category <= StatementCategory::IvInjection; ++category)
        if (isCountedByVisit(category, policy)) claim.categories[category].He += visit->Rec_He(category);
    // Amount II of a consultation counts those at night.
    for (int category : {StatementCategory::FirstVisit, StatementCategory::ReturnVisit})
        claim.categories[category].II += wholeWon(visit->Rec_II(category));
}

void ClaimMerger::sumCategories()
{
    const int insurance = visit->Rec_NaeWon_Bun;
    const bool accident = isAccident(insurance);
    for (const ClaimLine &line : std::as_const(claim.lines)) {
        const int place = accident           ? CategoryToColumn(line.hang, line.mok)
                          : isCar(insurance) ? HangMokToRowAlt(line.hang, line.mok, insurance)
                                             : HangMokToRow(line.hang, line.mok, insurance);
        if (place < 1) continue;
        ClaimRecord::Category &category = claim.categories[place];
        const bool byDose = policy.isSent && (place == StatementCategory::FirstVisit ||
                                              place == StatementCategory::ReturnVisit);
        if (accident || !isCountedByVisit(place, policy))
            category.He =
                int(roundHalfEven(category.He + (byDose ? leadingNumber(line.dose) : 1) * line.days));

        const bool withoutSurcharge = line.iii == 1 || (accident ? place == accidentTests && line.suTak > 0
                                                                 : place <= StatementCategory::EmergencyCare);
        (withoutSurcharge ? category.I : category.II) += line.amount;
        (withoutSurcharge ? claim.So1 : claim.So2) += line.amount;
    }
}

void ClaimMerger::orderLines()
{
    // In the master a memo that opens the statement keeps its own number.
    int memos = 0;
    for (qsizetype i = policy.isSent; i < claim.lines.size(); ++i)
        if (claim.lines[i].hang == "MO") claim.lines[i].mok = zeroPadded(++memos, 2);

    const auto sent = [](const ClaimLine &line) { return std::tie(line.hang, line.mok, line.gu, line.iii); };
    const auto shown = [](const ClaimLine &line) {
        return std::tuple(!line.isPrescribed, line.hang, line.mok, line.iii, line.claimCode);
    };
    std::stable_sort(claim.lines.begin(), claim.lines.end(), [&](const ClaimLine &a, const ClaimLine &b) {
        return policy.isSent ? sent(a) < sent(b) : shown(a) < shown(b);
    });
}

// ---- reading

static void readVisits(const ClaimRow &row, const QString &stem, ClaimRecord &claim)
{
    const Reading reading;
    claim.visits.reserve(row.visits.size());
    QString unreadable;
    for (const QString &ymd : row.visits) {
        const QString path = monthPath(stem, ymd);
        if (path == unreadable) continue;
        try {
            Class_Asks visit = blankRow<Class_Asks>();
            if (visit.load(Database(path), ymd, row.chtNo)) {
                claim.visits.push_back(std::move(visit));
            } else {
                claim.unread += dashedYmd(ymd) + " 진료 자료가 없습니다.";
                claim.absentDays += ymd;
            }
        } catch (const DbError &error) {
            unreadable = path;
            claim.unread += dashedYmd(ymd).left(7) + ' ' + error.text;
        }
    }
}

ClaimRecord readClaim(const ClaimRow &row, const Class_Setup &setup, const QString &stem,
                      const MergePolicy &policy)
{
    ClaimRecord claim;
    readVisits(row, stem, claim);
    ClaimMerger(row, setup, policy, claim).merge();
    return claim;
}
