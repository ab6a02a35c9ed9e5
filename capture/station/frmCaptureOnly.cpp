#include "capture/station/frmCaptureOnly.h"

#include "capture/report.h"
#include "capture/station/cameraview.h"
#include "capture/station/frmBookMark.h"
#include "capture/station/frmCaptureInset.h"
#include "capture/station/frmCaptureMemo.h"
#include "capture/station/frmCaptureReport.h"
#include "capture/station/frmChtNoSer.h"
#include "capture/station/frmDentalTitle.h"
#include "capture/station/frmPadientPic.h"
#include "capture/station/frmTitlePath.h"
#include "foundation/dialogs/frmPicShow.h"
#include "foundation/dialogs/frmSpreadPreview.h"
#include "look/choices.h"
#include "look/commandbar.h"
#include "look/commands.h"
#include "look/fields.h"
#include "look/pane.h"
#include "look/panearea.h"
#include "look/progress.h"
#include "platform/clock.h"
#include "platform/devices/scanner.h"
#include "platform/prompts.h"

#include <QActionGroup>
#include <QFontDialog>
#include <QKeyEvent>
#include <QMenu>
#include <QPushButton>
#include <QRadioButton>
#include <QScreen>
#include <QStackedWidget>
#include <QTimer>

static const QList<Command> stationCommands{
    {"save", {}, "켑쳐된 그림 저장하기", "F2", "저장"},
    {"search", {}, "환자이름으로 색인하여 BookMark로 표시", "F3", "환자색인"},
    {"categories", {}, "타이틀 목록에서 비교 그림 불러오기", "F4", "타이틀"},
    {"outside", {}, "CD 또는 다른 디렉토리에서 읽어오기", "F5", "CD 읽기"},
    {"bookmark", {}, "추가하기", "F6", "북마크 추가"},
    {},
    {"functions", {}, "추가기능(모드, 폰트, 선그리기, 문자쓰기 등)", "F7", "모드선택"},
    {"effects", {}, "사진 효과 주기", "F8", "효과주기"},
    {},
    {"report", {}, "소견서 출력화면 보기", "F9", "소견서"},
    {"print", {}, "프린터 출력", "F11", "출력"},
    {},
    {"connect", {}, "켑쳐모드로 전환 ", "Ctrl+1", "영상 켜기"},
    {"disconnect", {}, "수정모드로 전환", "Ctrl+2", "영상 끄기"},
    {"scan", {}, "스켄모드로 전환", "Ctrl+3", "스켄"},
    {},
    {"clear", {}, "화면만 지우기", "Ctrl+Del", "화면 지우기"},
    {"delete", {}, "선택된 그림화일 및 데이타베이스 까지 지우기 ", "Del", "그림 지우기"},
    {},
    {"close", {}, "기본 화면으로 돌아가기", "Alt+X", "돌아가기"},
};

static const QStringList modeTexts{"켑쳐 모드", "스켄 모드", "수정 모드"};
static const QStringList toolTexts{"일반    포인트",  "선       그리기", "직선    그리기",
                                   "사각형 그리기",   "타원    그리기",  "문 자     쓰 기",
                                   "부 분     확 대", "돋     보     기"};
static const QStringList effectTexts{"상하뒤집기", "좌우뒤집기", "흑백으로",
                                     "네거티브",   "선명하게",   "엠보싱"};

// They end up in the picture, and so are no part of the look.
static const struct {
    const char *name;
    QColor colour;
} pens[] = {{"적색", {192, 0, 0}},    {"주황", {255, 128, 0}},   {"노랑", {255, 255, 128}},
            {"초록", {0, 128, 0}},    {"파랑", {0, 0, 255}},     {"남색", {0, 0, 128}},
            {"보라", {128, 0, 128}},  {"백색", {255, 255, 255}}, {"검정", {0, 0, 0}},
            {"회색", {192, 192, 192}}};

