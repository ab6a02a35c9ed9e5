#include "exams/patientdialog.h"

#include "look/theme.h"
#include "platform/prompts.h"
#include "visit/panes/notegrid.h"

#include <QLabel>

PatientDialog::PatientDialog(const QString &title, const ExamPatient &patient, QWidget *parent)
    : Dialog(title, parent), patient(patient)
{
    auto *whose = new QLabel(patient.text());
    whose->setTextFormat(Qt::PlainText);
    whose->setFont(Theme::font(18, true));
    body()->addWidget(whose);
    addWayOut("닫기 (Esc)");
    resize(720, 520);
}

NotesDialog::NotesDialog(const NoteTable &table, const ExamPatient &patient, QWidget *parent)
    : PatientDialog(table.title, patient, parent)
{
    auto *grid = new NoteGrid(table);
    grid->setFramed(true);
    body()->addWidget(grid, 1);
    grid->read(patient.chtNo, patient.ymd);
    grid->goToFreeRow();
    grid->setFocus();
}

void NotesDialog::done(int result)
{
    if (!findChild<NoteGrid *>()->hasUnsaved() || mayLoseTexts(windowTitle())) Dialog::done(result);
}

bool mayLoseTexts(const QString &title)
{
    return ask("저장하지 않은 내용이 있습니다.\n\n저장하지 않고 넘어갈까요?", title, Answer::No,
               Sign::Warning);
}
