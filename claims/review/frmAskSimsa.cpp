#include "claims/review/frmAskSimsa.h"

#include "claims/master/claimscreen.h"
#include "claims/paper/carstatement.h"
#include "claims/review/daystrip.h"
#include "claims/review/inpatientstrip.h"
#include "claims/review/patientpane.h"
#include "claims/review/statementforms.h"
#include "claims/review/statementpages.h"
#include "fee/frmSumPrice.h"
#include "fee/month/claimlist.h"
#include "foundation/codes.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "inpatient/frmMidCalc.h"
#include "look/choices.h"
#include "look/fields.h"
#include "look/progress.h"
#include "platform/clock.h"
#include "platform/devices/printers.h"
#include "platform/printing/sheetprint.h"
#include "platform/prompts.h"
#include "visit/panes/errorlist.h"
#include "visit/panes/frmChtDisease.h"
#include "visit/panes/frmChtHistory.h"
#include "visit/panes/frmChtSlip.h"
#include "visit/panes/labpanel.h"
#include "visit/panes/pastvisitlist.h"
#include "visit/panes/picklists.h"
#include "visit/panes/slipmenus.h"
#include "visit/saving/correction.h"

#include <QApplication>
#include <QBoxLayout>
#include <QButtonGroup>
#include <QCloseEvent>
#include <QMainWindow>
#include <QMenuBar>
#include <QPushButton>
#include <QSplitter>
#include <QTabBar>
#include <QTabWidget>
#include <QTimer>

static const int listWidth = 360, sideWidth = 384, leastSideHeight = 52;
static const int roomForAll = 1760; // below it a statement needs the side panes' place

// ---- the window

frmAskSimsa::frmAskSimsa() : leftOut_({{"", 700}}), content_(new QWidget), price_(new frmSumPrice(this))
{
    setWindowTitle("화면심사");
    Settings::turnTo(1);
    screen_.policy = VisitPolicy::claims();
    patient_ = new PatientPane(screen_);
    diagnoses_ = new frmChtDisease(screen_);

    auto *layout = new QVBoxLayout(content_);
    layout->setContentsMargins(4, 4, 4, 4);
    layout->setSpacing(4);
    layout->addLayout(makeCommandLine());
    auto *top = new QHBoxLayout, *below = new QHBoxLayout, *pages = new QHBoxLayout;
    auto *visit = new QVBoxLayout;
    layout->addLayout(top);
    layout->addLayout(below, 1);
    top->addWidget(patient_, 5);
    top->addWidget(diagnoses_, 4);
    diagnoses_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    patient_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    below->addWidget(makeLists());
    below->addLayout(visit, 1);
    visit->addWidget(DaySp = new DayStrip);
    visit->addLayout(pages, 1);
    pages->addWidget(makePages(), 1);
    pages->addWidget(makeSide());
    (new QVBoxLayout(this))->addWidget(content_);
    this->layout()->setContentsMargins({});
    makeMenus();
    setFocusProxy(patient_);
    for (QLineEdit *field : findChildren<QLineEdit *>()) field->installEventFilter(this);

    connect(&screen_, &VisitOnScreen::opened, this, &frmAskSimsa::showOpened);
    connect(&screen_, &VisitOnScreen::patientChanged, this, &frmAskSimsa::showPatient);
    for (const auto changed :
         {&VisitOnScreen::ordersChanged, &VisitOnScreen::diagnosesChanged, &VisitOnScreen::patientChanged})
        connect(&screen_, changed, price_, &QWidget::hide); // never an old price
    connect(patient_, &PatientPane::patientWanted, this, &frmAskSimsa::openPatient);
    connect(DaySp, &DayStrip::visitChosen, this, &frmAskSimsa::openDay);
    connect(DaySp, &DayStrip::dayChosen, this, [this](int day) {
        const QString month = screen_.visit.isOpen() ? screen_.visit.ymd.left(6) : claimMonth();
        openDay(QDate(month.left(4).toInt(), month.right(2).toInt(), day));
    });
}

// The panes show what this holds, also while they close.
frmAskSimsa::~frmAskSimsa()
{
    SumTab->disconnect(this);
    delete content_;
    Settings::turnTo(1);
}

