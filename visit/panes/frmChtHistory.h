#pragma once
#include "look/pane.h"

class VisitOnScreen;

// The history of the patient on screen.
class frmChtHistory : public Pane
{
    Q_OBJECT
public:
    explicit frmChtHistory(VisitOnScreen &screen);
};
