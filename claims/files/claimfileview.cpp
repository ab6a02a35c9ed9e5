#include "claims/files/claimfileview.h"

#include "claims/files/claimfolder.h"
#include "claims/files/edilayouts.h"
#include "fee/month/claimrecord.h"
#include "foundation/codes.h"
#include "platform/linefile.h"
#include "platform/paths.h"

#include <QDate>
#include <QLocale>

// ---- names

QString LookupField(const Database &database, const QString &table, const QString &index, const QString &key,
                    const QString &field)
{
    Rows row = database.rows(QString("select %1 from {%2} where %3 = ?").arg(field, table, index), {key});
    return row.next() ? row.text(0) : " ";
}

static std::optional<Database> opened(const QString &path)
{
    try {
        return Database(path);
    } catch (const DbError &) {
        return {};
    }
}

static QString nameIn(const std::optional<Database> &master, const QString &table, const QString &index,
                      const QString &key, const QString &field)
{
    try {
        return master && !key.isEmpty() ? LookupField(*master, table, index, key, field).trimmed()
                                        : QString();
    } catch (const DbError &) {
        return {};
    }
}

CodeNames::CodeNames(const QString &diseases, const QString &items)
    : diseases_(opened(diseases)), items_(opened(items))
{
}

QString CodeNames::disease(const QString &code) const
{
    return nameIn(diseases_, "dis", "code", code.size() > 3 ? code.left(3) + '.' + code.mid(3) : code, "nmk");
}

QString CodeNames::item(const QString &claimCode) const
{
    static const QMap<QChar, QString> surcharges{{'1', "(야간)"}, {'2', "(주간응급)"}, {'5', "(공휴)"}};
    if (claimCode.isEmpty()) return {};
    // A fee's code is five characters and three for its surcharges; files leave three zeros out.
    for (const QString &key : {claimCode, claimCode.left(5), claimCode.left(5) + "000", claimCode.left(4)}) {
        const QString name = nameIn(items_, "medi", "ycode5", key, "nmk5");
        if (name.isEmpty()) continue;
        const QChar chapter = claimCode[0].toUpper();
        const bool isTreatment = claimCode.size() == 8 && chapter >= 'L' && chapter <= 'T';
        return isTreatment ? name + surcharges.value(claimCode[6]) : name;
    }
    return {};
}

// ---- the header

namespace
{
// Two columns of labelled values, and below them the totals.
class HeaderSheet
{
public:
    enum { Left = 2, Right = 5 };
    enum { TitleRow = 8, AllRow, InpatientRow, OutpatientRow, DiffFeeRow };

    explicit HeaderSheet(Sheet &sheet) : sheet_(sheet)
    {
        sheet.setColumns(
            {{"", 116}, {"", 110}, {"", 110}, {"", 116}, {"", 130, Sheet::Text, false, true}, {"", 110}});
        sheet.clear();
        sheet.setRows(OutpatientRow);
        down(Left - 1, {"요양기관지정번호", "수신기관", "청구번호", "보험자종별구분", "청구일자", "진료년월"},
             Fill::Head);
        down(Right - 1,
             {"요양기관명칭", "작성자주민번호", "청구인", "작성자", "의료보호진료구분", "청구구분"},
             Fill::Head);
        label(TitleRow, 1, "진료형태");
        totals(TitleRow, {"청구건수", "총진료비", "본인부담금", "청구액", "장애인기금"});
        sheet.setFill(TitleRow, Fill::Head);
        label(AllRow, 1, "01.계");
        label(InpatientRow, 1, "02.의과입원");
        label(OutpatientRow, 1, "03.의과외래");
    }

    void label(int row, int column, const QString &text)
    {
        sheet_.setText(row, column, text);
        sheet_.setFill(row, column, Fill::Head);
    }

    void down(int column, const QStringList &texts, Fill fill = Fill::None)
    {
        for (int row = 1; row <= texts.size(); ++row) {
            sheet_.setText(row, column, texts[row - 1]);
            sheet_.setFill(row, column, fill);
        }
    }

