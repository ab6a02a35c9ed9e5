#pragma once
#include "look/pane.h"
#include "reception/registration/familytree.h"

class SheetView;

// The family of the patient on the form, with the commands of its menu.
class frmPersonFamily : public Pane
{
    Q_OBJECT
public:
    explicit frmPersonFamily(std::function<Registration()> onForm);

    void search(); // when another patient is on the form
    qint64 owedBy(const QString &chtNo) const { return tree_.owedBy(chtNo); }
    void setInput(bool on); // otherwise a row opens its patient
    bool mayLeave();        // false when the user goes back to a relative who isn't stored

signals:
    void patientWanted(const QString &chtNo);
    void received(const QString &chtNo); // a relative is on the waiting list

protected:
    void showEvent(QShowEvent *event) override;

private:
    void showMenu(int row, const QPoint &at);
    void follow(int row, const Registration::Result &result);
    void open(int row);

    bool isInput_ = true;
    FamilyTree tree_;
    SheetView *view_;
};
