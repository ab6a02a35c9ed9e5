#include "claims/files/frmAskEdiDisplay.h"

#include "claims/master/claimscreen.h"
#include "look/choices.h"
#include "look/fields.h"
#include "look/pane.h"
#include "look/sheetview.h"
#include "platform/clock.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/prompts.h"

#include <QDir>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

static QString folderFile(const ClaimFormat &format)
{
    return Paths::inProgram(format.choices().hasDrives ? "vek_eye.dsk" : "vek_eye.edi");
}

// The one last used on this workstation; the first time, where the claim files are written.
static QString firstFolder(const ClaimFormat &format)
{
    const QString last = readLines(folderFile(format)).value(0).trimmed();
    if (!last.isEmpty()) return last;
    return Setup(format.choices().hasDrives ? Setting::DiskClaimFolder : Setting::EdiFolder);
}

frmAskEdiDisplay::frmAskEdiDisplay(const ClaimFormat &format, QWidget *parent)
    : QWidget(parent), format_(format), diseases_(Settings::current().Path_Dis),
      items_(Settings::current().Path_Medi), list_(format.listColumns())
{
    setWindowTitle(format.title());
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(4, 4, 4, 4);
    layout->setSpacing(4);
    layout->addWidget(choices());
    layout->addWidget(sheets(), 1);
    format_.showHeader({}, header_);
    showStatement(0);
}

// A habit, no matter if it fails.
frmAskEdiDisplay::~frmAskEdiDisplay() { writeLines(folderFile(format_), {folder_->text()}); }

// Files may have been written since the clerk was last here.
void frmAskEdiDisplay::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    listFiles();
}

QWidget *frmAskEdiDisplay::choices()
{
    const ClaimFormat::Choices offered = format_.choices();
    auto *bar = new QWidget;
    auto *line = new QHBoxLayout(bar);
    line->setContentsMargins(4, 4, 4, 4);
    line->setSpacing(4);
    const auto choice = [&](const char *name, CodeCombo *combo, int first = -1) {
        combo->setObjectName(name);
        if (first >= 0) combo->setCurrentIndex(first);
        if (!combo->count()) combo->hide();
        connect(combo, &QComboBox::currentIndexChanged, this, &frmAskEdiDisplay::listFiles);
        line->addWidget(combo);
        return combo;
    };
    const auto labelled = [&](const QString &label, const char *name, QWidget *field, int stretch) {
        auto *text = new QLabel(label);
        text->setProperty("role", "quiet");
        field->setObjectName(name);
        line->addSpacing(8);
        line->addWidget(text);
        line->addWidget(field, stretch);
    };
    const auto button = [&](const QString &text, const std::function<void()> &act) {
        QPushButton *button = enterButton(text, this, act);
        line->addWidget(button);
        return button;
    };

    line->addWidget(month_ = new MonthChoice(Clock::today(), "yyyy년", "MM월"));
    month_->setNames("year", "month");
    connect(month_, &MonthChoice::changed, this, &frmAskEdiDisplay::listFiles);
    insurer_ =
        choice("insurer", new CodeCombo({"1.연합회", "2.국민공단", "3.의료보호"}), offered.firstInsurer);
    kind_ = choice("kind", new CodeCombo(offered.kinds));
    careForm_ = choice("careForm", new CodeCombo(offered.careForms), int(offered.careForms.size()) - 1);
    drive_ = choice("drive",
                    new CodeCombo(offered.hasDrives ? QStringList{"하드디스크", "A 드라이브", "B 드라이브"}
                                                    : QStringList()));
    if (!offered.hasDrives) {
        labelled("청구번호", "number", number_ = new CodeCombo, 0);
        number_->setMinimumWidth(72);
    }
    button("Open(F3)", [this] { read(); })->setProperty("role", "main");
    labelled("폴더", "folder", folder_ = new QLineEdit(firstFolder(format_)), 3);
    labelled("이름", "name", name_ = new QLineEdit, 1);
    line->addSpacing(8);
    button("청구서 확인", [this] {
        diagnosesPane_->setVisible(!headerPane_->isHidden());
        headerPane_->setVisible(headerPane_->isHidden());
    });
    button("종료", [this] { close(); });

    setFocusProxy(month_->MMCombo);
    connect(folder_, &QLineEdit::editingFinished, this, &frmAskEdiDisplay::listFiles);
    connect(name_, &QLineEdit::returnPressed, this, &frmAskEdiDisplay::findName);
    return bar;
}

