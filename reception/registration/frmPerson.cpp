#include "reception/registration/frmPerson.h"

#include "foundation/dialogs/frmPersonSearch.h"
#include "foundation/records/list.h"
#include "foundation/records/unpaid.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "look/dialogprompts.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "reception/registration/fieldhelp.h"
#include "reception/registration/frmPersonJoHap.h"
#include "reception/registration/homekey.h"
#include "reception/registration/personfields.h"
#include "reception/registration/recordsheet.h"
#include "reception/registration/residentnumber.h"
#include "reception/registration/visitcalendar.h"
#include "waiting/paymentlist.h"

#include <QFocusEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QScrollArea>
#include <QShortcut>
#include <QTimer>

// The button stands below the last field, and what the pane is too low for is reached by scrolling.
static QWidget *scrolling(Form *form, QPushButton *button)
{
    auto *inside = new QWidget;
    auto *layout = new QVBoxLayout(inside);
    layout->setContentsMargins(12, 12, 16, 12);
    layout->addWidget(form);
    layout->addWidget(button, 0, Qt::AlignRight);
    layout->addStretch();
    auto *area = new QScrollArea;
    area->setWidgetResizable(true);
    area->setFocusPolicy(Qt::NoFocus);
    area->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    area->setWidget(inside);
    return area;
}

frmPerson::frmPerson()
    : Pane("환자신상"), fields_(new PersonFields(Screen::Reception, this)), day_(new DateField),
      receive_(new QPushButton("접    수")), calendar_(new VisitCalendar),
      help_(new FieldHelp(":/registration/personhelp.txt", this)),
      history_(new frmPersonJoHap(registration_.history, this)), form_(makeForm())
{
    auto *content = new QWidget;
    auto *columns = new QHBoxLayout(content);
    auto *beside = new QVBoxLayout;
    columns->setContentsMargins(0, 0, 0, 0);
    columns->setSpacing(0);
    columns->addWidget(scrolling(form_, receive_), 2);
    columns->addLayout(beside, 1);
    beside->setSpacing(0);
    beside->addWidget(calendar_);
    beside->addWidget(help_->view(), 1);
    setContent(content);

    connect(addCommand("보험변동 List", Qt::ALT | Qt::Key_L), &QPushButton::clicked, this,
            &frmPerson::showHistory);
    connect(fields_, &PersonFields::nextWanted, this, &frmPerson::begin);
    connect(day_, &DateField::dateChosen, this, &frmPerson::setDay);
    connect(receive_, &QPushButton::clicked, this, &frmPerson::saveAndReceive);
    connect(fields_->department, &QComboBox::activated, this,
            [this](int place) { emit departmentChosen(Department(place)); });
    connect(new QShortcut(Qt::Key_Home, this), &QShortcut::activated, this, &frmPerson::next);
    clear(Clock::today());

    auto *clock = new QTimer(this);
    connect(clock, &QTimer::timeout, this, &frmPerson::followToday);
    clock->start(1000);
}

