#pragma once
#include "foundation/records/insurance.h"
#include "look/pane.h"
#include "platform/sheet.h"

class MaskField;
class QLineEdit;
class SheetView;
class VisitOnScreen;

// Whose claim is reviewed: number, name, resident number, telephone and the five insurances, of which the
// clerk may correct all but the number. A visit is saved with what stands here; the patient's own record is
// written only by store().
class PatientPane : public Pane
{
    Q_OBJECT
public:
    explicit PatientPane(VisitOnScreen &screen);

    bool settle(); // gives the visit on screen what stands here. False when the clerk was told why not
    bool store();  // "신상 수정". False when nothing was stored
    void beginNumber(const QString &first);    // the next patient's
    void setChartNumber(const QString &chtNo); // also of somebody without a record
    void toName();

signals:
    void patientWanted(const QString &chtNo);

protected:
    bool eventFilter(QObject *field, QEvent *event) override;

private:
    enum Column { From = 1, InsurerCode, InsurerName, Card, Insured, Relation, Kind };

    QWidget *makeFields();
    void leavePatient();
    void showPatient();
    void showSlots(const InsuranceSlots &insurances);
    void slotEdited(int row, int column);
    QStringList texts() const;
    bool takesOthersDay(int row) const;
    bool hasSoundDates();
    bool isNumberChanged() const;
    bool hasSoundNumber();
    bool isNameMeant(const Class_Person &patient, const Class_Person &before);
    void into(Class_Person &patient) const;

    VisitOnScreen &screen_;
    Class_Person read_; // as he was stored
    QStringList shown_; // the texts of that record
    QLineEdit *chtNo_, *name_, *tel_;
    MaskField *id_;
    Sheet sheet_;
    SheetView *view_;
};
