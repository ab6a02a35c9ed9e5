#include "reception/devices/serialpeer.h"

#include <numeric>

char SerialPeer::lrcOf(const QByteArray &bytes)
{
    return std::accumulate(bytes.begin(), bytes.end(), '\0', std::bit_xor<char>());
}

SerialPeer::SerialPeer()
{
    timer_.setSingleShot(true);
    connect(&timer_, &QTimer::timeout, this, [this] { pass(left_); });
    connect(&line_, &SerialLine::readyRead, this, [this] {
        const int longest = 4096; // no frame comes near it, but noise has no end
        buffer_ = (buffer_ + line_.readAll()).right(longest);
        received();
    });
    connect(&line_, &SerialLine::errorOccurred, this, [this](QSerialPort::SerialPortError error) {
        const bool isGone = error == QSerialPort::ResourceError || error == QSerialPort::ReadError ||
                            error == QSerialPort::WriteError;
        if (!isGone || !isOpen()) return;
        close();
        emit failed("통신 포트의 연결이 끊어졌습니다.");
    });
}

SerialPeer::~SerialPeer() { line_.disconnect(this); }

void SerialPeer::openLine(int com, const QString &settings)
{
    close();
    line_.open(com, settings);
    emit changed();
}

void SerialPeer::close()
{
    if (isOpen()) line_.close();
    buffer_.clear();
    stopWaiting();
    closed();
    emit changed();
}

void SerialPeer::send(const QByteArray &bytes)
{
    if (isOpen()) line_.write(bytes);
}

void SerialPeer::discard()
{
    if (isOpen()) line_.clear(QSerialPort::Input);
    buffer_.clear();
}

void SerialPeer::after(int milliseconds, std::function<void()> next)
{
    next_ = std::move(next);
    timer_.start(left_ = milliseconds);
}

void SerialPeer::stopWaiting()
{
    timer_.stop();
    next_ = {};
}

void SerialPeer::pass(int milliseconds)
{
    while (next_ && milliseconds >= left_) {
        milliseconds -= left_;
        std::exchange(next_, {})();
    }
    if (next_) timer_.start(left_ -= milliseconds);
}
