#include "look/choices.h"

#include "look/fields.h"
#include "platform/clock.h"

#include <QActionGroup>
#include <QBoxLayout>
#include <QMenu>

Choices numbered(const QStringList &texts, int first)
{
    Choices choices;
    for (const QString &text : texts) choices[first++] = text;
    return choices;
}

QActionGroup *addChoices(QMenu &menu, const Choices &choices, int chosen,
                         const std::function<void(int)> &choose)
{
    auto *group = new QActionGroup(&menu);
    for (const auto &[value, text] : choices.asKeyValueRange()) {
        QAction *item = menu.addAction(text, &menu, [choose, value = value] { choose(value); });
        group->addAction(item)->setCheckable(true);
        item->setChecked(value == chosen);
    }
    return group;
}

void addChoiceMenu(QMenu &menu, const QString &title, const Choices &choices, int &chosen,
                   const std::function<void()> &then)
{
    addChoices(*menu.addMenu(QString("%1 [%2]").arg(title, choices.value(chosen))), choices, chosen,
               [&chosen, then](int value) {
                   chosen = value;
                   if (then) then();
               });
}

MonthChoice::MonthChoice(const QDate &chosen, const QString &yearFormat, const QString &monthFormat)
    : YYCombo(new CodeCombo), MMCombo(new CodeCombo)
{
    const int now = Clock::today().year();
    for (int year = now - 10; year <= now + 10; ++year)
        YYCombo->addItem(QDate(year, 1, 1).toString(yearFormat));
    for (int month = 1; month <= 12; ++month) MMCombo->addItem(QDate(now, month, 1).toString(monthFormat));
    YYCombo->setCurrentText(chosen.toString(yearFormat));
    MMCombo->setCurrentIndex(chosen.month() - 1);
    setNames("YYCombo", "MMCombo");

    auto *line = new QHBoxLayout(this);
    line->setContentsMargins({});
    line->setSpacing(4);
    for (CodeCombo *combo : {YYCombo, MMCombo}) {
        line->addWidget(combo);
        connect(combo, &QComboBox::currentIndexChanged, this, &MonthChoice::changed);
    }
}

void MonthChoice::setNames(const char *year, const char *month)
{
    YYCombo->setObjectName(year);
    MMCombo->setObjectName(month);
}

QDate MonthChoice::firstDay() const
{
    return {YYCombo->currentText().left(4).toInt(), MMCombo->currentIndex() + 1, 1};
}
