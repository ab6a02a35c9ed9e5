#include "reception/registration/personfields.h"

#include "foundation/records/age.h"
#include "foundation/settings.h"
#include "look/dialogprompts.h"
#include "look/fields.h"
#include "look/form.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "reception/registration/frmPost_Search.h"
#include "reception/registration/postcodes.h"
#include "reception/registration/registration.h"

#include <QFocusEvent>
#include <QLabel>
#include <QValidator>

ClassCombo::ClassCombo(const QStringList &texts, QWidget *parent) : CodeCombo(texts, parent)
{
    connect(this, &QComboBox::activated, this, [this] { isChosen_ = true; });
    connect(this, &QComboBox::currentIndexChanged, this, [this] { isChosen_ = true; });
}

void ClassCombo::setValue(int stored, int place)
{
    setCurrentIndex(place >= 0 && place < count() ? place : 0);
    stored_ = stored;
    isChosen_ = false;
}

// ---- the fields

// One digit, which the next one replaces wherever the cursor stands.
class OneDigit : public QValidator
{
public:
    using QValidator::QValidator;
    State validate(QString &text, int &cursor) const override
    {
        if (text.size() > 1 && cursor > 0) text = text[std::exchange(cursor, 1) - 1];
        return text.size() <= 1 && hasOnlyDigits(text) ? Acceptable : Invalid;
    }
};

static QLineEdit *digitField(QWidget *parent)
{
    auto *field = whole(latin(new QLineEdit(parent)));
    field->setValidator(new OneDigit(field));
    field->setFixedWidth(28);
    return field;
}

PersonFields::PersonFields(Screen screen, QWidget *parent)
    : QObject(parent), chtNo(new DashedField(6, 13, parent)), post(whole(new DashedField(3, 6, parent))),
      name(new QLineEdit(parent)), tel(latin(new QLineEdit(parent))), tel2(latin(new QLineEdit(parent))),
      addr1(new QLineEdit(parent)), addr2(new QLineEdit(parent)), id(new MaskField("000000-0000000", parent)),
      insuredId(whole(new MaskField("000000-0000000", parent))),
      insuranceClass(new ClassCombo(InsuranceClass::texts(screen), parent)),
      specialCase(new ClassCombo(SpecialCase::patientTexts(screen), parent)),
      examKind(new ClassCombo(ExamKind::texts(screen), parent)),
      department(new ClassCombo(Department::texts(), parent)), room(new ClassCombo(Room::texts(), parent)),
      insuredFrom(new DateField(parent)), insurer(whole(latin(new QLineEdit(parent)))),
      insurerName(whole(new QLineEdit(parent))), card(whole(latin(new QLineEdit(parent)))),
      insured(whole(new QLineEdit(parent))), insurerKind(digitField(parent)), relation(digitField(parent)),
      mutualNo(whole(latin(new QLineEdit(parent)))), mutualName(whole(new QLineEdit(parent))),
      message(new NoteField(parent)), memo(new NoteField(parent)), age(new QLabel(parent)),
      status(new QLabel(parent)), screen_(screen)
{
    name->setProperty("large", true);
    age->setProperty("role", "large");
    status->setProperty("role", "quiet");
    for (QObject *field : QObjectList{chtNo, post, insurer}) field->installEventFilter(this);
    // A foreigner's twelve letters are wider than the field, and the last may be all that tells him from
    // another.
    connect(name, &QLineEdit::textChanged, name, [this](const QString &text) {
        QFont font = name->font();
        font.setStretch(text.size() > 9 ? QFont::Condensed : QFont::Unstretched);
        name->setFont(font);
    });
    // What is typed by hand after a code stays.
    connect(addr1, &QLineEdit::textEdited, post, [this] { post->setModified(false); });
    connect(insurerName, &QLineEdit::textEdited, insurer, [this] { insurer->setModified(false); });

    using P = Class_Person;
    columns_ = {
        {chtNo, [](P &p) -> Text & { return p.Rec_ChtNo; }},
        {name, [](P &p) -> Text & { return p.Rec_Name; }},
        {id, [](P &p) -> Text & { return p.Rec_Id; }},
        {tel, [](P &p) -> Text & { return p.Rec_Tel; }},
        {tel2, [](P &p) -> Text & { return p.Rec_Tt(Class_Person::SecondTel); }},
        {post, [](P &p) -> Text & { return p.Rec_Post; }},
        {addr1, [](P &p) -> Text & { return p.Rec_Addr1; }},
        {addr2, [](P &p) -> Text & { return p.Rec_Addr2; }},
        {insurer, [](P &p) -> Text & { return p.Rec_JoHap_Code(5); }},
        {insurerName, [](P &p) -> Text & { return p.Rec_JoHap_Name(5); }},
        {card, [](P &p) -> Text & { return p.Rec_JoHap_Id(5); }},
        {insured, [](P &p) -> Text & { return p.Rec_JoHap_PNm(5); }},
        {insuredId, [](P &p) -> Text & { return p.Rec_Pid; }},
        {mutualNo, [](P &p) -> Text & { return p.Rec_Tt(Class_Person::MutualAidCode); }},
        {mutualName, [](P &p) -> Text & { return p.Rec_Tt(Class_Person::MutualAidName); }},
        {message, [](P &p) -> Text & { return p.Rec_Mv; }},
        {memo, [](P &p) -> Text & { return p.Rec_Mm; }},
    };
    Class_Person widths;
    for (const Column &column : columns_) {
        const bool hasDash = qobject_cast<DashedField *>(column.field);
        if (column.field->inputMask().isEmpty())
            (column.field == chtNo ? limitDigits : limitBytes)(column.field,
                                                               column.of(widths).width() + hasDash);
    }
}

