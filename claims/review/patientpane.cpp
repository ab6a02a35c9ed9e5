#include "claims/review/patientpane.h"

#include "foundation/codes.h"
#include "foundation/records/age.h"
#include "foundation/records/personchanges.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "visit/panes/visitonscreen.h"

#include <QBoxLayout>
#include <QTimer>

PatientPane::PatientPane(VisitOnScreen &screen)
    : Pane("신상"), screen_(screen), chtNo_(whole(latin(new QLineEdit))), name_(new QLineEdit),
      tel_(latin(new QLineEdit)), id_(new MaskField("000000-0000000")),
      sheet_({{"증 발행일", 88, Sheet::Latin, true},
              {"조합기호", 76, Sheet::Latin, true},
              {"조합명칭", 80, Sheet::Text, true, true},
              {"보험증번호", 100, Sheet::Latin, true},
              {"피보험자", 62, Sheet::Text, true},
              {"관 계", 72, Sheet::Choice, true, false, Relationship::texts()},
              {"조합", 60, Sheet::Choice, true, false, InsurerKind::texts()}}),
      view_(new SheetView(&sheet_))
{
    auto *content = new QWidget;
    auto *line = new QHBoxLayout(content);
    line->setContentsMargins(0, 0, 0, 0);
    line->setSpacing(0);
    line->addWidget(makeFields());
    line->addWidget(view_, 1);
    setContent(content);
    setFocusProxy(chtNo_);
    view_->setObjectName("SpreadJohap");
    view_->setFixedHeight((InsuranceSlots::count + 1) * 24 + 1);
    sheet_.setRows(InsuranceSlots::count);

    connect(&sheet_, &Sheet::edited, this, &PatientPane::slotEdited);
    connect(&screen, &VisitOnScreen::opened, this, &PatientPane::showPatient);
    connect(&screen, &VisitOnScreen::patientChanged, this, &PatientPane::showPatient);
    connect(&screen, &VisitOnScreen::unsavedWanted, this, [this](QStringList &what) {
        view_->finishEditing();
        if (read_.Finded && texts() != shown_) what += "신상";
    });
}

QWidget *PatientPane::makeFields()
{
    auto *form = new Form(1, Form::Dense);
    form->setContentsMargins(6, 6, 6, 6);
    form->setFixedWidth(204);
    form->add("챠트 :", chtNo_);
    form->add("성명 :", name_);
    form->add("주민 :", id_);
    form->add("전화 :", tel_);
    chtNo_->setObjectName("chtNo");
    name_->setObjectName("name");
    limitBytes(chtNo_, read_.Rec_ChtNo.width());
    limitBytes(name_, read_.Rec_Name.width());
    limitBytes(tel_, read_.Rec_Tel.width());

    form->onEnter(chtNo_, [this] {
        emit patientWanted(chtNo_->text().trimmed());
        return false;
    });
    connect(chtNo_, &QLineEdit::textEdited, this, &PatientPane::leavePatient);
    chtNo_->installEventFilter(this);
    return form;
}

// ---- who is on screen

// Who clicks into the chart number or types there wants somebody else.
bool PatientPane::eventFilter(QObject *field, QEvent *event)
{
    if (event->type() == QEvent::FocusIn &&
        static_cast<QFocusEvent *>(event)->reason() == Qt::MouseFocusReason)
        QTimer::singleShot(0, this, [this] {
            leavePatient();
            chtNo_->selectAll();
        });
    return Pane::eventFilter(field, event);
}

void PatientPane::leavePatient()
{
    if (read_.Finded && !screen_.close()) chtNo_->setText(read_.Rec_ChtNo);
}

void PatientPane::beginNumber(const QString &first)
{
    chtNo_->setFocus();
    chtNo_->selectAll();
    chtNo_->insert(first);
}

void PatientPane::setChartNumber(const QString &chtNo) { chtNo_->setText(chtNo); }

void PatientPane::toName()
{
    name_->setFocus(Qt::TabFocusReason);
    name_->selectAll(); // also when the keys were there already
}

// The number stays when nobody is on screen: it may be the next patient's.
void PatientPane::showPatient()
{
    const Visit &visit = screen_.visit;
    read_.take(visit.storedPatient);
    if (read_.Finded) chtNo_->setText(read_.Rec_ChtNo);
    for (const Class_Person *patient : {&visit.storedPatient, &visit.patient}) {
        name_->setText(patient->Rec_Name);
        id_->setValue(patient->Rec_Id);
        tel_->setText(patient->Rec_Tel);
        showSlots(InsuranceSlots(*patient));
        if (patient == &visit.storedPatient) shown_ = texts();
    }
}

void PatientPane::showSlots(const InsuranceSlots &insurances)
{
    for (int row = 1; row <= sheet_.rows(); ++row) {
        const Entitlement &slot = insurances(row);
        QStringList cells;
        if (!slot.from.isEmpty())
            cells = {dashedYmd(slot.from),
                     slot.insurer,
                     slot.insurerName,
                     slot.card,
                     slot.insured,
                     Relationship::texts().value(slot.relation),
                     InsurerKind::texts().value(slot.kind)};
        for (int column = From; column <= Kind; ++column)
            sheet_.setText(row, column, cells.value(column - 1));
        sheet_.setTone(row, From, Tone::Plain);
    }
}

QStringList PatientPane::texts() const
{
    QStringList texts{name_->text(), id_->value(), tel_->text()};
    for (int row = 1; row <= sheet_.rows(); ++row)
        for (int column = From; column <= Kind; ++column) texts += sheet_.text(row, column);
    return texts;
}

