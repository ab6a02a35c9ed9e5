#pragma once
#include <QString>

// The clinic's phrases in place of a text that consists of their abbreviations only: "c sp" becomes
// "기침,가래". Any other text comes back as it is.
QString ExpandAbbreviations(const QString &text);
