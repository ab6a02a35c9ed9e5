#include "claims/master/frmAskMaster.h"

#include "claims/master/build.h"
#include "claims/master/master.h"
#include "fee/month/claimlist.h"
#include "fee/month/workingcopies.h"
#include "foundation/codes.h"
#include "foundation/telling.h"
#include "platform/prompts.h"

#include <QMenu>

frmAskMaster::frmAskMaster() : ClaimScreen("청구 마스터화일 작성", "마스터화일 작성", ClaimListView::Visits)
{
    ClaimListView *candidates = AskListSp[Candidates], *selected = AskListSp[Selected];
    QMenu *MenuMove = menus_[Candidates], *MenuDel = menus_[Selected];
    MenuMove->addAction("이름 색인", candidates, &ClaimListView::FindCodeInList);
    MenuMove->addSeparator();
    MenuMove->addAction("전부 넘기기", this, [this] { moveAll(); });
    MenuMove->addSeparator();
    MenuMove->addAction("선택된 것만 넘기기", this, [=, this] { move(candidates->markedClaims()); });
    MenuDel->addAction("전부 지우기", this, [=] { selected->setClaims({}); });
    MenuDel->addSeparator();
    MenuDel->addAction("선택된 것만 지우기", this, [=, this] { takeOut(selected->markedRows()); });

    connect(candidates, &SheetView::cellChosen, this,
            [=, this](int row) { move({candidates->claims()[row - 1]}); });
    connect(selected, &SheetView::cellChosen, this, [this](int row) { takeOut({row}); });
    selected->setEmptyText("왼쪽 리스트에서 두 번 누르거나, 오른쪽 단추로 넘기세요.");
}

std::optional<ClaimList> frmAskMaster::readList(const ClaimChoice &choice, LongRun &run)
{
    // Whoever claims the whole month also claims what was mended since the last read.
    const bool claimsAll = choice.kind == ClaimKind::Regular && choice.filter == filter_ && hasWork() &&
                           leftUnselected().isEmpty();
    filter_ = choice.filter;
    madeFrom_ = claimSource(*choice.setup, choice.month, choice.setup->Path_DayAsk);
    const auto list = LoadClaimList(*choice.setup, choice.month, choice.filter, run);
    if (list) renewSelected(choice, list->rows);
    dropFiled(choice);
    if (list && claimsAll) move(list->rows);
    return list;
}

// The claims that hold the visits of the stale ones now. Only those that they leave out stay stale.
static QList<ClaimRow> successors(QList<ClaimRow> &stale, const QList<ClaimRow> &fresh)
{
    QHash<std::pair<QString, QString>, const ClaimRow *> byVisit;
    for (const ClaimRow &row : fresh)
        for (const QString &ymd : row.visits) byVisit[{row.chtNo, ymd}] = &row;

    QList<ClaimRow> found;
    stale.removeIf([&](const ClaimRow &row) {
        const qsizetype before = found.size();
        for (const QString &ymd : row.visits)
            if (const ClaimRow *now = byVisit.value({row.chtNo, ymd})) found += *now;
        return found.size() > before;
    });
    return found;
}

// Selected claims stay over a second read, but meanwhile a patient may have come again, his claim may have
// become two, or his visit may have turned out to be uninsured.
void frmAskMaster::renewSelected(const ClaimChoice &choice, const QList<ClaimRow> &fresh)
{
    QList<ClaimRow> stale = AskListSp[Selected]->claims();
    QList<ClaimRow> renewed = successors(stale, fresh);
    if (!stale.isEmpty() && choice.filter != InsurerFilter::All) { // they may be those of other insurers
        LongRun unseen;
        renewed +=
            successors(stale, LoadClaimList(*choice.setup, choice.month, InsurerFilter::All, unseen)->rows);
    }
    AskListSp[Selected]->setClaims({});
    move(renewed);
}

// All but the regular claim is made of a few patients, and the next one of others: whoever has gone into a
// file of that kind since the last look isn't selected any more.
void frmAskMaster::dropFiled(const ClaimChoice &choice)
{
    if (!choice.setup || choice.kind == ClaimKind::Regular) return;
    const FiledVisits before = std::exchange(filed_, filedVisits(*choice.setup, choice.month));
    QSet<QString> sent;
    for (const auto &[visit, file] : filed_.asKeyValueRange())
        if (kindOfFile(file) == choice.kind && file != before.value(visit)) sent += visit.mid(8);
    QList<ClaimRow> left = AskListSp[Selected]->claims();
    if (left.removeIf([&](const ClaimRow &row) { return sent.contains(row.chtNo); }))
        AskListSp[Selected]->setClaims(left);
}

// The clerk comes back from the files to a list that is still there.
void frmAskMaster::showEvent(QShowEvent *)
{
    telling([this] { dropFiled(readFor_); });
}

QList<ClaimRow> frmAskMaster::leftUnselected() const
{
    QSet<QString> selected;
    for (const ClaimRow &row : AskListSp[Selected]->claims()) selected += row.key();
    QList<ClaimRow> left = AskListSp[Candidates]->claims();
    left.removeIf([&](const ClaimRow &row) {
        return !ClaimClass::goesIntoMaster(row.ClaimClassCode) || selected.contains(row.key());
    });
    return left;
}

void frmAskMaster::requireListedVisits(const ClaimChoice &choice) const
{
    const QString &visits = choice.setup->Path_DayAsk;
    if (claimSource(*choice.setup, choice.month, visits) != madeFrom_) throw changedSinceRead();
    // Whoever reads the month's list, on any workstation, renews the copy that it is built from.
    requireCurrent(monthPath(visits, choice.month),
                   monthPath(workingClaimsStem(*choice.setup), choice.month));
}

void frmAskMaster::buildFrom(const ClaimChoice &choice, LongRun &run)
{
    requireListedVisits(choice);
    if (databaseExists(workingMasterPath(*choice.setup, choice.month, choice.kind)) &&
        !ask("전에 마스터화일을 작성 하신적이 있습니다. 다시 작성합니다.", "마스터화일 발견", Answer::Yes))
        return;
    requireListedVisits(choice); // others went on while the clerk was asked
    ChadungSp->showFigures({});
    const bool complete =
        buildMaster(*choice.setup, choice.month, choice.kind, AskListSp[Selected]->claims(), run);
    run.say({});
    if (choice.kind == ClaimKind::Regular)
        for (const ClaimRow &row : leftUnselected())
            run.skip(unclaimedNote(row.title(), "선택 안 됨", row.amounts.Cho + row.amounts.Jang));
    if (!complete) return tell("마스터화일 작성 중단", {}, Sign::Warning);
    try {
        updateDiffFee(choice);
    } catch (const Failure &failure) {
        tell(failure.text, "차등수가", Sign::Warning); // the master is complete all the same
    }
    tell("마스터화일 작성 완료");
}
