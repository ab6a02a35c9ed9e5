#include "platform/devices/datagrams.h"

#include "platform/failure.h"

#include <QHostInfo>
#include <QNetworkDatagram>

DatagramSocket::~DatagramSocket()
{
    // A program says goodbye in its last moment, and that letter must still leave.
    for (const QString &host : lookedUp_.keys()) found(host, QHostInfo::fromName(host));
}

void DatagramSocket::bind(const QString &address, quint16 port)
{
    const QHostAddress own = address.isEmpty() ? QHostAddress(QHostAddress::AnyIPv4) : QHostAddress(address);
    if (!socket_.bind(own, port, QUdpSocket::DontShareAddress)) throw Failure(socket_.errorString());
}

void DatagramSocket::receive(Receiver receiver)
{
    receiver_ = std::move(receiver);
    connect(&socket_, &QUdpSocket::readyRead, this, &DatagramSocket::read, Qt::UniqueConnection);
    read();
}

void DatagramSocket::read()
{
    while (socket_.state() == QUdpSocket::BoundState && socket_.hasPendingDatagrams())
        receiver_(socket_.receiveDatagram());
}

void DatagramSocket::send(const QByteArray &data, const QString &host, const QList<quint16> &ports,
                          Failed failed)
{
    const Letter letter{data, ports, std::move(failed)};
    if (const QHostAddress address(host); !address.isNull()) return write(letter, address);

    QList<Letter> &letters = lookedUp_[host];
    letters += letter;
    if (letters.size() == 1)
        QHostInfo::lookupHost(host, this, [this, host](const QHostInfo &info) { found(host, info); });
}

void DatagramSocket::found(const QString &host, const QHostInfo &info)
{
    QHostAddress address;
    for (const QHostAddress &one : info.addresses())
        if (address.isNull() && one.protocol() == QUdpSocket::IPv4Protocol) address = one;

    for (const Letter &letter : lookedUp_.take(host)) {
        if (!address.isNull())
            write(letter, address);
        else if (letter.failed)
            letter.failed(info.errorString());
    }
}

void DatagramSocket::write(const Letter &letter, const QHostAddress &address)
{
    bool sent = true;
    for (const quint16 port : letter.ports)
        sent = socket_.writeDatagram(letter.data, address, port) == letter.data.size() && sent;
    if (!sent && letter.failed) letter.failed(socket_.errorString());
}
