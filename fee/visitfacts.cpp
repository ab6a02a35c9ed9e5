#include "fee/visitfacts.h"

#include "platform/bytetext.h"

VisitFacts::VisitFacts(const Class_Asks &orders, const FeeContext &context)
    : orders(orders), context(context), settings(context.settings), VisitDate(orders.Rec_Ymd->toInt()),
      InsuranceClass(orders.Rec_NaeWon_Bun), SpecialCase(orders.Rec_TukYe_Bun),
      VisitKind(orders.Rec_ChoJe_Bun), institution(code(Institution)),
      Age(SpecialCase == SpecialCase::Vagrant ? orders.Age + 30 : orders.Age),
      VisitInHouse(!reached(SeparationFrom) ||
                   (outpatient() ? separationExempt() : SpecialCase != SpecialCase::InpatientPrescription))
{
}

int VisitFacts::code(int option) const { return int(leadingNumber(settings.Setup(option).left(2))); }

bool VisitFacts::reached(int option) const
{
    const QString &from = settings.Setup(option);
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

bool VisitFacts::separationExempt() const
{
    return SpecialCase == SpecialCase::Dialysis ||
           (SpecialCase >= SpecialCase::Emergency && SpecialCase <= SpecialCase::JointTreatment);
}

bool VisitFacts::psychiatric() const
{
    const QString code = orders.Diseases.empty() ? QString() : orders.Diseases.front().Rec_DisCode->toUpper();
    return code.startsWith('F') || code.startsWith("G40") || code.startsWith("G41");
}
