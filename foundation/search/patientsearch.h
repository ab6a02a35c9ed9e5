#pragma once
#include "platform/database.h"

// Finds patients while the user types. Keeps the database open, so it lives as long as one search dialog.
class PatientSearch
{
public:
    struct Patient {
        QString chtNo, name, residentNumber, insuredName, insuredNumber, telephone;
    };
    enum By { Name, ChartNumber, ResidentNumber, InsuredName, InsuredNumber };
    static constexpr int most = 100;

    PatientSearch(); // of the department at work

    // Names are whole ones unless similar ones will do too, which begin alike. Numbers need only begin alike;
    // but a single digit is a whole chart number or none.
    QList<Patient> find(By by, const QString &text, bool similarNames) const;
    QList<Patient> fromResidentNumber(const QString &first) const; // this one and those that follow

private:
    QList<Patient> between(const char *column, const QString &first, const QString &last,
                           const QString &order) const;

    Database persons_;
};
