#include "look/fields.h"

#include "look/monthcalendar.h"
#include "look/theme.h"
#include "platform/bytetext.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QFrame>
#include <QInputMethod>
#include <QKeyEvent>
#include <QPointer>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QStyledItemDelegate>
#include <QVBoxLayout>
#include <QValidator>

namespace
{
class ByteLimit : public QValidator
{
public:
    ByteLimit(int bytes, bool isNumber, QObject *parent)
        : QValidator(parent), bytes_(bytes), isNumber_(isNumber)
    {
    }
    State validate(QString &text, int &) const override
    {
        const bool isRight = !isNumber_ || hasOnlyDigits(QString(text).remove('-'));
        return isRight && ByteLen(text) <= bytes_ ? Acceptable : Invalid;
    }

private:
    const int bytes_;
    const bool isNumber_;
};

class LastRelease : public QObject
{
public:
    LastRelease() : QObject(qApp) { qApp->installEventFilter(this); }
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() != QEvent::KeyRelease) return false;
        key = static_cast<QKeyEvent *>(event)->key();
        time = static_cast<QKeyEvent *>(event)->timestamp();
        return false;
    }
    int key = 0;
    quint64 time = 0;
};

// Hints and attributes don't keep an input method from composing; only the answer to its own question does.
class InputMethodRefusal : public QObject
{
public:
    using QObject::QObject;
    bool eventFilter(QObject *field, QEvent *event) override
    {
        if (event->type() != QEvent::InputMethodQuery) return false;
        field->event(event);
        static_cast<QInputMethodQueryEvent *>(event)->setValue(Qt::ImEnabled, false);
        return true;
    }
};

// Where typing goes on; -1: nothing is being typed there. Behind its end a full pattern takes no more.
int placeOfTyping(const QLineEdit *line)
{
    const QVariant kept = line->property("place");
    const int place = kept.isValid() ? kept.toInt() : line->cursorPosition();
    const bool isFull = !line->inputMask().isEmpty() && place == line->displayText().size();
    return isTyped(line) && !isFull ? place : -1;
}

class MarkByClick : public QObject
{
public:
    MarkByClick(QWidget *field, QLineEdit *line) : QObject(field), line_(line)
    {
        for (QWidget *each : {field, static_cast<QWidget *>(line)}) each->installEventFilter(this);
    }
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::FocusIn) {
            const Qt::FocusReason reason = static_cast<QFocusEvent *>(event)->reason();
            isFirst_ = true;
            const bool comesBack = reason == Qt::ActiveWindowFocusReason || reason == Qt::MenuBarFocusReason;
            if (reason == Qt::OtherFocusReason || (comesBack && placeOfTyping(line_) < 0))
                line_->selectAll(); // the program leads there
        }
        if (event->type() == QEvent::KeyPress) isFirst_ = false;
        const bool isSecond = event->type() == QEvent::MouseButtonDblClick; // would mark a part of a date
        if (isSecond || (event->type() == QEvent::MouseButtonRelease && std::exchange(isFirst_, false)))
            line_->selectAll();
        return isSecond;
    }

private:
    QLineEdit *const line_;
    bool isFirst_ = false;
};
} // namespace

void refuseInputMethod(QWidget *field) { field->installEventFilter(new InputMethodRefusal(field)); }

void markByClick(QWidget *field, QLineEdit *line) { new MarkByClick(field, line); }

static QLineEdit *lineOf(QWidget *field)
{
    auto *line = qobject_cast<QLineEdit *>(field);
    return line || !field ? line : field->findChild<QLineEdit *>({}, Qt::FindDirectChildrenOnly);
}

// A code that was looked up half typed isn't modified any more.
bool isTyped(const QWidget *field)
{
    const QLineEdit *line = lineOf(const_cast<QWidget *>(field));
    return line && (line->isModified() || line->isUndoAvailable());
}

void keepPlace(QLineEdit *line)
{
    line->setProperty("place", line->hasSelectedText() ? -1 : line->cursorPosition());
}

void markAgain(QLineEdit *line)
{
    if (line && line->property("place") == -1) line->selectAll();
}

void typeOn(QWidget *field)
{
    QLineEdit *line = field->window()->focusWidget() == field ? nullptr : lineOf(field);
    const int place = line ? placeOfTyping(line) : -1;
    field->setFocus(Qt::OtherFocusReason);
    if (line) place < 0 ? line->selectAll() : line->setCursorPosition(place);
}

// X11 releases a held key and presses it again at one moment. Qt calls that a repetition only if both events
// have arrived by then.
bool isHeld(const QKeyEvent *key)
{
    static QPointer<LastRelease> release;
    if (!release) release = new LastRelease;
    const bool isPair = key->key() == release->key && key->timestamp() == release->time;
    return key->isAutoRepeat() || (isPair && release->time);
}

QString typedText(const QKeyEvent *key)
{
    const QString text = key->text();
    const bool isCommand = key->modifiers() & (Qt::ControlModifier | Qt::AltModifier);
    return isCommand || text.isEmpty() || !text[0].isPrint() || text[0].isSpace() ? QString() : text;
}

