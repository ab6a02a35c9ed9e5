#include "platform/clock.h"

static QDateTime fixedNow;

QDateTime Clock::now() { return fixedNow.isValid() ? fixedNow : QDateTime::currentDateTime(); }

void Clock::setNow(const QDateTime &fixed) { fixedNow = fixed; }
