#include "look/sheetview.h"

#include "look/fields.h"
#include "look/theme.h"

#include <QApplication>
#include <QHeaderView>
#include <QHelpEvent>
#include <QInputMethod>
#include <QKeyEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QStyledItemDelegate>
#include <QToolTip>

using Theme::Hue;

static const int cellHeight = 24, largeCellHeight = 48, padding = 6, rowHeadWidth = 34;

// A cell's line at the right and below it belongs to the cell.
static void drawLines(QPainter *painter, const QRect &cell, Hue right, Hue below)
{
    painter->fillRect(QRect(cell.right(), cell.top(), 1, cell.height()), Theme::colour(right));
    painter->fillRect(QRect(cell.left(), cell.bottom(), cell.width(), 1), Theme::colour(below));
}

static bool isEnter(int key) { return key == Qt::Key_Return || key == Qt::Key_Enter; }

// Column titles (up to two lines) and row marks.
class SheetHead : public QHeaderView
{
public:
    SheetHead(Qt::Orientation orientation, QWidget *parent) : QHeaderView(orientation, parent)
    {
        setHighlightSections(false);
        setSectionsClickable(true);
        setMinimumSectionSize(0);
        setFont(Theme::font(12));
        QPalette colours = palette();
        colours.setColor(QPalette::Window, Theme::colour(Hue::Head));
        setPalette(colours);
    }

    QSize sizeHint() const override
    {
        if (orientation() == Qt::Vertical) return {rowHeadWidth, 0};
        return {0, needsTwoLines() ? 38 : 24};
    }

protected:
    void paintEvent(QPaintEvent *event) override
    {
        QPainter(viewport()).fillRect(event->rect(), Theme::colour(Hue::Head));
        QHeaderView::paintEvent(event);
    }

    void paintSection(QPainter *painter, const QRect &rect, int section) const override
    {
        const bool titles = orientation() == Qt::Horizontal;
        painter->fillRect(rect, Theme::colour(Hue::Head));
        drawLines(painter, rect, Hue::Line, Hue::Rule);
        const Tone tone = titles ? Tone::Quiet : Tone(value(section, Sheet::ToneRole).toInt());
        const int alignment = titles ? value(section, Qt::TextAlignmentRole).toInt() : int(Qt::AlignCenter);
        painter->setPen(Theme::colour(tone));
        painter->setFont(font());
        painter->drawText(textRect(rect), alignment | Qt::TextWordWrap,
                          value(section, Qt::DisplayRole).toString());
    }

private:
    QVariant value(int section, int role) const
    {
        return model() ? model()->headerData(section, orientation(), role) : QVariant();
    }
    QRect textRect(const QRect &rect) const
    {
        return orientation() == Qt::Horizontal ? rect.adjusted(padding, 0, -padding - 1, -1)
                                               : rect.adjusted(0, 0, -1, -1);
    }

    bool needsTwoLines() const
    {
        for (int i = 0; i < count(); ++i) {
            const QString title = value(i, Qt::DisplayRole).toString();
            const int free = textRect({0, 0, sectionSize(i), cellHeight}).width();
            if (!isSectionHidden(i) &&
                (title.contains('\n') || fontMetrics().horizontalAdvance(title) > free))
                return true;
        }
        return false;
    }
};

class CellDelegate : public QStyledItemDelegate
{
public:
    explicit CellDelegate(SheetView *view) : QStyledItemDelegate(view), view_(view) {}

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const QRect cell = option.rect, inside = cell.adjusted(0, 0, -1, -1);
        const bool large = index.data(Sheet::LargeRole).toBool();
        const bool selected = option.state & QStyle::State_Selected;
        const Fill fill = Fill(index.data(Sheet::FillRole).toInt());
        if (selected || large)
            painter->fillRect(cell, Theme::colour(Hue::Selected));
        else if (fill != Fill::None)
            painter->fillRect(cell, Theme::colour(fill));
        drawLines(painter, cell, Hue::Line, Hue::Line);

