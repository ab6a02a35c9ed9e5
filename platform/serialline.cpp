#include "platform/serialline.h"

#include "platform/failure.h"
#include "platform/workstation.h"

static QString deviceOf(int com)
{
    const QString name = QString("COM%1").arg(com);
    if (const QString device = Workstation::value("Serial", name); !device.isEmpty()) return device;
#ifdef Q_OS_WIN
    return name;
#else
    return QString("/dev/ttyS%1").arg(com - 1);
#endif
}

void SerialLine::open(int com, const QString &line)
{
    close();
    setPortName(deviceOf(com));

    const QStringList parts = line.split(',');
    const QString parity = parts.value(1);
    setBaudRate(parts.value(0).toInt());
    setParity(parity == "E" ? EvenParity : parity == "O" ? OddParity : NoParity);
    setDataBits(DataBits(parts.value(2).toInt()));
    setStopBits(parts.value(3) == "2" ? TwoStop : OneStop);
    if (!open(ReadWrite)) throw Failure(QString("COM%1: %2").arg(com).arg(errorString()));
}
