#pragma once
#include "look/dialog.h"
#include "platform/sheet.h"
#include "visit/records/library.h"

class QLabel;
class QTabBar;
class SheetView;

// The editor of the notebook's libraries. It stays open beside the work. Groups and entries are typed into
// their lists, a new one into the last row, and are stored as soon as they have a code and a name.
class frmSelectInsert : public Dialog
{
    Q_OBJECT
public:
    explicit frmSelectInsert(QWidget *window);

    void turnTo(Library::Kind kind);
    void read(); // what can't be read is told

signals:
    void changed(Library::Kind kind);

private:
    struct List {
        Sheet sheet;
        SheetView *view = nullptr;
        QList<Library::Entry> entries = {};
        Library::Entry blank = {};       // what the last row begins with
        std::optional<QPoint> next = {}; // column and row where Enter goes after the entry that it ended
        Library::Entry at(int row) const { return entries.value(row - 1, blank); }
        int rowOf(const QString &code) const;
        void fill(const QList<Library::Entry> &shown);
    };
    QWidget *makeView(List &list);
    void showGroup();
    void walk(List &list, int row, int column, bool back);
    void take(List &list, int row, int column);
    std::optional<QString> searched(const QString &typed);
    void remove(List &list);
    bool change(const std::function<void()> &step);

    Library::Kind kind_ = Library::HistoryLines;
    Library library_;
    QTabBar *kinds_;
    QLabel *hint_;
    List groups_, entries_;
};
