#pragma once
#include <QList>
#include <QString>

// The clinic's computers: one file in the shared folder, so that every workstation has the same list. It ends
// at the first computer without an address.
struct Computer {
    bool chats = false; // chat messages go there
    QString name;       // also the name of its letter box, see letterbox.h
    QString address;
    bool operator==(const Computer &) const = default;
};

class AddressBook
{
public:
    void load(); // empty when there is no file
    bool save(); // the lines that were changed here; what other workstations changed meanwhile stays

    QList<Computer> computers;
    QString nameOf(const QString &address) const; // the address itself when it is in no line

private:
    QList<Computer> read_; // as the file had them
};
