#pragma once
#include "fee/statementsheet.h"

#include <QWidget>

class SheetView;

// The statement of the visit on screen: its sums, and enlarged also its lines. A program keeps one, hidden
// until it is wanted, and gives it every new price. It never takes the keys by itself.
class frmSumPrice : public QWidget
{
    Q_OBJECT
public:
    explicit frmSumPrice(QWidget *mainWindow = nullptr);

    void setStatement(const PricedStatement &priced, int insuranceClass);

protected:
    bool event(QEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    SheetView *addSheet(Sheet &sheet);
    void enlarge(bool on);

    StatementSheet statement_;
    SheetView *sums_, *lines_;
};