static bool comesAnew(const QEvent *event)
{
    if (event->type() != QEvent::FocusIn) return false;
    const Qt::FocusReason reason = static_cast<const QFocusEvent *>(event)->reason();
    return reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason || reason == Qt::MouseFocusReason;
}

bool PersonFields::eventFilter(QObject *field, QEvent *event)
{
    // A click into the chart number asks for the next one, which is written over: the proposed or last one
    // stays selected, also when the keys were there already.
    if (field == chtNo) {
        const bool comesBack = event->type() == QEvent::FocusIn && // from the menu
                               static_cast<QFocusEvent *>(event)->reason() == Qt::MenuBarFocusReason;
        if ((comesBack || event->type() == QEvent::MouseButtonRelease) && !chtNo->isModified())
            chtNo->selectAll();
        if (comesAnew(event)) emit nextWanted();
        return false;
    }
    if (event->type() != QEvent::FocusOut) return false;
    const Qt::FocusReason reason = static_cast<QFocusEvent *>(event)->reason();
    if (reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason)
        return false; // he comes back
    if (field == post)
        takeAddress();
    else
        takeInsurer();
    return false;
}

void PersonFields::takeLists()
{
    const std::pair<ClassCombo *, QStringList> lists[] = {{examKind, ExamKind::texts(screen_)},
                                                          {room, Room::texts()}};
    for (const auto &[combo, texts] : lists) {
        const int value = combo->value();
        combo->clear();
        combo->addItems(texts);
        combo->setValue(value, value);
    }
}

static QString valueOf(const QLineEdit *field)
{
    if (auto *masked = qobject_cast<const MaskField *>(field)) return masked->value();
    if (auto *dashed = qobject_cast<const DashedField *>(field)) return dashed->value();
    return field->text().trimmed();
}

static void setValue(QLineEdit *field, const QString &value)
{
    if (auto *masked = qobject_cast<MaskField *>(field)) return masked->setValue(value);
    if (auto *dashed = qobject_cast<DashedField *>(field)) return dashed->setValue(value);
    field->setText(value);
    field->setCursorPosition(0);
}

void PersonFields::show(const Registration &registration)
{
    Class_Person person = registration.patient;
    for (Column &column : columns_) {
        setValue(column.field, column.of(person));
        column.known = valueOf(column.field);
    }
    insuranceClass->setValue(person.Rec_Gb(Class_Person::Insurance), person.Rec_Gb(Class_Person::Insurance));
    shownClass_ = insuranceClass->currentIndex();
    isInsurerTyped_ = false;
    ownName_ = person.Rec_Name;
    ownId_ = QString(); // a family goes by it
    // With more settings he is received for the department at work, wherever he was last.
    const bool isAtWork = Settings::count() > 1;
    const Department last(person.Rec_Gb(Class_Person::Dept));
    department->setValue(person.Rec_Gb(Class_Person::Dept),
                         (isAtWork ? Settings::current().Dept() : last).place());
    specialCase->setValue(person.Rec_Gb(Class_Person::Special),
                          SpecialCase::placeOfCode(person.Rec_Gb(Class_Person::Special)));
    examKind->setValue(person.Rec_Gb(Class_Person::Exam), person.Rec_Gb(Class_Person::Exam));
    // Another department's room of that number may be nobody's.
    const bool knowsRoom = !isAtWork || last.setup() == Settings::atWork();
    const int lastRoom = knowsRoom ? int(person.Rec_Gb(Class_Person::Room)) : 0;
    room->setValue(lastRoom, lastRoom);
    insuredFrom->setYmd(person.Rec_JoHap_Ymd(5));
    insurerKind->setText(QString::number(person.Rec_JoHap_Br(5)));
    relation->setText(QString::number(person.Rec_JoHap_Fm(5)));
    status->setText(person.Rec_Tt(Class_Person::CardChecked));
    showAge(registration.day);
}

