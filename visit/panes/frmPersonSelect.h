#pragma once
#include <QWidget>

class Pane;
class PastVisitList;

// A patient's past visits in a window beside any screen. It only shows them.
//
//     frmPersonSelect::open(this, {patient.Rec_ChtNo, patient.Rec_Name, Clock::ymd()});
class frmPersonSelect : public QWidget
{
    Q_OBJECT
public:
    struct Patient {
        QString chtNo, name;
        QString ymd; // visits until this day's month are listed
    };
    // One window for each program: it shows another patient when it is open already. Reception begins with
    // what the patient beside the screen may see, until a menu asks for everything.
    enum First { Everything, WhatPatientsMaySee };
    static frmPersonSelect *open(
        QWidget *over, const Patient &patient, First first = Everything,
        const std::function<bool()> &isProtected = [] { return false; });
    static void closeOpen(); // the patient left the screen

protected:
    void keyPressEvent(QKeyEvent *key) override;

private:
    explicit frmPersonSelect(QWidget *over);

    Pane *pane_;
    PastVisitList *list_;
};
