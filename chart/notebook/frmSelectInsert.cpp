#include "chart/notebook/frmSelectInsert.h"

#include "chart/notebook/libraryedit.h"
#include "foundation/dialogs/FrmMediList.h"
#include "foundation/dialogs/frmDisSearch.h"
#include "foundation/telling.h"
#include "look/sheetview.h"
#include "look/theme.h"
#include "platform/sametext.h"

#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QShortcut>
#include <QTabBar>

namespace
{
enum Column { Code = 1, Name };
} // namespace

static Sheet columns(const QString &code, int width)
{
    return Sheet({{code, width, Sheet::Latin, true}, {"명칭", 120, Sheet::Text, true, true}});
}

frmSelectInsert::frmSelectInsert(QWidget *window)
    : Dialog("모음장 등록", window), kinds_(new QTabBar),
      hint_(new QLabel), groups_{columns("Group", 60)}, entries_{columns("Code", 90)}
{
    const char *keys[] = {"Ctrl+H", "Ctrl+P", "Ctrl+D", "Ctrl+M"}; // those of their pages
    for (const Library::Kind kind : Library::kinds) {
        kinds_->addTab(QString("%1 (%2)").arg(Library::layout(kind).title, keys[kind]));
        new QShortcut(QKeySequence(keys[kind]), this, this, [this, kind] { turnTo(kind); });
    }
    kinds_->setFocusPolicy(Qt::NoFocus);
    connect(kinds_, &QTabBar::currentChanged, this, [this](int kind) {
        if (kind != kind_) turnTo(Library::Kind(kind));
    });
    auto *lists = new QHBoxLayout;
    lists->addWidget(makeView(groups_), 1);
    lists->addWidget(makeView(entries_), 2);
    groups_.blank.group = Library::heads;
    entries_.view->setEmptyText("왼쪽에서 Group을 고르거나 새로 만드세요.");
    connect(groups_.view, &SheetView::cellEntered, this, &frmSelectInsert::showGroup);
    body()->addWidget(kinds_);
    body()->addLayout(lists, 1);
    body()->addWidget(hint_);

    QPushButton *removal =
        addButton("삭제 (F12)", [this] { remove(groups_.view->hasFocus() ? groups_ : entries_); });
    removal->setFocusPolicy(Qt::NoFocus); // it is for the list that has the keys
    Theme::mark(removal, "role", "danger");
    addWayOut("닫기 (Esc)");
    resize(760, 520);
}

QWidget *frmSelectInsert::makeView(List &list)
{
    list.view = new SheetView(&list.sheet);
    list.view->setFramed(true);
    list.view->setContinued(Name);
    list.view->walk = [this, &list](int row, int column, bool back) { walk(list, row, column, back); };
    connect(&list.sheet, &Sheet::edited, this,
            [this, &list](int row, int column) { take(list, row, column); });
    connect(this, &Dialog::ending, list.view, &SheetView::finishEditing);
    connect(list.view, &SheetView::cellEntered, this, [&list] { list.next.reset(); });
    connect(list.view, &SheetView::keyPressed, this, [this, &list](int, int, QKeyEvent *key) {
        if (key->key() != Qt::Key_Delete || list.view->isEditing()) return;
        key->accept();
        remove(list);
    });
    return list.view;
}

// ---- showing

int frmSelectInsert::List::rowOf(const QString &code) const
{
    const auto found =
        std::ranges::find_if(entries, [&](const auto &entry) { return sameText(entry.code, code); });
    return int(found - entries.begin()) + 1;
}

void frmSelectInsert::List::fill(const QList<Library::Entry> &shown)
{
    entries = shown;
    QList<QStringList> rows;
    for (const Library::Entry &entry : shown) rows += QStringList{entry.code, entry.name};
    rows += QStringList{"", ""};
    sheet.setTexts(rows);
}

void frmSelectInsert::turnTo(Library::Kind kind)
{
    for (const List *list : {&groups_, &entries_}) list->view->finishEditing();
    kind_ = kind;
    kinds_->setCurrentIndex(kind);
    const bool hasGroups = Library::layout(kind).hasGroups;
    groups_.view->setVisible(hasGroups);
    groups_.fill({});
    hint_->setText(hasGroups ? "맨 아래 빈 줄에 입력하면 바로 저장됩니다. 코드는 ? 로 찾습니다."
                             : "맨 아래 빈 줄에 약어와 내용을 입력하면 바로 저장됩니다.");
    read();
    (hasGroups ? groups_ : entries_).view->setFocus();
}

