#pragma once
#include <QList>
#include <QString>
#include <array>

// A way in which the clinic takes an X-ray of its list (PA, lateral ...), with the films that it needs.
struct XrayMethod {
    struct Films {
        QString exposures, film, name, count;
    };
    enum Side { NoSide, Left, Right, BothSides };

    QString group, no, fee; // the item of the X-ray list, and its code in the fee and drug master
    QString code, name;

    // Children below 8 have films of their own. Both sides are taken as an X-ray without a side is, twice.
    Films films(int side, float age) const; // age -1: unknown
    Films secondFilms(int side, float age) const;

    std::array<std::array<Films, 2>, 4> table; // no side, left, right, the second film; adults, children
};

// Of the department at work, by group, number and code. Throws DbError.
QList<XrayMethod> xrayMethods();

// An X-ray order, and how it is taken.
struct XrayOrder {
    QString group = {}, no = {}, fee = {}; // the item by group and number, by its fee code, or by all three
    float age = -1;
    QString method = {}, name = {}; // of the method
    int side = XrayMethod::NoSide;
    bool retake = false;
    XrayMethod::Films films = {};

    bool takes(const XrayMethod &method) const; // whether it is one for this item
    QString usage() const;                      // "3A1": side, 4 more for a retake, and method
};
