#include "exams/frmYeJin.h"

#include "foundation/typedtext.h"
#include "look/sheetview.h"
#include "platform/prompts.h"
#include "visit/records/preexam.h"

frmYeJin::frmYeJin(const ExamPatient &patient, const Class_Setup &department, QWidget *parent)
    : PatientDialog("예진등록", patient, parent), department_(department),
      sheet_({{"예진 내용", 400, Sheet::Text, true, true}}), view_(new SheetView(&sheet_))
{
    const QStringList before =
        PreExam::answers(Database(monthPath(department.Path_Chart, patient.ymd)), patient.chtNo, patient.ymd);
    sheet_.setRows(PreExam::most);
    for (int row = 1; row <= PreExam::most; ++row) {
        stored_ += PreExam::withoutMark(before[row - 1]);
        sheet_.setRowMark(row, QString::number(row));
        sheet_.setText(row, 1, stored_.last());
    }
    view_->setRowHeads(true);
    view_->setFramed(true);
    view_->setContinued(1);
    body()->addWidget(view_, 1);
    view_->goTo(std::max(1, int(before.indexOf(QString())) + 1), 1);
    view_->setFocus();
    askAtEsc(view_, windowTitle());
    connect(&sheet_, &Sheet::edited, this, &frmYeJin::store);
}

void frmYeJin::store(int row)
{
    const QString typed = sheet_.text(row, 1).trimmed();
    try {
        storeOver(stored_[row - 1], typed, [&](const QString &shown) {
            return PreExam::store(department_, patient.chtNo, patient.ymd, row, shown, typed);
        });
        sheet_.setText(row, 1, stored_[row - 1]);
        sheet_.setTone(row, 1, Tone::Plain);
        hasStored_ = true;
    } catch (const DbError &error) {
        sheet_.setTone(row, 1, Tone::Warning);
        tell(error.text, windowTitle(), Sign::Warning);
    }
}

void frmYeJin::done(int result)
{
    view_->finishEditing();
    bool isWhole = true;
    for (int row = 1; row <= sheet_.rows(); ++row) isWhole &= sheet_.tone(row, 1) == Tone::Plain;
    if (isWhole || mayLoseTexts(windowTitle())) Dialog::done(result);
}
