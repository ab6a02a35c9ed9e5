#include "chart/notebook/frmChtSelect.h"

#include "chart/notebook/capturepage.h"
#include "chart/notebook/frmSelectInsert.h"
#include "chart/notebook/orderclick.h"
#include "look/sheetview.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "visit/panes/errorlist.h"
#include "visit/panes/labpanel.h"
#include "visit/panes/pastvisitlist.h"
#include "visit/panes/picklists.h"
#include "visit/panes/visitonscreen.h"

#include <QMenu>
#include <QPushButton>
#include <QStackedWidget>
#include <QTabBar>
#include <QVBoxLayout>

// As in the command bar, the key stands over the name.
static const struct {
    const char *tab, *tip;
} pages[frmChtSelect::Pages] = {
    {"S\n과거", "과거슬립 (Ctrl+S)"},
    {"H\n병력", "History 모음 (Ctrl+H)"},
    {"P\n증상", "P/I 모음 (Ctrl+P)"},
    {"D\n병명", "병명모음 (Ctrl+D)"},
    {"M\n수가", "수가모음 (Ctrl+M)"},
    {"R\n약속", "약속처방 (Ctrl+R)\n더블클릭, Ctrl+Enter: 풀어서 입력\n오른쪽 클릭: 한 줄로 입력"},
    {"E\n에러", "청구에러 (Ctrl+E)"},
    {"O\n검사", "검사의뢰 (Ctrl+O)\n클릭, Enter: 지시하거나 취소"},
    {"T\n결과", "검사결과 (Ctrl+T)"},
    {"C\n영상", "영상 켑쳐 (Ctrl+C)"},
};

static frmChtSelect::Page pageOf(Library::Kind kind)
{
    return frmChtSelect::Page(frmChtSelect::HistoryLines + int(kind));
}

frmChtSelect::frmChtSelect(VisitOnScreen &screen, const AdmissionEntry &enterAdmission)
    : Pane("모음장"), screen_(screen), SelectTab(new QTabBar), stack_(new QStackedWidget),
      list_(new PastVisitList), shares_{{Diagnoses, 32}, {Items, 32}, {Routines, 46}}
{
    SelectTab->setProperty("keyed", true);
    SelectTab->setFocusPolicy(Qt::NoFocus);
    auto *content = new QWidget;
    auto *layout = new QVBoxLayout(content);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(SelectTab);
    layout->addWidget(stack_, 1);
    setContent(content);

    addPage(list_);
    list_->addMenus(this);
    for (QPushButton *menu : head()->findChildren<QPushButton *>()) commands_.insert(Past, menu);
    list_->isProtected = [this] { return screen_.isProtected; };
    list_->markProtectionOf(screen);
    connect(list_, &PastVisitList::chosen, this, &frmChtSelect::chosen);

    addLibraries();
    addErrors(enterAdmission);
    addOrderPanel();
    auto *camera = new CapturePage(screen);
    addPage(camera);
    connect(camera, &CapturePage::saved, this, &frmChtSelect::readPast);

    connect(SelectTab, &QTabBar::currentChanged, this, [this](int tab) {
        if (tab != page()) SelectTab_Click_Public(Page(tab));
    });
    connect(&screen, &VisitOnScreen::opened, this, [this] {
        readPast();
        if (screen_.visit.isOpen()) SelectTab_Click_Public(Past, true);
    });
    SelectTab_Click_Public(Past, true);
}

// ---- the pages

void frmChtSelect::addPage(QWidget *page)
{
    const int number = stack_->addWidget(page);
    SelectTab->addTab(pages[number].tab);
    SelectTab->setTabToolTip(number, pages[number].tip);
}

void frmChtSelect::addLibraries()
{
    QPushButton *edit = addCommand("모음장 등록");
    edit->setToolTip("Shift+F8");
    connect(edit, &QPushButton::clicked, this, &frmChtSelect::openEditor);
    for (const Library::Kind kind : Library::kinds) {
        picks_[pageOf(kind)] = new LibraryList(kind);
        commands_.insert(pageOf(kind), edit);
    }
    picks_[Routines] = new RoutineList;

    for (const auto &[page, list] : picks_.asKeyValueRange()) {
        list->putSideBySide();
        addPage(list);
        connect(list, &PickList::picked, this, [this, page = page](const QString &text) {
            if (page == HistoryLines)
                emit written('/' + text);
            else
                page == Phrases ? emit written(text) : emit picked(text);
        });
        connect(list, &QSplitter::splitterMoved, this, [this, page = page, list = list] {
            const QList<int> sizes = list->sizes();
            shares_[page] = 100 * sizes[0] / std::max(1, sizes[0] + sizes[1]);
        });
    }
}

