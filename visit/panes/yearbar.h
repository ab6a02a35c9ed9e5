#pragma once
#include <QWidget>
#include <optional>

// The months in which a patient came, a line for each year, newest first. Arrow keys walk from visit to
// visit, Enter or a click chooses a month. Years without room are reached by the wheel or the arrow
// beside the last one.
class YearBar : public QWidget
{
    Q_OBJECT
public:
    static constexpr int years = 10;

    explicit YearBar(QWidget *parent = nullptr);

    void setMonths(int newestYear, const QStringList &months); // YYYYMM, newest first
    void setChosen(const QString &month);
    // Whether the visit on screen is a protected one. Its mark is in the first cell; without a visit there is
    // none.
    void setProtected(std::optional<bool> isProtected);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

signals:
    void monthChosen(const QString &month);
    void protectionWanted(bool on); // right click on its mark

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *key) override;
    bool eventFilter(QObject *parent, QEvent *event) override;

private:
    int lines() const;     // that have room
    bool hasOlder() const; // than those in view
    QRect yearCell(int line) const;
    QRect monthCell(int line, int month) const;
    QString monthAt(const QPoint &point) const;
    void scrollTo(int first);
    void walkTo(const QString &month);

    QList<int> years_; // the newest one, and those with a visit
    QStringList months_;
    QString chosen_, current_; // current: where the keys are
    std::optional<bool> protected_;
    int first_ = 0; // of the lines in view
};
