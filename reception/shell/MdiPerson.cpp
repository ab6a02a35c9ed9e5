#include "reception/shell/MdiPerson.h"

#include "boards/frmBoard.h"
#include "capture/frmChtPadientPic.h"
#include "capture/station/frmCaptureOnly.h"
#include "exams/examscreens.h"
#include "foundation/codes.h"
#include "foundation/dialogs/frmMessenger.h"
#include "foundation/dialogs/frmPersonSearch.h"
#include "foundation/messages/station.h"
#include "foundation/records/list.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "inpatient/frmMidCalc.h"
#include "look/dialog.h"
#include "look/panearea.h"
#include "look/sheetview.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "reception/devices/FrmCardReader.h"
#include "reception/devices/frmKRD_Hospital.h"
#include "reception/registration/FrmPrint.h"
#include "reception/registration/frmPerson.h"
#include "reception/registration/frmPersonFamily.h"
#include "reception/registration/frmReserve.h"
#include "reception/shell/frmPersonSuNap.h"
#include "reception/shell/personcommands.h"
#include "visit/panes/frmPersonSelect.h"
#include "waiting/waitinglistpane.h"

#include <QCloseEvent>
#include <QLabel>
#include <QMenu>
#include <QTimer>
#include <QVBoxLayout>

// The patient form is as wide as it is read best, the lists take the rest: one below the other, on a wide
// screen side by side. The family stands under the form when it is called, exams and card under the lists.
static Arrangement firstArrangement(const PaneArea &area)
{
    const qreal width = area.width(), height = area.height(), list = 612;
    const bool wide = width >= 690 + 2 * list, family = area.isShown(area.pane("가계도"));
    const qreal form = wide ? qMin(744.0, width - 2 * list) : qMin(744.0, width * 0.545);
    const bool photo = area.isShown(area.pane("환자사진"));
    const qreal tree = form - (photo ? 228 : 0); // the photo stands beside it
    const qreal lists = width - form, below = family || photo ? 204 : 0;
    const bool card = area.isShown(area.pane("진료카드접수"));
    const PaneStrip exams(area, {"기초검사", "안과처방", "산전기록", "산과기초검사", "분만기록"});
    const qreal tall = height - (card ? 148 : 0), listed = tall - exams.height(tall / 2),
                waiting = listed * 0.57;
    Arrangement places{
        area.size(),
        {{"환자신상", {0, 0, form, height - below}},
         {"가계도", {0, height - below, tree, 204}, family},
         {"환자사진", {family ? tree : 0, height - below, family ? 228 : form, 204}, photo},
         {"대기자", wide ? QRectF(form, 0, lists / 2, listed) : QRectF(form, 0, lists, waiting)},
         {"수납확인", wide ? QRectF(form + lists / 2, 0, lists / 2, listed)
                           : QRectF(form, waiting, lists, listed - waiting)},
         {"진료카드접수", {form, height - 148, lists, 148}, card}}};
    places.panes += exams.places({form, listed, lists, tall - listed});
    return places;
}

MdiPerson::MdiPerson() : MainWindow(personCommands, personLayouts)
{
    setWindowTitle("KestrovaVondal2000(접수)");
    makePanes();
    makeCardPane();
    makeCommands();
    layouts_->start(firstArrangement);

    Station::current().notify(Station::Reception, true);
    Station::current().receive([this](const WaitPayMessage &message) { ApplyWaitPayMessage(message); });
    QTimer::singleShot(0, person_, &frmPerson::next);
}

MdiPerson::~MdiPerson() { Station::current().notify(Station::Reception, false); }

