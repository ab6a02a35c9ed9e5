#include "reception/registration/frmReserve.h"

#include "foundation/codes.h"
#include "foundation/dialogs/frmPersonSearch.h"
#include "foundation/records/masters.h"
#include "foundation/records/person.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/openrow.h"
#include "look/sheetview.h"
#include "platform/bytetext.h"
#include "platform/clock.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>

QComboBox *newPurposeField()
{
    auto *field = new ListField;
    field->setEditable(true);
    field->setInsertPolicy(QComboBox::NoInsert);
    field->setCompleter(nullptr);
    field->addItems(Appointment::purposes());
    limitBytes(field->lineEdit(), Class_Reserve().Rec_Mem.width());
    return field;
}

// ---- the four lists

frmReserve::Kinds::Kinds()
    : purpose(newPurposeField()), department(new CodeCombo(Department::texts())),
      room(new CodeCombo(Room::texts())), supportRoom(new CodeCombo(Appointment::supportRooms()))
{
    if (Settings::count() < 2) return;
    show({.department = isOn(Setting::ListsOwnDepartment) ? Settings::at(1).Dept() : Department(),
          .room = isOn(Setting::ListsOwnRoom) ? optionNumber(Setting::Room) : 0});
}

void frmReserve::Kinds::addTo(Form *form) const
{
    form->add("예약명칭", purpose);
    form->add("진 료 과", department);
    form->add("진 료 실", room);
    form->add("지 원 과", supportRoom);
}

void frmReserve::Kinds::show(const Appointment &appointment) const
{
    purpose->setEditText(appointment.purpose);
    department->setCurrentIndex(appointment.department.place());
    room->setCurrentIndex(appointment.room);
    supportRoom->setCurrentIndex(appointment.supportRoom);
}

Appointment frmReserve::Kinds::chosen() const
{
    const auto place = [](const CodeCombo *list) { return qMax(0, list->currentIndex()); };
    return {.purpose = purpose->currentText().trimmed(),
            .department = Department(place(department)),
            .room = place(room),
            .supportRoom = place(supportRoom)};
}

// ---- the window

static CodeCombo *numbers(int first, int last, int chosen, const QString &unit)
{
    auto *list = new CodeCombo;
    for (int number = first; number <= last; ++number) {
        const QString digits = zeroPadded(number, 2);
        list->addItem(digits + unit, digits);
    }
    list->setCurrentIndex(chosen - first);
    list->setMinimumWidth(list->sizeHint().width());
    return list;
}

static std::array<CodeCombo *, 3> dayOfThisMonth(int day)
{
    const QDate today = Clock::today();
    return {numbers(today.year() - 10, today.year() + 10, today.year(), " 년"),
            numbers(1, 12, today.month(), " 월"), numbers(1, 31, day, "")};
}

static QLabel *heading(const QString &text)
{
    auto *label = new QLabel(text);
    label->setProperty("role", "strong");
    return label;
}

std::optional<frmReserve::Chosen> frmReserve::open(QWidget *parent, const QString &chtNo)
{
    frmReserve screen(chtNo, parent);
    screen.exec();
    return screen.chosen_;
}

frmReserve::frmReserve(const QString &chtNo, QWidget *parent)
    : WorkDialog("예약자 관리 [ 예약자리스트 - 더블클릭 : 챠트 또는 신상으로 전환, 오른쪽클릭 : 예약 수정 ]",
                 parent),
      chtNo_(whole(latin(new QLineEdit(chtNo)))), name_(new QLineEdit), day_(new DateField),
      time_(whole(new MaskField("99:99:99"))), from_(dayOfThisMonth(Clock::today().day())),
      to_(dayOfThisMonth(31)), similar_(new QCheckBox("유사 이름 찾기")),
      listSheet_({{"예약일자", 88},
                  {"챠트번호", 80},
                  {"환자성명", 80},
                  {"예약시간", 72},
                  {"예약명", 100, Sheet::Text, false, true},
                  {"진료과", 96},
                  {"진료실", 96},
                  {"지원과", 104}}),
      foundSheet_({{"수진자명", 74},
                   {"챠트번호", 66},
                   {"주민등록번호", 112},
                   {"피보험자명", 74},
                   {"피보험자주민번호", 112},
                   {"전화번호", 104, Sheet::Text, false, true}})
{
    auto *columns = new QHBoxLayout;
    auto *left = new QVBoxLayout, *right = new QVBoxLayout;
    body()->addLayout(columns);
    columns->setSpacing(16);
    columns->addLayout(left, 42);
    columns->addLayout(right, 56);
    left->addWidget(heading("예약자 등록"));
    left->addWidget(entry_ = makeEntry());
    left->addWidget(heading("환자색인리스트"));
    left->addWidget(makeSearch());
    left->addWidget(foundView_ = makeFound(), 1);
    right->addWidget(heading("예약자 리스트"));
    right->addWidget(makeFilter());
    right->addWidget(makeList(), 1);
    makeButtons();
    resize(1350, 680);

    day_->setDate(Clock::today());
    load();
    list();
    chtNo_->setFocus();
    chtNo_->selectAll();
}