QBoxLayout *frmAskSimsa::makeCommandLine()
{
    auto *line = new QHBoxLayout;
    const auto button = [this, line](const QString &text, const std::function<void()> &work) {
        line->addWidget(enterButton(text, this, work));
    };
    line->addWidget(month_ = new MonthChoice(Clock::today().addMonths(-1)));
    line->addWidget(KwaCombo = departmentCombo());
    line->addWidget(BunCombo = new CodeCombo(InsurerFilter::texts(Screen::Claims)));
    BunCombo->setObjectName("BunCombo");
    button("Open(F3)", [this] { readList(); });
    line->addSpacing(8);
    line->addWidget(progress_ = new Progress, 1);
    line->addSpacing(8);
    button("신상 수정", [this] {
        if (patient_->store()) goOn();
    });
    button("색인", [this] {
        AskListTab->setCurrentIndex(Claims);
        AskListSpread->FindCodeInList();
    });
    button("List 저장", [this] { saveList(); });
    button("종  료", [this] { leave(); });
    addCommand("Open(F3)", Qt::Key_F3, [this] { readList(); });
    return line;
}

QWidget *frmAskSimsa::makeLists()
{
    AskListSpread = new ClaimListView;
    AskListSpread->setObjectName("AskListSpread");
    AskListSpread->setSelectionMode(QAbstractItemView::SingleSelection);
    AskListSpread->setEmptyText("청구 리스트가 없습니다. (F3)");
    connect(AskListSpread, &SheetView::cellChosen, this, &frmAskSimsa::openClaim);
    connect(AskListSpread, &SheetView::keyPressed, this, [this](int row, int, QKeyEvent *key) {
        if (key->key() != Qt::Key_Space) return;
        key->accept();
        openClaim(row);
    });
    auto *Menu_Asklist = new QMenu("청구리스트", AskListSpread);
    Menu_Asklist->addAction("청구리스트출력", this, &frmAskSimsa::printList);
    connect(AskListSpread, &SheetView::menuWanted, this,
            [=](int, int, const QPoint &at) { Menu_Asklist->popup(at); });

    Sp_Inf_List = new InpatientStrip;
    Sp_Inf_List->setObjectName("Sp_Inf_List");
    connect(Sp_Inf_List, &SheetView::menuWanted, this, &frmAskSimsa::readInpatients);
    connect(Sp_Inf_List, &InpatientStrip::patientChosen, this,
            [this](const QString &chtNo, const QString &name) {
                frmMidCalc::open(this, {.patient = {chtNo, name}, .turnsToChart = false});
            });
    auto *leftOut = new SheetView(&leftOut_);
    leftOut->setTitles(false);

    AskListTab = new QTabWidget;
    AskListTab->setFixedWidth(listWidth);
    AskListTab->addTab(AskListSpread, "List");
    AskListTab->addTab(makeTotals(), "합 계");
    AskListTab->addTab(Sp_Inf_List, "입원정보");
    AskListTab->setTabVisible(AskListTab->addTab(leftOut, QString()), false);
    return AskListTab;
}

QWidget *frmAskSimsa::makeTotals()
{
    AskHapSp = new ClaimTotalsView(ClaimTotalsView::Tall);
    AskHapSp->setObjectName("AskHapSp");
    AskHapRibbon = new QButtonGroup(this);
    auto *page = new QWidget;
    auto *grid = new QGridLayout(page);
    grid->setContentsMargins(0, 4, 0, 0);
    grid->setSpacing(4);
    const int across = 3;
    for (const QString &name : ClaimTotalsView::groupNames()) {
        const int group = int(AskHapRibbon->buttons().size());
        auto *button = new QPushButton(name);
        button->setCheckable(true);
        button->setChecked(group == ClaimTotals::Insurance);
        AskHapRibbon->addButton(button, group);
        grid->addWidget(button, group / across, group % across);
    }
    page->setFocusProxy(AskHapRibbon->checkedButton());
    grid->addWidget(AskHapSp, grid->rowCount(), 0, 1, across);
    connect(AskHapRibbon, &QButtonGroup::idClicked, AskHapSp, &ClaimTotalsView::showGroup);
    return page;
}

