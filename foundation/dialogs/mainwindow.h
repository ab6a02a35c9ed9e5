#pragma once
#include "look/commands.h"
#include "look/layouts.h"

#include <QMainWindow>

class Pane;
class PaneArea;

// What the main windows of reception and chart have in common: one table of commands behind menus, command
// bar and keys, panes that the user arranges, the clock, and the department at work.
class MainWindow : public QMainWindow
{
    Q_OBJECT
public:
    // A screen puts itself behind its command here.
    void on(const QString &command, std::function<void()> opener);
    // A pane stands where the layout has a place for its name.
    void add(Pane *pane);

signals:
    void departmentChosen(int setup); // as the own one

protected:
    MainWindow(const QList<Command> &commands, const Layouts::Table &layouts);

    // Commands that start a program beside this one or in the program folder.
    void startPrograms(const QMap<QString, QString> &files);
    static void startSibling(const QString &file);
    static void tellNotStarted(const QString &file);

    // With several settings databases the next visit belongs to the department at work. The menu chooses the
    // own one; another's is at work for one patient, and ends with him.
    virtual void turnToDepartment(int setup);
    void setDepartmentFixed(bool on);
    bool isDepartmentFixed() const;

    // What is typed where nothing takes it, from its first character: the next patient's number, or a code.
    virtual void beginNumber(const QString &first) = 0;
    virtual void beginCode(const QString &) {}
    void keyPressEvent(QKeyEvent *key) override;

    int ownSetup_; // of the own department

    Commands *commands_;
    PaneArea *area_;
    Layouts *layouts_;
    QAction *time_; // in the menu bar

private:
    void showTime();

    QMenu *department_ = nullptr;
};

// Panes that are only called at times share a strip of a first arrangement, three in a row.
class PaneStrip
{
public:
    PaneStrip(const PaneArea &area, const QStringList &names);
    qreal height(qreal most) const; // 0 while none of them is shown
    QList<Arrangement::Place> places(const QRectF &strip) const;

private:
    int rows() const { return int(shown_.size() + 2) / 3; }
    QStringList shown_, hidden_;
};
