#include "visit/departments/labresults.h"

#include "foundation/texts.h"

namespace
{
struct Section {
    QStringList titles; // over the items
    QString listed;     // over the results
};
const Section &sectionOf(Board board)
{
    static const Section sections[] = {{{"Laboratory", "Unit", "정상치1", "정상치2"}, "Laboratory"},
                                       {{"X_Ray", "매수", "촬영방법", "필름코드^매수"}, "XRay"},
                                       {{"Physic", "Dos", "용법", "치료시간"}, "Physic"}};
    return sections[int(board) - 1];
}

// With its fee: a number that was given to another test since must not show the old one's results.
QString itemKey(Board board, const QString &group, const QString &no, const QString &fee)
{
    return QStringList{QString::number(int(board)), group, no, fee}.join('^').toUpper();
}

int appendRow(Sheet &sheet)
{
    sheet.setRows(sheet.rows() + 1);
    return sheet.rows();
}

int appendHeading(Sheet &sheet, const QStringList &texts)
{
    const int row = appendRow(sheet);
    for (int column = 1; column <= texts.size(); ++column) sheet.setText(row, column, texts[column - 1]);
    sheet.setFill(row, Fill::Head);
    sheet.setBold(row, true);
    return row;
}
} // namespace

// ---- the items

void LabItemSheet::show(const QList<BoardItem> &items, const QList<LabRecord> &records, const QString &ymd)
{
    QMap<Board, QStringList> otherDays;
    ofTheDay_.clear();
    for (const LabRecord &record : records) {
        QStringList &days = otherDays[record.board];
        if (record.Rec_Ymd == ymd)
            ofTheDay_ += record;
        else if (days.isEmpty() || days.last() != record.Rec_Ymd)
            days += record.Rec_Ymd;
    }
    QList<Sheet::Column> columns{{"", 170, Text, false, true}, {"", 88}, {"", 56}, {"", 66}, {"", 100}};
    for (const QStringList &days : std::as_const(otherDays))
        while (columns.size() < High + days.size()) columns += Sheet::Column{"", 88};

    clear();
    setColumns(columns);
    items_.clear(), rowsByItem_.clear(), headings_.clear(), marked_.clear();
    beginFill();
    for (const BoardItem &item : items) {
        if (!headings_.contains(item.board)) addHeading(item.board, otherDays[item.board], ymd);
        const int row = appendRow(*this);
        items_[row] = item;
        rowsByItem_[itemKey(item.board, item.group, item.no, item.fee)] = row;
        const QString code = item.code().mid(1);
        setText(row, Name,
                item.isHead ? '[' + code.chopped(item.no.size()) + ']' + item.name
                            : '[' + code + "] " + item.name);
        setTip(row, Name, item.name);
        setBold(row, item.isHead);
        if (item.isHead) setTone(row, Name, Tone::Past);
    }
    for (const LabRecord &record : records)
        if (record.Rec_Ymd == ymd)
            addResult(rowOf(record), Result, record.resultText());
        else
            showOtherDay(record, FirstOtherDay + int(otherDays[record.board].indexOf(record.Rec_Ymd.text())));
    mark({});
    endFill();
}

void LabItemSheet::addHeading(Board board, const QStringList &otherDays, const QString &ymd)
{
    const bool hasResults = std::any_of(ofTheDay_.cbegin(), ofTheDay_.cend(),
                                        [board](const LabRecord &record) { return record.board == board; });
    QStringList texts = sectionOf(board).titles;
    texts.insert(Result - 1, hasResults ? dashedYmd(ymd) : "검사결과");
    for (const QString &day : otherDays) texts += dashedYmd(day);
    headings_[board] = appendHeading(*this, texts);
}

