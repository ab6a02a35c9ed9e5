#pragma once
#include "platform/devices/serialline.h"

#include <QList>
#include <QTimer>

// What the LED board in the waiting room gets, and how long it needs before the next frame.
struct LedFrame {
    QByteArray bytes;
    int pause; // milliseconds
};

// Calls a patient in, then shows who is next unless that is empty.
QList<LedFrame> ledCall(const QString &name, const QString &next);

class LedBoard : public QObject
{
public:
    LedBoard();

    // Returns at once; the board is busy for up to 20 seconds. A call begun meanwhile takes the place of the
    // first.
    void show(int com, const QList<LedFrame> &frames);

private:
    void sendNext();

    SerialLine line_;
    QTimer pause_;
    QList<LedFrame> frames_;
};
