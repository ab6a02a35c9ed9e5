#include "reception/devices/FrmCardReader.h"

#include "foundation/telling.h"
#include "look/choices.h"
#include "look/fields.h"
#include "look/form.h"
#include "platform/devices/printers.h"
#include "reception/registration/frmReserve.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QMenu>
#include <QPushButton>

static const int nameLength = 6;

FrmCardReader::FrmCardReader(std::function<Registration()> onForm)
    : Pane("진료카드접수"), onForm_(std::move(onForm)), memo_(new Form(2)), appointment_(new Form(2)),
      memoName_(new QLineEdit), appointmentName_(new QLineEdit), day_(new DateField),
      time_(whole(new MaskField("99:99:99"))), purpose_(newPurposeField())
{
    for (QLineEdit *name : {memoName_, appointmentName_}) name->setMaxLength(nameLength);
    memo_->add("안내문", keptLine(layout_.memo[0], 22), 2);
    memo_->add("", keptLine(layout_.memo[1], 22), 2);
    memo_->add("", keptLine(layout_.memo[2], 15));
    memo_->add("환자성명", memoName_);
    appointment_->add("안내문", keptLine(layout_.notice, 22), 2);
    appointment_->add("예약일시", {day_, time_});
    appointment_->newRow();
    appointment_->add("예약명칭", purpose_);
    appointment_->add("환자성명", appointmentName_);
    auto *content = new QWidget;
    auto *forms = new QVBoxLayout(content);
    forms->setContentsMargins(0, 0, 0, 0);
    forms->addWidget(memo_);
    forms->addWidget(appointment_);
    setScrollingContent(content);
    showLayout();

    connect(addCommand("대기"), &QPushButton::clicked, this, &FrmCardReader::arm);
    QPushButton *write = addCommand("기록");
    connect(write, &QPushButton::clicked, this, &FrmCardReader::write);
    connect(&device_, &CardDevice::changed, this, [this, write] {
        setReport(device_.status());
        write->setEnabled(!device_.isWriting());
    });
    connect(&device_, &CardDevice::failed, this, warn, Qt::QueuedConnection);
    // A dialog or menu that is open is about the patient on the form, who must not change behind it.
    const auto open = [this](const QString &chtNo) {
        if (!QApplication::activeModalWidget() && !QApplication::activePopupWidget())
            emit patientWanted(chtNo);
    };
    connect(&device_, &CardDevice::cardRead, this, open, Qt::QueuedConnection);
}

void FrmCardReader::showEvent(QShowEvent *event)
{
    if (event->spontaneous()) return;
    QTimer::singleShot(0, this, [this] {
        showPatient();
        if (isVisible() && !device_.isOpen()) arm();
    });
}

void FrmCardReader::hideEvent(QHideEvent *event)
{
    if (!event->spontaneous()) device_.close();
}

// ---- the layout

QLineEdit *FrmCardReader::keptLine(QString &text, int length)
{
    auto *field = new QLineEdit(text);
    field->setMaxLength(length);
    connect(field, &QLineEdit::textChanged, this, [this, &text](const QString &typed) {
        text = typed;
        keepLayout();
    });
    return field;
}

void FrmCardReader::keepLayout()
{
    if (!layout_.save()) setReport("양식을 저장하지 못하였습니다."); // no dialog for every key
}

void FrmCardReader::showLayout()
{
    memo_->setVisible(!layout_.withAppointment);
    appointment_->setVisible(layout_.withAppointment);
}

void FrmCardReader::chooseLayout(bool withAppointment)
{
    layout_.withAppointment = withAppointment;
    showLayout();
    (withAppointment ? appointment_ : memo_)->findChild<QLineEdit *>()->setFocus();
    keepLayout();
}

void FrmCardReader::contextMenuEvent(QContextMenuEvent *event)
{
    QMenu menu("비주얼카드", this);
    addChoices(menu, numbered({"메모양식", "예약양식"}), layout_.withAppointment,
               [this](int withAppointment) { chooseLayout(withAppointment); });
    menu.exec(event->globalPos());
}

// ---- the card

void FrmCardReader::showPatient()
{
    if (!isVisible()) return;
    const Registration form = onForm_();
    patient_ = form.patient.Rec_ChtNo;
    for (QLineEdit *name : {memoName_, appointmentName_}) name->setText(form.patient.Rec_Name);
    time_->clear();
    // What the desk typed stays for the next patient, another one's booking doesn't.
    if (read_.ymd == day_->ymd()) day_->setDate({});
    if (read_.purpose == purpose_->currentText()) purpose_->setEditText({});
    read_ = {};
    if (!form.patient.Finded) return;
    telling([&] {
        const auto next = Appointment::firstAfter(form.day.toString("yyyyMMdd"), patient_);
        if (!next) return;
        read_ = *next;
        day_->setYmd(next->ymd);
        time_->setValue(next->time);
        purpose_->setEditText(next->purpose);
    });
}

// Also brings back a device that was unplugged.
void FrmCardReader::arm()
{
    try {
        device_.isOpen() ? device_.arm() : device_.open();
    } catch (const Failure &failure) {
        setReport("송신불능");
        warn(failure.text);
    }
}

void FrmCardReader::write()
{
    finishSyllable();
    const Class_Person patient = onForm_().patient;
    if (patient.Rec_ChtNo->isEmpty() || CardDevice::type() == CardDevice::None) return;
    if (!patient.Finded)
        return warn("신상을 저장한 다음에 기록하세요."); // the patient may still get another number
    if (CardDevice::type() == CardDevice::Paper) return void(telling([&] { print(paperCard(patient)); }));
    if (!device_.isOpen()) arm();
    if (!device_.isOpen()) return;

    QLineEdit *name = layout_.withAppointment ? appointmentName_ : memoName_;
    if (std::exchange(patient_, patient.Rec_ChtNo) != patient.Rec_ChtNo.text() || name->text().isEmpty())
        name->setText(patient.Rec_Name);
    const QString printedName = name->text();
    const bool books = layout_.withAppointment && CardDevice::type() == CardDevice::Imprinter;
    if (const auto appointment = books ? book(patient) : Appointment())
        device_.write(patient.Rec_ChtNo, layout_.imprint(printedName, *appointment));
}

// Nothing when the card must not show it. Without a date there is nothing to book.
std::optional<Appointment> FrmCardReader::book(const Class_Person &patient)
{
    const Appointment appointment{day_->ymd(),
                                  patient.Rec_ChtNo,
                                  patient.Rec_Name,
                                  patient.Rec_Id,
                                  Appointment::timeOf(time_->value()),
                                  purpose_->currentText().trimmed()};
    if (!appointment_->check(
            {{day_, day_->isEmpty() || day_->date().isValid(), "없는 날짜입니다."},
             {time_, time_->value().isEmpty() || !appointment.time.isEmpty(), "시간은 0930 처럼 넣으세요."}}))
        return {};
    if (day_->isEmpty()) return appointment;
    if (!appointment.book(Appointment::AsStored)) {
        warn("예약을 저장하지 못하여 카드를 기록하지 않습니다.");
        return {};
    }
    emit booked(appointment.chtNo);
    return appointment;
}
