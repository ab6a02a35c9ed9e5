#include "foundation/codes.h"

#include "foundation/settings.h"

#include <utility>

// A list of which one screen words some entries in its own way.
using Differences = std::initializer_list<std::pair<int, const char *>>;
static QStringList reworded(QStringList texts, Differences differences)
{
    for (const auto &[place, text] : differences) texts[place] = text;
    return texts;
}

// Entries 1 to 5 or 10 that the clinic names in settings; the first empty one ends them.
static void addNamed(QStringList &texts, const Class_Setup &setup, Setting first, int most)
{
    for (int n = 1; n <= most && !setup.Setup(first + (n - 1)).isEmpty(); ++n)
        texts += QString("%1.%2").arg(n).arg(setup.Setup(first + (n - 1)));
}

QStringList InsuranceClass::texts(Screen screen)
{
    const QStringList claims{"00.일반외래",  "01.보험외래",        "02.보호1외래",
                             "03.보호2외래", "04.보호2종장애외래", "05.보호2종장애2차외래",
                             "06.일반입원",  "07.보험입원",        "08.보호1입원",
                             "09.보호2입원", "10.보호2종장애입원", "11.보호2종장애2차입원",
                             "12.자보통원",  "13.자보입원",        "14.산재통원",
                             "15.산재입원",  "16.공상외래",        "17.공상입원"};
    switch (screen) {
    case Screen::Reception:
    case Screen::Chart:
        return reworded(claims,
                        {{4, "04.보호2종장애"}, {5, "05.보호2종장애1차"}, {11, "11.보호2종장애입원1차"}});
    case Screen::Slip:
        return reworded(claims, {{4, "04.보호2장애외래"},
                                 {5, "05.보호2장2차외래"},
                                 {10, "10.보호2장애입원"},
                                 {11, "11.보호2장2차입원"}});
    case Screen::Claims: break;
    }
    return claims;
}

bool InsuranceClass::isInpatient(int insuranceClass)
{
    return (insuranceClass >= GeneralIn && insuranceClass <= Aid2DisabledSecondIn) ||
           insuranceClass == CarIn || insuranceClass == AccidentIn || insuranceClass == DutyIn;
}

QString AskClassCode(int insuranceClass, int specialCase)
{
    if (specialCase == SpecialCase::Dialysis) return "02";
    if (insuranceClass < 0 || insuranceClass > InsuranceClass::DutyIn) return "03";
    return insuranceClass <= InsuranceClass::Aid2DisabledSecondOut ? "01" : "02";
}

QStringList VisitKind::texts(Screen screen)
{
    const QStringList slip{"00.구분없음.", "01.초진",      "02.초진심야",  "03.초진공휴",  "04.재진",
                           "05.재진심야",  "06.재진공휴",  "07.초진+재진", "08.초진+재심", "09.재진+재진",
                           "10.재진+재심", "11.초심+재심", "12.재심+재심", "13.초공+재공", "14.재공+재공",
                           "15.입초+심야", "16.입재+심야", "17.재진가족",  "18.재진치료",  "19.초심+재진"};
    if (screen != Screen::Claims) return slip;
    return reworded(slip, {{0, "00.구분없음"}, {17, "17.초진관리료"}, {18, "18.재진관리료"}});
}

QStringList SpecialCase::texts()
{
    return {"0.구분없음",    "1.Block",         "2.불임수술",    "3.행려",      "4.성병",
            "5.투석",        "6.카톨릭공제",    "7.성인병검진",  "08.DRG",      "09.응급환자",
            "10.정신질환자", "11.전염병환자",   "12.국가유공자", "13.장애인",   "14.파킨슨나병",
            "15.장기이식",   "16.사회복지시설", "17.가정간호",   "18.협진환자", "19.입원처방전발행",
            "20.희귀질환자", "21.보훈대상자"};
}

QStringList SpecialCase::patientTexts(Screen screen)
{
    const QStringList reception = texts().mid(0, 8) + QStringList{"8.보훈대상자"};
    return screen == Screen::Reception ? reception
                                       : reworded(reception, {{0, "0.구분없음."}, {8, "21.보훈대상자"}});
}

static constexpr int veteranPlace = 8;
int SpecialCase::codeOfPlace(int place) { return place == veteranPlace ? int(Veteran) : place; }
int SpecialCase::placeOfCode(int code) { return code == Veteran ? veteranPlace : code; }

bool SpecialCase::isDispensedInHouse(int code)
{
    return code == Dialysis || (code >= Emergency && code <= JointTreatment);
}

QString ExamKind::name(int kind)
{
    if (kind >= 1 && kind <= 10) return Setup(Setting::FirstExamKind + (kind - 1));
    return QStringList{"공무원채용검사", "일반[채용시]건강검진", "성인병검진", "암검사", "종합검진"}.value(
        kind - 11);
}

QStringList ExamKind::texts(Screen screen)
{
    QStringList texts{"0.구분없음"};
    if (screen != Screen::Reception) {
        addNamed(texts, Settings::current(), Setting::FirstExamKind, 10);
        return texts;
    }
    for (int kind = 1; kind <= 15; ++kind)
        texts += QString("%1.%2").arg(kind).arg(name(kind).isEmpty() ? QString("추가가능") : name(kind));
    return texts;
}

QString Room::name(int room)
{
    return room >= 1 && room <= 5 ? Setup(Setting::FirstRoomName + (room - 1)) : QString();
}

static QStringList roomsOf(const Class_Setup &setup)
{
    QStringList texts{"0.구분없음"};
    addNamed(texts, setup, Setting::FirstRoomName, 5);
    if (texts.size() == 1)
        for (int room = 1; room <= 5; ++room) texts += QString("%1.제 %1진료실").arg(room);
    return texts;
}

