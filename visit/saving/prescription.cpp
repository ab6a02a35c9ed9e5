#include "visit/saving/prescription.h"

#include "foundation/codes.h"
#include "foundation/records/usage.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/rounding.h"
#include "visit/gather.h"
#include "visit/records/usagecodes.h"

#include <algorithm>

static const Table headTable{"pshead", {{"key", {"Ymd", "Seq"}}, {"chtno", {"Chtno", "Ymd"}, false}}};
static const Table lineTable{"psslip", {{"key", {"Ymd", "Seq", "rowno"}}}};
PrescriptionHead::PrescriptionHead() : TableRow(headTable) {}
PrescriptionLine::PrescriptionLine() : TableRow(lineTable) {}

static bool isBetween(int value, int first, int last) { return value >= first && value <= last; }

bool hasPrescription(int insuranceClass, int specialCase)
{
    if (Setup(Setting::PsDb).isEmpty()) return false; // a clinic that keeps none issues none
    return InsuranceClass::isInpatient(insuranceClass)
               ? specialCase == SpecialCase::InpatientPrescription
               : !isBetween(specialCase, SpecialCase::MentalIllness, SpecialCase::JointTreatment);
}

// ---- items

namespace
{
// Who supplies the medicine of a visit.
class Supply
{
public:
    explicit Supply(const Class_Asks &claim)
    {
        const int special = claim.Rec_TukYe_Bun;
        const bool inWard = InsuranceClass::isInpatient(claim.Rec_NaeWon_Bun);
        wardPrescription_ = inWard && special == SpecialCase::InpatientPrescription;
        inHouse_ = inWard || SpecialCase::isDispensedInHouse(special);
        const QString &back =
            Setup(Setting::InjectionsBackFrom); // the day from which clinics supply injections again
        injectionsInHouse_ = back.size() == 8 && claim.Rec_Ymd >= back;
    }
    bool drugOutside(int modifier) const
    {
        // For a ward patient the mark means the opposite.
        if (wardPrescription_) return modifier != FeeModifier::Outside;
        return !inHouse_ || modifier == FeeModifier::Outside;
    }
    bool injectionOutside(int modifier) const
    {
        if (injectionsInHouse_) return modifier == FeeModifier::AlwaysOutside;
        if (wardPrescription_) return modifier != FeeModifier::Outside;
        return !inHouse_ && (modifier == FeeModifier::Outside || modifier == FeeModifier::AlwaysOutside);
    }

private:
    bool wardPrescription_, inHouse_, injectionsInHouse_;
};
} // namespace

static bool isDrug(const OrderItem &item)
{
    const bool supplied = isBetween(item.itemClass, ItemClass::OralDrug, ItemClass::PrescribedExternalDrug) ||
                          isBetween(item.receiptGroup, ReceiptGroup::OralDrug, ReceiptGroup::ExternalDrug);
    return supplied &&
           !isBetween(item.modifier, FeeModifier::EpidemicPrevention, FeeModifier::GivenWithException);
}

bool isInjection(const OrderItem &item)
{
    return (isBetween(item.itemClass, ItemClass::Injection, ItemClass::InjectionMaterial) ||
            item.receiptGroup == ReceiptGroup::Injection) &&
           item.priceType != PriceType::Fee;
}

// Without the crumbs of binary fractions, which tip a rounding: 0.35 / 10 x 100 is 3.5, not just below it.
static double asDecimal(double value) { return QString::number(value, 'g', 12).toDouble(); }

// A unit "=10" is a package of which the dose is a part.
static double dailyDose(const OrderLine &order)
{
    const double package = order.item.unit.startsWith('=') ? leadingNumber(order.item.unit.mid(1)) : 0;
    const double dose = QString::number(order.dose).toDouble(); // as it was typed, not as a float holds it
    return package > 0 ? roundHalfEven(asDecimal(dose / package * 100)) / 100 : dose;
}

static PrescriptionItem itemOf(const OrderLine &order)
{
    const OrderItem &master = order.item;
    PrescriptionItem item;
    item.order = order;
    item.claimCode = master.claimCode;
    item.usage = UsageCodeText(order.usage);
    item.amount = master.material * dailyDose(order) * order.days;

    item.name = master.koreanName.isEmpty() ? order.name : master.koreanName;
    bool uncovered = order.notClaimed || order.isUncovered();
    if (isOn(Setting::PrescriptionMarksUncovered) && master.claimCode.isEmpty() &&
        isBetween(master.receiptGroup, ReceiptGroup::OralDrug, ReceiptGroup::Injection)) {
        item.claimCode = "비급여";
        uncovered = true;
    }
    if (order.code.endsWith('*')) item.name.prepend("부담100%-");
    if (uncovered && !item.name.contains("비급여")) item.name.prepend("비급여-");
    return item;
}

