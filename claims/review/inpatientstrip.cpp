#include "claims/review/inpatientstrip.h"

#include "fee/month/claimlist.h"
#include "foundation/texts.h"
#include "platform/failure.h"
#include "platform/prompts.h"

enum Row { Name = 1, ChtNo = 8 };

InpatientStrip::InpatientStrip()
{
    setSheet(&sheet_);
    setTitles(false);
    setSelectionBehavior(SelectColumns);
    setEmptyText("입원 환자가 없습니다.");
    connect(this, &SheetView::cellChosen, this, [this](int, int column) {
        if (column > 1) emit patientChosen(sheet_.text(ChtNo, column), sheet_.text(Name, column));
    });
}

void InpatientStrip::read(const Class_Setup &setup, const QString &month)
{
    QList<QStringList> columns{
        {"환자성명", "입원시작", "입원 끝", "청구시작", "청구 끝", "청구년월", "보험분류", "챠트번호"}};
    try {
        for (const MonthInpatient &patient : FillInpatientList(setup, month)) {
            const ClaimStay &stay = patient.stay;
            const QString claimed =
                patient.claimMonth.isEmpty() ? "" : dashedYmd(patient.claimMonth + "01").left(7);
            columns += QStringList{patient.name,
                                   dashedYmd(stay.inil),
                                   dashedYmd(stay.outil),
                                   dashedYmd(stay.ChoStartil),
                                   dashedYmd(stay.ChoEndil),
                                   claimed,
                                   patient.insuranceClass,
                                   patient.chtNo};
        }
    } catch (const Failure &failure) {
        tell(failure.text, {}, Sign::Warning);
    }

    sheet_.clear();
    sheet_.setColumns(QList<Sheet::Column>{{"", 70}} + QList<Sheet::Column>(columns.size() - 1, {"", 96}));
    sheet_.setRows(columns.size() > 1 ? int(ChtNo) : 0);
    for (int row = 1; row <= sheet_.rows(); ++row) {
        sheet_.setFill(row, 1, Fill::Head);
        for (int column = 1; column <= sheet_.columns(); ++column)
            sheet_.setText(row, column, columns[column - 1][row - 1]);
    }
}
