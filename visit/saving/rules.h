#pragma once
#include "visit/saving/save.h"

// What a save changes of a visit before it is priced, with the questions about it. False when the clerk gives
// up on a visit of the automatic correction, to look at it later.
bool applyRules(Visit &visit, const SaveRequest &request);

// In a run nobody sees the visit that a question is about.
QString aboutVisit(const Visit &visit, const QString &text);
