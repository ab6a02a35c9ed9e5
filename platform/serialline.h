#pragma once
#include <QSerialPort>

// A serial port by its number and line settings as the options write them, "9600,E,8,1": speed, parity (N, E
// or O), data bits, stop bits.
class SerialLine : public QSerialPort
{
public:
    void open(int com, const QString &line); // closes it first when it was open; throws Failure

private:
    using QSerialPort::open;
};
