#pragma once
#include "platform/devices/printers.h"
#include "platform/failure.h"

// Printers for tests: keeps what was printed, and where.
class PrintCatcher : public Printers
{
public:
    PrintCatcher() { Printers::set(this); }
    ~PrintCatcher() override { Printers::set(nullptr); }

    struct Page {
        QString printer;
        Printout printout;
    };
    struct Raw {
        QString port;
        QByteArray text;
    };
    QList<Page> printed;
    QList<Raw> raw;
    bool portIsDead = false;

    void print(const Printout &printout, const QString &printer) override { printed += {printer, printout}; }
    void printRaw(const QString &port, const QByteArray &text) override
    {
        if (portIsDead) throw Failure(port);
        raw += {port, text};
    }
};
