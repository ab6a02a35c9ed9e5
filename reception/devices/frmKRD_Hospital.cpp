#include "reception/devices/frmKRD_Hospital.h"

#include "foundation/settings.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "look/theme.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "reception/devices/linksetuppage.h"
#include "visit/prints/prescriptionform.h"

#include <QCheckBox>
#include <QLabel>
#include <QListWidget>
#include <QPainter>
#include <QPushButton>
#include <QScrollArea>
#include <QTabWidget>

static const double dotsPerMm = 3.1; // the page's width beside the list

frmKRD_Hospital::frmKRD_Hospital(QWidget *parent)
    : WorkDialog("무선통신 처방전전달", parent), listSheet_({{"교부번호", 120},
                                                             {"송신", 44},
                                                             {"환자성명", 80},
                                                             {"송신시간", 72},
                                                             {"챠트번호", 76},
                                                             {"환자주민번호", 120},
                                                             {"의사명", 70, Sheet::Text, false, true}}),
      lineSheet_({{"처방명칭", 200, Sheet::Text, false, true},
                  {"투약", 48, Sheet::Number},
                  {"횟수", 44, Sheet::Number},
                  {"일수", 44, Sheet::Number},
                  {"원외", 44},
                  {"대체", 44},
                  {"용법", 170}}),
      list_(new SheetView(&listSheet_)), departments_(new QTabBar), day_(new DateField),
      all_(new QCheckBox("All")), printer_(new CodeCombo(PortChoice::texts())), copies_(new SpinField(1, 99)),
      pharmacies_(new QListWidget), portStatus_(new QLabel), sendStatus_(new QLabel), pages_(new QLabel)
{
    auto *tabs = new QTabWidget;
    tabs->addTab(makeSendPage(), "처방전 송신");
    tabs->addTab(new LinkSetupPage(setup_), "설  정");
    body()->addWidget(tabs);
    makeButtons(tabs);
    resize(1340, 700);

    day_->setDate(Clock::today());
    printer_->setCurrentIndex(int(leadingNumber(Setup(Setting::PrescriptionPrinterChoice).left(2))));
    const int copies = int(leadingNumber(Setup(Setting::PrescriptionCopies)));
    copies_->setValue(copies > 0 ? copies : 2);

    connect(list_, &SheetView::cellEntered, this, &frmKRD_Hospital::showChosen);
    connect(departments_, &QTabBar::currentChanged, this, &frmKRD_Hospital::list);
    connect(&link_, &PharmacyLink::changed, this, &frmKRD_Hospital::showLink);
    connect(&link_, &PharmacyLink::sent, this, &frmKRD_Hospital::list, Qt::QueuedConnection);
    connect(&link_, &PharmacyLink::failed, this, warn, Qt::QueuedConnection);
    openLink();
    list();
    list_->setFocus();
}

void frmKRD_Hospital::done(int result)
{
    if (link_.isSending() && !ask("송신중입니다. 그래도 종료 할까요?")) return;
    link_.close();
    Dialog::done(result);
}

// ---- the window

QWidget *frmKRD_Hospital::makeSendPage()
{
    for (int setup = 1; setup <= Settings::count(); ++setup)
        departments_->addTab(Settings::at(setup).Setup(Setting::Department).mid(3));
    departments_->setCurrentIndex(Settings::atWork() - 1);
    list_->setFramed(true);
    list_->setEmptyText("처방전이 없습니다.");
    auto *lines = new SheetView(&lineSheet_);
    lines->setFramed(true);
    auto *printing = new Form(2);
    printing->add("프린터 설정", printer_);
    printing->add("출력매수", copies_);
    auto *paper = new QScrollArea;
    paper->setWidget(pages_);
    paper->setFixedWidth(qRound(210 * dotsPerMm) + 12);

    auto *page = new QWidget;
    auto *columns = new QHBoxLayout(page);
    auto *left = new QVBoxLayout;
    columns->setContentsMargins(0, 12, 0, 0);
    columns->setSpacing(12);
    columns->addLayout(left, 1);
    columns->addWidget(paper);
    left->setSpacing(8);
    left->addWidget(makeDayLine());
    left->addWidget(departments_);
    left->addWidget(list_, 3);
    left->addWidget(lines, 2);
    left->addWidget(makePharmacyLists());
    left->addWidget(printing);
    departments_->setVisible(Settings::count() > 1);
    restingInSend_ += {list_, departments_};
    return page;
}

QWidget *frmKRD_Hospital::makeDayLine()
{
    auto *read = new QPushButton("List 읽어오기");
    connect(read, &QPushButton::clicked, this, &frmKRD_Hospital::list);
    restingInSend_ += read;
    sendStatus_->setProperty("role", "strong");
    portStatus_->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    auto *form = new Form;
    form->add("송신일자 :", {day_, all_, read, sendStatus_, portStatus_});
    connect(form, &Form::finished, read, &QPushButton::click);
    return form;
}

QWidget *frmKRD_Hospital::makePharmacyLists()
{
    auto *picked = new QListWidget;
    auto *form = new Form(2);
    form->add("수신 가능한 약국리스트", pharmacies_);
    form->add("송신 할 약국리스트", picked);
    for (QListWidget *each : {pharmacies_, picked}) {
        each->setFixedHeight(72);
        each->setProperty("framed", true);
    }
    connect(pharmacies_, &QListWidget::itemClicked, picked, [picked](const QListWidgetItem *item) {
        if (picked->findItems(item->text(), Qt::MatchExactly).isEmpty()) picked->addItem(item->text());
    });
    connect(picked, &QListWidget::itemClicked, picked, [](const QListWidgetItem *item) { delete item; });
    return form;
}

