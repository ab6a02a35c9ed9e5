#include "chart/patient/frmChtPerson.h"

#include "chart/patient/calls.h"
#include "foundation/dialogs/frmPersonSearch.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "look/dialogprompts.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "reception/registration/fieldhelp.h"
#include "reception/registration/frmPersonJoHap.h"
#include "reception/registration/personfields.h"
#include "reception/registration/residentnumber.h"

#include <QLabel>
#include <QPushButton>
#include <QTimer>

static const int helpWidth = 230, roomForHelp = 1350;

frmChtPerson::frmChtPerson(VisitOnScreen &screen)
    : Pane("환자신상"), screen_(screen), today_(Clock::today()),
      fields_(new PersonFields(Screen::Chart, this)), day_(new DateField),
      history_(new frmPersonJoHap(registration_.history, this)),
      help_(new FieldHelp(":/registration/charthelp.txt", this)), form_(makeForm())
{
    setScrollingContent(form_, help_->view());
    makeHelp();

    QPushButton *receive = addCommand("접 수", Qt::ALT | Qt::Key_R);
    QPushButton *changes = addCommand("보험변동 List", Qt::ALT | Qt::Key_L);
    QPushButton *save = addCommand("저 장", Qt::ALT | Qt::Key_S);
    receive->setFocusPolicy(Qt::TabFocus); // the last station of the form
    receive->setAutoDefault(true);
    connect(form_, &Form::finished, receive, [this, receive] {
        // The next Enter would receive a patient again who is being treated.
        screen_.visit.isOpen() ? emit visitWanted() : receive->setFocus(Qt::TabFocusReason);
    });
    connect(receive, &QPushButton::clicked, this, &frmChtPerson::saveAndReceive);
    connect(save, &QPushButton::clicked, this, &frmChtPerson::save);
    connect(changes, &QPushButton::clicked, this,
            [this] { history_->toggle(mapToGlobal(QPoint(0, head()->height()))); });
    connect(fields_, &PersonFields::nextWanted, this, &frmChtPerson::next,
            Qt::QueuedConnection); // it may ask
    connect(day_, &DateField::dateChosen, this, [this](const QDate &day) {
        turnTo(day);
        if (screen_.visit.isOpen() && this->day() == day) emit dayChosen(day);
    });
    connect(&screen, &VisitOnScreen::opened, this, &frmChtPerson::fill);
    connect(&screen, &VisitOnScreen::patientChanged, this, [this] { // what is typed here stays
        if (!isChanged()) fill();
    });
    connect(&screen, &VisitOnScreen::unsavedWanted, this, [this](QStringList &what) {
        if (isChanged()) what += "신상";
    });
    fill();

    auto *clock = new QTimer(this);
    connect(clock, &QTimer::timeout, this, &frmChtPerson::followToday);
    clock->start(1000);
}

static QLabel *text(const QString &words)
{
    auto *label = new QLabel(words);
    label->setProperty("role", "quiet");
    return label;
}

