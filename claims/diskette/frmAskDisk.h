#pragma once
#include "claims/files/candidatescreen.h"

class DisketteBand;
class QCheckBox;

// Writes the month's diskette files from all candidates, and hands them over.
class frmAskDisk : public CandidateScreen
{
    Q_OBJECT
public:
    frmAskDisk();

private:
    void buildFrom(const ClaimChoice &choice, LongRun &run) override;

    DisketteBand *band_;
};

// Its twin prints the statements that the clerk has moved into the second list.
class frmAskPaper : public CandidateScreen
{
    Q_OBJECT
public:
    frmAskPaper();

private:
    void buildFrom(const ClaimChoice &choice, LongRun &run) override;
    void moveFromStartToEnd();

    QCheckBox *chkGongje;
};
