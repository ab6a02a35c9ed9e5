#pragma once
#include "look/pane.h"
#include "visit/pastvisits.h"

class PastVisitList;
class VisitOnScreen;

// The chart's notebook, open at the past visits. What is chosen there goes into the slip.
class frmChtSelect : public Pane
{
    Q_OBJECT
public:
    explicit frmChtSelect(VisitOnScreen &screen);
    void read(); // after a visit was stored or deleted

signals:
    void chosen(const PastLine &line, bool asOneRow);

private:
    QString elsewhere() const;

    VisitOnScreen &screen_;
    PastVisitList *list_;
};