frmCaptureOnly::frmCaptureOnly(const PictureOwner &owner, QWidget *mainForm)
    : mainForm_(mainForm), today_(Clock::today()), commands_(new Commands(this, stationCommands)),
      bookmarkWindow_(new frmBookMark(slots_, bookmarks_, this))
{
    auto *panes = new PaneArea;
    panes->add(work_ = makeWorkPane());
    panes->add(captures_ = makeSlotPane("켑쳐 그림", 1, CaptureSlots::lastCapture));
    panes->add(references_ = makeSlotPane("참고그림", CaptureSlots::firstReference, CaptureSlots::last));
    panes->arrange({{100, 100},
                    {{work_->name(), {0, 0, 56, 100}},
                     {captures_->name(), {56, 0, 44, 42}},
                     {references_->name(), {56, 42, 44, 58}}}});
    panes->setLocked(true);
    setCentralWidget(panes);
    makeCommands();

    slots_.holdsDrawing = [this] { return view_->holdsDrawing(); };
    connect(&slots_, &CaptureSlots::changed, this, &frmCaptureOnly::showSlots);
    connect(&slots_, &CaptureSlots::ownerChanged, this, &frmCaptureOnly::showOwner);
    connect(bookmarkWindow_, &frmBookMark::picked, this, &frmCaptureOnly::showInView);
    connect(bookmarkWindow_, &frmBookMark::comparisonWanted, this, &frmCaptureOnly::compare);
    slots_.setOwner(owner);

    setGeometry((mainForm ? mainForm->screen() : screen())->availableGeometry());
    setWindowState(Qt::WindowMaximized);
    if (mainForm) mainForm->showMinimized();
    QTimer::singleShot(0, this, [this] { setMode(Capture); });
    auto *clock = new QTimer(this);
    connect(clock, &QTimer::timeout, this, &frmCaptureOnly::followToday);
    clock->start(1000);
}

void frmCaptureOnly::closeEvent(QCloseEvent *event)
{
    if (!slots_.mayLeave()) return event->ignore();
    live_->stop();
    if (!mainForm_ || !mainForm_->isVisible()) return;
    mainForm_->showMaximized();
    mainForm_->activateWindow();
}

// ---- what it is made of

Pane *frmCaptureOnly::makeWorkPane()
{
    stack_ = new QStackedWidget;
    stack_->addWidget(view_ = new DrawingView);
    stack_->addWidget(live_ = new CameraView);
    view_->setEmptyText("그림이 없습니다.");
    connect(view_, &PictureBox::pressed, this, [this] {
        if (mode_ == Capture) Capture_Mode_Action();
    });
    connect(view_, &PictureBox::rightClicked, this, &frmCaptureOnly::compare);
    connect(view_, &DrawingView::dropped, this, &frmCaptureOnly::dropAt);
    connect(live_, &CameraView::lost, this, &frmCaptureOnly::disconnectVideo);

    auto *single = new QRadioButton("선택");
    single->setChecked(true);
    series_ = new QRadioButton("연속");
    auto *pedal = new QPushButton("Foot   Pedal");
    pedal->setToolTip("동화상 또는 스케닝에서 켑쳐하기 (Enter, Space)");
    pedal->setProperty("tall", true);
    pedal->setProperty("role", "main");
    connect(pedal, &QPushButton::clicked, this, &frmCaptureOnly::pressPedal);
    progress_ = new Progress;
    progress_->hide();

    auto *below = new QHBoxLayout;
    below->setSpacing(12);
    below->addStretch();
    for (QWidget *button : QList<QWidget *>{single, series_, pedal}) {
        button->setFocusPolicy(Qt::NoFocus); // Enter and Space are the pedal's
        below->addWidget(button);
    }
    auto *content = new QWidget;
    auto *layout = new QVBoxLayout(content);
    layout->setContentsMargins(4, 4, 4, 4);
    layout->addWidget(stack_, 1);
    layout->addWidget(progress_);
    layout->addLayout(below);
    Pane *pane = paneOf("화상", content);
    return pane;
}

Pane *frmCaptureOnly::makeSlotPane(const QString &name, int first, int last)
{
    auto *content = new QWidget;
    auto *grid = new QGridLayout(content);
    grid->setContentsMargins(4, 4, 4, 4);
    grid->setSpacing(4);
    for (int slot = first; slot <= last; ++slot) {
        PictureBox *box = boxes_[slot] = new PictureBox;
        box->setObjectName(QString("slot%1").arg(slot));
        box->setEmptyText(QString::number(slot));
        box->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
        connect(box, &PictureBox::pressed, this, [this, slot] { pressSlot(slot); });
        connect(box, &PictureBox::rightClicked, this, &frmCaptureOnly::compare);
        connect(box, &PictureBox::doubleClicked, this, [this, slot] {
            if (slots_.at(slot).isUsed()) frmCaptureMemo(slots_, slot, this).exec();
        });
        grid->addWidget(box, (slot - first) / 4, (slot - first) % 4);
    }
    Pane *pane = paneOf(name, content);
    return pane;
}

