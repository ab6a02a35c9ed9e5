#pragma once
#include "visit/save.h"

class QWidget;

// How the chart program closes a visit: the end-of-visit dialog, the questions that may follow it, and the
// messages to the other workstations. The main window keeps one and hands it to every save.
class ChartClose : public VisitClose
{
public:
    explicit ChartClose(QWidget *window) : window_(window) {}

    bool enterAdmission(const Visit &visit) override;
    bool closesAnew() override;
    std::optional<Closing> close(const ClosingVisit &visit) override;
    void announce(const ClosingVisit &visit, const QList<WaitPayMessage> &messages) override;
    void print(const ClosingVisit &visit) override;

private:
    QWidget *window_;
    bool prints_ = false; // the visit at hand
    bool told_ = false;
};

// When a held patient comes in again, after so many minutes. The visit belongs to its day, so midnight is
// the end.
QString returnTime(const QTime &now, int minutes);
