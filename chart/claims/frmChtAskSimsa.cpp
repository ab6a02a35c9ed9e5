#include "chart/claims/frmChtAskSimsa.h"

#include "fee/month/claimlistview.h"
#include "fee/month/review.h"
#include "foundation/codes.h"
#include "foundation/messages/station.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "look/choices.h"
#include "look/fields.h"
#include "look/pane.h"
#include "look/progress.h"
#include "look/sheetview.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"

#include <QLabel>
#include <QMenu>
#include <QPushButton>

// ---- a list of visits

void frmChtAskSimsa::SlipList::show(const QList<ListedSlip> &shown)
{
    enum { ChtNo = 1, Name, Day, Insurance, Kind, Insurer, Card, Total, Patient, Claimed };
    static const QStringList classes = InsuranceClass::texts(Screen::Slip),
                             kinds = VisitKind::texts(Screen::Slip);
    slips = shown;
    sheet.beginFill();
    sheet.clear();
    sheet.setRows(int(slips.size()));
    for (int row = 1; row <= sheet.rows(); ++row) {
        const ListedSlip &slip = slips[row - 1];
        if (row == 1 || slips[row - 2].chtNo != slip.chtNo) {
            sheet.setText(row, ChtNo, slip.chtNo);
            sheet.setText(row, Name, slip.name);
            sheet.setTone(row, Tone::Notice);
        }
        sheet.setText(row, Day, dashedYmd(slip.ymd));
        sheet.setText(row, Insurance, classes.value(slip.insuranceClass));
        sheet.setText(row, Kind, kinds.value(slip.kind));
        sheet.setText(row, Insurer, slip.insurer);
        sheet.setText(row, Card, slip.card);
        sheet.setNumber(row, Total, std::round(slip.Tot));
        sheet.setNumber(row, Patient, std::round(slip.Bu));
        sheet.setNumber(row, Claimed, std::round(slip.Cho));
    }
    sheet.endFill();
    pane->setReport(slips.isEmpty() ? QString() : QString("%1 건").arg(slips.size()));
}

QList<ListedSlip> frmChtAskSimsa::SlipList::those(bool marked) const
{
    QList<ListedSlip> found;
    for (int i = 0; i < slips.size(); ++i)
        if (view->selectionModel()->rowIntersectsSelection(i) == marked) found += slips[i];
    return found;
}

// The same visits with the amounts they have now.
void frmChtAskSimsa::SlipList::refresh()
{
    if (slips.isEmpty()) return;
    QSet<QString> keys;
    for (const ListedSlip &slip : std::as_const(slips)) keys += slip.ymd + slip.chtNo;
    QList<ListedSlip> now = listSlips(choice);
    now.removeIf([&](const ListedSlip &slip) { return !keys.contains(slip.ymd + slip.chtNo); });
    show(now);
}

// ---- the window

frmChtAskSimsa::frmChtAskSimsa(std::function<Visit::Screens()> screens, QWidget *parent)
    : Dialog("보험심사 및 다시계산", parent), screens_(std::move(screens)), progress_(new Progress)
{
    addChoices();
    addList(listed_, "청구 대상 리스트", "'Open' 단추를 누르면 청구 대상이 나옵니다.",
            {{"전부 넘기기", [this] { move(listed_.slips); }},
             {"선택된 것만 넘기기", [this] { move(listed_.those(true)); }}});
    addList(chosen_, "선택된 청구 리스트", "선택된 청구가 없습니다.",
            {{"전부 지우기", [this] { chosen_.show({}); }},
             {"선택된 것만 지우기", [this] { chosen_.show(chosen_.those(false)); }}});
    progress_->setStopText("작업중단");
    body()->addWidget(progress_);
    addMain("Open(F3)", [this] { read(); });
    addButton("보험 심사만", [this] { review(); });
    addButton("다시 계산", [this] { recalculateChosen(); });
    addWayOut("종  료");
    resize(1000, 660);
}

