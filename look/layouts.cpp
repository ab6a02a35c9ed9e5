#include "look/layouts.h"

#include "look/commandbar.h"
#include "look/pane.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/prompts.h"

#include <QAction>
#include <QEvent>
#include <QFile>
#include <QMainWindow>
#include <QMenu>
#include <QMenuBar>

// ---- the file of places: two lines for each pane, its name and "1 ,0     ,0     ,11100 ,10200 ": whether it
// is shown, left, top, width and height in twentieths of a point, 15 to a pixel

static const int twips = 15;
static const QString windowSize = "창 크기"; // so that the layout fits other screens too

static QStringList placeLines(const QString &name, const QRectF &place, bool shown)
{
    QString line = shown ? "1 " : "0 ";
    for (const qreal value : {place.x(), place.y(), place.width(), place.height()})
        line += ',' + QString::number(qRound(value * twips)).leftJustified(6, ' ', true);
    return {'<' + name, line};
}

static Arrangement::Place placeOf(const QString &name, const QString &line)
{
    const auto number = [&](int from) { return leadingNumber(line.mid(from, 6)) / twips; };
    return {name.mid(1), {number(3), number(10), number(17), number(24)}, leadingNumber(line.left(2)) == 1};
}

// ---- menus

Layouts::Layouts(QMainWindow *window, PaneArea *area, CommandBar *bar, const Table &table)
    : QObject(window), window_(window), area_(area), bar_(bar), table_(table)
{
    always_ = option("대기자 계속 읽기");
    protect_ = option("화면보호");
    lock_ = option("화면고정");
    background_ = option("배경색 설정");
    font_ = option("폰트    설정");
    hideMenu_ = option("메뉴타이틀 감추기");
    hideBar_ = option("버튼타이틀 감추기");
    barOnTop_ = option("버튼타이틀 항상 위로 보이기", true);
    barAtBottom_ = option("버튼타이틀 항상 아래로 보이기");
    for (int n = 0; n <= 9; ++n) layouts_ += option(QString("화면설정 %1").arg(n), n == 0);
    for (const auto &[caption, id] : table.buttons) {
        buttons_ += option(caption, true);
        buttons_.last()->setVisible(!id.isEmpty()); // a command that is gone keeps its line in the files
    }
    for (int size = 16; size <= 32; ++size) sizes_ += option(QString("%1 * %1").arg(size));

    // Of each of these groups at most one is chosen.
    const QList<QList<QAction *>> groups{
        {hideMenu_, hideBar_}, {barOnTop_, barAtBottom_}, {background_, font_}, sizes_};
    for (const QList<QAction *> &group : groups)
        for (QAction *chosen : group)
            connect(chosen, &QAction::triggered, this, [this, group, chosen] {
                for (QAction *other : group) other->setChecked(other == chosen && chosen->isChecked());
                if (group.contains(barOnTop_)) chosen->setChecked(true);
                applyOptions();
            });
    for (QAction *simple : QList<QAction *>{protect_, lock_} + buttons_)
        connect(simple, &QAction::triggered, this, &Layouts::applyOptions);

    connect(area, &PaneArea::rearranged, this, [this] { isFirst_ = false; });
    area->installEventFilter(this);
}

QAction *Layouts::option(const QString &text, bool on)
{
    auto *action = new QAction(text, this);
    action->setCheckable(true);
    action->setChecked(on);
    return action;
}

// The patient is always there.
bool Layouts::isAlways(const QString &pane) const
{
    return pane == table_.panes.first() || table_.always.contains(pane);
}

void Layouts::show(const QString &pane) { showPane(pane, true); }

void Layouts::showPane(const QString &name, bool shown)
{
    area_->setShown(area_->pane(name), shown || isAlways(name));
    fitFirst();
}

