#pragma once
#include "foundation/record.h"

#include <optional>

// A patient's height and weight on one day; 0 is not measured. Everything here throws DbError.
class Measurement : public TableRow
{
public:
    Measurement();

    Text Rec_Key{this, "Key", 30}; // date and chart number
    Text Rec_Code{this, "Code", 15};
    Text Rec_Ymd{this, "Ymd", 8};
    Single Rec_Height{this, "Ht"}; // cm
    Single Rec_Weight{this, "Wt"}; // kg
    using What = Single Measurement::*;

    static QList<Measurement> all(const QString &chtNo); // the newest first
    // The day's other value stays, whoever wrote it. A day without any loses its row.
    static void set(const QString &chtNo, const QString &ymd, What what, float value);
    static std::optional<float>
    parse(const QString &typed); // 0 for an empty text; nothing when it is no measure
};