void frmKRD_Hospital::makeButtons(QTabWidget *tabs)
{
    QPushButton *sendOnly = addMain("송신만 (F5)", [this] {
        if (readChosen()) send();
    });
    QPushButton *both = addButton("송신 + 출력 (F6)", [this] {
        if (!readChosen()) return;
        print(); // first, for the list moves on when the pharmacy has answered
        send();
    });
    QPushButton *printOnly = addButton("출력만 (F7)", [this] {
        if (link_.isSending() || readChosen()) print();
    });
    QPushButton *save = addButton("설정 저장", [this] { saveSetup(); });
    QPushButton *saveForm = addButton("폼지 양식 저장", [] {
        telling([] { tell(savePrescriptionForm(PrescriptionForm::PrePrinted), "저장 완료"); });
    });
    addWayOut("종    료 (Esc)");
    restingInSend_ += {sendOnly, both, save};
    const auto showButtons = [=](int tab) {
        for (QPushButton *button : {sendOnly, both, printOnly}) button->setVisible(tab == 0);
        for (QPushButton *button : {save, saveForm}) button->setVisible(tab != 0);
    };
    connect(tabs, &QTabWidget::currentChanged, this, showButtons);
    showButtons(0);
}

// ---- the link

void frmKRD_Hospital::openLink()
{
    pharmacies_->clear();
    pharmacies_->addItems(QStringList{"[전체]"} + setup_.pharmacyTexts());
    telling([this] { link_.open(setup_); });
}

void frmKRD_Hospital::showLink()
{
    portStatus_->setText(link_.isOpen() ? "송신대기" : "송신불능");
    Theme::mark(portStatus_, "role", link_.isOpen() ? "strong" : "error");
    const bool hasEnded = !link_.isSending() && !list_->isEnabled();
    sendStatus_->setText(link_.isSending() ? "송신중" : "");
    for (QWidget *widget : std::as_const(restingInSend_)) widget->setEnabled(!link_.isSending());
    if (hasEnded && list_->isVisible()) list_->setFocus();
}

void frmKRD_Hospital::saveSetup()
{
    if (!telling([this] { setup_.save(); })) return;
    tell("저장 완료");
    openLink();
}

// ---- the prescriptions

void frmKRD_Hospital::list()
{
    const QSignalBlocker shownBelow(list_);
    listSetup_ = departments_->currentIndex() + 1;
    heads_.clear();
    if (day_->date().isValid())
        telling([this] { heads_ = DeskPrescription::ofDay(listSetup_, day_->ymd(), all_->isChecked()); });
    QList<QStringList> rows;
    for (const PrescriptionHead &head : std::as_const(heads_))
        rows += {head.Rec_Ymd.text() + '-' + head.Rec_Seq.text(),
                 head.Rec_Tn(PrescriptionHead::Sent) != 0 ? "송신" : "",
                 head.Rec_Nm.text(),
                 head.Rec_Tt(PrescriptionHead::SentAt).text(),
                 head.Rec_ChtNo.text(),
                 dashedId(head.Rec_Id),
                 head.Rec_DrNm.text()};
    listSheet_.setTexts(rows);
    if (!heads_.isEmpty()) list_->goTo(1, 1);
    showChosen();
}

// One below the other.
static QPixmap pictureOf(const Printout &printout, qreal sharpness)
{
    const QSizeF page = printout.paper() * dotsPerMm;
    QPixmap picture((QSizeF(page.width(), page.height() * printout.pages()) * sharpness).toSize());
    picture.setDevicePixelRatio(sharpness);
    picture.fill(Theme::colour(Theme::Hue::Surface));
    QPainter painter(&picture);
    for (int number = 1; number <= printout.pages(); ++number) {
        printout.paint(painter, number, dotsPerMm);
        painter.translate(0, page.height());
    }
    return picture;
}

void frmKRD_Hospital::showChosen()
{
    chosen_.reset();
    lineSheet_.clear();
    pages_->clear();
    if (list_->row() < 1 || list_->row() > heads_.size()) return;
    telling([this] {
        chosen_ = DeskPrescription::read(listSetup_, heads_[list_->row() - 1]);
        QList<QStringList> rows;
        for (const PrescriptionPaper::Line &line : chosen_->paper().lines)
            rows += {line.name,
                     QString::number(line.dose),
                     QString::number(line.times),
                     QString::number(line.days),
                     line.outside ? "원외" : "원내",
                     line.maySubstitute ? "가능" : "",
                     line.usage};
        lineSheet_.setTexts(rows);
        pages_->setPixmap(
            pictureOf(prescriptionPages(chosen_->paper(), PrescriptionForm::Blank), devicePixelRatioF()));
        pages_->adjustSize();
    });
}

// What goes out is what the tables hold at this moment, and the screen shows it.
bool frmKRD_Hospital::readChosen()
{
    showChosen();
    return chosen_.has_value();
}

void frmKRD_Hospital::send()
{
    telling([this] { link_.send(*chosen_); });
}

void frmKRD_Hospital::print()
{
    const int feed = qMax(0, int(leadingNumber(Setup(Setting::FeedLines))));
    telling([&] { printPrescription(chosen_->paper(), {printer_->currentIndex()}, copies_->value(), feed); });
}
