#pragma once
#include "look/dialog.h"
#include "platform/sheet.h"

class QLabel;
class SheetView;

// How much of each special drug a patient got on each day of a month.
class frmTukJungList : public Dialog
{
    Q_OBJECT
public:
    frmTukJungList(const QString &chtNo, const QString &ymd, QWidget *parent = nullptr);
    void TukJung_List_Search();

protected:
    void changeEvent(QEvent *event) override;

private:
    const QString chtNo_, ymd_;
    Sheet sheet_;
    QLabel *summary_;
    SheetView *view_;
};
