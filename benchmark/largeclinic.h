#pragma once
#include <QDate>
#include <QString>

// The sample clinic after ten years of work, six days a week, and with masters of their real size.
//
// A dozen kinds of visits are typed, saved and issued as the doctor does it. Every other visit is a copy of
// what one of them left in the databases, under its own day and patient: slip, diagnoses, claim, row in the
// visit list, prescription, receipt and the departments' orders.
struct LargeClinic {
    const char *name;
    int patients, visitsADay;

    // Whatever its size, so that the same work on one day or one patient can be compared:
    static inline const QDate today{2026, 3, 16};
    static constexpr int visitsToday = 300;
    static inline const QString regular = "99999";   // came every month, for blood tests and a picture
    static inline const QString inpatient = "99998"; // lay in the ward from `admitted` to `discharged`
    static inline const QDate admitted{2025, 7, 1}, discharged = admitted.addDays(179);

    // Unless it is there already, with the tables and indexes that a new clinic has. Throws Failure.
    void layIn(const QString &folder) const;
};
