#include "visit/panes/picklists.h"

#include "look/fields.h"
#include "look/sheetview.h"
#include "platform/prompts.h"
#include "visit/itemlookup.h"
#include "visit/routines.h"

#include <QApplication>
#include <QKeyEvent>

PickList::PickList(const QList<Sheet::Column> &heads, const QList<Sheet::Column> &entries)
    : QSplitter(Qt::Vertical), heads_(heads), entries_(entries), headView_(new SheetView(&heads_)),
      entryView_(new SheetView(&entries_))
{
    addWidget(headView_);
    addWidget(entryView_);
    setSizes({200, 300});
    setFocusProxy(headView_);
    for (SheetView *view : {headView_, entryView_}) view->setSearched(Code);
    connect(entryView_, &SheetView::cellClicked, this, &PickList::pick);
    connect(entryView_, &SheetView::cellChosen, this, &PickList::pick);
}

void PickList::showEvent(QShowEvent *event)
{
    QSplitter::showEvent(event);
    if (!std::exchange(wasShown_, true)) read();
}

void PickList::forget()
{
    wasShown_ = isVisible();
    if (wasShown_) read();
}

// Who is used to double clicks doesn't get it twice.
void PickList::pick(int row)
{
    const QString code = entries_.text(row, picks_);
    if (code.isEmpty() || (row == clickedRow_ && !lastClick_.hasExpired(QApplication::doubleClickInterval())))
        return;
    clickedRow_ = row;
    lastClick_.start();
    emit picked(code);
}

static int appendRow(Sheet &sheet, const QStringList &texts)
{
    sheet.setRows(sheet.rows() + 1);
    for (int column = 1; column <= texts.size(); ++column)
        sheet.setText(sheet.rows(), column, texts[column - 1]);
    return sheet.rows();
}

// ---- libraries

static const Sheet::Column codeColumn{"Code", 68, Sheet::Latin};
static const Sheet::Column nameColumn{"명칭", 160, Sheet::Text, false, true};

LibraryList::LibraryList(Library::Kind kind)
    : PickList({{"Group", 68}, nameColumn}, {codeColumn, nameColumn}), kind_(kind)
{
    entryView_->setEmptyText("모음에 든 것이 없습니다.");
    headView_->setMouseTracking(true);
    connect(headView_, &SheetView::entered, this,
            [this](const QModelIndex &cell) { headView_->goTo(cell.row() + 1, Name); });
    connect(headView_, &SheetView::cellEntered, this, &LibraryList::showGroup);
    connect(headView_, &SheetView::cellClicked, this, &LibraryList::showGroup);
    connect(headView_, &SheetView::cellChosen, entryView_, qOverload<>(&QWidget::setFocus));
    if (Library::layout(kind).hasGroups) return;
    picks_ = Name;
    headView_->hide();
    setFocusProxy(entryView_);
}

void LibraryList::putSideBySide()
{
    setOrientation(Qt::Horizontal);
    heads_.setColumns({{"", 0}, {"Group", 60, Sheet::Text, false, true}});
}

void LibraryList::read()
{
    try {
        library_ = Library::read(kind_);
    } catch (const DbError &error) {
        return tell(error.text, {}, Sign::Warning);
    }
    const auto fill = [](Sheet &sheet, const QList<Library::Entry> &entries) {
        sheet.beginFill();
        sheet.clear();
        for (const Library::Entry &entry : entries) appendRow(sheet, {entry.code, entry.name});
        sheet.endFill();
    };
    fill(heads_, library_.groups);
    fill(entries_, library_.entries);
}

void LibraryList::showGroup(int row)
{
    for (int i = 0; i < library_.entries.size(); ++i)
        if (library_.entries[i].group.compare(heads_.text(row, Code), Qt::CaseInsensitive) == 0) {
            entryView_->goTo(i + 1, Code);
            return entryView_->scrollTo(entryView_->currentIndex(), QAbstractItemView::PositionAtTop);
        }
}

// ---- routines

RoutineList::RoutineList()
    : PickList({codeColumn, nameColumn, {"Group", 52}}, {{"수가,약품 코드", 68},
                                                         {"증상,증세,처치명", 130, Sheet::Text, false, true},
                                                         {"하루 총 용량", 52, Sheet::Number},
                                                         {"처방 일수", 40, Sheet::Number},
                                                         {"용법", 54},
                                                         {"청구에서 빼기", 60}})
{
    headView_->setEmptyText("약속처방이 없습니다.");
    connect(headView_, &SheetView::cellEntered, this, &RoutineList::showRoutine);
    connect(headView_, &SheetView::cellClicked, this, [this] { enterPicks_ = false; });
    connect(headView_, &SheetView::cellChosen, this, [this](int row) { pickRoutine(row, "*"); });
    connect(headView_, &SheetView::menuWanted, this, [this](int row) {
        enterPicks_ = true;
        pickRoutine(row, "**");
    });
    connect(headView_, &SheetView::keyPressed, this, [this](int row, int, QKeyEvent *key) {
        if (!isEnter(key)) return;
        key->accept();
        if (key->modifiers() & Qt::ControlModifier) return pickRoutine(row, "*");
        enterPicks_ ? pickRoutine(row, "**") : showRoutine(row);
    });
}

void RoutineList::putSideBySide()
{
    setOrientation(Qt::Horizontal);
    heads_.setColumns({{"Code", 56, Sheet::Latin}, {"명칭", 100, Sheet::Text, false, true}, {"", 0}});
}

void RoutineList::read()
{
    QList<Routine> routines;
    try {
        routines = Routine::list();
    } catch (const DbError &error) {
        return tell(error.text, "약속처방", Sign::Warning);
    }
    entries_.clear();
    heads_.beginFill();
    heads_.clear();
    for (const Routine &routine : std::as_const(routines))
        heads_.setTone(appendRow(heads_, {routine.key, routine.title, routine.group}), Tone::Past);
    heads_.endFill();
}

void RoutineList::showRoutine(int row)
{
    entries_.clear();
    if (row < 1) return;
    Routine routine;
    QList<OrderLine> lines;
    try {
        routine = Routine::load(heads_.text(row, Code));
        ItemLookup master{Visit()}; // the stored names lack the end of long ones
        for (const SlipLine &stored : std::as_const(routine.lines))
            master.complete(lines.emplace_back(stored));
    } catch (const DbError &error) {
        return tell(error.text, "약속처방", Sign::Warning);
    }
    const auto amount = [](float value) { return value > 0 ? QString::number(value) : QString(); };
    for (const OrderLine &line : std::as_const(lines))
        appendRow(entries_, {line.code, line.name, amount(line.dose), amount(line.days), line.usage,
                             line.notClaimed ? "V" : ""});
    for (qsizetype i = 0; i < routine.diagnoses.size(); ++i)
        entries_.setTone(appendRow(entries_, {routine.diagnoses[i], routine.diagnosisNames[i]}), Tone::Past);
}

void RoutineList::pickRoutine(int row, const QString &stars)
{
    if (row >= 1) emit picked(stars + heads_.text(row, Code));
}
