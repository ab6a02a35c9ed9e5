#include "look/celldelegate.h"

#include "look/fields.h"
#include "look/sheetview.h"
#include "platform/printing/printout.h"

#include <QCoreApplication>
#include <QHeaderView>
#include <QHelpEvent>
#include <QImageReader>
#include <QPainter>
#include <QToolTip>

using Theme::Hue;

void drawCellLines(QPainter *painter, const QRect &cell, Hue right, Hue below)
{
    painter->fillRect(QRect(cell.right(), cell.top(), 1, cell.height()), Theme::colour(right));
    painter->fillRect(QRect(cell.left(), cell.bottom(), cell.width(), 1), Theme::colour(below));
}

static bool clicksOn(const QRect &box, const QEvent *event)
{
    if (event->type() != QEvent::MouseButtonRelease) return false;
    const auto *mouse = static_cast<const QMouseEvent *>(event);
    return mouse->button() == Qt::LeftButton &&
           box.adjusted(-4, -4, 4, 4).contains(mouse->position().toPoint());
}

static QFont cellFont(const QModelIndex &index)
{
    if (!index.data(Sheet::LargeRole).toBool()) return Theme::font(13, index.data(Sheet::BoldRole).toBool());
    const bool amount = index.data(Sheet::KindRole).toInt() == Sheet::Amount;
    return Theme::font(amount ? 24 : 15, true);
}

static void drawText(QPainter *painter, const QRect &cell, const QModelIndex &index, const QColor &colour)
{
    const QFont font = cellFont(index);
    const QRect room = cell.adjusted(cellPadding, 0, -cellPadding, 0);
    painter->setFont(font);
    painter->setPen(colour);
    QString text = index.data().toString();
    const double narrow = narrowed(text, QFontMetrics(font), room.width());
    painter->save();
    painter->translate(room.topLeft());
    painter->scale(narrow, 1);
    painter->drawText(QRectF(0, 0, room.width() / narrow, room.height()),
                      index.data(Qt::TextAlignmentRole).toInt() | Qt::TextSingleLine | Qt::TextDontClip,
                      text);
    painter->restore();
}

static QColor colourOf(const QModelIndex &index)
{
    const QVariant own = index.data(Qt::ForegroundRole);
    return own.isValid() ? own.value<QColor>() : Theme::colour(Tone(index.data(Sheet::ToneRole).toInt()));
}

static void drawArrow(QPainter *painter, const QRect &cell)
{
    static const QIcon arrow(":/look/images/down.png");
    arrow.paint(painter, QRect(cell.right() - 12, cell.center().y() - 1, 7, 4));
}

static QRect checkRect(const QRect &cell)
{
    return {cell.left() + cellPadding, cell.center().y() - 7, 14, 14};
}

static void drawButton(QPainter *painter, const QRect &cell, const QModelIndex &index, const QColor &colour)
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

CellDelegate::CellDelegate(SheetView *view) : QStyledItemDelegate(view), view_(view) {}

void CellDelegate::drawCheck(QPainter *painter, const QRect &cell, const QModelIndex &index,
                             const QColor &colour) const
{
    QStyleOptionButton box;
    box.rect = checkRect(cell);
    box.palette = view_->palette();
    box.palette.setColor(QPalette::Text, colour);
    const bool on = index.data(Qt::CheckStateRole).toInt() == Qt::Checked;
    box.state = QStyle::State_Enabled | (on ? QStyle::State_On : QStyle::State_Off);
    view_->style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &box, painter);
}

static QImage readScaledDown(const QString &path, const QSize &room)
{
    QImageReader reader(path);
    reader.setDecideFormatFromContent(true);
    const QSize size = reader.size();
    if (size.boundedTo(room) != size) reader.setScaledSize(size.scaled(room, Qt::KeepAspectRatio));
    return reader.read();
}

void CellDelegate::drawPicture(QPainter *painter, const QRect &cell, const QString &path) const
{
    const QRect room = cell.adjusted(cellPadding, 2, -cellPadding, -2);
    if (!pictures_.contains(path))
        pictures_.insert(path, new QImage(readScaledDown(path, {4 * room.height(), room.height()})));
    const QImage &picture = *pictures_[path];
    if (picture.isNull()) {
        painter->setFont(Theme::font(13));
        painter->setPen(Theme::colour(Hue::Quiet));
        return painter->drawText(room, Qt::AlignVCenter | Qt::TextWordWrap, "화상을 읽을 수 없습니다.");
    }
    const QSize size = picture.size().scaled(picture.size().boundedTo(room.size()), Qt::KeepAspectRatio);
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    painter->drawImage(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignLeft | Qt::AlignVCenter, size, room),
                       picture);
}

// ---- a text that is too wide goes on over the empty cells beside it, which stay cells of their own

static bool isFree(const QModelIndex &cell)
{
    return cell.data(Sheet::KindRole).toInt() <= Sheet::Amount && cell.data().toString().isEmpty();
}

QModelIndex CellDelegate::beside(const QModelIndex &cell, int step) const
{
    const QHeaderView *head = view_->horizontalHeader();
    int place = head->visualIndex(cell.column()) + step;
    while (place >= 0 && place < head->count() && head->isSectionHidden(head->logicalIndex(place)))
        place += step;
    return cell.siblingAtColumn(head->logicalIndex(place));
}

QRect CellDelegate::roomOf(const QModelIndex &cell) const
{
    QRect room = view_->visualRect(cell);
    if (cell.data(Sheet::KindRole).toInt() != Sheet::Text) return room;
    const int wide = sizeHint({}, cell).width();
    for (QModelIndex next = beside(cell, 1); room.width() < wide && next.isValid() && isFree(next);
         next = beside(next, 1))
        room |= view_->visualRect(next);
    return room;
}

