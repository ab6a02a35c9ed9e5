#pragma once
#include "chart/close/issue.h"

// What the departments are to do, as text for a printer on a port. Empty when there is nothing to list.
QByteArray xraySlip(const IssuedVisit &visit);
QByteArray labSlip(const IssuedVisit &visit);