void Layouts::fillPaneMenu(QMenu *menu)
{
    // The marks of the submenus show and hide; the lines below them bring a pane to the front.
    const auto add = [&](const QString &title, const QStringList &names) {
        QMenu *marks = menu->addMenu(title);
        for (const QString &name : names) {
            QAction *mark = marks->addAction(name);
            mark->setCheckable(true);
            connect(mark, &QAction::triggered, this, [this, name](bool on) { showPane(name, on); });
            connect(marks, &QMenu::aboutToShow, mark,
                    [this, mark, name] { mark->setChecked(area_->isShown(area_->pane(name))); });
        }
    };
    add("기본 폼", table_.panes);
    add("보조 폼", table_.furtherPanes);
    int number = 0;
    for (const QStringList &names : {table_.panes, table_.furtherPanes}) {
        menu->addSeparator();
        for (const QString &name : names) {
            QAction *front = menu->addAction(name, this, [this, name] { showPane(name, true); });
            if (++number <= 9) front->setShortcut(QKeySequence(Qt::ALT | Qt::Key(Qt::Key_0 + number)));
            window_->addAction(front); // the keys also work while the menu is hidden
        }
    }
}

void Layouts::fillLayoutMenu(QMenu *menu)
{
    for (int n = 0; n <= 9; ++n) {
        menu->addAction(layouts_[n]);
        connect(layouts_[n], &QAction::triggered, this, [this, n] {
            const auto before = std::find_if(layouts_.begin(), layouts_.end(), [&](const QAction *layout) {
                return layout != layouts_[n] && layout->isChecked();
            });
            const bool loaded = load(n);
            if (before != layouts_.end()) (*before)->setChecked(!loaded);
            layouts_[n]->setChecked(loaded || before == layouts_.end());
        });
    }
    menu->addSeparator();
    menu->addAction("화면설정 저장", this, &Layouts::saveAsked);
}

void Layouts::fillOptionMenu(QMenu *menu)
{
    menu->addActions({always_, protect_, lock_});
    menu->addSeparator();
    menu->addActions({background_, font_});
    menu->addSeparator();
    QMenu *buttons = menu->addMenu("버튼    설정");
    QMenu *titles = buttons->addMenu("버튼 타이틀");
    if (table_.menuHides) titles->addAction(hideMenu_);
    titles->addActions({hideBar_, barOnTop_, barAtBottom_});
    buttons->addMenu("버튼 크기")->addActions(sizes_);
    buttons->addSeparator();
    buttons->addActions(buttons_);
    menu->addSeparator();
}

// ---- what the options do

bool Layouts::protectsScreen() const { return protect_->isChecked(); }

void Layouts::applyOptions()
{
    area_->setLocked(lock_->isChecked());
    // Taken out, since a menu that is only invisible keeps its Alt key from the button that stands for it.
    for (QAction *menu : std::as_const(menus_)) {
        window_->menuBar()->removeAction(menu);
        if (!hideMenu_->isChecked() || menu->property("apart").toBool()) window_->menuBar()->addAction(menu);
    }
    window_->addToolBar(barAtBottom_->isChecked() ? Qt::BottomToolBarArea : Qt::TopToolBarArea, bar_);
    bar_->setMenusShown(hideMenu_->isChecked());
    bar_->setVisible(!hideBar_->isChecked());
    for (int i = 0; i < buttons_.size(); ++i)
        bar_->setButtonShown(table_.buttons[i].second, buttons_[i]->isChecked());
    const auto size =
        std::find_if(sizes_.begin(), sizes_.end(), [](const QAction *s) { return s->isChecked(); });
    bar_->setPictureSize(size == sizes_.end() ? 0 : 16 + int(size - sizes_.begin()));
    emit protectionChanged(protectsScreen());
    emit colouringChanged(background_->isChecked());
}

// The order of the option file.
QList<QAction *> Layouts::options() const
{
    QList<QAction *> options{always_, protect_, lock_};
    if (table_.menuHides) options += hideMenu_;
    return options + QList<QAction *>{hideBar_, barOnTop_, barAtBottom_} + buttons_;
}

// ---- files

QString Layouts::fileOf(int number, const QString &ending) const
{
    return QString("%1%2.%3").arg(table_.file).arg(number).arg(ending);
}

