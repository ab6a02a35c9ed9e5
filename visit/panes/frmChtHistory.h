#pragma once
#include "look/pane.h"
#include "platform/sheet.h"

#include <QMap>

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
    void store(int row);
    void remove(int row);

    VisitOnScreen &screen_;
    // Texts that could not be stored stay on screen in red, by the date and number of their note.
    QMap<std::pair<QString, int>, QString> refused_;
    Sheet sheet_;
    SheetView *view_;
};
