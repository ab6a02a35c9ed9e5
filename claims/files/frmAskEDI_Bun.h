#pragma once
#include "claims/files/candidatescreen.h"

// Writes the EDI files of a month from its claim master, and works the EDI client.
class frmAskEDI_Bun : public CandidateScreen
{
    Q_OBJECT
public:
    frmAskEDI_Bun();

private:
    void buildFrom(const ClaimChoice &choice, LongRun &run) override;
};
