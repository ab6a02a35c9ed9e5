#include "foundation/messages/ledboard.h"

#include "foundation/telling.h"
#include "platform/bytetext.h"
#include "platform/failure.h"
#include "platform/prompts.h"

static const int settling = 100, reading = 10'000;

static LedFrame frame(const char *command, const QString &data = {}, int pause = settling)
{
    return {'\x02' + toKorean(command + data) + '\x03', pause};
}

// The name stands out from the words after it: an attribute for each byte of the text.
static QString attributes(const QString &name, int rest)
{
    return QString(ByteLen(name), '3') + QString(rest, '2');
}

QList<LedFrame> ledCall(const QString &name, const QString &next)
{
    QList<LedFrame> frames = {
        frame("MSGM"),
        frame("REST"),
        frame("BELL"),
        frame("SATR", attributes(name, 13)),
        frame("LEFT", name + "님 들어오세요", reading),
    };
    if (!next.isEmpty())
        frames += {
            frame("REST"),
            frame("BELL"),
            frame("SATR", attributes(next, 17)),
            frame("LEFT", next + "님 대기하세요", reading),
        };
    return frames << frame("ROMP");
}

LedBoard::LedBoard()
{
    pause_.setSingleShot(true);
    pause_.setTimerType(Qt::PreciseTimer);
    connect(&pause_, &QTimer::timeout, this, &LedBoard::sendNext);
}

void LedBoard::show(int com, const QList<LedFrame> &frames)
{
    pause_.stop();
    frames_ = frames;
    telling([&] {
        line_.open(com, "9600,E,8,1");
        sendNext();
    });
}

void LedBoard::sendNext()
{
    if (frames_.isEmpty()) return line_.close();
    const LedFrame next = frames_.takeFirst();
    line_.write(next.bytes);
    line_.flush();
    if (line_.error() == QSerialPort::NoError) return pause_.start(next.pause);

    const QString reason = line_.errorString();
    line_.close();
    tell(reason, {}, Sign::Warning);
}
