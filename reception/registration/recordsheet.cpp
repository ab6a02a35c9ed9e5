#include "reception/registration/recordsheet.h"

#include "foundation/records/age.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "platform/devices/printers.h"
#include "reception/registration/registration.h"

static QList<std::pair<QString, QString>> valuesOf(const Class_Person &patient, const QDate &day)
{
    const QStringList relations = Relationship::texts();
    return {
        {"챠트번호", patient.Rec_ChtNo},
        {"수진자", patient.Rec_Name},
        {"주민번호", dashedId(patient.Rec_Id)},
        {"성별", sexOf(patient.Rec_Id)},
        {"나이", patient.Rec_Id->isEmpty() ? QString() : AgeText(day.toString("yyyyMMdd"), patient.Rec_Id)},
        {"전화번호", patient.Rec_Tel},
        {"우편번호", patient.Rec_Post},
        {"주소", patient.Rec_Addr1.text() + ' ' + patient.Rec_Addr2.text()},
        {"보험적용일", dashedYmd(patient.Rec_JoHap_Ymd(5))},
        {"조합기호", patient.Rec_JoHap_Code(5)},
        {"조합명칭", patient.Rec_JoHap_Name(5)},
        {"보험증번호", patient.Rec_JoHap_Id(5)},
        {"피보험자", patient.Rec_JoHap_PNm(5)},
        {"관계", relations.value(patient.Rec_JoHap_Fm(5), relations.last()).section('.', 1)},
        {"전달", patient.Rec_Mv},
        {"메모", patient.Rec_Mm},
        {"출력일", day.toString("yyyy-MM-dd")},
    };
}

QStringList RecordSheet::keywords()
{
    QStringList words;
    for (const auto &value : valuesOf({}, {})) words += value.first;
    return words;
}

// Without lines, since most clinics print on record paper that has its own.
FormGrid RecordSheet::builtIn()
{
    FormGrid sheet = FormGrid::fromLines({"origin 12 14", "columns 24 38 24 38 24 38", "rows 16",
                                          "cell 1 1, join 6 1, size 20, bold, center |진 료 기 록 부"});
    sheet.heights += QList<double>(31, 8);
    const QList<QStringList> rows{{"챠트번호", "수진자", "출력일"},
                                  {"주민번호", "성별", "나이"},
                                  {"전화번호", "우편번호"},
                                  {"주소"},
                                  {"보험적용일", "조합기호", "조합명칭"},
                                  {"보험증번호", "피보험자", "관계"},
                                  {"전달"},
                                  {"메모"}};
    int row = 2;
    for (const QStringList &words : rows) {
        ++row;
        int column = 0;
        for (const QString &word : words) {
            sheet.at(row, ++column) = {word + " :", {.bold = true}};
            sheet.at(row, ++column) = {.text = word, .columns = words.size() == 1 ? 5 : 1};
        }
    }
    return sheet;
}

FormGrid RecordSheet::layout() { return FormGrid::load(layoutFile, builtIn()); }

FormGrid RecordSheet::filled(FormGrid layout, const Registration &registration)
{
    QMap<QString, QString> values;
    for (const auto &[word, value] : valuesOf(registration.patient, registration.day)) values[word] = value;
    for (FormGrid::Cell &cell : layout.cells) cell.text = values.value(cell.text, cell.text);
    return layout;
}

void RecordSheet::print(const FormGrid &sheet) { ::print(sheet.printout("진료기록부")); }

void RecordSheet::offer(const Registration &registration)
{
    // It comes with each patient and without a sign: Enter answers at once.
    const Prompt question{
        "진료기록부에 신상을 출력 할까요?", "진료기록부 신상 출력", {Answer::Ok, Answer::Cancel}};
    if (!isOn(Setting::PrintChartCover) || Prompts::current().show(question) != Answer::Ok) return;
    telling([&] { print(filled(layout(), registration)); });
}
