#pragma once
#include <QComboBox>
#include <QDate>
#include <QElapsedTimer>
#include <QLineEdit>
#include <QSpinBox>
#include <QWheelEvent>

class QPushButton;

// The fields of a form. Plain text is a QLineEdit. The mouse wheel scrolls the form and never changes a field
// under it.

// A field for codes, numbers or dates refuses the input method, so that the keyboard can stay in Hangul all
// day: code_(latin(new QLineEdit)). The fields below are Latin by themselves, all but NoteField. In a grid it
// is the kind of the column or cell: Sheet::Latin.
void refuseInputMethod(QWidget *field);
template <class Field> Field *latin(Field *field)
{
    refuseInputMethod(field);
    return field;
}

// The first click into the field marks it whole, as do Tab and a command that leads there, and what is
// typed then replaces it: for amounts, times and chart numbers. In a patient's telephone a click corrects one
// digit. `line` is where the text of the field stands.
void markByClick(QWidget *field, QLineEdit *line);
template <class Field> Field *whole(Field *field)
{
    markByClick(field, field);
    return field;
}

// The keys go back to a field: what is being typed there goes on where it was, and what was only reached is
// marked, to be written over. A field that has them already stays as it is.
void typeOn(QWidget *field);
bool isTyped(const QWidget *field); // by the user, since it was filled
void keepPlace(QLineEdit *line);    // for typeOn, before the line is left and shows its beginning again
void markAgain(QLineEdit *line);    // what was marked then: the menu takes the mark away

inline bool isEnter(const QKeyEvent *key)
{
    return key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter;
}

// Whether a held key repeats itself, where that would undo or do once more what its press has just done.
bool isHeld(const QKeyEvent *key);

// What a key types; empty for a command's, and for the space bar, which ticks and presses.
QString typedText(const QKeyEvent *key);

// The syllable that is still being composed joins its field. Before a field is read that keeps the focus.
void finishSyllable();

// Lets the user type no more than a column of so many bytes of the Korean code page holds.
void limitBytes(QLineEdit *field, int bytes);
// Of a chart number, which may be a resident number with its dash. A name that is typed there by mistake
// would become Latin letters. It only takes away a number that is marked, which is somebody else's.
void limitDigits(QLineEdit *field, int bytes);

// A button in a window that is no dialog: Enter presses it while it has the keys.
QPushButton *enterButton(const QString &text, QObject *receiver, const std::function<void()> &work);

// Digits in a fixed pattern: MaskField residentNumber("000000-0000000"); value() is the digits alone.
class MaskField : public QLineEdit
{
    Q_OBJECT
public:
    explicit MaskField(const QString &mask, QWidget *parent = nullptr);
    QString value() const;
    void setValue(const QString &digits);
    QSize sizeHint() const override; // as wide as the pattern

protected:
    void focusInEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *key) override;
};

// Digits that are shown with a dash when they are complete: 411-370. Other texts stand there as typed.
class DashedField : public QLineEdit
{
    Q_OBJECT
public:
    DashedField(int before, int complete, QWidget *parent = nullptr);
    QString value() const;
    void setValue(const QString &digits);

private:
    QString withDash(const QString &digits) const;
    const int before_, complete_;
};

// Message and memo of a patient: stands out while there is something in it.
class NoteField : public QLineEdit
{
    Q_OBJECT
public:
    explicit NoteField(QWidget *parent = nullptr);
};

class SpinField : public QSpinBox
{
    Q_OBJECT
public:
    SpinField(int least, int most, QWidget *parent = nullptr);

protected:
    void wheelEvent(QWheelEvent *event) override { event->ignore(); }
};

// A list to choose from.
class ListField : public QComboBox
{
    Q_OBJECT
public:
    using QComboBox::QComboBox;
    void showPopup() override;

protected:
    void goOn(); // from the open list, as Enter does from the closed one
    bool eventFilter(QObject *list, QEvent *event) override;
    void keyPressEvent(QKeyEvent *key) override;
    void wheelEvent(QWheelEvent *event) override { event->ignore(); }

private:
    void choose(int marked);

    bool goesOn_ = false;
    QPoint mouse_; // where it was at the last key in the open list
};

// A choice of coded texts such as "01.보험외래". Typing the code chooses, with or without its leading zero.
class CodeCombo : public ListField
{
    Q_OBJECT
public:
    explicit CodeCombo(const QStringList &texts = {}, QWidget *parent = nullptr);
    QString code() const; // what stands before the first dot

    QSize minimumSizeHint() const override; // a long text doesn't widen the form
    void hidePopup() override;

signals:
    void listClosed();

protected:
    bool eventFilter(QObject *list, QEvent *event) override;
    void keyPressEvent(QKeyEvent *key) override;

private:
    int find(const QString &typed) const;
    int typedPlace(const QString &letter); // of the code that was typed so far; -1 for none

    QString typed_;
    QElapsedTimer lastKey_;
};

// A date, typed as eight digits or picked from the calendar that drops down. May be empty.
class DateField : public ListField
{
    Q_OBJECT
public:
    explicit DateField(QWidget *parent = nullptr);
    QDate date() const;   // invalid while empty or incomplete
    QString ymd() const;  // "20260112", "" without a date
    bool isEmpty() const; // nothing typed, which is not the same as a wrong date
    void setDate(const QDate &date);
    void setYmd(const QString &ymd) { setDate(QDate::fromString(ymd, "yyyyMMdd")); }

    // For a date whose choice opens something: digits changed in its middle count only when the user leaves
    // the field, or by finish().
    void waitForEnd() { waitsForEnd_ = true; }
    void finish();

    QSize minimumSizeHint() const override { return sizeHint(); }
    QSize sizeHint() const override { return {100, QComboBox::sizeHint().height()}; }
    void showPopup() override;

signals:
    void dateChosen(const QDate &date); // by the user: picked, or typed to the end

protected:
    void keyPressEvent(QKeyEvent *key) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    void choose(const QDate &date);

    bool waitsForEnd_ = false, isTyped_ = false;
};
