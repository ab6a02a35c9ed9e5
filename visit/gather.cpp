#include "visit/gather.h"

#include "fee/supplies.h"
#include "foundation/codes.h"
#include "foundation/records/admission.h"
#include "platform/bytetext.h"
#include "platform/rounding.h"

#include <algorithm>

// ---- the slip

QStringList textInRows(const QString &text)
{
    static const int width = SlipRow().Rec_Nms(1).width();
    const QString mark = text.startsWith('^') || text.startsWith('~') ? text.left(1) : QString();
    QString rest = text.mid(mark.size()).trimmed();
    QStringList rows;
    do {
        QString piece = LeftBytesNoPad(rest, width - int(mark.size()));
        const qsizetype blank = piece.lastIndexOf(' ');
        if (piece.size() < rest.size() && rest[piece.size()] != ' ' && blank > piece.size() / 2)
            piece.truncate(blank);
        rows += mark + piece.trimmed();
        rest = rest.mid(piece.size()).trimmed();
    } while (!rest.isEmpty());
    return rows;
}

static QList<OrderLine> withNotesInRows(const QList<OrderLine> &lines)
{
    QList<OrderLine> rows;
    for (const OrderLine &line : lines)
        for (const QString &name : line.item.isNote() ? textInRows(line.name) : QStringList{line.name})
            rows.emplace_back(line).name = name;
    return rows;
}

static void fillSlip(Class_Slip &slip, const Visit &visit)
{
    for (const OrderLine &line : withNotesInRows(visit.orders.lines())) {
        if (!line.isText()) {
            slip.Lines += line.slipLine();
            continue;
        }
        SlipLine row = line.slipLine();
        for (const QString &text : textInRows(line.name)) {
            row.Rec_Nms = text;
            slip.Lines += row;
            row = {};
        }
    }
    isOn(Setting::SortSlipByClass) ? slip.SlipBunSort() : slip.PreSlipSort();
}

// ---- the claim's lines

static AskLine claimLine(const OrderLine &order)
{
    const OrderItem &item = order.item;
    AskLine line;
    line.Rec_NaeMCode = order.code.toUpper(); // the fee rules compare them
    line.Rec_NaeMem = item.priceType > 0 && !item.koreanName.isEmpty() ? item.koreanName : order.name;
    line.Rec_NaeDos = order.dose;
    line.Rec_NaeDay = order.days;
    line.Rec_NaeYb = order.usage;
    line.Rec_NaeTn2 = order.notClaimed;
    line.Rec_NaeYCode = item.claimCode;
    line.Calc_JeRouGa = item.material;
    line.Calc_HengYeeGa = item.procedure;
    line.Calc_ilBanGa = item.general;
    line.Calc_SanJeGa = item.accident;
    line.Calc_JaBoGa = item.car;
    line.Rec_NaeBun1 = item.itemClass;
    line.Rec_NaeBun2 = item.modifier;
    line.Rec_NaeBun3 = item.receiptGroup;
    line.Rec_NaeBun4 = item.priceType;
    line.Rec_NaeUnit = item.unit;
    line.Rec_NaeTn1 = item.narcotic;
    line.Calc_JoKun1 = float(leadingNumber(item.validUntil));
    line.Calc_JoKun2 = float(leadingNumber(item.perWeek));
    line.Calc_JoKun3 = float(leadingNumber(item.perMonth));
    line.Calc_KwanHengSw = item.customary;
    line.Rec_NaeTt2 = item.percentAdjust;
    return line;
}

static bool hasClass(const QList<OrderLine> &lines, std::initializer_list<int> classes)
{
    return std::any_of(lines.begin(), lines.end(), [&](const OrderLine &line) {
        return !line.isUncovered() &&
               std::find(classes.begin(), classes.end(), line.item.itemClass) != classes.end();
    });
}

static bool mayHaveStay(const Visit &visit)
{
    return visit.insuranceClass > InsuranceClass::Aid2DisabledSecondOut;
}

// ---- the heads

static int insurerKind(const Visit &visit, const Entitlement &insurance)
{
    switch (visit.insuranceClass) {
    case InsuranceClass::CarOut:
    case InsuranceClass::CarIn: return InsurerKind::Car;
    case InsuranceClass::AccidentOut:
    case InsuranceClass::AccidentIn: return InsurerKind::Accident;
    }
    return insurance.kind;
}