    void totals(int row, const QStringList &texts)
    {
        for (int column = 2; column < texts.size() + 2; ++column) {
            sheet_.setKind(row, column, Sheet::Number);
            sheet_.setText(row, column, texts[column - 2]);
        }
    }

private:
    Sheet &sheet_;
};
} // namespace

static QStringList textsOf(const FileRecord &record, const QStringList &names, const QString &ending = {})
{
    QStringList texts;
    for (const QString &name : names) texts += name.isEmpty() ? name : record.text(name + ending);
    return texts;
}

static void showUnversionedHeader(const FileRecord &header, HeaderSheet &sheet)
{
    sheet.down(sheet.Left, textsOf(header, {"요양기관기호", "수신기관", "청구번호", "보험자종별구분",
                                            "청구일자", "진료년월"}));
    sheet.down(sheet.Right, textsOf(header, {"요양기관명칭", "작성자주민번호", "청구인", "작성자",
                                             "의료보호진료구분", "청구구분"}));
    for (int group = 1; group <= 3 && !header.bytes().isEmpty(); ++group) {
        QStringList numbers;
        for (const char *name : {"청구건수", "총진료비", "본인일부부담금", "청구액", "장애인기금"})
            numbers += decimalText(header.part("청구내역", group).number(name));
        sheet.totals(sheet.TitleRow + group, numbers);
    }
}

static void showVersionedHeader(const FileRecord &header, HeaderSheet &sheet)
{
    const bool showsAid = header.text("서식버전") == "040" && header.text("서식번호") == "H011";
    sheet.down(sheet.Left, textsOf(header, {"요양기관기호", "수신기관", "청구번호", "보험자종별", "청구일자",
                                            "진료년월"}));
    sheet.down(sheet.Right, textsOf(header, {"", "작성자주민등록번호", "청구인성명", "작성자성명",
                                             showsAid ? "보험자종별" : "", "청구구분"}));
    const QStringList totals{"건수", "요양급여비용총액", "본인일부부담금", "청구액", "장애인의료비"};
    sheet.totals(sheet.AllRow, textsOf(header, totals, "계"));
    sheet.totals(header.text("진료형태") == "1" ? sheet.InpatientRow : sheet.OutpatientRow,
                 textsOf(header, totals));
}

// ---- a statement

int addLineRow(Sheet &sheet, const LineCells &cells, Fill fill)
{
    const int row = sheet.rows() + 1;
    sheet.setRows(row);
    for (const auto &[column, text] : cells) {
        const bool isAmount = sheet.kind(row, column) == Sheet::Amount;
        sheet.setText(
            row, column,
            isAmount ? QLocale(QLocale::Korean).toString(text.toDouble(), 'f', QLocale::FloatingPointShortest)
                     : text);
    }
    sheet.setFill(row, fill);
    return row;
}

int addMemoRow(Sheet &sheet, int hangColumn, int textColumn, const QString &memo)
{
    const int row =
        addLineRow(sheet, {{hangColumn, "메"}, {hangColumn + 1, "모"}, {textColumn, memo}}, Fill::NoteRed);
    sheet.join(row, textColumn, sheet.columns() - textColumn + 1);
    return row;
}

namespace LineColumn
{
enum {
    Number = 1,
    Hang,
    Mok,
    CodeKind,
    Code,
    PriceKind,
    UnitPrice,
    Dose,
    Days,
    Amount,
    Date,
    Outsourced,
    SentOn,
    Laboratory,
    Exception,
    Confirmation,
    Equivalent,
    Name,
};
}