Form *frmChtPerson::makeForm()
{
    auto *form = new Form(5, Form::Dense);
    const PersonFields &f = *fields_;
    QLabel *relation = text("관      계");
    relation->setContentsMargins(16, 0, 12, 0);
    form->add("챠트번호", {f.chtNo, f.name, f.age, f.id, text("전화번호"), f.tel, f.tel2, new QWidget}, 4);
    form->add("접수일자", day_);
    form->add("전달사항", f.message, 2);
    form->add("메    모", f.memo, 3);
    form->add("보험구분", f.insuranceClass);
    form->add("진료구분", f.specialCase);
    form->add("접수구분", f.examKind);
    form->add("진 료 과", f.department);
    form->add("진 료 실", f.room);
    form->add("주    소", {f.post, f.addr1}, 2);
    form->add("", f.addr2);
    form->add("증  발행일", f.insuredFrom);
    form->add("", {text("보험증 확인 일자"), f.status});
    form->add("조합  기호", f.insurer);
    form->add("조합  명칭", f.insurerName);
    form->add("보험증번호", f.card);
    form->add("피보험자명", f.insured);
    form->add("", f.insuredId);
    form->add("조합  분류",
              {f.insurerKind, text(InsurerKind::texts().join(' ')), relation, f.relation,
               text(Relationship::texts().join(' '))},
              3);
    form->add("공제  번호", f.mutualNo);
    form->add("공제  명칭", f.mutualName);

    // What stands in view first is read most. It is written in the order of a form.
    form->setWalk(
        {f.chtNo,    f.name,           f.id,          f.tel,      f.tel2,       f.post,        f.addr1,
         f.addr2,    f.insuranceClass, f.specialCase, f.examKind, f.department, f.room,        f.insuredFrom,
         f.insurer,  f.insurerName,    f.card,        f.insured,  f.insuredId,  f.insurerKind, f.relation,
         f.mutualNo, f.mutualName,     f.message,     f.memo});
    form->walkWithArrows();
    f.chtNo->setFixedWidth(108);
    f.name->setFixedWidth(160);
    f.age->setMinimumWidth(72);
    f.tel->setFixedWidth(104);
    f.tel2->setFixedWidth(104);
    f.post->setFixedWidth(64);

    fields_->attach(form);
    form->onEnter(f.chtNo, [this] { return findByNumber(); });
    form->onEnter(f.name, [this] { return findByName(); });
    form->onEnter(f.id, [this] { return completeId(); });
    form->onEnter(day_, [this] {
        day_->finish();
        return false;
    });
    day_->waitForEnd();
    for (QWidget *field : QWidgetList{f.name, f.age}) field->installEventFilter(this);
    return form;
}

void frmChtPerson::makeHelp()
{
    const PersonFields &f = *fields_;
    const std::pair<const char *, QWidgetList> topics[] = {
        {"챠트번호", {f.chtNo}},
        {"수진자명", {f.name}},
        {"주민번호", {f.id}},
        {"전화번호", {f.tel, f.tel2}},
        {"주    소", {f.post, f.addr1, f.addr2}},
        {"보험구분", {f.insuranceClass, f.specialCase}},
        {"접수구분", {f.examKind, f.department, f.room}},
        {"접수일자", {day_}},
        {"증  발행일", {f.insuredFrom}},
        {"조합  기호", {f.insurer, f.insurerName, f.card}},
        {"피보험자명", {f.insured, f.insuredId, f.insurerKind, f.relation}},
        {"공제  번호", {f.mutualNo, f.mutualName}},
        {"전달사항", {f.message, f.memo}},
    };
    for (const auto &[topic, fields] : topics)
        for (QWidget *field : fields) help_->explain(field, topic);
    help_->view()->setFixedWidth(helpWidth);
}

// The fields come first: the help stands beside them only where there is room.
void frmChtPerson::resizeEvent(QResizeEvent *event)
{
    help_->view()->setVisible(width() >= roomForHelp);
    Pane::resizeEvent(event);
}

// ---- who is on the form

Registration frmChtPerson::onForm()
{
    fields_->into(registration_);
    return registration_;
}

Registration frmChtPerson::asShown()
{
    Registration shown = onForm();
    shown.patient.Rec_Gb(Class_Person::Exam) = fields_->examKind->currentIndex();
    shown.patient.Rec_Gb(Class_Person::Room) = fields_->room->currentIndex();
    if (Settings::count() > 1) shown.patient.Rec_Gb(Class_Person::Dept) = fields_->department->currentIndex();
    return shown;
}

QString frmChtPerson::age() const { return fields_->age->text(); }
QDate frmChtPerson::day() const { return registration_.day; }

void frmChtPerson::setDay(const QDate &day)
{
    registration_.day = day;
    day_->setDate(day);
    fields_->showAge(day);
}

void frmChtPerson::setDepartment(Department department)
{
    const bool wasChanged = isChanged();
    fields_->takeLists(); // each department names its own rooms
    fields_->department->setCurrentIndex(department.place());
    if (!wasChanged) shown_ = fields_->details();
}

void frmChtPerson::turnTo(const QDate &day)
{
    if (!screen_.visit.isOpen()) {
        setDay(day);
        return emit dayChosen(day);
    }
    if (day != this->day()) screen_.open(screen_.visit.chtNo(), day);
    day_->setDate(this->day()); // also when the doctor went back to what isn't saved
}