// An injection's column may hold a special code instead, which says nothing about how it is given.
static QString usageOf(const OrderLine &order)
{
    const bool isSpecial = isInjection(order.item) && SpecialCode::read(order.usage).text() == order.usage;
    return isSpecial ? QString() : order.usage;
}

// The notes on usage that come next after an order say how it is taken. Those below another medicine that has
// words of its own are that one's.
static QString notesAfter(const QList<OrderLine> &orders, qsizetype i)
{
    const auto isNote = [](const OrderLine &line) { return line.item.itemClass == ItemClass::UsageNote; };
    const auto first = std::find_if(orders.begin() + i + 1, orders.end(), [&](const OrderLine &line) {
        const bool isMedicine = isDrug(line.item) || isInjection(line.item);
        return isNote(line) || (isMedicine && !UsageCodeText(usageOf(line)).isEmpty());
    });
    QStringList names;
    for (auto note = first; note != orders.end() && isNote(*note); ++note) names += note->name;
    return names.join(' ').trimmed();
}

// A line for each note, also for one that fills several rows of the slip.
static QString notesOf(const QList<OrderLine> &orders, int itemClass)
{
    QStringList notes;
    OrderLine above;
    for (const OrderLine &order : orders) {
        if (order.item.itemClass == itemClass) {
            if (!notes.isEmpty() && order.code == above.code &&
                textInRows(above.name + ' ' + order.name).first() == above.name)
                notes.last() += ' ' + order.name;
            else
                notes += order.name;
        }
        above = order.item.itemClass == itemClass ? order : OrderLine();
    }
    return notes.join('\n');
}

Prescription prescriptionOf(const QList<OrderLine> &orders, const Class_Asks &claim)
{
    const Supply supply(claim);
    Prescription prescription;
    for (qsizetype i = 0; i < orders.size(); ++i) {
        const OrderLine &order = orders[i];
        PrescriptionItem item = itemOf(order);
        if (item.name.isEmpty()) continue;
        if (isDrug(order.item)) {
            item.times = UsageTimesPerDay(order.usage.isEmpty() ? QChar(' ') : order.usage[0]);
            item.dose = roundHalfUp(dailyDose(order) / item.times, 2);
            item.outside = supply.drugOutside(order.item.modifier);
            if (item.usage.isEmpty()) item.usage = notesAfter(orders, i);
            prescription.items += item;
        }
        if (isInjection(order.item)) {
            const QString usage = usageOf(order);
            item.injection = true;
            item.times = usage.isEmpty() ? 1 : std::max(1, usage[0].digitValue());
            item.dose = dailyDose(order) / item.times;
            item.outside = supply.injectionOutside(order.item.modifier);
            item.usage = UsageCodeText(usage);
            prescription.items += item;
        }
    }
    const auto numberOr = [](Setting setting, int otherwise) {
        const int number = int(leadingNumber(Setup(setting)));
        return number > 0 ? number : otherwise;
    };
    prescription.ymd = claim.Rec_Ymd;
    prescription.usageNote = notesOf(orders, ItemClass::UsageNote);
    prescription.pharmacyNote = notesOf(orders, ItemClass::DispensingNote);
    prescription.validDays = numberOr(Setting::PrescriptionValidDays, 1);
    prescription.copies = numberOr(Setting::PrescriptionCopies, 2);
    prescription.showsDiagnoses = !isOn(Setting::PrescriptionHidesDiagnoses);
    return prescription;
}

QString prescriptionTotals(const QList<PrescriptionItem> &items)
{
    double insured = 0, general = 0;
    for (const PrescriptionItem &item : items)
        if (item.outside)
            (item.order.item.itemClass <= ItemClass::General ? general : insured) += item.amount;
    return QString("처방명칭 (보험:%1, 일반:%2)").arg(qint64(float(insured))).arg(qint64(float(general)));
}

// ---- number

QString prescriptionNumberText(int number) { return zeroPadded(number, 5); }

static int next(int number) { return number % 99999 + 1; }

static int freeNumber(const Database &prescriptions, const QString &ymd, int number)
{
    while (PrescriptionHead().load(prescriptions, {ymd, prescriptionNumberText(number)}))
        number = next(number);
    return number;
}

