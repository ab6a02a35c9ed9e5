#pragma once
#include "platform/printing/printout.h"

class Class_Person;
struct Appointment;

// What this desk prints on a clinic card beside the patient's name: three lines of its own, or one and the
// next appointment.
struct CardLayout {
    bool withAppointment = false;
    QStringList memo{"", "", ""};
    QString notice; // above the appointment

    static CardLayout load();
    bool save() const;
    QString imprint(const QString &name, const Appointment &appointment) const; // as the device takes it
};

// The card for the ordinary printer, with the chart number as a bar code. A Failure when it has none.
Printout paperCard(const Class_Person &patient);
