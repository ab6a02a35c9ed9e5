#include "boards/frmBoard.h"

#include "exams/patientdialog.h"
#include "foundation/dialogs/frmXrayYbSel.h"
#include "foundation/messages/station.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "look/fields.h"
#include "look/sheetview.h"
#include "look/theme.h"
#include "platform/prompts.h"
#include "visit/panes/notegrid.h"
#include "waiting/daylistview.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>

static QString titleOf(Board board)
{
    return board == Board::Lab ? "병리검사" : board == Board::Xray ? "방사선촬영" : "물리치료";
}

static bool succeeds(Board board, const std::function<void()> &step) { return telling(step, titleOf(board)); }

BoardPassList frmBoard::openOver(QWidget *window, const Call &call)
{
    BoardPassList passed;
    succeeds(call.board, [&] {
        if (boardPath(call.board).isEmpty())
            throw DbError(DbError::Missing, "이 부서의 데이타베이스가 설정되어 있지 않습니다.");
        frmBoard dialog(window, call);
        dialog.openDay(call.day);
        dialog.openPatient(call.chtNo);
        dialog.orders_.rows() ? dialog.goToNumber() : dialog.goToWork();
        dialog.exec();
        if (dialog.choice_) passed = dialog.choice_->passList();
    });
    return passed;
}

frmBoard::frmBoard(QWidget *window, const Call &call)
    : Dialog(titleOf(call.board), window), call_(call), list_(board_), orders_(board_)
{
    if (call.open && call.open->isOpen() && !call.open->isHidden) choice_.emplace(board_, *call.open);
    body()->addLayout(makeHead());
    body()->addLayout(makeGrids(), 1);
    done_ = addMain("완료 (Insert)", [this] { finish(BoardVisit::Done); });
    confirm_ = addButton("확인 (F9)", [this] { finish(BoardVisit::Confirmed); });
    pastVisits_ = addButton("진료기록 (F10)", [this] { openPastVisits(); });
    addWayOut("닫기 (Esc)");
    // Enter in a field or a list must not send a patient back to the doctor.
    for (QPushButton *button : findChildren<QPushButton *>()) {
        button->setDefault(false);
        button->setAutoDefault(false);
        button->setFocusPolicy(Qt::TabFocus); // a click on it leaves no field
    }
    resize(choice_ ? 1240 : 1000, 640);
    connect(&Station::current(), &Station::heard, this, &frmBoard::hear);
    connect(&list_, &DayList::readAgain, this, &frmBoard::followOrders);
    again_.setSingleShot(true);
    connect(&again_, &QTimer::timeout, this, &frmBoard::followOrders);
    auto *clock = new QTimer(this);
    connect(clock, &QTimer::timeout, this, &frmBoard::followToday);
    clock->start(1000);
    notify(true);
}

frmBoard::~frmBoard() { notify(false); }

void frmBoard::notify(bool start) const
{
    if (board_ != Board::Lab)
        Station::current().notify(board_ == Board::Xray ? Station::Radiology : Station::Physiotherapy, start);
}

QLayout *frmBoard::makeHead()
{
    day_ = new DateField;
    day_->setDate(call_.day);
    day_->waitForEnd();
    chtNo_ = whole(latin(new QLineEdit));
    chtNo_->setObjectName("chtNo");
    chtNo_->setFixedWidth(100);
    whose_ = new QLabel;
    whose_->setTextFormat(Qt::PlainText);
    whose_->setFont(Theme::font(18, true));
    auto *count = new QLabel;
    auto *head = new QHBoxLayout;
    for (QWidget *widget : QWidgetList{new QLabel("날짜"), day_, new QLabel("챠트번호"), chtNo_, whose_})
        head->addWidget(widget);
    head->addStretch();
    head->addWidget(count);
    connect(day_, &DateField::dateChosen, this, &frmBoard::openDay);
    connect(day_->lineEdit(), &QLineEdit::returnPressed, this, [this] {
        day_->finish();
        patient_.isNobody() ? listView_->setFocus() : goToNumber();
    });
    connect(chtNo_, &QLineEdit::editingFinished, this, &frmBoard::openTyped);
    connect(chtNo_, &QLineEdit::returnPressed, this, [this] {
        const bool isOpen = openTyped();
        isOpen && !patient_.isNobody() ? goToWork() : goToNumber();
    });
    connect(&list_, &DayList::reported, count, [this, count] { count->setText(list_.report()); });
    return head;
}

