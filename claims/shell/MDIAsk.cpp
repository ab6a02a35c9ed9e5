#include "claims/shell/MDIAsk.h"

#include "claims/diskette/frmAskDisk.h"
#include "claims/diskette/frmAskDiskDisplay.h"
#include "claims/files/frmAskEDI_Bun.h"
#include "claims/files/frmAskEdiDisplay.h"
#include "claims/master/frmAskMaster.h"
#include "claims/review/frmAskSimsa.h"
#include "look/commandbar.h"
#include "look/commands.h"

#include <QCloseEvent>
#include <QMenuBar>
#include <QTabBar>
#include <QTabWidget>
#include <QToolButton>

static QList<Command> claimsCommands()
{
    const QString work = "청구작업", display = "화면보기";
    return {
        {"master", work, "청구용 마스터화일 작성", "Ctrl+M", "청구용 마스터파일 작성"},
        {"", work},
        {"paper", work, "명세서 청구", "Ctrl+P"},
        {"disk", work, "디스켙 청구", "Ctrl+D"},
        {"edi", work, "EDI 청구", "Ctrl+E", "EDI 청구"},
        {"", work},
        {"exit", work, "종료", "", "종료"},
        {"", ""},
        {"displayOldDisk", display, "디스켙 청구 화면 보기", "Ctrl+F"},
        {"displayOldEdi", display, "EDI 청구 화면 보기", "Ctrl+R"},
        {"", display},
        {"displayDisk", display, "디스켙 청구 화면 보기(의약분업용)", "Ctrl+T"},
        {"displayEdi", display, "EDI 청구 화면 보기(의약분업용)", "Ctrl+G", "EDI 화면보기"},
        {"", display},
        {"review", display, "화면심사", "Ctrl+S", "화면심사"},
    };
}

MDIAsk::MDIAsk() : commands_(new Commands(this, claimsCommands())), screens_(new QTabWidget)
{
    setWindowTitle("Kestrova Vondal2000 청구관리 프로그램");
    commands_->fill(menuBar());
    addToolBar(new CommandBar(commands_, this));
    setCentralWidget(screens_);

    opens<frmAskMaster>("master");
    opens<frmAskEDI_Bun>("edi");
    opens<frmAskEdiDisplay>("displayOldEdi");
    opens<frmAskEdiDisplay_Bun>("displayEdi");
    opens<frmAskPaper>("paper");
    opens<frmAskDiskDisplay>("displayOldDisk");
    opens<frmAskDiskDisplay_Bun>("displayDisk");
    opens<frmAskSimsa>("review");
    // Claims go by EDI: paper and diskette are switched off.
    for (const char *older : {"paper", "displayOldDisk", "displayDisk"})
        commands_->action(older)->setEnabled(false);
    commands_->on("exit", [this] { close(); });

    // The review's key turns to its slip while it is in front.
    QAction *review = commands_->action("review");
    connect(screens_, &QTabWidget::currentChanged, review, [this, review, key = review->shortcut()] {
        review->setShortcut(qobject_cast<frmAskSimsa *>(screens_->currentWidget()) ? QKeySequence() : key);
    });
}

// A screen may hold something that isn't saved.
void MDIAsk::closeEvent(QCloseEvent *event)
{
    if (auto *review = findChild<frmAskSimsa *>()) event->setAccepted(review->close());
}

QWidget *MDIAsk::add(QWidget *screen)
{
    auto *added = qobject_cast<ClaimScreen *>(screen), *other = findChild<ClaimScreen *>();
    if (added && other) other->shareChoice(added);
    screen->setAttribute(Qt::WA_DeleteOnClose);
    auto *closeBox = new QToolButton;
    closeBox->setText("×");
    closeBox->setAutoRaise(true);
    closeBox->setFocusPolicy(Qt::NoFocus);
    connect(closeBox, &QToolButton::clicked, screen, &QWidget::close);
    screens_->tabBar()->setTabButton(screens_->addTab(screen, screen->windowTitle()), QTabBar::RightSide,
                                     closeBox);
    screen->setFocus(); // or the tabs would give the keys to its first field
    return screen;
}

void MDIAsk::bringForward(QWidget *screen)
{
    screens_->setCurrentWidget(screen);
    if (!screen->isAncestorOf(focusWidget())) screen->setFocus();
}