Form *frmPerson::makeForm()
{
    auto *form = new Form(2);
    const PersonFields &f = *fields_;
    const auto legend = [](const QStringList &texts) {
        auto *label = new QLabel(texts.join(' '));
        label->setProperty("role", "quiet");
        return label;
    };
    const struct {
        const char *label;
        QList<QWidget *> fields;
        int groups = 1;
    } lines[] = {
        {"챠트번호", {f.chtNo}},
        {"수진자명", {f.name}},
        {"주민번호", {f.id}},
        {"", {f.age, f.status}},
        {"전화번호", {f.tel}},
        {"직장전화", {f.tel2}},
        {"주    소", {f.post, f.addr1}, 2},
        {"", {f.addr2}, 2},
        {"보험구분", {f.insuranceClass}},
        {"진료구분", {f.specialCase}},
        {"접수구분", {f.examKind}},
        {"진 료 과", {f.department}},
        {"진 료 실", {f.room}},
        {"접수일자", {day_}},
        {"증  발행일", {f.insuredFrom}},
        {"조합  기호", {f.insurer}},
        {"조합  명칭", {f.insurerName}},
        {"보험증번호", {f.card}},
        {"피보험자명", {f.insured}},
        {"", {f.insuredId}},
        {"조합  분류", {f.insurerKind, legend(InsurerKind::texts())}, 2},
        {"관      계", {f.relation, legend(Relationship::texts())}, 2},
        {"공제번호", {f.mutualNo}},
        {"공제명칭", {f.mutualName}},
        {"전달사항", {f.message}, 2},
        {"메  모", {f.memo}, 2},
    };
    QString topic;
    for (const auto &line : lines) {
        if (*line.label) topic = line.label;
        if (line.fields.size() == 1)
            form->add(line.label, line.fields.first(), line.groups);
        else
            form->add(line.label, line.fields, line.groups);
        for (QWidget *field : line.fields) {
            help_->explain(field, topic);
            HomeKey::passOn(field);
        }
    }
    f.post->setFixedWidth(64);
    form->walkWithArrows();
    form->leaveOut(day_); // it is right nearly always
    day_->waitForEnd();
    fields_->attach(form);
    f.chtNo->installEventFilter(this);
    form->onEnter(f.chtNo, [this] { return findByNumber(); });
    form->onEnter(f.name, [this] { return findByName(); });
    form->onEnter(f.id, [this] { return checkResidentNumber(); });
    connect(form, &Form::finished, receive_, [this] { receive_->setFocus(); });

    receive_->setProperty("role", "main");
    receive_->setProperty("tall", true);
    help_->explain(receive_, "접    수");
    receive_->setAutoDefault(true); // Enter presses it
    return form;
}

// ---- the keys come to a field

bool frmPerson::eventFilter(QObject *field, QEvent *event)
{
    // Two desks stand on one proposed number until one of them has saved, and he gets it on his card now.
    const bool goesOn = event->type() == QEvent::FocusOut &&
                        static_cast<QFocusEvent *>(event)->reason() == Qt::TabFocusReason;
    if (field == fields_->chtNo && goesOn && (isEmpty() || onForm().hasProposedNumber())) propose();
    return Pane::eventFilter(field, event);
}

void frmPerson::next()
{
    if (begin()) fields_->chtNo->setFocus(Qt::OtherFocusReason);
}

void frmPerson::typeNumber(const QString &first)
{
    const int taken = DialogPrompts::keysTaken();
    if (!mayGoOn()) return;
    next();
    fields_->beginNumber(first, taken);
}

void frmPerson::toName()
{
    fields_->name->setFocus(Qt::TabFocusReason);
    fields_->name->selectAll(); // also when the keys were there already
}

void frmPerson::typeOn()
{
    const bool isNew = !registration_.patient.Finded && hasPatient();
    if (isTyped(focusWidget()) || isNew || isChanged()) activate();
}

// A name alone is how a patient is looked for.
bool frmPerson::mayGoOn(const QString &card)
{
    const bool isNew = !registration_.patient.Finded;
    if (isNew ? !hasPatient() || fields_->texts() == shown_ : !isChanged()) return true;
    const bool isOnForm = !card.isEmpty() && onForm().patient.Rec_ChtNo == card;
    if (!isOnForm && ask(QString("'%1'의 신상을 저장하지 않았습니다. 저장하지 않고 넘어갈까요?")
                             .arg(fields_->name->text().trimmed()),
                         name(), Answer::No, Sign::Warning))
        return true;
    typeOn();
    return false;
}

bool frmPerson::begin()
{
    if (!mayLeave()) return false;
    if (!isEmpty()) emit left();
    clear(Clock::today());
    propose();
    fields_->chtNo->selectAll();
    return true;
}

void frmPerson::propose()
{
    const QString last = registration_.proposeNumber();
    fields_->show(registration_);
    setReport(last.isEmpty() ? "신상등록" : QString("신상등록{마지막챠트번호: %1}").arg(last));
}

// ---- who is on the form

void frmPerson::clear(const QDate &day)
{
    const QDate before = registration_.day;
    registration_.clear();
    registration_.day = day;
    show();
    setReport("신상등록");
    if (day != before) emit dayChanged(day);
}

