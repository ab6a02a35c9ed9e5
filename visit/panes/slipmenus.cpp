#include "visit/panes/slipmenus.h"

#include "look/sheetview.h"
#include "platform/prompts.h"
#include "visit/panes/visitonscreen.h"

#include <QMenu>

using Change = std::function<void(Orders &orders, int row)>;

SlipMenus::SlipMenus(VisitOnScreen &screen, SheetView *view) : QObject(view), screen_(screen), view_(view) {}

void SlipMenus::change(const Change &change)
{
    if (!view_->finishEditing()) return; // a menu bar leaves the cell open
    const int row = view_->row();
    if (row < Orders::first || !screen_.visit.isOpen()) return;
    screen_.change([&](Visit &visit) { change(visit.orders, row); });
}

void SlipMenus::goTo(int row, int column)
{
    view_->goTo(std::min(row, view_->sheet()->rows()), column);
    view_->setFocus();
}

void SlipMenus::insertRow()
{
    change([](Orders &orders, int row) {
        if (!orders.insert(row)) tell("처방이 가득 차서 줄을 내릴 수 없습니다.", "Slip", Sign::Warning);
    });
}

// ---- menus

void SlipMenus::openForCode(const QPoint &at)
{
    QMenu menu;
    fillForCode(menu);
    menu.exec(at);
}

void SlipMenus::fillForCode(QMenu &menu)
{
    static const QList<QPair<QString, Orders::Mark>> marks{
        {"비급여 처리(환자부담+청구안함)", Orders::Mark::Uncovered},
        {"비급여+감추기", Orders::Mark::UncoveredHidden},
        {"청구에서만 빼기", Orders::Mark::NotClaimed},
        {"정상처리", Orders::Mark::Normal},
        {"본인부담100%(처방전)", Orders::Mark::PatientPaysAll}};
    for (const auto &[text, mark] : marks)
        menu.addAction(text, this, [this, mark = mark] {
            change([mark](Orders &orders, int row) {
                if (!orders.mark(row, mark))
                    tell(orders.at(row).code + ": 코드가 길어 표시를 붙일 수 없습니다.", "Slip",
                         Sign::Warning);
            });
        });
    menu.addSeparator();
    addDeletions(menu, Slip);
    menu.addAction("한라인 내리기", this, &SlipMenus::insertRow);
    menu.addSeparator();
    menu.addAction("팬 마우스용 자판 사용", this, &SlipMenus::keypadWanted)
        ->setEnabled(screen_.policy.hasShortcuts);
}

void SlipMenus::fillForKeypad(QMenu &menu)
{
    addDeletions(menu, Keypad);
    menu.addAction("한라인 내리기", this, &SlipMenus::insertRow);
}

void SlipMenus::openForDays(const QPoint &at, PlacedRows placed)
{
    QMenu menu;
    for (int days = 1; days <= 15; ++days)
        menu.addAction(QString("%1 일").arg(days, 2), this, [this, days, placed] {
            const bool forAll = screen_.visit.orders.at(view_->row()).code.isEmpty();
            change([=](Orders &orders, int row) { orders.setDays(row, days, placed); });
            if (forAll) goTo(screen_.visit.orders.nextFree(), OrderColumn::Name);
        });
    menu.exec(at);
}

// ---- deleting

void SlipMenus::addDeletions(QMenu &menu, Place place)
{
    struct Deletion {
        QString text[2]; // in the slip's menu and in the keypad's; empty: not there
        std::function<void()> done;
    };
    const auto orders = [this](const Change &clear) {
        return [this, clear] {
            if (!screen_.visit.orders.at(view_->row()).code.isEmpty()) clearOrders(clear);
        };
    };
    const auto texts = [this](int which) {
        return [this, which] { change([which](Orders &orders, int) { orders.clearTexts(which); }); };
    };
    const auto oneText = [this] {
        if (screen_.visit.orders.at(view_->row()).isText())
            change([](Orders &orders, int row) { orders.clear(row); });
    };
    using O = Orders;
    const QList<QList<Deletion>> groups{
        {{{"해당 처방만 지우기", "해당 처방만 지우기"}, orders([](O &o, int row) { o.clear(row); })},
         {{"같은 분류 처방만 지우기", "같은 분류 처방만 지우기"}, [this] { clearClass(); }},
         {{"현재 부터 모든 처방 지우기", "현재부터 모든 처방 지우기"},
          orders([](O &o, int row) { o.clearOrders(row); })},
         {{"모든 처방 지우기", "모든 처방 지우기"}, orders([](O &o, int) { o.clearOrders(); })}},
        {{{"모든 처방,증상,증세 지우기", "모든 처방, 증상, 증세 지우기"}, [this] { clearAll(); }}},
        {{{"현 증상,증세,예진 지우기", "현 증상, 증세 지우기"}, oneText},
         {{"증상만 모두 지우기", ""}, texts(O::Symptom)},
         {{"", "증상만 모두 지우기"}, texts(O::Symptom | O::PreExam)},
         {{"증세만 모두 지우기", "증세만 모두 지우기"}, texts(O::Finding)},
         {{"예진만 모두 지우기", ""}, texts(O::PreExam)},
         {{"증상,증세 모두 지우기", ""}, texts(O::Symptom | O::Finding)},
         {{"증상,증세,예진 모두 지우기", ""}, texts(O::AllTexts)}}};
    for (const QList<Deletion> &group : groups) {
        for (const Deletion &deletion : group)
            if (!deletion.text[place].isEmpty()) menu.addAction(deletion.text[place], this, deletion.done);
        menu.addSeparator();
    }
}

// The row is free then, and the next code may come there.
void SlipMenus::clearOrders(const Change &clear)
{
    change(clear);
    goTo(view_->row(), OrderColumn::Code);
}

void SlipMenus::clearClass()
{
    const int itemClass = screen_.visit.orders.at(view_->row()).item.itemClass;
    if (itemClass && ask(ClassGroup::of(itemClass).name +
                             "을 삭제합니다...................\n\n\n 같은분류을 전부 삭제하려면 'Yes'.",
                         "삭제"))
        clearOrders([](Orders &orders, int row) { orders.clearClass(row); });
}

void SlipMenus::clearAll()
{
    if (!screen_.visit.isOpen() || !ask("모든 처방을 지웁니다.", "모든 처방 지우기")) return;
    change([](Orders &orders, int) { orders.clear(); });
    goTo(Orders::first, OrderColumn::Name);
}