// ---- correcting

void PatientPane::slotEdited(int row, int column)
{
    const QString text = sheet_.text(row, column).trimmed();
    if (column == From) {
        const QString ymd = withoutDashes(text);
        const bool isSound = ymd.isEmpty() || QDate::fromString(ymd, "yyyyMMdd").isValid();
        sheet_.setText(row, From, isSound ? dashedYmd(ymd) : text);
        sheet_.setTone(row, From, isSound ? Tone::Plain : Tone::Warning);
        if (ymd.isEmpty())
            for (int other = InsurerCode; other <= Kind; ++other) sheet_.setText(row, other, {});
    } else if (column == InsurerCode && !text.isEmpty()) {
        const std::optional<Insurer> insurer = insurerOf(text);
        if (!insurer || !insurer->isKnown) return;
        sheet_.setText(row, InsurerName, insurer->name);
        sheet_.setText(row, Kind, InsurerKind::texts().value(insurer->kind));
    }
}

// Whether the clerk gave the row the day of another insurance: there is only one from each day on.
bool PatientPane::takesOthersDay(int row) const
{
    const QString from = sheet_.text(row, From);
    if (from == dashedYmd(InsuranceSlots(read_)(row).from)) return false;
    for (int other = 1; other <= sheet_.rows(); ++other)
        if (other != row && sheet_.text(other, From) == from) return true;
    return false;
}

// An insurance without a whole date of its own would be dropped.
bool PatientPane::hasSoundDates()
{
    view_->finishEditing();
    finishSyllable();
    for (int row = 1; row <= sheet_.rows(); ++row) {
        const QString from = sheet_.text(row, From);
        const bool isFree = from.isEmpty() && sheet_.text(row, InsurerCode).isEmpty();
        if (isFree || (QDate::fromString(from, "yyyy-MM-dd").isValid() && !takesOthersDay(row))) continue;
        tell(QString("%1번째 보험의 증 발행일을 확인하세요.").arg(row), {}, Sign::Warning);
        view_->setFocus();
        view_->goTo(row, From);
        return false;
    }
    return true;
}

bool PatientPane::isNumberChanged() const { return id_->value() != shown_.value(1); }

// A visit without an age is billed as an infant's.
bool PatientPane::hasSoundNumber()
{
    if (!isNumberChanged() || AgeMonths(id_->value(), Clock::ymd()) >= 0) return true;
    tell("주민번호의 생년월일을 확인하세요.", {}, Sign::Warning);
    id_->setFocus(Qt::TabFocusReason);
    return false;
}

// An order that was typed where the keys were left would be claimed as the patient's name.
bool PatientPane::isNameMeant(const Class_Person &patient, const Class_Person &before)
{
    if (acceptsName(patient, before)) return true;
    toName();
    return false;
}

void PatientPane::into(Class_Person &patient) const
{
    patient.Rec_Name = name_->text();
    patient.Rec_Id = isNumberChanged() ? id_->value() : read_.Rec_Id.text();
    patient.Rec_Tel = tel_->text();
    InsuranceSlots insurances;
    for (int row = 1; row <= sheet_.rows(); ++row) {
        const auto text = [&](Column column) { return sheet_.text(row, column).trimmed(); };
        if (text(From).isEmpty()) continue;
        const int relation = text(Relation).left(1).toInt();
        // Whoever is insured himself is so under his corrected name.
        const bool isHimself =
            read_.Finded && relation == Relationship::Self && text(Insured) == read_.Rec_Name;
        insurances.enter({withoutDashes(text(From)), text(InsurerCode), text(InsurerName), text(Card),
                          isHimself ? patient.Rec_Name.text() : text(Insured), relation,
                          text(Kind).left(1).toInt()});
    }
    insurances.into(patient);
    patient.Age_Calc();
}

bool PatientPane::settle()
{
    if (!hasSoundDates() || !hasSoundNumber()) return false;
    if (name_->text().trimmed().isEmpty()) {
        tell("환자 성명을 입력하세요.", {}, Sign::Warning);
        toName();
        return false;
    }
    Class_Person patient = screen_.visit.patient;
    into(patient);
    if (!isNameMeant(patient, screen_.visit.patient)) return false;
    screen_.change([&](Visit &visit) { visit.patient = patient; });
    return true;
}

bool PatientPane::store()
{
    finishSyllable();
    const QString chtNo = chtNo_->text().trimmed();
    if (chtNo.isEmpty() || name_->text().trimmed().isEmpty()) return false;

    Class_Person patient = read_;
    patient.DbPath = Settings::current().Path_Person;
    const bool isNew = !read_.Finded;
    if (isNew) {
        patient.FindItem = chtNo;
        if (!patient.Find()) return false;
        if (patient.Finded) {
            emit patientWanted(chtNo); // what stands here was not typed over that patient's record
            return false;
        }
        patient.Rec_ChtNo = patient.Rec_Tt(Class_Person::SortNumber) = chtNo;
        patient.Rec_Ymd = Clock::ymd();
    }
    if (!hasSoundDates() || !hasSoundNumber()) return false;
    into(patient);
    if (!isNameMeant(patient, read_)) return false;

    const bool isStored = isNew ? patient.Insert(TableRow::AddOnly) : saveChanges(patient, read_);
    if (!isStored && patient.ErrCode != DbError::KeyTaken) return false;
    if (isNew) {
        emit patientWanted(chtNo);
    } else {
        screen_.takePatient(patient);
    }
    if (isStored) tell("환자신장 저장 완료", {}, Sign::Done);
    return isStored;
}