void PersonFields::into(Registration &registration)
{
    Class_Person &person = registration.patient;
    const QString number = person.Rec_ChtNo;
    for (Column &column : columns_) {
        const QString value = valueOf(column.field);
        if (value != column.known) column.of(person) = column.known = value;
    }
    // In the chart a patient keeps his number: typed over it, another one names somebody else.
    if (screen_ == Screen::Chart && person.Finded) person.Rec_ChtNo = number;
    person.Rec_Gb(Class_Person::Insurance) = insuranceClass->value();
    person.Rec_Gb(Class_Person::Dept) = department->value();
    person.Rec_Gb(Class_Person::Special) = specialCase->value();
    person.Rec_Gb(Class_Person::Exam) = examKind->value();
    person.Rec_Gb(Class_Person::Room) = room->value();
    person.Rec_JoHap_Ymd(5) = insuredFrom->date().isValid() ? insuredFrom->ymd() : Clock::ymd();
    person.Rec_JoHap_Br(5) = insurerKind->text().toInt();
    person.Rec_JoHap_Fm(5) = relation->text().toInt();
}

// Medical aid has insurance classes of its own, and an insurer of cars or accidents has neither. One that is
// older than his insurance in force is asked about.
static bool hasClassOfInsurer(const Registration &registration)
{
    using namespace InsuranceClass;
    const int chosen = registration.patient.Rec_Gb(Class_Person::Insurance);
    const Entitlement card = Entitlement::of(registration.patient, 5);
    const bool isCovered = chosen != GeneralOut && chosen != GeneralIn && chosen <= Aid2DisabledSecondIn,
               isKnown = card.kind != InsurerKind::Unknown,
               isInForce =
                   card.from <= registration.day.toString("yyyyMMdd") && !registration.newerInsurance();
    const bool isAid = chosen != InsuredOut && chosen != InsuredIn,
               isRight = card.kind != InsurerKind::Other && isAid == (card.kind == InsurerKind::MedicalAid);
    return !isCovered || !isKnown || !isInForce || isRight;
}

bool PersonFields::isComplete(Registration &registration, DateField *day)
{
    day->finish();
    takeAddress();
    takeInsurer();
    if (post->isModified() || insurer->isModified()) return false; // its table can't be read
    correctInsured();
    // The save may come before the Enter in that field. A child isn't his own insured person, and a new one
    // has no relationship yet.
    if (!insurer->text().trimmed().isEmpty() && relation->text().toInt() == Relationship::Self &&
        AgeMonths(id->value(), registration.day.toString("yyyyMMdd")) >= 19 * 12)
        copyInsured();
    into(registration);
    const Class_Person &patient = registration.patient;
    return form_->check({
        {chtNo, !patient.Rec_ChtNo->isEmpty(), "챠트번호를 넣으세요."},
        {name, !patient.Rec_Name->isEmpty(), "수진자명을 넣으세요."},
        {day, day->date().isValid(), "없는 날짜입니다."},
        {insuredFrom, insuredFrom->isEmpty() || insuredFrom->date().isValid(), "없는 날짜입니다."},
        {insuranceClass, (screen_ == Screen::Chart && !isInsurerTyped_) || hasClassOfInsurer(registration),
         "보험구분이 조합 분류와 다릅니다."},
    });
}

void PersonFields::beginNumber(const QString &first, int taken)
{
    const bool isBroken = first.size() == 1 && DialogPrompts::keysTaken() > taken;
    // A question that was answered leaves the window without the keys for a moment.
    if (!isBroken && chtNo->window()->focusWidget() == chtNo) chtNo->insert(first);
}