// The head of a visit's prescription: ?1 is the chart number, ?2 the day of the visit.
static const QString ofVisit =
    " from {pshead} where Chtno = ?1 and (tt2 = ?2 or (Ymd = ?2 and trim(ifnull(tt2, '')) = ''))";

int prescriptionNumber(const Database &prescriptions, const QString &ymd, const QString &chtNo)
{
    if (Rows own = prescriptions.rows("select Seq" + ofVisit, {chtNo, ymd}); own.next())
        return int(own.number(0));

    PrescriptionHead head;
    head.Rec_DrNm = Setup(Setting::DoctorName); // as the table holds it
    Rows last =
        prescriptions.rows("select max(cast(Seq as integer)) from {pshead} where Ymd = ? and Drnm = ?",
                           {ymd, head.Rec_DrNm.value()});
    const bool first = !last.next() || last.isNull(0);
    const int number =
        next(first ? int(leadingNumber(Setup(Setting::PrescriptionBase))) : int(last.number(0)));
    return freeNumber(prescriptions, ymd, number);
}

bool isOthersNumber(const Database &prescriptions, const QString &ymd, int number, const QString &chtNo)
{
    PrescriptionHead head;
    return head.load(prescriptions, {ymd, prescriptionNumberText(number)}) && !(head.Rec_ChtNo == chtNo);
}

// ---- storing

int insuranceKind(int insuranceClass)
{
    switch (insuranceClass) {
    case InsuranceClass::InsuredOut: return 1;
    case InsuranceClass::Aid1Out:
    case InsuranceClass::Aid2Out:
    case InsuranceClass::Aid2DisabledOut:
    case InsuranceClass::Aid2DisabledSecondOut: return 2;
    case InsuranceClass::AccidentOut: return 3;
    case InsuranceClass::CarOut: return 4;
    }
    return 5;
}

// Answers the heads that are gone.
static QList<PrescriptionHead> takeOut(const Database &prescriptions, const QString &visitYmd,
                                       const QString &chtNo, Sent sent)
{
    const QString which = ofVisit + (sent == Sent::Not ? " and tn1 = 0" : "");
    const Values key{chtNo, visitYmd};
    QList<PrescriptionHead> heads;
    for (Rows row = prescriptions.rows("select *" + which, key); row.next();) heads.emplace_back().load(row);
    prescriptions.run("delete from {psslip} where (Ymd, Seq) in (select Ymd, Seq" + which + ")", key);
    prescriptions.run("delete" + which, key);
    return heads;
}

// The patient may stand at the pharmacy with the paper, so nobody else gets its number: a head without a
// patient holds it.
static void keepTaken(const Database &prescriptions, const QList<PrescriptionHead> &heads)
{
    for (const PrescriptionHead &gone : heads) {
        if (PrescriptionHead().load(prescriptions, {gone.Rec_Ymd.text(), gone.Rec_Seq.text()})) continue;
        PrescriptionHead head;
        head.Rec_Ymd = gone.Rec_Ymd;
        head.Rec_Seq = gone.Rec_Seq;
        head.Rec_DrNm = gone.Rec_DrNm;
        head.add(prescriptions);
    }
}

void removePrescription(const Database &prescriptions, const QString &visitYmd, const QString &chtNo,
                        Sent sent)
{
    keepTaken(prescriptions, takeOut(prescriptions, visitYmd, chtNo, sent));
}

static void storeHead(const Database &prescriptions, const Prescription &prescription,
                      const Class_Asks &claim, const QString &number)
{
    PrescriptionHead head;
    head.Rec_ChtNo = claim.Rec_Code;
    head.Rec_Ymd = prescription.ymd;
    head.Rec_Seq = number;
    head.Rec_Ins = insuranceKind(claim.Rec_NaeWon_Bun);
    head.Rec_HNo = Setup(Setting::InstitutionCode);
    head.Rec_HNm = Setup(Setting::ClinicName);
    head.Rec_JoHap_Code = claim.Rec_JoHap_Code;
    head.Rec_JoHap_Id = claim.Rec_BoHo_Sung;
    head.Rec_JoHap_PNm = claim.Rec_Pnm;
    const Prescription::Doctor own{Setup(Setting::DoctorName), Setup(Setting::LicenceNumber)};
    head.Rec_DrNm = prescription.doctor.value_or(own).name;
    head.Rec_DrNo = prescription.doctor.value_or(own).licence;
    head.Rec_Nm = claim.Rec_Nm;
    head.Rec_Id = claim.Rec_JuMin;
    head.Rec_DisSw = prescription.showsDiagnoses;
    for (int i = 1; i <= 2 && i <= int(claim.Diseases.size()); ++i)
        head.Rec_DisCode(i) = classifiedCode(claim.Diseases[i - 1].Rec_DisCode);
    head.Rec_HpSw = 1;
    head.Rec_UDay = float(prescription.validDays);
    head.Rec_PrNo = float(prescription.copies);
    head.Rec_UsageNote = QString(prescription.usageNote).replace('\n', "\r\n");
    head.Rec_PharmacyNote = QString(prescription.pharmacyNote).replace('\n', "\r\n");
    head.Rec_Tn(PrescriptionHead::AidType) = claim.Rec_Jong;
    if (!(claim.Rec_Ymd == prescription.ymd)) head.Rec_Tt(PrescriptionHead::VisitDay) = claim.Rec_Ymd;
    head.add(prescriptions);
}