static const struct {
    const char *title, *oldTitle; // none: the old format has no such column
    int width;
    Sheet::Kind kind;
    const char *field; // of a coded entry
} lineColumns[] = {
    {"줄번", "줄번", 40, Sheet::Number, ""},
    {"항/일수", "항", 56, Sheet::Text, "항"},
    {"목/반복", "목", 56, Sheet::Text, "목"},
    {"분", "분", 30, Sheet::Text, "코드구분"},
    {"코드", "코드", 90, Sheet::Text, "연합코드"},
    {"I II/줄번", "I II", 60, Sheet::Text, "I,II구분"},
    {"단가 / 1회투약량", "단가", 72, Sheet::Amount, "약가"},
    {"일투", "일투", 48, Sheet::Number, "일일투여량"},
    {"총투", "총투", 40, Sheet::Number, "총투여일수"},
    {"금액", "금액", 76, Sheet::Amount, "금액"},
    {"투여일자/교부번호", "투여일자", 118, Sheet::Number, "투여실시일자"},
    {"수탁", "수탁", 38, Sheet::Text, "수탁기관구분"},
    {"검사의뢰일", nullptr, 76, Sheet::Text, "검사의뢰일"},
    {"수탁기관기호", nullptr, 84, Sheet::Text, "수탁기관기호"},
    {"예외", nullptr, 38, Sheet::Text, "예외구분"},
    {"확인", "확인", 38, Sheet::Text, "확인코드"},
    {"준용", "준용", 38, Sheet::Text, "준용명"},
    {"명칭", "명칭", 120, Sheet::Text, ""},
};

namespace
{
// Coded lines, memos and prescribed drugs are numbered through; subtotals stand between them.
class LineSheet
{
public:
    LineSheet(Sheet &sheet, const CodeNames &names) : sheet_(sheet), names_(names) {}

    void addEntries(const FileRecord &record)
    {
        for (int n = 1; n <= record.layout().field("진료내역").count; ++n) {
            const FileRecord entry = record.part("진료내역", n);
            if (entry.text("항").isEmpty()) continue;
            entry.text("코드구분") == "0" ? addSubtotal(entry) : addCoded(entry);
        }
    }

    void addMemos(const FileRecord &record)
    {
        for (int n = 1; n <= record.layout().field("메모").count; ++n) {
            const QString memo = record.text("메모", n);
            if (!memo.isEmpty()) number(addMemoRow(sheet_, LineColumn::Hang, LineColumn::CodeKind, memo));
        }
    }

    void addPrescribed(const FileRecord &drug)
    {
        const auto plain = [&](const char *name) { return decimalText(drug.number(name)); };
        const QString issue = drug.text("처방전교부번호");
        number(add({{LineColumn::Hang, plain("처방일수")},
                    {LineColumn::Mok, plain("반복조제일수")},
                    {LineColumn::CodeKind, drug.text("코드구분")},
                    {LineColumn::Code, drug.text("연합코드")},
                    {LineColumn::PriceKind, plain("줄번호")},
                    {LineColumn::UnitPrice, plain("1회투약량")},
                    {LineColumn::Dose, plain("1일투여횟수")},
                    {LineColumn::Days, plain("총투약일수")},
                    {LineColumn::Date, issue.left(8) + '-' + issue.mid(8)},
                    {LineColumn::Laboratory, "원외처방전"}},
                   Fill::NoteBlue));
    }

private:
    void addSubtotal(const FileRecord &entry)
    {
        add({{LineColumn::Hang, entry.text("항")},
             {LineColumn::Mok, entry.text("목")},
             {LineColumn::CodeKind, "0"},
             {LineColumn::Code, "소  계"},
             {LineColumn::UnitPrice, decimalText(entry.number("금액(I)"))},
             {LineColumn::Amount, decimalText(entry.number("금액(II)"))}},
            Fill::NoteYellow);
    }

    void addCoded(const FileRecord &entry)
    {
        LineCells cells{{LineColumn::Name, names_.item(entry.text("연합코드"))}};
        int column = 0;
        for (const auto &shown : lineColumns) {
            ++column;
            if (!entry.layout().has(shown.field) || entry.text(shown.field).isEmpty()) continue;
            cells.emplace_back(column, shown.kind == Sheet::Text ? entry.text(shown.field)
                                                                 : decimalText(entry.number(shown.field)));
        }
        number(add(cells, Fill::None));
    }

