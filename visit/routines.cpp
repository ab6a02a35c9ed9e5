#include "visit/routines.h"

#include "foundation/settings.h"
#include "visit/gather.h"
#include "visit/pastvisits.h"
#include "visit/records/preexam.h"

#include <QRegularExpression>

static Routine headOf(const Rows &row)
{
    return {row.text("key").trimmed(), row.text("DefDay").trimmed(), row.text("tt1").trimmed(), {}, {}};
}

QList<Routine> Routine::list()
{
    QList<Routine> routines;
    const Database database(Settings::current().Path_Routine);
    for (Rows row = database.rows("select key, DefDay, tt1 from {slip} order by tt1, key"); row.next();)
        if (routines.isEmpty() || routines.last().key != row.text("key").trimmed()) routines += headOf(row);
    return routines;
}

Routine Routine::load(const QString &key)
{
    const Reading reading;
    const Database database(Settings::current().Path_Routine);
    Routine routine;
    for (Rows row = database.rows("select * from {present} where key = ?", {key}); row.next();)
        for (int i = 1; i <= 30; ++i) {
            const QString text = row.text(("pre" + QByteArray::number(i)).constData()).trimmed();
            if (!text.isEmpty()) routine.lines.emplaceBack().Rec_Nms = text;
        }
    for (Rows row = database.rows("select * from {slip} where key = ? order by no", {key}); row.next();) {
        SlipRow slip;
        slip.load(row);
        if (routine.key.isEmpty()) {
            const Routine head = headOf(row);
            routine.key = head.key, routine.title = head.title, routine.group = head.group;
        }
        for (int l = 1; l <= SlipRow::lines; ++l)
            if (const SlipLine line = slip.line(l); !line.isBlank()) routine.lines += line;
    }
    Class_ChtDisease diseases;
    if (diseases.load(database, {key}))
        for (int i = 1; i <= mostDiagnoses; ++i)
            if (!diseases.Rec_Codes(i)->isEmpty()) {
                routine.diagnoses += diseases.Rec_Codes(i);
                routine.diagnosisNames += diseases.Rec_Nm(i);
            }
    return routine;
}

// ---- keeping a visit as one

bool Routine::isKey(const QString &key)
{
    static const QRegularExpression latinWord("^[!-~]+$");
    return key.size() <= keyLength && key.contains(latinWord) && !key.startsWith('*') &&
           masterCode(key) == key;
}

namespace
{
// What the patient answered before he saw the doctor, today or on an earlier day whose texts were repeated.
struct PreExamTexts {
    QStringList rows;
    bool ofToday = false;
};
} // namespace

static PreExamTexts preExamTexts(const Visit &visit)
{
    PreExamTexts texts;
    QStringList months = visitedMonths(visit.chtNo(), visit.ymd) << visit.ymd.left(6);
    months.removeDuplicates();
    for (const QString &month : std::as_const(months)) {
        const Database chart(monthPath(Settings::current().Path_Chart, month + "01"));
        for (Rows day = chart.rows("select Ymd from {present} where Code = ?", {visit.chtNo()});
             day.next();) {
            texts.ofToday |= day.text(0) == visit.ymd;
            for (const QString &answer : PreExam::answers(chart, visit.chtNo(), day.text(0)))
                texts.rows += textInRows(answer) << answer;
        }
    }
    return texts;
}

// They are this patient's. The desk may have corrected one since the visit took it over; a stored visit then
// no longer knows it from what the doctor wrote, so the user is asked.
static void leaveOutPreExam(QList<OrderLine> &lines, const Visit &visit, QStringList &leftOut)
{
    const PreExamTexts answers = preExamTexts(visit);
    lines.removeIf([&](const OrderLine &line) {
        if (!line.isText() || !line.name.startsWith(PreExam::mark)) return false;
        if (line.writer == OrderLine::Patient || answers.rows.contains(line.name)) return true;
        const bool mayBeOne = line.writer == OrderLine::Unknown && answers.ofToday;
        if (mayBeOne) leftOut += line.name + " (예진일 수 있음)";
        return mayBeOne;
    });
}

static void takeLines(Routine::Draft &draft, const Visit &visit)
{
    const QString own = "**" + draft.slip.Head.Rec_Key->toUpper();
    const auto isOwn = [&own](const QString &code) { return masterCode(code) == own; };
    draft.visitRows = spelledOut(visit, isOwn);

    // A repeat would stand for whatever the next patient got on that day.
    Visit kept = visit;
    QList<OrderLine> rows =
        spelledOut(visit, [&](const QString &code) { return isOwn(code) || code.startsWith("++"); });
    leaveOutPreExam(rows, visit, draft.leftOut);
    kept.orders.setLines(rows);
    const QList<SlipLine> lines = gather(kept).slip.Lines;
    draft.slip.Lines = lines.mid(0, SlipRow::lines);
    for (const SlipLine &line : lines.mid(SlipRow::lines))
        draft.leftOut += (line.Rec_Codes + ' ' + line.Rec_Nms).trimmed();
}

static void takeDiagnoses(Routine::Draft &draft, const Visit &visit)
{
    Diagnoses kept;
    for (int row = 0; DiagnosisLine line : visit.diagnoses.lines()) {
        line.cause.clear(); // these two are this patient's
        line.fixedAmount = false;
        if (++row <= Routine::mostDiagnoses)
            kept[row] = line;
        else
            draft.leftOut += line.code + ' ' + line.name;
    }
    Class_Asks noClaim;
    kept.store(draft.diseases, noClaim);
}

Routine::Draft Routine::draft(const Visit &visit) const
{
    const Reading reading;
    Draft draft;
    draft.slip.Rt_Insert = true;
    SlipRow &head = draft.slip.Head;
    draft.diseases.Rec_Code = draft.diseases.Rec_Key = head.Rec_Key = key;
    head.Rec_DefDay = title;
    head.Rec_Code = visit.chtNo();
    head.Rec_Ymd = visit.ymd;
    head.Rec_Tt(SlipRow::RoutineGroup) = group;
    head.Rec_Tt(SlipRow::RoutineTotal) = QString::number(previewPrice(visit));
    draft.diseases.Rec_Sw = "01";
    takeLines(draft, visit);
    takeDiagnoses(draft, visit);
    return draft;
}

static void replaceRoutine(const QString &key, const Routine::Draft *draft)
{
    const Database database(Settings::current().Path_Routine, Database::Shared);
    Transaction step(database);
    for (const char *table : {"slip", "dis", "present"})
        database.run(QString("delete from {%1} where key = ?").arg(table), {key});
    if (draft) {
        draft->slip.store(database);
        draft->diseases.store(database);
    }
    step.commit();
}

void Routine::store(const Draft &draft) { replaceRoutine(draft.slip.Head.Rec_Key, &draft); }

void Routine::remove(const QString &key) { replaceRoutine(key, nullptr); }
