#pragma once
#include <QByteArray>

// The reader of the patients' smart cards. A card has nine tags of bytes; the last one holds up to 15 items.
// Every answer below 0 is the reader's code for what went wrong.
//
// No real reader is driven yet: the card is the file that workstation.ini names. Without that entry the port
// doesn't open, without the file no card is in, and an empty file is a new card.
class SmartCardReader
{
public:
    enum Code { Done = 0, NoPort = -1, NoCard = -3, BadAnswer = -7, NoData = -14 };
    static constexpr int tags = 9, mostItems = 15;

    virtual ~SmartCardReader() = default;
    virtual int open() = 0;
    virtual int read(int tag, QByteArray &content) = 0; // the items one after the other
    virtual int write(int tag, const QByteArray &content,
                      int item) = 0; // item from 1 in the last tag, else 0
    virtual void pause() = 0;        // until a card that was put in is ready
    virtual void close() = 0;

    static SmartCardReader &current();
};
