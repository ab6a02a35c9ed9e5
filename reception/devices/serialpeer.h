#pragma once
#include "platform/devices/serialline.h"

#include <QTimer>
#include <functional>

// Whatever stands at the other end of a serial line. Nothing here ever waits: bytes that arrive and time that
// passes move a conversation on, and the desk works meanwhile.
class SerialPeer : public QObject
{
    Q_OBJECT
public:
    static constexpr char Stx = 0x02, Etx = 0x03, Eot = 0x04, Ack = 0x06, Nak = 0x15;
    static char lrcOf(const QByteArray &bytes); // the exclusive or of them all

    SerialPeer();
    ~SerialPeer() override;

    bool isOpen() const { return line_.isOpen(); }
    void close();
    void pass(int milliseconds); // its own timer calls this

signals:
    void changed();                   // what it is doing, or whether it is open
    void failed(const QString &text); // for the user; connect it queued, since he may take his time

protected:
    void openLine(int com, const QString &settings); // throws Failure
    void send(const QByteArray &bytes);
    void discard();                                           // all that was received so far
    void after(int milliseconds, std::function<void()> next); // in place of what was awaited
    void stopWaiting();

    virtual void received() = 0; // buffer_ has grown
    virtual void closed() = 0;

    QByteArray buffer_;

private:
    SerialLine line_;
    QTimer timer_{this};
    int left_ = 0;
    std::function<void()> next_;
};
