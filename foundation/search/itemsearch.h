#pragma once
#include <QList>
#include <QString>

// Finds items of the fee and drug master while the user types.
class ItemSearch
{
public:
    struct Item {
        QString code, claimCode, english, korean; // as the newest price revision has them
        int itemClass = 0, priceType = 0;
        bool isOwn = false; // a code of the clinic's own
        int modifier = 0, receiptGroup = 0;
    };
    // All that is given must fit. Letters' case doesn't matter.
    struct Conditions {
        QString code = {}, claimCode = {}; // how they begin
        QString name = {};                 // a part of it
        int itemClass = 0, priceType = 0;  // 0: any
        bool koreanNames = false;          // only those; else either name may fit
        bool ownCodes = false;
        QString english = {};       // a part of that name
        QString claimCodeFrom = {}; // the lowest
        int modifier = 0, receiptGroup = 0;
        int most = 300;
    };
    enum Master { OfTheClinic, Full };

    explicit ItemSearch(Master master = OfTheClinic);     // of the department at work; throws DbError
    QList<Item> find(const Conditions &conditions) const; // the first ones by code

private:
    QList<Item> items_;
};
