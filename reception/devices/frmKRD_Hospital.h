#pragma once
#include "look/workdialog.h"
#include "reception/devices/linksetup.h"
#include "reception/devices/pharmacylink.h"

class CodeCombo;
class DateField;
class QCheckBox;
class QLabel;
class QListWidget;
class QTabBar;
class QTabWidget;
class SheetView;
class SpinField;

// A day's prescriptions at the desk: shows them, sends them to the pharmacy and prints them again. The link's
// port is open as long as the window is.
class frmKRD_Hospital : public WorkDialog
{
    Q_OBJECT
public:
    explicit frmKRD_Hospital(QWidget *parent = nullptr);
    void done(int result) override;

private:
    QWidget *makeSendPage();
    QWidget *makeDayLine();
    QWidget *makePharmacyLists();
    void makeButtons(QTabWidget *tabs);

    void openLink();
    void showLink();
    void saveSetup();
    void list();
    bool readChosen();
    void showChosen();
    void send();
    void print();

    LinkSetup setup_ = LinkSetup::load();
    PharmacyLink link_;
    int listSetup_ = 1; // what the list was read from
    QList<PrescriptionHead> heads_;
    std::optional<DeskPrescription> chosen_;

    Sheet listSheet_, lineSheet_;
    SheetView *list_;
    QTabBar *departments_;
    DateField *day_;
    QCheckBox *all_;
    CodeCombo *printer_;
    SpinField *copies_;
    QListWidget *pharmacies_;
    QLabel *portStatus_, *sendStatus_, *pages_;
    QWidgetList restingInSend_;
};