static PrescriptionLine lineOf(const PrescriptionItem &item)
{
    PrescriptionLine line;
    line.Rec_Nm = item.name;
    line.Rec_Dose = item.dose;
    line.Rec_Times = float(item.times);
    line.Rec_Days = item.order.days;
    line.Rec_Usage = item.usage;
    line.Rec_YCode = item.claimCode;
    line.Rec_Br(PrescriptionLine::Class) = item.order.notClaimed ? 0 : float(item.order.item.itemClass);
    line.Rec_Br(PrescriptionLine::Modifier) = float(item.order.item.modifier);
    line.Rec_Tn(PrescriptionLine::MaySubstitute) = item.maySubstitute;
    line.Rec_Tn(PrescriptionLine::Outside) = item.outside;
    line.Rec_Tt(PrescriptionLine::OrderCode) = item.order.code;
    line.Rec_Tt(PrescriptionLine::UsageCode) = item.order.usage;
    return line;
}

static void storeLines(const Database &prescriptions, const Prescription &prescription,
                       const Class_Asks &claim, const QString &number)
{
    prescriptions.run("delete from {psslip} where Ymd = ? and Seq = ?",
                      {prescription.ymd, number}); // left over
    int row = 0;
    for (const PrescriptionItem &item : prescription.items) {
        PrescriptionLine line = lineOf(item);
        line.Rec_ChtNo = claim.Rec_Code;
        line.Rec_Ymd = prescription.ymd;
        line.Rec_Seq = number;
        line.Rec_RowNo = ++row;
        line.Rec_Tn(PrescriptionLine::Insurance) = float(insuranceKind(claim.Rec_NaeWon_Bun));
        line.Rec_Tt(PrescriptionLine::Institution) = Setup(Setting::InstitutionCode);
        line.add(prescriptions);
    }
}

int storePrescription(const Database &prescriptions, const Prescription &prescription,
                      const Class_Asks &claim)
{
    Transaction step(prescriptions);
    const QString &ymd = prescription.ymd, &chtNo = claim.Rec_Code;
    int number =
        prescription.number > 0 ? prescription.number : prescriptionNumber(prescriptions, ymd, chtNo);
    const QList<PrescriptionHead> before = takeOut(prescriptions, claim.Rec_Ymd, chtNo, Sent::Too);
    if (prescription.items.isEmpty()) {
        number = 0;
    } else {
        number = freeNumber(prescriptions, ymd, number);
        storeHead(prescriptions, prescription, claim, prescriptionNumberText(number));
        storeLines(prescriptions, prescription, claim, prescriptionNumberText(number));
    }
    keepTaken(prescriptions, before);
    step.commit();
    return number;
}

// ---- what was stored

IssuedUnder IssuedUnder::read(const Database &claims, const QString &visitYmd, const QString &chtNo)
{
    Rows row = claims.rows("select tt2, tn4 from {ask_head} where Code = ? and Ymd = ?", {chtNo, visitYmd});
    if (!row.next()) return {visitYmd};
    const QString dated = row.text(0).trimmed();
    return {dated.size() == 8 ? dated : visitYmd, int(row.number(1))};
}

void IssuedUnder::storeIn(Class_Asks &claim) const
{
    claim.Rec_Tn(Class_Asks::PrescriptionNumber) = number;
    claim.Rec_Tt(Class_Asks::PrescriptionDay) = number == 0 || claim.Rec_Ymd == ymd ? QString() : ymd;
}

QString IssuedUnder::path() const { return monthPath(Setup(Setting::PsDb), ymd); }