void finishSyllable()
{
    QGuiApplication::inputMethod()->commit();
    QGuiApplication::inputMethod()->reset(); // fcitx hands it over only now
}

void limitBytes(QLineEdit *field, int bytes) { field->setValidator(new ByteLimit(bytes, false, field)); }

void limitDigits(QLineEdit *field, int bytes)
{
    field->setValidator(new ByteLimit(bytes, true, field));
    const auto empty = [field] {
        if (field->hasSelectedText()) field->del();
    };
    QObject::connect(field, &QLineEdit::inputRejected, field, empty, Qt::QueuedConnection); // is marked again
}

QPushButton *enterButton(const QString &text, QObject *receiver, const std::function<void()> &work)
{
    auto *button = new QPushButton(text);
    button->setAutoDefault(true);
    QObject::connect(button, &QPushButton::clicked, receiver, work);
    return button;
}

MaskField::MaskField(const QString &mask, QWidget *parent) : QLineEdit(parent)
{
    latin(this);
    setInputMask(mask + ";_");
}

QString MaskField::value() const
{
    QString value;
    for (const QChar c : text())
        if (c.isLetterOrNumber()) value += c;
    return value;
}

void MaskField::setValue(const QString &digits)
{
    setText(digits);
    setCursorPosition(0);
}

QSize MaskField::sizeHint() const
{
    const QString pattern = inputMask().section(';', 0, 0);
    return {fontMetrics().horizontalAdvance(pattern) + 20, QLineEdit::sizeHint().height()};
}

static bool comesByKey(const QFocusEvent *event)
{
    return event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason;
}

// Whoever comes by key writes over a full pattern.
void MaskField::focusInEvent(QFocusEvent *event)
{
    QLineEdit::focusInEvent(event);
    if (comesByKey(event) && !value().isEmpty()) selectAll();
}

// An empty one is filled from its beginning, wherever it was clicked.
void MaskField::keyPressEvent(QKeyEvent *key)
{
    if (value().isEmpty()) home(false);
    QLineEdit::keyPressEvent(key);
}

DashedField::DashedField(int before, int complete, QWidget *parent)
    : QLineEdit(parent), before_(before), complete_(complete)
{
    latin(this);
    connect(this, &QLineEdit::editingFinished, this, [this] {
        if (text() == withDash(value())) return; // what is selected stays so while a dialog has the keys
        const bool touched = isModified();
        setValue(value());
        setModified(touched);
    });
}

QString DashedField::withDash(const QString &digits) const
{
    return digits.size() == complete_ ? digits.left(before_) + '-' + digits.mid(before_) : digits;
}

QString DashedField::value() const { return text().remove('-').trimmed(); }

void DashedField::setValue(const QString &digits) { setText(withDash(digits)); }

NoteField::NoteField(QWidget *parent) : QLineEdit(parent)
{
    connect(this, &QLineEdit::textChanged, this,
            [this](const QString &text) { Theme::mark(this, "filled", !text.trimmed().isEmpty()); });
}

SpinField::SpinField(int least, int most, QWidget *parent) : QSpinBox(parent)
{
    latin(this);
    markByClick(this, lineEdit());
    setRange(least, most);
    setAlignment(Qt::AlignRight);
}

void ListField::showPopup()
{
    view()->setMinimumWidth(view()->sizeHintForColumn(0) + 20); // every text in full
    view()->installEventFilter(this);
    QComboBox::showPopup();
}

// Esc closes the list and not the window too, and other commands wait until it is closed. Insert, which ends
// the work in most windows, takes what the keys have marked there, and is then the window's.
bool ListField::eventFilter(QObject *list, QEvent *event)
{
    const int marked = view()->currentIndex().row();
    const bool isCommand = event->type() == QEvent::ShortcutOverride;
    if (isCommand && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Insert) {
        const bool isByMouse = view()->underMouse() && QCursor::pos() != mouse_;
        if (isByMouse || marked == currentIndex())
            hidePopup();
        else
            choose(marked);
        event->ignore();
        return true;
    }
    if (isCommand) event->accept();
    if (event->type() == QEvent::KeyPress) mouse_ = QCursor::pos();
    if (event->type() != QEvent::KeyPress || !isEnter(static_cast<QKeyEvent *>(event)))
        return QComboBox::eventFilter(list, event);
    if (marked < 0) return true;
    choose(marked);
    goOn();
    return true;
}

void ListField::choose(int marked)
{
    hidePopup();
    setCurrentIndex(marked);
    emit activated(marked);
    emit textActivated(itemText(marked));
}

void ListField::goOn()
{
    if (window()->focusWidget() != this) return; // the choice itself has led the user on
    const QScopedValueRollback going(goesOn_, true);
    QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
    QApplication::sendEvent(this, &enter);
}

// The Enter that has closed the list presses no button.
void ListField::keyPressEvent(QKeyEvent *key)
{
    if (!goesOn_) QComboBox::keyPressEvent(key);
}

CodeCombo::CodeCombo(const QStringList &texts, QWidget *parent) : ListField(parent)
{
    latin(this);
    setItemDelegate(new QStyledItemDelegate(this)); // the one that follows the style sheet
    setMaxVisibleItems(20);
    addItems(texts);
}

