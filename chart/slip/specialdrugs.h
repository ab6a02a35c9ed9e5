#pragma once
#include <QList>
#include <QMap>
#include <QString>

// An item that the clinic keeps an eye on (its unit is "chk"), and what a patient's claims hold of it in a
// month.
struct SpecialDrug {
    struct Day {
        double dose = 0, days = 0; // sums over the day's lines
        QString usage = {};        // of the last one
        QString text() const;      // "Dos( 3) Day( 6) - 31200"
    };
    QString code, name;
    QMap<int, Day> days = {}; // by the day of the month
    double total = 0;         // dose times days, line by line

    static QList<SpecialDrug> ofMonth(const QString &chtNo,
                                      const QString &ymd); // all of them; throws DbError
};
