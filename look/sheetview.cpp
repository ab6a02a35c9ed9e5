#include "look/sheetview.h"

#include "look/celldelegate.h"
#include "look/fields.h"
#include "look/sheethead.h"
#include "look/theme.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QInputMethod>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPainter>
#include <QScopedValueRollback>

static bool isTab(const QKeyEvent *key) { return key->key() == Qt::Key_Tab || key->key() == Qt::Key_Backtab; }
static bool isBack(const QKeyEvent *key)
{
    return key->key() == Qt::Key_Backtab || key->modifiers() & Qt::ShiftModifier;
}

// The focus stays with the view from cell to cell, so the input method doesn't notice by itself.
static void askInputMethodAgain() { QGuiApplication::inputMethod()->update(Qt::ImEnabled); }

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
    chosen_ = rowTexts();
    emit cellClicked(index.row() + 1, index.column() + 1);
    static QElapsedTimer lastSent;
    const bool isAgain = sentTo_ && !lastSent.hasExpired(QApplication::doubleClickInterval());
    if (hasFocus() && isAgain) {
        sentTo_->setFocus(); // a third click is ignored like the second
    } else {
        sentTo_ = hasFocus() ? nullptr : QApplication::focusWidget();
        lastSent.start();
    }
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
    connect(sheet, &QAbstractItemModel::layoutChanged, this, &SheetView::fitRows);
    connect(sheet, &QAbstractItemModel::dataChanged, this, [this](const QModelIndex &first) {
        fitRow(first.row());
        viewport()->update(0, rowViewportPosition(first.row()), viewport()->width(), rowHeight(first.row()));
        if (first == currentIndex() && hasFocus()) askInputMethodAgain(); // its kind may be another
    });
    takeColumns();
}

void SheetView::fitRows()
{
    clearSpans();
    for (int section = 0; section < sheet_->rows(); ++section) fitRow(section);
}

void SheetView::fitRow(int section)
{
    const bool large = sheet_->index(section, 0).data(Sheet::LargeRole).toBool();
    const int height = sheet_->hasPicture(section + 1) ? pictureCellHeight
                       : large                         ? largeCellHeight
                                                       : cellHeight;
    if (rowHeight(section) != height) setRowHeight(section, height);
    const QHash<int, QSize> joins = sheet_->joins(section + 1);
    for (const auto &[column, size] : joins.asKeyValueRange())
        if (QSize(columnSpan(section, column - 1), rowSpan(section, column - 1)) != size)
            setSpan(section, column - 1, size.height(), size.width());
}

void SheetView::setRowHeads(bool on) { verticalHeader()->setVisible(on); }
void SheetView::setTitles(bool on) { horizontalHeader()->setVisible(on); }
void SheetView::setFramed(bool on) { Theme::mark(this, "framed", on); }

void SheetView::setEmptyText(const QString &text)
{
    emptyText_ = text;
    viewport()->update();
}

// A list that is filled again keeps the widths that the user has drawn.
void SheetView::takeColumns()
{
    QList<int> given;
    for (int column = 1; column <= sheet_->columns(); ++column) given += sheet_->column(column).width;
    if (given != given_) widths_ = given_ = given;
    for (int i = 0; i < given.size(); ++i) setColumnHidden(i, given[i] == 0);
    static_cast<CellDelegate *>(itemDelegate())->forgetPictures();
    fitRows();
    fitColumns();
}

// The column that stretches takes what the columns in view leave free, or else the last of them does, so that
// it ends exactly at the edge; the others are reached by scrolling.
void SheetView::fitColumns()
{
    if (!sheet_ || fitting_) return;
    fitting_ = true;
    bool stretches = false;
    for (int column = 1; column <= sheet_->columns(); ++column) stretches |= sheet_->column(column).stretch;
    // A second time when the new widths brought a scroll bar, which needs room itself.
    for (int turn = 0, width = 0; turn < 2 && width != viewport()->width(); ++turn) {
        width = viewport()->width();
        QList<int> widths = widths_;
        int free = width, stretching = -1, last = -1;
        for (int place = 0; place < widths.size(); ++place) {
            const int i = horizontalHeader()->logicalIndex(place); // a screen may have moved its columns
            if (i < 0) break;
            if (widths[i] > free) {
                const bool shrinks = sheet_->column(i + 1).stretch && free >= widths[i] / 2;
                if (shrinks) widths[i] = 0;
                if (stretching < 0 && stretches) stretching = shrinks ? i : last;
                break;
            }
            free -= widths[i];
            if (widths[i]) last = i;
            if (sheet_->column(i + 1).stretch) stretching = i;
        }
        if (stretching >= 0) widths[stretching] += free;
        for (int i = 0; i < widths.size(); ++i)
            if (widths[i]) setColumnWidth(i, widths[i]);
        updateGeometries();
    }
    fitting_ = false;
}

