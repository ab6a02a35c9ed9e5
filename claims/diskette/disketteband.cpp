#include "claims/diskette/disketteband.h"

#include "claims/master/claimscreen.h"
#include "foundation/telling.h"
#include "look/choices.h"
#include "look/fields.h"
#include "look/pane.h"
#include "platform/clock.h"
#include "platform/devices/printers.h"
#include "platform/prompts.h"

#include <QButtonGroup>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

// Eight diskettes stand in two rows of four, each with its two files above its button.
constexpr int Across = 4, RowsEach = 3;
constexpr int KeepFolder = 2; // after the two drives
namespace LabelColumn
{
enum { Chosen = 1, Entry };
}

static QLabel *caption(const QString &text)
{
    auto *label = new QLabel(text);
    label->setProperty("role", "quiet");
    return label;
}

// The first one is chosen.
static QButtonGroup *options(QWidget *owner, QBoxLayout *line, const QList<std::pair<int, QString>> &texts)
{
    auto *group = new QButtonGroup(owner);
    for (const auto &[id, text] : texts) {
        auto *option = new QRadioButton(text);
        group->addButton(option, id);
        line->addWidget(option);
    }
    group->buttons().first()->setChecked(true);
    return group;
}

template <class Layout> static Layout *contentOf(Pane *pane)
{
    auto *content = new QWidget;
    auto *layout = new Layout(content);
    layout->setContentsMargins(8, 4, 4, 4);
    layout->setSpacing(8);
    pane->setContent(content);
    return layout;
}

static SheetView *gridOf(Sheet *sheet, const char *name)
{
    auto *view = new SheetView(sheet);
    view->setObjectName(name);
    view->setTitles(false);
    view->setFramed(true);
    view->setFixedHeight(2 * RowsEach * 24 + 2);
    return view;
}

DisketteBand::DisketteBand(const ClaimScreen &screen)
    : screen_(screen), CopySpread(QList<Sheet::Column>(Across, {"", 112, Sheet::Latin})),
      labellist({{"", 30, Sheet::Check, true}, {"", 110, Sheet::Text, false, true}})
{
    auto *line = new QHBoxLayout(this);
    line->setContentsMargins(0, 0, 0, 0);
    line->setSpacing(4);
    line->addWidget(copyPane(), 2);
    line->addWidget(labelPane(), 1);
    connect(&screen, &ClaimScreen::departmentChosen, this, &DisketteBand::ListBuiltDiskFiles);
    ListBuiltDiskFiles();
}

Pane *DisketteBand::copyPane()
{
    auto *pane = new Pane("디스켙청구 완료분 디스켙으로 복사");
    auto *content = contentOf<QHBoxLayout>(pane);
    auto *choices = new QVBoxLayout;
    choices->setSpacing(4);
    content->addLayout(choices);
    const auto newLine = [choices](const QString &title) {
        auto *line = new QHBoxLayout;
        if (!title.isEmpty()) choices->addWidget(caption(title));
        choices->addLayout(line);
        return line;
    };

    QBoxLayout *line = newLine({});
    line->addWidget(month_ = new MonthChoice(Clock::today().addMonths(-1)), 2);
    line->addWidget(ComboCopy = new CodeCombo({"일반청구", "보완청구", "추가청구"}), 1);
    month_->setNames("Comboy", "Combom");
    ComboCopy->setObjectName("ComboCopy");
    connect(month_, &MonthChoice::changed, this, &DisketteBand::ListBuiltDiskFiles);
    connect(ComboCopy, &QComboBox::currentIndexChanged, this, &DisketteBand::ListBuiltDiskFiles);
    GuBunOption = options(this, newLine("보험 구분 선택"),
                          {{ClaimClass::Federation, "연 합 회"},
                           {ClaimClass::MedicalAid, "의료보호"},
                           {ClaimClass::Corporation, "국민공단"}});
    connect(GuBunOption, &QButtonGroup::idToggled, this, &DisketteBand::ListBuiltDiskFiles);
    line = newLine("디스켙 드라이브 선택");
    DriveOption = options(this, line, {{0, "A: 드라이브"}, {1, "B: 드라이브"}, {KeepFolder, "보관용"}});
    line->addWidget(DriveText = new QLineEdit("c:\\Qelo\\disk"));
    DriveText->setObjectName("DriveText");

    CopySpread.setRows(2 * RowsEach);
    for (const int row : {RowsEach, 2 * RowsEach})
        for (int column = 1; column <= Across; ++column) {
            CopySpread.setKind(row, column, Sheet::Button);
            CopySpread.setText(row, column, QString("%1 디스켙 복사").arg(disketteAt(row, column).number));
        }
    SheetView *view = gridOf(&CopySpread, "CopySpread");
    view->setFixedWidth(Across * 112 + 2);
    connect(view, &SheetView::cellClicked, this, &DisketteBand::copy);
    connect(view, &SheetView::keyPressed, this, [this](int row, int column, QKeyEvent *key) {
        if (key->key() != Qt::Key_Space && key->key() != Qt::Key_Return) return;
        key->accept();
        copy(row, column);
    });
    content->addWidget(view);
    return pane;
}

