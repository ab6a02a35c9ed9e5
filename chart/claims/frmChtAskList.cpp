#include "chart/claims/frmChtAskList.h"

#include "fee/month/claimlist.h"
#include "fee/month/claimlistview.h"
#include "foundation/codes.h"
#include "foundation/telling.h"
#include "look/choices.h"
#include "look/progress.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/linefile.h"
#include "platform/prompts.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QMenu>
#include <QPushButton>
#include <QSplitter>
#include <QVBoxLayout>

static const char splitFile[] = "ChtAskList.ini"; // the height of the list, in twentieths of a point
static const int twips = 15;
static const int totalsHeight = 4 * 24 + 12;

// "국민공단외래 정율 홍길동"
static QString tipOf(const ClaimRow &claim, int)
{
    static const QStringList insured{"입원", "공상입원", "투석", "불임"};
    static const QStringList aid{"1종입원", "2종입원", "1종투석", "2종투석",
                                 "1종불임", "2종불임", "1종외래", "2종외래"};
    static const QHash<int, QString> shares{{ShareKind::Percentage, " 정율"},
                                            {ShareKind::Flat, " 정액"},
                                            {ShareKind::PercentagePart, " 율&액-율"},
                                            {ShareKind::FlatPart, " 율&액-액"}};
    const int kind = ClaimClass::kind(claim.ClaimClassCode);
    const QHash<int, QString> classes{{ClaimClass::Federation, "연합회" + insured.value(kind, "외래")},
                                      {ClaimClass::Corporation, "국민공단" + insured.value(kind, "외래")},
                                      {ClaimClass::MedicalAid, "보호" + aid.value(kind)}};
    return classes.value(ClaimClass::insurer(claim.ClaimClassCode)) + shares.value(claim.YulYek) + ' ' +
           claim.name;
}

static QStringList departmentTexts()
{
    return Settings::count() > 1 ? Settings::departments() : Department::texts();
}

frmChtAskList::frmChtAskList()
    : Pane("청구List"), splitter_(new QSplitter(Qt::Vertical)), AskListSpread(new ClaimListView),
      AskHapSp(new ClaimTotalsView), progress_(new Progress), Bun(InsurerFilter::HealthInsurance)
{
    const QDate last = Clock::today().addMonths(-1);
    year_ = last.year();
    month_ = last.month();
    setReport(last.toString("yyyy-MM"));

    AskListSpread->tip = tipOf;
    AskListSpread->setEmptyText("읽어온 청구가 없습니다.");
    splitter_->addWidget(AskListSpread);
    splitter_->addWidget(AskHapSp);
    splitter_->setChildrenCollapsible(false);
    splitter_->setStretchFactor(0, 1);
    splitter_->installEventFilter(this);
    progress_->setContentsMargins(4, 4, 4, 4);
    progress_->hide();
    auto *content = new QWidget;
    auto *layout = new QVBoxLayout(content);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(splitter_, 1);
    layout->addWidget(progress_);
    content->setFocusProxy(AskListSpread);
    setContent(content);

    QPushButton *choices = addCommand("청구 리스트");
    connect(choices, &QPushButton::clicked, this, [this, choices] {
        popUp(&frmChtAskList::fillListMenu, choices->mapToGlobal(QPoint(0, choices->height())));
    });
    connect(addCommand("청구리스트 읽어오기"), &QPushButton::clicked, this, &frmChtAskList::read);

    QHeaderView *numbers = AskListSpread->verticalHeader();
    numbers->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(numbers, &QWidget::customContextMenuRequested, this, [this, numbers](const QPoint &at) {
        popUp(&frmChtAskList::fillListMenu, numbers->mapToGlobal(at));
    });
    connect(AskListSpread, &SheetView::menuWanted, this, [this](int row, int, const QPoint &at) {
        row > 0 ? void(openClaim(row)) : popUp(&frmChtAskList::fillListMenu, at);
    });
    connect(AskListSpread, &SheetView::cellChosen, this, &frmChtAskList::ShowStoredStatement);
    connect(AskHapSp, &SheetView::menuWanted, this,
            [this](int, int, const QPoint &at) { popUp(&frmChtAskList::fillTotalsMenu, at); });
}

frmChtAskList::~frmChtAskList()
{
    // What was left out stands below for a while, at the list's expense.
    const int height = AskListSpread->height() + (progress_->isHidden() ? 0 : progress_->height());
    if (wasShown_) writeLines(splitFile, {QString::number(height * twips)});
}