void SheetView::goTo(int row, int column)
{
    setCurrentIndex(sheet_->index(row - 1, column - 1));
    chosen_ = rowTexts();
}

void SheetView::lead(int row, int column)
{
    goTo(row, column);
    chosen_.clear();
}

QStringList SheetView::rowTexts() const
{
    QStringList texts;
    for (int column = 1; column <= sheet_->columns(); ++column) texts += sheet_->text(row(), column);
    return texts;
}

void SheetView::editCell(int row, int column)
{
    goTo(row, column);
    edit(currentIndex());
}

QWidget *SheetView::editor() const { return edited_.isValid() ? indexWidget(edited_) : nullptr; }

// The editor is closed before the sheet hears of the entry: a screen may answer it with a question, which
// takes the focus and would have the editor commit a second time.
bool SheetView::finishEditing()
{
    const QPersistentModelIndex index = edited_;
    const QWidget *editor = this->editor();
    if (!editor) return true;
    if (composing_) finishSyllable(); // else it could be the next entry's syllable
    const std::optional<QString> entry = CellDelegate::entry(editor);
    const QString before = index.data(Qt::EditRole).toString();
    const QString kept = editor->property("kept").toString();
    goesOn_ = entry && !kept.isEmpty() && entry->startsWith(kept);
    dropEditing();
    refused_.reset();
    const QModelIndex place = currentIndex();
    if (entry) sheet_->setData(index, *entry, Qt::EditRole);
    if (!refused_) return true;
    const bool isLedOn = !index.isValid() || currentIndex() != place; // by the screen
    if (refused_ != GivenUp && !isLedOn) {
        const int row = index.row() + 1, column = index.column() + 1;
        if (sheet_->tone(row, column) != Tone::Warning) // else the screen keeps it there in red
            sheet_->setText(row, column, before);       // for whoever gives the entry up
        openAgain(index, *entry, refused_ == Kept || goesOn_);
    }
    return false;
}

bool SheetView::finishEditingAnywhere(QWidget *commanded)
{
    const QWidget *focus = QApplication::focusWidget();
    finishSyllable();
    for (QWidget *window : {focus ? focus->window() : nullptr, commanded}) {
        if (!window) continue;
        for (SheetView *view : window->findChildren<SheetView *>()) {
            if (!view->isVisible() || view->finishEditing()) continue;
            view->activateWindow();
            return false;
        }
    }
    return true;
}

void SheetView::refuse(Refusal how) { refused_ = how; }

bool SheetView::isRefused() const
{
    const QWidget *editor = this->editor();
    const std::optional<QString> entry = editor ? CellDelegate::entry(editor) : std::nullopt;
    return entry && editor->property("refused") == *entry;
}

bool SheetView::holdsRefused() { return isRefused() || (!finishEditing() && refused_ != GivenUp); }

void SheetView::dropEditing()
{
    QWidget *editor = this->editor();
    edited_ = QModelIndex();
    if (editor) closeEditor(editor, QAbstractItemDelegate::NoHint);
}

void SheetView::openKept(int row, int column)
{
    goTo(row, column);
    openAgain(currentIndex(), sheet_->text(row, column), true);
}

void SheetView::openAgain(const QModelIndex &index, const QString &entry, bool isKept)
{
    setFocus();
    setCurrentIndex(index);
    edit(index);
    QLineEdit *line = this->line();
    if (!line) return;
    line->selectAll();
    line->insert(entry); // so that it counts as typed
    line->setProperty("refused", entry);
    if (isKept) line->setProperty("kept", entry);
    markRefused();
}

void SheetView::markRefused()
{
    const bool isGoneOnWith = column() == continued_ || line()->property("kept").isValid();
    isGoneOnWith ? line()->end(false) : line()->selectAll();
}

