#pragma once
#include <QString>
#include <optional>

// What a workstation tells the others about a patient: registered, sent to an examination, finished, paid. It
// is sent after the visit was written, for their lists read his line again (waiting/daylist.h). It travels as
// one text of 149 characters, twelve fields of fixed width.
struct WaitPayMessage {
    int Dept = 0;
    int Room = 0;
    int Kind = 0; // exam kind (gb4) of a registered patient; paid tick (sw2) in states 03, 05, 21 and 23
    QString Tme = {};
    QString Id = {}; // the resident number; in states 03, 21 and 23 the amount
    QString ChtNo = {};
    QString Ymd = {}; // YYYYMMDD
    int Tn5 = 0;
    QString ListDbPath = {}; // the visit list that has the row; received, always one of our own settings
    int State = 0;           // WaitState
    QString Name = {};

    QString text() const;
    // Nothing when the text is no such message. A short text has empty last fields.
    static std::optional<WaitPayMessage> parse(const QString &text);
};

// The path of a received message leads to a database that will be written, so it counts only when it is one
// of our settings' own; otherwise the visit list of the message's date and department takes its place.
QString knownListPath(const WaitPayMessage &message);
