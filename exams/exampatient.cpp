#include "exams/exampatient.h"

#include "foundation/codes.h"
#include "foundation/records/age.h"
#include "foundation/records/list.h"
#include "foundation/settings.h"
#include "foundation/texts.h"

ExamPatient ExamPatient::of(const Class_Person &patient, const QString &ymd)
{
    return {patient.Rec_ChtNo, patient.Rec_Name, patient.Rec_Id, ymd};
}

ExamPatient ExamPatient::find(const QString &chtNo, const QString &ymd)
{
    Class_Person patient;
    patient.DbPath = Settings::current().Path_Person;
    patient.FindItem = chtNo.trimmed();
    const bool isFound = !patient.FindItem.isEmpty() && !ymd.isEmpty() && patient.Find() && patient.Finded;
    return isFound ? of(patient, ymd) : ExamPatient();
}

QString ExamPatient::text() const
{
    if (isNobody()) return {};
    return QString("%1 (%2)  %3 %4  %5")
        .arg(name, chtNo, sexOf(residentNumber), AgeText(ymd, residentNumber), dashedYmd(ymd));
}

int ExamPatient::setupWaitedFor() const
{
    QList<int> waitedFor;
    for (const QString &path : YearListPaths(ymd.left(4).toInt())) {
        Class_List visit;
        if (!visit.load(Database(path), {ymd + chtNo})) continue;
        const int state = visit.Rec_Sw(Class_List::State);
        if (state != ListState::Removed && state != ListState::Finished)
            waitedFor += Department(visit.Rec_Gb(Class_List::Dept)).setup();
    }
    const int atWork = Settings::atWork();
    return waitedFor.contains(atWork) ? atWork : waitedFor.value(0, atWork);
}
