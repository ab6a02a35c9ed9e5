#include "visit/panes/usagepages.h"

#include "foundation/codes.h"
#include "foundation/records/usage.h"
#include "foundation/settings.h"
#include "look/sheetview.h"
#include "platform/prompts.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QScopedValueRollback>
#include <algorithm>

static const char *const noCode = "00000";

static QString keysOf(const QString &code) { return code.leftJustified(5, '0', true).replace(' ', '0'); }

// ---- choosing

UsagePage::UsagePage(const QString &code)
    : keys_(keysOf(code)), memoSheet_({{"코드", 60}, {"용법 모음장", 160, Sheet::Text, false, true}}),
      memoView_(new SheetView(&memoSheet_)), code_(new QLabel)
{
    static const char *const titles[positions] = {"1.투여횟수", "2.처방용법", "3.처방용법", "4.매식 간,후,전",
                                                  "5.복용 시간"};
    auto *lists = new QHBoxLayout;
    for (int i = 0; i < positions; ++i) {
        lists_[i].setColumns({{titles[i], 60, Sheet::Text, false, true}});
        views_[i] = new SheetView(&lists_[i]);
        views_[i]->setFramed(true);
        views_[i]->setMinimumWidth(i == 1 || i == 2 ? 176 : 150);
        lists->addWidget(views_[i], i == 1 || i == 2 ? 4 : 3);
        connect(views_[i], &SheetView::cellEntered, this, [this, i](int row) {
            keys_[i] = lists_[i].text(row, 1).at(0);
            showCode();
        });
        connect(views_[i], &SheetView::cellChosen, this,
                [this, i] { i + 1 < positions ? views_[i + 1]->setFocus() : emit chosen(this->code()); });
    }
    code_->setProperty("role", "large");

    auto *memos = new QVBoxLayout;
    auto *buttons = new QHBoxLayout;
    const auto button = [&](const QString &text, const QKeySequence &key, auto done) {
        auto *button = new QPushButton(text);
        button->setFocusPolicy(Qt::NoFocus);
        button->setShortcut(key);
        button->setToolTip(key.toString());
        connect(button, &QPushButton::clicked, this, done);
        buttons->addWidget(button);
    };
    button("지우기", Qt::CTRL | Qt::Key_Delete, [this] { removeMemo(); });
    button("저  장", Qt::CTRL | Qt::Key_S, [this] { storeMemo(); });
    button("확  인", {}, [this] { takeMemo(memoView_->row()); });
    memoView_->setFramed(true);
    memoView_->setRowHeads(true); // the number by which it is typed
    memoView_->setMinimumWidth(290);
    memos->addWidget(memoView_, 1);
    memos->addLayout(buttons);
    connect(memoView_, &SheetView::cellChosen, this, &UsagePage::takeMemo);
    connect(memoView_, &SheetView::cellClicked, this, &UsagePage::follow);
    connect(memoView_, &SheetView::cellEntered, this, &UsagePage::follow);

    auto *right = new QVBoxLayout;
    right->addWidget(code_);
    right->addLayout(lists, 1);
    right->setSpacing(8);
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 12, 0, 0);
    layout->setSpacing(12);
    layout->addLayout(memos);
    layout->addLayout(right, 1);
    setMinimumHeight(440);
    setFocusProxy(memoView_);

    readLists();
    readMemos();
}

void UsagePage::readLists()
{
    for (int i = 0; i < positions; ++i) {
        // A key without a text isn't offered, but 0 is: it stands for nothing. The order's own stays too.
        const QChar key = keys_[i];
        const auto isOwn = [key](const QString &line) { return line.startsWith(key); };
        QStringList lines;
        for (const QString &line : UsageTable(i + 1))
            if (line.startsWith('0') || !line.mid(3).trimmed().isEmpty()) lines += line;
        if (std::none_of(lines.begin(), lines.end(), isOwn)) lines += QString(key) + '.';
        lists_[i].beginFill();
        lists_[i].setRows(int(lines.size()));
        for (int row = 1; row <= lines.size(); ++row) lists_[i].setText(row, 1, lines[row - 1]);
        lists_[i].endFill();
        views_[i]->goTo(int(std::find_if(lines.begin(), lines.end(), isOwn) - lines.begin()) + 1, 1);
    }
}

QString UsagePage::code() const { return keys_ == noCode ? QString() : keys_; }

