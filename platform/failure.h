#pragma once
#include <QString>
#include <stdexcept>

// Something that the program needs did not work: a database, a printer, a file. Thrown where it happens and
// caught once an operation, where the user is told its text.
class Failure : public std::runtime_error
{
public:
    explicit Failure(const QString &text) : std::runtime_error(text.toStdString()), text(text) {}
    QString text;
};
