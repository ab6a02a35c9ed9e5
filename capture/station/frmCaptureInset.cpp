#include "capture/station/frmCaptureInset.h"

#include "capture/categories.h"
#include "capture/station/sidewindow.h"
#include "foundation/codes.h"
#include "foundation/dialogs/frmPersonSearch.h"
#include "foundation/settings.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/openrow.h"
#include "look/sheetview.h"
#include "platform/linefile.h"

#include <QPushButton>

static const char stateFile[] = "capture_degi.ini";

frmCaptureInset::frmCaptureInset(CaptureSlots &station, QWidget *parent)
    : Dialog("화상저장", parent), station_(station)
{
    makeFields();
    makeList();
    addMain("확    인", [this] { save(); });
    addButton("이름 색인", [this] {
        if (const auto patient = pick<frmPersonSearch>(this)) takePatient(patient->chtNo, patient->name);
    });
    addWayOut("취    소");
    connect(this, &QDialog::finished, this,
            [this] { writeLines(stateFile, {QString::number(state_->currentIndex())}); });
    resize(620, 520);

    chtNo_->setText(station.owner().chtNo);
    chtNo_->selectAll();
    name_->setText(station.owner().name);
    day_->setDate(station.owner().day);
    DegiListSearch();
}

void frmCaptureInset::makeFields()
{
    form_ = new Form(2);
    form_->add("챠트번호", chtNo_ = whole(latin(new QLineEdit)));
    form_->add("성    명", name_ = new QLineEdit);
    form_->add("저장일자", day_ = new DateField);
    form_->newRow();
    QComboBox *small = nameCombo();
    form_->add("대 분류명", large_ = nameCombo());
    form_->add("소 분류명", small);
    form_->leaveOut(small); // to look up: a picture gets its small category with its findings
    body()->addWidget(form_);
    limitDigits(chtNo_, 15);
    limitBytes(name_, 12);
    refill(large_, categoryNames(Class_Capture::LargeCategory));
    refill(small, categoryNames(Class_Capture::SmallCategory));

    connect(chtNo_, &QLineEdit::textEdited, name_,
            &QLineEdit::clear); // never one's name with another's number
    form_->onEnter(chtNo_, [this] {
        name_->setText(patientName(chtNo_->text()));
        return true;
    });
    connect(day_, &DateField::dateChosen, this, &frmCaptureInset::DegiListSearch);
}

void frmCaptureInset::makeList()
{
    const QStringList departments =
        Settings::count() < 2 ? Department::texts() : Department::texts().mid(0, 1) + Settings::departments();
    QStringList rooms{"00.모든진료실."};
    for (int room = 1; room <= 10; ++room) rooms += QString::asprintf("%02d.제%2d진료실", room, room);
    department_ = new CodeCombo(departments);
    room_ = new CodeCombo(rooms);
    state_ =
        new CodeCombo({"00.모든상태", "01.접수", "02.보류", "03.검사지시", "04.검사완료", "09.진료완료"});
    const int kept = readLines(stateFile).value(0).toInt();
    if (kept > 0 && kept < state_->count()) state_->setCurrentIndex(kept);

    auto *filters = new QHBoxLayout;
    filters->setSpacing(4);
    filters->addWidget(count_ = new QLabel, 1);
    for (CodeCombo *filter : {department_, room_, state_}) {
        filters->addWidget(filter);
        connect(filter, &QComboBox::currentIndexChanged, this, &frmCaptureInset::DegiListSearch);
    }
    auto *refresh = new QPushButton("다시 읽기");
    refresh->setAutoDefault(false);
    connect(refresh, &QPushButton::clicked, this, &frmCaptureInset::DegiListSearch);
    filters->addWidget(refresh);

    auto *view = new SheetView(&list_.sheet);
    view->setEmptyText("접수한 환자가 없습니다.");
    const auto take = [this](int row) {
        if (const DayRow &line = list_.row(row); !line.name.isEmpty()) takePatient(line.chartNo, line.name);
    };
    connect(view, &SheetView::cellClicked, this, take);
    connect(view, &SheetView::cellChosen, this, take);
    keepOpenRowMarked(view, [this] { return list_.find(chtNo_->text().trimmed()); });
    QVBoxLayout *list = titled("대기자 List", view);
    list->insertLayout(1, filters);
    body()->addLayout(list, 1);
}

void frmCaptureInset::DegiListSearch()
{
    if (!day_->date().isValid()) return;
    list_.day = day_->ymd();
    list_.department = Department(department_->code().toInt());
    list_.room = room_->code().toInt();
    list_.state = state_->code().toInt();
    const QStringList failures = list_.read();
    count_->setText(list_.report());
    if (!failures.isEmpty()) tell(failures.join('\n'), {}, Sign::Warning);
}

void frmCaptureInset::takePatient(const QString &chtNo, const QString &name)
{
    chtNo_->setText(chtNo);
    name_->setText(name);
    form_->setWrong(chtNo_, {});
    large_->setFocus();
}

void frmCaptureInset::save()
{
    const QString chtNo = chtNo_->text().trimmed();
    if (name_->text().trimmed().isEmpty()) name_->setText(patientName(chtNo));
    const bool isNobody = name_->text().trimmed().isEmpty(); // a new patient is registered by his name
    if (!form_->check(
            {{chtNo_, !chtNo.isEmpty() && !isNobody,
              chtNo.isEmpty() ? "챠트번호가 없습니다." : "없는 챠트번호입니다. 새 환자이면 성명을 넣으세요."},
             {day_, day_->date().isValid(), "날짜가 맞지 않습니다."}}))
        return;
    const PictureOwner owner{chtNo, name_->text(), day_->date()};
    if (!station_.mayLeaveOutDrawing()) return;
    const QList<int> chosen = station_.slotsToStore(owner);
    if (chosen.isEmpty() && !station_.held(CaptureSlots::lastCapture).isEmpty()) return;
    QList<Picture> pictures;
    for (const int slot : chosen) pictures += station_.at(slot);
    if (!SaveCapture(owner, pictures, large_->currentText())) return;
    station_.setStored(chosen, owner);
    accept();
    station_.setOwner(owner);
}
