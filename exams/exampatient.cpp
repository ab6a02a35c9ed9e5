#include "exams/exampatient.h"

#include "foundation/records/age.h"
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
