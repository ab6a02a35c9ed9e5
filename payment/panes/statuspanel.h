#pragma once
#include "payment/statuslist.h"

#include <QWidget>

class CodeCombo;
class DateField;
class Form;
class QCheckBox;
class QLineEdit;
class SheetView;

// The takings of a period, and the filters by which the whole payment window works.
class StatusPanel : public QWidget
{
    Q_OBJECT
public:
    StatusPanel();

    void setPatient(const QString &chtNo); // with his year so far
    void typeNumber(const QString &first); // of another one
    std::optional<ListingFilter> filter(); // nothing while a date is wrong, which is then marked
    bool needsDepartment() const;          // there are several, and none is chosen
    void focusDepartment();

    void list(bool full = false);
    const Listing &listing() const { return list_.listing(); }

signals:
    void listed();
    void picked(const PaymentRow &row);

private:
    void makeFilters();
    bool eventFilter(QObject *combo, QEvent *event) override;
    void printList();

    StatusList list_;
    Form *form_;
    CodeCombo *department_, *room_, *insurance_, *examKind_;
    QLineEdit *chtNo_, *name_;
    DateField *from_, *to_;
    QCheckBox *outpatientsOnly_, *shortPrint_;
    SheetView *view_;
};

Listing readListing(const ListingFilter &filter); // and tells what is missing from it
