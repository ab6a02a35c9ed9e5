#include "reception/registration/FrmPrint.h"

#include "foundation/telling.h"
#include "look/fields.h"
#include "look/form.h"
#include "platform/paths.h"
#include "reception/registration/recordsheet.h"

#include <QFileDialog>
#include <QFontDatabase>
#include <QHeaderView>
#include <QTableWidget>

static const double dotsPerMm = 96 / 25.4;
static const QString usualFont = "굴림체";
enum Style { Italic = 1, Bold = 2 }; // their sum is the place in the list

FrmPrint::FrmPrint(QWidget *parent)
    : WorkDialog("신상기록부 출력 설정", parent), grid_(new QTableWidget), font_(new CodeCombo),
      style_(new CodeCombo({"보통", "기울임꼴", "굵게", "굵게기울임꼴"})),
      size_(new CodeCombo(QString("8 9 10 11 12 14 16 18 20 22 24 26 28 36 48 72").split(' '))),
      keyword_(new CodeCombo(QStringList{""} + RecordSheet::keywords()))
{
    body()->addWidget(makeLists());
    body()->addWidget(grid_, 1);
    makeGrid();
    addMain("저장", [this] {
        if (telling([this] { sheet_.save(RecordSheet::layoutFile); })) saved_ = sheet_.lines();
    });
    addButton("새양식", [this] { showSheet(RecordSheet::builtIn()); });
    addButton("불러오기", [this] { loadChosen(); });
    addButton("출력", [this] {
        if (Prompts::current().show({"시험출력을 합니다.", "시험출력", {Answer::Ok, Answer::Cancel}}) ==
            Answer::Ok)
            telling([this] { RecordSheet::print(sheet_); });
    });
    addWayOut("닫기 (Esc)");
    resize(900, 680);

    showSheet(RecordSheet::builtIn());
    telling([this] { sheet_.save(RecordSheet::builtInFile); });
    telling([this] { showSheet(RecordSheet::layout()); });
    saved_ = sheet_.lines();
    grid_->setFocus();
}

void FrmPrint::reject()
{
    if (sheet_.lines() == saved_ || ask("고친 양식을 저장하지 않았습니다. 그래도 닫을까요?"))
        Dialog::reject();
}

QWidget *FrmPrint::makeLists()
{
    QStringList fonts = QFontDatabase::families();
    if (!fonts.contains(usualFont)) fonts.prepend(usualFont);
    font_->addItems(fonts);
    auto *form = new Form(4);
    const auto add = [&](const QString &label, QComboBox *list, std::function<void(FormGrid::Cell &)> how) {
        form->add(label, list);
        form->onEnter(list, [this] { return grid_->setFocus(), false; });
        connect(list, &QComboBox::activated, this, [this, how] { change(how); });
    };
    add("글꼴", font_, [this](FormGrid::Cell &cell) { cell.style.font = font_->currentText(); });
    add("글꼴 유형", style_, [this](FormGrid::Cell &cell) {
        cell.style.italic = style_->currentIndex() & Italic;
        cell.style.bold = style_->currentIndex() & Bold;
    });
    add("크기", size_, [this](FormGrid::Cell &cell) { cell.style.size = size_->currentText().toInt(); });
    add("항목", keyword_, [this](FormGrid::Cell &cell) { cell.text = keyword_->currentText(); });
    return form;
}

void FrmPrint::makeGrid()
{
    grid_->setProperty("framed", true);
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);
    grid_->setTabKeyNavigation(false);
    connect(grid_, &QTableWidget::currentCellChanged, this, &FrmPrint::showCurrent);
    connect(grid_, &QTableWidget::itemChanged, this, [this](const QTableWidgetItem *item) {
        sheet_.at(item->row() + 1, item->column() + 1).text = item->text();
        showCurrent();
    });
    const auto follow = [this](QHeaderView *head, QList<double> &sizes) {
        head->setMinimumSectionSize(4);
        connect(head, &QHeaderView::sectionResized, this, [&sizes](int section, int, int dots) {
            // A size that nobody drew stays exact, though the screen rounds it.
            if (section < sizes.size() && qRound(sizes[section] * dotsPerMm) != dots)
                sizes[section] = qRound(dots / dotsPerMm * 10) / 10.0;
        });
    };
    follow(grid_->horizontalHeader(), sheet_.widths);
    follow(grid_->verticalHeader(), sheet_.heights);
}

void FrmPrint::showSheet(const FormGrid &sheet)
{
    grid_->clearSpans();
    grid_->clear();
    grid_->setRowCount(int(sheet.heights.size()));
    grid_->setColumnCount(int(sheet.widths.size()));
    for (int i = 0; i < grid_->rowCount(); ++i) grid_->setRowHeight(i, qRound(sheet.heights[i] * dotsPerMm));
    for (int i = 0; i < grid_->columnCount(); ++i)
        grid_->setColumnWidth(i, qRound(sheet.widths[i] * dotsPerMm));
    sheet_ = sheet;
    for (const auto &[row, column] : sheet.cells.keys())
        if (row <= grid_->rowCount() && column <= grid_->columnCount()) showCell(row, column);
    grid_->setCurrentCell(0, 0);
    showCurrent();
}

void FrmPrint::showCell(int row, int column)
{
    const FormGrid::Cell cell = sheet_.at(row, column);
    QFont font = grid_->font();
    if (!cell.style.font.isEmpty()) font.setFamily(cell.style.font);
    font.setPointSizeF(cell.style.size);
    font.setBold(cell.style.bold);
    font.setItalic(cell.style.italic);
    auto *item = new QTableWidgetItem(cell.text);
    item->setFont(font);
    item->setData(Qt::TextAlignmentRole, cell.style.place & ~Qt::TextWordWrap);
    grid_->setItem(row - 1, column - 1, item);
    if (cell.rows > 1 || cell.columns > 1) grid_->setSpan(row - 1, column - 1, cell.rows, cell.columns);
}

void FrmPrint::showCurrent()
{
    const FormGrid::Cell cell = sheet_.cells.value({grid_->currentRow() + 1, grid_->currentColumn() + 1});
    font_->setCurrentIndex(font_->findText(cell.style.font.isEmpty() ? usualFont : cell.style.font));
    style_->setCurrentIndex(cell.style.italic * Italic + cell.style.bold * Bold);
    size_->setCurrentIndex(size_->findText(QString::number(qRound(cell.style.size))));
    keyword_->setCurrentIndex(qMax(0, keyword_->findText(cell.text)));
}

void FrmPrint::change(const std::function<void(FormGrid::Cell &)> &how)
{
    const int row = grid_->currentRow() + 1, column = grid_->currentColumn() + 1;
    how(sheet_.at(row, column));
    showCell(row, column);
}

void FrmPrint::loadChosen()
{
    QString filter = "Spread Sheet(*.ss2)";
    const QString file = QFileDialog::getOpenFileName(this, "불러오기", Paths::real(RecordSheet::folder),
                                                      "All Files(*.*);;" + filter, &filter);
    if (!file.isEmpty()) telling([&] { showSheet(FormGrid::load(file)); });
}
