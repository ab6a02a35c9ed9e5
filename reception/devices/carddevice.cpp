#include "reception/devices/carddevice.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"

static const QByteArray clearCommand("/CL\0/", 5), readCommand("/RD\0/", 5), writeCommand("/WR\0/", 5),
    beepCommand("/BZ1/");
static const QByteArray ack(1, SerialPeer::Ack);
static const int writeWait = 60'000; // for the receptionist to pass the card through
static const int frameWait = 2'000;  // for the rest of a frame, so that two halves never make a number

static QByteArray framed(const QString &text)
{
    const QByteArray checked = toKorean(text) + SerialPeer::Etx;
    return SerialPeer::Stx + checked + SerialPeer::lrcOf(checked);
}

static QByteArray imprinterCommand(const QString &text) { return ack + framed(text) + ack; }

// Empty when the line has garbled it.
static QString chartNumberIn(const QByteArray &bytes)
{
    const bool isText = std::ranges::all_of(bytes, [](char byte) { return byte >= ' ' && byte <= '~'; });
    return isText ? QString::fromLatin1(bytes).trimmed() : QString();
}

CardDevice::Type CardDevice::type()
{
    const int type = Setup(Setting::CardReader).left(1).toInt();
    return type <= Paper ? Type(type) : None;
}

// ---- commands

void CardDevice::open()
{
    const int com = Setup(Setting::CardReaderPort).trimmed().right(1).toInt();
    if (type() == Writer) {
        openLine(com, "9600,E,7,2");
        say("대기중 입니다.");
        run({{clearCommand}, {beepCommand}, {readCommand, 0}});
    } else if (type() == Imprinter) {
        openLine(com, "9600,N,8,1");
        run({{framed("L") + ack, 2000}}, [this] { arm(); });
    }
}

void CardDevice::arm()
{
    isWriting_ = false;
    if (type() == Writer) {
        say("대기중 입니다.");
        run({{clearCommand}, {readCommand}});
    } else {
        say("대기 중 입니다.");
        run({{imprinterCommand("0")}});
    }
}

void CardDevice::write(const QString &chtNo, const QString &imprint)
{
    isWriting_ = true;
    if (type() == Writer) {
        say("카드를 읽어 주세요...");
        run({{clearCommand, 500}, {writeCommand, 500}, {framed(chtNo)}}, [this] {
            phase_ = AwaitingWrite;
            after(writeWait, [this] { endWrite("카드 기록기에서 응답이 없습니다."); });
        });
    } else {
        say("카드를 읽어 주세요.");
        run({{framed("L") + ack, 2000}, {imprinterCommand('3' + chtNo)}, {imprinterCommand('6' + imprint)}},
            [this] {
                isWriting_ = false;
                emit changed();
            });
    }
}

void CardDevice::endWrite(const QString &failure)
{
    run({{ack}}, [this] { arm(); });
    if (!failure.isEmpty()) emit failed(failure);
}

void CardDevice::run(QList<Step> steps, const std::function<void()> &then)
{
    discard();
    phase_ = steps.isEmpty() ? Listening : Commanding;
    if (steps.isEmpty()) return then ? then() : void();
    const Step step = steps.takeFirst();
    send(step.bytes);
    after(step.pause, [this, steps, then] { run(steps, then); });
}

void CardDevice::say(const QString &status)
{
    status_ = status;
    emit changed();
}

void CardDevice::closed()
{
    phase_ = Listening;
    isWriting_ = false;
    status_.clear();
}

// ---- answers

void CardDevice::received()
{
    if (phase_ == Listening)
        type() == Writer ? readWriter() : readImprinter();
    else if (phase_ == AwaitingWrite && buffer_.endsWith('\r'))
        endWrite(buffer_.contains("ER") ? "카드를 기록하지 못하였습니다." : "");
}

void CardDevice::readWriter()
{
    const auto askAgain = [this] {
        say("다시 읽어 주세요.");
        run({{clearCommand, 1000}, {readCommand}});
    };
    if (buffer_.contains("ER")) return askAgain();
    const qsizetype end = buffer_.contains(Stx) ? buffer_.indexOf(Etx, buffer_.indexOf(Stx)) : -1;
    if (end < 0) return after(frameWait, [this] { buffer_.clear(); });

    const QByteArray text = buffer_.left(end).split(Stx).last();
    buffer_.clear();
    say("대기중 입니다.");
    if (text.trimmed().isEmpty()) return; // a blank card
    const QString chtNo = chartNumberIn(text);
    if (chtNo.isEmpty()) return askAgain();
    run({{ack}, {beepCommand}});
    emit cardRead(chtNo);
}

void CardDevice::readImprinter()
{
    const QByteArray head = Stx + QByteArray("0 ");
    if (!buffer_.startsWith(head)) return;
    if (!buffer_.contains(Etx)) return after(frameWait, [this] { arm(); });
    const QString chtNo = chartNumberIn(buffer_.left(buffer_.indexOf(Etx)).mid(head.size()));
    arm();
    if (!chtNo.isEmpty()) emit cardRead(chtNo);
}
