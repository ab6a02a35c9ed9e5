#pragma once
#include "foundation/messages/addressbook.h"
#include "foundation/messages/ledboard.h"
#include "foundation/messages/waitmessage.h"
#include "platform/devices/datagrams.h"

// A running program on the clinic's network, from its start to its end: it tells the others about patients
// and hears from them, carries the chat, and calls patients in the waiting room. Options choose the ways (483
// to 485 and 496 for messages, 261 to 266 and 313 to 319 for calls), so the settings must be loaded before
// it.
class Station : public QObject
{
    Q_OBJECT
public:
    // A program's number on the network is also its port. Two of the boards inside the programs sign on by
    // numbers of their own. The claims program has no port: it sends, and hears nothing.
    enum Program { Claims = 0, Chart = 1, Reception = 2, Radiology = 5, Physiotherapy = 7 };

    explicit Station(Program program); // a port that can't be opened was told
    ~Station() override;
    static Station &current();

    QString address() const { return address_; }
    AddressBook addressBook;

    // From now on every message and chat line is delivered, also what came in since the program started.
    void receive(std::function<void(const WaitPayMessage &)> apply);
    // To all programs of the clinic, this one included. A computer that can't be reached misses it.
    virtual void send(const WaitPayMessage &message);
    // Tells the relay host, where there is one, that a program or board starts or stops.
    virtual void notify(Program program, bool start);

    void chat(const QString &text);

    // A call on the displays of CallDisplay "1" (the kinds are 2 and 0 for a patient called in, 1 and the
    // exam kind for one registered, 0 and 0 for a visit closed) or "2".
    virtual void SndCall(int kind1, int kind2, const QString &ymd, const QString &tme, const QString &chtNo,
                         const QString &name);
    virtual void BoardComputer_Send(const QString &chtNo, const QString &name, const QString &dept,
                                    const QString &room, const QString &examKind, const QString &ymd,
                                    const QString &tme);
    // The LED board; who is next, joined by ",".
    virtual void BoardMessage(const QString &name, const QString &next = {});
    virtual void SpeakName(const QString &name);

signals:
    void heard(const WaitPayMessage &message); // after the main window, for a window that follows too
    void chatted(const QString &from, const QString &text);

private:
    void read(const QNetworkDatagram &datagram);
    void apply(WaitPayMessage message);
    void emptyOwnBox();

    const Program program_;
    QString address_;
    DatagramSocket socket_;
    LedBoard ledBoard_;
    QTimer nextLook_; // into the letter box
    std::function<void(const WaitPayMessage &)> apply_;
};
