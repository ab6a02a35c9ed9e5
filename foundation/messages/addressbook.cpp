#include "foundation/messages/addressbook.h"

#include "foundation/settings.h"
#include "platform/linefile.h"
#include "platform/prompts.h"
#include "platform/sharedfiles.h"

static QString file() { return Setup(Setting::MessageFolder) + "\\Ipaddr.dat"; }

static QList<Computer> readFile()
{
    QList<Computer> computers;
    if (Setup(Setting::MessageFolder).isEmpty()) return computers;
    for (const QString &line : readLines(file())) {
        const Computer computer{line.left(5).toInt() != 0, line.mid(25).trimmed(), line.mid(5, 20).trimmed()};
        if (computer.address.isEmpty()) break;
        computers += computer;
    }
    return computers;
}

void AddressBook::load() { computers = read_ = readFile(); }

static Computer lineOf(const QList<Computer> &computers, const QString &address)
{
    for (const Computer &computer : computers)
        if (computer.address == address) return computer;
    return {};
}

static QList<Computer> merged(const QList<Computer> &own, const QList<Computer> &read,
                              const QList<Computer> &stored)
{
    QList<Computer> lines;
    for (const Computer &mine : own) {
        const Computer was = lineOf(read, mine.address), now = lineOf(stored, mine.address);
        const bool bothChanged = mine != was && now != was && now != mine && !now.address.isEmpty();
        const bool isTheirs = bothChanged
                                  ? !ask(QString("그 사이에 다른 컴퓨터에서 고쳤습니다.\n\n%1 '%2' → '%3'\n\n"
                                                 "이렇게 바꿀까요?")
                                             .arg(mine.address, now.name, mine.name),
                                         "주소설정")
                                  : mine == was;
        if (const Computer &line = isTheirs ? now : mine; !line.address.isEmpty()) lines += line;
    }
    for (const Computer &now : stored)
        if (lineOf(read, now.address) != now && lineOf(own, now.address).address.isEmpty()) lines += now;
    return lines;
}

bool AddressBook::save()
{
    // Where it is missing the share isn't connected, and a new folder would hide behind it.
    if (!freshLook(Setup(Setting::MessageFolder)).isDir()) return false;
    const QList<Computer> stored = readFile();
    computers = merged(computers, read_, stored.isEmpty() ? read_ : stored);
    QStringList lines;
    for (const Computer &computer : std::as_const(computers))
        lines += QString::number(computer.chats).leftJustified(5) +
                 computer.address.leftJustified(20, ' ', true) + computer.name;
    if (!writeLines(file(), lines)) return false;
    read_ = computers;
    return true;
}

QString AddressBook::nameOf(const QString &address) const
{
    for (const Computer &computer : computers)
        if (computer.address == address) return computer.name;
    return address;
}