void LabItemSheet::showOtherDay(const LabRecord &record, int column)
{
    const int row = rowOf(record);
    if (!row) return;
    const bool isDone = !record.Rec_Result->isEmpty();
    const QStringList taken{record.exposuresText(), record.Rec_Tt(LabRecord::XrayUsage),
                            record.Rec_Tt(LabRecord::Films)};
    addResult(row, column, !isDone && record.board == Board::Xray ? taken.join(',') : record.resultText());
    if (fill(row, column) != Fill::NoteRed) setFill(row, column, isDone ? Fill::NoteRed : Fill::NoteYellow);
}

// An X-ray may have been taken twice on a day.
void LabItemSheet::addResult(int row, int column, const QString &result)
{
    if (!row || result.isEmpty()) return;
    const QString before = text(row, column);
    setText(row, column, before.isEmpty() ? result : before + " / " + result);
    setTip(row, column, text(row, column));
}

int LabItemSheet::mark(const QList<LabRecord> &ordered)
{
    QHash<int, const LabRecord *> details;
    for (const LabRecord &record : std::as_const(ofTheDay_)) details[rowOf(record)] = &record;
    const QSet<int> before = std::exchange(marked_, {});
    for (const LabRecord &record : ordered) {
        details[rowOf(record)] = &record;
        marked_ += rowOf(record);
    }
    int firstNew = 0;
    for (const int row : items_.keys()) {
        const bool isMarked = marked_.contains(row);
        if (isMarked && !firstNew && !before.contains(row)) firstNew = row;
        for (const int column : {Name, Result}) setFill(row, column, isMarked ? Fill::Fixed : Fill::None);
        setRowMark(row, isMarked ? "지시" : "");
        showDetails(row, details.value(row));
    }
    return firstNew;
}

// How it is done at this visit goes before how it usually is.
void LabItemSheet::showDetails(int row, const LabRecord *record)
{
    const BoardItem &item = items_[row];
    QStringList texts{item.unit, item.usage, item.limit};
    if (record && item.board == Board::Xray)
        texts = {record->exposuresText(), record->Rec_Tt(LabRecord::XrayUsage),
                 record->Rec_Tt(LabRecord::Films)};
    if (record && item.board == Board::Physiotherapy)
        texts = {record->Rec_Tt(LabRecord::PhysioDose), record->Rec_Tt(LabRecord::PhysioUsage),
                 record->Rec_Tt(LabRecord::PhysioTime)};
    for (const int column : {Unit, Low, High}) setText(row, column, texts[column - Unit]);
}

int LabItemSheet::rowOf(const LabRecord &record) const
{
    return rowsByItem_.value(itemKey(record.board, record.Rec_Group, record.Rec_No, record.Rec_Fee));
}

const BoardItem *LabItemSheet::itemAt(int row) const
{
    const auto item = items_.constFind(row);
    return item == items_.cend() ? nullptr : &*item;
}

// ---- the list

LabResultSheet::LabResultSheet()
    : Sheet(
          {{"Laboratory", 140, Text, false, true}, {"Result", 96}, {"매수", 40}, {"용법", 44}, {"필름", 76}})
{
}

void LabResultSheet::show(const QList<LabRecord> &records)
{
    beginFill();
    clear();
    const LabRecord *last = nullptr;
    for (const LabRecord &record : records) {
        const bool beginsSection = !last || last->board != record.board;
        if (beginsSection) appendHeading(*this, {sectionOf(record.board).listed});
        if (beginsSection || last->Rec_Ymd != record.Rec_Ymd) {
            setText(appendRow(*this), Name, dashedYmd(record.Rec_Ymd));
            setTone(rows(), Tone::Past);
        }
        last = &record;

        const int row = appendRow(*this);
        setText(row, Name, ' ' + record.Rec_Nm.text());
        if (record.Rec_Result->isEmpty()) setTone(row, Name, Tone::Warning);
        setText(row, Result, record.resultText());
        setTip(row, Result, record.resultText());
        setText(row, Exposures, record.exposuresText());
        setText(row, Usage, record.Rec_Tt(LabRecord::XrayUsage));
        setText(row, Films, record.Rec_Tt(LabRecord::Films));
    }
    endFill();
}
