#include "foundation/dialogs/mainwindow.h"

#include "foundation/settings.h"
#include "look/commandbar.h"
#include "look/fields.h"
#include "look/panearea.h"
#include "platform/clock.h"
#include "platform/program.h"
#include "platform/prompts.h"

#include <QAbstractButton>
#include <QKeyEvent>
#include <QMenuBar>
#include <QTimer>

MainWindow::MainWindow(const QList<Command> &commands, const Layouts::Table &layouts)
    : ownSetup_(Settings::atWork()), commands_(new Commands(this, commands)), area_(new PaneArea),
      layouts_(new Layouts(this, area_, new CommandBar(commands_, this), layouts))
{
    setCentralWidget(area_);
    commands_->fill(menuBar());
    layouts_->fillPaneMenu(commands_->menu("폼 설정(&F)"));
    layouts_->fillLayoutMenu(commands_->menu("화면설정(&D)"));
    layouts_->fillOptionMenu(commands_->menu("기타설정(&O)"));

    const auto separate = [this] { menuBar()->addAction("|")->setEnabled(false); };
    separate();
    time_ = menuBar()->addAction(QString());
    auto *timer = new QTimer(this);
    connect(timer, &QTimer::timeout, this, &MainWindow::showTime);
    timer->start(1000);
    showTime();

    if (Settings::count() < 2) return;
    separate();
    department_ = menuBar()->addMenu(QString());
    department_->menuAction()->setProperty("apart", true); // stays when the menus are hidden
    for (int setup = 1; setup <= Settings::count(); ++setup)
        department_
            ->addAction(Settings::at(setup).Setup(Setting::Department), this,
                        [this, setup] {
                            turnToDepartment(ownSetup_ = setup);
                            emit departmentChosen(setup);
                        })
            ->setCheckable(true);
    MainWindow::turnToDepartment(ownSetup_);
}

void MainWindow::showTime()
{
    const QTime now = Clock::now().time();
    time_->setText(
        QString("현재시간 - %1 %2").arg(now.hour() < 12 ? "오전" : "오후", now.toString("hh:mm ap").left(5)));
}

void MainWindow::on(const QString &command, std::function<void()> opener)
{
    commands_->on(command, std::move(opener));
}

void MainWindow::add(Pane *pane) { area_->add(pane); }

void MainWindow::startPrograms(const QMap<QString, QString> &files)
{
    for (const auto &[command, file] : files.asKeyValueRange())
        on(command, [file = file] { startSibling(file); });
}

void MainWindow::startSibling(const QString &file)
{
    if (!startSiblingProgram(file)) tellNotStarted(file);
}

void MainWindow::tellNotStarted(const QString &file) { tell(notStartedText(file), {}, Sign::Warning); }

void MainWindow::turnToDepartment(int setup)
{
    if (!department_) return;
    Settings::turnTo(setup);
    department_->setTitle(QString("<%1>").arg(Settings::at(setup).Setup(Setting::Department)));
    for (int k = 1; k <= Settings::count(); ++k) department_->actions()[k - 1]->setChecked(k == setup);
}

void MainWindow::setDepartmentFixed(bool on)
{
    if (department_) department_->setEnabled(!on);
}

bool MainWindow::isDepartmentFixed() const { return !department_ || !department_->isEnabled(); }

// On a button the keys wait for Enter: the patient on the form may not be received yet.
void MainWindow::keyPressEvent(QKeyEvent *key)
{
    const QString text = typedText(key);
    if (text.isEmpty()) return QMainWindow::keyPressEvent(key);
    if (qobject_cast<QAbstractButton *>(focusWidget())) return;
    text[0].isDigit() ? beginNumber(text) : beginCode(text);
}

PaneStrip::PaneStrip(const PaneArea &area, const QStringList &names)
{
    for (const QString &name : names)
        (area.pane(name) && area.isShown(area.pane(name)) ? shown_ : hidden_) += name;
}

qreal PaneStrip::height(qreal most) const
{
    return rows() < 2 ? rows() * 204 : std::min(rows() * 150., most);
}

QList<Arrangement::Place> PaneStrip::places(const QRectF &strip) const
{
    QList<Arrangement::Place> places;
    for (const QString &name : hidden_)
        places += {name, {strip.left(), strip.bottom() - 204, strip.width(), 204}, false};
    for (int i = 0; i < shown_.size(); ++i) {
        const qreal width = strip.width() / std::min(3, int(shown_.size()) - i / 3 * 3),
                    height = strip.height() / rows();
        places += {shown_[i], {strip.left() + i % 3 * width, strip.top() + i / 3 * height, width, height}};
    }
    return places;
}
