#include "foundation/plaintables.h"

#include "foundation/record.h"

#include <QRegularExpression>

namespace
{
struct PlainTable {
    QList<Setting> databases; // settings with their paths
    Table table;
    // A name alone holds a whole number, "real" a fraction, a number is a text's width in bytes.
    // pre1-30 stands for pre1 to pre30.
    const char *columns;
};
} // namespace

static PlainTable datedNotes(Setting database, const char *name)
{
    return {{database},
            {name, {{"key", {"Key"}}, {"code", {"Code"}, false}}},
            "Key 30, Code 15, Ymd 8, No 4, Nae 100, tn1-2, tt1-2 10"};
}

static const QList<PlainTable> plainTables{
    // ---- the clinic
    {{settingsDb}, {"setup", {{"code", {"Code"}}}}, "Code, Nm 100"},
    {{Setting::PostDb}, {"post", {{"code", {"Code"}}}}, "Code 15, Nm 30, tn1-2, tt1-2 10"},
    {{Setting::HolidayDb}, {"holiday", {{"key", {"Key"}}}}, "Key 8, Nm 30"},
    {{Setting::HolidayDb},
     {"schedule", {{"key", {"key"}}, {"ymd", {"Ymd"}, false}}},
     "key 30, Ymd 8, no 2, Code 15, Nm 12, Mem 100, tn1-2, tt1-2 10"},
    // ---- the chart. Routines keep their symptom texts as a visit keeps its pre-exam answers.
    {{Setting::ChartDb, Setting::RoutineDb},
     {"present", {{"key", {"key"}}, {"code", {"Code"}, false}}},
     "key 30, Code 15, Ymd 8, pre1-30 100"},
    // notes of the chart, and findings of the radiology board
    datedNotes(Setting::HistoryDb, "history"),
    datedNotes(Setting::BangDb, "history"),
    // ---- the lab, radiology and physiotherapy boards, one database each
    // what can be ordered: h marks the head of group g
    {{Setting::LabDb, Setting::XrayDb, Setting::PhysicDb},
     {"lab_setup", {{"key", {"g", "no", "code"}}}},
     "no 4, code 8, g 4, h, nm 50, unit 20, j1-2 20"},
    {{Setting::LabDb, Setting::XrayDb, Setting::PhysicDb},
     {"lab_routine", {{"key", {"key"}}}},
     "key 20, no 4, code 8, g 4, h, nm 50, tn1-2, tt1-5 20"},
    // films by side of the body: 1 to 4 from the age of 8, 5 to 8 below
    {{Setting::XRayYbDb},
     {"xraysetup", {{"key", {"Gp", "Lno", "YbCode"}}}},
     "Gp 4, Lno 4, Code 8, YbCode 10, YbName 50, non1-8 20, lt1-8 20, rt1-8 20, bt1-8 20"},
    // ---- exams: hearing, eyes, obstetric data and tests, pregnancy, delivery, vaccinations
    datedNotes(Setting::LabEtcDb, "entlab"),
    datedNotes(Setting::LabEtcDb, "eyelab"),
    datedNotes(Setting::LabEtcDb, "ob"),
    datedNotes(Setting::LabEtcDb, "sanlab"),
    datedNotes(Setting::DeliveryDb, "prgdata"),
    datedNotes(Setting::DeliveryDb, "dvnote"),
    datedNotes(Setting::VacDb, "vac_list"),
    {{Setting::BangDb},
     {"lab_report", {{"key", {"Key"}}, {"code", {"Code"}, false}}},
     "Key 30, Code 15, Ymd 8"},
    {{Setting::VacDb}, {"vac_setup", {{"key", {"Key"}}}}, "Key 30, Nm 50"},
    // ---- marketed drugs, a reference that comes from outside
    {{Setting::DrugInfoDb},
     {"totalmedi", {{"code", {"Code"}}}},
     "Code 15, YCode 15, Nm 60, Officenm 30, Unit 20, Price real, bunrounm 40, sungbuncode 15, sungbuncnt, "
     "sungbunnm1-40 60"},
    {{Setting::DrugInfoDb}, {"단일", {{"code", {"성분코드"}}}}, "성분코드 15, 성분명 80, 함량 40"},
    {{Setting::DrugInfoDb}, {"복합", {{"code", {"성분코드"}, false}}}, "성분코드 15, 성분명함량 100"},
    {{Setting::DrugInfoDb}, {"제형분류", {{"code", {"제형코드"}}}}, "제형코드 2, 제형명칭 40"},
    {{Setting::DrugInfoDb}, {"약제분류", {{"code", {"분류코드"}}}}, "분류코드 10, 분류명 40"},
};

// "tt1-2 10" as SQL declares it: "tt1" text(10) ..., "tt2" text(10) ...
static QStringList columnsOf(const QString &entry)
{
    static const QRegularExpression form("^(\\S+?)(?:(\\d+)-(\\d+))?(?: (\\S+))?$");
    const auto match = form.match(entry);
    const QString holds = match.captured(4);
    QString type = holds == "real" ? Single().type() : Number().type();
    if (const int width = holds.toInt()) {
        Text text;
        text.setWidth(width);
        type = text.type();
    }
    if (!match.hasCaptured(2)) return {QString("\"%1\" %2").arg(match.captured(1), type)};
    QStringList columns;
    for (int n = match.captured(2).toInt(); n <= match.captured(3).toInt(); ++n)
        columns += QString("\"%1%2\" %3").arg(match.captured(1)).arg(n).arg(type);
    return columns;
}

void createPlainTables(const Database &database, Setting setting)
{
    for (const PlainTable &plain : plainTables) {
        if (!plain.databases.contains(setting)) continue;
        QStringList columns;
        for (const QString &entry : QString(plain.columns).split(", ")) columns += columnsOf(entry);
        createTable(database, plain.table, columns);
    }
}

bool hasPlainTables(Setting setting)
{
    return std::any_of(plainTables.begin(), plainTables.end(),
                       [setting](const PlainTable &plain) { return plain.databases.contains(setting); });
}
