#pragma once
#include <QHash>
#include <QUdpSocket>
#include <functional>

class QHostInfo;

// The one UDP socket of a program: short messages to other computers, without an answer.
class DatagramSocket : public QObject
{
public:
    using Failed = std::function<void(const QString &reason)>;
    using Receiver = std::function<void(const QNetworkDatagram &)>;

    ~DatagramSocket() override;

    // Without an address the port is open on every network of this computer. Throws Failure. A socket that
    // was never bound can still send.
    void bind(const QString &address, quint16 port);

    // Hands over every datagram, also those that have waited since the socket was bound.
    void receive(Receiver receiver);

    // To a name or address, once for each port. Names are looked up without keeping the caller waiting, and
    // what is sent to a host keeps its order. A failure is reported once for the call.
    void send(const QByteArray &data, const QString &host, const QList<quint16> &ports, Failed failed = {});

private:
    struct Letter {
        QByteArray data;
        QList<quint16> ports;
        Failed failed;
    };
    void write(const Letter &letter, const QHostAddress &address);
    void found(const QString &host, const QHostInfo &info);
    void read();

    QUdpSocket socket_;
    QHash<QString, QList<Letter>> lookedUp_; // letters whose host has no address yet
    Receiver receiver_;
};
