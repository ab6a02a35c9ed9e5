#include "fee/visitfacts.h"

#include "platform/bytetext.h"

VisitFacts::VisitFacts(const Class_Asks &orders, const FeeContext &context)
    : orders(orders), context(context), settings(context.settings), VisitDate(orders.Rec_Ymd->toInt()),
      InsuranceClass(orders.Rec_NaeWon_Bun), SpecialCase(orders.Rec_TukYe_Bun),
      VisitKind(orders.Rec_ChoJe_Bun), institution(settings.optionNumber(Setting::InstitutionKind)),
      Age(SpecialCase == SpecialCase::Vagrant ? orders.Age + 30 : orders.Age),
      VisitInHouse(!reached(Setting::SeparationFrom) ||
                   (outpatient() ? SpecialCase::isDispensedInHouse(SpecialCase)
                                 : SpecialCase != SpecialCase::InpatientPrescription))
{
}

bool VisitFacts::reached(Setting day) const
{
    const QString &from = settings.Setup(day);
    return from.size() == 8 && orders.Rec_Ymd >= from;
}

bool VisitFacts::aidOutpatient() const
{
    return InsuranceClass >= InsuranceClass::Aid1Out &&
           InsuranceClass <= InsuranceClass::Aid2DisabledSecondOut;
}

bool VisitFacts::aidInpatient() const
{
    return InsuranceClass >= InsuranceClass::Aid1In && InsuranceClass <= InsuranceClass::Aid2DisabledSecondIn;
}