QWidget *frmAskSimsa::makePages()
{
    slip_ = new frmChtSlip(screen_);
    const auto command = [this](const QString &text, const std::function<void()> &work) {
        connect(slip_->addCommand(text), &QPushButton::clicked, addCommand(text, {}, work),
                &QAction::trigger);
    };
    command("명세서", [this] { showPrice(); });
    command("챠트저장      (Ins)", [this] { save(true); });
    command("챠트삭제", [this] { remove(); });
    addCommand("챠트저장", Qt::Key_Insert, [this] { save(true); });

    SumTab = new QTabWidget;
    SumTab->setObjectName("SumTab");
    SumTab->addTab(slip_, "&Slip");
    SumTab->addTab(statement_ = new StatementPage, "&Ask");
    SumTab->addTab(form_ = new FormPreview, "Myu");
    SumTab->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    connect(SumTab, &QTabWidget::currentChanged, this, [this](int page) {
        if (page != Slip && slip_->view()->isEditing()) // an entry that was refused
            return SumTab->setCurrentIndex(Slip);
        fitSide();
        if (page == Slip) slip_->view()->setFocus();
    });
    return SumTab;
}

QWidget *frmAskSimsa::makeSide()
{
    SelectTab = new QTabWidget;
    SelectTab->setObjectName("SelectTab");
    SelectTab->tabBar()->setProperty("narrow", true);
    SelectTab->addTab(past_ = new PastVisitList(PastVisitList::WithoutPictures), "과거슬립");
    past_->isProtected = [] { return true; };
    past_->markProtectionOf(screen_);
    connect(past_, &PastVisitList::chosen, slip_, &frmChtSlip::repeat);

    const std::pair<PickList *, const char *> picks[] = {{new LibraryList(Library::Diagnoses), "병명모음"},
                                                         {new LibraryList(Library::Items), "수가모음"},
                                                         {new RoutineList, "약속처방"}};
    for (const auto &[list, name] : picks) {
        SelectTab->addTab(list, name);
        connect(list, &PickList::picked, slip_, &frmChtSlip::add);
    }

    errors_ = new ErrorList(screen_, [this](const Visit &visit) { return enterAdmission(visit); });
    SelectTab->addTab(errors_, "청구에러");
    connect(errors_, &ErrorList::chosen, this, &frmAskSimsa::openError);
    connect(errors_, &ErrorList::wanted, this, &frmAskSimsa::toErrors);

    auto *lab = new LabPanel(screen_);
    SelectTab->addTab(lab, "검사의뢰");
    connect(slip_, &frmChtSlip::boardOrdered, this, [this, lab] { SelectTab->setCurrentWidget(lab); });

    auto *side = new QSplitter(Qt::Vertical);
    side->setFixedWidth(sideWidth);
    side->setChildrenCollapsible(false);
    for (QWidget *pane : QWidgetList{SelectTab, history_ = new frmChtHistory(screen_)}) {
        pane->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
        pane->setMinimumHeight(leastSideHeight);
        side->addWidget(pane);
    }
    side->setSizes({400, 100});
    return side_ = side;
}

void frmAskSimsa::turnTo(Page page)
{
    SumTab->setCurrentIndex(page);
    if (page == Slip) return slip_->view()->setFocus();
    toList(); // beside a statement the clerk steps through it
}

void frmAskSimsa::toList()
{
    AskListTab->setCurrentIndex(Claims);
    AskListSpread->setFocus();
}

void frmAskSimsa::toErrors()
{
    if (side_->isHidden()) turnTo(Slip);
    SelectTab->setCurrentWidget(errors_);
    errors_->setFocus();
}

// What is typed behind a correction belongs to the next patient.
void frmAskSimsa::goOn() { isFromErrors_ ? toErrors() : toList(); }

// Tab stays inside a grid that is typed in, so F6 leads from pane to pane.
void frmAskSimsa::walkPanes(int step)
{
    QList<QWidget *> panes{AskListTab, SumTab, diagnoses_, SelectTab, history_, month_->YYCombo, patient_};
    panes.removeIf([](const QWidget *pane) { return !pane->isVisible(); });
    const auto now =
        std::ranges::find_if(panes, [this](QWidget *pane) { return pane->isAncestorOf(focusWidget()); });
    QWidget *next = panes[(now - panes.begin() + panes.size() + step) % panes.size()];
    if (auto *tabs = qobject_cast<QTabWidget *>(next)) next = tabs->currentWidget();
    auto *grid = next->findChild<SheetView *>();
    (grid && grid->isVisible() && !next->focusProxy() ? grid : next)->setFocus(Qt::TabFocusReason);
}

