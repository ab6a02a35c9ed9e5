#include "claims/master/claimscreen.h"

#include "foundation/codes.h"
#include "foundation/telling.h"
#include "look/choices.h"
#include "look/fields.h"
#include "look/pane.h"
#include "look/progress.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/failure.h"
#include "platform/prompts.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QMenu>
#include <QPushButton>
#include <QShortcut>

// ---- the differential fee

namespace
{
enum FeeRow { Worked = 1, Open, TreatmentDays, Consultations, PerDay, Index, Doctors, Claimed };
enum { FeeName = 1, FeeValue };
} // namespace

DiffFeeView::DiffFeeView() : sheet_({{"", 110}, {"", 90, Sheet::Number, false, true}})
{
    const QStringList names{"월 총 근무일수",   "월 총 개원일수", "월 실 진료일수",   "월 총 진찰횟수",
                            "일 평균 진찰횟수", "차등지수",       "월 평균 근무인원", "차등수가청구액"};
    sheet_.setRows(int(names.size()));
    for (int row = 1; row <= sheet_.rows(); ++row) {
        sheet_.setText(row, FeeName, names[row - 1]);
        sheet_.setFill(row, FeeName, Fill::Head);
        sheet_.setEditable(row, FeeValue, row <= Open);
        if (row > Open) sheet_.setFill(row, FeeValue, Fill::Head);
    }
    sheet_.setKind(Claimed, FeeValue, Sheet::Amount);
    setSheet(&sheet_);
    setTitles(false);
    setSelectionMode(NoSelection);
    connect(&sheet_, &Sheet::edited, this, [this](int row, int column) {
        if (hasOnlyDigits(sheet_.text(row, column).trimmed())) return;
        tell("일수는 숫자로 입력하세요.", "차등수가", Sign::Warning);
        refuse();
    });
}

WorkingDays DiffFeeView::days()
{
    finishEditing();
    return {sheet_.text(Worked, FeeValue).trimmed(), sheet_.text(Open, FeeValue).trimmed()};
}

void DiffFeeView::showDays(const WorkingDays &days)
{
    sheet_.setText(Worked, FeeValue, days.worked);
    sheet_.setText(Open, FeeValue, days.open);
    showFigures({});
}

void DiffFeeView::showFigures(const std::optional<DiffFeeFigures> &figures)
{
    for (int row = TreatmentDays; row <= Claimed; ++row) sheet_.setText(row, FeeValue, {});
    if (!figures) return;
    sheet_.setText(Open, FeeValue, figures->openDays ? QString::number(figures->openDays) : QString());
    sheet_.setNumber(TreatmentDays, FeeValue, figures->treatmentDays);
    sheet_.setNumber(Consultations, FeeValue, figures->consultations);
    sheet_.setNumber(PerDay, FeeValue, figures->perDay);
    sheet_.setNumber(Index, FeeValue, figures->index);
    sheet_.setNumber(Doctors, FeeValue, figures->doctors);
    sheet_.setNumber(Claimed, FeeValue, figures->claimed);
}

// ---- the window

ClaimScreen::ClaimScreen(const QString &title, const QString &buildText, ClaimListView::Source source)
    : AskListSp{new ClaimListView(source), new ClaimListView(source)}, ChadungSp(new DiffFeeView),
      ownPart_(new QHBoxLayout), AskHapSp(new ClaimTotalsView), progress_(new Progress), source_(source),
      leftOut_({{"", 200, Sheet::Text, false, true}})
{
    setWindowTitle(title);
    auto *top = new QHBoxLayout;
    top->setContentsMargins(4, 4, 4, 4);
    addChoices(top);
    addButtons(top, buildText);

    auto *lists = new QHBoxLayout;
    lists->addWidget(listPane(Candidates, "청구 대상 리스트", "'Open' 단추를 누르면 청구 대상이 나옵니다."));
    lists->addWidget(listPane(Selected, "선택된 청구 리스트", "선택된 청구가 없습니다."));

    sums_ = new QVBoxLayout;
    sums_->addWidget(totalsPane());
    sums_->addWidget(leftOutPane(), 1);
    diffFeePane_ = paneOf("차등수가", ChadungSp);
    diffFeePane_->setFixedWidth(220);
    ChadungSp->setObjectName("ChadungSp");
    ownPart_->addLayout(sums_, 1);
    ownPart_->addWidget(diffFeePane_);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(4, 4, 4, 4);
    layout->setSpacing(4);
    layout->addLayout(top);
    layout->addLayout(lists, 1);
    layout->addLayout(ownPart_);
    new QShortcut(Qt::Key_F1, this, AskListSp[Candidates], &ClaimListView::FindCodeInList);
}

