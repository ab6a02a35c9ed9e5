#pragma once
#include "fee/month/storedstatement.h"

// A claim to a car insurer (class 70 or 77) on its pre-printed form, as the review shows it. The first page
// has the categories at the left; the lines at the right go on over as many pages as they need.

QByteArray composeCarStatement(const StoredStatement &statement, int serial);

// To the statement printer. When that fails the clerk is told.
void PrintStatementText(const StoredStatement &statement, int serial);