    int add(const LineCells &cells, Fill fill) { return addLineRow(sheet_, cells, fill); }
    void number(int row) { sheet_.setNumber(row, LineColumn::Number, ++numbered_); }

    Sheet &sheet_;
    const CodeNames &names_;
    int numbered_ = 0;
};
} // namespace

// "3,10,17" of a 9 for each day with a visit.
static QString visitDays(const QString &marks)
{
    QStringList days;
    for (int day = 1; day <= marks.size(); ++day)
        if (marks[day - 1] == '9') days += QString::number(day);
    return days.join(',');
}

LabelledTexts labelledFields(const FileRecord &record, bool withSpares)
{
    LabelledTexts texts;
    for (const auto &[field, text] : SplitClaimRecord(record))
        if (withSpares || !field.isSpare())
            texts.emplace_back(field.label, field.name == "내원일" ? visitDays(text) : text);
    return texts;
}

void showLabelled(const LabelledTexts &texts, Sheet &sheet)
{
    sheet.setColumns({{"", 184}, {"", 120, Sheet::Text, false, true}});
    sheet.clear();
    sheet.setRows(int(texts.size()));
    for (int row = 1; row <= sheet.rows(); ++row) {
        sheet.setText(row, 1, texts[row - 1].first);
        sheet.setFill(row, 1, Fill::Head);
        sheet.setText(row, 2, texts[row - 1].second);
    }
}

void showDiagnoses(const FileRecord &general, const CodeNames &names, Sheet &sheet)
{
    sheet.setColumns({{"코드", 60},
                      {"특정", 52},
                      {"상해", 40},
                      {"구분", 40},
                      {"수술", 40},
                      {"과", 36},
                      {"진료개시", 80},
                      {"공란", 40},
                      {"경로", 40},
                      {"결과", 40},
                      {"명    칭", 160, Sheet::Text, false, true}});
    sheet.clear();
    sheet.setRows(6);
    for (int row = 1; row <= sheet.rows(); ++row) {
        const FileRecord diagnosis = general.part("상병내역", row);
        int column = 0;
        for (const auto &[field, text] : SplitClaimRecord(diagnosis)) sheet.setText(row, ++column, text);
        sheet.setText(row, ++column, names.disease(diagnosis.text("상병분류기호")));
    }
}

// ---- the two formats

QString FileChoice::stem() const
{
    return ClaimKind::filePrefix(kind) + QDate(year, month, 1).toString("yyMM");
}

namespace
{
class EdiFormats : public ClaimFormat
{
public:
    QString pattern(const FileChoice &choice) const override
    {
        return choice.stem() + "0???." + "ABC"[choice.insurer] + '0' +
               QString::number(isOld_ ? 0 : choice.careForm + 1);
    }

    QMap<QString, QString> files(const QString &folder, const FileChoice &choice) const override
    {
        QMap<QString, QString> files;
        for (const QString &name : claimFilesIn(folder, pattern(choice)))
            files[name.section('.', 0, 0).right(4)] = name;
        return files;
    }

    QList<Sheet::Column> listColumns() const override
    {
        return {{"이름", 90, Sheet::Text, false, true}, {"율액", 40}};
    }

    FiledClaim read(const QString &folder, const QStringList &names) const override
    {
        const QList<QByteArray> records = rawLines(Paths::real(folder + '/' + names.first()));
        QList<FiledStatement> statements;
        double last = 0;
        for (const QByteArray &bytes : records.mid(1)) {
            const FileRecord record(general_, bytes);
            const double serial = record.number("일련번호");
            // A file's inpatients and outpatients are each numbered from 1.
            if (serial != last || record.number("확장번호") == 1) {
                const QString name = record.text("수진자성명");
                statements.append({name, {name, record.text("정율&정액구분")}});
            }
            if (!statements.isEmpty()) statements.last().records += bytes;
            last = serial;
        }
        return {records.value(0), statements, {}};
    }

