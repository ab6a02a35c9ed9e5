#pragma once
#include "platform/printing/printout.h"

#include <QByteArray>

// Where prints go: to the system's printers and printer ports, or to files where a workstation has none, or
// to a test. No other code knows which. What can't be printed is a Failure.
class Printers
{
public:
    virtual ~Printers() = default;
    // An empty name is the system's default printer.
    virtual void print(const Printout &printout, const QString &printer) = 0;
    virtual void printRaw(const QString &port, const QByteArray &text) = 0;

    static Printers &current();
    static void set(Printers *printers);        // not owned
    static void choose(const QString &printer); // for the next prints; empty for the system's default
};

void print(const Printout &printout); // on the chosen printer
// Text with its control codes, in the Korean code page, to a receipt or label printer. The port is LPT1 to
// LPT9 (also as "LPT1." or "LPT1:"), a device, a file or the name of a printer.
void printRaw(const QString &port, const QByteArray &text);

void writePdf(const Printout &printout, const QString &path);

// Every print becomes a file of this folder, numbered in the order they came.
class FilePrinters : public Printers
{
public:
    explicit FilePrinters(const QString &folder) : folder_(folder) {}
    void print(const Printout &printout, const QString &printer) override;
    void printRaw(const QString &port, const QByteArray &text) override;

private:
    QString next(const QString &name) const;
    QString folder_;
};
