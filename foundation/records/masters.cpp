#include "foundation/records/masters.h"

#include "foundation/records/age.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"

QString masterCode(const QString &code)
{
    const QString trimmed = code.trimmed();
    const bool isMarked = trimmed.endsWith('+') || trimmed.endsWith('-') || trimmed.endsWith('*');
    return isMarked ? trimmed.chopped(1) : trimmed;
}

// ---- insurers, months, diagnoses, appointments

static const Table johapTable{"johap",
                              {{"code", {"Code"}}},
                              " 조합자료를 저장하지 못하였습니다. 다시 저장 할까요?",
                              " 조합자료를 삭제하지 못하였습니다. 다시 삭제할까요?"};
Class_JoHap::Class_JoHap() : Record(johapTable) {}

static const Table monthTable{
    "NaeWonMonth", {{"key", {"Code", "YY"}}}, " 조합자료를 저장하지 못하였습니다. 다시 저장 할까요?"};
Class_Month::Class_Month() : Record(monthTable) {}

static const Table diseaseTable{"dis",
                                {{"code", {"Code"}}, {"mycode", {"Mycode"}, false}},
                                " 병명자료를 저장하지 못하였습니다. 다시 저장 할까요?",
                                " 병명자료를 삭제하지 못하였습니다. 다시 삭제할까요?"};
Class_Disease::Class_Disease() : Record(diseaseTable) {}

bool Class_Disease::loadStored(const Database &master, const QString &code)
{
    const bool lacksDot = code.size() > 3 && !code.contains('.');
    return load(master, {code}, "code") || load(master, {code}, "mycode") ||
           (lacksDot && load(master, {code.left(3) + '.' + code.mid(3)}, "code"));
}

QString classifiedCode(const QString &stored, const Class_Setup &setup)
{
    const int typed = setup.optionNumber(Setting::DiagnosisCodes);
    const QString code = masterCode(stored);
    if ((typed != 2 && typed != 3) || code.isEmpty()) return stored;
    Class_Disease disease;
    return disease.loadStored(Database(setup.Path_Dis), code)
               ? disease.Rec_Code.text() + stored.mid(code.size())
               : stored;
}

QString classifiedCode(const QString &stored) { return classifiedCode(stored, Settings::current()); }

static const Table reserveTable{"reserve",
                                {{"key", {"Key"}}, {"ymd", {"Ymd"}, false}},
                                " 대기자자료를 저장하지 못하였습니다. 다시 저장 할까요?",
                                " 대기자을 삭제하지 못하였습니다. 다시 삭제할까요?"};
Class_Reserve::Class_Reserve() : Record(reserveTable) {}

Values Class_Reserve::findKey() const { return {FindItem.trimmed().isEmpty() ? Rec_Key.text() : FindItem}; }
Values Class_Reserve::writeKey() const { return findKey(); }

// ---- fee and drug master

// The second index holds what the search for items reads, a small part of the table.
static const Table mediTable{
    "medi",
    {{"code", {"Code"}},
     {"search", {"Code", "ycode5", "nme5", "nmk5", "br1", "br4", "tn1", "br2", "br3"}, false},
     {"ycode5", {"ycode5"}, false}},
    " 약가,수가자료를 저장하지 못하였습니다. 다시 저장 할까요?",
    " 수가,약가자료를 삭제하지 못하였습니다. 다시 삭제할까요?"};
Class_Medi::Class_Medi() : Record(mediTable)
{
    for (int n = 1; n <= 5; ++n) {
        Rec_DCode(n).setForm(Text::Upper);
        Rec_YCode(n).setForm(Text::Upper);
    }
}

void Class_Medi::Clear()
{
    Record::Clear();
    Age_Or_Wt = Age_Ok = Dos_Ok = Day_Ok = 0;
    isByAge = false;
    Price1_Ok = Price2_Ok = Price3_Ok = Price4_Ok = Price5_Ok = 0;
    for (QString *text : {&Jk_Ok, &Jg_Ok, &Nmk_Ok, &Nme_Ok, &YCode_Ok}) text->clear();
}

int Class_Medi::revision() const
{
    std::array<int, 5> from{};
    for (int n = 1; n <= 5; ++n) from[n - 1] = int(leadingNumber(Rec_Jk(n)));
    if (const int n = revisionOn(int(leadingNumber(ChkYmd)), from)) return n;
    for (int n = 1; n <= 5; ++n)
        if (Rec_Jk(n)->size() == 8) return n;
    return 0;
}

void Class_Medi::ChkYmd_In()
{
    // The slot whose upper bound of age or weight holds the patient; slot 1 is for everybody else.
    int slot = 1;
    for (int n = 5; n >= 2; --n) {
        const float bound = isByAge ? float(monthsIn(Rec_Age(n))) : float(leadingNumber(Rec_Age(n)));
        if (bound > 0 && bound >= Age_Or_Wt) {
            slot = n;
            break;
        }
    }
    const auto orOne = [](const QString &text) {
        const float number = float(leadingNumber(text));
        return number == 0 ? 1 : number;
    };
    Age_Ok = orOne(Rec_Age(slot));
    Dos_Ok = orOne(Rec_Dos(slot));
    Day_Ok = orOne(Rec_Day(slot));
    Jg_Ok = Rec_Age(slot)->isEmpty() ? QString() : Rec_Jg(slot).text();

    const int n = revision();
    Jk_Ok = n ? Rec_Jk(n).text() : QString();
    Price1_Ok = n ? float(Rec_Price1(n)) : 0;
    Price2_Ok = n ? float(Rec_Price2(n)) : 0;
    Price3_Ok = n ? float(Rec_Price3(n)) : 0;
    Price4_Ok = n ? float(Rec_Price4(n)) : 0;
    Price5_Ok = n ? float(Rec_Price5(n)) : 0;
    Nmk_Ok = n ? Rec_Nmk(n).text() : QString();
    Nme_Ok = n ? Rec_Nme(n).text() : QString();
    YCode_Ok = n ? Rec_YCode(n).text() : QString();

    if (Nmk_Ok.isEmpty()) Nmk_Ok = Nme_Ok;
    if (isOn(Setting::KoreanItemNames) ? !Nmk_Ok.isEmpty() : Nme_Ok.isEmpty()) Nme_Ok = Nmk_Ok;
}