QLayout *frmBoard::makeGrids()
{
    const auto framed = [](auto *view, int width = 0) {
        view->setFramed(true);
        if (width) view->setFixedWidth(width);
        return view;
    };
    auto *grids = new QHBoxLayout;
    auto *middle = new QVBoxLayout;
    grids->addWidget(listView_ = framed(new DayListView(list_, DayListView::GoesOut), 270));
    grids->addLayout(middle, 1);
    middle->addWidget(ordersView_ = framed(new SheetView(&orders_)), 3);
    listView_->setEmptyText("기다리는 환자가 없습니다.");
    ordersView_->horizontalHeader()->setSectionsClickable(true);
    // What is typed after the last result is the next patient's number, and must not replace it.
    ordersView_->walk = [this](int row, int, bool back) {
        if (!back && row == orders_.rows()) return goToNumber();
        ordersView_->goTo(std::max(1, row + (back ? -1 : 1)), BoardVisit::Result);
    };
    // A name takes no typing.
    connect(ordersView_, &SheetView::cellClicked, this,
            [this](int row) { ordersView_->goTo(row, BoardVisit::Result); });
    // Filled anew, the list would mark the first who waits when it gets the keys, whoever is open.
    connect(&list_, &DayList::reported, this, [this] {
        if (!listView_->row()) listView_->goTo(0, 0);
    });
    connect(listView_, &SheetView::cellChosen, this, &frmBoard::openListed);
    connect(listView_, &SheetView::cellClicked, this, &frmBoard::openListed);
    // With nobody marked, as at first and after each one who is done, Enter takes the next who waits.
    connect(listView_, &SheetView::keyPressed, this, [this](int row, int, QKeyEvent *key) {
        if (!isEnter(key) || row || !list_.waits(1)) return;
        key->accept();
        openListed(1);
    });
    connect(listView_, &DayListView::walkedTo, this, [this](int row) {
        const QString chtNo = list_.row(row).chartNo;
        if (chtNo != patient_.chtNo && !openPatient(chtNo)) listView_->mark(patient_.chtNo);
    });
    connect(ordersView_->horizontalHeader(), &QHeaderView::sectionClicked, this, &frmBoard::openPastVisits);
    if (board_ == Board::Xray) {
        middle->addWidget(new QLabel(radiologyFindings.title));
        middle->addWidget(framed(findings_ = new NoteGrid(radiologyFindings)), 2);
        askAtEsc(findings_, windowTitle());
        // Behind a finding the next patient's number is typed, and then what is found of him.
        findings_->isNote = [this](const QString &text) {
            if (!list_.find(text)) return true;
            chtNo_->setText(text);
            openTyped() ? findings_->goToFreeRow() : goToNumber();
            return false;
        };
    }
    if (choice_) {
        grids->addWidget(choiceBlock_ = new QWidget);
        auto *right = new QVBoxLayout(choiceBlock_);
        right->setContentsMargins({});
        right->addWidget(choiceView_ = framed(new SheetView(&*choice_), 280));
        right->addWidget(new QLabel("고른 항목은 닫을 때 Slip에 들어갑니다."));
        connect(&*choice_, &Sheet::edited, this, &frmBoard::tick);
    }
    return grids;
}

// ---- whom it shows: list, number, heading and orders always the same one

bool frmBoard::mayLeave()
{
    ordersView_->finishEditing();
    const bool hasUnsaved = (findings_ && findings_->hasUnsaved()) || orders_.hasTyped();
    return !hasUnsaved || mayLoseTexts(windowTitle());
}

