#pragma once
#include <QStringList>

// A department is stored as its code or as its place in the lists: the same number but for dentistry, which
// is code 55 at place 26. Either makes it, and whoever stores, sends or shows one names the number that is
// wanted. In a filter none stands for all.
//
//     patient.Rec_Gb(Class_Person::Dept) = department.place();
class Department
{
public:
    enum { Dentistry = 55, DentistryPlace = 26 };

    Department() = default; // none
    explicit Department(int stored) : code_(stored == DentistryPlace ? int(Dentistry) : stored) {}

    int code() const { return code_; }
    int place() const { return code_ == Dentistry ? int(DentistryPlace) : code_; }
    int setup() const;       // index of the settings that serve it; of the first when none do
    QString numbers() const; // "55, 26", for a query: tables have both

    explicit operator bool() const { return code_ != 0; }
    auto operator<=>(const Department &) const = default;

    static QStringList texts(); // by place: "00.모든과." to "55.치  과"
    // The same after a first entry of its own, without the blanks inside the names.
    static QStringList texts(const QString &first);

private:
    int code_ = 0;
};
