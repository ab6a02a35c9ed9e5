#include "look/form.h"

#include "look/fields.h"
#include "look/theme.h"

#include <QAbstractScrollArea>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>

static const int labelWidth = 66, groupGap = 12;

// A group is three columns of the grid: label, field, gap. A row is two: the fields, and below them the
// reasons for which there is no room beside a field.
static int labelColumn(int group) { return 3 * group; }
static int fieldColumn(int group) { return 3 * group + 1; }

Form::Form(int groups, Rows rows, QWidget *parent)
    : QWidget(parent), rows_(rows), grid_(new QGridLayout(this)), groups_(groups)
{
    grid_->setContentsMargins(0, 0, 0, 0);
    grid_->setHorizontalSpacing(0);
    grid_->setVerticalSpacing(rows == Dense ? 4 : 8);
    for (int group = 0; group < groups; ++group) {
        grid_->setColumnMinimumWidth(labelColumn(group), labelWidth + (rows == Dense ? 0 : 8));
        grid_->setColumnStretch(fieldColumn(group), 1);
        if (group < groups - 1) grid_->setColumnMinimumWidth(fieldColumn(group) + 1, groupGap);
    }
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);
}

void Form::add(const QString &label, QWidget *field, int groups)
{
    place(label, field, groups);
    follow(field);
}

void Form::add(const QString &label, const QList<QWidget *> &fields, int groups)
{
    auto *together = new QWidget(this);
    auto *line = new QHBoxLayout(together);
    line->setContentsMargins(0, 0, 0, 0);
    line->setSpacing(4);
    for (QWidget *field : fields) line->addWidget(field, field == fields.last());
    place(label, together, groups);
    for (QWidget *field : fields) {
        places_[field] = places_[together];
        follow(field);
    }
}

void Form::place(const QString &label, QWidget *content, int groups)
{
    if (group_ + groups > groups_) newRow();
    if (!label.isEmpty()) {
        auto *text = new QLabel(label, this);
        text->setProperty("role", "quiet");
        text->setContentsMargins(0, 0, 4, 0); // a long one doesn't touch its field
        const bool tall = qobject_cast<QAbstractScrollArea *>(content);
        if (tall) text->setFixedHeight(24); // stands at the first line
        grid_->addWidget(text, 2 * row_, labelColumn(group_), tall ? Qt::AlignTop : Qt::Alignment());
    }
    const bool isWide = label.isEmpty() && rows_ == Dense;
    grid_->addWidget(content, 2 * row_, isWide ? labelColumn(group_) : fieldColumn(group_), 1,
                     3 * groups - (isWide ? 1 : 2));
    places_[content] = {row_, group_, groups};
    group_ += groups;
}

void Form::newRow()
{
    ++row_;
    group_ = 0;
}

// Texts beside a field and buttons are no stations of the walk; in lines of text and in grids Enter has a
// meaning of its own.
void Form::follow(QWidget *field)
{
    if (field->focusPolicy() == Qt::NoFocus || qobject_cast<QPushButton *>(field)) return;
    if (!order_.isEmpty()) setTabOrder(order_.last(), field);
    order_ += field;
    const auto changed = [this, field] { setWrong(field, {}); };
    if (auto *line = qobject_cast<QLineEdit *>(field)) connect(line, &QLineEdit::textEdited, this, changed);
    if (auto *combo = qobject_cast<QComboBox *>(field)) {
        connect(combo, &QComboBox::activated, this, changed);
        connect(combo, &QComboBox::editTextChanged, this, changed);
    }
    if (auto *spin = qobject_cast<QSpinBox *>(field)) connect(spin, &QSpinBox::valueChanged, this, changed);
    if (!qobject_cast<QAbstractScrollArea *>(field)) field->installEventFilter(this);
}

void Form::setWalk(const QList<QWidget *> &fields)
{
    for (qsizetype i = 1; i < fields.size(); ++i) setTabOrder(fields[i - 1], fields[i]);
    order_ = fields;
}

