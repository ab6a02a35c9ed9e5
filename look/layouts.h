#pragma once
#include "look/panearea.h"

#include <QObject>
#include <optional>

class CommandBar;
class QAction;
class QMainWindow;
class QMenu;

// How a main window is laid out: which panes stand where, and what its command bar shows. Each workstation
// keeps up to ten layouts in its ini folder, and a program starts with number 0.
//
//     layouts_ = new Layouts(this, area_, bar_, {"PersonToolBar", panes, furtherPanes, buttons});
//     layouts_->fillPaneMenu(menu("폼 설정(&F)"));
//     layouts_->fillLayoutMenu(menu("화면설정(&D)"));
//     layouts_->fillOptionMenu(menu("기타설정(&O)"));
//     layouts_->start(firstArrangement);
class Layouts : public QObject
{
    Q_OBJECT
public:
    struct Table {
        QString file;                           // <file>0.nfm and <file>0.ini
        QStringList panes, furtherPanes;        // "기본 폼" and "보조 폼", in the order of the files
        QList<QPair<QString, QString>> buttons; // the commands that may leave the bar: caption, id
        bool menuHides = false;                 // the menu bar too
        QStringList always = {};                // panes that can't be closed, besides the first
    };
    Layouts(QMainWindow *window, PaneArea *area, CommandBar *bar, const Table &table);

    void fillPaneMenu(QMenu *menu);
    void fillLayoutMenu(QMenu *menu);
    void fillOptionMenu(QMenu *menu);

    // Layout 0. Until one was saved or the user moves a pane, they stand where this function puts them, for
    // the size of the area and the panes that are open. Every pane of the table is in the area by now.
    using First = std::function<Arrangement(const PaneArea &area)>;
    void start(First first);
    bool load(int number); // false when there is none; number 0 always is
    bool save(int number) const;

    void show(const QString &pane);

    bool protectsScreen() const; // "화면보호": past visits keep closed what others may not see

signals:
    void protectionChanged(bool on);
    void colouringChanged(bool on); // "배경색 설정": a right click gives a pane its colour

protected:
    bool eventFilter(QObject *area, QEvent *event) override;

private:
    QAction *option(const QString &text, bool on = false);
    QString fileOf(int number, const QString &ending) const;
    bool isAlways(const QString &pane) const;
    void showPane(const QString &name, bool shown);
    QList<QAction *> options() const;
    void applyOptions();
    void fitFirst();
    void readOptions(int number);
    std::optional<Arrangement> readPlaces(int number) const;
    void saveAsked();

    QMainWindow *window_;
    PaneArea *area_;
    CommandBar *bar_;
    Table table_;
    First first_;
    bool isFirst_ = false; // the panes stand where it puts them

    QAction *always_, *protect_, *lock_, *background_, *font_;
    QAction *hideMenu_, *hideBar_, *barOnTop_, *barAtBottom_;
    QList<QAction *> menus_, layouts_, buttons_, sizes_;
};
