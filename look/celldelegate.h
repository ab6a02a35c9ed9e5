#pragma once
#include "look/theme.h"

#include <QCache>
#include <QStyledItemDelegate>

class SheetView;

inline constexpr int cellHeight = 24, largeCellHeight = 48, pictureCellHeight = 120, cellPadding = 6;

// A cell's line at the right and below it belongs to the cell.
void drawCellLines(QPainter *painter, const QRect &cell, Theme::Hue right, Theme::Hue below);

// How a SheetView shows and edits a cell. Private to it.
class CellDelegate : public QStyledItemDelegate
{
public:
    explicit CellDelegate(SheetView *view);

    // What the user typed or chose, nothing when he left it as it was.
    static std::optional<QString> entry(const QWidget *editor);

    void forgetPictures() { pictures_.clear(); }

    void paint(QPainter *painter, const QStyleOptionViewItem &option,
               const QModelIndex &index) const override;
    QSize sizeHint(const QStyleOptionViewItem &, const QModelIndex &index) const override;
    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &,
                          const QModelIndex &index) const override;
    void destroyEditor(QWidget *editor, const QModelIndex &index) const override;
    void setEditorData(QWidget *editor, const QModelIndex &index) const override;
    void updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &,
                              const QModelIndex &index) const override;
    bool eventFilter(QObject *editor, QEvent *event) override;
    bool editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                     const QModelIndex &index) override;
    bool helpEvent(QHelpEvent *event, QAbstractItemView *view, const QStyleOptionViewItem &option,
                   const QModelIndex &index) override;

private:
    QModelIndex beside(const QModelIndex &cell, int step) const;
    QRect roomOf(const QModelIndex &cell) const;
    void drawShare(QPainter *painter, const QRect &cell, const QModelIndex &index) const;
    void drawCheck(QPainter *painter, const QRect &cell, const QModelIndex &index,
                   const QColor &colour) const;
    void drawPicture(QPainter *painter, const QRect &cell, const QString &path) const;

    SheetView *view_;
    mutable QCache<QString, QImage> pictures_{200}; // scaled down, by path; null where there is none
};
