#pragma once
#include "foundation/search/patientsearch.h"
#include "look/workdialog.h"
#include "platform/sheet.h"
#include "reception/registration/appointments.h"

#include <QDate>
#include <array>

class CodeCombo;
class DateField;
class Form;
class MaskField;
class QCheckBox;
class QComboBox;
class QLineEdit;
class SheetView;

// What an appointment is for: one of the clinic's names, or any text.
QComboBox *newPurposeField();

// Books, changes and deletes appointments, and lists those of some days.
class frmReserve : public WorkDialog
{
    Q_OBJECT
public:
    struct Chosen {
        QString chtNo;
        QDate day;
        Department department; // none: none in particular
    };
    // Opens with this patient, if any. Answers the appointment whose patient the user wants on his screen.
    static std::optional<Chosen> open(QWidget *parent, const QString &chtNo);
    explicit frmReserve(const QString &chtNo, QWidget *parent = nullptr);
    ~frmReserve() override;

private:
    // Entry and filter have the same four lists.
    struct Kinds {
        Kinds();
        void addTo(Form *form) const;
        void show(const Appointment &appointment) const;
        Appointment chosen() const;
        QComboBox *purpose;
        CodeCombo *department, *room, *supportRoom;
    };
    using Day = std::array<CodeCombo *, 3>;

    void makeButtons();
    Form *makeEntry();
    Form *makeSearch();
    Form *makeFilter();
    SheetView *makeFound();
    QWidget *makeList();

    void begin(const QString &chtNo);
    void clearEntry();
    void load();
    void takePatient();
    Appointment entered();
    void save();
    void remove();
    void list();
    void search(PatientSearch::By by, const QString &text);

    QLineEdit *chtNo_, *name_;
    DateField *day_;
    MaskField *time_;
    Kinds kinds_, filter_;
    Day from_, to_;
    QCheckBox *similar_;
    Form *entry_ = nullptr;
    QPushButton *save_ = nullptr;
    SheetView *foundView_ = nullptr;

    QString patient_, residentNumber_; // whose name stands in the entry
    Sheet listSheet_, foundSheet_;
    QList<Appointment> listed_;
    QList<PatientSearch::Patient> found_;
    std::optional<Chosen> chosen_;
};