frmReserve::~frmReserve() { chtNo_->disconnect(this); } // it loses the keys last

void frmReserve::makeButtons()
{
    save_ = addMain("저 장 (Insert)", [this] { save(); });
    addButton("색 인 (F1)", [this] {
        if (const auto patient = pick<frmPersonSearch>(this)) begin(patient->chtNo);
    });
    addButton("삭 제", [this] { remove(); })->setProperty("role", "danger");
    addButton("Clear", [this] { clearEntry(); });
    addButton("Open", [this] { list(); });
    addWayOut("종 료 (Esc)");
}

Form *frmReserve::makeEntry()
{
    auto *form = new Form(2);
    form->add("챠트번호", chtNo_);
    form->add("환자성명", name_);
    form->add("예약일자", day_);
    form->add("예약시간", time_);
    kinds_.addTo(form);
    form->walkWithArrows();
    const Class_Reserve columns;
    limitDigits(chtNo_, columns.Rec_Code.width());
    limitBytes(name_, columns.Rec_Nm.width());

    form->onEnter(chtNo_, [this] { return load(), true; });
    connect(form, &Form::finished, this, [this] { save_->setFocus(); });
    connect(chtNo_, &QLineEdit::editingFinished, this, &frmReserve::takePatient);
    return form;
}

Form *frmReserve::makeSearch()
{
    auto *form = new Form(2);
    const std::pair<const char *, PatientSearch::By> boxes[] = {{"수진자명", PatientSearch::Name},
                                                                {"주민번호", PatientSearch::ResidentNumber},
                                                                {"피보험자", PatientSearch::InsuredName},
                                                                {"주민번호", PatientSearch::InsuredNumber},
                                                                {"챠트번호", PatientSearch::ChartNumber}};
    for (const auto &[label, by] : boxes) {
        const bool isName = by == PatientSearch::Name || by == PatientSearch::InsuredName;
        QLineEdit *field = isName ? new QLineEdit : latin(new QLineEdit);
        if (by == PatientSearch::ChartNumber) whole(field);
        form->add(label, field);
        form->onEnter(field, [this, field, isName, by = by] {
            search(by, isName ? field->text().trimmed() : withoutDashes(field->text()));
            return false;
        });
    }
    form->add("", similar_);
    similar_->setChecked(frmPersonSearch::findsSimilarNames());
    return form;
}

Form *frmReserve::makeFilter()
{
    auto *form = new Form(2);
    filter_.addTo(form);
    form->add("예약일자",
              {from_[0], from_[1], from_[2], new QLabel("부터"), to_[0], to_[1], to_[2], new QLabel("까지")},
              2);
    for (QWidget *field : form->findChildren<QComboBox *>())
        form->onEnter(field, [this] { return list(), true; });
    return form;
}

SheetView *frmReserve::makeFound()
{
    auto *view = new SheetView(&foundSheet_);
    view->setFramed(true);
    connect(view, &SheetView::cellChosen, this, [this](int row) { begin(found_.value(row - 1).chtNo); });
    return view;
}

QWidget *frmReserve::makeList()
{
    auto *view = new SheetView(&listSheet_);
    view->setFramed(true);
    view->setEmptyText("예약이 없습니다.");
    keepOpenRowMarked(view, [this] {
        int row = int(listed_.size());
        while (row && (listed_[row - 1].ymd != day_->ymd() ||
                       listed_[row - 1].chtNo != withoutDashes(chtNo_->text())))
            --row;
        return row;
    });
    connect(view, &SheetView::cellChosen, this, [this](int row) {
        if (row < 1) return;
        // Who comes before his day is seen today.
        const Appointment &booked = listed_[row - 1];
        chosen_ = {booked.chtNo, QDate::fromString(std::min(booked.ymd, Clock::ymd()), "yyyyMMdd"),
                   booked.department};
        accept();
    });
    connect(view, &SheetView::menuWanted, this, [this](int row) {
        if (row < 1) return;
        day_->setYmd(listed_[row - 1].ymd);
        chtNo_->setText(listed_[row - 1].chtNo);
        load();
        time_->setFocus(Qt::TabFocusReason);
    });
    return view;
}

