#pragma once
#include <QColor>
#include <QMap>

// Colours by which this workstation's waiting list shows how old a patient is. Each holds up to an age in
// months; who is older than all of them has none.
class AgeColours
{
public:
    QMap<int, QColor> upTo;

    static AgeColours load();
    bool save() const;
    QColor of(const QString &residentNumber) const; // no colour: invalid
};

// A colour as the option files hold it: one number, red in its lowest byte.
QString colourNumber(const QColor &colour);
QColor colourOfNumber(const QString &number);
