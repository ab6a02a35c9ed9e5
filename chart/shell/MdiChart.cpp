#include "chart/shell/MdiChart.h"

#include "boards/frmBoard.h"
#include "capture/frmChtPadientPic.h"
#include "chart/claims/frmChtAskList.h"
#include "chart/claims/frmChtAskSimsa.h"
#include "chart/notebook/frmChtSelect.h"
#include "chart/patient/calls.h"
#include "chart/patient/frmChtCalender.h"
#include "chart/patient/frmChtDeGi.h"
#include "chart/patient/frmChtPerson.h"
#include "chart/shell/chartcommands.h"
#include "chart/shell/panecolours.h"
#include "chart/slip/frmDrug_Information.h"
#include "chart/slip/frmRtInfor.h"
#include "chart/slip/frmTukJungList.h"
#include "exams/examscreens.h"
#include "fee/frmSumPrice.h"
#include "fee/visitfacts.h"
#include "foundation/backup.h"
#include "foundation/dialogs/frmMessenger.h"
#include "foundation/dialogs/frmPersonSearch.h"
#include "foundation/messages/station.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "inpatient/frmMidCalc.h"
#include "look/panearea.h"
#include "look/sheetview.h"
#include "payment/panes/frmSuNapSearch.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/program.h"
#include "platform/prompts.h"
#include "platform/rounding.h"
#include "reception/registration/frmPersonFamily.h"
#include "reception/registration/frmReserve.h"
#include "visit/gather.h"
#include "visit/options.h"
#include "visit/panes/frmChtDisease.h"
#include "visit/panes/frmChtHistory.h"
#include "visit/panes/frmChtSlip.h"
#include "visit/saving/visitrow.h"

#include <QAction>
#include <QApplication>
#include <QCloseEvent>
#include <QScreen>
#include <QStyle>
#include <QTimer>

static const QString programTitle = "[KestrovaVondal 2000]";

// Who waits stands at the left, the patient above, the slip in the middle, what is known of him at the right.
// A wide screen shows all of the patient's fields, and the diagnoses and notes above the slip. Panes that are
// only called at times stand below the slip.
static Arrangement firstArrangement(const PaneArea &area)
{
    const qreal width = area.width(), height = area.height();
    const bool wide = width >= 1700;
    const qreal left = wide ? 304 : 234, right = wide ? width * 0.263 : width * 0.302;
    const qreal middle = width - left - right, patient = wide ? 220 : 127, calendar = 230;
    const PaneStrip called(area, {"가계도", "기초검사", "안과처방", "산전기록", "산과기초검사", "분만기록",
                                  "방사선소견", "청구List", "환자사진", "작은그림"});
    const qreal slipTop = wide ? patient + 184 : patient, most = (height - slipTop) * 0.6;
    const qreal below =
        area.isShown(area.pane("청구List")) ? most : called.height(most); // a list and its totals

    Arrangement places{area.size(),
                       {{"대기자", {0, 0, left, height - calendar}},
                        {"내원달력", {0, height - calendar, left, calendar}},
                        {"환자신상", {left, 0, width - left, patient}},
                        {"Slip", {left, slipTop, middle, height - slipTop - below}}}};
    if (wide) {
        places.panes += {"Disease", {left, patient, middle * 0.6, 184}};
        places.panes += {"History", {left + middle * 0.6, patient, middle * 0.4, 184}};
        places.panes += {"모음장", {left + middle, patient, right, height - patient}};
    } else {
        places.panes += {"Disease", {left + middle, patient, right, 137}};
        places.panes += {"History", {left + middle, patient + 137, right, 128}};
        places.panes += {"모음장", {left + middle, patient + 265, right, height - patient - 265}};
    }
    places.panes += called.places({left, height - below, middle, below});
    return places;
}

