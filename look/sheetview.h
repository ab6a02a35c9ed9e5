#pragma once
#include "platform/sheet.h"

#include <QPointer>
#include <QTableView>

class QLineEdit;

// Shows a Sheet. Rows and columns count from 1, as in the sheet; 0 is none.
//
//     auto *list = new SheetView(&waiting.sheet);
//     list->setEmptyText("기다리는 환자가 없습니다.");
//     connect(list, &SheetView::cellChosen, this, &frmChtDeGi::openPatient);
//
// Typing starts editing in the cell; where nothing is typed it is the window's. Enter and Tab walk the cells
// that can be edited; a screen with an order of its own sets `walk`. What was entered arrives as
// Sheet::edited, after the editor has closed; Enter in an unchanged cell only walks on. Who can't take it
// says so there, after telling why:
//
//     connect(&sheet, &Sheet::edited, this, [=](int row) { if (!store(row)) list->refuse(); });
class SheetView : public QTableView
{
    Q_OBJECT
public:
    explicit SheetView(Sheet *sheet = nullptr, QWidget *parent = nullptr);

    void setSheet(Sheet *sheet);
    Sheet *sheet() const { return sheet_; }
    void setRowHeads(bool on); // the marks of the rows, in a column of their own at the left
    void setTitles(bool on);   // column titles; shown at first
    void setFramed(bool on);   // in a dialog; in a pane the grid goes to the edge
    void setEmptyText(const QString &text);
    // Typing goes on with the text that stands in this column, instead of replacing it; 0: in none.
    void setContinued(int column) { continued_ = column; }
    // In a list without cells to type in, typing leads to the row that begins so in this column. Where none
    // does, the whole text goes on to the window.
    void setSearched(int column) { searched_ = column; }

    int row() const { return currentIndex().row() + 1; }
    int column() const { return currentIndex().column() + 1; }
    void goTo(int row, int column); // as the user does by mouse or arrow
    void lead(int row, int column); // as Enter does: he hasn't chosen what stands there
    // The user has gone to this row, and it still stands as it did then. Only such a row gives way to what he
    // types next.
    bool isChosen() const { return rowTexts() == chosen_; }
    void editCell(int row, int column);
    bool isEditing() const { return state() == EditingState; }
    // Takes over what stands in the open editor, as commands and the buttons of dialogs do before they act.
    // False when it was refused: the cell is open again, with the keys in it and what was typed. Then nothing
    // is saved, closed or printed.
    bool finishEditing();
    // In the window that has the keys, and in that of a command: its keys also work while a tool window of it
    // is in front.
    static bool finishEditingAnywhere(QWidget *commanded = nullptr);
    // The entry of which Sheet::edited just tells. Marked, it is replaced by the next one. Kept, it is only
    // gone on with, until the user deletes it. Given up, its cell is as before, with the keys in it.
    enum Refusal { Marked, Kept, GivenUp };
    void refuse(Refusal how = Marked);
    bool goesOn() const { return goesOn_; } // it goes on with one that was kept
    // Before the question whether to leave: an entry is open that was refused, of which the user isn't told
    // again.
    bool holdsRefused();
    void dropEditing();                 // the user left
    void openKept(int row, int column); // what stands there, as an entry that was refused

    // Chooses the next cell itself, by goTo, when Enter or Tab (back: with Shift) leaves this one.
    std::function<void(int row, int column, bool back)> walk;
    // Typing is about to open the current cell. The screen may go to another one first; false: it has none.
    std::function<bool(const QString &key)> typingBegins; // empty: by an input method

signals:
    void cellEntered(int row, int column); // this is now the current cell
    void cellClicked(int row, int column); // also the button in a cell
    void cellChosen(int row, int column);  // double click, or Enter in a list without cells to type in
    void menuWanted(int row, int column, const QPoint &screen); // right click; row 0: the column titles
    // Every key before the view acts on it, also while a cell is edited. Accept it when you used it.
    void keyPressed(int row, int column, QKeyEvent *key);

protected:
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *key) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void currentChanged(const QModelIndex &current, const QModelIndex &previous) override;
    using QTableView::edit;
    bool edit(const QModelIndex &index, EditTrigger trigger, QEvent *event) override;
    void commitData(QWidget *editor) override;

private:
    friend class CellDelegate;
    QWidget *editor() const; // the open one
    QLineEdit *line() const; // the same, when it is a line of text
    void takeColumns();
    void fitColumns();
    void fitRows();
    void fitRow(int section);
    void clickCell(const QModelIndex &index);
    void openAgain(const QModelIndex &index, const QString &entry, bool isKept);
    bool isRefused() const; // the open entry, which wasn't changed since
    void markRefused();
    void leaveCell(bool back);
    void step(bool back);
    QStringList rowTexts() const;
    void search(const QString &text, const QKeyEvent *key);
    bool usedByScreen(QKeyEvent *key);
    bool takesEditorKey(QKeyEvent *key, bool isLine);

    QPointer<Sheet> sheet_;
    QString emptyText_;
    QList<int> given_;  // the sheet's widths
    QList<int> widths_; // with what the user has drawn, before the free width is shared
    bool fitting_ = false;
    bool keySeen_ = false;
    std::optional<Refusal> refused_;
    bool goesOn_ = false;
    QStringList chosen_;     // how the row stood when the user went there
    bool composing_ = false; // an input method is in the middle of a syllable
    int continued_ = 0, searched_ = 0;
    QString typed_; // and found in the searched column
    QPersistentModelIndex edited_;
    QPointer<QWidget> sentTo_; // the keys, by the last click
};