void frmAskSimsa::fitSide() { side_->setVisible(SumTab->currentIndex() == Slip || width() >= roomForAll); }

void frmAskSimsa::resizeEvent(QResizeEvent *) { fitSide(); }

// ---- menus and keys

QAction *frmAskSimsa::addCommand(const QString &text, const QKeySequence &key,
                                 const std::function<void()> &work)
{
    QAction *action = addAction(text, key, this, [this, work] {
        if (SheetView::finishEditingAnywhere(this))
            work(); // what is still being typed belongs to what it works on
    });
    action->setAutoRepeat(false);
    return action;
}

QMenu *frmAskSimsa::addMenu(const QString &title)
{
    auto *menu = new QMenu(title, this);
    menus_ += menu->menuAction();
    return menu;
}

void frmAskSimsa::makeMenus()
{
    const auto renew = [this](QMenu *menu, auto *owner) {
        connect(menu, &QMenu::aboutToShow, this, [menu, owner] {
            qDeleteAll(menu->findChildren<QMenu *>(Qt::FindDirectChildrenOnly));
            menu->clear();
            owner->fillMenu(*menu);
        });
    };
    const auto caption = [this](const QString &text) { return menus_.emplace_back(new QAction(text, this)); };
    const auto divide = [&] { caption("|")->setEnabled(false); };

    fillFileMenu(*addMenu("&File"));
    renew(addMenu("과거력")->addMenu("과거슬립"), past_);
    renew(addMenu("청구에러"), errors_);
    QMenu *totals = addMenu("청구집계");
    for (QAbstractButton *group : AskHapRibbon->buttons())
        totals->addAction(group->text(), this, [this, group] {
            AskListTab->setCurrentIndex(Totals);
            group->click();
        });
    renew(addMenu("진단명"), diagnoses_);
    slip_->menus()->fillForCode(*addMenu("처방")->addMenu("코드칸 처리"));

    divide();
    const auto showTime = [time = caption({})] {
        // A menu bar whose captions change forgets which of its menus is open.
        if (!QApplication::activePopupWidget()) time->setText(Clock::now().toString("'현재시간' - HH:mm"));
    };
    auto *clock = new QTimer(this);
    connect(clock, &QTimer::timeout, this, showTime);
    clock->start(1000);
    showTime();
    divide();

    Menu_Kwa = addMenu({});
    Menu_Kwa->menuAction()->setVisible(Settings::count() > 1);
    for (int setup = 1; setup <= Settings::count(); ++setup)
        Menu_Kwa
            ->addAction(Settings::departments()[setup - 1], this, [this, setup] { turnToDepartment(setup); })
            ->setCheckable(true);
    showDepartment();
    Menu_Age = caption("환자나이");
    divide();
    menus_ += addCommand("명세서출력", {}, [this] { printStatement(); });
}

void frmAskSimsa::fillFileMenu(QMenu &menu)
{
    menu.addAction("청구리스트 읽어오기")->setEnabled(false);
    menu.addSeparator();
    menu.addAction(addCommand("챠트 저장", {}, [this] { save(false); }));
    menu.addSeparator();
    menu.addAction(addCommand("쳐트삭제", {}, [this] { remove(); }));
    menu.addSeparator();
    menu.addAction("명세서출력")->setEnabled(false);
    menu.addSeparator();
    menu.addAction(addCommand("&Slip(처방화면)", Qt::CTRL | Qt::Key_S, [this] { turnTo(Slip); }));
    menu.addAction(addCommand("&Ask(청구화면)", Qt::CTRL | Qt::Key_A, [this] { turnTo(Ask); }));
    menu.addAction(addCommand("다음 창", Qt::Key_F6, [this] { walkPanes(1); }));
    menu.addAction(addCommand("이전 창", Qt::SHIFT | Qt::Key_F6, [this] { walkPanes(-1); }));
    menu.addSeparator();
    QAction *wayOut = addAction("종  료", Qt::Key_Escape, this, &frmAskSimsa::leave); // from any cell
    wayOut->setAutoRepeat(false);
    menu.addAction(wayOut);
}