void CellDelegate::drawShare(QPainter *painter, const QRect &cell, const QModelIndex &index) const
{
    QModelIndex from = index;
    while (from.isValid() && isFree(from)) from = beside(from, -1);
    if (!from.isValid()) return;
    painter->save();
    painter->setClipRect(cell);
    drawText(painter, roomOf(from).adjusted(0, 0, -1, -1), from, colourOf(from));
    painter->restore();
}

void CellDelegate::paint(QPainter *painter, const QStyleOptionViewItem &option,
                         const QModelIndex &index) const
{
    const QRect cell = option.rect, inside = cell.adjusted(0, 0, -1, -1);
    const bool large = index.data(Sheet::LargeRole).toBool();
    const bool selected = option.state & QStyle::State_Selected;
    const Fill fill = Fill(index.data(Sheet::FillRole).toInt());
    if (selected || large)
        painter->fillRect(cell, Theme::colour(Hue::Selected));
    else if (fill != Fill::None)
        painter->fillRect(cell, Theme::colour(fill));
    drawCellLines(painter, cell, Hue::Line, Hue::Line);

    const QColor colour = colourOf(index);
    switch (Sheet::Kind(index.data(Sheet::KindRole).toInt())) {
    case Sheet::Check: drawCheck(painter, inside, index, colour); break;
    case Sheet::Button: drawButton(painter, inside, index, colour); break;
    case Sheet::Picture: drawPicture(painter, inside, index.data(Qt::EditRole).toString()); break;
    case Sheet::Choice:
        if (index.flags() & Qt::ItemIsEditable) drawArrow(painter, inside);
        [[fallthrough]];
    default: drawShare(painter, cell, index);
    }

    const bool takesKeys = view_->hasFocus() && index == view_->currentIndex();
    if (takesKeys) Theme::drawFrame(*painter, inside, 2, Theme::colour(Hue::Accent));
}

// The text's own size, for columns that are widened to their content.
QSize CellDelegate::sizeHint(const QStyleOptionViewItem &, const QModelIndex &index) const
{
    const QFontMetrics metrics(cellFont(index));
    return {metrics.horizontalAdvance(index.data().toString()) + 2 * cellPadding + 1, cellHeight};
}

bool CellDelegate::helpEvent(QHelpEvent *event, QAbstractItemView *view, const QStyleOptionViewItem &option,
                             const QModelIndex &index)
{
    const bool cut = index.isValid() && sizeHint(option, index).width() > option.rect.width();
    if (!cut || index.data(Qt::ToolTipRole).isValid())
        return QStyledItemDelegate::helpEvent(event, view, option, index);
    QToolTip::showText(event->globalPos(), index.data().toString(), view);
    return true;
}

QWidget *CellDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &,
                                    const QModelIndex &index) const
{
    view_->edited_ = index;
    const int row = index.row() + 1, column = index.column() + 1;
    if (view_->sheet()->kind(row, column) == Sheet::Choice) {
        auto *combo = new CodeCombo(view_->sheet()->choices(row, column), parent);
        connect(combo, &CodeCombo::listClosed, view_, &SheetView::finishEditing, Qt::QueuedConnection);
        connect(combo, &QComboBox::activated, combo, [combo] { combo->setProperty("changed", true); });
        return combo;
    }
    auto *line = new QLineEdit(parent);
    line->setFocusProxy(view_);
    line->setAlignment(Qt::Alignment(index.data(Qt::TextAlignmentRole).toInt()));
    return line;
}

void CellDelegate::destroyEditor(QWidget *editor, const QModelIndex &index) const
{
    editor->setFocusProxy(nullptr); // or it would take the view's focus with it
    QStyledItemDelegate::destroyEditor(editor, index);
}

void CellDelegate::setEditorData(QWidget *editor, const QModelIndex &index) const
{
    const QString text = index.data(Qt::EditRole).toString();
    if (auto *combo = qobject_cast<CodeCombo *>(editor))
        combo->setCurrentText(text);
    else if (auto *line = qobject_cast<QLineEdit *>(editor);
             line && !line->isModified() && line->text() != text)
        line->setText(text);
}

void CellDelegate::updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &,
                                        const QModelIndex &index) const
{
    editor->setGeometry(roomOf(index).adjusted(0, 0, -1, -1));
}

std::optional<QString> CellDelegate::entry(const QWidget *editor)
{
    if (auto *combo = qobject_cast<const CodeCombo *>(editor); combo && combo->property("changed").toBool())
        return combo->currentText();
    if (auto *line = qobject_cast<const QLineEdit *>(editor); line && line->isModified()) return line->text();
    return {};
}

bool CellDelegate::eventFilter(QObject *editor, QEvent *event)
{
    auto *line = qobject_cast<QLineEdit *>(editor);
    if (line && event->type() == QEvent::Show && !event->spontaneous()) {
        view_->column() == view_->continued_ ? line->end(false) : line->selectAll();
        QFocusEvent focus(QEvent::FocusIn); // for the cursor
        QCoreApplication::sendEvent(line, &focus);
    }
    if (line && event->type() == QEvent::FocusOut) return false; // the view decides whether the entry ends
    const bool key = event->type() == QEvent::KeyPress;
    if (key && view_->takesEditorKey(static_cast<QKeyEvent *>(event), line)) return true;
    return QStyledItemDelegate::eventFilter(editor, event);
}

// Check boxes and buttons act at once, by mouse and by the space bar.
bool CellDelegate::editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                               const QModelIndex &index)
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
