#pragma once
#include "foundation/record.h"
#include "visit/boards.h"

class Visit;

// One item that a department was to do at one visit, and what it found. Each department has the table in its
// own database, boardPath().
//
//     202603101234^01^03         day and chart number, group, number
//     202603101234^01^01^0A1     an X-ray with its usage; a retake ends in "~"
class LabRecord : public TableRow
{
public:
    LabRecord();

    Text Rec_Key{this, "key", 50};
    Text Rec_ChtNo{this, "chtno", 15};
    Text Rec_Ymd{this, "ymd", 8};
    Text Rec_No{this, "no", 4};
    Text Rec_Fee{this, "code", 8};
    Text Rec_Group{this, "g", 4};
    Number Rec_IsHead{this, "h"};
    Text Rec_Nm{this, "nm", 50};
    Text Rec_Result{this, "kulga", 100};
    // By the departments of these settings: 55. Two may have ordered the same for one day.
    enum Tn { State = 1, Exposures, OrderedBy, LastOrderedBy = 5 };
    enum { Ordered = 1, Withdrawn }; // its State; a withdrawn one stays for its result
    enum Tt {
        XrayUsage = 1,
        Films, // "F1417[1]", of a retake "F1417[1^2]"
        PhysioDose = 2,
        PhysioUsage,
        PhysioTime = 5,
    };
    Family<Number, 5, Tn> Rec_Tn{this, "tn"};
    Family<Text, 5, Tt> Rec_Tt{this, "tt", 20};

    Board board = Board::None; // whose database it is from, or belongs in

    // What an order of ExpandedOrders::boards asks of its department: a group is its items. Throws DbError.
    static QList<LabRecord> askedBy(const OrderLine &order, const Visit &visit);
    // Since the clinic began with this system, the newest day first. Throws DbError.
    static QList<LabRecord> ofPatient(Board board, const QString &chtNo);

    static QList<LabRecord> ofVisit(const Database &database, const QString &chtNo, const QString &ymd);

    QString resultText() const;    // "(취소) fx-" when its order was withdrawn
    QString exposuresText() const; // "2", of a retake "2^2"
};