MdiChart::MdiChart() : MainWindow(chartCommands, chartLayouts)
{
    makePanes();
    makeCommands();
    colours_ = new PaneColours(area_);
    colours_->load();
    connect(layouts_, &Layouts::colouringChanged, colours_, &PaneColours::setPicking);
    connect(layouts_, &Layouts::protectionChanged, this, [this](bool on) {
        screen_.isProtected = on;
        notebook_->read();
    });
    restorePlace();
    layouts_->start(firstArrangement);
    showOpened();

    Station::current().notify(Station::Chart, true);
    Station::current().receive([this](const WaitPayMessage &message) { ApplyWaitMessage(message); });
    QTimer::singleShot(0, this, [this] {
        person_->next();
        if (area_->isShown(waitingPane_)) waitingPane_->activate(); // where Enter calls the first patient
    });
}

// The panes show what this holds, also while they close.
MdiChart::~MdiChart() { delete takeCentralWidget(); }

void MdiChart::start()
{
    if (Settings::at(1).isOn(Setting::AskDaysAtStart)) {
        const auto answer = askCode("오늘 기본 처방 일수를 입력하세요", "처방일수", "1");
        const double days = roundHalfEven(leadingNumber(answer.value_or(QString())));
        OrderOptions::daysToday = days >= 1 && days <= SHRT_MAX ? float(days) : 1;
    }
}

// ---- panes

void MdiChart::makePanes()
{
    // Before the panes are emptied: they name the rooms of the department at work.
    connect(&screen_, &VisitOnScreen::opened, this, [this] {
        if (!screen_.visit.isOpen()) turnToDepartment(ownSetup_);
    });
    person_ = new frmChtPerson(screen_);
    waitingPane_ = new frmChtDeGi(waiting_);
    calendar_ = new frmChtCalender(screen_);
    slip_ = new frmChtSlip(screen_);
    makeNotebook();
    family_ = new frmPersonFamily([this] { return person_->asShown(); });
    family_->setInput(false);
    price_ = new frmSumPrice(this);
    for (Pane *pane : QList<Pane *>{person_, new frmChtHistory(screen_), new frmChtDisease(screen_), slip_,
                                    calendar_, notebook_, waitingPane_, family_})
        add(pane);
    add(photo_ = new frmChtPadientPic);
    exams_ = new ExamScreens(*this, *layouts_);
    exams_->joinChart(screen_);
    addClaimList();
    waitingPane_->setDay(person_->day());
    person_->open = [this](const QString &chtNo, const QDate &day) { return open(chtNo, day); };

    connect(this, &MainWindow::departmentChosen, this, [this](int setup) {
        person_->setDepartment(Settings::at(setup).Dept());
        waitingPane_->turnTo(setup); // else it would go on naming the department of whoever is typed
    });
    connect(&screen_, &VisitOnScreen::opened, this, &MdiChart::showOpened);
    connect(&screen_, &VisitOnScreen::patientChanged, this, &MdiChart::showPatient);
    for (const auto changed :
         {&VisitOnScreen::ordersChanged, &VisitOnScreen::diagnosesChanged, &VisitOnScreen::patientChanged})
        connect(&screen_, changed, this, [this] {
            if (price_->isVisible() && !calculate().isEmpty()) price_->hide(); // never an old price
        });
    connect(person_, &frmChtPerson::begun, this, [this] {
        if (waiting_.day != person_->day().toString("yyyyMMdd")) waitingPane_->setDay(person_->day());
        if (!isOn(Setting::DepartmentFixed)) setDepartmentFixed(false);
    });
    connect(person_, &frmChtPerson::dayChosen, waitingPane_, &frmChtDeGi::setDay);
    connect(person_, &frmChtPerson::received, this, [this](const QString &chtNo) {
        const int row = waiting_.find(chtNo), room = person_->asShown().patient.Rec_Gb(Class_Person::Room);
        const bool goesElsewhere = row && waiting_.row(row).room != room;
        waiting_.refresh(chtNo);
        if (goesElsewhere) waitingPane_->pass(chtNo);
    });
    connect(person_, &frmChtPerson::visitWanted, slip_, &frmChtSlip::activate);
    connect(calendar_, &frmChtCalender::visitWanted, person_, &frmChtPerson::turnTo);
    connect(calendar_, &frmChtCalender::roomWanted, this, [this] {
        area_->setMaximised(area_->maximised() ? nullptr : calendar_);
        calendar_->activate();
    });
    connect(family_, &frmPersonFamily::patientWanted, this,
            [this](const QString &chtNo) { open(chtNo, Clock::today()); });
    connect(family_, &frmPersonFamily::received, this,
            [this](const QString &chtNo) { waiting_.refresh(chtNo); });
    connect(waitingPane_, &frmChtDeGi::patientChosen, this, &MdiChart::call);
    connect(waitingPane_, &frmChtDeGi::nobodyCalled, this, &MdiChart::closeFinished);
    connect(slip_, &frmChtSlip::saveWanted, this, [this] { commands_->run("save"); });
    connect(slip_, &frmChtSlip::patientWanted, person_, &frmChtPerson::next);
    connect(slip_, &frmChtSlip::nextPatientWanted, waitingPane_, [this] {
        waiting_.moveOn();
        const int next = waiting_.firstWaiting();
        next ? waitingPane_->choose(next) : closeFinished();
    });
    connect(waitingPane_, &frmChtDeGi::changed, this, &MdiChart::tellOthers);
}

