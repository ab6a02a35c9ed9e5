#pragma once
#include "platform/failure.h"

#include <QImage>
#include <functional>

// What the scanner could not do, with its own number and words.
class ScanError : public Failure
{
public:
    ScanError(int number, const QString &text) : Failure(text), number(number) {}
    int number;
};

// A page from the first scanner, with that scanner's own defaults. While it works, goOn is called many times
// a second with how much of a hundred has come; when it answers false the scan stops, with a null image.
// Where there is no scanner that is a Failure.
QImage scanPage(const std::function<bool(int percent)> &goOn);
