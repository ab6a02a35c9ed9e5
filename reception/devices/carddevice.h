#pragma once
#include "reception/devices/serialpeer.h"

// The device that reads and writes the chart number on a patient's clinic card.
class CardDevice : public SerialPeer
{
    Q_OBJECT
public:
    enum Type {
        None,
        Writer,    // takes commands between slashes
        Imprinter, // takes framed letters, and also prints three lines on the card
        Paper,     // no device: the card comes from the ordinary printer
    };
    static Type type(); // of this clinic

    void open(); // and waits for a card; throws Failure. Types without a line have nothing to open.
    void arm();  // gives up whatever it was doing and waits for a card
    void write(const QString &chtNo, const QString &imprint);

    bool isWriting() const { return isWriting_; }
    QString status() const { return status_; }

signals:
    void cardRead(const QString &chtNo);

private:
    struct Step {
        QByteArray bytes;
        int pause = 100; // milliseconds after them; what the device answers by then is dropped
    };
    enum Phase { Listening, Commanding, AwaitingWrite };

    void received() override;
    void closed() override;
    void run(QList<Step> steps, const std::function<void()> &then = {});
    void say(const QString &status);
    void readWriter();
    void readImprinter();
    void endWrite(const QString &failure);

    Phase phase_ = Listening;
    bool isWriting_ = false;
    QString status_;
};
