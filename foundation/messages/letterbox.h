#pragma once
#include <QStringList>

// Waiting messages by way of the shared folder, for networks that let no datagrams through. Each computer has
// a file there by its own name: the others add a line for each message, and the computer takes them all out.

// False when the box can't be reached; the message is lost.
bool putIntoLetterBox(const QString &computer, const QString &message);
QStringList emptyLetterBox(const QString &computer);