bool frmChtAskList::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == splitter_ && event->type() == QEvent::Show && !std::exchange(wasShown_, true))
        QMetaObject::invokeMethod(this, &frmChtAskList::restoreSplit,
                                  Qt::QueuedConnection); // once it has its size
    return Pane::eventFilter(watched, event);
}

void frmChtAskList::restoreSplit()
{
    const int room = splitter_->height() - splitter_->handleWidth();
    const int kept = int(leadingNumber(readLines(splitFile).value(0))) / twips;
    const int list = kept > 0 && kept < room ? kept : room - totalsHeight;
    splitter_->setSizes({list, room - list});
}

// In this pane F1 finds a claim, whatever it means in the main window.
bool frmChtAskList::event(QEvent *event)
{
    const bool isKey = event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress;
    if (!isKey || static_cast<QKeyEvent *>(event)->keyCombination() != QKeyCombination(Qt::Key_F1))
        return Pane::event(event);
    event->accept();
    if (event->type() == QEvent::KeyPress) AskListSpread->FindCodeInList();
    return true;
}

// ---- menus

void frmChtAskList::popUp(void (frmChtAskList::*fill)(QMenu &), const QPoint &at)
{
    QMenu menu;
    (this->*fill)(menu);
    menu.exec(at);
}

void frmChtAskList::fillListMenu(QMenu &menu)
{
    const int firstYear = Clock::today().year() - 5;
    QStringList years, months;
    for (int year = firstYear; year <= firstYear + 10; ++year) years += QString("%1 년").arg(year);
    for (int month = 1; month <= 12; ++month) months += QDate(year_, month, 1).toString("MM 월");
    menu.addAction("이름색인", AskListSpread, &ClaimListView::FindCodeInList);
    addChoiceMenu(menu, "청구 년", numbered(years, firstYear), year_, [this] { setReport(choiceText()); });
    addChoiceMenu(menu, "청구 월", numbered(months, 1), month_, [this] { setReport(choiceText()); });
    addChoiceMenu(menu, "청구 구분", numbered(InsurerFilter::texts(Screen::Chart)), Bun);
    if (Settings::count() > 1)
        addChoiceMenu(menu, "청구 진료과", numbered(departmentTexts()), Kwa, [this] { read(); });
    menu.addAction("청구리스트 읽어오기", this, &frmChtAskList::read);
}

void frmChtAskList::fillTotalsMenu(QMenu &menu)
{
    int group = 0;
    for (const QString &name : ClaimTotalsView::groupNames())
        menu.addAction(name, this, [this, shown = group++] { AskHapSp->showGroup(shown); });
}

QString frmChtAskList::choiceText() const
{
    return QString("%1 [%2]").arg(QDate(year_, month_, 1).toString("yyyy-MM"), departmentTexts().value(Kwa));
}

// ---- the list

void frmChtAskList::read()
{
    listSetup_ = Settings::count() > 1 ? Kwa + 1 : 1;
    setReport(listReport_ = choiceText());
    std::optional<ClaimList> list;
    progress_->show();
    telling([&] {
        Progress::Run run(progress_, 0);
        list = LoadClaimList(Settings::at(listSetup_), QDate(year_, month_, 1).toString("yyyyMM"), Bun, run);
    });
    progress_->setVisible(!progress_->skipped().isEmpty());
    AskListSpread->setClaims(list ? list->rows : QList<ClaimRow>());
    AskHapSp->setTotals(list ? list->totals : ClaimTotals());
    AskListSpread->setFocus();
    if (list) tell("Loading 완료!");
}

void frmChtAskList::goToPatient(const QString &chtNo) { AskListSpread->goToPatient(chtNo); }

bool frmChtAskList::openClaim(int row)
{
    const ClaimRow claim = AskListSpread->claims().value(row - 1);
    if (claim.visits.isEmpty()) return false;
    setReport(listReport_);
    return openVisit(listSetup_, claim.chtNo, QDate::fromString(claim.visits.first(), "yyyyMMdd"));
}

void frmChtAskList::ShowStoredStatement(int row)
{
    if (!openClaim(row)) return;
    const auto stored = StoredStatement::read(AskListSpread->claims()[row - 1], Settings::at(listSetup_),
                                              MergePolicy::chart());
    try {
        if (isProtected() && stored.hasProtectedVisit())
            return tell("보호된 챠트입니다. 화면보호를 풀고 다시 읽으세요.", {}, Sign::Warning);
    } catch (const DbError &error) {
        return tell(error.text, {}, Sign::Warning);
    }
    emit statementRead(stored.shown());
}
