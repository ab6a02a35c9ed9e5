#include "fee/sumprice.h"

// The consultation: what the kind of visit says, dearer for small children, at night and on holidays.

void Class_SumPrice::AddConsultationFee()
{
    enum Kind { None, First, Return, Family, Treatment };
    struct Consultation {
        Kind kind = None;
        Mark mark = Day;
    };
    static const Consultation visits[][2] = {
        /* 00.구분없음  */ {},
        /* 01.초진      */ {{First}},
        /* 02.초진심야  */ {{First, Night}},
        /* 03.초진공휴  */ {{First, Holiday}},
        /* 04.재진      */ {{Return}},
        /* 05.재진심야  */ {{Return, Night}},
        /* 06.재진공휴  */ {{Return, Holiday}},
        /* 07.초진+재진 */ {{First}, {Return}},
        /* 08.초진+재심 */ {{First}, {Return, Night}},
        /* 09.재진+재진 */ {{Return}, {Return}},
        /* 10.재진+재심 */ {{Return}, {Return, Night}},
        /* 11.초심+재심 */ {{First, Night}, {Return, Night}},
        /* 12.재심+재심 */ {{Return, Night}, {Return, Night}},
        /* 13.초공+재공 */ {{First, Holiday}, {Return, Holiday}},
        /* 14.재공+재공 */ {{Return, Holiday}, {Return, Holiday}},
        /* 15.입초+심야 */ {{First}},
        /* 16.입재+심야 */ {{Return}},
        /* 17.재진가족  */ {{Family}},
        /* 18.재진치료  */ {{Treatment}},
        /* 19.초심+재진 */ {{First, Night}, {Return}},
    };
    if (SpecialCase == SpecialCase::AdultCheckup || VisitKind < 0 || VisitKind >= int(std::size(visits)))
        return;
    for (const Consultation &consultation : visits[VisitKind]) {
        const bool first = consultation.kind == First;
        if (consultation.kind == None) continue;
        Fee fee = first || consultation.kind == Return ? consultationFee(first, consultation.mark)
                                                       : visitWithoutExamination(consultation.kind == Family);
        fee.priceType = 0; // though it is in points
        const Place &place = first ? layout.firstVisit : layout.returnVisit;
        add(He(place.category), 1);
        AddFee(place, fee, Material);
        if (consultation.mark == Day) continue;
        priced.Categories[place.category].II += 1; // counts visits, no amount
        AddMemo(orders.Rec_DefMemo);
    }
}

// Until they cost the same in every department: internal and general medicine, the others, and those that
// rarely see patients.
int Class_SumPrice::departmentGroup() const
{
    static const int groups[] = {3, 1, 1, 1, 2, 2, 2, 2, 2, 2, 2, 1, 2, 2, 2, 2, 3, 3, 3, 3, 1, 2, 3, 1};
    if (since(reform::consultations) || (since(reform::hospitals) && !clinic())) return 2;
    const int place = Department(orders.Rec_Kwa_Bun).place();
    return place >= 0 && place < int(std::size(groups)) ? groups[place] : 3;
}

// The first five characters of a claim code.
QString Class_SumPrice::consultationCode(bool first) const
{
    const QString visit = first ? "AA1" : "AA2";
    if (!since(reform::departments)) return visit + (clinic() && since(reform::institutions) ? "04" : "00");
    return visit + QString::number(departmentGroup() + 3) + (clinic() ? '4' : '5');
}

Fee Class_SumPrice::consultationFee(bool first, Mark mark) const
{
    struct ChildGroup {
        char code = '0';
        const char *text = "";
        int step = -1; // of the surcharge
    } child;
    const bool byYears = !since(reform::underSix) || (since(reform::consultations) && clinic());
    if (Age < 6 && !byYears)
        child = {'6', "6세미만", 2};
    else if (Age < 0 || Age >= 6)
        child = {};
    else if (Age < 1)
        child = {'1', "1세미만", 0};
    else if (Age < 3)
        child = {'7', "1세이상 3세미만", 1};
    else
        child = {since(reform::underSix) ? '6' : '8', "3세이상 6세미만", 2};

    const int item = (first ? FirstVisit : ReturnVisit) + (mark == Day ? 0 : 1);
    const int price = since(reform::departments) ? departmentGroup() : 1;
    static const char *const marks[] = {"", "심야", "공휴"};
    static const char digits[] = {'0', '1', '5'};
    Fee fee{consultationCode(first) + child.code + digits[mark] + '0',
            QString("%1%2 %3").arg(first ? "초진료" : "재진료", marks[mark], child.text), rate(item, price)};
    if (child.step >= 0) fee.price += rate((first ? FirstVisitChild : ReturnVisitChild) + child.step);
    return fee;
}

// Relatives who come in the patient's place, and visits for treatment alone.
Fee Class_SumPrice::visitWithoutExamination(bool family) const
{
    if (since(reform::departments)) {
        if (family)
            return {consultationCode(false) + "090", "가족내원상담", rate(FamilyVisit, departmentGroup())};
        return {"AA222", "진찰행위없음", rate(TreatmentOnlyVisit, departmentGroup())};
    }
    const double price = rate(family ? FirstVisit : ReturnVisit, 2);
    if (!since(reform::institutions))
        return family ? Fee{"AA120000", "초진외래병원관리료", price}
                      : Fee{"AA220000", "재진외래병원관리료", price};
    // Of hospitals, clinics and others.
    static const char *const codes[][3] = {{"AA223000", "AA224000", "AA221000"},
                                           {"AA103000", "AA104000", "AA100000"}};
    const bool hospital =
        institution >= InstitutionKind::TertiaryHospital && institution <= InstitutionKind::Hospital;
    return {codes[family][hospital ? 0 : clinic() ? 1 : 2], "진찰행위없음", price};
}

// Consultations that were ordered by their claim code, and other fees of their class.
void Class_SumPrice::ConsultationLineRule(CurrentLine &line)
{
    const QString kind = line.ClaimCode.left(3);
    const bool first = kind == "AA1";
    if (since(reform::departments) && (first || kind == "AA2")) {
        line.place = first ? layout.firstVisit : layout.returnVisit;
        line.kind = Material;
        const bool examined = first || (line.ClaimCode != "AA222" && line.ClaimCode.mid(5) != "090");
        if (examined) {
            line.ClaimCode = line.ClaimCode.leftJustified(8, '0');
            line.ClaimCode[5] = Age < 6 ? '6' : '0';
            if (Age < 6) {
                line.UnitPrice += float(rate((first ? FirstVisitChild : ReturnVisitChild) + 2));
                line.ItemName += " 6세미만";
            }
        }
        const QChar mark = line.ClaimCode.size() == 8 ? line.ClaimCode[6] : QChar();
        if (mark == '1' || mark == '5') priced.Categories[line.place.category].II += 1;
    } else if (since(reform::departments) && kind == "AH2") {
        line.place = layout.care;
        line.kind = Material;
    }
    add(He(line), line.amount());
}