// Left open overnight, the chart goes on with the new day. An open visit keeps its own.
void frmChtPerson::followToday()
{
    if (std::exchange(today_, Clock::today()) == today_) return;
    if (!screen_.visit.isOpen()) setDay(today_);
    emit dayChosen(today_);
}

void frmChtPerson::fill()
{
    const Visit &visit = screen_.visit;
    if (visit.isOpen()) {
        registration_.open(visit.patient);
        registration_.day = QDate::fromString(visit.ymd, "yyyyMMdd");
    } else {
        registration_.clear();
    }
    fields_->takeLists();
    showPatient();
}

void frmChtPerson::showPatient()
{
    fields_->show(registration_);
    shown_ = fields_->details();
    history_->fill();
    day_->setDate(day());
    for (QWidget *field :
         QWidgetList{fields_->chtNo, fields_->name, fields_->insuredFrom, fields_->insuranceClass, day_})
        form_->setWrong(field, {});
    const Class_Person &patient = registration_.patient;
    setReport(patient.Finded ? QString("조합기호:%1 증번호:%2")
                                   .arg(patient.Rec_JoHap_Code(5).text(), patient.Rec_JoHap_Id(5).text())
                             : "신상등록");
}

void frmChtPerson::toName()
{
    typeOn(fields_->name);
    if (!isTyped(fields_->name)) fields_->name->selectAll(); // also when the keys were there already
}

bool frmChtPerson::hideHistory() { return history_->dismiss(); }

void frmChtPerson::next()
{
    const QString last = fields_->chtNo->value();
    // A new patient whom the doctor keeps may still get another number.
    if (!screen_.close() && screen_.visit.isOpen()) return isChanged() ? toName() : emit visitWanted();
    begin(last);
}

void frmChtPerson::begin(const QString &last)
{
    fields_->chtNo->setValue(last);
    fields_->chtNo->setFocus(Qt::OtherFocusReason);
    fields_->chtNo->selectAll();
    emit begun();
}

void frmChtPerson::typeNumber(const QString &first)
{
    const int taken = DialogPrompts::keysTaken();
    // A new patient whom the doctor keeps gets no part of the next one's number.
    if (!screen_.visit.isOpen() && isChanged() && !screen_.close()) return activate();
    next();
    fields_->beginNumber(first, taken);
}

bool frmChtPerson::eventFilter(QObject *field, QEvent *event)
{
    const bool isCall = field == fields_->name && event->type() == QEvent::MouseButtonDblClick;
    if (isCall) callPatient(onForm());
    isCalled_ |= isCall;
    // An order is typed next. While the button is down, the slip would take this for a click into a cell.
    if (isCalled_ && !QGuiApplication::mouseButtons()) {
        isCalled_ = false;
        if (screen_.visit.isOpen()) emit visitWanted();
    }
    if (field == fields_->age && event->type() == QEvent::MouseButtonPress) {
        const Registration on = onForm();
        if (!on.patient.Rec_ChtNo->isEmpty() && !on.patient.Rec_Name->isEmpty())
            callOnDisplays(on.day.toString("yyyyMMdd"), on.patient.Rec_ChtNo, on.patient.Rec_Name);
    }
    return isCall || Pane::eventFilter(field, event); // nor is his name marked, to be written over
}

// ---- what Enter does

// Nobody found: a new patient under this number.
bool frmChtPerson::findByNumber()
{
    const VisitOnScreen::Opening opening = open(fields_->chtNo->value(), day());
    if (opening == VisitOnScreen::Refused) fields_->chtNo->selectAll(); // it is typed once more, or another
    return opening == VisitOnScreen::Unknown;
}