void MdiPerson::makePanes()
{
    person_ = new frmPerson;
    family_ = new frmPersonFamily([this] { return person_->onForm(); });
    waitingPane_ = new WaitingListPane(waiting_);
    paymentPane_ = new frmPersonSuNap(payment_);
    for (Pane *pane : QList<Pane *>{person_, family_, waitingPane_, paymentPane_}) add(pane);
    add(photo_ = new frmChtPadientPic);

    exams_ = new ExamScreens(*this, *layouts_);
    person_->mayLeave = [this] { return exams_->mayLeave() && family_->mayLeave(); };
    connect(person_, &frmPerson::patientChanged, this, &MdiPerson::showExams);
    connect(person_, &frmPerson::dayChanged, this, &MdiPerson::showExams);

    const auto refresh = [this](const QString &chtNo) {
        waiting_.refresh(chtNo);
        payment_.refresh(chtNo);
    };
    connect(person_, &frmPerson::patientChanged, family_, &frmPersonFamily::search);
    connect(person_, &frmPerson::patientChanged, this, &frmPersonSelect::closeOpen);
    connect(person_, &frmPerson::received, this, refresh);
    connect(person_, &frmPerson::departmentChosen, this, [this](Department department) {
        const int setup = department.setup();
        if (setup != Settings::atWork()) turnToDepartment(setup);
    });
    connect(person_, &frmPerson::left, this, [this] { turnToDepartment(ownSetup_); });
    connect(this, &MainWindow::departmentChosen, this, [this](int setup) {
        if (DayList::hasTabs()) return;
        waiting_.tab = setup;
        waitingPane_->read();
    });
    connect(family_, &frmPersonFamily::received, this, refresh);
    connect(family_, &frmPersonFamily::received, person_, &frmPerson::toName);
    connect(family_, &frmPersonFamily::patientWanted, this, [this](const QString &chtNo) { open(chtNo); });
    for (DayListPane *pane : QList<DayListPane *>{waitingPane_, paymentPane_}) {
        pane->setDay(person_->day());
        connect(person_, &frmPerson::dayChanged, pane, &DayListPane::setDay);
        connect(pane, &DayListPane::patientChosen, this, &MdiPerson::openFromList);
        connect(pane, &DayListPane::keysFree, person_, &frmPerson::typeOn);
        connect(pane, &DayListPane::changed, this, &MdiPerson::tellOthers);
    }
    connect(paymentPane_, &DayListPane::changed, this,
            [this](const WaitPayMessage &message) { takesPayments_ |= message.Kind != 0; }); // the tick
    connect(paymentPane_, &DayListPane::changed, person_, &frmPerson::showDebt);
}

void MdiPerson::makeCardPane()
{
    auto *card = new FrmCardReader([this] { return person_->onForm(); });
    add(card);
    connect(person_, &frmPerson::patientChanged, card, &FrmCardReader::showPatient);
    connect(card, &FrmCardReader::booked, this, [this](const QString &chtNo) { waiting_.refresh(chtNo); });
    connect(card, &FrmCardReader::patientWanted, this, [this](const QString &chtNo) {
        person_->activate();
        if (person_->mayGoOn(chtNo)) open(chtNo);
    });
}

// ---- menus and commands

void MdiPerson::makeCommands()
{
    commands_->menu("기타설정(&O)")->addAction(commands_->action("recordsheet"));
    commands_->action("receive")->setAutoRepeat(false);
    on("receive", [this] { person_->saveAndReceive(); });
    on("search", [this] {
        if (const auto patient = pick<frmPersonSearch>(this)) open(patient->chtNo);
    });
    on("appointments", [this] { openAppointments(); });
    on("card", [this] { layouts_->show("진료카드접수"); });
    on("pharmacy", [this] { frmKRD_Hospital(this).exec(); });
    on("recordsheet", [this] { FrmPrint(this).exec(); });
    on("save", [this] { person_->save(); });
    on("delete", [this] { person_->remove(); });
    on("count", [this] { countPatients(); });
    on("chart", [this] { openPastVisits(); });
    on("pacs", [this] { openCaptureStation(); });
    on("inpatients", [this] { openWard(); });
    on("exit", [this] { leave(); });
    on("messenger", [] { frmMessenger::openFromMenu(); });
    on("payments", [this] { openPayments(frmSuNapSearch::Status); });
    on("refunds", [this] { openPayments(frmSuNapSearch::Refunds); });
    on("receipts", [this] { openPayments(frmSuNapSearch::Receipts); });
    for (const auto &[command, board] : boardCommands)
        on(command, [this, board = board] {
            frmBoard::openOver(this, {.board = board,
                                      .chtNo = exams_->patient().chtNo,
                                      .day = person_->day(),
                                      .pastVisits = frmPersonSelect::WhatPatientsMaySee,
                                      .isProtected = [this] { return layouts_->protectsScreen(); }});
            waitingPane_->read();
        });
    startPrograms(personPrograms);
}

// ---- the patient on the form

// Also for a new patient, who then has the number that he was booked under.
void MdiPerson::openAppointments()
{
    const QString chtNo = person_->hasPatient() ? person_->onForm().patient.Rec_ChtNo.text() : QString();
    const auto chosen = frmReserve::open(this, chtNo);
    person_->keepBookedNumber();
    waitingPane_->read();
    if (chosen) open(chosen->chtNo, chosen->day, chosen->department);
}

void MdiPerson::showExams()
{
    const Class_Person patient = person_->onForm().asRead();
    exams_->setPatient(patient.Finded ? ExamPatient::of(patient, person_->day().toString("yyyyMMdd"))
                                      : ExamPatient());
    photo_->setPatient(exams_->patient().chtNo);
}

void MdiPerson::openPastVisits()
{
    const Class_Person patient = person_->onForm().asRead();
    if (!patient.Finded) return;
    frmPersonSelect::open(this, {patient.Rec_ChtNo, patient.Rec_Name, person_->day().toString("yyyyMMdd")},
                          frmPersonSelect::WhatPatientsMaySee, [this] { return layouts_->protectsScreen(); });
}

