#include "foundation/messages/station.h"

#include "foundation/messages/letterbox.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/devices/workstation.h"
#include "platform/failure.h"
#include "platform/paths.h"
#include "platform/program.h"
#include "platform/prompts.h"

#include <QDir>
#include <QNetworkDatagram>
#include <QNetworkInterface>

static Station *running = nullptr;

static QList<quint16> ports(std::initializer_list<int> known)
{
    const int first = Workstation::port(0);
    QList<quint16> ports;
    for (const int port : known) ports += quint16(first + port);
    return ports;
}
static QList<quint16> relayPort() { return ports({99}); }
static QList<quint16> programPorts() { return ports({1, 2, 5, 6, 7, 8, 14}); }
static QList<quint16> allPorts() { return ports({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14}); }

static bool hasRelay()
{
    return Setup(Setting::MessageTransport) == "YES1" && !Setup(Setting::RelayHost).isEmpty();
}

static QString padded(const QString &text, int width) { return text.leftJustified(width, ' ', true); }

// A computer can have several addresses; the one that the others know is in the address book.
static QString ownAddress(const AddressBook &book)
{
    QString own = Workstation::address();
    if (!own.isEmpty()) return own;
    for (const QHostAddress &address : QNetworkInterface::allAddresses()) {
        if (address.protocol() != QUdpSocket::IPv4Protocol || address.isLoopback()) continue;
        if (book.nameOf(address.toString()) != address.toString()) return address.toString();
        if (own.isEmpty()) own = address.toString();
    }
    return own.isEmpty() ? "127.0.0.1" : own;
}

Station::Station(Program program) : program_(program)
{
    running = this;
    addressBook.load();
    address_ = ownAddress(addressBook);
    nextLook_.setSingleShot(true);
    nextLook_.setInterval(500);
    connect(&nextLook_, &QTimer::timeout, this, &Station::emptyOwnBox);

    const quint16 port = program == Claims ? 0 : Workstation::port(program); // 0: any that is free
    try {
        socket_.bind(Workstation::address(), port);
    } catch (const Failure &failure) {
        tell(QString("다른 컴퓨터의 메세지를 받을 수 없습니다.\n\nUDP 포트 %1: %2\nworkstation.ini의 Ports를 "
                     "확인하세요.")
                 .arg(port)
                 .arg(failure.text),
             {}, Sign::Warning);
    }
}

Station::~Station()
{
    if (running == this) running = nullptr;
}

Station &Station::current()
{
    Q_ASSERT_X(running, "Station", "a program signs on before it has windows");
    return *running;
}

// ---- waiting messages

void Station::send(const WaitPayMessage &message)
{
    const QString text = message.text();
    if (hasRelay()) return socket_.send(toKorean(text), Setup(Setting::RelayHost), relayPort());

    for (const Computer &computer : addressBook.computers) {
        if (!isOn(Setting::MessageTransport))
            socket_.send(toKorean(text), computer.address, programPorts());
        else if (computer.name.isEmpty())
            return;
        else
            putIntoLetterBox(computer.name, text);
    }
}

void Station::receive(std::function<void(const WaitPayMessage &)> apply)
{
    apply_ = std::move(apply);
    socket_.receive([this](const QNetworkDatagram &datagram) { read(datagram); });
    emptyOwnBox();
}

void Station::read(const QNetworkDatagram &datagram)
{
    const QString text = fromKorean(datagram.data());
    const QString from = datagram.senderAddress().toString();
    if (const auto message = WaitPayMessage::parse(text)) return apply(*message);
    if (text.left(20).trimmed().toUpper() == "SIGNTELECOM") return; // other equipment on the same ports

    const bool ownWords = from == address_ && datagram.senderPort() == Workstation::port(program_);
    if (!ownWords && !text.mid(1).trimmed().isEmpty()) emit chatted(addressBook.nameOf(from), text.mid(1));
}

void Station::apply(WaitPayMessage message)
{
    message.ListDbPath = knownListPath(message);
    apply_(message);
    emit heard(message);
}

