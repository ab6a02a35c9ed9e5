#pragma once
#include "fee/slip.h"
#include "platform/sheet.h"

// A line of a patient's past. The chart, reception and the claims program list them, newest visit first.
struct PastLine {
    // In this order within a day.
    enum Kind : char { Diagnosis = 'A', Visit = 'B', Picture = 'C', Text = 'D', Order = 'E' };
    Kind kind = Visit;
    QString ymd;  // of a month's diagnoses the month and "99", so that they stand above its visits
    QString code; // of a visit "(department,room)"
    QString name; // of a visit its date with the night or holiday mark, of a picture its caption
    float dose = 0, days = 0;
    QString usage;
    bool notClaimed = false;
    int itemClass = 0;
    QString elsewhere;       // the charts of another department that it is from
    QString path;            // a picture's file
    bool isArchived = false; // the picture is the imaging program's

    Tone tone() const;
    SlipLine slipLine() const;                                 // of a text or an order
    QList<SlipLine> slipElsewhere(const QString &chtNo) const; // of such a visit, all of it. Throws DbError.
};

// What a list of past visits shows, in the order of its menus.
struct PastFilter {
    enum Period { TwoMonths, OneYear, TwoYears, Everything, OneMonth }; // only months with a visit count
    enum Content {
        All,
        Diagnoses,
        Texts,
        Orders,
        DiagnosesAndTexts,
        DiagnosesAndOrders,
        TextsAndOrders,
        Pictures
    };
    int period = TwoMonths;
    int content = All;
    int orders = 0;            // a place in orderKinds()
    int setup = 0;             // whose databases are read; 0: of the department at work
    bool isProtected = false;  // patients see the screen: no protected visits, no hidden orders
    QString month;             // YYYYMM: this one only
    bool withPictures = false; // also among All, where the clinic allows it
    bool withArchives = false; // wherever pictures are listed, the imaging program's too

    static QStringList periods();
    static QStringList contents();
    static QStringList orderKinds();
};

// The visits up to the month of a day. Throws DbError when the list of months can't be read; a month or
// source of pictures that can't be read is left out, and named in `unread`.
QList<PastLine> pastVisits(const QString &chtNo, const QString &ymd, const PastFilter &filter = {},
                           QStringList *unread = nullptr);

// The months with a stored chart up to that of a day, YYYYMM, newest first. Throws DbError.
QStringList visitedMonths(const QString &chtNo, const QString &ymd, int setup = 0);

// The diagnoses of the newest month that has some.
QList<PastLine> latestDiagnoses(const QString &chtNo, const QString &ymd);
