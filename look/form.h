#pragma once
#include <QMap>
#include <QWidget>

class QGridLayout;
class QLabel;

// Fields with their labels, in equal groups side by side, in the order in which Enter walks (Shift+Enter
// back).
//
//     auto *form = new Form(2);
//     form->add("수진자명", name);
//     form->add("주민번호", resident);          // beside it; the next one starts a new row
//     form->add("주   소", {postcode, town}, 2); // fields that belong together, over two groups
//     form->onEnter(name, [this] { return findPatient(); });
//     form->setWrong(number, "교부번호는 숫자 다섯 자리입니다.");
class Form : public QWidget
{
    Q_OBJECT
public:
    // Reception types all day and has air between the rows; the chart shows more of them, and in it a field
    // without a label has the label's room too.
    enum Rows { Dense, Airy };

    explicit Form(int groups = 1, Rows rows = Airy, QWidget *parent = nullptr);

    void add(const QString &label, QWidget *field, int groups = 1);
    void add(const QString &label, const QList<QWidget *> &fields,
             int groups = 1); // the last takes the free width
    void newRow();

    // What Enter does before it leaves this field. False keeps the keys in the field, or where the function
    // put them.
    void onEnter(QWidget *field, std::function<bool()> done);

    // Where it isn't the order of their places. Fields that it leaves out are reached by Tab and the mouse.
    void setWalk(const QList<QWidget *> &fields);
    // Enter passes this field by; Tab and the mouse reach it.
    void leaveOut(QWidget *field) { leftOut_ += field; }
    // Down and Up walk too, without what Enter does. Lists and dates then open by Alt+Down.
    void walkWithArrows() { arrowsWalk_ = true; }

    // Red frame and the reason beside the field, until the user changes it. No reason: it is right.
    void setWrong(QWidget *field, const QString &reason);
    bool hasWrong() const { return !reasons_.isEmpty(); }

    struct Need {
        QWidget *field;
        bool isRight;
        const char *reason;
    };
    // Marks every field that isn't right and gives the keys to the first of them. True when there is none.
    bool check(const QList<Need> &needs);

signals:
    void finished(); // Enter in the last field; in a dialog it then presses the main button

protected:
    bool eventFilter(QObject *field, QEvent *event) override;

private:
    struct Place {
        int row, group, groups;
    };
    void place(const QString &label, QWidget *content, int groups);
    void follow(QWidget *field);
    bool leave(QWidget *field, bool back, bool byEnter);
    bool isFree(int row, int group) const;

    const Rows rows_;
    QGridLayout *grid_;
    int groups_, row_ = 0, group_ = 0;
    QList<QWidget *> order_, leftOut_;
    bool arrowsWalk_ = false;
    QMap<QWidget *, Place> places_;
    QMap<QWidget *, QLabel *> reasons_;
    QMap<QWidget *, std::function<bool()>> onEnter_;
};