void Station::emptyOwnBox()
{
    if (isOn(Setting::MessageTransport)) {
        // All programs of this computer share its box, so the one that empties it tells the others.
        QList<quint16> others = programPorts();
        others.removeAll(Workstation::port(program_));
        const QString here = Workstation::address().isEmpty() ? "127.0.0.1" : Workstation::address();
        for (const QString &text : emptyLetterBox(Setup(Setting::ComputerName))) {
            socket_.send(toKorean(text), here, others);
            if (const auto message = WaitPayMessage::parse(text)) apply(*message);
        }
    }
    nextLook_.start();
}

void Station::notify(Program program, bool start)
{
    if (!hasRelay()) return;
    const QString text =
        padded("^^START_END^^", 20) + zeroPadded(int(program), 2) + (start ? "01" : "00") + address_;
    socket_.send(toKorean(text), Setup(Setting::RelayHost), relayPort());
}

// ---- chat and calls

namespace
{
// Collects the computers that one operation did not reach, and tells the user once, when the last is known.
class Unreached
{
public:
    ~Unreached()
    {
        if (!lines_.isEmpty())
            tell("메세지를 전달하지 못했습니다.\n\n" + lines_.join('\n'), {}, Sign::Warning);
    }
    void add(const QString &host, const QString &reason) { lines_ += host + ": " + reason; }

private:
    QStringList lines_;
};
} // namespace

void Station::chat(const QString &text)
{
    const auto unreached = std::make_shared<Unreached>();
    for (const Computer &computer : addressBook.computers)
        if (computer.chats)
            socket_.send(toKorean("0" + text), computer.address, allPorts(),
                         [=](const QString &reason) { unreached->add(computer.name, reason); });
    emit chatted(addressBook.nameOf(address_), text);
}

static QStringList displays()
{
    QStringList displays;
    for (int n = 0; n < 5; ++n)
        if (const QString &host = Setup(Setting::FirstCallDisplay + n); !host.isEmpty()) displays += host;
    return displays;
}

void Station::SndCall(int kind1, int kind2, const QString &ymd, const QString &tme, const QString &chtNo,
                      const QString &name)
{
    if (!Setup(Setting::CallDisplay).startsWith('1')) return;
    const QString record = "1" + padded(QString::number(kind1) + QString::number(kind2), 5) +
                           padded(ymd, 10) + padded(tme, 10) + padded(chtNo, 20) + padded(name, 20);
    const auto unreached = std::make_shared<Unreached>();
    for (const QString &host : displays())
        socket_.send(toKorean(record), host, allPorts(),
                     [=](const QString &reason) { unreached->add(host, reason); });
}

void Station::BoardComputer_Send(const QString &chtNo, const QString &name, const QString &dept,
                                 const QString &room, const QString &examKind, const QString &ymd,
                                 const QString &tme)
{
    if (!Setup(Setting::CallDisplay).startsWith('2')) return;
    const QString text = QStringList{chtNo, name, dept, room, examKind, ymd, tme}.join('^');
    const auto unreached = std::make_shared<Unreached>();
    for (const QString &display : displays()) { // host, "." and port
        const qsizetype dot = display.lastIndexOf('.');
        const quint16 port = display.mid(dot + 1).toUShort();
        if (dot < 1 || port == 0)
            unreached->add(display, "포트 번호가 없습니다.");
        else
            socket_.send(toKorean(text), display.left(dot), {port},
                         [=](const QString &reason) { unreached->add(display, reason); });
    }
}

void Station::BoardMessage(const QString &name, const QString &next)
{
    const int mode = int(leadingNumber(Setup(Setting::LedBoard).left(1)));
    if (mode == 0) return;
    const int com = int(leadingNumber(Setup(Setting::LedBoardPort).right(1)));
    ledBoard_.show(com, mode == 1 ? ledCall(name, isOn(Setting::LedBoardWithoutNext) ? QString() : next)
                                  : QList<LedFrame>());
}

void Station::SpeakName(const QString &name)
{
    if (Setup(Setting::SpeechFolder).isEmpty() || name.trimmed().isEmpty()) return;
    startProgram(Setup(Setting::SpeechFolder) + "\\speech",
                 {name.trimmed() + "님", QDir::toNativeSeparators(Paths::real("c:\\speech\\comin.wav"))});
}
