#pragma once
#include "foundation/telling.h"
#include "look/dialog.h"
#include "platform/database.h"
#include "platform/prompts.h"
#include "platform/sheet.h"

class SheetView;

// Lets the user pick with one of the search dialogs; nothing when he picked none.
//
//     if (const auto patient = pick<frmPersonSearch>(this, "홍길동")) open(patient->chtNo);
template <class Search, class... Given> auto pick(QWidget *parent, const Given &...given)
{
    std::optional<std::decay_t<decltype(std::declval<Search>().picked())>> picked;
    telling([&] {
        Search search(parent, given...);
        if (search.exec()) picked = search.picked();
    });
    return picked;
}

// A dialog in which the user picks a row of a list that follows what he types. The keys stay in the field:
// the arrow keys move in the list all the same, the first Enter goes to its first row, and Enter on a row
// picks it, as a double click does.
class PickDialog : public Dialog
{
    Q_OBJECT
protected:
    PickDialog(const QString &title, const QList<Sheet::Column> &columns, QWidget *parent);

    // The list follows these fields: lines of text, and combos whose first entry asks for nothing. What
    // stands in them is what is searched for, so whoever begins in one field empties the others.
    void follow(const QList<QWidget *> &fields);
    void begin(QWidget *field);
    virtual void search() = 0;
    void list(const QList<QStringList> &rows);
    void goToFirst();      // the next Enter picks it
    int pickedRow() const; // from 0

    Sheet sheet_;
    SheetView *view_;
    bool combines_ = false; // several fields together

private:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void enter(bool fromText);

    QList<QWidget *> fields_;
};