Pane *DisketteBand::labelPane()
{
    auto *pane = new Pane("디스켙 라벨 출력");
    auto *content = contentOf<QHBoxLayout>(pane);
    SheetView *list = gridOf(&labellist, "labellist");
    list->setEmptyText("청구화일이 없습니다.");
    list->setMinimumWidth(150);
    content->addWidget(list, 1);

    auto *sheet = new QGridLayout;
    sheet->setSpacing(4);
    content->addLayout(sheet);
    sheet->addWidget(caption("라벨지 시작 위치"), 0, 0, 1, 2);
    LabelRibbon = new QButtonGroup(this);
    for (int place = 0; place < 8; ++place) {
        auto *label = new QPushButton(QString::number(place + 1));
        label->setCheckable(true);
        label->setChecked(place == 0);
        label->setFixedWidth(44);
        LabelRibbon->addButton(label, place + 1);
        sheet->addWidget(label, 1 + place / 2, place % 2);
    }

    auto *commands = new QVBoxLayout;
    content->addLayout(commands);
    const auto command = [&](const QString &text, const QString &done, auto print) {
        commands->addWidget(enterButton(text, this, [=, this] { printLabels(print, done); }));
    };
    command("일반프린터로  출력", "Label Print 완료", [this](const QList<Diskette> &chosen) {
        print(built().labelSheets(chosen, LabelRibbon->checkedId()));
    });
    commands->addStretch();
    auto *ports = new QHBoxLayout;
    commands->addLayout(ports);
    port_ = options(this, ports, {{1, "LPT1"}, {2, "LPT2"}});
    command("미니프린터로  출력", "Print 완료", [this](const QList<Diskette> &chosen) {
        for (const Diskette &diskette : chosen)
            printRaw(QString("LPT%1.").arg(port_->checkedId()), built().rawLabel(diskette));
    });
    return pane;
}

BuiltDiskFiles DisketteBand::built() const
{
    return {*screen_.choice().setup, month_->month(), ComboCopy->currentIndex()};
}

Diskette DisketteBand::disketteAt(int row, int column) const
{
    return {GuBunOption->checkedId(), (row - 1) / RowsEach * Across + column};
}

void DisketteBand::ListBuiltDiskFiles()
{
    const BuiltDiskFiles files = built();
    for (const int row : {1, 1 + RowsEach})
        for (int column = 1; column <= Across; ++column) {
            const Diskette diskette = disketteAt(row, column);
            const bool isThere = files.has(diskette);
            CopySpread.setText(row, column, isThere ? files.institutionFile(diskette.insurer) : "");
            CopySpread.setText(row + 1, column, isThere ? files.statementFile(diskette) : "");
        }
    labels_ = files.diskettes();
    labellist.clear();
    labellist.setRows(int(labels_.size()));
    for (int row = 1; row <= labellist.rows(); ++row)
        labellist.setText(row, LabelColumn::Entry, labels_[row - 1].entry());
}

void DisketteBand::copy(int row, int column)
{
    if (CopySpread.kind(row, column) != Sheet::Button) return;
    if (CopySpread.text(row - 1, column).isEmpty())
        return tell("복사할 청구화일이 없습니다.", {}, Sign::Warning);
    telling([&] {
        if (const int target = DriveOption->checkedId(); target == KeepFolder)
            built().keepIn(disketteAt(row, column), DriveText->text());
        else
            built().copyToDrive(disketteAt(row, column), QChar('A' + target));
        tell("복사 완료");
    });
}

void DisketteBand::printLabels(const std::function<void(const QList<Diskette> &)> &print, const QString &done)
{
    QList<Diskette> chosen;
    for (int row = 1; row <= labellist.rows(); ++row)
        if (labellist.checked(row, LabelColumn::Chosen)) chosen += labels_[row - 1];
    if (chosen.isEmpty()) return tell("출력할 라벨을 먼저 고르세요.", {}, Sign::Warning);
    telling([&] {
        print(chosen);
        tell(done);
    });
}
