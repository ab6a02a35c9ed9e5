#pragma once
#include <QString>

// The keys that were pressed for a text while the keyboard stood in Hangul: "ㅣㅐㄴㅁ" is "losa", and "개녀"
// is "rosu". Anything else stays as it is.
QString latinKeys(const QString &text);