void MdiChart::makeNotebook()
{
    notebook_ =
        new frmChtSelect(screen_, [this](const Visit &visit) { return close_.enterAdmission(visit); });
    notebook_->readOptions();
    connect(notebook_, &frmChtSelect::chosen, slip_, &frmChtSlip::repeat);
    connect(notebook_, &frmChtSelect::picked, slip_, &frmChtSlip::add);
    connect(notebook_, &frmChtSelect::written, slip_, &frmChtSlip::write);
    notebook_->mayOrder = [this] { return slip_->view()->finishEditing(); };
    connect(notebook_, &frmChtSelect::boardsChanged, slip_, [this] {
        if (!slip_->view()->isEditing())
            slip_->view()->goTo(screen_.visit.orders.lastRow(), OrderColumn::Code);
    });
    connect(notebook_, &frmChtSelect::visitWanted, this, &MdiChart::openIn);
}

void MdiChart::beginNumber(const QString &first) { person_->typeNumber(first); }
void MdiChart::beginCode(const QString &first) { slip_->beginCode(first); }

void MdiChart::addClaimList()
{
    auto *claims = new frmChtAskList;
    add(claims);
    claims->openVisit = [this](int setup, const QString &chtNo, const QDate &day) {
        const VisitOnScreen::Opening opening = openIn(setup, chtNo, day);
        if (opening == VisitOnScreen::Unknown) return screen_.close(); // his claim is no other patient's
        return opening == VisitOnScreen::Opened && !screen_.visit.isHidden;
    };
    claims->isProtected = [this] { return screen_.isProtected; };
    connect(claims, &frmChtAskList::statementRead, this, [this](const ShownStatement &statement) {
        price_->setStatement(statement);
        price_->show();
    });
}

void MdiChart::turnToDepartment(int setup)
{
    const int before = Settings::atWork();
    MainWindow::turnToDepartment(setup);
    if (Settings::atWork() != before) notebook_->Form_Clear();
}

// A visit that stays on screen keeps its department.
VisitOnScreen::Opening MdiChart::openIn(int setup, const QString &chtNo, const QDate &day)
{
    const int before = Settings::atWork();
    turnToDepartment(setup);
    const VisitOnScreen::Opening opening = screen_.open(chtNo, day);
    if (opening != VisitOnScreen::Opened) turnToDepartment(before);
    return opening;
}

VisitOnScreen::Opening MdiChart::open(const QString &chtNo, const QDate &day)
{
    int setup = Settings::atWork();
    const bool isOnScreen = chtNo == screen_.visit.chtNo();
    if (!isOnScreen && !telling([&] { setup = setupFor(chtNo, day); })) return VisitOnScreen::Refused;
    return openIn(setup, chtNo, day);
}

int MdiChart::setupOf(Department department) const { return department ? department.setup() : ownSetup_; }