// Where the keys are back in the name of a patient who is open, the next one's number is typed there, and
// behind a mistyped number the right one.
bool frmChtPerson::findByName()
{
    const QString name = fields_->name->text().trimmed();
    if (fields_->name->isModified() && !name.isEmpty() && hasOnlyDigits(name)) {
        fields_->name->setText(registration_.asRead().Rec_Name); // he may still be gone back to
        typeNumber(name);
        if (!screen_.visit.isOpen() && findByNumber()) toName();
        return false;
    }
    if (!isOn(Setting::NameSearch) || screen_.visit.isOpen() || name.isEmpty()) return true;
    bool isNew = true; // then his number is typed next, and no window may take it
    telling([&] {
        frmPersonSearch search(this, name);
        isNew = !search.hasFound() || !search.exec() ||
                open(search.picked().chtNo, day()) != VisitOnScreen::Opened;
    });
    return isNew;
}

bool frmChtPerson::completeId()
{
    const QString chtNo = fields_->chtNo->value();
    if (fields_->id->value().isEmpty() && chtNo.size() == 13) fields_->id->setValue(chtNo);
    fields_->showAge(day());
    return true;
}

// ---- saving

// A number and a name alone are how a patient is looked for.
bool frmChtPerson::isChanged() const
{
    const Class_Person &read = registration_.asRead();
    if (fields_->details() != shown_) return true;
    const QString name = fields_->name->text().trimmed(); // or the next patient's number
    return screen_.visit.isOpen() && ((!hasOnlyDigits(name) && name != read.Rec_Name.text()) ||
                                      registration_.history != InsuranceSlots(read));
}

// True when everything was written that should be.
bool frmChtPerson::store(bool receive)
{
    finishSyllable();
    day_->finish(); // the visit of another day fills the form anew
    // The patient waits for what the form shows, not for a checkup or a room that only the desk's lists know.
    if (receive)
        for (ClassCombo *combo : {fields_->examKind, fields_->room}) combo->takeShown();
    if (receive && Settings::count() > 1) fields_->department->takeShown();
    if (!fields_->isComplete(registration_, day_)) return false;
    const Registration::Result result = registration_.save();
    if (!result.openInstead.isEmpty()) {
        shown_ = fields_->details(); // the doctor has just chosen that patient over what she typed
        open(result.openInstead, day());
    } else if (!result.saved && registration_.patient.ErrCode == DbError::KeyTaken) {
        form_->setWrong(fields_->chtNo, "다른 환자의 번호입니다.");
        fields_->chtNo->setFocus(Qt::OtherFocusReason);
        fields_->chtNo->selectAll();
    } else if (!result.saved && registration_.patient.Rec_Id.changed &&
               CheckResidentNumber(fields_->id->value()) == NotValid) {
        fields_->id->setFocus(Qt::TabFocusReason);
    }
    if (!result.saved) return false;

    const Department department(fields_->department->currentIndex());
    showPatient(); // the newest insurance may be another than the one typed
    const bool isDone = !receive || registration_.enterVisit();
    const QString chtNo = registration_.patient.Rec_ChtNo;
    if (screen_.visit.isOpen())
        screen_.takePatient(registration_.patient);
    else
        screen_.open(chtNo, day());
    setDepartment(department); // the one that was chosen for him
    if (receive && isDone) emit received(chtNo);
    return isDone;
}

bool frmChtPerson::settle()
{
    finishSyllable();
    if (!screen_.visit.isOpen() || !isChanged()) return true;
    const Answer answer =
        Prompts::current().show({"고친 신상을 저장하지 않았습니다.\n\n챠트보다 먼저 저장할까요?",
                                 "챠트저장",
                                 {Answer::Yes, Answer::No, Answer::Cancel},
                                 Answer::Cancel,
                                 Sign::Warning});
    return answer == Answer::No || (answer == Answer::Yes && store(false));
}

// What is typed next is an order. For a patient who was only opened by this the clinic says where the keys
// go.
bool frmChtPerson::storeAndGoOn(bool receive)
{
    const bool wasOpen = screen_.visit.isOpen();
    const bool isDone = store(receive);
    if (isDone && wasOpen) emit visitWanted();
    return isDone;
}

void frmChtPerson::save()
{
    if (storeAndGoOn(false)) tell("신상 저장완료", {}, Sign::Done);
}

bool frmChtPerson::keep() { return !isChanged() || store(false); }

void frmChtPerson::saveAndReceive() { storeAndGoOn(true); }
