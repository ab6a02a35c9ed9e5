#pragma once
#include <QSerialPort>

// A serial port by its number and line settings as the options write them, "9600,E,8,1": speed, parity (N, E,
// O, M or S), data bits, stop bits (1, 1.5 or 2). Settings that the port can't have are refused.
class SerialLine : public QSerialPort
{
public:
    void open(int com, const QString &line); // closes it first when it was open; throws Failure

private:
    using QSerialPort::open;
};
