#include "exams/exampane.h"

#include "visit/panes/notegrid.h"

#include <QShowEvent>

void ExamPane::setPatient(const ExamPatient &patient)
{
    for (SheetView *grid : findChildren<SheetView *>())
        if (!grid->finishEditing()) grid->dropEditing(); // still the former patient's
    onScreen_ = patient;
    shown_ = isVisible() ? patient : ExamPatient();
    read();
}

void ExamPane::showEvent(QShowEvent *event)
{
    if (!event->spontaneous()) setPatient(onScreen_);
}

DatedNotesPane::DatedNotesPane(const NoteTable &table) : ExamPane(table.title), grid_(new NoteGrid(table))
{
    setContent(grid_);
    connect(this, &Pane::activated, grid_, &NoteGrid::goToFreeRow);
}

bool DatedNotesPane::hasUnsaved() { return grid_->hasUnsaved(); }

void DatedNotesPane::read() { grid_->read(patient().chtNo, patient().ymd); }