// Whoever stands on the list in view opens where he waits, as by a double click there. Whoever was finished
// there opens there again, unless the own department has him on that day, too.
int MdiChart::setupFor(const QString &chtNo, const QDate &day) const
{
    if (waiting_.day != day.toString("yyyyMMdd")) return ownSetup_;
    const auto waitsFor = [this](int row) { return setupOf(waitingPane_->departmentOf(row)); };
    for (int row = 1; row <= waiting_.sheet.rows(); ++row) // he may wait for several
        if (waiting_.row(row).chartNo == chtNo && waitsFor(row) == ownSetup_) return ownSetup_;
    if (const int row = waiting_.find(chtNo)) return waitsFor(row);
    const auto isSeenBy = [&](int setup) {
        const Database list(YearListPath(day.year(), Settings::at(setup).Dept()));
        return Class_List().load(list, {waiting_.day + chtNo});
    };
    const bool isFinished = DayList::hasTabs() && waiting_.tab != ownSetup_ && isSeenBy(waiting_.tab);
    return isFinished && !isSeenBy(ownSetup_) ? waiting_.tab : ownSetup_;
}

// The list stays on its day: the doctor may be finishing yesterday's charts.
void MdiChart::call(const QString &chtNo, Department department)
{
    const QDate day = QDate::fromString(waiting_.day, "yyyyMMdd");
    if (openIn(setupOf(department), chtNo, day) != VisitOnScreen::Opened) return;
    // Another workstation may have taken him off the list while the doctor answered a question.
    if (const int row = waiting_.find(chtNo)) callFromList(waiting_, row);
}

// Nobody waits, and what is typed next isn't for the patient who has left. Who is on hold comes back.
void MdiChart::closeFinished()
{
    const Visit &visit = screen_.visit;
    if (!visit.isStored || !screen_.unsaved().isEmpty()) return;
    Class_List row;
    if (!telling([&] { row = storedRow(Database(listPathOf(visit)), visit); }) ||
        row.Rec_Sw(Class_List::State) == ListState::Held)
        return;
    screen_.close();
    if (waiting_.day != Clock::ymd()) waitingPane_->setDay(Clock::today()); // yesterday's charts are finished
}

void MdiChart::search()
{
    const auto patient = pick<frmPersonSearch>(this);
    if (patient && open(patient->chtNo, Clock::today()) == VisitOnScreen::Opened)
        findChild<frmChtAskList *>()->goToPatient(patient->chtNo);
}

void MdiChart::openAppointments()
{
    const auto chosen = frmReserve::open(this, screen_.visit.chtNo());
    waitingPane_->read();
    if (chosen) open(chosen->chtNo, chosen->day);
}

// The visit that the doctor picks from the takings may be another department's.
void MdiChart::openPayments()
{
    const std::optional<PaymentRow> picked =
        frmSuNapSearch::open(this, person_->onForm().selection(person_->age()), frmSuNapSearch::Status,
                             [this] { return person_->keep(); });
    if (!picked) return showPatient(); // the patient's debt may have changed
    openIn(picked->setup, picked->chtNo, QDate::fromString(picked->ymd, "yyyyMMdd"));
}

void MdiChart::openReview()
{
    auto *window = findChild<frmChtAskSimsa *>();
    if (!window) {
        window = new frmChtAskSimsa([this] { return screen_.screens(); }, this);
        window->setAttribute(Qt::WA_DeleteOnClose);
        connect(window, &frmChtAskSimsa::recalculated, waitingPane_, &frmChtDeGi::read);
        connect(window, &frmChtAskSimsa::recalculated, price_, &QWidget::hide); // never an old price
    }
    window->show();
    window->activateWindow();
}

void MdiChart::openPresets()
{
    notebook_->SelectTab_Click_Public(frmChtSelect::Routines, true);
    connect(frmRtInfor::openOver(this, screen_), &frmRtInfor::changed, notebook_,
            &frmChtSelect::Routine_Search, Qt::UniqueConnection);
}

