#pragma once
#include "claims/files/ediclient.h"
#include "look/pane.h"
#include "platform/sheet.h"

class ClaimScreen;
class CodeCombo;
class MonthChoice;
class SheetView;

// Lists the claim files of a month, hands one to the EDI client and starts the client's programs.
class EdiClientPanel : public Pane
{
    Q_OBJECT
public:
    explicit EdiClientPanel(const ClaimScreen &screen); // on which the department is chosen

private:
    void listFiles();
    void convert();

    const ClaimScreen &screen_;
    const Class_Setup *listedFor_ = nullptr;
    QList<KeptEdiFile> files_;
    Sheet sheet_;
    MonthChoice *month_;
    CodeCombo *kind_;
    SheetView *ListEdi;
};