    void showStatement(const QList<QByteArray> &records, const CodeNames &names,
                       StatementSheets &sheets) const override
    {
        sheets.lines.setColumns(columns());
        sheets.lines.clear();
        LineSheet lines(sheets.lines, names);
        FileRecord general(general_, QByteArray());
        for (const QByteArray &bytes : records)
            if (const FileRecord record(general_, bytes); record.number("확장번호") == 1)
                general = record;
            else
                addLines(bytes, lines);
        showLabelled(labelledFields(general, isOld_), sheets.general);
        showDiagnoses(general, names, sheets.diagnoses);
    }

protected:
    explicit EdiFormats(bool isOld) : isOld_(isOld), general_(isOld ? OldEdi::general : Edi::general) {}
    virtual void addLines(const QByteArray &record, LineSheet &lines) const = 0;

private:
    QList<Sheet::Column> columns() const
    {
        QList<Sheet::Column> columns;
        for (const auto &column : lineColumns) {
            const char *title = isOld_ ? column.oldTitle : column.title;
            columns.append({title, title ? column.width : 0, column.kind});
        }
        columns.last().stretch = true;
        return columns;
    }

    const bool isOld_;
    const RecordLayout &general_;
};

class OldEdiFormat : public EdiFormats
{
public:
    OldEdiFormat() : EdiFormats(true) {}
    QString title() const override { return "EDI 청구 화면보기"; }
    Choices choices() const override { return {{"1.일반청구", "2.보완청구", "3.추가청구"}, {}, 0, false}; }

    void showHeader(const QByteArray &record, Sheet &sheet) const override
    {
        HeaderSheet header(sheet);
        showUnversionedHeader({OldEdi::header, record}, header);
    }

    void addLines(const QByteArray &record, LineSheet &lines) const override
    {
        const FileRecord memo(OldEdi::memo, record);
        memo.text("메모구분").isEmpty() ? lines.addEntries({OldEdi::lines, record}) : lines.addMemos(memo);
    }
};

class EdiFormat : public EdiFormats
{
public:
    EdiFormat() : EdiFormats(false) {}
    QString title() const override { return "EDI 청구 화면보기(의약분업용)"; }

    Choices choices() const override
    {
        return {{"1.일반청구", "2.보완청구", "3.추가청구", "4.누락청구"}, {"1.입원", "2.외래"}, 1, true};
    }

    void showHeader(const QByteArray &record, Sheet &sheet) const override
    {
        HeaderSheet header(sheet);
        const int row = header.DiffFeeRow;
        sheet.setRows(row);
        header.label(row, 1, "진료일수");
        header.label(row, 3, "차등지수");
        header.label(row, 5, "차등지수청구액");
        if (!record.startsWith("040") && !record.startsWith("050"))
            return showUnversionedHeader({Edi::earlyHeader, record}, header);

        const FileRecord versioned(record.startsWith("040") ? Edi::header040 : Edi::header050, record);
        showVersionedHeader(versioned, header);
        sheet.setText(row, 2, versioned.pointed("진료일수"));
        sheet.setText(row, 4, versioned.pointed("차등지수"));
        sheet.setText(row, 6, versioned.text("차등수가청구액"));
    }

    void addLines(const QByteArray &record, LineSheet &lines) const override
    {
        const FileRecord drug(Edi::prescription, record), memo(Edi::memo, record);
        if (drug.text("처방전구분") == Edi::prescriptionMark)
            lines.addPrescribed(drug);
        else if (memo.text("메모구분") == Edi::memoMark)
            lines.addMemos(memo);
        else
            lines.addEntries({Edi::lines, record});
    }
};
} // namespace

const ClaimFormat &ediFormat()
{
    static const EdiFormat format;
    return format;
}

const ClaimFormat &oldEdiFormat()
{
    static const OldEdiFormat format;
    return format;
}
