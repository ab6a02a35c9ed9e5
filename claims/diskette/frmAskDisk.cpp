#include "claims/diskette/frmAskDisk.h"

#include "claims/diskette/disketteband.h"
#include "claims/diskette/diskrun.h"
#include "platform/prompts.h"

#include <QAction>
#include <QCheckBox>
#include <QLayout>
#include <QPushButton>

frmAskDisk::frmAskDisk() : CandidateScreen("디스켙 청구", "디스켙 작성"), band_(new DisketteBand(*this))
{
    keepToOlderClaims();
    layout()->addWidget(band_);
}

void frmAskDisk::buildFrom(const ClaimChoice &choice, LongRun &run)
{
    if (!acceptsListedMaster(choice)) return;
    moveAll();
    DiskPaperClaimRun({DiskPaperClaim::Diskette, *choice.setup, choice.month, choice.kind},
                      AskListSp[Selected]->claims(), run);
    band_->ListBuiltDiskFiles();
    tell("완료!");
}

frmAskPaper::frmAskPaper()
    : CandidateScreen("명세서 출력", "선택된 리스트 출력"), chkGongje(new QCheckBox("공제 출력"))
{
    keepToOlderClaims();
    auto *range = new QPushButton("시작 끝  넘기기");
    range->setAutoDefault(true);
    connect(range, &QPushButton::clicked, this, &frmAskPaper::moveFromStartToEnd);
    addControl(range);
    addControl(chkGongje);
    moveMarked_->setEnabled(true);
    emptySelected_->setEnabled(true);
}

// Without an end mark at or below the start, to the last row.
void frmAskPaper::moveFromStartToEnd()
{
    const Sheet &marks = *AskListSp[Candidates]->sheet();
    QList<ClaimRow> moved;
    for (int row = 1; row <= marks.rows(); ++row) {
        if (moved.isEmpty() && !marks.checked(row, ClaimListView::Start)) continue;
        moved += AskListSp[Candidates]->claims()[row - 1];
        if (marks.checked(row, ClaimListView::End)) break;
    }
    AskListSp[Selected]->setClaims(moved);
}

void frmAskPaper::buildFrom(const ClaimChoice &choice, LongRun &run)
{
    if (!acceptsListedMaster(choice)) return;
    DiskPaperClaimRun(
        {DiskPaperClaim::Paper, *choice.setup, choice.month, choice.kind, chkGongje->isChecked()},
        AskListSp[Selected]->claims(), run);
    tell("완료!");
}
