#pragma once
#include "claims/master/claimscreen.h"
#include "claims/master/filedvisits.h"

// Makes the claim master from the month's visits.
class frmAskMaster : public ClaimScreen
{
    Q_OBJECT
public:
    frmAskMaster();

protected:
    void showEvent(QShowEvent *event) override;

private:
    std::optional<ClaimList> readList(const ClaimChoice &choice, LongRun &run) override;
    void buildFrom(const ClaimChoice &choice, LongRun &run) override;
    bool hasWork() const override { return !AskListSp[Selected]->claims().isEmpty(); }
    void renewSelected(const ClaimChoice &choice, const QList<ClaimRow> &fresh);
    void dropFiled(const ClaimChoice &choice);
    QList<ClaimRow> leftUnselected() const;
    void requireListedVisits(const ClaimChoice &choice) const;

    // Of the list.
    int filter_ = 0;   // InsurerFilter
    int madeFrom_ = 0; // claimSource
    FiledVisits filed_;
};
