#include "foundation/records/person.h"

#include "foundation/records/age.h"
#include "platform/bytetext.h"

static const Table personTable{"person",
                               {{"code", {"Code"}},
                                {"id", {"Id"}, false},
                                {"nm", {"Nm", "Code"}, false},
                                {"pnm5", {"pnm5"}, false},
                                {"pid", {"Pid"}, false}},
                               " 신상자료를 저장하지 못하였습니다. 다시 저장 할까요?",
                               " 신상을 삭제하지 못하였습니다. 다시 삭제할까요?"};

Class_Person::Class_Person() : Record(personTable)
{
    Rec_Tt(SecondTel).setWidth(Rec_Tel.width()); // often a mobile, too
    Rec_Tt(SortNumber).setForm(Text::Right);
}

void Class_Person::Clear()
{
    Record::Clear();
    Age.clear();
    Sex.clear();
    Discount = 0;
}

void Class_Person::take(const Class_Person &patient)
{
    *this = patient;
    stored();
    afterLoad();
}

void Class_Person::afterLoad()
{
    // A message "%10%..." grants the patient ten percent.
    const qsizetype end = Rec_Mv->startsWith('%') ? Rec_Mv->indexOf('%', 1) : -1;
    Discount = end > 0 ? float(leadingNumber(Rec_Mv->mid(1, end - 1)) / 100) : 0;
    Age_Calc();
}

void Class_Person::Age_Calc()
{
    const QString day = CurDate.toString("yyyyMMdd");
    const auto age = ageAt(birthYmd(Rec_Id, day), day);
    Age = age ? age->text() : QString("계산불능");
    Sex = sexOf(Rec_Id);
}

int Class_Person::insuranceSlot(const QString &ymd) const
{
    // Before an empty one there is nothing.
    for (int slot = 5; slot >= 1; --slot) {
        const QString &from = Rec_JoHap_Ymd(slot);
        if (leadingNumber(from) == 0) return 0;
        if (from <= ymd) return slot;
    }
    return 0;
}

bool Class_Person::isInsuredOnlyAfter(const QString &ymd) const
{
    return insuranceSlot(ymd) == 0 && leadingNumber(Rec_JoHap_Ymd(5)) > 0;
}