QWidget *frmAskEdiDisplay::sheets()
{
    const auto pane = [](const QString &title, const char *name, SheetView *view) {
        view->setObjectName(name);
        return paneOf(title, view);
    };
    auto *header = new SheetView(&header_), *general = new SheetView(&statement_.general);
    header->setTitles(false);
    general->setTitles(false);
    listPane_ = pane("명세서", "statements", listView_ = new SheetView(&list_));
    headerPane_ = pane("청구서", "header", header);
    diagnosesPane_ = pane("상병내역", "diagnoses", new SheetView(&statement_.diagnoses));
    listPane_->setFixedWidth(format_.choices().hasDrives ? 430 : 150);
    connect(listView_, &SheetView::cellEntered, this, &frmAskEdiDisplay::showStatement);

    auto *area = new QWidget;
    auto *grid = new QGridLayout(area);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(4);
    grid->addWidget(listPane_, 0, 0, 2, 1);
    grid->addWidget(pane("일반내역", "general", general), 0, 1);
    grid->addWidget(diagnosesPane_, 0, 2);
    grid->addWidget(headerPane_, 0, 2);
    grid->addWidget(pane("진료내역", "lines", new SheetView(&statement_.lines)), 1, 1, 1, 2);
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(2, 2);
    grid->setRowMinimumHeight(0, 318); // the header's twelve rows
    grid->setRowStretch(1, 1);
    headerPane_->hide();
    return area;
}

QString frmAskEdiDisplay::folder() const
{
    return drive_->currentIndex() > 0 ? drive_->currentText().left(1) + ":\\" : folder_->text().trimmed();
}

FileChoice frmAskEdiDisplay::choice() const
{
    return {month_->firstDay().year(), month_->firstDay().month(), insurer_->currentIndex(),
            kind_->currentIndex(),     careForm_->currentIndex(),  drive_->currentIndex() > 0};
}

void frmAskEdiDisplay::listFiles()
{
    const auto files = format_.files(folder(), choice());
    listView_->setEmptyText(files.isEmpty() ? "청구화일이 없습니다." : "읽은 명세서가 없습니다.");
    if (files == files_) return; // the clerk's number stays
    files_ = files;
    if (!number_) return;
    number_->clear();
    number_->addItems(files_.keys());
    number_->setCurrentIndex(format_.choices().prefersLastNumber ? number_->count() - 1 : 0);
}

void frmAskEdiDisplay::read()
{
    listFiles();
    if (files_.isEmpty() && number_) return;
    const QStringList names = number_ ? QStringList{files_[number_->currentText()]} : files_.values();
    FiledClaim claim = format_.read(folder(), names);
    format_.showHeader(claim.header, header_);
    statements_ = claim.statements;

    list_.beginFill();
    list_.setRows(int(statements_.size()));
    for (int row = 1; row <= list_.rows(); ++row)
        for (int column = 1; column <= list_.columns(); ++column)
            list_.setText(row, column, statements_[row - 1].cells.value(column - 1));
    list_.endFill();
    listPane_->setReport(QString("%1 건").arg(list_.rows()));
    headerPane_->setReport(names.value(0));
    showStatement(0);
    if (names.isEmpty())
        claim.faults +=
            QString("'%1' 파일이 없습니다.")
                .arg(QDir::toNativeSeparators(Paths::real(folder() + '/' + format_.pattern(choice()))));
    else if (statements_.isEmpty() && claim.faults.isEmpty())
        claim.faults += names.first() + " 화일에서 명세서를 읽지 못하였습니다.";
    if (!statements_.isEmpty()) {
        listView_->goTo(1, 1);
        listView_->setFocus();
    }
    if (!claim.faults.isEmpty())
        tell(claim.faults.join('\n'), {}, Sign::Warning);
    else if (format_.choices().saysLoaded)
        tell("Loading 완료");
}

void frmAskEdiDisplay::showStatement(int row)
{
    const Reading reading;
    format_.showStatement(statements_.value(row - 1).records, {diseases_, items_}, statement_);
}

void frmAskEdiDisplay::findName()
{
    for (int row = qMax(1, listView_->row()); row <= list_.rows(); ++row)
        if (statements_[row - 1].name == name_->text().trimmed()) return listView_->goTo(row, 1);
}