void frmChtSelect::addErrors(const AdmissionEntry &enterAdmission)
{
    auto *errors = new ErrorList(screen_, enterAdmission);
    errors->isNamedForReview = true;
    addPage(errors);
    connect(errors, &ErrorList::wanted, this, [this] { SelectTab_Click_Public(Errors); });
    connect(errors, &ErrorList::chosen, this, &frmChtSelect::visitWanted);

    QPushButton *button = addCommand("청구에러 (Alt+M)", Qt::ALT | Qt::Key_M);
    commands_.insert(Errors, button);
    connect(button, &QPushButton::clicked, this, [errors, button] {
        QMenu menu;
        errors->fillMenu(menu);
        menu.exec(button->mapToGlobal(QPoint(0, button->height())));
    });
}

void frmChtSelect::addOrderPanel()
{
    addPage(lab_ = new LabPanel(screen_));
    addPage(lab_->resultView());
    connect(lab_, &LabPanel::itemClicked, this, [this](const BoardItem &item) {
        if (mayOrder() && LabSpread_Click_Public(screen_, item, this)) emit boardsChanged();
    });
}

frmChtSelect::Page frmChtSelect::page() const { return Page(stack_->currentIndex()); }
QWidget *frmChtSelect::pageWidget(Page page) const { return stack_->widget(page); }

void frmChtSelect::SelectTab_Click_Public(Page page, bool noFocus)
{
    // A page that goes out of sight with the keys would pass them on through the other panes.
    const bool hadKeys = stack_->isAncestorOf(window()->focusWidget());
    if (hadKeys) SelectTab->setFocus();
    QWidget *shown = pageWidget(page);
    stack_->setCurrentWidget(shown);
    stack_->parentWidget()->setFocusProxy(shown);
    SelectTab->setCurrentIndex(page);
    for (QPushButton *command : std::as_const(commands_))
        command->setVisible(commands_.contains(page, command));
    if (page == Results) LabAll_Search(); // a department may have finished meanwhile
    if (noFocus && !hadKeys) return;
    QWidget *last = shown->focusWidget(); // the doctor goes on where she was
    (last && last->isEnabled() ? last : shown)->setFocus();
}

// ---- reading

void frmChtSelect::read()
{
    const Reading reading;
    readPast();
    LabAll_Search();
}

void frmChtSelect::readPast()
{
    const Visit &visit = screen_.visit;
    list_->open(visit.isOpen() ? visit.chtNo() : QString(), visit.ymd);
    setReport(elsewhere());
}

// Where else the patient was on this day.
QString frmChtSelect::elsewhere() const
{
    try {
        return otherDepartments(screen_.visit.chtNo(), screen_.visit.ymd);
    } catch (const DbError &error) {
        return error.text;
    }
}

void frmChtSelect::LabAll_Search() { lab_->read(); }
void frmChtSelect::Routine_Search() { picks_[Routines]->forget(); }

void frmChtSelect::Form_Clear()
{
    for (PickList *list : std::as_const(picks_)) list->forget();
    if (editor_ && editor_->isVisible()) editor_->read();
    read();
}

void frmChtSelect::openEditor()
{
    if (!editor_) {
        editor_ = new frmSelectInsert(window());
        connect(editor_, &frmSelectInsert::changed, this,
                [this](Library::Kind kind) { picks_[pageOf(kind)]->forget(); });
    }
    const bool isLibrary = page() >= HistoryLines && page() <= Items;
    if (isLibrary || !editor_->isVisible())
        editor_->turnTo(isLibrary ? Library::Kind(page() - HistoryLines) : Library::HistoryLines);
    editor_->show();
    editor_->activateWindow();
}

// ---- options

static const char splitFile[] = "select.ini";           // a line for each split page
static const char sectionFile[] = "labpaneloption.ini"; // 1 laboratory, 2 X-ray, 3 physiotherapy

void frmChtSelect::readOptions()
{
    QStringList lines = readLines(splitFile);
    for (auto [page, share] : shares_.asKeyValueRange()) {
        const double kept = lines.isEmpty() ? 0 : leadingNumber(lines.takeFirst());
        if (kept >= 1 && kept <= 99) share = int(kept);
        picks_[page]->setSizes({share * 100, (100 - share) * 100});
    }
    const double section = leadingNumber(readLines(sectionFile).value(0));
    for (const Board board : allBoards)
        if (section == int(board)) lab_->showSection(board);
}

void frmChtSelect::writeOptions() const
{
    QStringList lines;
    for (const int share : shares_) lines += QString::number(share);
    writeLines(splitFile, lines);
    writeLines(sectionFile, {QString::number(int(lab_->section()))});
}
