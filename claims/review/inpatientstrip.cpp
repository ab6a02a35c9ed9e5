#include "claims/review/inpatientstrip.h"

#include "fee/month/claimlist.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "platform/failure.h"
#include "platform/prompts.h"

#include <QHeaderView>

enum Row { Name = 1, ChtNo = 8 };

InpatientStrip::InpatientStrip()
{
    setSheet(&sheet_);
    setTitles(false);
    setRowHeads(true); // they stay in view while the patients scroll by
    verticalHeader()->setFixedWidth(64);
    setSelectionBehavior(SelectItems);
    setEmptyText("입원 환자가 없습니다.");
    connect(this, &SheetView::cellChosen, this, [this](int, int column) {
        if (column >= 1) emit patientChosen(sheet_.text(ChtNo, column), sheet_.text(Name, column));
    });
}

void InpatientStrip::read(const Class_Setup &setup, const QString &month)
{
    static const QStringList labels{"환자성명", "입원시작", "입원 끝",  "청구시작",
                                    "청구 끝",  "청구년월", "보험분류", "챠트번호"};
    QList<QStringList> columns;
    telling([&] {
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
    });

    sheet_.clear();
    sheet_.setColumns(QList<Sheet::Column>(columns.size(), {"", 96}));
    sheet_.setRows(columns.isEmpty() ? 0 : int(labels.size()));
    for (int row = 1; row <= sheet_.rows(); ++row) {
        sheet_.setRowMark(row, labels[row - 1]);
        for (int column = 1; column <= sheet_.columns(); ++column)
            sheet_.setText(row, column, columns[column - 1][row - 1]);
    }
}