static int medicalAidType(int insuranceClass)
{
    using namespace InsuranceClass;
    if (insuranceClass == Aid1Out || insuranceClass == Aid1In) return 1;
    const bool second = (insuranceClass >= Aid2Out && insuranceClass <= Aid2DisabledSecondOut) ||
                        (insuranceClass >= Aid2In && insuranceClass <= Aid2DisabledSecondIn);
    return second ? 2 : 0;
}

void GatheredVisit::setHeads(const Visit &visit)
{
    SlipRow &slip = this->slip.Head;
    const Class_Person &patient = visit.patient;
    claim.Rec_Code = slip.Rec_Code = patient.Rec_ChtNo;
    claim.Rec_Nm = slip.Rec_Nm = patient.Rec_Name;
    claim.Rec_JuMin = slip.Rec_JuMin = patient.Rec_Id;
    claim.Rec_Ymd = slip.Rec_Ymd = visit.ymd;
    slip.Rec_DefDay = visit.headText;
    claim.Rec_DefMemo = visit.headText;
    claim.Rec_NaeWon_Bun = slip.Rec_Gb(SlipRow::Insurance) = visit.insuranceClass;
    claim.Rec_ChoJe_Bun = slip.Rec_Gb(SlipRow::Kind) = visit.kind;
    claim.Rec_TukYe_Bun = slip.Rec_Gb(SlipRow::Special) = visit.specialCase;
    claim.Rec_Kwa_Bun = slip.Rec_Gb(SlipRow::Dept) = visit.department.place();
    claim.Rec_JinRouSil = slip.Rec_Gb(SlipRow::Room) =
        visit.isStored && !visit.policy.movesToRoom ? visit.storedRoom : optionNumber(Setting::Room);
    claim.Rec_Jong = medicalAidType(visit.insuranceClass);
    slip.Rec_Tn(SlipRow::Protected) = visit.isProtected;
    claim.Age = std::max(0.f, visit.age());
    if (visit.daysOfTheDay() > 0 && visit.orders.hasReferences())
        claim.Rec_Tt(Class_Asks::DaysOfTheDay) = QString::number(visit.daysOfTheDay());
    const bool hasOwnClass = visit.insuranceClass != patient.Rec_Gb(Class_Person::Insurance);
    claim.Rec_Tt(Class_Asks::ClassOfItsOwn) = hasOwnClass ? "1" : "";

    const Entitlement insurance = visit.insurance();
    claim.Rec_JoHap_Bun = slip.Rec_JoHap_Bun = insurerKind(visit, insurance);
    claim.Rec_JoHap_Code = slip.Rec_JoHap = insurance.insurer;
    claim.Rec_BoHo_Sung = slip.Rec_BoHo_Sung = insurance.card;
    claim.Rec_Pnm = slip.Rec_Pnm = insurance.insured;
    claim.Rec_Tn(Class_Asks::Relation) = slip.Rec_KwanGe = insurance.relation;
}

// ---- all of it

GatheredVisit gather(const Visit &visit)
{
    const Reading reading;
    GatheredVisit gathered;
    gathered.orders = expandOrders(visit);
    gathered.orders.lines = withNotesInRows(gathered.orders.lines); // as they will be read again
    const QList<OrderLine> &lines = gathered.orders.lines;
    gathered.setHeads(visit);
    fillSlip(gathered.slip, visit);

    for (const OrderLine &line : lines) gathered.claim.Lines.push_back(claimLine(line));
    const bool outsourced = std::any_of(lines.begin(), lines.end(), [](const OrderLine &line) {
        return line.item.modifier >= FeeModifier::Outsourced30 &&
               line.item.modifier <= FeeModifier::OutsourcedMaterial;
    });
    gathered.claim.Rec_Tn(Class_Asks::Outsourced) = outsourced ? 9 : 0;

    const bool surgery = hasClass(lines, {ItemClass::Surgery});
    gathered.claim.Rec_Tn(Class_Asks::Surgery) = surgery ? 9 : 0;
    gathered.slip.Head.Rec_Tt(SlipRow::Surgery) = surgery ? "9" : "0";
    gathered.slip.Head.Rec_Tt(SlipRow::Physiotherapy) =
        hasClass(lines, {ItemClass::Physiotherapy}) ? "1" : "0";
    gathered.hasWardFee =
        hasClass(lines, {ItemClass::Ward, ItemClass::SpecialWard, ItemClass::IsolationWard});
    gathered.needsStay = mayHaveStay(visit) && (visit.policy.needsOwnAdmission || gathered.hasWardFee);
    gathered.setDiagnoses(visit.diagnoses);
    return gathered;
}