void frmChtAskSimsa::addChoices()
{
    auto *line = new QHBoxLayout;
    line->setSpacing(4);
    const auto add = [line](const char *name, CodeCombo *combo) {
        combo->setObjectName(name);
        line->addWidget(combo);
        return combo;
    };
    QStringList days;
    for (int day = 1; day <= 31; ++day) days += zeroPadded(day, 2);
    line->addWidget(month_ = new MonthChoice(Clock::today().addMonths(-1)));
    DDCombo[0] = add("DDCombo0", new CodeCombo(days));
    line->addWidget(new QLabel("부터"));
    DDCombo[1] = add("DDCombo1", new CodeCombo(days));
    DDCombo[1]->setCurrentText(days.last());
    line->addWidget(new QLabel("까지"));
    line->addSpacing(12);
    line->addWidget(KwaCombo = departmentCombo());
    BunCombo =
        add("BunCombo", new CodeCombo(InsurerFilter::texts(Screen::Claims).first(InsurerFilter::Veterans)));
    line->addStretch();
    body()->addLayout(line);
}

void frmChtAskSimsa::addList(SlipList &list, const QString &name, const QString &emptyText,
                             const QList<std::pair<QString, std::function<void()>>> &commands)
{
    list.sheet.setColumns({{"챠트번호", 76, Sheet::Latin},
                           {"수진자명", 90, Sheet::Text, false, true},
                           {"진료일자", 88, Sheet::Latin},
                           {"내원분류", 136},
                           {"초.재진", 130},
                           {"조합기호", 80, Sheet::Latin},
                           {"증번호", 110, Sheet::Latin},
                           {"총진료비", 76, Sheet::Amount},
                           {"본인액", 72, Sheet::Amount},
                           {"청구액", 76, Sheet::Amount}});
    list.view = new SheetView(&list.sheet);
    list.view->setObjectName(name);
    list.view->setSelectionMode(SheetView::ExtendedSelection);
    list.view->setEmptyText(emptyText);
    list.pane = paneOf(name, list.view);
    body()->addWidget(list.pane, 1);

    auto *menu = new QMenu(list.view);
    for (const auto &[text, command] : commands) {
        menu->addAction(text, this, command);
        QPushButton *button = list.pane->addCommand(text);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, command);
    }
    connect(list.view, &SheetView::menuWanted, menu, [menu](int, int, const QPoint &at) { menu->popup(at); });
}

SlipChoice frmChtAskSimsa::choice() const
{
    const QString month = month_->month();
    return {KwaCombo->currentIndex() + 1, month + DDCombo[0]->currentText(),
            month + DDCombo[1]->currentText(), BunCombo->currentIndex()};
}

void frmChtAskSimsa::read()
{
    listed_.choice = choice();
    listed_.show({});
    telling([&] {
        listed_.show(listSlips(listed_.choice));
        listed_.view->setEmptyText("청구 대상이 없습니다.");
        listed_.view->setFocus();
    });
}

void frmChtAskSimsa::move(const QList<ListedSlip> &slips)
{
    if (slips.isEmpty()) return;
    chosen_.choice = listed_.choice;
    chosen_.show(slips);
}

// ---- the two runs

void frmChtAskSimsa::review()
{
    const SlipChoice days = choice();
    if (days.fromYmd > days.toYmd) return tell("시작일이 종료일보다 늦습니다.", {}, Sign::Warning);
    Progress::Run run(progress_, 0);
    ReviewClaims(Settings::at(days.setup), days.fromYmd, days.toYmd, run);
}

void frmChtAskSimsa::recalculateChosen()
{
    if (chosen_.slips.isEmpty()) return;
    const Batch batch{chosen_.choice.setup, chosen_.slips,
                      ask("처방전도 다시 작성할까요?", "처방전 다시 작성", Answer::No), screens_()};
    Station::current().notify(Station::Chart, false);
    bool isComplete = false;
    {
        Progress::Run run(progress_, int(batch.visits.size()));
        isComplete = recalculate(batch, run);
    }
    Station::current().notify(Station::Chart, true);
    emit recalculated();
    telling([&] {
        for (SlipList *list : {&listed_, &chosen_}) list->refresh();
    });

    if (!isComplete) return tell("다시 계산을 사용자가 중단 하였습니다.");
    if (progress_->skipped().isEmpty()) return tell("다시 계산 완료");
    tell(QString("%1건 가운데 %2건은 다시 계산하지 못하였습니다.")
             .arg(batch.visits.size())
             .arg(progress_->skipped().size()),
         {}, Sign::Warning);
}
