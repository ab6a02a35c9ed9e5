#pragma once
#include "fee/statementsheet.h"

#include <QWidget>

class SheetView;

// The statement of the visit on screen, or of a claim: its sums, and enlarged also its lines. A program keeps
// one, hidden until it is wanted, and gives it every new price. It never takes the keys by itself.
class frmSumPrice : public QWidget
{
    Q_OBJECT
public:
    explicit frmSumPrice(QWidget *mainWindow = nullptr);

    void setStatement(const ShownStatement &shown);
    void setStatement(const PricedStatement &priced, int insuranceClass)
    {
        setStatement({priced, insuranceClass});
    }

protected:
    bool event(QEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    SheetView *addSheet(Sheet &sheet);
    void fitWidths();
    void enlarge(bool on);

    StatementSheet statement_;
    SheetView *head_, *sums_, *lines_;
    QSize formSize_; // of the form that is shown, without its lines
};