void Layouts::start(First first)
{
    for (const QString &name : table_.panes + table_.furtherPanes)
        if (!area_->pane(name)) qFatal("The layout names a pane that the window lacks: %s", qPrintable(name));
    first_ = std::move(first);
    menus_ = window_->menuBar()->actions();
    load(0);
}

// Until the user arranges the panes himself, they fit the window whatever its size. What he closed stays so.
void Layouts::fitFirst()
{
    if (!isFirst_) return;
    Arrangement fitted = first_(*area_);
    for (Arrangement::Place &place : fitted.panes)
        if (const Pane *pane = area_->pane(place.name)) place.shown = area_->isShown(pane);
    area_->arrange(fitted);
}

bool Layouts::eventFilter(QObject *area, QEvent *event)
{
    if (event->type() == QEvent::Resize) fitFirst();
    return QObject::eventFilter(area, event);
}

bool Layouts::load(int number)
{
    const std::optional<Arrangement> saved = readPlaces(number);
    if (!saved && number != 0) return false;
    if (saved) readOptions(number);
    isFirst_ = !saved;
    applyOptions();
    area_->setMaximised(nullptr);
    area_->arrange(saved ? *saved : first_(*area_));
    return true;
}

void Layouts::readOptions(int number)
{
    const QStringList options = readLines(fileOf(number, "ini"));
    if (options.isEmpty()) return;
    const QList<QAction *> marks = this->options();
    for (int i = 0; i < qMin(marks.size(), options.size()); ++i)
        marks[i]->setChecked(leadingNumber(options[i]) != 0);
    const QString size = options.value(marks.size());
    for (int i = 0; i < sizes_.size(); ++i)
        sizes_[i]->setChecked(!size.isEmpty() && leadingNumber(size) == i);
}

// Panes that the file doesn't name are closed.
std::optional<Arrangement> Layouts::readPlaces(int number) const
{
    const QStringList lines = readLines(fileOf(number, "nfm"));
    QMap<QString, Arrangement::Place> places;
    for (int i = 0; i + 1 < lines.size(); i += 2) {
        const Arrangement::Place place = placeOf(lines[i], lines[i + 1]);
        places[place.name.toUpper()] = place;
    }
    Arrangement arrangement{places.value(windowSize).place.size()};
    QRectF taken; // older files don't say how large the window was
    for (const Pane *pane : area_->panes()) {
        Arrangement::Place place = places.value(pane->name().toUpper(), {pane->name(), {}, false});
        place.shown |= isAlways(pane->name());
        if (place.shown) taken |= place.place;
        arrangement.panes += place;
    }
    if (arrangement.area.isEmpty()) arrangement.area = {taken.right(), taken.bottom()};
    return arrangement.area.isEmpty() ? std::nullopt : std::optional(arrangement);
}

bool Layouts::save(int number) const
{
    const Arrangement now = area_->arrangement();
    QStringList places;
    for (const QString &name : table_.panes + table_.furtherPanes) {
        Arrangement::Place place{name, {}, false};
        for (const Arrangement::Place &known : now.panes)
            if (known.name == name) place = known;
        places += placeLines(name, place.place, place.shown);
    }
    places += placeLines(windowSize, QRectF({}, now.area), false);

    QStringList marks;
    for (const QAction *mark : options()) marks += mark->isChecked() ? "1" : "0";
    for (int i = 0; i < sizes_.size(); ++i)
        if (sizes_[i]->isChecked()) marks += QString::number(i);
    return writeLines(fileOf(number, "nfm"), places) && writeLines(fileOf(number, "ini"), marks);
}

void Layouts::saveAsked()
{
    const auto answer = askCode("어떤 이름으로  화면양식을 저장할까요?\n\n"
                                "이화면을 기본화면으로 설정 할려면 '0'를 입력하세요",
                                "화면양식 저장");
    const QString number = answer.value_or(QString()).trimmed();
    if (number.size() != 1 || number < "0" || number > "9") return;
    if (!save(number.toInt())) tell("화면양식을 저장하지 못하였습니다.", "화면양식 저장", Sign::Warning);
}
