#pragma once
#include "platform/sheet.h"

#include <QDate>
#include <QMap>

// A patient's priced visits of a month, as calendars mark them.
struct VisitDay {
    Fill fill = Fill::None; // by insurance class
    bool framed = false;    // a flat co-payment
    QString mark;           // 초 for a first visit, with "/" when it is protected
    QString tip;            // the insurance class
};
QMap<QDate, VisitDay> visitDays(const QString &chtNo, const QDate &month);
