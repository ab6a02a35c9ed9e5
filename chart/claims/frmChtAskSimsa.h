#pragma once
#include "chart/claims/batch.h"
#include "look/dialog.h"
#include "platform/sheet.h"

class CodeCombo;
class MonthChoice;
class Pane;
class Progress;
class SheetView;

// The month before it is claimed: the general review of its days, and visits that are picked from their list
// to be priced again. It stands above the chart, whose visit on screen it leaves alone.
class frmChtAskSimsa : public Dialog
{
    Q_OBJECT
public:
    explicit frmChtAskSimsa(std::function<Visit::Screens()> screens, QWidget *parent = nullptr);

signals:
    void recalculated(); // the relay host sent no messages meanwhile

private:
    struct SlipList {
        SlipChoice choice; // by which its visits were read
        QList<ListedSlip> slips;
        Sheet sheet;
        SheetView *view = nullptr;
        Pane *pane = nullptr;

        void show(const QList<ListedSlip> &shown);
        QList<ListedSlip> those(bool marked) const;
        void refresh();
    };

    void addChoices();
    void addList(SlipList &list, const QString &name, const QString &emptyText,
                 const QList<std::pair<QString, std::function<void()>>> &commands);
    SlipChoice choice() const;
    void read();
    void move(const QList<ListedSlip> &slips);
    void review();
    void recalculateChosen();

    const std::function<Visit::Screens()> screens_;
    MonthChoice *month_;
    CodeCombo *KwaCombo, *BunCombo, *DDCombo[2];
    SlipList listed_, chosen_;
    Progress *progress_;
};
