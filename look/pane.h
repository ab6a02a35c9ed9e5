#pragma once
#include <QKeySequence>
#include <QPointer>
#include <QWidget>

class QHBoxLayout;
class QLabel;
class QPushButton;

// The bar over a pane's content. A class of its own so that the style sheet knows it.
class PaneHead : public QWidget
{
    Q_OBJECT
public:
    using QWidget::QWidget;
};

// One subject of a main window: head with name, report and commands, and below it the content up to the edge.
//
//     class frmChtDeGi : public Pane { ... frmChtDeGi() : Pane("대기자") { setContent(list_); } };
//     setReport("대기  13 명");
//     connect(addCommand("저 장"), &QPushButton::clicked, this, &frmChtPerson::save);
class Pane : public QWidget
{
    Q_OBJECT
public:
    explicit Pane(const QString &name, QWidget *parent = nullptr);
    ~Pane() override;

    QString name() const;
    void setName(const QString &name); // not in a main window, whose layouts know it by its name
    void setReport(const QString &text);
    // Its key works wherever the keys are, while the pane is shown.
    QPushButton *addCommand(const QString &text, const QKeySequence &key = {});
    void setContent(QWidget *content);
    // Fields with a margin; what doesn't fit is reached by scrolling. When the keys leave the pane, the
    // first ones come back into view.
    void setScrollingContent(QWidget *content, QWidget *beside = nullptr);

    void setColour(const QColor &background); // the user's own; an invalid one for the designed
    QColor colour() const { return colour_; }

    QWidget *head() const { return head_; }
    bool isActive() const { return active_; }
    void activate(); // to the front, with the keys where they were last

signals:
    void activated();
    void deactivated();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void follow(QWidget *focus);

    PaneHead *head_;
    QHBoxLayout *headLine_;
    QLabel *name_, *report_;
    QWidget *content_ = nullptr;
    QPointer<QWidget> lastFocus_;
    QColor colour_;
    bool active_ = false;
};

Pane *paneOf(const QString &name, QWidget *content);
