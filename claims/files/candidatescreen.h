#pragma once
#include "claims/master/claimscreen.h"

#include <QDateTime>

// A claim screen whose candidates are those of the claim master: EDI, diskette and paper.
class CandidateScreen : public ClaimScreen
{
    Q_OBJECT
protected:
    CandidateScreen(const QString &title, const QString &buildText);

    void mark(int row, int column); // each of the two columns has one mark at most
    // Throws Failure when the master is gone, or it, the charts or the prescriptions are no longer those of
    // the list.
    void requireListedMaster(const ClaimChoice &choice) const;
    // The same, and false when the clerk won't claim from it: its build was stopped, or what it was
    // built from has changed since.
    bool acceptsListedMaster(const ClaimChoice &choice) const;

    // Disabled at first: files hold the whole month.
    QAction *moveMarked_, *emptySelected_;

private:
    std::optional<ClaimList> readList(const ClaimChoice &choice, LongRun &run) override;
    void fillMoveMenu(QMenu *menu);

    QDateTime masterTime_; // of the master that the list was read from
};
