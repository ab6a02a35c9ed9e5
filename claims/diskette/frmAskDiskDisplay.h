#pragma once
#include "claims/diskette/diskformats.h"
#include "claims/files/frmAskEdiDisplay.h"

// The viewer for diskettes, before they go out or after they came back.

class frmAskDiskDisplay : public frmAskEdiDisplay
{
public:
    frmAskDiskDisplay() : frmAskEdiDisplay(diskFormat()) {}
};

class frmAskDiskDisplay_Bun : public frmAskEdiDisplay
{
public:
    frmAskDiskDisplay_Bun() : frmAskEdiDisplay(diskLineFormat()) {}
};