QStringList PersonFields::texts() const
{
    QStringList values{insuredFrom->currentText(), insurerKind->text(), relation->text()};
    for (const Column &column : columns_)
        if (column.field != chtNo && column.field != name) values += valueOf(column.field);
    return values;
}

QStringList PersonFields::details() const
{
    QStringList values = texts();
    for (const ClassCombo *combo : {insuranceClass, specialCase, examKind, department, room})
        values += QString::number(combo->currentIndex());
    return values;
}

void PersonFields::showAge(const QDate &day)
{
    const QString number = id->value(), sex = sexOf(number);
    QString text;
    if (!number.isEmpty()) text = AgeText(day.toString("yyyyMMdd"), number);
    if (!sex.isEmpty()) text += '(' + sex + ')'; // it is the seventh digit
    age->setText(text);
}

// ---- what Enter does

void PersonFields::attach(Form *form)
{
    form_ = form;
    form->onEnter(post, [this] { return leaveAddress(); });
    form->onEnter(addr1, [this] { return searchAddress(); });
    if (screen_ == Screen::Reception) form->onEnter(card, [this] { return guessKind(); });
    form->onEnter(insured, [this] { return copyInsured(); });
}

// Only a code that was typed is looked up: an address that somebody wrote out stays. True when it was an own
// code, which stands for the whole address.
bool PersonFields::takeAddress()
{
    if (!post->isModified()) return false;
    const QString code = post->value();
    const auto address = code.isEmpty() ? Postcodes::Address() : Postcodes::resolve(code);
    if (!address) return false;
    post->setValue(address->postcode); // which isn't typed any more
    addr1->setText(address->line1);
    if (address->ownCode.isEmpty()) return false;
    addr2->setText(address->line2);
    return true;
}

bool PersonFields::leaveAddress()
{
    const bool isWhole = takeAddress();
    if (isWhole) addr2->setFocus(Qt::TabFocusReason);
    return !isWhole;
}

bool PersonFields::searchAddress()
{
    const QString words = addr1->text().trimmed();
    const bool isFragment =
        isOn(Setting::AddressSearch) && !words.isEmpty() && words.size() <= 5 && addr1->isModified();
    if (words != "?" && !isFragment) return true;
    frmPost_Search search(words == "?" ? QString() : words, addr1->window());
    search.exec();
    if (search.picked().isEmpty()) return true;
    post->setValue(search.picked());
    post->setModified(true);
    return leaveAddress();
}

// The name of the insurer before would be learnt for a code that the clinic doesn't know.
void PersonFields::takeInsurer()
{
    if (!insurer->isModified()) return;
    const QString code = insurer->text().trimmed();
    const auto found = code.isEmpty() ? Insurer() : insurerOf(code);
    if (!found) return;
    insurer->setModified(false);
    insurerName->setText(found->name);
    insurerKind->setText(QString::number(found->kind));
    isInsurerTyped_ = true;
    // Whoever brings a card that is in force is insured. One that is deleted again takes that along.
    using namespace InsuranceClass;
    if (shownClass_ != GeneralOut || insuranceClass->isChosen()) return;
    const int now = code.isEmpty() || insuredFrom->ymd() > Clock::ymd() ? GeneralOut : InsuredOut;
    insuranceClass->setValue(now, now);
}

bool PersonFields::guessKind()
{
    const bool isOnlyCard = insurer->text().trimmed().isEmpty() && insurerName->text().trimmed().isEmpty();
    if (card->text().trimmed().size() == 13 && insurerKind->text().toInt() == 0 && isOnlyCard)
        insurerKind->setText(QString::number(InsurerKind::Corporation));
    return true;
}

// Nobody named: the patient himself is the insured person. Another's number joins him to a family, and stays.
bool PersonFields::copyInsured()
{
    const QString number = insuredId->value();
    if (!insured->text().trimmed().isEmpty() || (!number.isEmpty() && number != id->value())) return true;
    insured->setText(ownName_ = name->text().trimmed());
    if (number.isEmpty()) insuredId->setValue(ownId_ = id->value());
    relation->setText(QString::number(Relationship::Self));
    return true;
}

// Whoever is insured himself is so under his corrected name, and until he is stored under his number, too.
void PersonFields::correctInsured()
{
    if (relation->text().toInt() != Relationship::Self) return;
    if (!ownName_.isEmpty() && insured->text().trimmed() == ownName_)
        insured->setText(ownName_ = name->text().trimmed());
    if (!ownId_.isEmpty() && insuredId->value() == ownId_) insuredId->setValue(ownId_ = id->value());
}
