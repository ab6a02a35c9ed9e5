#include "visit/saving/save.h"

#include "foundation/codes.h"
#include "foundation/texts.h"
#include "platform/prompts.h"
#include "visit/departments/laborders.h"
#include "visit/saving/visitrow.h"

// Does the patient have another visit in this month, perhaps after a day, in that department's charts?
static bool hasOtherVisits(const Visit &visit, const Class_Setup &setup, const QString &after = {})
{
    const QString except = setup.Path_Chart == Settings::current().Path_Chart ? visit.ymd : QString();
    const Database chart(monthPath(setup.Path_Chart, visit.ymd));
    return chart
        .rows("select 1 from {slip} where Code = ? and Ymd <> ? and Ymd > ? limit 1",
              {visit.chtNo(), except, after})
        .next();
}

// Departments with charts of their own may share the month flags.
static bool monthStays(const Visit &visit)
{
    for (int k = 1; k <= Settings::count(); ++k) {
        const Class_Setup &setup = Settings::at(k);
        if (setup.Path_Month == Settings::current().Path_Month && hasOtherVisits(visit, setup)) return true;
    }
    return false;
}

// What the user is asked about the month's diagnoses, and which of them stay when he agrees. They are claimed
// with every visit of the month, so those that began with this one must not stay with the earlier ones. A
// later visit may be for any of them.
struct MonthDiagnoses {
    QString question;
    Diagnoses kept;
};
static MonthDiagnoses diagnosesWithout(const Visit &visit)
{
    const Class_Setup &setup = Settings::current();
    Class_ChtDisease stored;
    if (!stored.load(Database(monthPath(setup.Path_Chart, visit.ymd)),
                     {visit.chtNo() + '^' + AskClassCode(visit.insuranceClass, visit.specialCase)}))
        return {};
    if (!hasOtherVisits(visit, setup)) return {"병명도 지울까요?", {}};
    if (hasOtherVisits(visit, setup, visit.ymd)) return {};
    MonthDiagnoses month;
    month.kept.load(stored);
    QString begun;
    for (int row = 1; row <= Diagnoses::most; ++row) {
        const DiagnosisLine line = month.kept.at(row);
        if (line.isBlank() || line.started != visit.ymd) continue;
        begun += '\n' + line.code + ' ' + line.name;
        month.kept.clear(row);
    }
    if (!begun.isEmpty()) month.question = "이 날 시작한 병명도 지울까요?\n" + begun;
    return month;
}

static void replaceDiagnoses(const Visit &visit, const Diagnoses &kept, const Database &chart,
                             const Database &claims)
{
    GatheredVisit month;
    month.setHeads(visit);
    month.setDiagnoses(kept);
    chart.run("delete from {dis} where key = ?", {month.diseases.Rec_Key.text()});
    if (!kept.lines().isEmpty()) month.diseases.add(chart);
    month.claim.storeDiseases(claims);
}

static Class_List rowOf(const Visit &visit)
{
    Class_List row = storedRow(Database(listPathOf(visit)), visit);
    if (row.Finded) return row;
    row.Rec_Code = visit.chtNo(); // never registered, but written
    row.Rec_Ymd = visit.ymd;
    row.Rec_Name = visit.patient.Rec_Name;
    return row;
}

static bool pharmacyHas(const Visit &visit, const Database &prescriptions)
{
    return StoredPrescription::read(prescriptions, visit.ymd, visit.chtNo()).isSent();
}

static bool pharmacyHas(const Visit &visit)
{
    if (Setup(Setting::PsDb).isEmpty()) return false;
    const Database claims(monthPath(Settings::current().Path_DayAsk, visit.ymd));
    return pharmacyHas(visit, Database(IssuedUnder::read(claims, visit.ymd, visit.chtNo()).path()));
}

// The row is the only record of the day's money, and a pharmacy hands out what it was sent.
static QString warningsOf(const Class_List &row, bool isSent)
{
    QStringList texts;
    if (row.taken())
        texts += QString("%1원을 받은 챠트입니다. 지우면 수납 목록에서도 없어집니다.")
                     .arg(amountText(row.taken()));
    else if (row.Rec_Sw(Class_List::Paid))
        texts += "수납이 끝난 챠트입니다.";
    if (row.isRefunded() || row.Rec_HPrice) texts += "환불 기록이 있는 챠트입니다.";
    if (row.Rec_IPrice) texts += "미수입금 기록이 있는 챠트입니다.";
    if (isSent) texts += "처방전이 이미 약국으로 전송된 챠트입니다.";
    return texts.join(' ');
}