        const QColor colour = Theme::colour(Tone(index.data(Sheet::ToneRole).toInt()));
        switch (Sheet::Kind(index.data(Sheet::KindRole).toInt())) {
        case Sheet::Check: drawCheck(painter, inside, index, colour); break;
        case Sheet::Button: drawButton(painter, inside, index, colour); break;
        case Sheet::Choice:
            if (index.flags() & Qt::ItemIsEditable) drawArrow(painter, inside);
            [[fallthrough]];
        default: drawText(painter, inside, index, colour);
        }

        const bool takesKeys = view_->hasFocus() && index == view_->currentIndex();
        if (takesKeys) Theme::drawFrame(*painter, inside, 2, Theme::colour(Hue::Accent));
    }

    // The text's own size, for columns that are widened to their content.
    QSize sizeHint(const QStyleOptionViewItem &, const QModelIndex &index) const override
    {
        const QFontMetrics metrics(cellFont(index));
        return {metrics.horizontalAdvance(index.data().toString()) + 2 * padding + 1, cellHeight};
    }

    bool helpEvent(QHelpEvent *event, QAbstractItemView *view, const QStyleOptionViewItem &option,
                   const QModelIndex &index) override
    {
        const bool cut = index.isValid() && sizeHint(option, index).width() > option.rect.width();
        if (!cut || index.data(Qt::ToolTipRole).isValid())
            return QStyledItemDelegate::helpEvent(event, view, option, index);
        QToolTip::showText(event->globalPos(), index.data().toString(), view);
        return true;
    }

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &,
                          const QModelIndex &index) const override
    {
        view_->edited_ = index;
        const int column = index.column() + 1;
        if (view_->sheet()->kind(index.row() + 1, column) == Sheet::Choice) {
            auto *combo = new CodeCombo(view_->sheet()->column(column).choices, parent);
            connect(combo, &CodeCombo::listClosed, view_, &SheetView::finishEditing, Qt::QueuedConnection);
            connect(combo, &QComboBox::activated, combo, [combo] { combo->setProperty("changed", true); });
            return combo;
        }
        auto *line = new QLineEdit(parent);
        line->setAlignment(Qt::Alignment(index.data(Qt::TextAlignmentRole).toInt()));
        return line;
    }

    void setEditorData(QWidget *editor, const QModelIndex &index) const override
    {
        const QString text = index.data(Qt::EditRole).toString();
        if (auto *combo = qobject_cast<CodeCombo *>(editor))
            combo->setCurrentText(text);
        else if (auto *line = qobject_cast<QLineEdit *>(editor); line && !line->isModified())
            line->setText(text);
    }

    void updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &option,
                              const QModelIndex &) const override
    {
        editor->setGeometry(option.rect.adjusted(0, 0, -1, -1));
    }

    static std::optional<QString> entry(const QWidget *editor)
    {
        if (auto *combo = qobject_cast<const CodeCombo *>(editor);
            combo && combo->property("changed").toBool())
            return combo->currentText();
        if (auto *line = qobject_cast<const QLineEdit *>(editor); line && line->isModified())
            return line->text();
        return {};
    }

    bool eventFilter(QObject *editor, QEvent *event) override
    {
        if (event->type() != QEvent::KeyPress) return QStyledItemDelegate::eventFilter(editor, event);
        auto *key = static_cast<QKeyEvent *>(event);
        if (view_->usedByScreen(key)) return true;
        const bool upDown = key->key() == Qt::Key_Up || key->key() == Qt::Key_Down;
        if (upDown && qobject_cast<QLineEdit *>(editor)) {
            const QScopedValueRollback seen(view_->keySeen_, true);
            view_->finishEditing();
            view_->keyPressEvent(key);
            return true;
        }
        const bool back = key->key() == Qt::Key_Backtab || key->modifiers() & Qt::ShiftModifier;
        if (isEnter(key->key()) || key->key() == Qt::Key_Tab || key->key() == Qt::Key_Backtab) {
            view_->finishEditing();
            view_->leaveCell(back);
            return true;
        }
        return QStyledItemDelegate::eventFilter(editor, event);
    }

    // Check boxes and buttons act at once, by mouse and by the space bar.
    bool editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                     const QModelIndex &index) override
    {
        const bool space =
            event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Space;
        if (space && index.data(Sheet::KindRole).toInt() == Sheet::Button) {
            emit view_->cellClicked(index.row() + 1, index.column() + 1);
            return true;
        }
        if (!(index.flags() & Qt::ItemIsUserCheckable) || !(space || clicksOn(checkRect(option.rect), event)))
            return false;
        const bool on = index.data(Qt::CheckStateRole).toInt() == Qt::Checked;
        return model->setData(index, on ? Qt::Unchecked : Qt::Checked, Qt::CheckStateRole);
    }

