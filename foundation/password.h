#pragma once
#include <QString>

// A password of the settings: salted and hashed, or as it was typed in a clinic that was laid out earlier.
QString hashedPassword(const QString &password);
// Capitals don't count. Where none is stored everybody gets in.
bool isPassword(const QString &typed, const QString &stored);