// ---- the entry

void frmReserve::begin(const QString &chtNo)
{
    clearEntry();
    chtNo_->setText(chtNo);
    load();
}

void frmReserve::clearEntry()
{
    chtNo_->setFocus();
    chtNo_->selectAll();
    name_->clear();
    time_->clear();
    kinds_.show({});
    day_->setDate(Clock::today());
    entry_->setWrong(time_, {});
}

void frmReserve::load()
{
    const QString chtNo = withoutDashes(chtNo_->text());
    std::optional<Appointment> booked;
    telling([&] {
        if (!chtNo.isEmpty() && day_->date().isValid()) booked = Appointment::find(day_->ymd(), chtNo);
    });
    patient_.clear();
    takePatient();
    if (!booked) return;
    time_->setValue(booked->time);
    kinds_.show(*booked);
    if (!booked->residentNumber.isEmpty()) residentNumber_ = booked->residentNumber;
    if (!booked->residentNumber.isEmpty() || name_->text().isEmpty()) name_->setText(booked->name);
}

// Name and resident number belong to the chart number: with another one they are his, or nobody's.
void frmReserve::takePatient()
{
    const QString chtNo = withoutDashes(chtNo_->text());
    if (std::exchange(patient_, chtNo) == chtNo) return;
    Class_Person person;
    person.DbPath = Settings::current().Path_Person;
    person.FindItem = chtNo;
    if (chtNo.isEmpty() || !person.Find()) person.Clear();
    name_->setText(person.Rec_Name);
    residentNumber_ = person.Rec_Id;
}

Appointment frmReserve::entered()
{
    takePatient();
    Appointment appointment = kinds_.chosen();
    appointment.ymd = day_->ymd();
    appointment.chtNo = patient_;
    appointment.name = name_->text().trimmed();
    appointment.residentNumber = residentNumber_;
    appointment.time = Appointment::timeOf(time_->value());
    return appointment;
}

void frmReserve::save()
{
    const Appointment appointment = entered();
    if (appointment.chtNo.isEmpty() || appointment.name.isEmpty()) return;
    const bool isRight = entry_->check({{day_, day_->date().isValid(), "없는 날짜입니다."},
                                        {time_, !appointment.time.isEmpty(), "시간은 0930 처럼 넣으세요."}});
    if (!isRight || !appointment.book()) return;
    clearEntry();
    list();
}

void frmReserve::remove()
{
    const Appointment appointment = entered();
    const bool isNamed = !appointment.chtNo.isEmpty() && !appointment.name.isEmpty();
    if (isNamed && entry_->check({{day_, day_->date().isValid(), "없는 날짜입니다."}}) &&
        ask(QString("%1 %2 (%3)\n예약을 삭제합니다.")
                .arg(appointment.chtNo, appointment.name, dashedYmd(appointment.ymd)),
            "예약삭제") &&
        appointment.cancel())
        clearEntry();
    list();
}

// ---- the lists

void frmReserve::list()
{
    const auto ymd = [](const Day &day) {
        QString digits;
        for (const CodeCombo *part : day) digits += part->currentData().toString();
        return digits;
    };
    listed_.clear();
    telling([&] { listed_ = filter_.chosen().alike(ymd(from_), ymd(to_)); });
    QList<QStringList> rows;
    QString above;
    for (const Appointment &each : std::as_const(listed_))
        rows += {std::exchange(above, each.ymd) == each.ymd ? QString() : dashedYmd(each.ymd),
                 dashedId(each.chtNo),
                 each.name,
                 colonTime(each.time),
                 each.purpose,
                 filter_.department->itemText(each.department.place()),
                 Room::texts(each.department).value(each.room),
                 filter_.supportRoom->itemText(each.supportRoom)};
    listSheet_.setTexts(rows);
}

void frmReserve::search(PatientSearch::By by, const QString &text)
{
    found_.clear();
    telling([&] {
        found_ = by == PatientSearch::ResidentNumber ? PatientSearch().fromResidentNumber(text)
                                                     : PatientSearch().find(by, text, similar_->isChecked());
    });
    foundSheet_.setTexts(frmPersonSearch::rowsOf(found_));
    if (found_.isEmpty()) return;
    foundView_->goTo(1, 1);
    foundView_->setFocus();
}