void MdiChart::showOpened()
{
    price_->hide();
    for (int i = 0; i < 3 && screen_.visit.isHidden; ++i) QTimer::singleShot(250 * i, &QApplication::beep);
    showPatient();
    if (!screen_.visit.isOpen()) return;
    // Back from another day's charts.
    if (screen_.visit.ymd == Clock::ymd() && waiting_.day != Clock::ymd())
        waitingPane_->setDay(Clock::today());
    // Nobody could choose it any more.
    if (isOn(Setting::DepartmentFixed) && !isDepartmentFixed())
        waitingPane_->turnTo(ownSetup_ = Settings::atWork());
    setDepartmentFixed(true);
    turnToVisit();
    if (Setup(Setting::EyeClinic).startsWith('1')) layouts_->show(eyeExams.title);
}

void MdiChart::showPatient()
{
    family_->search();
    const Visit &visit = screen_.visit;
    photo_->setPatient(visit.isOpen() ? visit.chtNo() : QString());
    exams_->setPatient(visit.isOpen() ? ExamPatient::of(visit.patient, visit.ymd) : ExamPatient());
    if (visit.isOpen() && area_->isShown(family_))
        person_->setReport(QString("[현미수금:%1]").arg(family_->owedBy(visit.chtNo())));
    if (!visit.isOpen()) return setWindowTitle(programTitle);
    const Class_Person &patient = visit.patient;
    setWindowTitle(QString("%1 보호자:%2 Tel:%3 Addr:%4 %5")
                       .arg(programTitle, patient.Rec_JoHap_PNm(5).text(), patient.Rec_Tel.text(),
                            patient.Rec_Addr1.text(), patient.Rec_Addr2.text()));
}

// The clinic says where the doctor goes on when a patient is open.
void MdiChart::turnToVisit()
{
    enum { History = 1, Diagnoses, Nowhere = 4 };
    const int choice = optionNumber(Setting::FirstFocus);
    const auto shown = [this](const QString &name) {
        Pane *pane = area_->pane(name);
        return pane && area_->isShown(pane) ? pane : nullptr;
    };
    Pane *pane = choice == Nowhere     ? nullptr
                 : choice == History   ? shown("History")
                 : choice == Diagnoses ? shown("Disease")
                                       : nullptr;
    if (!pane && choice != Nowhere) pane = shown("Slip");
    person_->toName(); // also where the doctor comes back to from the pane
    if (!pane) return;
    pane->activate();
    pane->findChild<SheetView *>()->setFocus(); // not a list of classes, which the first key would change
}

// ---- commands

void MdiChart::makeCommands()
{
    startPrograms(chartPrograms);
    on("search", [this] { search(); });
    on("save", [this] { save({SaveRequest::Normal}); });
    on("hold", [this] { save({SaveRequest::Normal, true}); });
    on("saveagain", [this] { save({SaveRequest::Again}); });
    on("quicksave", [this] { save({SaveRequest::Quick}); });
    on("delete", [this] { remove(); });
    on("appointments", [this] { openAppointments(); });
    on("payments", [this] { openPayments(); });
    on("review", [this] { openReview(); });
    on("price", [this] { showPrice(); });
    on("family", [this] {
        family_->search(); // when it is in view already
        layouts_->show("가계도");
    });
    on("preset", [this] { openPresets(); });
    on("items", [this] {
        if (screen_.visit.isOpen()) frmTukJungList(screen_.visit.chtNo(), screen_.visit.ymd, this).exec();
    });
    on("drugs", [this] { frmDrug_Information(this).exec(); });
    for (int page = 0; page < frmChtSelect::Pages; ++page)
        on(QString("page%1").arg(page), [this, page] {
            layouts_->show("모음장");
            notebook_->SelectTab_Click_Public(frmChtSelect::Page(page));
        });
    on("library", [this] { notebook_->openEditor(); });
    on("certificate", [this] { openCertificates(); });
    on("inpatients", [this] { openWard(); });
    for (const auto &[command, board] : boardCommands)
        on(command, [this, board = board] { openBoard(board); });
    on("messenger", [] { frmMessenger::openFromMenu(); });
    on("exit", [this] { leave(); });
    for (const char *once : {"save", "hold", "saveagain", "quicksave", "delete"})
        commands_->action(once)->setAutoRepeat(false);

    connect(time_, &QAction::triggered, [] {
        const QString controlPanel = "c:\\windows\\control.exe";
        if (!startProgram(controlPanel, {"timedate.cpl"})) tellNotStarted(controlPanel);
    });
}

