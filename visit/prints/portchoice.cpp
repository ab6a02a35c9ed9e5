#include "visit/prints/portchoice.h"

#include "foundation/settings.h"

QStringList PortChoice::texts(int offered)
{
    QStringList texts{"0.사용 않함"};
    for (int port = 1; port <= offered; ++port)
        texts << QString("%1.LPT%2:Pos Printer").arg(2 * port - 1).arg(port)
              << QString("%1.LPT%2:일반 Printer").arg(2 * port).arg(port);
    return texts;
}

QString PortChoice::port() const { return PrinterPortName(QString("LPT%1.").arg((index + 1) / 2)); }
