#pragma once
#include "platform/sheet.h"
#include "visit/records/library.h"

#include <QElapsedTimer>
#include <QSplitter>

class SheetView;

// Lists of ready-made codes. What is picked is meant to be typed into the slip's next free row:
//
//     connect(list, &PickList::picked, slip, &frmChtSlip::add);
//
// Above stand the groups or routines, below their entries. They are read when first shown.
class PickList : public QSplitter
{
    Q_OBJECT
public:
    virtual void read() = 0;          // what can't be read is told
    void forget();                    // it has changed, and is read again as soon as it is in view
    virtual void putSideBySide() = 0; // where there is little height

signals:
    void picked(const QString &code);

protected:
    PickList(const QList<Sheet::Column> &heads, const QList<Sheet::Column> &entries);
    void showEvent(QShowEvent *event) override;

    enum Column { Code = 1, Name };
    Sheet heads_, entries_;
    SheetView *headView_, *entryView_;
    Column picks_ = Code;

private:
    void pick(int row);

    bool wasShown_ = false;
    int clickedRow_ = 0;
    QElapsedTimer lastClick_;
};

// One of the clinic's libraries. The group under the mouse comes into view. Of a library without groups it is
// the text that is picked.
class LibraryList : public PickList
{
    Q_OBJECT
public:
    explicit LibraryList(Library::Kind kind);
    void read() override;
    void putSideBySide() override;

private:
    void showGroup(int row);

    const Library::Kind kind_;
    Library library_;
};

// The routines. A click shows one, a double click picks its orders ("*KEY"), a right click picks it as one
// row ("**KEY"), and Enter does what the last button did. Ctrl+Enter is the double click.
class RoutineList : public PickList
{
    Q_OBJECT
public:
    RoutineList();
    void read() override;
    void putSideBySide() override;

private:
    void showRoutine(int row);
    void pickRoutine(int row, const QString &stars);

    bool enterPicks_ = false;
};
