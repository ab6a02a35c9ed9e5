#include "exams/patientdialog.h"

#include "look/fields.h"
#include "look/theme.h"
#include "platform/prompts.h"
#include "visit/panes/notegrid.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>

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
    askAtEsc(grid, windowTitle());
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

void askAtEsc(SheetView *view, const QString &title)
{
    QObject::connect(view, &SheetView::keyPressed, view, [view, title](int, int, QKeyEvent *key) {
        if (key->key() != Qt::Key_Escape || !view->isEditing()) return;
        finishSyllable();
        const QModelIndex cell = view->currentIndex();
        const auto *line = qobject_cast<QLineEdit *>(view->indexWidget(cell));
        if (line && line->text() != cell.data(Qt::EditRole).toString() && !mayLoseTexts(title)) key->accept();
    });
}