void SheetView::commitData(QWidget *) { finishEditing(); }

static bool canType(const Sheet *sheet, int row, int column)
{
    return sheet->index(row - 1, column - 1).flags() & (Qt::ItemIsEditable | Qt::ItemIsUserCheckable);
}

void SheetView::leaveCell(bool back) { walk ? walk(row(), column(), back) : step(back); }

void SheetView::step(bool back)
{
    const int step = back ? -1 : 1, columns = sheet_->columns();
    for (int cell = (row() - 1) * columns + column() - 1 + step; cell >= 0 && cell < sheet_->rows() * columns;
         cell += step) {
        const int row = cell / columns + 1, column = cell % columns + 1;
        if (canType(sheet_, row, column) && !isColumnHidden(column - 1))
            return back ? goTo(row, column) : lead(row, column);
    }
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
    const QString searched = std::exchange(typed_, {});
    if (!sheet_ || (!isEditing() && usedByScreen(key))) return;
    const bool arrow = key->key() >= Qt::Key_Left && key->key() <= Qt::Key_Down;
    const bool shifted = key->modifiers() & (Qt::ShiftModifier | Qt::ControlModifier);
    if (arrow && shifted && selectionMode() == SingleSelection)
        key->ignore(); // means nothing in a list, but moves the pane around it
    else if (isEnter(key) && !sheet_->hasEditableCells()) {
        if (row()) emit cellChosen(row(), column());
    } else if (isTab(key) && (key->modifiers() & Qt::ControlModifier || !sheet_->hasEditableCells()))
        key->ignore();
    else if (isTab(key) || isEnter(key))
        leaveCell(isBack(key));
    else if (!isEditing() && !typedText(key).isEmpty()) {
        const QScopedValueRollback seen(keySeen_, true);
        if (!edit(currentIndex(), AnyKeyPressed, key)) search(searched + typedText(key), key);
    } else {
        const QScopedValueRollback seen(keySeen_, true);
        if (key->key() == Qt::Key_Backspace && !isEditing())
            QTableView::edit(currentIndex(), AnyKeyPressed, key); // corrects what stands in this cell
        else if (key->key() != Qt::Key_Delete || isEditing() ||
                 !QTableView::edit(currentIndex(), AnyKeyPressed, nullptr))
            QTableView::keyPressEvent(key);
        else if (line())
            line()->selectAll(), line()->del();
    }
}

void SheetView::search(const QString &text, const QKeyEvent *key)
{
    for (int row = 1; searched_ && !isColumnHidden(searched_ - 1) && row <= sheet_->rows(); ++row)
        if (sheet_->text(row, searched_).startsWith(text, Qt::CaseInsensitive)) {
            goTo(row, searched_);
            typed_ = text;
            return;
        }
    QKeyEvent all(key->type(), key->key(), key->modifiers(), text);
    if (!isWindow()) QApplication::sendEvent(parentWidget(), &all);
    if (isWindow() || !all.isAccepted()) keyboardSearch(key->text()); // as in the lists of a dialog
}

// Keys that end the editing of a cell: Enter and Tab, and in a line of text also up and down.
bool SheetView::takesEditorKey(QKeyEvent *key, bool isLine)
{
    if (usedByScreen(key)) return true;
    const bool upOrDown = key->key() == Qt::Key_Up || key->key() == Qt::Key_Down;
    if (!isTab(key) && !isEnter(key) && !(isLine && upOrDown)) return false;
    if (!finishEditing()) return true;
    const QScopedValueRollback seen(keySeen_, true);
    upOrDown ? keyPressEvent(key) : leaveCell(isBack(key));
    return true;
}

void SheetView::contextMenuEvent(QContextMenuEvent *event)
{
    const bool byKey = event->reason() == QContextMenuEvent::Keyboard;
    const QModelIndex index = byKey ? currentIndex() : indexAt(viewport()->mapFromGlobal(event->globalPos()));
    if (selectionModel()->isSelected(index)) // the menu is for all marked rows
        selectionModel()->setCurrentIndex(index, QItemSelectionModel::NoUpdate);
    else if (index.isValid())
        setCurrentIndex(index);
    emit menuWanted(index.row() + 1, index.column() + 1,
                    byKey ? viewport()->mapToGlobal(visualRect(index).bottomLeft()) : event->globalPos());
}

