#pragma once
#include "foundation/station.h"

// The network for tests: keeps the messages that would go out. The settings must be set before it.
class StationLog : public Station
{
public:
    StationLog() : Station(Claims) {}
    QList<WaitPayMessage> sent;
    void send(const WaitPayMessage &message) override { sent += message; }
};
