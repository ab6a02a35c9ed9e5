#pragma once
#include "claims/master/claimscreen.h"

#include <QDateTime>

// Makes the claim master from the month's visits.
class frmAskMaster : public ClaimScreen
{
    Q_OBJECT
public:
    frmAskMaster();

private:
    std::optional<ClaimList> readList(const ClaimChoice &choice, LongRun &run) override;
    void buildFrom(const ClaimChoice &choice, LongRun &run) override;
    bool hasWork() const override { return !AskListSp[Selected]->claims().isEmpty(); }
    void renewSelected(const ClaimChoice &choice, const QList<ClaimRow> &fresh);
    QList<ClaimRow> leftUnselected() const;
    void requireListedVisits(const ClaimChoice &choice) const;

    // Of what the list was read from.
    int filter_ = 0;       // InsurerFilter
    QDateTime visitsTime_; // of the working copy
    QString stays_;        // those that are claimed in the month
};
