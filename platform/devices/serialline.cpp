#include "platform/devices/serialline.h"

#include "platform/devices/workstation.h"
#include "platform/failure.h"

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

// A serial chip sends one and a half stop bits only after five data bits, where POSIX asks for them as two.
static std::optional<QSerialPort::StopBits> stopBitsOf(const QString &text, int dataBits)
{
    if (text == "1") return QSerialPort::OneStop;
    if (text == "2") return QSerialPort::TwoStop;
    if (text != "1.5" || dataBits != QSerialPort::Data5) return {};
#ifdef Q_OS_WIN
    return QSerialPort::OneAndHalfStop;
#else
    return QSerialPort::TwoStop;
#endif
}

void SerialLine::open(int com, const QString &line)
{
    close();
    setPortName(deviceOf(com));

    static const QMap<QString, Parity> parities{
        {"N", NoParity}, {"E", EvenParity}, {"O", OddParity}, {"M", MarkParity}, {"S", SpaceParity}};
    const QStringList parts = line.split(',');
    const int speed = parts.value(0).toInt(), dataBits = parts.value(2).toInt();
    const std::optional<StopBits> stopBits = stopBitsOf(parts.value(3), dataBits);
    // Qt would take others in their place without a word.
    if (speed <= 0 || !parities.contains(parts.value(1)) || dataBits < Data5 || dataBits > Data8 || !stopBits)
        throw Failure(QString("COM%1: 쓸 수 없는 통신 설정입니다. (%2)").arg(com).arg(line));
    setBaudRate(speed);
    setParity(parities[parts[1]]);
    setDataBits(DataBits(dataBits));
    setStopBits(*stopBits);
    if (!open(ReadWrite)) throw Failure(QString("COM%1: %2").arg(com).arg(errorString()));
}