void frmPerson::show()
{
    fields_->show(registration_);
    shown_ = fields_->texts();
    for (QWidget *field : QWidgetList{fields_->chtNo, fields_->name, fields_->id, fields_->insuredFrom,
                                      fields_->insuranceClass, day_})
        form_->setWrong(field, {});
    day_->setDate(registration_.day);
    const Class_Person &patient = registration_.patient;
    calendar_->setPatient(patient.Finded ? patient.Rec_ChtNo.text() : QString(), registration_.day);
    history_->fill();
    emit patientChanged();
}

Registration frmPerson::onForm()
{
    fields_->into(registration_);
    return registration_;
}

QString frmPerson::age() const { return fields_->age->text(); }

bool frmPerson::hasPatient() { return !onForm().patient.Rec_Name->isEmpty(); }

// What is chosen before the number is for whoever comes then.
bool frmPerson::isEmpty()
{
    const Registration on = onForm();
    return on.patient.Rec_Name->isEmpty() && (on.patient.Rec_ChtNo->isEmpty() || on.hasProposedNumber());
}

bool frmPerson::isChanged() const
{
    const QString name = fields_->name->text().trimmed(); // or the next patient's number
    return fields_->texts() != shown_ ||
           (!hasOnlyDigits(name) && name != registration_.asRead().Rec_Name.text());
}

bool frmPerson::open(const QString &chtNo, const QDate &day, Department department)
{
    if (!mayLeave()) return false;
    const Class_Person &before = registration_.asRead();
    if (department)
        emit departmentChosen(department);
    else if (before.Finded && before.Rec_ChtNo != chtNo) // a new one may turn out to be this patient
        emit left();
    clear(day.isValid() ? day : Clock::today());
    const bool isKnown = find(chtNo);
    if (!isKnown) fields_->chtNo->setValue(chtNo); // a new patient's, from his card or booking
    toName();
    return isKnown;
}

bool frmPerson::find(const QString &chtNo)
{
    if (!registration_.open(chtNo)) return false;
    show();
    showDebt();
    return true;
}

void frmPerson::showDebt()
{
    if (!registration_.patient.Finded) return;
    try {
        const Reading reading;
        const QString chtNo = registration_.patient.Rec_ChtNo;
        QStringList forgotten;
        for (const Class_List &visit : forgottenBills(chtNo))
            forgotten += QString("%1 %2원").arg(dashedYmd(visit.Rec_Ymd).mid(5), amountText(visit.toTake()));
        setReport(QString("[현미수금:%1]").arg(debtOf(chtNo)) +
                  (forgotten.isEmpty() ? QString() : " 수납확인 없음: " + forgotten.join(", ")));
    } catch (const DbError &error) {
        tell(error.text);
    }
}

void frmPerson::setDay(const QDate &day)
{
    if (day == registration_.day) return;
    registration_.day = day;
    day_->setDate(day);
    calendar_->setDate(day);
    fields_->showAge(day);
    emit dayChanged(day);
}

// Left open overnight, the form and the lists go on with the new day.
void frmPerson::followToday()
{
    const QDate before = std::exchange(today_, Clock::today());
    if (before == today_ || registration_.day != before) return;
    if (hasPatient())
        setDay(today_);
    else
        begin();
}

void frmPerson::setDepartment(Department department)
{
    fields_->takeLists(); // each department names its own rooms
    fields_->department->setCurrentIndex(department.place());
    if (Settings::count() > 1) fields_->room->setCurrentIndex(0);
}

// ---- what Enter does

// Nobody found: a new patient under this number. So is whoever takes the proposed one, although another desk
// may have given it away meanwhile.
bool frmPerson::findByNumber()
{
    if (fields_->chtNo->isModified()) find(onForm().patient.Rec_ChtNo);
    return true;
}

