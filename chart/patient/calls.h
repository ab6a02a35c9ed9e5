#pragma once
#include <QString>

class Registration;
class WaitingList;

// Calls a patient into the consulting room: on the displays of the waiting room, the LED board and by voice.
void callFromList(const WaitingList &list, int row); // the board also shows who is next
void callPatient(const Registration &patient);
void callOnDisplays(const QString &ymd, const QString &chtNo, const QString &name); // there alone
