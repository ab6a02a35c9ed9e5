#pragma once
#include "chart/close/printplan.h"

class QWidget;

// How the chart program closes a visit: the questions that may be due, the end-of-visit dialog, the
// messages to the other workstations and the printouts. The main window keeps one and hands it to every save.
class ChartClose : public VisitClose
{
public:
    explicit ChartClose(QWidget *window) : window_(window) {}

    bool enterAdmission(const Visit &visit) override;
    bool closesAnew() override;
    std::optional<Closing> close(const ClosingVisit &visit) override;
    void announce(const ClosingVisit &visit, const QList<WaitPayMessage> &messages) override;
    void print(const ClosingVisit &visit, const Closing &settled, const ExpandedOrders &orders) override;

private:
    QWidget *window_;
    // Of the visit at hand.
    bool issues_ = false; // else only the departments get their slips
    PrintChoices choices_;
    qint64 owed_ = 0;
};

// When a held patient comes in again, after so many minutes. The visit belongs to its day, so midnight is
// the end.
QString returnTime(const QTime &now, int minutes);
