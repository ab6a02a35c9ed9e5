#pragma once
#include "look/pane.h"
#include "reception/devices/carddevice.h"
#include "reception/devices/cliniccard.h"
#include "reception/registration/appointments.h"
#include "reception/registration/registration.h"

class DateField;
class Form;
class MaskField;
class QComboBox;
class QLineEdit;

// Reads and writes the clinic card of the patient on the form. The device is open while the pane is shown.
class FrmCardReader : public Pane
{
    Q_OBJECT
public:
    explicit FrmCardReader(std::function<Registration()> onForm);

    void showPatient(); // with his next appointment
    void chooseLayout(bool withAppointment);

signals:
    void patientWanted(const QString &chtNo);
    void booked(const QString &chtNo);

protected:
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    QLineEdit *keptLine(QString &text, int length);
    void keepLayout();
    void showLayout();
    void arm();
    void write();
    std::optional<Appointment> book(const Class_Person &patient);

    const std::function<Registration()> onForm_;
    CardDevice device_;
    CardLayout layout_ = CardLayout::load();
    QString patient_;  // whose name the fields hold
    Appointment read_; // and what they hold of his booking
    Form *memo_, *appointment_;
    QLineEdit *memoName_, *appointmentName_;
    DateField *day_;
    MaskField *time_;
    QComboBox *purpose_;
};