// ---- the line in which a cell is typed
// The focus stays with the view, which hands on what it gets: an input method forgets the syllable that it is
// composing when the focus moves, and in Korean one syllable ends only when the next has begun.

QLineEdit *SheetView::line() const { return qobject_cast<QLineEdit *>(editor()); }

bool SheetView::event(QEvent *event)
{
    const bool isKey = event->type() == QEvent::KeyPress;
    QLineEdit *line = isKey || event->type() == QEvent::ShortcutOverride ? this->line() : nullptr;
    if (!line) return QTableView::event(event);
    const bool isTaken = itemDelegate()->eventFilter(line, event);
    if (!isTaken) line->event(event);
    if (!isTaken && !event->isAccepted()) {
        event->setAccepted(isKey);
        return QTableView::event(event);
    }
    event->accept();
    return true;
}

bool SheetView::edit(const QModelIndex &index, EditTrigger trigger, QEvent *event)
{
    if (trigger != AnyKeyPressed || isEditing() || !typingBegins)
        return QTableView::edit(index, trigger, event);
    const QString key = event ? static_cast<QKeyEvent *>(event)->text() : QString();
    return !typingBegins(key) || QTableView::edit(currentIndex(), trigger, event);
}

void SheetView::inputMethodEvent(QInputMethodEvent *event)
{
    composing_ = !event->preeditString().isEmpty();
    if (!isEditing() && (composing_ || !event->commitString().isEmpty()))
        edit(currentIndex(), AnyKeyPressed, nullptr);
    if (line()) QApplication::sendEvent(line(), event);
}

QVariant SheetView::inputMethodQuery(Qt::InputMethodQuery query) const
{
    if (query == Qt::ImEnabled) {
        if (!sheet_ || !row() || sheet_->kind(row(), column()) != Sheet::Text) return false;
        // What is typed over a heading may begin elsewhere in its column.
        return typingBegins ? sheet_->column(column()).editable : sheet_->isEditable(row(), column());
    }
    if (!line()) return QTableView::inputMethodQuery(query);
    const QVariant answer = line()->inputMethodQuery(query);
    if (answer.typeId() != QMetaType::QRect) return answer;
    return answer.toRect().translated(line()->mapTo(this, QPoint()));
}

void SheetView::focusInEvent(QFocusEvent *event)
{
    QTableView::focusInEvent(event);
    if (!line()) return;
    QApplication::sendEvent(line(), event);
    if (isRefused()) markRefused();
}

// Another window that comes to the front doesn't end an entry: half a code is a wrong code. One that is
// refused without a message stays open while the user goes on, and so does one of which he was told before. A
// message has swallowed the click, and gives the keys back to the cell.
void SheetView::focusOutEvent(QFocusEvent *event)
{
    QTableView::focusOutEvent(event);
    typed_.clear();
    if (!line()) return;
    const QPointer next = QApplication::focusWidget();
    const bool isEnd = isActiveWindow() && event->reason() != Qt::PopupFocusReason && !isRefused();
    if (!isEnd)
        QApplication::sendEvent(line(), event);
    else if (!finishEditing() && next && isActiveWindow())
        next->setFocus();
}

void SheetView::mousePressEvent(QMouseEvent *event)
{
    if (finishEditing()) QTableView::mousePressEvent(event);
}

// What the first click did may have moved its row, and the second one isn't meant for the neighbour. The keys
// stay where the first one has sent them.
void SheetView::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (sentTo_) sentTo_->setFocus();
    if (indexAt(event->position().toPoint()) == currentIndex()) QTableView::mouseDoubleClickEvent(event);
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
    painter.setPen(Theme::colour(Theme::Hue::Quiet));
    painter.drawText(viewport()->rect(), Qt::AlignCenter | Qt::TextWordWrap, emptyText_);
}

void SheetView::currentChanged(const QModelIndex &current, const QModelIndex &previous)
{
    QTableView::currentChanged(current, previous);
    chosen_ = rowTexts();
    typed_.clear();
    if (hasFocus()) askInputMethodAgain();
    if (!current.isValid()) return;
    if (selectionMode() == SingleSelection && !selectionModel()->isSelected(current))
        selectionModel()->select(current, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    emit cellEntered(current.row() + 1, current.column() + 1);
}