void MdiChart::save(const SaveRequest &request)
{
    if (slip_->opensUnknown() || !person_->settle()) return;
    const Visit &shown = screen_.visit;
    const bool isOnlyRead = shown.isOpen() && shown.ymd != Clock::ymd() && !shown.changed();
    if (isOnlyRead && !screen_.isVisitMeant()) return;
    hasNewResults_ = false;
    SaveResult saved; // which may have completed the visit, also when the doctor goes back
    screen_.change([&](Visit &visit) { saved = saveVisit(visit, close_, request); });
    if (saved.keepsPrescription) slip_->chooseSpecialCase();
    if (!saved.stored) return;
    if (saved.patientChanged) emit screen_.patientChanged();
    waiting_.moveOn();
    waiting_.refresh(screen_.visit.chtNo());
    if (!hasNewResults_ && screen_.visit.ymd == waiting_.day) waitingPane_->pass(screen_.visit.chtNo());
    notebook_->read();
    calendar_->read();
    if (request.mode == SaveRequest::Normal && !request.hold) {
        const QString last = copyToFollowingDays(screen_.visit, close_);
        if (!last.isEmpty()) screen_.open(screen_.visit.chtNo(), QDate::fromString(last, "yyyyMMdd"));
    }
    if (!area_->isShown(waitingPane_)) return;
    waitingPane_->activate(); // for the next patient, whose Enter may have answered what was told
    if (saved.hasTold && !request.hold) screen_.close();
}

void MdiChart::remove()
{
    if (!screen_.mayDelete()) return;
    const QString chtNo = screen_.visit.chtNo();
    const auto gone = deleteVisit(screen_.visit);
    if (!gone) return;
    screen_.drop();
    tellOthers(*gone);
    person_->begin(chtNo);
}

void MdiChart::showPrice()
{
    if (price_->isVisible()) return price_->hide();
    if (!screen_.visit.isOpen() || screen_.visit.isHidden) return;
    const QString failure = calculate();
    failure.isEmpty() ? price_->show() : tell(failure, {}, Sign::Warning);
}

QString MdiChart::calculate()
{
    const Visit &visit = screen_.visit;
    try {
        price_->setStatement(priceOf(gather(visit), wardStay(visit)), visit.insuranceClass);
    } catch (const std::exception &error) {
        return QString::fromUtf8(error.what());
    }
    return {};
}

void MdiChart::openWard()
{
    const Visit &visit = screen_.visit;
    const QString picked =
        frmMidCalc::open(this, {.patient = {visit.chtNo(), visit.patient.Rec_Name},
                                .isProtected = [this] { return layouts_->protectsScreen(); }});
    if (!picked.isEmpty() && picked != visit.chtNo()) open(picked, Clock::today());
}

void MdiChart::openBoard(Board board)
{
    const Visit &visit = screen_.visit;
    const QDate day = visit.isOpen() ? QDate::fromString(visit.ymd, "yyyyMMdd") : person_->day();
    const BoardPassList passed =
        frmBoard::openOver(this, {.board = board,
                                  .chtNo = visit.isOpen() ? visit.chtNo() : QString(),
                                  .day = day,
                                  .open = &visit,
                                  .isProtected = [this] { return layouts_->protectsScreen(); }});
    if (!passed.items.isEmpty() && passed.chtNo == visit.chtNo() && passed.ymd == visit.ymd)
        slip_->ResyncDeptOrders(board, passed.items);
    showPatient(); // the patient's findings may have changed
    notebook_->LabAll_Search();
    waitingPane_->read();
    if (!passed.items.isEmpty()) slip_->activate(); // else the next number may follow a finished visit
}

