#pragma once
#include "reception/devices/deskprescription.h"
#include "reception/devices/serialpeer.h"

struct LinkSetup;

// Hands prescriptions to a pharmacy, one at a time:
//
//     clinic      STX  message  EOT  LRC  ETX
//     pharmacy    ACK or NAK  ^  the clinic's institution code  ETX
//
// A NAK gets the same again, ten times at most. Only an ACK marks the prescription as sent.
class PharmacyLink : public SerialPeer
{
    Q_OBJECT
public:
    void open(const LinkSetup &setup);               // throws Failure
    void send(const DeskPrescription &prescription); // likewise, when it can't begin
    bool isSending() const { return sending_.has_value(); }

signals:
    void sent(); // and marked

private:
    void received() override;
    void closed() override { sending_.reset(); }
    void transmit();
    DeskPrescription finish();

    std::optional<DeskPrescription> sending_;
    int transmissions_ = 0;
};