static QString codeOf(const QString &text) { return text.section('.', 0, 0).trimmed(); }

QString CodeCombo::code() const { return codeOf(currentText()); }

QSize CodeCombo::minimumSizeHint() const { return {60, QComboBox::minimumSizeHint().height()}; }

void CodeCombo::hidePopup()
{
    QComboBox::hidePopup();
    emit listClosed();
}

int CodeCombo::find(const QString &typed) const
{
    bool isNumber = false;
    const int number = typed.toInt(&isNumber);
    for (int i = 0; i < count(); ++i) {
        const QString code = codeOf(itemText(i));
        if (code == typed || (isNumber && !code.isEmpty() && code.toInt() == number)) return i;
    }
    return findText(typed, Qt::MatchStartsWith);
}

static bool isOfCode(const QKeyEvent *key)
{
    const QString text = typedText(key);
    return text.size() == 1 && text[0].isLetterOrNumber();
}

int CodeCombo::typedPlace(const QString &letter)
{
    const bool goesOn = lastKey_.isValid() && lastKey_.elapsed() < QApplication::keyboardInputInterval();
    lastKey_.start();
    typed_ = goesOn ? typed_ + letter : letter;
    const int found = find(typed_);
    return found < 0 ? find(typed_ = letter) : found; // a new code
}

void CodeCombo::keyPressEvent(QKeyEvent *key)
{
    if (!isOfCode(key)) return ListField::keyPressEvent(key);
    const int found = typedPlace(key->text());
    if (found < 0) return;
    setCurrentIndex(found);
    emit activated(found);
}

// A code is typed into the closed field. The own hidePopup() would end a cell before its second digit.
bool CodeCombo::eventFilter(QObject *list, QEvent *event)
{
    auto *key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event) : nullptr;
    if (!key || !isOfCode(key)) return ListField::eventFilter(list, event);
    QComboBox::hidePopup();
    keyPressEvent(key);
    return true;
}

DateField::DateField(QWidget *parent) : ListField(parent)
{
    latin(this);
    setEditable(true);
    setInsertPolicy(NoInsert);
    setCompleter(nullptr);
    lineEdit()->setInputMask("0000-00-00;_");
    markByClick(this, lineEdit());
    connect(lineEdit(), &QLineEdit::textEdited, this, [this] {
        isTyped_ = true;
        if (!waitsForEnd_ || lineEdit()->cursorPosition() >= currentText().size()) finish();
    });
}

void DateField::finish()
{
    if (std::exchange(isTyped_, false) && date().isValid()) emit dateChosen(date());
}

QDate DateField::date() const { return QDate::fromString(currentText(), "yyyy-MM-dd"); }
QString DateField::ymd() const { return date().toString("yyyyMMdd"); }
bool DateField::isEmpty() const { return currentText().remove('-').trimmed().isEmpty(); }

void DateField::setDate(const QDate &date)
{
    isTyped_ = false;
    setEditText(date.toString("yyyy-MM-dd"));
    if (hasFocus()) lineEdit()->selectAll(); // a day that was refused gives way to the next one typed
}

void DateField::choose(const QDate &date)
{
    setDate(date);
    lineEdit()->selectAll();
    emit dateChosen(date);
}

void DateField::showPopup()
{
    auto *popup = new QFrame(this, Qt::Popup);
    popup->setAttribute(Qt::WA_DeleteOnClose);
    popup->setFrameShape(QFrame::StyledPanel);
    popup->setProperty("framed", true);
    auto *calendar = new MonthCalendar(popup);
    auto *layout = new QVBoxLayout(popup);
    layout->setContentsMargins(1, 1, 1, 1);
    layout->addWidget(calendar);
    if (date().isValid()) calendar->setDate(date());
    connect(calendar, &MonthCalendar::chosen, this, [this, popup](const QDate &date) {
        popup->close();
        choose(date);
        if (!QApplication::mouseButtons()) goOn();
    });
    popup->resize(228, 200);
    const bool fitsBelow =
        mapToGlobal(QPoint(0, height() + popup->height())).y() < screen()->availableGeometry().bottom();
    popup->move(mapToGlobal(QPoint(0, fitsBelow ? height() : -popup->height())));
    popup->show();
    calendar->setFocus();
}

void DateField::keyPressEvent(QKeyEvent *key)
{
    const int days = key->key() == Qt::Key_Up ? 1 : key->key() == Qt::Key_Down ? -1 : 0;
    if (days && !(key->modifiers() & Qt::AltModifier) && date().isValid())
        choose(date().addDays(days));
    else
        ListField::keyPressEvent(key);
}

void DateField::focusInEvent(QFocusEvent *event)
{
    QComboBox::focusInEvent(event);
    if (comesByKey(event)) lineEdit()->selectAll();
}

void DateField::focusOutEvent(QFocusEvent *event)
{
    QComboBox::focusOutEvent(event);
    if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason)
        QMetaObject::invokeMethod(this, &DateField::finish, Qt::QueuedConnection); // its owner may ask
}
