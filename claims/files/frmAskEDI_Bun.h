#pragma once
#include "claims/master/claimscreen.h"

#include <QDateTime>

// Writes the EDI files of a month from its claim master, and works the EDI client.
class frmAskEDI_Bun : public ClaimScreen
{
    Q_OBJECT
public:
    frmAskEDI_Bun();

private:
    std::optional<ClaimList> readList(const ClaimChoice &choice, LongRun &run) override;
    void buildFrom(const ClaimChoice &choice, LongRun &run) override;
    void fillMoveMenu(QMenu *menu);
    void mark(int row, int column);

    QDateTime masterTime_; // of the master that the list was read from
};
