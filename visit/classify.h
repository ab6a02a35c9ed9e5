#pragma once
#include "visit/visit.h"

// A visit at night or on a holiday costs more. The visit's kind says so, and its head text prints it.
enum class Surcharge { None, Night, Holiday };

// First or return visit, by the days since the last paid one, and its surcharge by the day and the hour at
// which the patient came. Called for a new visit once its insurance class and its diagnoses are known. May
// ask one question. Throws DbError.
void classify(Visit &visit);

// In which a new visit begins: the patient's, or that of the stay in which he is. Throws DbError.
int classAtBeginning(const Visit &visit);

// The class was corrected, in the slip or with the patient. A ward day has no consultation fee, and an
// outpatient's kind is found again, by the time at which the visit list has him. One that was chosen by hand
// stays. Throws DbError.
void changeClass(Visit &visit, int insuranceClass);

// What the panel over the slip's head changes and shows.
void setSurcharge(VisitContent &visit, Surcharge surcharge, const QString &time);
Surcharge surchargeOf(int visitKind);
QString nightTime(const VisitContent &visit); // HH:MM of a visit at night, else now

struct PaidVisit {
    QDate day;
    int medicineDays = 0; // that the visit supplied after its own day
    int insuranceClass = 0;
};
// The patient's newest paid visit before this one, of this and the last year.
PaidVisit lastPaidVisit(const Visit &visit);