void GatheredVisit::setDiagnoses(Diagnoses diagnoses)
{
    // Whoever pays for it.
    const bool operated = std::any_of(orders.lines.begin(), orders.lines.end(), [](const OrderLine &line) {
        return line.item.itemClass == ItemClass::Surgery;
    });
    if (operated) diagnoses.markSurgery();

    diseases.Clear();
    claim.Diseases.clear();
    diseases.Rec_Code = claim.Rec_Code;
    diseases.Rec_Sw = AskClassCode(claim.Rec_NaeWon_Bun, claim.Rec_TukYe_Bun);
    diseases.Rec_Key = claim.Rec_Code.text() + "^" + diseases.Rec_Sw;
    diagnoses.store(diseases, claim);
}

// ---- the price

Stay wardStay(const Visit &visit)
{
    const Reading reading;
    Stay stay;
    if (!mayHaveStay(visit)) return stay;
    const Database ward(Settings::current().Path_IpInf);
    Admission last;
    bool sharesFirstDay = false;
    for (const Admission &admission : admissionsWhere(ward, "Code = ? order by inil, no", {visit.chtNo()})) {
        const bool isOwn = admission.covers(visit.insuranceClass);
        const bool counts = visit.policy.needsOwnAdmission ? isOwn : admission.holdsBed();
        if (!counts || admission.Rec_Inil->size() != 8) continue;
        if (admission.Rec_Inil.text() > visit.ymd) break;
        // A day on which one ends and the next begins is the earlier one's, as in the claims.
        const bool endsToday = last.Rec_Outil == visit.ymd && admission.Rec_Inil == visit.ymd;
        if (endsToday && (!isOwn || last.covers(visit.insuranceClass))) continue;
        // One that is claimed in two months has two records.
        sharesFirstDay =
            last.Rec_Bun == admission.Rec_Bun &&
            (last.Rec_Outil == admission.Rec_Inil || (sharesFirstDay && last.Rec_Inil == admission.Rec_Inil));
        last = admission;
    }
    stay.AdmitYmd = last.Rec_Inil;
    if (sharesFirstDay) // its supplies were paid with the earlier stay's
        stay.AdmitYmd = QDate::fromString(last.Rec_Inil, "yyyyMMdd").addDays(1).toString("yyyyMMdd");
    stay.DischargeYmd = last.Rec_Outil;
    if (stay.AdmitYmd.isEmpty()) return stay;

    // Where the clinic dispenses itself a line may cover several days.
    const QString sql =
        QString("select %1 from {ask_nae} where Code = ? and bun1 in (5, 6, 8) and Ymd >= ? and Ymd < ?")
            .arg(isOn(Setting::WardDays) ? "sum(Day)" : "count(*)");
    for (const QString &month : monthPaths(Settings::current().Path_DayAsk, stay.AdmitYmd, visit.ymd)) {
        const Database claims(month);
        Rows row = claims.rows(sql, {visit.chtNo(), stay.AdmitYmd, visit.ymd});
        if (row.next()) stay.DaysClaimed += int(row.number(0));
    }
    return stay;
}

PricedStatement priceOf(const GatheredVisit &gathered, const Stay &stay)
{
    const Reading reading;
    FeeContext context{Settings::current()};
    context.stay = stay;
    context.suppliedDays = storedSupplies(Settings::current());
    return price(gathered.claim, context);
}

int previewPrice(const Visit &visit)
{
    const Reading reading;
    return int(roundHalfEven(priceOf(gather(visit), wardStay(visit)).Totals.Tot));
}
