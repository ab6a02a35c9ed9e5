#pragma once
#include <QDate>
#include <QMap>
#include <QWidget>

class CodeCombo;
class QActionGroup;
class QMenu;

// ---- in a menu

using Choices = QMap<int, QString>;                        // texts by the values that they stand for
Choices numbered(const QStringList &texts, int first = 0); // each stands for its place

// Items of which the chosen one carries the mark.
QActionGroup *addChoices(QMenu &menu, const Choices &choices, int chosen,
                         const std::function<void(int)> &choose);
// The same in a submenu that tells the choice, "청구 월 [05 월]". A choice is stored before then is called.
void addChoiceMenu(QMenu &menu, const QString &title, const Choices &choices, int &chosen,
                   const std::function<void()> &then = {});

// ---- in a line of fields

// A year, up to ten from this one, and a month, each written in its date format.
class MonthChoice : public QWidget
{
    Q_OBJECT
public:
    explicit MonthChoice(const QDate &chosen, const QString &yearFormat = "yyyy 년",
                         const QString &monthFormat = "MM 월");
    void setNames(const char *year, const char *month); // of the two combos; at first YYCombo and MMCombo

    QDate firstDay() const;
    QString month() const { return firstDay().toString("yyyyMM"); }

    CodeCombo *const YYCombo, *const MMCombo;

signals:
    void changed();
};
