#pragma once
#include "chart/close/issue.h"
#include "platform/devices/smartcardreader.h"

// Writes patient, insurance, clinic, diagnoses and the first 15 of the pharmacy's items onto the patient's
// card. Asks for a card until there is one, and before it overwrites another patient's; tells what fails.
void WriteSmartCard(const IssuedVisit &visit, SmartCardReader &reader);
