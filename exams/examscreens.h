#pragma once
#include "exams/exampatient.h"

#include <QObject>
#include <QPointer>

class ExamPane;
class Layouts;
class MainWindow;
class NotesDialog;
class VisitOnScreen;
class frmChtDefLab;

// Puts the panes of the exams into a main window and their windows behind its commands. The main window says
// who is on screen.
class ExamScreens : public QObject
{
    Q_OBJECT
public:
    ExamScreens(MainWindow &window, Layouts &layouts);
    // The chart has two more panes, and its visit takes over the pre-exam answers.
    void joinChart(VisitOnScreen &screen);

    void setPatient(const ExamPatient &patient); // and reads the panes that are in view
    const ExamPatient &patient() const { return patient_; }
    bool mayLeave(); // false when the user goes back to a note that could not be stored

private:
    void add(ExamPane *pane);
    ExamPatient patientOrSearched() const;
    void openGrowth();
    void openVaccinations();
    void openNotes(const NoteTable &table);
    void openPreExam();

    MainWindow &window_;
    ExamPatient patient_;
    QList<ExamPane *> panes_;
    frmChtDefLab *measurements_;
    QPointer<NotesDialog> vaccinations_;
    VisitOnScreen *screen_ = nullptr;
};