// Ctrl+A turns the page in a field too, where it would select the text.
bool frmAskSimsa::eventFilter(QObject *, QEvent *event)
{
    return event->type() == QEvent::ShortcutOverride &&
           static_cast<QKeyEvent *>(event)->keyCombination() == (Qt::CTRL | Qt::Key_A);
}

// What is typed where nothing takes it: the next patient's number, or a code.
void frmAskSimsa::keyPressEvent(QKeyEvent *key)
{
    const QString text = typedText(key);
    if (text.isEmpty()) return QWidget::keyPressEvent(key);
    if (text[0].isDigit()) return patient_->beginNumber(text);
    SumTab->setCurrentIndex(Slip);
    slip_->beginCode(text);
}

void frmAskSimsa::showEvent(QShowEvent *event)
{
    auto *main = qobject_cast<QMainWindow *>(window());
    if (!main || event->spontaneous()) return;
    main->menuBar()->addActions(menus_);
    programTitle_ = main->windowTitle();
    showPatient();
}

void frmAskSimsa::hideEvent(QHideEvent *event)
{
    auto *main = qobject_cast<QMainWindow *>(window());
    if (!main || event->spontaneous()) return;
    for (QAction *menu : std::as_const(menus_)) main->menuBar()->removeAction(menu);
    main->setWindowTitle(programTitle_);
    price_->hide();
}

void frmAskSimsa::leave()
{
    if (price_->isVisible()) return price_->hide();
    if (ask("화면심사를 종료 합니다", "종료")) close();
}

void frmAskSimsa::closeEvent(QCloseEvent *event) { event->setAccepted(screen_.close()); }

// ---- the list

ReviewList frmAskSimsa::chosenList() const
{
    return {KwaCombo->currentIndex() + 1, month_->month(), BunCombo->currentIndex()};
}

void frmAskSimsa::readInpatients()
{
    const ReviewList chosen = chosenList();
    Sp_Inf_List->read(Settings::at(chosen.setup), chosen.month);
}

static void markSeen(Sheet &list, int row)
{
    list.setFill(row, Fill::NoteYellow);
    list.setTone(row, Tone::Quiet);
}

// A read that fails or is stopped leaves the list that is there.
void frmAskSimsa::readList()
{
    ReviewList list = chosenList();
    if (!turnToDepartment(list.setup)) return;
    telling([&] {
        const bool isLoaded = loadSaved(list);
        if (!isLoaded && !build(list)) return;
        if (isLoaded && list.path() != (list_.month.isEmpty() ? QString() : list_.path())) showSums({}, {});
        list_ = list;
        readInpatients();
        AskListSpread->setClaims(list_.rows);
        for (const int row : std::as_const(list_.seen)) markSeen(*AskListSpread->sheet(), row);

        int next = 1;
        while (next < list_.rows.size() && list_.seen.contains(next)) ++next;
        AskListSpread->goTo(next, ClaimListView::ChtNo);
        if (!isLoaded) tell("Loading 완료!");
    });
    toList();
}

bool frmAskSimsa::loadSaved(ReviewList &list)
{
    if (!list.isSaved() || !ask("전에 화면심사를 한 List가 있습니다. 기존 화면심사 List를 Loading 할까요?",
                                "전에 화면심사한 List가 있습니다."))
        return false;
    if (list.load()) return true;
    tell(QString("'%1' 화일을 읽을 수 없어 List를 새로 만듭니다.").arg(list.path()), {}, Sign::Warning);
    return false;
}

bool frmAskSimsa::build(ReviewList &list)
{
    // What it leaves out gets a tab of its own: the command line has no room for names.
    struct Run : Progress::Run {
        using Progress::Run::Run;
        void skip(const QString &what) override { LongRun::skip(what); }
    } run(progress_, 0);
    const auto built = LoadClaimList(Settings::at(list.setup), list.month, list.filter, run);
    if (!built) return false;
    list.rows = built->rows;
    showSums(built->totals, run.skipped);
    return true;
}

void frmAskSimsa::showSums(const ClaimTotals &totals, const QStringList &leftOut)
{
    AskHapSp->setTotals(totals);
    leftOut_.setRows(int(leftOut.size()));
    for (int row = 1; row <= leftOut_.rows(); ++row) {
        leftOut_.setText(row, 1, leftOut[row - 1]);
        leftOut_.setTone(row, Tone::Warning);
    }
    AskListTab->setTabText(LeftOut, QString("빠진 것 %1 건").arg(leftOut.size()));
    AskListTab->setTabVisible(LeftOut, !leftOut.isEmpty());
}