private:
    static bool clicksOn(const QRect &box, const QEvent *event)
    {
        if (event->type() != QEvent::MouseButtonRelease) return false;
        const auto *mouse = static_cast<const QMouseEvent *>(event);
        return mouse->button() == Qt::LeftButton &&
               box.adjusted(-4, -4, 4, 4).contains(mouse->position().toPoint());
    }

    static QFont cellFont(const QModelIndex &index)
    {
        if (!index.data(Sheet::LargeRole).toBool())
            return Theme::font(13, index.data(Sheet::BoldRole).toBool());
        const bool amount = index.data(Sheet::KindRole).toInt() == Sheet::Amount;
        return Theme::font(amount ? 24 : 15, true);
    }

    static void drawText(QPainter *painter, const QRect &cell, const QModelIndex &index, const QColor &colour)
    {
        const QFont font = cellFont(index);
        const QRect room = cell.adjusted(padding, 0, -padding, 0);
        painter->setFont(font);
        painter->setPen(colour);
        const QString text =
            QFontMetrics(font).elidedText(index.data().toString(), Qt::ElideRight, room.width());
        painter->drawText(room, index.data(Qt::TextAlignmentRole).toInt() | Qt::TextSingleLine, text);
    }

    static void drawArrow(QPainter *painter, const QRect &cell)
    {
        static const QIcon arrow(":/look/images/down.png");
        arrow.paint(painter, QRect(cell.right() - 12, cell.center().y() - 1, 7, 4));
    }

    static QRect checkRect(const QRect &cell)
    {
        return {cell.left() + padding, cell.center().y() - 7, 14, 14};
    }

    void drawCheck(QPainter *painter, const QRect &cell, const QModelIndex &index, const QColor &colour) const
    {
        QStyleOptionButton box;
        box.rect = checkRect(cell);
        box.palette = view_->palette();
        box.palette.setColor(QPalette::Text, colour);
        const bool on = index.data(Qt::CheckStateRole).toInt() == Qt::Checked;
        box.state = QStyle::State_Enabled | (on ? QStyle::State_On : QStyle::State_Off);
        view_->style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &box, painter);
    }

    static void drawButton(QPainter *painter, const QRect &cell, const QModelIndex &index,
                           const QColor &colour)
    {
        const QString text = index.data().toString();
        if (text.isEmpty()) return;
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Theme::colour(Hue::Frame));
        painter->setBrush(Theme::colour(Hue::Surface));
        painter->drawRoundedRect(QRectF(cell).adjusted(2.5, 2.5, -2.5, -2.5), 3, 3);
        painter->setPen(colour);
        painter->setFont(Theme::font(12));
        painter->drawText(cell, Qt::AlignCenter, text);
        painter->restore();
    }

    SheetView *view_;
};