bool frmBoard::openPatient(const QString &chtNo)
{
    if (!mayLeave()) return false;
    frmPersonSelect::closeOpen();
    const Reading reading;
    patient_ = ExamPatient::find(chtNo, list_.day);
    if (!succeeds(board_, [this] { orders_.read(patient_.chtNo, patient_.ymd); })) {
        patient_ = {};
        orders_.read({}, {});
    }
    if (findings_) findings_->read(patient_.chtNo, patient_.ymd);
    chtNo_->setText(patient_.chtNo);
    whose_->setText(patient_.text());
    ordersView_->setEmptyText(patient_.isNobody() ? "명단에서 환자를 고르거나 챠트번호를 넣으세요."
                                                  : "저장된 지시가 없습니다.");
    offerSteps();
    if (choice_)
        choiceBlock_->setVisible(choice_->visit().chtNo() == patient_.chtNo &&
                                 choice_->visit().ymd == patient_.ymd);
    listView_->mark(patient_.chtNo);
    ordersView_->goTo(orders_.firstAwaited(), BoardVisit::Result);
    return true;
}

// Over somebody who was open already, the next number that is typed is a patient's and no result.
void frmBoard::goToNumber()
{
    chtNo_->setFocus();
    chtNo_->selectAll();
}

// A digit that nothing takes begins the next patient's number.
void frmBoard::keyPressEvent(QKeyEvent *key)
{
    const QString text = typedText(key);
    if (text.isEmpty() || !text[0].isDigit()) return Dialog::keyPressEvent(key);
    goToNumber();
    chtNo_->insert(text);
}

void frmBoard::goToWork()
{
    const bool isOnSlip = choiceBlock_ && !choiceBlock_->isHidden();
    orders_.noteOrders(); // he may be here again, for a test that was ordered since
    ordersView_->goTo(orders_.firstAwaited(), BoardVisit::Result);
    (orders_.rows() ? ordersView_ : isOnSlip ? choiceView_ : listView_)->setFocus();
}

void frmBoard::openListed(int row)
{
    const QString chtNo = list_.row(row).chartNo;
    if (chtNo != patient_.chtNo && !openPatient(chtNo)) listView_->mark(patient_.chtNo);
    goToWork();
}

bool frmBoard::openTyped()
{
    const QString typed = chtNo_->text().trimmed();
    if (typed == patient_.chtNo) return true;
    if (!openPatient(typed)) {
        chtNo_->setText(patient_.chtNo);
        return false;
    }
    if (patient_.isNobody()) whose_->setText(typed + ": 없는 챠트번호입니다.");
    return true;
}

void frmBoard::openDay(const QDate &day)
{
    const QString before = std::exchange(list_.day, day.toString("yyyyMMdd"));
    if (!openPatient(QString(patient_.chtNo))) return day_->setYmd(list_.day = before);
    const QStringList failures = list_.read();
    if (!failures.isEmpty()) tell(failures.join('\n'), windowTitle(), Sign::Warning);
    listView_->mark(patient_.chtNo);
    offerSteps();
}

// Left open overnight, the board goes on with the new day. What is still being typed belongs to the former
// one, and so does a visit that is open in the chart.
void frmBoard::followToday()
{
    if (today_ == Clock::today()) return;
    const bool isOnToday = list_.day == today_.toString("yyyyMMdd");
    const bool isTyping = ordersView_->isEditing() || orders_.hasTyped() ||
                          chtNo_->text().trimmed() != patient_.chtNo ||
                          (findings_ && (findings_->isEditing() || findings_->hasUnsaved()));
    if (isOnToday && (choice_ || isTyping)) return;
    today_ = Clock::today();
    if (!isOnToday) return;
    day_->setDate(today_);
    openDay(today_);
}

// The doctor may order more for the patient who is being worked on.
void frmBoard::hear(const WaitPayMessage &message)
{
    list_.apply(message);
    if (message.ChtNo == patient_.chtNo && message.Ymd == patient_.ymd) followOrders();
}

