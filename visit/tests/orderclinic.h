#pragma once
#include "foundation/codes.h"
#include "foundation/records/list.h"
#include "foundation/tests/sampleclinic.h"
#include "foundation/texts.h"
#include "visit/boards.h"
#include "visit/entry.h"

// The sample clinic with a few items, diagnoses and patients whose values a test can rely on, and no
// options that steer typing.
class OrderClinic : public SampleClinic
{
public:
    OrderClinic() : SampleClinic("chart")
    {
        plainOptions();
        add("TAMX", "아목시실린캡슐", ItemClass::OralDrug, ReceiptGroup::OralDrug, {"1", "3", "10000"}, 110);
        add("TIBU", "이부프로펜정", ItemClass::OralDrug, ReceiptGroup::OralDrug, {"1", "3", "10000"}, 20);
        add("TCLO", "클로르헥시딘액", ItemClass::ExternalDrug, ReceiptGroup::ExternalDrug, {"1", "1", ""},
            500);
        add("TKET", "케토롤락주", ItemClass::IvInjection, ReceiptGroup::Injection, {"1", "1", ""}, 845);
        add("TDRS", "단순처치", ItemClass::Treatment, ReceiptGroup::Treatment, {"1", "1", ""}, 0, 52);
        add("TOPR", "절개술", ItemClass::Surgery, ReceiptGroup::Surgery, {"1", "1", ""}, 0, 300);
        add("TWRD", "일반입원료", ItemClass::Ward, ReceiptGroup::Stay, {"1", "1", ""}, 0, 400);
        add("TCBC", "일반혈액검사", ItemClass::FunctionTest, ReceiptGroup::FunctionTest, {"1", "1", ""}, 0,
            40);
        add("UA01", "요당", ItemClass::FunctionTest, ReceiptGroup::FunctionTest, {"1", "1", ""}, 0, 10);
        add("UA02", "요단백", ItemClass::FunctionTest, ReceiptGroup::FunctionTest, {"1", "1", ""}, 0, 10);
        add("TUA4", "요검사 4종까지", ItemClass::FunctionTest, ReceiptGroup::FunctionTest, {"1", "1", ""}, 0,
            30);
        add("TXCH", "흉부촬영", ItemClass::XrayShot, ReceiptGroup::Xray, {"1", "1", ""}, 0, 80);
        add("TFLM", "필름 14x17", ItemClass::XrayMaterial, ReceiptGroup::Xray, {"1", "1", ""}, 900);
        add("TDHT", "심층열치료", ItemClass::Physiotherapy, ReceiptGroup::Physiotherapy, {"1", "1", ""}, 0,
            12);
        add("TKIT", "봉합세트", ItemClass::Treatment, ReceiptGroup::Treatment, {"1", "1", ""}, 100, 0,
            {"TDRS", "TKET"}, {"J06.9"});
        disease("J06.9", "급성 상기도감염, 상세불명");
        disease("G35", "다발성 경화증");
        disease("I10", "본태성 고혈압", 1);

        for (int setting : {37, 73, 74})
            Database(Setup(Setting(setting)), Database::Shared).run("delete from {lab_setup}");
        board(37, "01", "00", true, "", "혈액");
        board(37, "01", "02", false, "TCBC", "일반혈액검사(CBC)");
        board(37, "02", "01", false, "UA01", "요당");
        board(37, "02", "02", false, "UA02", "요단백");
        board(73, "01", "01", false, "TXCH", "흉부 단순촬영 PA");
        board(74, "01", "03", false, "TDHT", "어깨 심층열치료", "2", "R");
        Database films(Settings::current().Path_XRayYb, Database::Shared);
        films.run("delete from {xraysetup}");
        films.run(
            "insert into {xraysetup} (Gp, Lno, Code, YbCode, YbName, non1, non2, non4, non5, non6, non8, "
            "lt1, lt2, lt4)"
            " values ('01', '01', 'TXCH', 'A1', 'PA', '1', 'TFLM', '1', '1', 'TFLM', '1', '1', 'TFLM', '2')");
    }

    static void plainOptions()
    {
        for (int n = 110; n <= 500; ++n)
            if (!Settings::current().Setup(Setting(n)).contains('\\')) set(n, "");
        set(110, "YES");
        set(111, "YES");
        set(113, "09:00"), set(114, "18:00"), set(115, "13:00");
        set(13, "04.의원"), set(369, "20000701");
    }

    static void set(int setting, const QString &text) { Settings::current().setSetup(setting, text); }
    static void set(Setting setting, const QString &text) { set(int(setting), text); }

