#pragma once
#include "exams/exampatient.h"
#include "look/pane.h"

class NoteGrid;

// A pane with a record of the patient on screen. It is read only while the pane is in view.
class ExamPane : public Pane
{
    Q_OBJECT
public:
    using Pane::Pane;
    void setPatient(const ExamPatient &patient);

protected:
    const ExamPatient &patient() const { return shown_; } // nobody while the pane is closed
    virtual void read() = 0;
    void showEvent(QShowEvent *event) override;

private:
    ExamPatient onScreen_, shown_;
};

// One of dated notes, named by their title.
class DatedNotesPane : public ExamPane
{
    Q_OBJECT
public:
    explicit DatedNotesPane(const NoteTable &table);
    bool hasUnsaved();

private:
    void read() override;
    NoteGrid *grid_;
};
