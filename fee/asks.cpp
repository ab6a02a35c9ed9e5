#include "fee/asks.h"

#include "foundation/codes.h"
#include "foundation/records/masters.h"

#include <algorithm>

static const Table headTable{"ask_head",
                             {{"key", {"Code", "Ymd"}}, {"ymd", {"Ymd"}, false}},
                             " 일자별마스터화일를 저장하지 못하였습니다. 다시 저장할까요?"};
static const Table linesTable{"ask_nae", {{"key", {"Code", "Ymd", "no"}}}};
static const Table diseasesTable{"dis", {{"key", {"Code", "Sw", "no"}}}};

AskLine::AskLine() : TableRow(linesTable) {}
AskDisease::AskDisease() : TableRow(diseasesTable) { Rec_DisCode.setForm(Text::Upper); }
Class_Asks::Class_Asks() : TableRow(headTable) {}

void Class_Asks::Clear()
{
    TableRow::Clear();
    Lines.clear();
    Diseases.clear();
    Age = 0;
}

bool Class_Asks::isPsychiatric(const Class_Setup &setup) const
{
    const QString code = Diseases.empty() ? QString() : classifiedCode(Diseases.front().Rec_DisCode, setup);
    return code.startsWith('F') || code.startsWith("G40") || code.startsWith("G41");
}

void Class_Asks::remove(const Database &claims, const QString &ymd, const QString &chtNo)
{
    claims.run("delete from {ask_nae} where Code = ? and Ymd = ?", {chtNo, ymd});
    claims.run("delete from {ask_head} where Code = ? and Ymd = ?", {chtNo, ymd});
}

std::vector<AskLine> Class_Asks::linesToStore() const
{
    std::vector<AskLine> lines(Lines.begin(), Lines.begin() + std::min<qsizetype>(Lines.size(), mostLines));
    for (int no = 0; AskLine & line : lines) {
        line.Rec_Code = Rec_Code;
        line.Rec_Ymd = Rec_Ymd;
        line.Rec_No = ++no;
        line.Rec_NaeMCode.setWidth(8);
        line.Rec_NaeMCode = QString(line.Rec_NaeMCode);
    }
    return lines;
}

std::vector<AskDisease> Class_Asks::diseasesToStore() const
{
    std::vector<AskDisease> rows;
    for (const AskDisease &disease : Diseases) {
        if (disease.Rec_DisCode->isEmpty() || rows.size() == mostDiseases) break;
        AskDisease &row = rows.emplace_back(disease);
        row.Rec_Code = Rec_Code;
        row.Rec_DisSw = diagnosisClass();
        row.Rec_No = int(rows.size());
    }
    return rows;
}

void Class_Asks::store(const Database &claims) const
{
    Transaction step(claims);
    TableRow::store(claims);
    claims.run("delete from {ask_nae} where Code = ? and Ymd = ?", {Rec_Code.text(), Rec_Ymd.text()});
    for (const AskLine &line : linesToStore()) line.add(claims);
    storeDiseases(claims);
    step.commit();
}

void Class_Asks::storeDiseases(const Database &claims) const
{
    claims.run("delete from {dis} where Code = ? and Sw = ?", {Rec_Code.text(), diagnosisClass()});
    for (const AskDisease &disease : diseasesToStore()) disease.add(claims);
}

Rows Class_Asks::storedLines(const Database &claims) const
{
    return claims.rows("select * from {ask_nae} where Code = ? and Ymd = ? order by no",
                       {Rec_Code.text(), Rec_Ymd.text()});
}

Rows Class_Asks::storedDiseases(const Database &claims) const
{
    return claims.rows("select * from {dis} where Code = ? and Sw = ? order by no",
                       {Rec_Code.text(), diagnosisClass()});
}

bool Class_Asks::isStoredIn(const Database &claims) const
{
    return TableRow::isStoredIn(claims) && findsJust(storedLines(claims), linesToStore()) &&
           findsJust(storedDiseases(claims), diseasesToStore());
}

bool Class_Asks::load(const Database &claims, const QString &ymd, const QString &chtNo)
{
    Clear();
    if (!TableRow::load(claims, {chtNo, ymd})) return false;
    for (Rows row = storedLines(claims); row.next();) Lines.emplace_back(blankRow<AskLine>()).load(row);
    for (Rows row = storedDiseases(claims); row.next();)
        Diseases.emplace_back(blankRow<AskDisease>()).load(row);
    return true;
}

int Class_Asks::diagnosisClass() const { return AskClassCode(Rec_NaeWon_Bun, Rec_TukYe_Bun).toInt(); }
