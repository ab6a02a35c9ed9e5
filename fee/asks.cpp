#include "fee/asks.h"

#include "foundation/codes.h"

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

bool Class_Asks::isPsychiatric() const
{
    const QString code = Diseases.empty() ? QString() : Diseases.front().Rec_DisCode.text();
    return code.startsWith('F') || code.startsWith("G40") || code.startsWith("G41");
}

void Class_Asks::remove(const Database &claims, const QString &ymd, const QString &chtNo)
{
    claims.run("delete from {ask_nae} where Code = ? and Ymd = ?", {chtNo, ymd});
    claims.run("delete from {ask_head} where Code = ? and Ymd = ?", {chtNo, ymd});
}

void Class_Asks::store(const Database &claims) const
{
    Transaction step(claims);
    const QString code = Rec_Code, ymd = Rec_Ymd;
    TableRow::store(claims);

    claims.run("delete from {ask_nae} where Code = ? and Ymd = ?", {code, ymd});
    const int lines = int(std::min<size_t>(Lines.size(), mostLines));
    for (int i = 0; i < lines; ++i) {
        AskLine line = Lines[i];
        line.Rec_Code = code;
        line.Rec_Ymd = ymd;
        line.Rec_No = i + 1;
        line.Rec_NaeMCode.setWidth(8);
        line.Rec_NaeMCode = QString(line.Rec_NaeMCode);
        line.add(claims);
    }

    const int sw = diagnosisClass();
    claims.run("delete from {dis} where Code = ? and Sw = ?", {code, sw});
    int no = 0;
    for (const AskDisease &disease : Diseases) {
        if (disease.Rec_DisCode->isEmpty() || no == mostDiseases) break;
        AskDisease row = disease;
        row.Rec_Code = code;
        row.Rec_DisSw = sw;
        row.Rec_No = ++no;
        row.add(claims);
    }
    step.commit();
}

bool Class_Asks::load(const Database &claims, const QString &ymd, const QString &chtNo)
{
    Clear();
    if (!TableRow::load(claims, {chtNo, ymd})) return false;
    for (Rows row =
             claims.rows("select * from {ask_nae} where Code = ? and Ymd = ? order by no", {chtNo, ymd});
         row.next();)
        Lines.emplace_back().load(row);
    for (Rows row = claims.rows("select * from {dis} where Code = ? and Sw = ? order by no",
                                {chtNo, diagnosisClass()});
         row.next();)
        Diseases.emplace_back().load(row);
    return true;
}

int Class_Asks::diagnosisClass() const { return AskClassCode(Rec_NaeWon_Bun, Rec_TukYe_Bun).toInt(); }
