#pragma once
#include "exams/exampatient.h"
#include "look/dialog.h"

class SheetView;

// A window on one patient's record. It names him: another may be on screen behind it.
class PatientDialog : public Dialog
{
    Q_OBJECT
public:
    PatientDialog(const QString &title, const ExamPatient &patient, QWidget *parent);
    const ExamPatient patient;
};

// Vaccinations, hearing tests, obstetric data.
class NotesDialog : public PatientDialog
{
    Q_OBJECT
public:
    NotesDialog(const NoteTable &table, const ExamPatient &patient, QWidget *parent);
    void done(int result) override;
};

// Asked before a window is left with texts that could not be stored.
bool mayLoseTexts(const QString &title);
// For a window that is left by Esc: over something typed it asks the same, before it gives the entry up.
void askAtEsc(SheetView *view, const QString &title);
