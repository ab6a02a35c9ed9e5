#pragma once
#include "payment/receipts/patientforms.h"

#include <QWidget>

class CodeCombo;
class DateField;
class Form;
class PaperView;
class QButtonGroup;
class QCheckBox;
class QTabWidget;
class SheetView;

// A patient's four forms as they will be printed, and the receipts that were issued.
class ReceiptPanel : public QWidget
{
    Q_OBJECT
public:
    ReceiptPanel();

    void build(const Listing &full); // empty forms unless it is one patient's, and whole
    void keepOptions() const;

signals:
    void buildWanted();

private:
    enum IssuedColumn { Number = 1, ChartNo, Name, Place };

    QLayout *makeChoices();
    QWidget *makeCertificates();
    QWidget *makePayments();
    QWidget *makeReceipt();
    QLayout *makeIssued();
    QList<std::pair<const char *, QCheckBox *>> keptTicks() const;
    void takeOptions();

    void printForm(PatientForms::Form form);
    void ListIssuedReceipts();
    std::optional<ReceiptNumber> issuedAt(int row) const;
    void OpenOutpatientReceipt(int row);
    void save();
    void DeleteOutpatientReceipt();

    Listing listing_;
    PatientForms forms_;
    Sheet payments_, issued_;
    QList<ReceiptNumber> issuedNumbers_;

    QButtonGroup *form_;
    CodeCombo *span_, *route_;
    QCheckBox *withoutGeneral_, *supplierCopy_, *byHand_, *personal_;
    QTabWidget *tabs_;
    PaperView *certificate_, *simple_, *receipt_;
    Form *issuedForm_;
    DateField *from_, *to_;
    SheetView *issuedView_;
};