    static void add(const QString &code, const QString &name, int itemClass, int receiptGroup,
                    const QStringList &defaults, float material, float procedure = 0,
                    const QStringList &orders = {}, const QStringList &diagnoses = {})
    {
        Class_Medi item;
        item.Rec_Code = code;
        item.Rec_Br(1) = itemClass;
        item.Rec_Br(3) = receiptGroup;
        item.Rec_Br(4) = material > 0 ? PriceType::DomesticDrug : PriceType::Fee;
        item.Rec_Age(1) = "99";
        item.Rec_Dos(1) = defaults[0], item.Rec_Day(1) = defaults[1], item.Rec_Jg(1) = defaults[2];
        item.Rec_Jk(1) = "19900101";
        item.Rec_Nmk(1) = name;
        item.Rec_YCode(1) = 'A' + code;
        item.Rec_Price1(1) = material, item.Rec_Price2(1) = procedure;
        for (int i = 0; i < orders.size(); ++i) item.Rec_PCode(i + 1) = orders[i];
        for (int i = 0; i < diagnoses.size(); ++i) item.Rec_DCode(i + 1) = diagnoses[i];
        item.store(Database(Settings::current().Path_Medi, Database::Shared));
    }

    static void disease(const QString &code, const QString &name, int alwaysReturns = 0)
    {
        Class_Disease disease;
        disease.Rec_Code = code;
        disease.Rec_Nmk = name;
        disease.Rec_Tn(1) = alwaysReturns;
        disease.store(Database(Settings::current().Path_Dis, Database::Shared));
    }

    static void board(int setting, const QString &group, const QString &no, bool head, const QString &fee,
                      const QString &name, const QString &unit = {}, const QString &usage = {})
    {
        Database(Settings::current().Setup(Setting(setting)), Database::Shared)
            .run("insert or replace into {lab_setup} (g, no, h, code, nm, unit, j1) values (?, ?, ?, ?, ?, "
                 "?, ?)",
                 {group, no, head, fee, name, unit, usage});
    }

    static void patient(const QString &chtNo, int insuranceClass = InsuranceClass::InsuredOut,
                        int special = 0)
    {
        Class_Person person;
        person.Rec_ChtNo = chtNo;
        person.Rec_Name = "홍길동";
        person.Rec_Id = "6803151234567";
        person.Rec_Gb(1) = insuranceClass;
        person.Rec_Gb(2) = 1;
        person.Rec_Gb(3) = special;
        person.Rec_JoHap_Ymd(5) = "20000101";
        person.Rec_JoHap_Code(5) = "2080";
        person.store(Database(Settings::current().Path_Person, Database::Exclusive));
    }

    static void slip(const QString &chtNo, const QString &ymd, const QList<SlipLine> &lines)
    {
        Class_Slip slip;
        slip.Head.Rec_Code = chtNo;
        slip.Head.Rec_Ymd = ymd;
        slip.Head.Rec_DefDay = dashedYmd(ymd);
        slip.Head.Rec_Gb(1) = InsuranceClass::InsuredOut;
        slip.Lines = lines;
        slip.store(Database(monthPath(Settings::current().Path_Chart, ymd), Database::Shared));
        Class_Month year;
        const Database months(Settings::current().Path_Month, Database::Shared);
        year.load(months, {chtNo, ymd.left(4)});
        year.Rec_Code = chtNo;
        year.Rec_YY = ymd.left(4);
        year.Rec_Month(ymd.mid(4, 2).toInt()) = true;
        year.store(months);
    }

    static void paidVisit(const QString &chtNo, const QString &ymd, int medicineDays, int insuranceClass = 1)
    {
        Class_List row;
        row.Rec_Key = ymd + chtNo;
        row.Rec_Code = chtNo;
        row.Rec_Ymd = ymd;
        row.Rec_Gb(1) = insuranceClass;
        row.Rec_Nw = medicineDays;
        row.Rec_TotPrice = 9000;
        row.store(Database(Settings::current().Path_List + ymd.left(4), Database::Shared));
    }
};

// An order as a slip keeps it.
inline SlipLine kept(const QString &code, const QString &name, float dose = 0, float days = 0,
                     const QString &usage = {}, int notClaimed = 0, int itemClass = 0)
{
    return {code, name, dose, days, usage, notClaimed, itemClass};
}

// The slip as lines "2 TAMX 3x5 31200": row, code or text, dose, days and usage.
inline QStringList shown(const Visit &visit)
{
    QStringList rows;
    for (int row = Orders::first; row <= visit.orders.lastRow(); ++row) {
        const OrderLine &line = visit.orders.at(row);
        if (line.isBlank()) continue;
        QString text = QString("%1 %2").arg(row).arg(line.isText() ? line.name : line.code);
        if (line.dose > 0 || line.days > 0) text += QString(" %1x%2").arg(line.dose).arg(line.days);
        if (!line.usage.isEmpty()) text += ' ' + line.usage;
        if (line.notClaimed) text += " V";
        rows += text;
    }
    return rows;
}
