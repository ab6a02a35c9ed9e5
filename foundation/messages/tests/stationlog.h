#pragma once
#include "foundation/messages/station.h"

// The network for tests: keeps the messages and calls that would go out. The settings must be set before it.
class StationLog : public Station
{
public:
    StationLog() : Station(Claims) {}
    QList<WaitPayMessage> sent;
    void send(const WaitPayMessage &message) override { sent += message; }

    QStringList calls; // "board 홍길동 김영희,이철수"
    void SndCall(int kind1, int kind2, const QString &ymd, const QString &tme, const QString &chtNo,
                 const QString &name) override
    {
        calls += QString("display %1%2 %3 %4 %5 %6").arg(kind1).arg(kind2).arg(ymd, tme, chtNo, name);
    }
    void BoardComputer_Send(const QString &chtNo, const QString &name, const QString &dept,
                            const QString &room, const QString &examKind, const QString &ymd,
                            const QString &tme) override
    {
        calls += QStringList{"computer", chtNo, name, dept, room, examKind, ymd, tme}.join(' ');
    }
    void BoardMessage(const QString &name, const QString &next) override
    {
        calls += ("board " + name + ' ' + next).trimmed();
    }
    void SpeakName(const QString &name) override { calls += "voice " + name; }
};