void frmSelectInsert::read()
{
    const QString group = groups_.at(groups_.view->row()).code;
    if (!telling([this] { library_ = Library::read(kind_); })) library_ = {};
    // Another workstation may have removed a group while an entry was put into it here.
    QList<Library::Entry> groups = library_.groups;
    for (const Library::Entry &entry : std::as_const(library_.entries))
        if (std::ranges::none_of(groups,
                                 [&](const auto &known) { return sameText(known.code, entry.group); }))
            groups += {entry.group, {}, Library::heads};
    groups_.fill(groups);
    groups_.view->goTo(group.isEmpty() ? 1 : groups_.rowOf(group), Code);
    showGroup();
}

void frmSelectInsert::showGroup()
{
    const QString group = entries_.blank.group = groups_.at(groups_.view->row()).code;
    QList<Library::Entry> entries = library_.entries;
    entries.removeIf([&](const Library::Entry &entry) { return !sameText(entry.group, group); });
    entries_.fill(entries);
    if (Library::layout(kind_).hasGroups && group.isEmpty()) return entries_.sheet.clear();
    entries_.view->goTo(entries_.sheet.rows(), Code);
}

// Behind a group come its entries.
void frmSelectInsert::walk(List &list, int row, int column, bool back)
{
    const bool isGroups = &list == &groups_;
    if (const auto next = std::exchange(list.next, {})) return list.view->goTo(next->y(), next->x());
    if (row >= 1 && column == (back ? Name : Code)) return list.view->goTo(row, back ? Code : Name);
    if (back && !isGroups && groups_.view->isVisible()) return groups_.view->setFocus();
    if (!back && isGroups && entries_.sheet.rows()) return entries_.view->setFocus();
    list.view->goTo(std::clamp(row + (back ? -1 : 1), 1, std::max(1, list.sheet.rows())), Code);
}

// ---- changing

void frmSelectInsert::take(List &list, int row, int column)
{
    const Library::Entry before = list.at(row);
    Library::Entry entry{list.sheet.text(row, Code).trimmed().toUpper(), list.sheet.text(row, Name).trimmed(),
                         before.group};
    const bool isNew = before.code.isEmpty();
    const bool hasMaster = Library::layout(kind_).hasGroups && !entry.isGroup();
    const bool isLookedUp = hasMaster && (isNew || column == Code) && !entry.code.isEmpty();
    if (isLookedUp && entry.code.startsWith('?')) {
        entry.code = searched(entry.code).value_or(QString());
        if (entry.code.isEmpty()) {
            list.sheet.setText(row, Code, before.code);
            list.next = {Code, row};
            return;
        }
    }
    if (isNew && !isLookedUp && (entry.code.isEmpty() || entry.name.isEmpty())) {
        list.next = {entry.code.isEmpty() ? Code : Name, row};
        return;
    }

    const bool isStored = change([&] {
        const QString ownName = isNew ? entry.name : QString();
        if (isLookedUp) entry = masterEntry(kind_, entry.code, entry.group);
        if (!ownName.isEmpty()) entry.name = ownName;
        storeInLibrary(kind_, before, entry);
    });
    if (isStored) {
        list.view->goTo(list.rowOf(entry.code), isNew ? Name : column);
        if (isNew && !entry.isGroup()) list.next = {Code, list.sheet.rows()};
        return;
    }
    // What was typed for a new one waits for its correction; a stored one shows what is stored.
    if (!isNew) list.sheet.setText(row, column, column == Code ? before.code : before.name);
    list.next = {column, row};
}

std::optional<QString> frmSelectInsert::searched(const QString &typed)
{
    if (kind_ == Library::Diagnoses) return pick<frmDisSearch>(this, typed.mid(1));
    const auto item = pick<FrmMediList>(this, typed);
    return item ? std::optional(item->code) : std::nullopt;
}

void frmSelectInsert::remove(List &list)
{
    const int row = list.view->row();
    const Library::Entry entry = list.at(row);
    if (entry.code.isEmpty()) return;
    const QString what = entry.isGroup() ? QString("이 Group과 그 안의 %1개를").arg(entries_.entries.size())
                                         : QString("이 항목을");
    if (!ask(QString("%1 %2\n\n%3 삭제합니다.").arg(entry.code, entry.name, what), "삭제")) return;
    if (change([&] { removeFromLibrary(kind_, entry); }))
        list.view->goTo(std::min(row, list.sheet.rows()), Code);
}

bool frmSelectInsert::change(const std::function<void()> &step)
{
    if (!telling(step)) return false;
    read();
    emit changed(kind_);
    return true;
}
