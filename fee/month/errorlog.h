#pragma once
#include "foundation/record.h"
#include "foundation/settings.h"

// Something about a visit that must be looked at before its month is claimed: one row for each visit and
// text. What a review finds and what refunds leave to be priced again stand in two files of the month.
class ReviewErrorRecord : public TableRow
{
public:
    ReviewErrorRecord();
    // Found now. Stored a second time, it renews the row of the first.
    ReviewErrorRecord(const QString &ymd, const QString &chtNo, const QString &name, const QString &text);

    Text Rec_Key{this, "Key", 90}; // date, chart number, "^" and the text
    Text Rec_Code{this, "Code", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Text Rec_Nm{this, "Nm", 10};
    Text Rec_ErrT{this, "ErrT", 60};
    Number Rec_Erri{this, "Erri"};
    Text Rec_Tme{this, "Tme", 10};
    enum Tt { FoundOn = 1 }; // YYYYMMDD
    Family<Number, 2> Rec_Tn{this, "tn"};
    Family<Text, 2, Tt> Rec_Tt{this, "tt", 10};
};

QString reviewLogPath(const Class_Setup &department, const QString &ymd);
QString refundLogPath(const Class_Setup &department, const QString &ymd);

// What a review found takes the place of all that was logged for its days, in one step: whoever reads the
// log meanwhile sees the old errors or the new ones. Throws DbError.
void replaceReviewErrors(const Class_Setup &department, const QString &fromYmd, const QString &toYmd,
                         const std::vector<ReviewErrorRecord> &errors);
