#include "claims/files/frmAskEDI_Bun.h"

#include "claims/files/candidates.h"
#include "claims/files/ediclientpanel.h"
#include "claims/files/edirun.h"
#include "platform/bytetext.h"
#include "platform/paths.h"
#include "platform/prompts.h"
#include "platform/sharedfiles.h"

#include <QBoxLayout>
#include <QMenu>

frmAskEDI_Bun::frmAskEDI_Bun() : ClaimScreen("EDI 청구 (의약분업용)", "EDI 작성", ClaimListView::Master)
{
    ownPart_->addWidget(new EdiClientPanel(*this));
    fillMoveMenu(menus_[Candidates]);
    // The files hold the whole month.
    for (const char *text : {"전부 지우기", "선택된 것만 지우기"})
        menus_[Selected]->addAction(text)->setEnabled(false);
    for (ClaimListView *list : AskListSp) connect(list, &SheetView::cellClicked, this, &frmAskEDI_Bun::mark);
    AskListSp[Selected]->sheet()->setTitle(ClaimListView::Start, "S");
    AskListSp[Selected]->sheet()->setTitle(ClaimListView::End, "E");
}

// ---- lists

void frmAskEDI_Bun::fillMoveMenu(QMenu *menu)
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
    menu->addAction("선택된 것만 넘기기")->setEnabled(false);
}

void frmAskEDI_Bun::mark(int row, int column)
{
    if (column != ClaimListView::Start && column != ClaimListView::End) return;
    Sheet &candidates = *AskListSp[Candidates]->sheet();
    for (int other = 1; other <= candidates.rows(); ++other)
        candidates.setChecked(other, column, other == row);
}

// ---- reading and writing

static QDateTime masterTime(const ClaimChoice &choice)
{
    return freshLook(Paths::database(workingMasterPath(*choice.setup, choice.month, choice.kind)))
        .lastModified();
}

std::optional<ClaimList> frmAskEDI_Bun::readList(const ClaimChoice &choice, LongRun &run)
{
    masterTime_ = masterTime(choice);
    return LoadClaimCandidates(*choice.setup, choice.month, choice.filter, choice.kind, run);
}

void frmAskEDI_Bun::buildFrom(const ClaimChoice &choice, LongRun &run)
{
    const Class_Setup &setup = *choice.setup;
    checkEdiRun(setup, choice.month, choice.kind);
    // A claim that has come into it since would be left out without a word.
    if (masterTime(choice) != masterTime_)
        throw Failure("리스트를 읽은 다음에 마스터화일이 다시 작성되었습니다. 리스트를 다시 읽으세요.");

    const auto answer =
        askText("EDI 청구번호를 입력하세요...", "EDI 청구번호입력", ProposeEdiClaimNo(setup, choice.month));
    const int number = int(qMin(leadingNumber(answer.value_or("")), 1e6));
    if (number < 1) return;

    moveAll();
    const QStringList files = RunEdiClaims({setup, choice.month, choice.kind, number},
                                           AskListSp[Selected]->claims(), updateDiffFee(choice), run);
    if (files.isEmpty()) throw Failure("EDI 화일에 넣을 명세서가 없습니다.");
    tell("완료!");
}