void ClaimScreen::addChoices(QBoxLayout *line)
{
    const auto add = [line](const char *name, CodeCombo *combo) {
        combo->setObjectName(name);
        line->addWidget(combo);
        return combo;
    };
    line->addWidget(month_ = new MonthChoice(Clock::today().addMonths(-1)));
    line->addWidget(KwaCombo = departmentCombo());
    connect(KwaCombo, &QComboBox::currentIndexChanged, this, &ClaimScreen::departmentChosen);
    BunCombo =
        add("BunCombo", new CodeCombo(InsurerFilter::texts(Screen::Claims).first(InsurerFilter::Veterans)));
    AskBunCombo = add("AskBunCombo", new CodeCombo(ClaimKind::texts()));
}

void ClaimScreen::addButtons(QBoxLayout *line, const QString &buildText)
{
    const auto add = [this, line](const QString &text, auto slot) {
        QPushButton *button = enterButton(text, this, [this, slot] { (this->*slot)(); });
        line->addWidget(button);
        return button;
    };
    setFocusProxy(add("Open(F3)", &ClaimScreen::read));
    line->addLayout(controls_ = new QHBoxLayout);
    add(buildText, &ClaimScreen::build)->setProperty("role", "main");
    line->addSpacing(8);
    progress_->setStopText("작업중단");
    line->addWidget(progress_, 1);
    line->addSpacing(8);
    add("종료", &ClaimScreen::close);
}

void ClaimScreen::addControl(QWidget *control)
{
    QWidget *before =
        controls_->count() == 0 ? focusProxy() : controls_->itemAt(controls_->count() - 1)->widget();
    controls_->addWidget(control);
    setTabOrder(before, control);
}

void ClaimScreen::keepToOlderClaims()
{
    AskBunCombo->removeItem(ClaimKind::Omitted);
    diffFeePane_->hide();
    sums_->setDirection(QBoxLayout::LeftToRight);
    sums_->setStretch(0, 2);
}

Pane *ClaimScreen::listPane(List which, const QString &name, const QString &emptyText)
{
    ClaimListView *list = AskListSp[which];
    list->setObjectName(QString("AskListSp%1").arg(which));
    list->setEmptyText(emptyText);
    Pane *pane = paneOf(name, list);
    connect(list->sheet(), &Sheet::modelReset, pane,
            [=] { pane->setReport(QString("%1 건").arg(list->claims().size())); });

    auto *menu = menus_[which] = new QMenu(list);
    connect(list, &SheetView::menuWanted, menu, [menu](int, int, const QPoint &at) { menu->popup(at); });
    return pane;
}

Pane *ClaimScreen::totalsPane()
{
    AskHapSp->setObjectName("AskHapSp");
    AskHapSp->setFixedHeight(4 * 24 + 2);
    Pane *pane = paneOf("청구집계", AskHapSp);
    auto *TotRibbon = new QButtonGroup(this);
    for (const QString &name : ClaimTotalsView::groupNames()) {
        QPushButton *button = pane->addCommand(name);
        button->setCheckable(true);
        TotRibbon->addButton(button, int(TotRibbon->buttons().size()));
    }
    TotRibbon->button(ClaimTotals::Insurance)->setChecked(true);
    connect(TotRibbon, &QButtonGroup::idClicked, AskHapSp, &ClaimTotalsView::showGroup);
    return pane;
}

Pane *ClaimScreen::leftOutPane()
{
    auto *list = new SheetView(&leftOut_);
    list->setObjectName("leftOut");
    list->setTitles(false);
    list->setEmptyText("빠지거나 확인할 것이 없습니다.");
    list->setFixedHeight(4 * 24);
    return leftOutPane_ = paneOf("빠지거나 확인할 청구", list);
}

// ---- reading and building

ClaimChoice ClaimScreen::choice() const
{
    return {&Settings::at(KwaCombo->currentIndex() + 1), month_->month(), BunCombo->currentIndex(),
            AskBunCombo->currentIndex()};
}

// The insurers are each screen's own: a master may be built of one and the files written of all.
void ClaimScreen::shareChoice(ClaimScreen *other)
{
    const std::pair<QComboBox *, QComboBox *> combos[] = {{month_->YYCombo, other->month_->YYCombo},
                                                          {month_->MMCombo, other->month_->MMCombo},
                                                          {KwaCombo, other->KwaCombo},
                                                          {AskBunCombo, other->AskBunCombo}};
    for (const auto &[mine, theirs] : combos) {
        theirs->setCurrentText(mine->currentText());
        connect(mine, &QComboBox::currentTextChanged, theirs, &QComboBox::setCurrentText);
        connect(theirs, &QComboBox::currentTextChanged, mine, &QComboBox::setCurrentText);
    }
}

// Also of a kind: what was selected for the regular claim isn't claimed again with the omitted ones.
bool ClaimScreen::isReadFor(const ClaimChoice &choice) const
{
    return choice.setup == readFor_.setup && choice.month == readFor_.month && choice.kind == readFor_.kind;
}

