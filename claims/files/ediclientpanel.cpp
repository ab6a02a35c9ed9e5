#include "claims/files/ediclientpanel.h"

#include "claims/master/claimscreen.h"
#include "foundation/telling.h"
#include "look/choices.h"
#include "look/fields.h"
#include "look/sheetview.h"
#include "platform/clock.h"

#include <QBoxLayout>
#include <QPushButton>

namespace FileColumn
{
enum { Label = 1, Name };
}

EdiClientPanel::EdiClientPanel(const ClaimScreen &screen)
    : Pane("EDI 송신"), screen_(screen), sheet_({{"", 140}, {"", 120, Sheet::Latin, false, true}}),
      month_(new MonthChoice(Clock::today().addMonths(-1), "yyyy년", "MM월")),
      kind_(new CodeCombo({"일반", "보완", "추가", "누락"})), ListEdi(new SheetView(&sheet_))
{
    const auto button = [this](const QString &text, const std::function<void()> &work) {
        return enterButton(text, this, [work] { telling(work); });
    };
    auto *content = new QWidget;
    auto *layout = new QVBoxLayout(content);
    layout->setContentsMargins(4, 4, 4, 4);
    layout->setSpacing(4);
    const auto addLine = [layout](const QList<QWidget *> &widgets) {
        auto *line = new QHBoxLayout;
        layout->addLayout(line);
        for (QWidget *widget : widgets) line->addWidget(widget);
    };
    addLine({month_, kind_, button("목록", [this] { listFiles(); })});
    addLine({ListEdi});
    addLine({button("변환", [this] { convert(); }),
             button("송신", [] { startEdiProgram(EdiProgram::Sender); }),
             button("TR/UI", [] { startEdiProgram(EdiProgram::Transfers); }),
             button("Config", [] { startEdiProgram(EdiProgram::Configuration); })});
    setContent(content);
    setFixedWidth(300);

    month_->setNames("ComboEdi0", "ComboEdi1");
    kind_->setObjectName("ComboEdi2");
    ListEdi->setObjectName("ListEdi");
    ListEdi->setTitles(false);
    ListEdi->setFramed(true);
    ListEdi->setEmptyText("목록을 누르면 청구화일이 나옵니다.");
    ListEdi->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Ignored);
}

void EdiClientPanel::listFiles()
{
    sheet_.clear();
    ListEdi->setEmptyText("청구화일이 없습니다.");
    listedFor_ = screen_.choice().setup;
    files_ = keptEdiFiles(*listedFor_, month_->month(), kind_->currentIndex());
    sheet_.setRows(int(files_.size()));
    for (int row = 1; row <= sheet_.rows(); ++row) {
        sheet_.setText(row, FileColumn::Label, files_[row - 1].label());
        sheet_.setText(row, FileColumn::Name, files_[row - 1].name);
    }
}

void EdiClientPanel::convert()
{
    if (ListEdi->row()) convertEdiFile(*listedFor_, files_[ListEdi->row() - 1]);
}