void frmBoard::followOrders()
{
    if (ordersView_->isEditing()) return again_.start(500); // the next digit would replace what is typed
    try {
        orders_.follow();
        // Who comes back with Tab goes on with what is still to be done.
        const int next = orders_.firstAwaited();
        if (focusWidget() != ordersView_ && !orders_.isAwaited(ordersView_->row()) && orders_.isAwaited(next))
            ordersView_->goTo(next, BoardVisit::Result);
        offerSteps();
    } catch (const Failure &) { // nobody asked for it
        again_.start(5000);
    }
}

// ---- what is done for the patient

// One whose last order was removed stays on the list until the board confirms him.
void frmBoard::offerSteps()
{
    for (QPushButton *step : {done_, confirm_})
        step->setEnabled(orders_.rows() || list_.find(patient_.chtNo));
    pastVisits_->setEnabled(!patient_.isNobody());
}

void frmBoard::tick(int row)
{
    succeeds(board_, [&] {
        if (!choice_->checked(row, BoardChoice::Tick)) return choice_->withdraw(row);
        if (board_ != Board::Xray) return choice_->order(row);
        const BoardItem &item = choice_->item(row);
        frmXrayYbSel how({.group = item.group, .no = item.no, .age = choice_->visit().age()}, this, true);
        how.exec() == Accepted ? choice_->order(row, how.order().usage()) : choice_->withdraw(row);
    });
}

bool frmBoard::mayFinish(BoardVisit::Step step)
{
    QStringList reasons;
    if (orders_.replacesPastResult())
        reasons += QString("%1에 저장한 결과가 바뀝니다. 오늘 지시에는 아직 결과가 없습니다.")
                       .arg(dashedYmd(patient_.ymd));
    // Typed in the results of who is open, the next patient's number would be one.
    for (const LabRecord &typed : orders_.typed())
        if (const int row = list_.find(typed.Rec_Result); row && typed.Rec_Result->size() >= 4)
            reasons += QString("%1의 결과 '%2'은(는) 명단에 있는 %3 환자의 챠트번호입니다.")
                           .arg(typed.Rec_Nm, typed.Rec_Result, list_.row(row).name);
    // In the chart these are the doctor's keys for saving, pressed before the department has done anything.
    const Visit *open = call_.open;
    const bool isDoctors = open && open->chtNo() == patient_.chtNo && open->ymd == patient_.ymd;
    if (isDoctors && choice_ && choice_->isChanged())
        reasons += "바꾼 지시가 아직 Slip에 들어가지 않았습니다.";
    if (isDoctors && board_ == Board::Lab && orders_.awaitsResults())
        reasons += "검사 결과가 하나도 없습니다.";
    return reasons.isEmpty() ||
           ask(reasons.join('\n') + "\n\n그래도 " + (step == BoardVisit::Done ? "완료" : "확인") + "할까요?",
               windowTitle(), Answer::No, Sign::Warning);
}

void frmBoard::finish(BoardVisit::Step step)
{
    if (chtNo_->text().trimmed() != patient_.chtNo) return void(openTyped()); // nobody is finished unseen
    std::optional<QList<WaitPayMessage>> messages;
    succeeds(board_, [&] {
        try {
            if (mayFinish(step)) messages = orders_.finish(step);
        } catch (const BoardVisit::Meanwhile &news) {
            ordersView_->goTo(news.row, BoardVisit::Result); // what is typed next is for the one it names
            ordersView_->setFocus();
            throw;
        }
    });
    if (!messages) return;
    list_.holdStill(); // a click on the next patient may be on its way
    list_.refresh(patient_.chtNo);
    offerSteps();
    for (const WaitPayMessage &message : std::as_const(*messages)) Station::current().send(message);
    ordersView_->goTo(orders_.firstAwaited(), BoardVisit::Result);
    listView_->mark({});
    listView_->setFocus();
}

void frmBoard::openPastVisits()
{
    openTyped();
    if (!patient_.isNobody())
        frmPersonSelect::open(this, {patient_.chtNo, patient_.name, Clock::ymd()}, call_.pastVisits,
                              call_.isProtected);
}

void frmBoard::done(int result)
{
    if (mayLeave()) Dialog::done(result);
}
