#pragma once
#include "visit/saving/correction.h"

#include <QDate>
#include <QWidget>

class Progress;
class QLabel;
class QMenu;
class QScrollArea;
class SheetView;
class VisitOnScreen;

// The errors that are logged for a claim month, and their automatic correction. The list holds what was read
// last: a save on the screen doesn't change it.
class ErrorList : public QWidget
{
    Q_OBJECT
public:
    ErrorList(VisitOnScreen &screen, const AdmissionEntry &enterAdmission);

    void fillMenu(QMenu &menu); // department, year, month, reading and correction; each time it opens
    // The correction is then called "일반심사", and offers the review also when no error is listed.
    bool isNamedForReview = false;
    void read();
    // Clears the screen, saves every listed visit again, and offers the general review. The last visit is
    // then on screen, if it is of the department at work.
    void correct();

signals:
    void wanted(); // it has something to show: bring it to the front
    // To be opened. The settings may not be those at work.
    void chosen(int setup, const QString &chtNo, const QDate &day);

private:
    QWidget *makeRuns();
    void showRuns(const Progress *atWork = nullptr);
    void forgetRuns();
    void list();
    void choose(int row);
    void reviewAgain(const QList<LoggedError> &settled);
    QString firstDay() const;

    VisitOnScreen &screen_;
    const AdmissionEntry enterAdmission_;
    int setup_ = 1, year_, month_;
    QList<LoggedError> errors_;
    QLabel *head_;
    Sheet sheet_;
    SheetView *view_;
    QScrollArea *runs_;
    Progress *progress_, *reviewProgress_; // the review doesn't wipe out what the correction skipped
};