void Form::onEnter(QWidget *field, std::function<bool()> done) { onEnter_[field] = std::move(done); }

// A text that is longer than its field shows its beginning again when the user has left it.
static void showBeginning(QObject *field, Qt::FocusReason reason)
{
    auto *line = qobject_cast<QLineEdit *>(field);
    const bool comesBack = reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason ||
                           reason == Qt::MenuBarFocusReason;
    if (!line) return;
    keepPlace(line);
    if (!comesBack) line->home(false);
}

bool Form::eventFilter(QObject *field, QEvent *event)
{
    if (event->type() == QEvent::FocusOut) showBeginning(field, static_cast<QFocusEvent *>(event)->reason());
    if (event->type() == QEvent::FocusIn &&
        static_cast<QFocusEvent *>(event)->reason() == Qt::MenuBarFocusReason)
        markAgain(qobject_cast<QLineEdit *>(field));
    if (event->type() != QEvent::KeyPress) return false;
    const auto *key = static_cast<QKeyEvent *>(event);
    const bool arrow = key->key() == Qt::Key_Up || key->key() == Qt::Key_Down;
    if (arrow && arrowsWalk_ && !(key->modifiers() & ~Qt::KeypadModifier))
        leave(static_cast<QWidget *>(field), key->key() == Qt::Key_Up, false);
    else if (isEnter(key))
        return leave(static_cast<QWidget *>(field), key->modifiers() & Qt::ShiftModifier, true);
    else
        return false;
    return true;
}

static bool takesKeys(const QWidget *field)
{
    const auto *line = qobject_cast<const QLineEdit *>(field);
    return field->isEnabled() && !field->isHidden() && !(line && line->isReadOnly());
}

// False when the user has left the last field.
bool Form::leave(QWidget *field, bool back, bool byEnter)
{
    const auto *date = qobject_cast<const DateField *>(field);
    if (!back && date && !date->isEmpty() && !date->date().isValid()) {
        setWrong(field, "없는 날짜입니다.");
        return true;
    }
    if (!back && byEnter && onEnter_.contains(field) && !onEnter_[field]()) return true;
    const int step = back ? -1 : 1;
    if (!order_.contains(field)) return true;
    for (qsizetype i = order_.indexOf(field) + step; i >= 0 && i < order_.size(); i += step)
        if (takesKeys(order_[i]) && !leftOut_.contains(order_[i])) {
            order_[i]->setFocus(back ? Qt::BacktabFocusReason : Qt::TabFocusReason);
            return true;
        }
    if (!back) emit finished();
    return back;
}

bool Form::isFree(int row, int group) const
{
    if (group >= groups_) return false;
    for (const Place &place : places_)
        if (place.row == row && place.group <= group && group < place.group + place.groups) return false;
    return true;
}

void Form::setWrong(QWidget *field, const QString &reason)
{
    delete reasons_.take(field);
    Theme::mark(field, "wrong", !reason.isEmpty());
    if (reason.isEmpty()) return;
    auto *text = new QLabel(reason, this);
    text->setProperty("role", "error");
    text->setWordWrap(true);
    const Place at = places_.value(field);
    const int next = at.group + at.groups;
    const auto [row, column] = isFree(at.row, next) ? std::pair(2 * at.row, labelColumn(next))
                                                    : std::pair(2 * at.row + 1, fieldColumn(at.group));
    if (grid_->itemAtPosition(row, column))
        text->hide(); // a neighbour's reason stands there, and the frame has to do
    else
        grid_->addWidget(text, row, column, 1, -1);
    reasons_[field] = text;
}

bool Form::check(const QList<Need> &needs)
{
    QWidget *first = nullptr;
    for (const auto &[field, isRight, reason] : needs) {
        setWrong(field, isRight ? "" : reason);
        if (!isRight && !first) first = field;
    }
    if (first) first->setFocus(Qt::OtherFocusReason);
    return !first;
}
