#pragma once
#include <QAbstractTableModel>
#include <QColor>
#include <QHash>
#include <QList>
#include <QSize>
#include <QString>
#include <optional>

// What a cell or a row means. The view knows the colour; no other code does.
enum class Tone : quint8 {
    Plain,
    Past,    // finding, injection, appointment, past diagnosis
    Notice,  // pre-exam, physiotherapy, held at the payment desk
    Hold,    // on hold, treatment
    Warning, // not covered, Sunday and holiday, visited month, error
    Surgery,
    Lab,
    Xray,
    Quiet, // finished
};

enum class Fill : quint8 {
    None,
    Head,    // a heading row inside the list
    Fixed,   // fixed amount, protected visit
    Open,    // not protected
    Memo,    // message and memo of the patient
    NoteRed, // notes by their first character: * + - /
    NoteBlue,
    NoteYellow,
    NoteGreen,
    VisitGeneral, // days of the visit calendar by insurance class
    VisitInsured,
    VisitAid,
    VisitAccident,
    VisitInpatient,
};

// A table of texts with its meaning, for grids on screen, printed forms and calculations that end in a
// table. It exists without a window; look/sheetview.h shows it. Rows and columns count from 1.
class Sheet : public QAbstractTableModel
{
    Q_OBJECT
public:
    // Numbers stand right, amounts with commas. A choice is picked from the column's list. Only Text
    // takes Hangul: Latin is text for codes and dates, typed past the input method as numbers are. The text
    // of a Picture is the path of its file, which is read when its tall row comes into view.
    enum Kind : quint8 { Text, Latin, Number, Amount, Check, Choice, Button, Picture };
    struct Column {
        QString title;
        int width = 80; // in pixels; 0 hides the column
        Kind kind = Text;
        bool editable = false;
        bool stretch = false; // takes the free width
        QStringList choices = {};
        QString tip = {}; // the title when empty
    };
    struct SortKey {
        int column;
        Qt::SortOrder order = Qt::AscendingOrder;
    };
    enum Role { ToneRole = Qt::UserRole, FillRole, KindRole, BoldRole, LargeRole };

    explicit Sheet(const QList<Column> &columns = {}, QObject *parent = nullptr);

    int rows() const { return int(rows_.size()); }
    int columns() const { return int(columns_.size()); }
    void setRows(int count);
    void setColumns(const QList<Column> &columns);
    const Column &column(int column) const { return columns_[column - 1]; }
    void setTitle(int column, const QString &title);
    void insertRow(int row);
    void removeRow(int row);
    void clear();                                  // no rows
    void setTexts(const QList<QStringList> &rows); // in place of all rows
    // Whole rows, from the first given to the last (0: the end); equal ones keep their order. Columns of
    // numbers and amounts go by value. sortRows({{Day}, {Time, Qt::DescendingOrder}}, 3) leaves two rows on
    // top.
    void sortRows(const QList<SortKey> &keys, int first = 1, int last = 0);

    QString text(int row, int column) const;
    double number(int row, int column) const; // commas skipped, 0 without a number
    void setText(int row, int column, const QString &text);
    void setNumber(int row, int column, double number); // amounts are shown with commas
    bool checked(int row, int column) const { return text(row, column) == "1"; }
    void setChecked(int row, int column, bool on) { setText(row, column, on ? "1" : ""); }

    void setTone(int row, Tone tone); // the whole row
    void setTone(int row, int column, Tone tone);
    void setFill(int row, Fill fill);
    void setColour(int row, int column,
                   const QColor &colour); // of its text, chosen by the user; else invalid
    void setFill(int row, int column, Fill fill);
    void setBold(int row, bool bold);
    void setLarge(int row, bool large);                               // the one amount that matters
    void setKind(int row, int column, Kind kind);                     // where a cell differs from its column
    void setEditable(int row, int column, bool editable);             // likewise
    void setChoices(int row, int column, const QStringList &choices); // makes it a choice with its own list
    // The cell takes the room of so many columns and rows. Nothing is typed into those that it covers.
    void join(int row, int column, int columns, int rows = 1);
    void setTip(int row, int column, const QString &tip);
    Kind kind(int row, int column) const;
    bool isEditable(int row, int column) const;
    bool hasEditableCells() const;
    QStringList choices(int row, int column) const;
    QHash<int, QSize> joins(int row) const { return rows_[row - 1].joins; } // by the column where they begin
    bool hasPicture(int row) const;
    Tone tone(int row, int column) const;
    Fill fill(int row, int column) const;
    void setRowMark(int row, const QString &mark); // the word in the row's head
    QString rowMark(int row) const;

    // Between these two nothing is redrawn: for filling a long list.
    void beginFill()
    {
        beginResetModel();
        filling_ = true;
    }
    void endFill()
    {
        filling_ = false;
        endResetModel();
    }

    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

signals:
    void edited(int row, int column); // by the user, not by the program

private:
    struct Cell {
        QString text;
        Tone tone = Tone::Plain;
        Fill fill = Fill::None;
        std::optional<Kind> kind = {};
        std::optional<bool> editable = {};
        QString tip = {};
        QColor colour = {};
    };
    struct Row {
        QList<Cell> cells;
        QString mark = {};
        bool bold = false;
        bool large = false;
        QHash<int, QStringList> choices = {}; // by column
        QHash<int, QSize> joins = {};
    };
    const Cell *cell(int row, int column) const;
    Cell *cell(int row, int column);
    void changed(int row, int column);
    void rowChanged(int row);

    QList<Column> columns_;
    QList<Row> rows_;
    bool filling_ = false;
};