SheetView::SheetView(Sheet *sheet, QWidget *parent) : QTableView(parent)
{
    setHorizontalHeader(new SheetHead(Qt::Horizontal, this));
    setVerticalHeader(new SheetHead(Qt::Vertical, this));
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    verticalHeader()->setDefaultSectionSize(cellHeight);
    verticalHeader()->hide();
    setItemDelegate(new CellDelegate(this));
    setShowGrid(false);
    setSelectionBehavior(SelectRows);
    setSelectionMode(SingleSelection);
    setEditTriggers(DoubleClicked | AnyKeyPressed);
    setWordWrap(false);
    connect(horizontalHeader(), &QHeaderView::sectionResized, this, [this](int section, int, int width) {
        if (fitting_ || section >= widths_.size()) return;
        if (!sheet_->column(section + 1).stretch) widths_[section] = width;
        fitColumns();
    });
    horizontalHeader()->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(horizontalHeader(), &QWidget::customContextMenuRequested, this, [this](const QPoint &at) {
        emit menuWanted(0, horizontalHeader()->logicalIndexAt(at) + 1, horizontalHeader()->mapToGlobal(at));
    });
    connect(this, &QTableView::clicked, this, &SheetView::clickCell);
    connect(this, &QTableView::doubleClicked, this,
            [this](const QModelIndex &index) { emit cellChosen(index.row() + 1, index.column() + 1); });
    if (sheet) setSheet(sheet);
}

void SheetView::clickCell(const QModelIndex &index)
{
    emit cellClicked(index.row() + 1, index.column() + 1);
    const bool choice = index.isValid() && index.data(Sheet::KindRole).toInt() == Sheet::Choice;
    if (choice && edit(index, AllEditTriggers, nullptr))
        static_cast<CodeCombo *>(indexWidget(index))->showPopup();
}

void SheetView::setSheet(Sheet *sheet)
{
    if (sheet_) sheet_->disconnect(this);
    sheet_ = sheet;
    setModel(sheet);
    connect(sheet, &QAbstractItemModel::modelReset, this, &SheetView::takeColumns);
    connect(sheet, &QAbstractItemModel::dataChanged, this,
            [this](const QModelIndex &first) { fitRow(first.row()); });
    takeColumns();
}

void SheetView::fitRow(int section)
{
    const int height =
        sheet_->index(section, 0).data(Sheet::LargeRole).toBool() ? largeCellHeight : cellHeight;
    if (rowHeight(section) != height) setRowHeight(section, height);
}

void SheetView::setRowHeads(bool on) { verticalHeader()->setVisible(on); }
void SheetView::setTitles(bool on) { horizontalHeader()->setVisible(on); }
void SheetView::setFramed(bool on) { Theme::mark(this, "framed", on); }

void SheetView::setEmptyText(const QString &text)
{
    emptyText_ = text;
    viewport()->update();
}

void SheetView::takeColumns()
{
    widths_.clear();
    for (int column = 1; column <= sheet_->columns(); ++column) {
        widths_ += sheet_->column(column).width;
        setColumnHidden(column - 1, widths_.last() == 0);
    }
    for (int row = 0; row < sheet_->rows(); ++row) fitRow(row);
    fitColumns();
}

// The column that stretches takes what the columns in view leave free, so that the last of them ends exactly
// at the edge; the others are reached by scrolling.
void SheetView::fitColumns()
{
    if (!sheet_ || fitting_) return;
    fitting_ = true;
    QList<int> widths = widths_;
    int free = viewport()->width(), stretching = -1;
    for (int i = 0; i < widths.size() && widths[i] <= free; ++i) {
        free -= widths[i];
        if (sheet_->column(i + 1).stretch) stretching = i;
    }
    if (stretching >= 0) widths[stretching] += free;
    for (int i = 0; i < widths.size(); ++i)
        if (widths[i]) setColumnWidth(i, widths[i]);
    updateGeometries();
    fitting_ = false;
}

void SheetView::goTo(int row, int column) { setCurrentIndex(sheet_->index(row - 1, column - 1)); }

void SheetView::editCell(int row, int column)
{
    goTo(row, column);
    edit(currentIndex());
}

// The editor is closed before the sheet hears of the entry: a screen may answer it with a question, which
// takes the focus and would have the editor commit a second time.
void SheetView::finishEditing()
{
    const QPersistentModelIndex index = edited_;
    QWidget *editor = index.isValid() ? indexWidget(index) : nullptr;
    if (!editor) return;
    QGuiApplication::inputMethod()->commit(); // the syllable that is still being composed
    const std::optional<QString> entry = CellDelegate::entry(editor);
    edited_ = QModelIndex();
    closeEditor(editor, QAbstractItemDelegate::NoHint);
    if (entry) sheet_->setData(index, *entry, Qt::EditRole);
}

