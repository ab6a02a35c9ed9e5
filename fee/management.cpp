#include "fee/sumprice.h"

// The drug management fee, for keeping and handing out the drugs that the clinic supplies itself.

void Class_SumPrice::AddDrugManagementFee()
{
    const auto &counts = layout.counts;
    bool drugs = false;
    for (int category = counts.firstDrug; category <= counts.lastDrug; ++category)
        drugs |= He(category) > 0 && (category != counts.oral || since(reform::supplyDays));

    if (accident() && !since(reform::supplyDays)) return;
    if (!drugs && (accident() || !since(reform::managementDays))) return;
    if (since(reform::managementDays))
        AddManagementByDays();
    else
        AddManagementByVisit();
}

bool Class_SumPrice::suppliedInHouse() const
{
    const SupplyCount &supply = priced.WonNe;
    return supply.TotTooYakCnt > 0 || supply.JusaCnt > 0 || externalSupplied;
}

// ---- until 2001: one fee for the visit, or one for each day

void Class_SumPrice::AddManagementByVisit()
{
    if (!VisitInHouse && !suppliedInHouse()) return;
    using namespace InstitutionKind;
    const int grade = institution == OtherHospital                                 ? Hospital
                      : institution >= TertiaryHospital && institution <= Hospital ? institution
                                                                                   : Clinic;
    const auto add = [&](bool ward, const QString &name, int days) {
        if (days < 1) return;
        const double price = rate(ward ? ManagementInpatient : ManagementOutpatient) * ProcedureMultiplier;
        AddManagement({QString("AL%1").arg(grade) + (ward ? "01000" : "00000"), name, price, 1, float(days)});
    };
    const int supplied = std::max(1, priced.WonNe.TotTooYakCnt);
    if (outpatient()) {
        const int dispensed = since(reform::institutions) ? std::max(1, He(layout.counts.oral)) : 1;
        add(false, "외래의약품관리료", VisitInHouse ? dispensed : supplied);
    } else if (dischargeDay()) {
        add(true, "입원의약품관리료", 1);
        add(false, "퇴원후외래의약품관리료", supplied - 1);
    } else {
        add(true, "입원의약품관리료", VisitInHouse && isOn(Setting::WardDays) ? stayDays() : 1);
    }
}

void Class_SumPrice::AddManagement(const Fee &fee)
{
    add(He(layout.care.category), fee.days);
    AddFee(layout.care, fee, Material);
}

// ---- since 2002: by days of supply

// An inpatient's fee waits for the discharge and then covers the whole stay. After April 2002 industrial
// accidents pay it day by day instead; what had run up by then was claimed on the last day of the old rule.
void Class_SumPrice::AddManagementByDays()
{
    const bool supplied = suppliedInHouse();
    if (outpatient()) {
        if (supplied) AddManagementDays(std::max(1, priced.WonNe.TotTooYakCnt), false);
        return;
    }
    const bool daily = accident() && (VisitDate > reform::accidentDaily ||
                                      context.stay.AdmitYmd.toInt() > reform::accidentDaily);
    if (daily)
        AddManagementDays(supplied ? 1 : 0, true);
    else if (dischargeDay())
        AddManagementDays(CountDispensingDays(false), true);
    else if (accident() && VisitDate == reform::accidentDaily && supplied)
        AddManagementDays(CountDispensingDays(true), true);
    if (dischargeDay() && supplied) AddManagementDays(priced.WonNe.TotTooYakCnt - 1, false); // taken home
}

void Class_SumPrice::AddManagementDays(int days, bool ward)
{
    static const struct {
        int from;
        const char *name;
    } steps[] = {{14, "14~19일분"}, {20, "20~27일분"}, {28, "28~39일분"},
                 {40, "40~59일분"}, {60, "60~89일분"}, {90, "90일분 이상"}};
    if (days < 1) return;
    int step = std::min(days, 13); // 1 to 13 by the day, then 14 to 19 by the table
    QString name = QString("%1일분").arg(days);
    for (const auto &longer : steps) {
        if (days < longer.from) break;
        name = longer.name;
        ++step;
    }
    const bool hospital = isOneOf(institution, {InstitutionKind::Hospital, InstitutionKind::OtherHospital});
    AddManagement(
        {QString("AL%1%2").arg(hospital ? 7 : 8).arg(step + (ward ? 50 : 0), 2, 10, QChar('0')) + "000",
         QString("의약품관리료 ") + (ward ? "입원" : "외래") + name,
         rate(ManagementDay + step, ward ? 2 : 1) * ProcedureMultiplier});
}

// What the stored claims are searched for, too (supplies.cpp).
static bool isDrugSupply(const AskLine &line)
{
    enum { drug = 3 };
    const QString &item = line.Rec_NaeHang;
    return line.Rec_NaeGu == drug && line.Rec_NaeDay > 0 && (item == "03" || item == "04" || item == "19");
}

// Days of supply of the stay so far: each day counts the longest supply it brought, the day in hand counts
// one.
int Class_SumPrice::CountDispensingDays(bool byVisit) const
{
    const QString from = std::max(QString::number(reform::managementDays), context.stay.AdmitYmd);
    int days = 0;
    for (const SupplyDay &day : context.suppliedDays(orders, from, orders.Rec_Ymd))
        if (day.ymd != orders.Rec_Ymd && day.days > 0) days += byVisit ? 1 : day.days;
    return days + std::any_of(priced.Lines.begin(), priced.Lines.end(), isDrugSupply);
}