void MdiPerson::openPayments(frmSuNapSearch::Panel first)
{
    frmSuNapSearch::open(this, person_->onForm().selection(person_->age()), first,
                         [this] { return person_->keep(); });
    paymentPane_->read(); // what is left unpaid changes what the desk takes
    person_->showDebt();
}

// One that is open keeps its pictures, unless another patient is on the form now. It asks before it loses
// any.
void MdiPerson::openCaptureStation()
{
    const Class_Person patient = person_->onForm().asRead();
    const bool isOthers =
        capture_ && patient.Finded && capture_->pictures().owner().chtNo != patient.Rec_ChtNo;
    if (!capture_ || (isOthers && capture_->close())) {
        capture_ = new frmCaptureOnly(patient.Finded
                                          ? PictureOwner{patient.Rec_ChtNo, patient.Rec_Name, person_->day()}
                                          : PictureOwner(),
                                      this);
        capture_->setAttribute(Qt::WA_DeleteOnClose);
        connect(capture_, &frmCaptureOnly::photoSaved, photo_, &frmChtPadientPic::PadientPicture_Search);
    }
    capture_->showMaximized();
    capture_->raise();
    capture_->activateWindow();
}

void MdiPerson::openWard()
{
    const Class_Person patient = person_->onForm().asRead();
    open(frmMidCalc::open(this, {.patient = {patient.Rec_ChtNo, patient.Rec_Name},
                                 .pastVisits = frmPersonSelect::WhatPatientsMaySee,
                                 .isProtected = [this] { return layouts_->protectsScreen(); }}));
}

void MdiPerson::open(const QString &chtNo, const QDate &day, Department department)
{
    if (!chtNo.isEmpty()) person_->open(chtNo, day, department);
}

void MdiPerson::beginNumber(const QString &first) { person_->typeNumber(first); }

void MdiPerson::openFromList(const QString &chtNo, Department department)
{
    // The list shows the visits of the day on the form, which stays.
    if (person_->mayGoOn()) open(chtNo, person_->day(), department);
}

void MdiPerson::turnToDepartment(int setup)
{
    MainWindow::turnToDepartment(setup);
    person_->setDepartment(Settings::at(setup).Dept());
}

// ---- other workstations

void MdiPerson::ApplyWaitPayMessage(const WaitPayMessage &message)
{
    waiting_.apply(message);
    payment_.apply(message);
}

void MdiPerson::tellOthers(const WaitPayMessage &message)
{
    ApplyWaitPayMessage(message); // the own lists don't wait for the network
    Station::current().send(message);
}

// ---- small things

void MdiPerson::countPatients()
{
    qint64 count = 0;
    try {
        Rows row = Database(Settings::current().Path_Person).rows("select count(*) from {person}");
        if (row.next()) count = row.number(0);
    } catch (const DbError &error) {
        return tell(error.text);
    }
    Dialog dialog("등록환자 수 확인", this);
    auto *label = new QLabel("현재까지 등록된 환자수"), *number = new QLabel(amountText(count));
    number->setProperty("role", "amount");
    number->setAlignment(Qt::AlignRight);
    dialog.body()->addWidget(label);
    dialog.body()->addWidget(number);
    dialog.addWayOut("확인 (Esc)");
    dialog.exec();
}

// Without a tick or a debt, a visit counts as paid the next morning.
QString MdiPerson::openBillsText() const
{
    QList<Class_List> open;
    if (!takesPayments_ || !telling([&] { open = openBills(Clock::ymd()); }) || open.isEmpty()) return {};
    const int most = 10;
    QString text = "오늘 수납확인이 없는 환자가 있습니다.\n";
    for (const Class_List &visit : open.mid(0, most))
        text += QString("\n%1 %2 (%3) %4원")
                    .arg(visit.Rec_Code, visit.Rec_Name,
                         Department::texts().value(Department(visit.Rec_Gb(Class_List::Dept)).place()),
                         amountText(visit.toTake()));
    if (open.size() > most) text += QString("\n외 %1명").arg(open.size() - most);
    return text + "\n\n내지 않고 간 환자는 F4에서 '진료과'를 고르고 '환불미수'에 미수금으로 넣으세요.\n\n";
}

void MdiPerson::leave()
{
    if (!person_->hideHistory()) close(); // else Esc was meant for it
}

void MdiPerson::closeEvent(QCloseEvent *event)
{
    for (SheetView *view : findChildren<SheetView *>()) view->holdsRefused();
    if (!person_->mayLeave() || !ask(openBillsText() + "접수를 종료 합니다", "접수종료")) event->ignore();
}
