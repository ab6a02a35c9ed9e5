#pragma once
#include "programs/datafile.h"

#include <QDate>

// The day that lies so many days of work before or after today.
QDate openingDay(int fromToday);
// "-1/10" is the tenth of last month.
QDate dayOfMonth(const QString &fromThisMonth);

// Gives the clinic that is open a past: the visits of clinic/visits.tsv, oldest first, typed and saved as its
// doctor does it, and paid. Throws a Failure with the line, also for what the slip doesn't understand.
void playVisits(const QList<DataLine> &lines);
