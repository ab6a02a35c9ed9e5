#pragma once
#include <QDateTime>

// The clinic's time. Everything that asks for the date or the hour asks here, so that a test or a
// demonstration can live on a day of its own.
class Clock
{
public:
    static QDateTime now();
    static QDate today() { return now().date(); }
    static QString ymd() { return today().toString("yyyyMMdd"); }
    static QString time() { return now().toString("HH:mm:ss"); }

    // Stands still at this time until called with an invalid one.
    static void setNow(const QDateTime &fixed);
};
