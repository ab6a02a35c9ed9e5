#pragma once
#include "foundation/department.h"

#include <optional>

// A patient's appointment. He has one a day at most: booking that day again changes it, booking another day
// adds one. What can't be read is a DbError; who writes is asked whether to try again, and hears the outcome.
struct Appointment {
    QString ymd = {}, chtNo = {}, name = {}, residentNumber = {};
    QString time = {}; // HHMMSS, or none
    QString purpose = {};
    Department department = {};
    int room = 0, supportRoom = 0; // places in their lists; 0 is none

    static QStringList purposes(); // the clinic's, after an empty one
    static QStringList supportRooms();
    static QString timeOf(const QString &typed); // of HHMM or HHMMSS; empty when that is no time of day

    static std::optional<Appointment> find(const QString &ymd, const QString &chtNo);
    static std::optional<Appointment> firstAfter(const QString &ymd, const QString &chtNo);
    // By day and time, of those with this one's department and rooms whose purpose contains this one's.
    QList<Appointment> alike(const QString &from, const QString &to) const;

    enum Places { AsGiven, AsStored }; // department and rooms of one that is booked already
    bool book(Places places = AsGiven) const;
    bool cancel() const;

private:
    bool mayReplace() const;
};
