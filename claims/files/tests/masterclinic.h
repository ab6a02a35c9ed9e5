#pragma once
#include "claims/files/candidates.h"
#include "claims/files/edirun.h"
#include "fee/month/workingcopies.h"
#include "foundation/codes.h"
#include "foundation/tests/sampleclinic.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "visit/saving/prescription.h"

// Bytes of a record, from 1.
inline QString at(const QByteArray &record, int first, int last)
{
    return fromKorean(record.mid(first - 1, last - first + 1));
}

inline QString failureOf(const std::function<void()> &step)
{
    try {
        step();
    } catch (const Failure &failure) {
        return failure.text;
    }
    return {};
}

// A diagnosis is "code|name|since|9 for the flat part".
inline void diagnose(const QString &month, const QString &chtNo, const QString &set,
                     const QStringList &diagnoses)
{
    Class_ChtDisease row;
    row.Rec_Key = chtNo + '^' + set;
    for (int n = 1; n <= diagnoses.size(); ++n) {
        const QStringList cells = diagnoses[n - 1].split('|');
        row.Rec_Codes(n) = cells[0];
        row.Rec_Nm(n) = cells.value(1);
        row.Rec_DayS(n) = cells.value(2);
        if (cells.size() > 3) row.Rec_TempText(n) = cells[3];
    }
    row.store(Database(monthPath(Settings::current().Path_Chart, month), Database::Shared));
}

// The sample clinic with a claim master of May 2003 that is written by hand.
class MasterClinic : public SampleClinic
{
public:
    MasterClinic() : SampleClinic("claims")
    {
        setup.setSetup(Setting::InstitutionCode, "12345678");
        setup.setSetup(Setting::ClaimForm050, "");
    }

    Class_Setup &setup = Settings::current();
    const QString month = "200305";
    int kind = ClaimKind::Regular;

    // On the 3rd and the 10th; an inpatient from April 28 on.
    MasterHead claim(const QString &chtNo, int ClaimClassCode = 27, int share = ShareKind::Percentage) const
    {
        const bool isInpatient = ClaimClass::isInpatient(ClaimClassCode);
        MasterHead head;
        head.Rec_Code = chtNo;
        head.Rec_Nm = "환자" + chtNo;
        head.Rec_Johap = "2200";
        head.Rec_JoHap_Bun = ClaimClassCode;
        head.Rec_Nae_Bun = isInpatient ? InsuranceClass::InsuredIn : InsuranceClass::InsuredOut;
        head.Rec_YulYek = share;
        head.Rec_Key = QString("%1^2200^%2^%3").arg(chtNo).arg(ClaimClassCode).arg(share);
        head.Rec_NaeWon = isInpatient ? "20030428,20030510" : "03,10";
        head.Rec_FirstVisit = isInpatient ? "20030428" : "20030503";
        head.Rec_Ymd = "20030510";
        head.Rec_Tot = 10000;
        head.Rec_Bu = 3000;
        head.Rec_Cho = 7000;
        return head;
    }

    // A line is "hang|mok|gu|iii|claim code|order code|name|unit price|dose|days|amount|date|mark".
    void store(const MasterHead &head, const QStringList &lines = {},
               const QStringList &diagnoses = {"J06.9"}) const
    {
        const QString path = workingMasterPath(setup, month, kind);
        if (!databaseExists(path)) copyDatabase(setup.Path_Mast, path);
        const Database master(path, Database::Shared);
        Transaction step(master);
        head.store(master);
        for (int first = 0; first < lines.size(); first += MasterLines::lines) {
            MasterLines row;
            row.Rec_Key = MasterLines::key(head.Rec_Key, first / MasterLines::lines + 1);
            int n = 0;
            for (const QString &line : lines.mid(first, MasterLines::lines)) {
                QStringList cells = line.split('|');
                ++n;
                for (auto *column : {&row.Rec_Hang, &row.Rec_Mok, &row.Rec_Gu, &row.Rec_III, &row.Rec_YCode,
                                     &row.Rec_MCode, &row.Rec_Mem, &row.Rec_DanGa, &row.Rec_Dose,
                                     &row.Rec_Days, &row.Rec_Price, &row.Rec_Date, &row.Rec_Mark})
                    if (!cells.isEmpty()) (*column)(n) = cells.takeFirst();
            }
            row.store(master);
        }
        step.commit();
        diagnose(month, head.Rec_Code, AskClassCode(head.Rec_Nae_Bun, head.Rec_TukYe), diagnoses);
    }

    // A drug is "order code|claim code|name|dose|days|fee modifier", three times a day.
    void prescribe(const QString &chtNo, const QString &ymd, const QString &number, int insurance,
                   const QStringList &drugs) const
    {
        using Line = PrescriptionLine;
        for (int n = 1; n <= drugs.size(); ++n) {
            const QStringList cells = drugs[n - 1].split('|');
            Line line;
            line.Rec_ChtNo = chtNo;
            line.Rec_Ymd = ymd;
            line.Rec_Seq = number;
            line.Rec_RowNo = n;
            line.Rec_Tt(Line::OrderCode) = cells[0];
            line.Rec_YCode = cells[1];
            line.Rec_Nm = cells[2];
            line.Rec_Dose = cells[3].toFloat();
            line.Rec_Times = 3;
            line.Rec_Days = cells[4].toFloat();
            line.Rec_Br(Line::Class) = ItemClass::OralDrug;
            line.Rec_Br(Line::Modifier) = cells.value(5).toFloat();
            line.Rec_Tn(Line::Outside) = 1;
            line.Rec_Tn(Line::Insurance) = float(insurance);
            line.add(Database(monthPath(setup.Setup(Setting::PsDb), ymd), Database::Shared));
        }
    }

    // Gives a prescription another date than its visit's, as the doctor does in its dialog.
    void dateOtherwise(const QString &chtNo, const QString &visited, const QString &ymd,
                       const QString &number) const
    {
        PrescriptionHead head;
        head.Rec_ChtNo = chtNo;
        head.Rec_Ymd = ymd;
        head.Rec_Seq = number;
        head.Rec_Tt(PrescriptionHead::VisitDay) = visited;
        head.add(Database(monthPath(setup.Setup(Setting::PsDb), ymd), Database::Shared));
        Database(monthPath(setup.Path_DayAsk, visited), Database::Shared)
            .run("insert into {ask_head} (Code, Ymd, tt2) values (?, ?, ?)", {chtNo, visited, ymd});
    }

    QList<ClaimRow> candidates(int filter = InsurerFilter::All) const
    {
        LongRun quiet;
        return LoadClaimCandidates(setup, month, filter, kind, quiet)->rows;
    }

    LongRun run;
    QStringList write(int number = 7)
    {
        return RunEdiClaims({setup, month, kind, number}, candidates(), {}, run);
    }

    QString folder(Setting setting) const { return Paths::real(setup.Setup(setting)); }
    QStringList namesIn(Setting setting) const { return QDir(folder(setting)).entryList(QDir::Files); }
    QList<QByteArray> records(const QString &name) const
    {
        return rawLines(folder(Setting::EdiFolder) + '/' + name);
    }
    QStringList job() const { return readLines(folder(Setting::EdiSendFolder) + "/medlog.enc"); }
};