void frmAskSimsa::saveList()
{
    if (list_.month.isEmpty()) return; // an empty screen doesn't replace yesterday's work
    telling(
        [this] { list_.save() ? tell("저장 완료", {}, Sign::Done) : tell("저장 실패", {}, Sign::Warning); });
}

void frmAskSimsa::printList()
{
    if (list_.rows.isEmpty()) return;
    const Sheet &shown = *AskListSpread->sheet();
    QList<Sheet::Column> columns{{"", 48, Sheet::Number}};
    for (int column = ClaimListView::Class; column <= ClaimListView::Share; ++column)
        columns += {shown.column(column).title, 110, shown.column(column).kind};
    Sheet sheet(columns);
    sheet.setRows(shown.rows());
    for (int row = 1; row <= sheet.rows(); ++row) {
        sheet.setNumber(row, 1, list_.rows[row - 1].number);
        for (int column = 2; column <= sheet.columns(); ++column)
            sheet.setText(row, column, shown.text(row, ClaimListView::Class + column - 2));
    }
    telling([&] {
        print(SheetPrint{.sheet = &sheet, .title = "청구리스트 " + dashedYmd(list_.month + "01").left(7)}
                  .printout());
        tell("청구리스트 출력 완료", "확인");
    });
}

// ---- opening

// The visit on screen would be saved into the other department's databases, so it leaves first.
bool frmAskSimsa::turnToDepartment(int setup)
{
    if (setup != Settings::atWork() && screen_.close()) {
        Settings::turnTo(setup);
        for (PickList *list : findChildren<PickList *>()) list->read();
    }
    showDepartment();
    return setup == Settings::atWork();
}

void frmAskSimsa::showDepartment()
{
    const QList<QAction *> departments = Menu_Kwa->actions();
    const QAction *atWork = departments[Settings::atWork() - 1];
    for (QAction *department : departments) department->setChecked(department == atWork);
    Menu_Kwa->setTitle('<' + atWork->text() + '>');
}

StoredStatement frmAskSimsa::storedStatement(const ClaimRow &claim) const
{
    const Reading reading;
    auto stored = StoredStatement::read(claim, Settings::at(list_.setup), MergePolicy::review());
    stored.compareWithList(list_.month, list_.filter);
    return stored;
}

void frmAskSimsa::openClaim(int row)
{
    if (row < 1 || row > list_.rows.size() || !screen_.close() || !turnToDepartment(list_.setup)) return;
    const ClaimRow claim = list_.rows[row - 1];
    markSeen(*AskListSpread->sheet(), row);
    list_.seen += row;

    isFromErrors_ = false;
    patient_->setChartNumber(claim.chtNo);
    const StoredStatement stored = storedStatement(claim);
    showStatement(stored);
    // Without a visit left it is the patient alone: Insert must not bring a deleted day back.
    screen_.open(claim.chtNo, QDate::fromString(stored.row.visits.value(0), "yyyyMMdd"));
    turnTo(Page(SumTab->currentIndex()));
}

void frmAskSimsa::openError(int setup, const QString &chtNo, const QDate &day)
{
    if (!screen_.close() || !turnToDepartment(setup)) return;
    isFromErrors_ = true;
    patient_->setChartNumber(chtNo);
    if (screen_.open(chtNo, day) == VisitOnScreen::Opened) turnTo(Slip);
}

void frmAskSimsa::openPatient(const QString &chtNo)
{
    if (chtNo.isEmpty() || !screen_.close()) return;
    isFromErrors_ = false;
    screen_.openPatient(chtNo);
    patient_->toName();
}

void frmAskSimsa::openDay(const QDate &day)
{
    const Visit &visit = screen_.visit;
    if (!day.isValid() || !visit.hasPatient()) return;
    const bool isThere = visit.isOpen() && visit.ymd == day.toString("yyyyMMdd");
    if (isThere || screen_.open(QString(visit.chtNo()), day) == VisitOnScreen::Opened) turnTo(Slip);
}

QString frmAskSimsa::claimMonth() const { return claimMonth_.isEmpty() ? chosenList().month : claimMonth_; }