void SheetView::finishEditingAnywhere()
{
    for (QWidget *widget = QApplication::focusWidget(); widget; widget = widget->parentWidget())
        if (auto *view = qobject_cast<SheetView *>(widget)) return view->finishEditing();
}

void SheetView::commitData(QWidget *) { finishEditing(); }

static bool canType(const Sheet *sheet, int row, int column)
{
    return sheet->index(row - 1, column - 1).flags() & (Qt::ItemIsEditable | Qt::ItemIsUserCheckable);
}

void SheetView::leaveCell(bool back)
{
    if (walk) return walk(row(), column(), back);
    const int step = back ? -1 : 1, columns = sheet_->columns();
    for (int cell = (row() - 1) * columns + column() - 1 + step; cell >= 0 && cell < sheet_->rows() * columns;
         cell += step) {
        const int row = cell / columns + 1, column = cell % columns + 1;
        if (canType(sheet_, row, column) && !isColumnHidden(column - 1)) return goTo(row, column);
    }
}

bool SheetView::hasCellsToType() const
{
    for (int column = 1; column <= sheet_->columns(); ++column)
        if (sheet_->column(column).editable) return true;
    return false;
}

bool SheetView::usedByScreen(QKeyEvent *key)
{
    if (keySeen_) return false; // and now handed on between view and editor
    key->ignore();
    emit keyPressed(row(), column(), key);
    const bool used = key->isAccepted();
    key->accept(); // else it would go on to the window, whoever handles it now
    return used;
}

void SheetView::keyPressEvent(QKeyEvent *key)
{
    if (!sheet_ || usedByScreen(key)) return;
    const bool arrow = key->key() >= Qt::Key_Left && key->key() <= Qt::Key_Down;
    const bool tab = key->key() == Qt::Key_Tab || key->key() == Qt::Key_Backtab;
    const bool back = key->key() == Qt::Key_Backtab || key->modifiers() & Qt::ShiftModifier;
    if (arrow && key->modifiers() & (Qt::ShiftModifier | Qt::ControlModifier) &&
        selectionMode() == SingleSelection)
        key->ignore(); // means nothing in a list, but moves the pane around it
    else if (isEnter(key->key()) && !hasCellsToType())
        emit cellChosen(row(), column());
    else if (tab && !hasCellsToType())
        key->ignore();
    else if (tab || isEnter(key->key()))
        leaveCell(back);
    else {
        const QScopedValueRollback seen(keySeen_, true);
        QTableView::keyPressEvent(key);
    }
}

void SheetView::contextMenuEvent(QContextMenuEvent *event)
{
    const QModelIndex index = indexAt(viewport()->mapFromGlobal(event->globalPos()));
    if (index.isValid()) setCurrentIndex(index);
    emit menuWanted(index.row() + 1, index.column() + 1, event->globalPos());
}

void SheetView::resizeEvent(QResizeEvent *event)
{
    QTableView::resizeEvent(event);
    fitColumns();
}

void SheetView::paintEvent(QPaintEvent *event)
{
    QTableView::paintEvent(event);
    if (emptyText_.isEmpty() || (sheet_ && sheet_->rows() > 0)) return;
    QPainter painter(viewport());
    painter.setPen(Theme::colour(Hue::Quiet));
    painter.drawText(viewport()->rect(), Qt::AlignCenter | Qt::TextWordWrap, emptyText_);
}

void SheetView::currentChanged(const QModelIndex &current, const QModelIndex &previous)
{
    QTableView::currentChanged(current, previous);
    if (!current.isValid()) return;
    if (selectionMode() == SingleSelection && !selectionModel()->isSelected(current))
        selectRow(current.row());
    emit cellEntered(current.row() + 1, current.column() + 1);
}
