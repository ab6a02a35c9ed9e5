#pragma once
#include "platform/sheet.h"

#include <QDate>
#include <QWidget>

// A month with a mark on its days. The window that owns it fetches the marks of a month when asked:
//
//     connect(calendar, &MonthCalendar::monthShown, this, [=](const QDate &first) {
//         calendar->setDays(visitDays(patient, first));
//     });
//
// Arrow keys walk the days, PageUp and PageDown the months; Enter or a double click chooses.
class MonthCalendar : public QWidget
{
    Q_OBJECT
public:
    struct Day {
        Fill fill = Fill::None; // a visit, by its insurance class
        bool framed = false;    // a flat co-payment
        bool holiday = false;
        QString mark = {}; // behind the number: 초 for a first visit
        QString tip = {};
        QStringList lines = {}; // below the number, in a calendar with lines
    };

    explicit MonthCalendar(QWidget *parent = nullptr);
    void setWithLines(bool on); // the weeks take all the height

    QDate date() const { return date_; }
    void setDate(const QDate &date);
    void setDays(const QMap<QDate, Day> &days);

    QSize sizeHint() const override { return {226, 199}; }
    QSize minimumSizeHint() const override { return {190, 170}; }

signals:
    void monthShown(const QDate &first);
    void dateShown(const QDate &date);
    void chosen(const QDate &date);

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *key) override;

private:
    QRect cell(int line, int weekday) const;
    QRect cell(const QDate &day) const;
    QRect arrow(bool next) const;
    QDate dayAt(const QPoint &point) const;
    QDate first() const { return QDate(date_.year(), date_.month(), 1); }
    void drawDay(QPainter &painter, const QDate &day) const;
    void drawLines(QPainter &painter, const QRect &box, const QStringList &texts) const;

    bool withLines_ = false;
    QDate date_;
    QMap<QDate, Day> days_;
};
