#pragma once
#include <QStringList>

// The five characters in the usage column of an order. For medicine each is a code of its own: times a day,
// usage, usage again, before or after meals, time after meals. Their texts are lines "3. 하루 3회" of text
// files that the clinic keeps in its UsageFolder. For any other order they are surcharges and
// places of the body.

// Reads the files when a program starts and after they were edited. False when one couldn't be read: the user
// was told, and the texts stay as they were. A clinic whose settings name no folder has none.
bool LoadUsageTables();
QStringList UsageTable(int position); // the lines for character 1 to 5

float UsageTimesPerDay(QChar code); // 1 when it names no number
QString UsageText(int position, QChar code);
QString UsageCodeText(const QString &code); // characters 2 to 5: how to take it

// The code in words, as tooltips and printed orders show it; empty unless it has five characters.
QString ExpandOrderModifier(const QString &code, int itemClass, int receiptGroup);
