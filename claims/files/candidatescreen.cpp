#include "claims/files/candidatescreen.h"

#include "claims/files/candidates.h"
#include "claims/files/statement.h"
#include "fee/month/workingcopies.h"
#include "platform/prompts.h"

#include <QMenu>

CandidateScreen::CandidateScreen(const QString &title, const QString &buildText)
    : ClaimScreen(title, buildText, ClaimListView::Master)
{
    fillMoveMenu(menus_[Candidates]);
    emptySelected_ =
        menus_[Selected]->addAction("전부 지우기", this, [this] { AskListSp[Selected]->setClaims({}); });
    for (QAction *action : {moveMarked_, emptySelected_, menus_[Selected]->addAction("선택된 것만 지우기")})
        action->setEnabled(false);
    connect(AskListSp[Candidates], &SheetView::cellClicked, this, &CandidateScreen::mark);
    AskListSp[Selected]->sheet()->setTitle(ClaimListView::Start, "S");
    AskListSp[Selected]->sheet()->setTitle(ClaimListView::End, "E");
}

// ---- lists

void CandidateScreen::fillMoveMenu(QMenu *menu)
{
    using namespace ClaimClass;
    static const struct {
        QString name;
        QList<int> insurers; // none: these are claimed on forms of their own
        int lastInpatientKind = 1;
    } groups[] = {{"연합,국민공단", {Federation, Corporation}},
                  {"연합회", {Federation}},
                  {"국민공단", {Corporation}},
                  {"의료보호", {MedicalAid}, 2},
                  {"산업재해", {}},
                  {"자동차보험", {}}};

    menu->addAction("이름 색인", AskListSp[Candidates], &ClaimListView::FindCodeInList);
    menu->addSeparator();
    menu->addAction("전부 넘기기", this, [this] { moveAll(); });
    for (const auto &group : groups) {
        const auto add = [&](const char *part, int firstKind, int lastKind) {
            const auto wanted = [=](int code) {
                return group.insurers.contains(insurer(code)) && kind(code) >= firstKind &&
                       kind(code) <= lastKind;
            };
            menu->addAction(group.name + ' ' + part + " 넘기기", this, [this, wanted] { moveAll(wanted); })
                ->setEnabled(!group.insurers.isEmpty());
        };
        menu->addSeparator();
        add("모두", 0, 9);
        add("입원만", 0, group.lastInpatientKind);
        add("외래만", group.lastInpatientKind + 1, 9);
    }
    menu->addSeparator();
    moveMarked_ = menu->addAction("선택된 것만 넘기기", this, [this] {
        AskListSp[Selected]->setClaims(AskListSp[Candidates]->markedClaims());
    });
}

void CandidateScreen::mark(int row, int column)
{
    if (column != ClaimListView::Start && column != ClaimListView::End) return;
    Sheet &candidates = *AskListSp[Candidates]->sheet();
    for (int other = 1; other <= candidates.rows(); ++other)
        candidates.setChecked(other, column, other == row);
}

// ---- the master

static QDateTime masterTime(const ClaimChoice &choice)
{
    return databaseTime(workingMasterPath(*choice.setup, choice.month, choice.kind));
}

std::optional<ClaimList> CandidateScreen::readList(const ClaimChoice &choice, LongRun &run)
{
    masterTime_ = masterTime(choice);
    return LoadClaimCandidates(*choice.setup, choice.month, choice.filter, choice.kind, run);
}

void CandidateScreen::requireListedMaster(const ClaimChoice &choice) const
{
    requireMaster(*choice.setup, choice.month, choice.kind);
    // A claim that has come into it since would be left out without a word.
    if (masterTime(choice) != masterTime_)
        throw Failure("리스트를 읽은 다음에 마스터화일이 다시 작성되었습니다. 리스트를 다시 읽으세요.");
    requireCurrentCopies(*choice.setup, choice.month);
}

// Why the clerk may not want to claim from it.
static QStringList doubtsAbout(const ClaimChoice &choice)
{
    const Database master(workingMasterPath(*choice.setup, choice.month, choice.kind));
    QStringList doubts;
    if (const int unbuilt = unbuiltClaims(master)) doubts += stoppedBuildNote(unbuilt);
    if (!isBuiltFrom(master, claimSource(*choice.setup, choice.month, choice.setup->Path_DayAsk)))
        doubts += "마스터화일을 작성한 다음에 진료 자료가 바뀌었습니다.";
    return doubts;
}

bool CandidateScreen::acceptsListedMaster(const ClaimChoice &choice) const
{
    requireListedMaster(choice);
    const QStringList doubts = doubtsAbout(choice);
    return doubts.isEmpty() || ask(doubts.join('\n') + "\n이대로 청구할까요?", {}, Answer::No, Sign::Warning);
}