QStringList Room::texts() { return roomsOf(Settings::current()); }
QStringList Room::texts(Department department) { return roomsOf(Settings::at(department.setup())); }

QStringList ItemClass::texts()
{
    return {"00.구분없음",
            "01.일반적용",
            "02.응급의료관리료",
            "03.회송료",
            "04.진찰료기타",
            "05.일반입원료",
            "06.내,소,정신과 입원료",
            "07.집중치료실료",
            "08.격리병실 입원료",
            "09.분만관련 관리료",
            "10.무균치료",
            "11.입원료기타",
            "12.내복약",
            "13.외용약",
            "14.처방전 내복약",
            "15.처방전 외용약",
            "16.피하근육내 주사",
            "17.정맥내 주사",
            "18.수액제 100ml 이하",
            "19.수액제 101~500ml",
            "20.수액제 501ml 이상",
            "21.기타 주사",
            "22.주사 특정재료",
            "23.마취",
            "24.이학요법,물리치료",
            "25.정신요법",
            "26.처치",
            "27.수술",
            "28.수혈",
            "29.캐스트",
            "30.기능검사",
            "31.기타검사",
            "32.방사선촬명,판독 동시",
            "33.방사선 촬영",
            "34.방사선 판독",
            "35.방사선 재료",
            "36.방사선 치료",
            "37.방사선 특수 촬영",
            "38.CT",
            "39.MRI",
            "40.급여식대",
            "41.안치료",
            "42.보조기 장착료",
            "43.마취전문의번호",
            "44.마취전문의주민번호",
            "45.마취전문의 성명",
            "46.지정진료료",
            "47.보열,교정료",
            "48.확인수수료",
            "49.이송료",
            "50.특정기호",
            "51.퇴원후조제료",
            "52.자보,산재 기타",
            "53.명세서 메모",
            "54.캐스트재료(석고)",
            "55.캐스트재료(합성수지)",
            "56.주의사항",
            "57.EDI심사차수",
            "58.EDI묶음번호",
            "59.EDI접수번호",
            "60.EDI명세서일련번호",
            "61.EDI사유코드",
            "62.용법추가사항",
            "63.조제시참고사항"};
}

QStringList FeeModifier::texts()
{
    return {"00.구분없음",          "01.행위료산정않함.",  "02.수탁검사(30%,10%)",
            "03.수탁검사(23%,7%)",  "04.수탁검사(15%,5%)", "05.수탁검사(10%,3%)",
            "06.수탁검사기타",      "07.수탁검사 재료대",  "08.Splint Cast,석고 Splint Roll",
            "09.합성수지 Splint",   "10.Cast 절할 사용료", "11.Cast 수리료",
            "12.Cast 제거료",       "13.불임수술",         "14.야간공휴가산않함.",
            "15.투약일수포함않함.", "16.전염병예방진단",   "17.결핵치료",
            "18.자체조제",          "19.임상시험",         "20.마약",
            "21.방사선의약품",      "22.장치이용시",       "23.희귀의약품",
            "24.냉장주사제",        "25.항앙주사",         "26.검사수술주사",
            "27.예외와동시투약",    "28.행위료만 산정"};
}

QStringList ReceiptGroup::texts()
{
    return {"00.구분없음",     "01.진찰료",     "02.입원료",     "03.내복약",      "04.외용약",
            "05.주사제",       "06.마취",       "07.재활,물리",  "08.신경요법",    "09.처치",
            "10.수술",         "11.수혈",       "12.캐스트",     "13.기능검사",    "14.기타검사",
            "15.방사선",       "16.CT",         "17.MRI",        "18.식대",        "19.안치료",
            "20.보조기장착료", "21.병실차액",   "22.지정진료료", "23.보철,교정료", "24.전화료",
            "25.제증명료",     "26.확인수수료", "27.초음파",     "28.재료대",      "29.기타"};
}

QStringList PriceType::texts()
{
    return {"0.구분없음.",  "1.수가",      "2.준용", "3.국산보험등제약", "4.수입.원료.조(제)제약",
            "7.협약재료대", "8.일반재료대"};
}

QStringList InsurerKind::texts() { return {"0.미정", "1.연합", "2.보호", "3.공단", "4.기타"}; }

QStringList Relationship::texts() { return {"0.본인", "1.배우자", "2.자녀", "3.부모", "4.기타"}; }

QStringList Diagnosis::outcomes() { return {"0.기타", "1.계속", "2.이송", "3.회송", "4.사망", "5.기타"}; }
QStringList Diagnosis::kinds() { return {"0.기타", "1.확진상병"}; }
QStringList Diagnosis::arrivals() { return {"0.기타", "1.타요양기관경유", "2.응급구조대후송", "3.기타"}; }
QStringList Diagnosis::admissions() { return {"0.기타", "1.응급실", "2.기타"}; }

QStringList ListState::filters()
{
    return {"0. 구분없음.", "1. 접수대기", "2. 보류", "3. 검사지시", "4. 검사완료"};
}

QStringList ClaimKind::texts() { return {"0.일반청구", "1.보완청구", "2.추가청구", "3.누락청구"}; }
QString ClaimKind::filePrefix(int kind) { return QStringList{"", "re", "ad", "dr"}.value(kind); }

QStringList InsurerFilter::texts(Screen screen)
{
    if (screen == Screen::Chart)
        return {"0. All",      "1. 연합회",     "2. 의료보호", "3. 국민공단",
                "4. 의료보험", "5. 자동차보험", "6. 산업재해", "7. 입원만"};
    return {"0.All",        "1.연합",     "2.보호",   "3.국민공단",  "4.의료보험",
            "5.자동차보험", "6.산업재해", "7.입원만", "8.보훈대상자"};
}