void frmCaptureOnly::makeCommands()
{
    auto *bar = new CommandBar(commands_, this);
    addToolBar(bar);
    const auto popUp = [this, bar](const char *command, QMenu *menu) {
        commands_->on(command, [bar, menu, command] { menu->popup(bar->below(command)); });
    };
    popUp("functions", makeFunctionsMenu());
    popUp("effects", makeEffectsMenu());
    commands_->on("save", [this] { showOnce<frmCaptureInset>(slots_); });
    commands_->on("search", [this] { openSearch(); });
    commands_->on("categories", [this] { showOnce<frmDentalTitle>(slots_); });
    commands_->on("outside", [this] { openOutside(); });
    commands_->on("bookmark", [this] { addBookmarks(); });
    commands_->on("report", [this] { frmCaptureReport(slots_.owner(), slots_.selected(), this).exec(); });
    commands_->on("print", [this] { printPictures(); });
    commands_->on("connect", [this] { Capture_Mode_Action(); });
    commands_->on("disconnect", [this] { disconnectVideo(); });
    commands_->on("scan", [this] {
        disconnectVideo();
        Scan_Play();
    });
    commands_->on("clear", [this] { slots_.Form_Clear(); });
    commands_->on("delete", [this] { deletePictures(); });
    commands_->on("close", [this] { close(); });
}

QMenu *frmCaptureOnly::makeEffectsMenu()
{
    auto *menu = new QMenu("효과주기", this);
    for (int i = 0; i < effectTexts.size(); ++i)
        menu->addAction(effectTexts[i], this, [this, i] { slots_.apply(Effect(i)); });
    return menu;
}

QMenu *frmCaptureOnly::makeFunctionsMenu()
{
    auto *menu = new QMenu("모드선택", this);
    modes_ = addChoices(*menu, numbered(modeTexts), 0, [this](int mode) { setMode(Mode(mode)); });
    menu->addSeparator();
    tools_ = addChoices(*menu, numbered(toolTexts), 0, [this](int) {
        if (mode_ != Edit) tools_->actions()[DrawingView::Pointer]->setChecked(true);
        applyTool();
    });
    menu->addSeparator();
    QAction *undo = menu->addAction("그린것 취소", view_, &DrawingView::undo);
    undo->setShortcut(QKeySequence::Undo);
    addAction(undo);
    menu->addSeparator();
    addChoices(*menu->addMenu("선    굵기"), numbered({"가는선", "중간선", "굵은선"}), 0, [this](int i) {
        view_->penWidth = std::array{2, 4, 7}[i];
    });
    addChoices(*menu->addMenu("확대 비율"), numbered({"150 %", "200 %", "250 %", "300 %", "350 %", "400 %"}),
               0, [this](int i) { view_->magnification = 150 + 50 * i; });
    addFontMenu(menu->addMenu("글자 크기"));
    QStringList colours;
    for (const auto &pen : pens) colours += pen.name;
    addChoices(*menu->addMenu("색       상"), numbered(colours), 0,
               [this](int i) { view_->penColour = pens[i].colour; });
    view_->penColour = pens[0].colour;
    menu->addSeparator();
    menu->addAction("환자사진 만들기", this, &frmCaptureOnly::makePhoto);
    return menu;
}

void frmCaptureOnly::addFontMenu(QMenu *menu)
{
    connect(menu, &QMenu::aboutToShow, this, [this, menu] {
        const QFont &font = view_->textFont;
        const auto said = [](const char *label, bool on) { return label + QString(on ? "Yes" : "No"); };
        menu->clear();
        for (const QString &text :
             {QString("폰트 :   " + font.family()), QString("크기 :   %1").arg(font.pointSize()),
              said("굵게 :   ", font.bold()), said("기울임 : ", font.italic()),
              said("밑줄 :    ", font.underline()), said("중간선 :    ", font.strikeOut())})
            menu->addAction(text)->setEnabled(false);
        menu->addSeparator();
        menu->addAction("폰트설정", this, [this] {
            bool isChosen = false;
            // The dialog knows a family that is installed, and its styles by their own names.
            const QFontInfo found(view_->textFont);
            QFont inUse = view_->textFont;
            inUse.setFamily(found.family());
            inUse.setStyleName(found.styleName());
            const QFont chosen = QFontDialog::getFont(&isChosen, inUse, this, "폰트설정");
            if (isChosen) view_->textFont = chosen;
        });
    });
}

// ---- modes, video and scanner

void frmCaptureOnly::setMode(Mode mode)
{
    if (mode != Edit && !mayLeaveView()) return modes_->actions()[mode_]->setChecked(true);
    mode_ = mode;
    modes_->actions()[mode]->setChecked(true);
    applyTool();
    if (mode == Capture) return Capture_Mode_Action();
    stack_->setCurrentWidget(view_);
    if (mode == Scan) Scan_Play();
}

