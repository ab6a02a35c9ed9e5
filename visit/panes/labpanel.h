#pragma once
#include "visit/departments/labresults.h"

#include <QWidget>

class SheetView;
class VisitOnScreen;

// The items of laboratory, X-ray and physiotherapy with the patient's results by date, and below them the
// dated list of those results. It follows the visit on screen, and marks the items that the visit orders.
class LabPanel : public QWidget
{
    Q_OBJECT
public:
    explicit LabPanel(VisitOnScreen &screen);

    SheetView *itemView() const { return itemView_; }
    SheetView *resultView() const { return resultView_; } // a screen may take it to a page of its own
    void read();                                          // the results anew; what can't be read is told
    void showSection(Board board);                        // with which it then begins for each patient
    Board section() const { return section_; }

signals:
    void itemClicked(const BoardItem &item); // on its name; Enter and Space do the same

protected:
    void showEvent(QShowEvent *event) override;

private:
    void showOrders();
    void showAtTop(int row); // 0: none

    VisitOnScreen &screen_;
    LabItemSheet items_;
    LabResultSheet results_;
    SheetView *itemView_, *resultView_;
    Board section_ = Board::Lab;
    bool showsSection_ = false; // since the visit was opened
    QList<LabRecord> ordered_;  // as last marked
};
