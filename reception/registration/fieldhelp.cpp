#include "reception/registration/fieldhelp.h"

#include "look/sheetview.h"

#include <QEvent>
#include <QFile>

static void initResources() { Q_INIT_RESOURCE(registration); } // that of a library does not load by itself

FieldHelp::FieldHelp(const QString &textFile, QWidget *parent)
    : QObject(parent), sheet_({{"도움말", 200, Sheet::Text, false, true}}),
      view_(new SheetView(&sheet_, parent))
{
    initResources();
    QFile file(textFile);
    if (!file.open(QFile::ReadOnly)) return;
    for (QString line : QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts)) {
        const int row = sheet_.rows() + 1;
        sheet_.setRows(row);
        if (line.startsWith('#')) {
            line = line.mid(1).trimmed();
            rows_[line] = row;
            sheet_.setBold(row, true);
            sheet_.setFill(row, Fill::Head);
        }
        sheet_.setText(row, 1, line);
    }
    view_->setTitles(false);
    view_->setFocusPolicy(Qt::NoFocus);
    view_->setSelectionMode(QAbstractItemView::NoSelection);
}

void FieldHelp::explain(QWidget *field, const QString &name)
{
    names_[field] = name;
    field->installEventFilter(this);
}

bool FieldHelp::eventFilter(QObject *field, QEvent *event)
{
    const int row = rows_.value(names_.value(field));
    if (event->type() == QEvent::FocusIn && row)
        view_->scrollTo(sheet_.index(row - 1, 0), QAbstractItemView::PositionAtTop);
    return false;
}