// In capture mode a click on the picture brings back the video, and only in edit mode is it dragged.
void frmCaptureOnly::applyTool()
{
    const auto tool = DrawingView::Tool(tools_->actions().indexOf(tools_->checkedAction()));
    const bool isAtWork = mode_ == Edit || (mode_ == Scan && tool != DrawingView::Pointer);
    view_->setTool(isAtWork ? tool : DrawingView::None);
    work_->setReport(isAtWork ? modeTexts[mode_] + " - " + toolTexts[tool].simplified() : modeTexts[mode_]);
}

void frmCaptureOnly::keyPressEvent(QKeyEvent *key)
{
    const bool isPedal = QList<int>{Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space}.contains(key->key());
    if (!isPedal) return QMainWindow::keyPressEvent(key);
    if (!isHeld(key)) pressPedal();
}

void frmCaptureOnly::pressPedal()
{
    if (stack_->currentWidget() == live_) return Capture_Play();
    setMode(mode_ == Scan ? Scan : Capture);
}

// Before another picture or the video comes into it.
bool frmCaptureOnly::mayLeaveView()
{
    if (!slots_.mayLeaveOutDrawing()) return false;
    view_->settle();
    return true;
}

void frmCaptureOnly::Capture_Mode_Action()
{
    if (!mayLeaveView()) return;
    stack_->setCurrentWidget(live_->start() ? static_cast<QWidget *>(live_) : view_);
}

void frmCaptureOnly::disconnectVideo()
{
    live_->stop();
    stack_->setCurrentWidget(view_);
}

void frmCaptureOnly::Capture_Play()
{
    const QImage taken = slots_.take([this] { return live_->grabFrame(); }, series_->isChecked());
    if (!taken.isNull()) view_->load(taken);
}

void frmCaptureOnly::Scan_Play()
{
    if (!mayLeaveView()) return;
    QImage page;
    QString failure;
    progress_->show();
    try {
        Progress::Run run(progress_, 100);
        page = scanPage([&run](int percent) { return run.at(percent); });
    } catch (const ScanError &error) {
        failure = QString("Error '%1, %2' was generated.").arg(error.number).arg(error.text);
    } catch (const Failure &error) {
        failure = error.text;
    }
    progress_->hide();
    if (!failure.isEmpty()) tell(failure, {}, Sign::Warning);
    if (page.isNull()) return;
    showInView(page);
    slots_.take([&page] { return page; });
}

// ---- slots

void frmCaptureOnly::showSlots()
{
    for (int slot = 1; slot <= CaptureSlots::last; ++slot) {
        const Picture &picture = slots_.at(slot);
        QStringList label{picture.row ? picture.row->Rec_PicNm.text() : QString(), picture.title,
                          picture.memo.isEmpty() ? "" : "소견"};
        label.removeAll("");
        boxes_[slot]->setPicture(picture.image);
        boxes_[slot]->setLabel(label.join(" · "));
        boxes_[slot]->setToolTip(picture.memo);
        boxes_[slot]->setSelected(slots_.ring.has(slot));
    }
}

// Left open overnight, the station goes on with the new day. Pictures that it holds are still the last one's.
void frmCaptureOnly::followToday()
{
    const PictureOwner owner = slots_.owner();
    const bool isAtWork = !slots_.held(CaptureSlots::lastCapture).isEmpty() || findChild<frmCaptureInset *>();
    if (today_ == Clock::today() || (owner.day == today_ && isAtWork)) return;
    if (std::exchange(today_, Clock::today()) == owner.day)
        slots_.setOwner({owner.chtNo, owner.name, today_});
}

// Nothing of the patient before stays in view, nor a dialog that would save under his number.
void frmCaptureOnly::showOwner()
{
    const PictureOwner &owner = slots_.owner();
    const QString patient = QString("[챠트번호 : %1   성명 : %2    일자 : %3 ]")
                                .arg(owner.chtNo, owner.name, owner.day.toString(Qt::ISODate));
    setWindowTitle("Kestrova_Pellar2000 " + patient);
    captures_->setReport(patient);
    if (slots_.held(CaptureSlots::lastCapture).isEmpty()) view_->load({});
    for (frmCaptureInset *saving : findChildren<frmCaptureInset *>()) saving->close();
}

