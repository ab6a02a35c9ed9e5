#include "foundation/messages/addressbook.h"

#include "foundation/settings.h"
#include "platform/linefile.h"
#include "platform/sharedfiles.h"

static QString file() { return Setup(Setting::MessageFolder) + "\\Ipaddr.dat"; }

void AddressBook::load()
{
    computers.clear();
    if (Setup(Setting::MessageFolder).isEmpty()) return;
    for (const QString &line : readLines(file())) {
        const Computer computer{line.left(5).toInt() != 0, line.mid(25).trimmed(), line.mid(5, 20).trimmed()};
        if (computer.address.isEmpty()) return;
        computers += computer;
    }
}

bool AddressBook::save() const
{
    QStringList lines;
    for (const Computer &computer : computers)
        lines += QString::number(computer.chats).leftJustified(5) +
                 computer.address.leftJustified(20, ' ', true) + computer.name;
    // Where it is missing the share isn't connected, and a new folder would hide behind it.
    return freshLook(Setup(Setting::MessageFolder)).isDir() && writeLines(file(), lines);
}

QString AddressBook::nameOf(const QString &address) const
{
    for (const Computer &computer : computers)
        if (computer.address == address) return computer.name;
    return address;
}
