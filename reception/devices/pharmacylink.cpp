#include "reception/devices/pharmacylink.h"

#include "platform/bytetext.h"
#include "reception/devices/linksetup.h"

static const int mostLines = 30, mostTransmissions = 11, answerWait = 10'000;

void PharmacyLink::open(const LinkSetup &setup)
{
    setup.com() == 0 ? close() : openLine(setup.com(), setup.lineSettings());
}

void PharmacyLink::send(const DeskPrescription &prescription)
{
    if (isSending()) throw Failure("송신중입니다.");
    if (!isOpen()) throw Failure("통신 포트가 열려 있지 않아 송신할 수 없습니다.");
    if (prescription.paper().lines.size() > mostLines)
        throw Failure(QString("%1줄이 넘는 처방전은 송신할 수 없습니다.").arg(mostLines));
    sending_ = prescription;
    transmissions_ = 0;
    transmit();
    emit changed();
}

void PharmacyLink::transmit()
{
    const QByteArray body = toKorean(sending_->message());
    const char lrc = lrcOf(body);
    ++transmissions_;
    after(answerWait, [this] {
        finish();
        emit failed("약국에서 응답이 없습니다.");
    });
    discard(); // an answer that came too late is none to this one
    SerialPeer::send(Stx + body + Eot + (lrc ? lrc : ' ') + Etx);
}

DeskPrescription PharmacyLink::finish()
{
    stopWaiting();
    const DeskPrescription prescription = *std::exchange(sending_, std::nullopt);
    emit changed();
    return prescription;
}

void PharmacyLink::received()
{
    if (!isSending() || !buffer_.contains(Etx)) return;
    const QByteArray answer = buffer_.left(buffer_.indexOf(Etx));
    buffer_.clear();
    if (fromKorean(answer.mid(2)).trimmed() != sending_->paper().institutionCode) return;
    if (answer.startsWith(Ack)) {
        try {
            finish().markSent();
            emit sent();
        } catch (const Failure &failure) {
            emit failed(failure.text);
        }
    } else if (answer.startsWith(Nak)) {
        if (transmissions_ < mostTransmissions) return transmit();
        emit failed(QString("환자 '%1'의 처방전 송신 실패").arg(finish().paper().patient));
    }
}