// The lists have their height only now.
void UsagePage::showEvent(QShowEvent *)
{
    for (SheetView *view : views_) view->scrollTo(view->currentIndex());
    memoView_->scrollTo(memoView_->currentIndex());
}

void UsagePage::showCode()
{
    const QString now = code();
    code_->setText(now.isEmpty() ? " " : now + "  " + ExpandOrderModifier(now, ItemClass::OralDrug, 0));
}

// ---- ready combinations

void UsagePage::readMemos()
{
    if (!memos_.load()) tell("용법 모음장을 읽지 못했습니다.", {}, Sign::Warning);
    showMemos();
    const auto now = std::find_if(memos_.memos.begin(), memos_.memos.end(),
                                  [this](const UsageMemo &memo) { return memo.code == code(); });
    const QScopedValueRollback filling(filling_, true);
    if (memoSheet_.rows())
        memoView_->goTo(now == memos_.memos.end() ? 1 : int(now - memos_.memos.begin()) + 1, 1);
}

void UsagePage::showMemos()
{
    const QScopedValueRollback filling(filling_, true);
    memoSheet_.setRows(int(memos_.memos.size()));
    for (int row = 1; row <= memoSheet_.rows(); ++row) {
        memoSheet_.setRowMark(row, QString::number(row));
        memoSheet_.setText(row, 1, memos_.memos[row - 1].code);
        memoSheet_.setText(row, 2, memos_.memos[row - 1].text);
    }
}

// The combination that the user points at is the one that the lists show, whichever button takes it.
void UsagePage::follow(int row)
{
    if (filling_ || row < 1) return;
    keys_ = keysOf(memoSheet_.text(row, 1));
    readLists();
}

void UsagePage::takeMemo(int row)
{
    if (row >= 1) emit chosen(memoSheet_.text(row, 1));
}

// It stays in the file until the list is saved.
void UsagePage::removeMemo()
{
    const int row = memoView_->row();
    if (row < 1) return;
    removed_ += memos_.memos.takeAt(row - 1).code;
    showMemos();
}

void UsagePage::storeMemo()
{
    const QString now = code();
    const bool isThere = std::any_of(memos_.memos.begin(), memos_.memos.end(),
                                     [&](const UsageMemo &memo) { return memo.code == now; });
    // Saving a removal doesn't bring back what the lists still show of it.
    const bool isRemoved = std::exchange(removed_, {}).contains(now);
    if (!now.isEmpty() && !isThere && !isRemoved)
        memos_.memos += {now, ExpandOrderModifier(now, ItemClass::OralDrug, 0)};
    if (!memos_.save()) tell("용법 모음장을 저장하지 못했습니다.", {}, Sign::Warning);
    readMemos();
}

// ---- editing the lists

enum { MealColumn = 3, MealChoices = 4 };

UsageFilesPage::UsageFilesPage()
    : sheet_({{"1 투여횟수", 170, Sheet::Text, true},
              {"2, 3 용법", 200, Sheet::Text, true, true},
              {"4 간,후,전", 170, Sheet::Text, true, false, {"", "매식 간", "매식 후", "매식 전"}},
              {"5 시간", 170, Sheet::Text, true}})
{
    auto *view = new SheetView(&sheet_);
    view->setFramed(true);
    view->setRowHeads(true);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 12, 0, 0);
    layout->addWidget(view);
    setFocusProxy(view);
    view->setEmptyText("용법 파일을 읽지 못했습니다.");
    read();
}

void UsageFilesPage::read()
{
    if (!files_.load()) return;
    sheet_.setRows(UsageFiles::keys);
    for (int row = 1; row <= UsageFiles::keys; ++row) {
        sheet_.setRowMark(row, UsageFiles::key(row - 1));
        for (int list = 0; list < sheet_.columns(); ++list)
            sheet_.setText(row, list + 1, files_.texts[list].value(row - 1));
        if (row <= MealChoices) sheet_.setKind(row, MealColumn, Sheet::Choice);
    }
}

void UsageFilesPage::save()
{
    if (Setup(Setting::UsageFolder).isEmpty()) return tell("설정 357에 경로를 확인하세요");
    for (int list = 0; list < sheet_.columns(); ++list)
        for (int row = 1; row <= sheet_.rows(); ++row)
            files_.texts[list][row - 1] = sheet_.text(row, list + 1).trimmed();
    if (!files_.save()) return tell("용법을 저장하지 못했습니다.", {}, Sign::Warning);
    LoadUsageTables();
    read();
    emit saved();
}