void frmAskSimsa::showOpened()
{
    const Visit &visit = screen_.visit;
    price_->hide();
    if (!visit.hasPatient()) showStatement({});
    screen_.change([this](Visit &visit) { visit.pastUntil = claimMonth() + "28"; });
    past_->open(visit.hasPatient() ? visit.chtNo() : QString(), visit.pastUntil);
    showPatient();
}

void frmAskSimsa::showPatient()
{
    const Class_Person &patient = screen_.visit.patient;
    const bool isThere = screen_.visit.hasPatient();
    Menu_Age->setText(isThere ? QString("%1(%2)").arg(patient.Age, patient.Sex) : "환자나이");
    if (programTitle_.isEmpty() || !isVisible()) return;
    window()->setWindowTitle(isThere ? QString("%1 보호자:%2 Tel:%3 Addr:%4 %5")
                                           .arg(programTitle_, patient.Rec_JoHap_PNm(5).text(),
                                                patient.Rec_Tel.text(), patient.Rec_Addr1.text(),
                                                patient.Rec_Addr2.text())
                                     : programTitle_);
}

void frmAskSimsa::showStatement(const std::optional<StoredStatement> &stored)
{
    claimMonth_ = stored ? list_.month : QString();
    statement_->setStatement(stored);
    form_->setStatement(stored);
    stored ? DaySp->setVisits(stored->claim.visits) : DaySp->setVisits({});
}

// ---- the visit

void frmAskSimsa::save(bool rewritesPrescription)
{
    if (screen_.visit.orders.firstUnknown()) turnTo(Slip);
    if (slip_->opensUnknown() || !screen_.visit.isOpen() || !patient_->settle() || !screen_.isVisitMeant())
        return;
    const auto admit = [this](const Visit &visit) { return enterAdmission(visit); };
    bool isStored = false;
    screen_.change(
        [&](Visit &visit) { isStored = saveCorrection(visit, admit, rewritesPrescription).stored; });
    if (!isStored) return;
    emit screen_.patientChanged(); // it may have followed another workstation
    showOpened();
    goOn();
    tell("저장 완료", {}, Sign::Done);
}

void frmAskSimsa::remove()
{
    if (screen_.visit.isOpen() && screen_.mayDelete() && deleteVisit(screen_.visit)) screen_.drop();
}

bool frmAskSimsa::enterAdmission(const Visit &visit)
{
    frmMidCalc::open(this, {.patient = {visit.chtNo(), visit.patient.Rec_Name}, .turnsToChart = false});
    return true;
}

void frmAskSimsa::showPrice()
{
    if (price_->isVisible()) return price_->hide();
    const Visit &visit = screen_.visit;
    if (!visit.isOpen() || !patient_->settle()) return;
    telling([&] {
        price_->setStatement(priceOf(gather(visit), wardStay(visit)), visit.insuranceClass);
        price_->show();
    });
}

// ---- printing

// The active row's, from what is stored by now, whichever claim is on screen.
void frmAskSimsa::printStatement()
{
    const int row = AskListSpread->row();
    if (row < 1) return;
    const ClaimRow claim = list_.rows[row - 1];
    const int insurer = ClaimClass::insurer(claim.ClaimClassCode);
    if (!ClaimClass::goesIntoMaster(claim.ClaimClassCode) && insurer != ClaimClass::Car &&
        insurer != ClaimClass::Accident)
        return tell("자동차보험 또는 산업재해만 출력 가능 합니다.");

    const StoredStatement stored = storedStatement(claim);
    if (!stored.missing.isEmpty())
        return tell(stored.missing.join('\n') + "\n\n명세서를 출력하지 않습니다.", claim.title(),
                    Sign::Warning);
    if (stored.claim.visits.empty()) return;
    telling([&] {
        if (insurer == ClaimClass::Car) {
            const auto typed = askCode("명세서 일련번호?", "명세서 일련번호", QString::number(claim.number));
            if (const int serial = typed.value_or(QString()).trimmed().toInt())
                PrintStatementText(stored, serial);
        } else if (insurer != ClaimClass::Accident) {
            print(statementForm(stored, form_->number()));
        } else if (!stored.claim.lines.isEmpty()) {
            print(accidentForm(stored));
        }
    });
}