void frmCaptureOnly::showInView(const QImage &picture)
{
    if (!mayLeaveView()) return;
    view_->load(picture);
    stack_->setCurrentWidget(view_);
}

void frmCaptureOnly::pressSlot(int slot)
{
    if (!slots_.at(slot).isUsed()) return commands_->run("categories");
    if (!mayLeaveView()) return;
    showInView(slots_.at(slot).image);
    slots_.toggle(slot);
}

void frmCaptureOnly::dropAt(const QPoint &screen)
{
    for (int slot = 1; slot <= CaptureSlots::last; ++slot) {
        if (!boxes_[slot]->rect().contains(boxes_[slot]->mapFromGlobal(screen))) continue;
        slots_.edit(slot, view_->picture());
        if (slot <= CaptureSlots::lastCapture) view_->settle(); // the others aren't stored
    }
}

void frmCaptureOnly::compare()
{
    const QList<QImage> pictures = bookmarks_.compared();
    if (!pictures.isEmpty()) frmPicShow(pictures, this).exec();
}

static Answer askOfThree(const QString &text, const QString &title)
{
    return Prompts::current().show(
        {text, title, {Answer::Yes, Answer::No, Answer::Cancel}, Answer::Cancel, Sign::Question});
}

void frmCaptureOnly::deletePictures()
{
    const Answer answer = askOfThree("확인(Yes) : 현재 켑쳐된 8장을 화면만 지우기\n\n"
                                     "아니오(No) : 선택된 화상 지우기\n\n취소(Cancle) : 지우기 취소",
                                     "화상 지우기");
    if (answer == Answer::Yes) slots_.Form_Clear2();
    if (answer == Answer::No) slots_.deleteSelected();
}

void frmCaptureOnly::printPictures()
{
    const Answer answer = askOfThree("선택된 그림만 --> '확인(Yes)'\n전체          --> '아니오(No)'\n"
                                     "실행취소      --> '취소(Cancel)'",
                                     "프린트 그림선택");
    const QList<Picture> pictures = answer == Answer::Yes ? slots_.selected() : slots_.held();
    if (answer != Answer::Cancel && !pictures.isEmpty())
        frmSpreadPreview(picturePrint(pictures), this).exec();
}

// ---- the windows beside it

// Answers the window when it is new; one that is open comes to the front.
template <class Window, class... Given> Window *frmCaptureOnly::showOnce(Given &&...given)
{
    for (Window *open : findChildren<Window *>())
        if (open->isVisible()) return open->activateWindow(), nullptr;
    auto *window = new Window(given..., this);
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->show();
    return window;
}

void frmCaptureOnly::openSearch()
{
    if (frmChtNoSer *search = showOnce<frmChtNoSer>(slots_, bookmarks_))
        connect(search, &frmChtNoSer::bookmarked, this, &frmCaptureOnly::showBookmarks);
}

void frmCaptureOnly::openOutside()
{
    frmTitlePath outside(this);
    if (!outside.exec() || outside.chosen().isEmpty()) return;
    if (!ask("북마크로     -->> 'Yes'\n\n참고그림으로 -->> 'No'", "북마크 또는 참고그림", Answer::Yes))
        return slots_.loadReferences(outside.chosen());
    bookmarks_.setFiles(outside.chosen());
    showBookmarks();
}

// Over the reference pictures, where it hides neither the view nor the patient's own.
void frmCaptureOnly::showBookmarks()
{
    if (bookmarkWindow_->isVisible()) return;
    const QSize size(references_->width() - 8,
                     qMin(references_->height() - 40, references_->width() * 5 / 9));
    bookmarkWindow_->resize(size);
    bookmarkWindow_->move(references_->mapToGlobal(QPoint(2, references_->height() - size.height() - 32)));
    bookmarkWindow_->show();
}

void frmCaptureOnly::addBookmarks()
{
    if (!bookmarkWindow_->isVisible() &&
        !ask("북마크가 없습니다. 북마크를 실행합니다.", "북마크에 추가하기", Answer::Yes))
        return;
    showBookmarks();
    bookmarks_.add(slots_.selected());
}

void frmCaptureOnly::makePhoto()
{
    const QList<Picture> pictures = slots_.selected();
    if (pictures.isEmpty()) return;
    for (frmPadientPic *open : findChildren<frmPadientPic *>()) open->close(); // with another picture
    connect(showOnce<frmPadientPic>(slots_.owner(), pictures.first().image), &QDialog::accepted, this,
            [this, photo = pictures.first()] {
                if (photo.memo.isEmpty()) slots_.keep({photo});
                emit photoSaved();
            });
}
