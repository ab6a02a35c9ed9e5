#pragma once
#include <QList>
#include <QString>
#include <array>
#include <optional>

// What the picker of an order's usage column writes and edits. A drug's usage is five keys of the clinic's
// usage lists (foundation/records/usage.h); any other order has a special code.

// The circumstances of a procedure, an X-ray or an operation that change its price: "0" or a surcharge,
// then two pairs of characters. Only two of the marks fit. Without any it may hold the letters of a
// flat-rate operation.
struct SpecialCode {
    int surcharge = 0; // 1 night, 2 holiday
    bool secondSurgery = false, repeatedSurgery = false;
    QList<int> marks;                                                    // numbers of choices()
    int area = 0;                                                        // treated, in percent
    bool bothSides = false, smallIncision = false, laparoscopic = false; // of a flat-rate operation

    QString text() const; // at most 5 characters; reading it gives the same back
    static SpecialCode read(const QString &text);
    bool operator==(const SpecialCode &) const = default;

    struct Choice {
        int number;
        QString text;
    };
    static QList<Choice> usages(); // 1 to 17, the clinic's own
    static QList<Choice> xrays();  // 21 to 30, the clinic's own
    static QList<Choice> places(); // 41 to 94: outsourced, side, finger, toe, vertebra
};

// The clinic's own combinations of usage keys, typed as ".3". They are numbered from 1.
struct UsageMemo {
    QString code, text;
};

// The files behind the picker. Whoever edits them saves what was loaded: a list that couldn't be read is
// never written back empty.
class UsageFiles
{
public:
    static constexpr int keys = 36; // 0 to 9 and A to Z
    enum List { TimesPerDay, Usage, Meals, Times };

    // False when one couldn't be read.
    bool load();
    // Replaces each edited file as a whole. False when nothing was loaded or a file couldn't be written.
    bool save() const;
    static QChar key(int row);        // from 0
    std::array<QStringList, 4> texts; // by List, one for each key

private:
    std::optional<std::array<QStringList, 4>> stored_;
};

class UsageMemos
{
public:
    bool load(); // a clinic without any is no failure
    bool save() const;
    QList<UsageMemo> memos;

private:
    bool loaded_ = false;
};

// The usage of a combination's number, empty when there is none.
QString ownUsage(int number);
