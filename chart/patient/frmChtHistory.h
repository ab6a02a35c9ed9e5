#pragma once
#include "look/pane.h"
#include "platform/sheet.h"

class SheetView;
class VisitOnScreen;

// The patient's dated notes, the oldest first, and a free row for a new one. Every change is stored at once.
class frmChtHistory : public Pane
{
    Q_OBJECT
public:
    explicit frmChtHistory(VisitOnScreen &screen);

private:
    void fill();
    void show(int row);
    void store(int row);

    VisitOnScreen &screen_;
    Sheet sheet_;
    SheetView *view_;
};
