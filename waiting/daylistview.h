#pragma once
#include "look/sheetview.h"

#include <QElapsedTimer>

class DayList;

// Shows a day's list. Its mark stays with its patient, wherever he moves and whenever the list is read again.
// The rows hold still under a moving mouse, and a press on one that has just become another patient's does
// nothing, unless the user is done with the one who stood there.
class DayListView : public SheetView
{
    Q_OBJECT
public:
    // What the mark does when its patient has left the list.
    enum Mark { MovesOn, GoesOut };
    explicit DayListView(DayList &list, Mark mark = MovesOn);

    void mark(const QString &chtNo); // also one who isn't listed yet
    // The user is done with him, also where he goes on waiting: the mark goes to whoever is called next,
    // unless the user has put it elsewhere.
    void pass(const QString &chtNo);

signals:
    void walkedTo(int row); // by a key, or where the mouse let go

protected:
    void focusInEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *key) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    bool viewportEvent(QEvent *event) override;

private:
    void keepMark();
    void moveOn();
    bool isInView() const;              // the mark
    QStringList patientsInView() const; // who stands at each height, and whether he has paid

    DayList &list_;
    const Mark mark_;
    QString chtNo_; // whom the mark belongs to
    bool hasPaid_ = false;
    QElapsedTimer tickedElsewhere_; // since it is otherwise
    bool wentByItself_ = false;     // the mark
    int column_ = 1;
    int place_ = 0; // of the view in the list
    bool wasInView_ = false;

    QStringList seen_; // in view, before that began to change
    QElapsedTimer changed_;
    bool isTooLate_ = false; // the last press, and Space behind it
};