void ClaimScreen::addLeftOut(const QString &note)
{
    const int row = leftOut_.rows() + 1;
    leftOut_.setRows(row);
    leftOut_.setText(row, 1, note);
    leftOut_.setTone(row, Tone::Warning);
    leftOutPane_->setReport(QString("%1 건").arg(row));
}

// What it leaves out is listed at once, after what the list itself lacks.
class ClaimScreen::Run : public Progress::Run
{
public:
    explicit Run(ClaimScreen *screen) : Progress::Run(screen->progress_, 0), screen_(screen)
    {
        screen_->leftOut_.clear();
        screen_->leftOutPane_->setReport({});
        for (const QString &note : std::as_const(screen_->leftOutOfList_)) screen_->addLeftOut(note);
    }
    void skip(const QString &what) override
    {
        LongRun::skip(what);
        if (!screen_->leftOutOfList_.contains(what)) screen_->addLeftOut(what);
    }

private:
    ClaimScreen *screen_;
};

void ClaimScreen::inRun(const std::function<void(LongRun &)> &work)
{
    const QPointer<QWidget> keys = focusWidget();
    telling([&] {
        Run run(this);
        work(run);
    });
    if (keys) keys->setFocus();
}

void ClaimScreen::read()
{
    const ClaimChoice chosen = choice();
    if (!isReadFor(chosen) || source_ == ClaimListView::Master) AskListSp[Selected]->setClaims({});
    readFor_ = {};
    leftOutOfList_.clear();

    std::optional<ClaimList> list;
    inRun([&](LongRun &run) {
        list = readList(chosen, run);
        leftOutOfList_ = run.skipped;
    });
    AskListSp[Candidates]->setClaims(list ? list->rows : QList<ClaimRow>());
    AskHapSp->setTotals(list ? list->totals : ClaimTotals());
    ChadungSp->showDays(WorkingDays::read(*chosen.setup, chosen.month));
    if (!list) return AskListSp[Selected]->setClaims({});
    readFor_ = chosen;
    AskListSp[Candidates]->setEmptyText("청구 대상이 없습니다.");
    // No row is marked yet: Ctrl and a click would add to it.
    AskListSp[Candidates]->setCurrentIndex({});
    AskListSp[Candidates]->setFocus();
    tell("Loading 완료!");
}

void ClaimScreen::build()
{
    if (!hasWork()) return;
    const ClaimChoice chosen = choice();
    // Of other insurers, too: who chooses the next one means not the last one's claims once more.
    if (!isReadFor(chosen) || chosen.filter != readFor_.filter)
        return tell("지금 고르신 청구의 리스트를 먼저 Open 하셔야 합니다.", {}, Sign::Warning);
    if (!ChadungSp->finishEditing()) return;
    inRun([&](LongRun &run) { buildFrom(chosen, run); });
    setFocus(); // whoever presses Enter once too often reads the list, and claims nothing again
}

std::optional<DiffFeeFigures> ClaimScreen::updateDiffFee(const ClaimChoice &choice)
{
    ChadungSp->showFigures({});
    const auto figures = DiffFee(*choice.setup, choice.month, choice.kind, ChadungSp->days());
    ChadungSp->showFigures(figures);
    ChadungSp->days().keep(*choice.setup, choice.month);
    return figures;
}

// ---- moving claims

void ClaimScreen::moveAll(const std::function<bool(int)> &wanted)
{
    QList<ClaimRow> moved;
    for (const ClaimRow &row : AskListSp[Candidates]->claims())
        if (ClaimClass::goesIntoMaster(row.ClaimClassCode) && (!wanted || wanted(row.ClaimClassCode)))
            moved += row;
    AskListSp[Selected]->setClaims(moved);
}

void ClaimScreen::move(const QList<ClaimRow> &rows)
{
    QList<ClaimRow> selected = AskListSp[Selected]->claims();
    QSet<QString> keys;
    for (const ClaimRow &row : std::as_const(selected)) keys += row.key();
    for (const ClaimRow &row : rows) {
        if (!ClaimClass::goesIntoMaster(row.ClaimClassCode) || keys.contains(row.key())) continue;
        selected += row;
        keys += row.key();
    }
    sortClaims(selected);
    AskListSp[Selected]->setClaims(selected);
}

void ClaimScreen::takeOut(const QList<int> &rows)
{
    if (rows.isEmpty()) return;
    ClaimListView *list = AskListSp[Selected];
    QList<ClaimRow> kept = list->claims();
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) kept.removeAt(*row - 1);
    list->setClaims(kept);
    if (!kept.isEmpty()) list->goTo(std::min(rows.first(), int(kept.size())), ClaimListView::ChtNo);
}
