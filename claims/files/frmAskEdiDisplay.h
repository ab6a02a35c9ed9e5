#pragma once
#include "claims/files/claimfileview.h"

#include <QWidget>

class CodeCombo;
class MonthChoice;
class Pane;
class QLineEdit;
class SheetView;

// Shows a claim file field by field, as the insurer will get it. It only reads.
class frmAskEdiDisplay : public QWidget
{
    Q_OBJECT
public:
    explicit frmAskEdiDisplay(const ClaimFormat &format = oldEdiFormat(), QWidget *parent = nullptr);
    ~frmAskEdiDisplay() override;

protected:
    void showEvent(QShowEvent *event) override;

private:
    QWidget *choices();
    QWidget *sheets();
    QString folder() const; // the typed one, or the chosen drive
    FileChoice choice() const;
    void listFiles();
    void read();
    void showStatement(int row);
    void findName();

    const ClaimFormat &format_;
    const QString diseases_, items_; // the masters of the department at work when it opened
    QMap<QString, QString> files_;
    QList<FiledStatement> statements_;
    Sheet header_, list_;
    StatementSheets statement_;

    MonthChoice *month_;
    CodeCombo *insurer_, *kind_, *careForm_, *drive_;
    CodeCombo *number_ = nullptr; // diskettes have no claim numbers
    QLineEdit *folder_, *name_;
    Pane *listPane_, *headerPane_, *diagnosesPane_;
    SheetView *listView_;
};

class frmAskEdiDisplay_Bun : public frmAskEdiDisplay
{
    Q_OBJECT
public:
    explicit frmAskEdiDisplay_Bun(QWidget *parent = nullptr) : frmAskEdiDisplay(ediFormat(), parent) {}
};
