#pragma once
#include "foundation/settings.h"
#include "look/sheetview.h"

// The patients whose claims of a month go by a stay, a column for each.
class InpatientStrip : public SheetView
{
    Q_OBJECT
public:
    InpatientStrip();
    void read(const Class_Setup &setup, const QString &month); // what can't be read is told

signals:
    void patientChosen(const QString &chtNo, const QString &name);

private:
    Sheet sheet_;
};
