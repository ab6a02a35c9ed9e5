#pragma once
#include "look/sheetview.h"
#include "visit/records/notes.h"

#include <QMap>

// A patient's dated notes, the oldest first, and a free row for a new one. Every change is stored at once.
class NoteGrid : public SheetView
{
    Q_OBJECT
public:
    explicit NoteGrid(const NoteTable &table);

    // Another patient, or without a chart number nobody. New notes get this day.
    void open(const QString &chtNo, const QString &ymd, const QList<HistoryNote> &notes);
    void read(const QString &chtNo, const QString &ymd); // the same from the table; a failure is told

    const QList<HistoryNote> &notes() const { return notes_; }
    void setNotes(const QList<HistoryNote> &notes);
    bool hasUnsaved();
    void goToFreeRow();

    // Asked before a new note is stored, or what was typed behind one. False: it is none, and was taken for
    // what it is.
    std::function<bool(const QString &text)> isNote;

signals:
    void stored();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void closeEditor(QWidget *editor, QAbstractItemDelegate::EndEditHint hint) override;

private:
    void fill();
    void store(int row);
    void remove(int row);

    const NoteTable &table_;
    QString chtNo_, ymd_;
    QList<HistoryNote> notes_;
    // Texts that could not be stored stay on screen in red, by the date and number of their note.
    QMap<std::pair<QString, int>, QString> refused_;
    Sheet &rows_;
};
