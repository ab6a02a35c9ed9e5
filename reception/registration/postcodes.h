#pragma once
#include "foundation/record.h"

// A postcode with its address, or a short code of the clinic's own that names a whole address: a street's
// name and house, and the postcode it belongs to.
class Class_Post : public Record
{
public:
    Class_Post();
    Text Rec_Code{this, "Code", 15};
    Text Rec_Name{this, "Nm", 30};
    enum Tn { OwnCode = 1 };  // 9 for one
    enum Tt { Postcode = 2 }; // of an own code
    Family<Number, 2, Tn> Rec_Tn{this, "tn"};
    Family<Text, 2, Tt> Rec_Tt{this, "tt", 10};

protected:
    Values writeKey() const override { return {Rec_Code.text()}; }
};

namespace Postcodes
{
// What stands for one address. Without an own code only the postcode and its part of the address.
struct Address {
    QString ownCode, postcode;
    QString line1, line2;
};

enum By { OwnCode, Postcode, Words }; // codes from the typed one on; addresses that contain the words
inline constexpr int most = 500;
QList<Address> search(By by, const QString &text); // throws DbError

// The address that a postcode of 6 digits or an own code stands for; empty lines when it is unknown.
std::optional<Address> resolve(const QString &code); // nothing when the table can't be read

// An empty first line leaves the postcode's address as it is.
bool save(const Address &address);
bool remove(const QString &code);
} // namespace Postcodes
