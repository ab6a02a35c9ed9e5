#pragma once
#include "visit/visit.h"

class QWidget;

// Shows the orders of a visit as they are billed: what its routines, repeated visits and the items of
// departments stand for.
void showClaimLines(const Visit &visit, QWidget *parent);
