#pragma once
#include "look/dialog.h"

class QTabWidget;
class SpecialCodePage;
class UsageFilesPage;
class UsagePage;

// What stands in an order's usage column: how a drug is taken, or the special code of any other order. Also
// edits the clinic's lists of usages.
//
//     frmChtSlip_YB dialog(line.name, line.usage, frmChtSlip_YB::Usages, this);
//     if (dialog.exec()) usage = dialog.code();
class frmChtSlip_YB : public Dialog
{
    Q_OBJECT
public:
    enum Page { Usages, Files, SpecialCodes };

    frmChtSlip_YB(const QString &name, const QString &code, Page page, QWidget *parent = nullptr);
    const QString &code() const { return code_; } // empty when the user wants none

private:
    void take(const QString &code);
    void confirm();
    void showCode();

    const QString name_;
    QString code_;
    QTabWidget *tabs_;
    QPushButton *none_;
    UsagePage *usages_;
    UsageFilesPage *files_;
    SpecialCodePage *special_;
};
