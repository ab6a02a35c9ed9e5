#pragma once
#include "fee/month/errorlog.h"
#include "platform/longrun.h"
#include "visit/saving/save.h"

// Correcting visits for their claims, weeks after the patient has left: nobody is asked for money, nothing is
// printed, and no other workstation hears of it.

// Lets the user enter the admission that a visit lacks. False when she gives up.
using AdmissionEntry = std::function<bool(const Visit &visit)>;

// Of a visit that was opened with VisitPolicy::claims(). It tells what went wrong, not that it worked.
SaveResult saveCorrection(Visit &visit, const AdmissionEntry &enterAdmission,
                          bool rewritesPrescription = false);

// A row of a month's two error logs.
struct LoggedError {
    QString chtNo, ymd, name, text, foundOn;
    bool isRefund = false; // a refund's notice that the visit is to be priced again

    bool namesVisit() const;
};

// What the general review and the refunds have logged for the month of a day, by chart number and day.
// Nothing when neither log exists. One that can't be read is left out, and named in `unread`.
std::optional<QList<LoggedError>> loggedErrors(const Class_Setup &department, const QString &ymd,
                                               QStringList &unread);

// Saves the visits of errors that loggedErrors() gave again, each once, in the department at work. Those that
// aren't saved are named to the run. Throws nothing.
struct Corrected {
    QList<LoggedError> settled; // their visits were saved, or no longer exist
    std::optional<LoggedError> lastSaved = {};
};
Corrected correctVisits(const QList<LoggedError> &errors, const AdmissionEntry &enterAdmission, LongRun &run);

// Takes those that are refund notices out of the log of a day's month. Throws DbError.
void removeRefundNotices(const Class_Setup &department, const QString &ymd,
                         const QList<LoggedError> &settled);