StoredPrescription StoredPrescription::read(const Database &prescriptions, const QString &visitYmd,
                                            const QString &chtNo)
{
    StoredPrescription stored;
    Rows head = prescriptions.rows("select *" + ofVisit, {chtNo, visitYmd});
    if (!head.next()) return stored;
    stored.head.load(head);
    for (Rows line = prescriptions.rows("select * from {psslip} where Ymd = ? and Seq = ? order by rowno",
                                        {stored.head.Rec_Ymd.text(), stored.head.Rec_Seq.text()});
         line.next();)
        stored.lines.emplace_back().load(line);
    return stored;
}

void StoredPrescription::replaceLines(const Database &prescriptions, Prescription now,
                                      const Class_Asks &claim) const
{
    now.ymd = head.Rec_Ymd;
    if (head.Finded) storeLines(prescriptions, now, claim, head.Rec_Seq);
}

static QStringList linesOf(QString note) { return note.remove('\r').split('\n', Qt::SkipEmptyParts); }

bool StoredPrescription::saysTheSame(const Prescription &prescription) const
{
    const auto what = [](const PrescriptionLine &line) {
        return std::tuple(line.Rec_Tt(PrescriptionLine::OrderCode)->toUpper(), double(line.Rec_Dose),
                          float(line.Rec_Times), float(line.Rec_Days), line.Rec_Usage.text(),
                          float(line.Rec_Br(PrescriptionLine::Class)),
                          float(line.Rec_Tn(PrescriptionLine::Outside)));
    };
    if (lines.isEmpty()) return prescription.items.isEmpty(); // notes alone make none
    QList<PrescriptionLine> others;
    for (const PrescriptionItem &item : prescription.items) others += lineOf(item);
    return std::ranges::is_permutation(lines, others, {}, what, what) &&
           linesOf(head.Rec_UsageNote) == linesOf(prescription.usageNote) &&
           linesOf(head.Rec_PharmacyNote) == linesOf(prescription.pharmacyNote);
}

static QString mergedNote(const QString &stored, const QString &before, const QString &now)
{
    const QStringList ordered = linesOf(now), orderedBefore = linesOf(before);
    QStringList lines = linesOf(stored);
    lines.removeIf(
        [&](const QString &line) { return orderedBefore.contains(line) && !ordered.contains(line); });
    const QString kept = lines.join('\n');
    for (const QString &line : ordered)
        if (!kept.contains(line)) lines += line;
    return lines.join('\n');
}

Prescription StoredPrescription::carriedInto(Prescription now, const Prescription &before) const
{
    now.ymd = head.Rec_Ymd;
    now.number = head.Rec_Seq->toInt();
    now.validDays = int(head.Rec_UDay);
    now.copies = int(head.Rec_PrNo);
    now.showsDiagnoses = head.Rec_DisSw != 0;
    now.usageNote = mergedNote(head.Rec_UsageNote, before.usageNote, now.usageNote);
    now.pharmacyNote = mergedNote(head.Rec_PharmacyNote, before.pharmacyNote, now.pharmacyNote);

    QList<PrescriptionLine> unmatched = lines;
    const auto takeTicks = [&](PrescriptionItem &item, bool alsoAmount) {
        const auto isItem = [&](const QString &code) {
            return masterCode(code).compare(masterCode(item.order.code), Qt::CaseInsensitive) == 0;
        };
        const auto amount = [](const PrescriptionLine &line) {
            return std::tuple(double(line.Rec_Dose), float(line.Rec_Times), float(line.Rec_Days));
        };
        const auto line = std::ranges::find_if(unmatched, [&](const PrescriptionLine &stored) {
            return isItem(stored.Rec_Tt(PrescriptionLine::OrderCode)) &&
                   (!alsoAmount || amount(stored) == amount(lineOf(item)));
        });
        if (line == unmatched.end()) return false;
        // Where another class or special case has changed who supplies it, that holds over the tick.
        const bool sameSupply = std::ranges::any_of(before.items, [&](const PrescriptionItem &was) {
            return isItem(was.order.code) && was.outside == item.outside;
        });
        if (sameSupply) item.outside = line->Rec_Tn(PrescriptionLine::Outside) != 0;
        item.maySubstitute = line->Rec_Tn(PrescriptionLine::MaySubstitute) != 0;
        unmatched.erase(line);
        return true;
    };
    // The same drug may stand there twice, with ticks of its own for each amount.
    QList<PrescriptionItem *> open;
    for (PrescriptionItem &item : now.items) open += &item;
    for (const bool alsoAmount : {true, false})
        open.removeIf([&](PrescriptionItem *item) { return takeTicks(*item, alsoAmount); });
    return now;
}