// " and ...": his appointment with this department. One with none was fulfilled by whoever else saw him that
// day.
static QString expectedAgain(const QString &chtNo, const QString &ymd)
{
    return appointmentsAtWork() + (otherDepartments(chtNo, ymd).isEmpty() ? "" : " and gb1 <> 0");
}

// False, and nothing done, when the user would have to be warned of something else by now, or the
// prescription has moved. The diagnoses go only as he agreed to it.
static bool removeAll(const Visit &visit, const QString &agreed, const QString &warnings)
{
    const Class_Setup &setup = Settings::current();
    const QString &chtNo = visit.chtNo();
    QStringList paths{monthPath(setup.Path_Chart, visit.ymd), monthPath(setup.Path_DayAsk, visit.ymd),
                      setup.Path_Month, listPathOf(visit)};
    const IssuedUnder issued = IssuedUnder::read(Database(paths[1]), visit.ymd, chtNo);
    const bool prescribes = !setup.Setup(Setting::PsDb).isEmpty();
    if (prescribes) paths += issued.path();
    const bool hasAppointments = !setup.Path_Reserve.isEmpty();
    if (hasAppointments) paths += setup.Path_Reserve;
    const QString expected = expectedAgain(chtNo, visit.ymd);
    const LabOrders departments(visit, {}, visit.policy.reachesBoards);
    const QList<Database> databases = Database::together(paths + departments.paths());
    const Database &chart = databases[0], &claims = databases[1], &months = databases[2],
                   &list = databases[3];
    const auto prescriptions = [&]() -> const Database & { return databases[paths.indexOf(issued.path())]; };

    Transaction step(chart);
    const bool isSent = prescribes && pharmacyHas(visit, prescriptions());
    if (warningsOf(storedRow(list, visit), isSent) != warnings ||
        IssuedUnder::read(claims, visit.ymd, chtNo) != issued)
        return false;
    // Looked at now that nobody else can save: another visit may have come while the questions stood.
    const bool lastOfMonth = !monthStays(visit);
    const MonthDiagnoses month = diagnosesWithout(visit);

    Class_Slip::remove(chart, visit.ymd, chtNo);
    Class_Asks::remove(claims, visit.ymd, chtNo);
    if (!agreed.isEmpty() && agreed == month.question) replaceDiagnoses(visit, month.kept, chart, claims);
    list.run("delete from {list} where Key = ?", {visit.ymd + chtNo});
    Class_Month year;
    if (lastOfMonth && year.load(months, {chtNo, visit.ymd.left(4)})) {
        year.Rec_Month(visit.ymd.mid(4, 2).toInt()) = false;
        year.store(months);
    }
    // A prescription that a pharmacy has got stays: the patient may stand there.
    if (prescribes) removePrescription(prescriptions(), visit.ymd, chtNo, Sent::Not);
    departments.store(databases);
    if (hasAppointments)
        databases[paths.indexOf(setup.Path_Reserve)].run(
            "update {reserve} set tn1 = 1 where Key = ? and tn1 = 9" + expected, {visit.ymd + chtNo});
    step.commit();
    return true;
}

static bool goesOn(const QString &warning)
{
    return ask(warning + " 그래도 지울까요?", "챠트삭제", Answer::No, Sign::Warning);
}

std::optional<WaitPayMessage> deleteVisit(const Visit &visit)
{
    if (!visit.isOpen()) return {};
    if (!ask("챠트를 지울까요?", "챠트삭제") || !ask("챠트를 삭제합니다.", "챠트삭제")) return {};
    while (true) {
        try {
            const Reading reading;
            const Class_List row = rowOf(visit);
            const bool changed =
                visit.changedElsewhere(Database(monthPath(Settings::current().Path_Chart, visit.ymd)));
            if (changed && !goesOn(changedElsewhereText)) return {};
            const QString warnings = warningsOf(row, pharmacyHas(visit));
            if (!warnings.isEmpty() && !goesOn(warnings)) return {};
            const QString question = diagnosesWithout(visit).question;
            const bool agrees = !question.isEmpty() && ask(question, "병명삭제");
            if (!removeAll(visit, agrees ? question : QString(), warnings)) continue;
            WaitPayMessage gone = messageAbout(row);
            gone.State = WaitState::Removed;
            return gone;
        } catch (const DbError &error) {
            const char *question = " 챠트를 삭제하지 못하였습니다. 지워진 것은 없습니다. 다시 삭제할까요?";
            if (!askRetry(error.number, error.text, question, "삭제에러")) return {};
        }
    }
}
