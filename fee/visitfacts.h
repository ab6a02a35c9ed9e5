#pragma once
#include "fee/price.h"
#include "fee/schedule.h"
#include "foundation/codes.h"

#include <QDate>
#include <algorithm>

inline bool isOneOf(int code, std::initializer_list<int> codes)
{
    return std::find(codes.begin(), codes.end(), code) != codes.end();
}

// What the fee rules ask about a visit.
class VisitFacts
{
protected:
    VisitFacts(const Class_Asks &orders, const FeeContext &context);

    // ---- its day
    bool since(int day) const { return VisitDate >= day; }
    double rate(int item, int price = 1) const { return settings.SetupZx(item, VisitDate, price); }
    double percent(int item, int price = 1) const { return rate(item, price) / 100; }
    QDate day() const { return QDate::fromString(orders.Rec_Ymd, "yyyyMMdd"); }

    // ---- the clinic's options
    bool isOn(Setting setting) const { return settings.isOn(setting); }
    bool reached(Setting day) const; // a date

    // ---- the patient
    bool outpatient() const { return !InsuranceClass::isInpatient(InsuranceClass); }
    bool uninsured() const { return insured(InsuranceClass::GeneralOut, InsuranceClass::GeneralIn); }
    bool carInsurance() const { return insured(InsuranceClass::CarOut, InsuranceClass::CarIn); }
    bool accident() const { return insured(InsuranceClass::AccidentOut, InsuranceClass::AccidentIn); }
    bool publicDuty() const { return insured(InsuranceClass::DutyOut, InsuranceClass::DutyIn); }
    bool aidOutpatient() const;
    bool aidInpatient() const;
    bool dischargeDay() const { return orders.Rec_Ymd == context.stay.DischargeYmd; }
    bool psychiatric() const { return orders.isPsychiatric(settings); }

private:
    bool insured(int out, int in) const { return InsuranceClass == out || InsuranceClass == in; }

protected:
    const Class_Asks &orders;
    const FeeContext &context;
    const Class_Setup &settings;
    const int VisitDate, InsuranceClass, SpecialCase, VisitKind;
    const int institution; // InstitutionKind
    const float Age;
    const bool VisitInHouse; // the clinic supplies all medicine itself
};