// The program for certificates finds the patient's chart number in a file; an old one names somebody else.
void MdiChart::openCertificates()
{
    const QString file = Paths::inProgram("diag_call.ini");
    if (screen_.visit.isOpen() && !writeLines(file, {screen_.visit.chtNo()}))
        return tell(QString("'%1' 파일을 저장하지 못하였습니다.").arg(file), {}, Sign::Warning);
    startSibling("qelo_diag.exe");
}

// ---- other workstations

void MdiChart::ApplyWaitMessage(const WaitPayMessage &message)
{
    using namespace WaitState;
    // By a colleague of this list.
    const bool isSeen =
        isOneOf(message.State, {Finished, Held, HeldWithAmount}) && message.Ymd == waiting_.day;
    if (isSeen && message.ChtNo != screen_.visit.chtNo()) waiting_.pass(message.ChtNo, message.ListDbPath);
    waiting_.apply(message);
    // A held patient may still be on screen when his results come.
    const auto isDone = [&](Board board) { return message.State == deskOf(board).done; };
    if (message.ChtNo != screen_.visit.chtNo() || std::ranges::none_of(allBoards, isDone)) return;
    hasNewResults_ = true;
    notebook_->LabAll_Search();
}

void MdiChart::tellOthers(const WaitPayMessage &message)
{
    ApplyWaitMessage(message); // the own list doesn't wait for the network
    Station::current().send(message);
}

// ---- the window's place, and the end

// Left edge and width in twentieths of a point, and the state.
static const char placeFile[] = "ChartMdi_Position.ini";
static const int twips = 15;
enum WindowState { Normal, Minimised, Maximised };

// A desk may have a second monitor, and may have lost it since yesterday.
static const QScreen *screenAcross(int x)
{
    for (const QScreen *screen : QGuiApplication::screens())
        if (x >= screen->geometry().left() && x <= screen->geometry().right()) return screen;
    return nullptr;
}

void MdiChart::restorePlace()
{
    const QStringList lines = readLines(placeFile);
    const int left = int(leadingNumber(lines.value(0))) / twips,
              wide = int(leadingNumber(lines.value(1))) / twips;
    const QScreen *kept = isOn(Setting::RestoreWindow) && lines.size() >= 3 && wide > 0
                              ? screenAcross(left + wide / 2)
                              : nullptr;
    const QRect desk = (kept ? kept : screen())->availableGeometry();
    if (!kept || int(leadingNumber(lines[2])) == Maximised) {
        setGeometry(desk); // also where nothing manages windows
        return setWindowState(Qt::WindowMaximized);
    }
    move(left, desk.top()); // with its frame, as it was saved
    resize(wide, desk.height() - style()->pixelMetric(QStyle::PM_TitleBarHeight));
}

void MdiChart::savePlace() const
{
    const WindowState state = isMaximized() ? Maximised : isMinimized() ? Minimised : Normal;
    writeLines(placeFile,
               {QString::number(x() * twips), QString::number(width() * twips), QString::number(state)});
}

// Esc first closes what lies above the panes.
void MdiChart::leave()
{
    if (person_->hideHistory()) return;
    if (price_->isVisible()) return price_->hide();
    if (area_->maximised()) return area_->setMaximised(nullptr);
    close();
}

void MdiChart::closeEvent(QCloseEvent *event)
{
    const bool isUnsaved = !SheetView::finishEditingAnywhere() || !screen_.unsaved().isEmpty();
    const QString unsaved = isUnsaved ? "저장하지 않은 챠트가 있습니다.\n\n" : "";
    if (!ask(unsaved + "챠트를 종료 합니다", "챠트종료")) return event->ignore();
    savePlace();
    colours_->save();
    notebook_->writeOptions();
    BackupDatabases([this](const QString &progress) { setWindowTitle(progress); });
    Station::current().notify(Station::Chart, false);
}
