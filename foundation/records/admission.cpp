#include "foundation/records/admission.h"

#include "foundation/codes.h"
#include "platform/bytetext.h"

static const Table wardTable{"ipinf", {{"key", {"Key"}}, {"code", {"Code"}, false}}};

WardRow::WardRow() : TableRow(wardTable) {}

Admission::Admission(const QString &chtNo, int number)
{
    Rec_Code = chtNo;
    Rec_No = zeroPadded(number, 5);
    Rec_Key = Rec_Code.text() + '^' + Rec_No.text();
}

bool Admission::holdsBed() const { return Rec_Bun != CarOut && Rec_Bun != AccidentOut && Rec_Bun != DutyOut; }

bool Admission::covers(int insuranceClass) const
{
    switch (Rec_Bun) {
    case Insured: return insuranceClass == InsuranceClass::InsuredIn;
    case CarOut: return insuranceClass == InsuranceClass::CarOut;
    case CarIn: return insuranceClass == InsuranceClass::CarIn;
    case AccidentOut: return insuranceClass == InsuranceClass::AccidentOut;
    case AccidentIn: return insuranceClass == InsuranceClass::AccidentIn;
    case DutyOut: return insuranceClass == InsuranceClass::DutyOut;
    case DutyIn: return insuranceClass == InsuranceClass::DutyIn;
    case Aid1: return insuranceClass == InsuranceClass::Aid1In;
    case Aid2:
        return insuranceClass >= InsuranceClass::Aid2In &&
               insuranceClass <= InsuranceClass::Aid2DisabledSecondIn;
    default: return insuranceClass == InsuranceClass::GeneralIn;
    }
}

QList<Admission> admissionsWhere(const Database &ward, const QString &condition, const Values &values)
{
    QList<Admission> found;
    for (Rows row = ward.rows("select * from {ipinf} where Code <> ? and " + condition,
                              Values{WardRow::bedCode} + values);
         row.next();)
        found.emplace_back().load(row);
    return found;
}

Bed::Bed(const QString &room, const QString &bed)
{
    Rec_Code = bedCode;
    Rec_Room = room.toUpper();
    Rec_Bed = bed.toUpper();
    Rec_Key = Rec_Room.text() + '^' + Rec_Bed.text();
}

Text &Bed::note(int which)
{
    Text *const notes[Notes] = {&Rec_Nm, &Rec_ClaimMonth, &Rec_Dispart, &Rec_Tt(1), &Rec_Officenm};
    return *notes[which];
}