// After a window over the form the keys are in the name, and the next patient's number is typed there, as is
// the right one behind a mistyped one. A new name may be that of a patient whose number nobody knows.
bool frmPerson::findByName()
{
    const QString name = fields_->name->text().trimmed();
    const bool isAlone = registration_.patient.Finded || fields_->texts() == shown_;
    if (isAlone && fields_->name->isModified() && !name.isEmpty() && hasOnlyDigits(name)) {
        fields_->name->setText(registration_.asRead().Rec_Name); // he may still be gone back to
        open(name);
        return false;
    }
    if (!isOn(Setting::NameSearch) || registration_.patient.Finded || name.isEmpty()) return true;
    try {
        frmPersonSearch search(window(), name);
        return !search.hasFound() || !search.exec() || !open(search.picked().chtNo);
    } catch (const DbError &error) {
        tell(error.text);
        return true;
    }
}

bool frmPerson::checkResidentNumber()
{
    const QString chtNo = fields_->chtNo->value();
    if (fields_->id->value().isEmpty() && chtNo.size() == 13)
        fields_->id->setValue(chtNo); // typed one field too early
    fields_->into(registration_);
    const QString other = registration_.offerSameResident();
    if (!other.isEmpty() && open(other)) {
        fields_->tel->setFocus(Qt::TabFocusReason);
        return false;
    }
    fields_->showAge(registration_.day);
    if (CheckResidentNumber(fields_->id->value()) == NotValid && !fields_->id->value().isEmpty())
        form_->setWrong(fields_->id, "주민번호가 정확하지 않습니다."); // the patient is still at the desk
    return true;
}

// ---- saving

void frmPerson::saveAndReceive()
{
    if (Settings::count() > 1) fields_->department->takeShown(); // whose room it is
    if (!fields_->isComplete(registration_, day_)) return;
    const Registration::Result result = registration_.saveAndReceive();
    if (result.listed) emit received(registration_.patient.Rec_ChtNo);
    const QString checkup =
        result.listed && registration_.isCheckup() ? registration_.patient.Rec_Name.text() : QString();
    finish(result, result.listed);
    if (!checkup.isEmpty()) setReport(QString("%1 검진 접수: 대기자에는 나오지 않습니다.").arg(checkup));
}

void frmPerson::save()
{
    if (!fields_->isComplete(registration_, day_)) return;
    const Registration::Result result = registration_.save();
    finish(result, result.saved);
}

bool frmPerson::keep()
{
    if (!fields_->isComplete(registration_, day_)) return false;
    const Registration::Result result = registration_.save();
    if (!result.saved) {
        finish(result, false);
    } else {
        show();
        toName();
    }
    return result.saved;
}

void frmPerson::finish(const Registration::Result &result, bool isDone)
{
    if (result.saved) RecordSheet::offer(registration_);
    const Class_Person &patient = registration_.patient;
    if (!result.movedFrom.isEmpty())
        tell(QString("챠트번호 '%1'은(는) 그 사이에 다른 환자의 번호가 되었습니다.\n\n"
                     "'%2' 환자의 챠트번호는 '%3'입니다.")
                 .arg(result.movedFrom, patient.Rec_Name, patient.Rec_ChtNo),
             "챠트번호 확인");
    if (!result.openInstead.isEmpty())
        open(result.openInstead);
    else if (isDone)
        next();
    else if (result.saved)
        show(); // under the number that the patient has now
    else if (registration_.newerInsurance())
        fields_->insuredFrom->setFocus(Qt::TabFocusReason);
    else if (CheckResidentNumber(fields_->id->value()) == NotValid)
        fields_->id->setFocus(Qt::TabFocusReason);
}

bool frmPerson::hideHistory() { return history_->dismiss(); }
void frmPerson::showHistory() { history_->toggle(mapToGlobal(QPoint(width(), head()->height()))); }

void frmPerson::remove()
{
    Class_Person &patient = registration_.patient;
    if (!patient.Finded) return;
    const QString question = QString("챠트번호 '%1'인 환자 '%2'의 신상을 삭제합니다.");
    if (!ask(question.arg(patient.Rec_ChtNo.text(), patient.Rec_Name.text()))) return;
    patient.FindItem = patient.Rec_ChtNo;
    if (patient.Delete()) next();
}
