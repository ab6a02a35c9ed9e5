#include "claims/diskette/diskformats.h"

#include "claims/diskette/diskettes.h"
#include "claims/diskette/disklayouts.h"
#include "claims/files/claimfolder.h"
#include "claims/files/edilayouts.h"
#include "fee/month/claimrecord.h"

static QString withNumber(const QString &numbers, qsizetype number)
{
    return (numbers.isEmpty() ? numbers : numbers + ',') + QString::number(number);
}

static QString cutShort(const QString &name)
{
    return QString("'%1' 파일이 중간에서 끊겼거나 청구화일이 아닙니다.").arg(name);
}

namespace
{
// A claim is a row of files in the folder, or the one on the diskette.
class DiskFormats : public ClaimFormat
{
public:
    QString pattern(const FileChoice &choice) const override
    {
        return choice.isDiskette ? patternInDrive() : fileName(choice, 0);
    }

    QMap<QString, QString> files(const QString &folder, const FileChoice &choice) const override
    {
        QMap<QString, QString> files;
        for (int n = 0; n < (choice.isDiskette ? 1 : most()); ++n) {
            QStringList found = claimFilesIn(folder, n ? fileName(choice, n) : pattern(choice));
            found.removeIf([](const QString &name) { return !name.back().isDigit(); }); // the institution's
            if (found.isEmpty()) break;
            files[QString::asprintf("%03d", n)] = found.first();
        }
        return files;
    }

    FiledClaim read(const QString &folder, const QStringList &names) const override
    {
        FiledClaim claim;
        for (const QString &name : names) try {
                add(claim, name, readClaimFile(folder + '/' + name));
            } catch (const Failure &failure) {
                claim.faults += failure.text;
            }
        return claim;
    }

protected:
    static QList<Sheet::Column> withRecordColumns(const QStringList &titles)
    {
        QList<Sheet::Column> columns{{"율액", 38}, {"수진자", 70}, {"주민번호", 116}, {"파일명", 108}};
        for (const QString &title : titles) columns.append({title, 74});
        columns.last().stretch = true;
        return columns;
    }

private:
    virtual int most() const = 0;
    virtual QString patternInDrive() const = 0;
    virtual QString fileName(const FileChoice &choice, int n) const = 0; // from 0
    virtual void add(FiledClaim &claim, const QString &name, const QByteArray &content) const = 0;
};

// ---- records of 512 bytes

// Where the viewer has other words than the layout.
LabelledTexts relabelled(LabelledTexts texts, const QHash<QString, QString> &labels)
{
    for (auto &[label, text] : texts) label = labels.value(label, label);
    return texts;
}

class DiskFormat : public DiskFormats
{
public:
    QString title() const override { return "디스켙청구 화면보기"; }
    Choices choices() const override
    {
        return {{"1.일반청구", "2.보완청구", "3.추가청구"}, {}, 0, false, true};
    }
    QList<Sheet::Column> listColumns() const override { return withRecordColumns({"레코드번호"}); }

    void showHeader(const QByteArray &record, Sheet &sheet) const override
    {
        const FileRecord header(diskLayouts().header, record);
        const LabelledTexts own = labelledFields(header, true);
        const int beforeTotals = 15;
        LabelledTexts texts = own.first(beforeTotals);
        for (int n = 1; n <= header.layout().field("청구내역").count; ++n) {
            LabelledTexts totals = labelledFields(header.part("청구내역", n), true);
            totals.first().first.prepend(QStringList{"계 ", "입원 ", "외래 "}.value(n - 1));
            texts += totals;
        }
        showLabelled(relabelled(texts + own.mid(beforeTotals), {{"요양기관기호", "요양기관번호"},
                                                                {"일련번호", "명세서 일련번호"},
                                                                {"No", "LAYOUT NO"},
                                                                {"본인일부부담금", "본인부담금"},
                                                                {"증 출력여부", "증출력여부"},
                                                                {"next확장번호", "NEXT확장번호"}}),
                     sheet);
    }

    void showStatement(const QList<QByteArray> &records, const CodeNames &names,
                       StatementSheets &sheets) const override
    {
        // clang-format off
        static const QHash<QString, QString> labels{
            {"요양기관기호", "요양기관지정번호"}, {"일련번호", "명세서일련번호"}, {"의료보험증번호", "보험증번호"},
            {"피보험자성명", "피보험자명"}, {"수진자성명", "수진자명"}, {"주민등록번호", "수진자주민번호"},
            {"마취전문의자격번호", "마취전문의번호"}, {"입,내원일수", "입.내원일수"}, {"정율&정액구분", "율,액"},
            {"소계1", "소계(I)"}, {"소계2", "소계(II)"}, {"본인일부부담금", "본인부담금"}, {"공상등구별", "공상등구분"},
            {"초진회수", "초진 횟수"}, {"초진야간공휴회수", "야간,공휴횟수"}, {"재진회수", "재진 횟수"},
            {"재진야간공휴회수", "야간,공휴횟수"}, {"원외처방전발행회수", "원외처방전발행횟수"},
            {"의료보호종별구분", "의료보호 종별구분"}, {"대불금또는장애인기금", "장애인기금"},
            {"당월분리청구명세서일련번호", "당월분리청구 명세서"}, {"next확장번호", "NEXT확장번호"}};
        sheets.lines.setColumns({
            {"항", 36}, {"목", 36}, {"분", 30}, {"연합코드", 90}, {"공란", 40}, {"I,II", 40}, {"단가", 76, Sheet::Amount},
            {"일투", 52, Sheet::Number}, {"총투", 44, Sheet::Number}, {"금액", 80, Sheet::Amount}, {"투여일자", 70},
            {"수탁기관구분", 84}, {"명    칭", 160, Sheet::Text, false, true}});
        // clang-format on
        const FileRecord general(diskLayouts().general, records.value(0));
        showLabelled(relabelled(labelledFields(general, true), labels), sheets.general);
        showDiagnoses(general, names, sheets.diagnoses);
        sheets.lines.clear();
        for (const QByteArray &bytes : records.mid(1)) {
            const FileRecord memos(diskLayouts().memo, bytes), lines(diskLayouts().lines, bytes);
            const bool isMemo = memos.text("메모구분") == Edi::memoMark;
            for (int n = 1; n <= 9; ++n)
                if (!isMemo)
                    addEntry(lines.part("진료내역", n), names, sheets.lines);
                else if (const QString memo = memos.text("메모", n); !memo.isEmpty())
                    addMemoRow(sheets.lines, Hang, CodeKind, memo);
        }
    }

private:
    enum LineColumn { Hang = 1, Mok, CodeKind, Code, UnitPrice = 7, Amount = 10, Name = 13 };

    int most() const override { return 101; }
    QString patternInDrive() const override { return "*.?_?"; }
    QString fileName(const FileChoice &choice, int n) const override
    {
        return choice.stem() + Diskette{choice.insurer + 1, n + 1}.extension();
    }

    // Inpatients and outpatients are numbered apart, so a serial may come twice in a row.
    void add(FiledClaim &claim, const QString &name, const QByteArray &content) const override
    {
        const int count = int(content.size() / diskRecordLength);
        bool isOpen = false, isWhole = content.size() % diskRecordLength == 0;
        for (int number = 1; number <= count; ++number) {
            const FileRecord record(diskLayouts().general,
                                    content.mid((number - 1) * diskRecordLength, diskRecordLength));
            if (number == 1 && name.endsWith("_0")) {
                claim.header = record.bytes();
                continue;
            }
            if (record.text("확장번호") == "01") {
                const QString patient = record.text("수진자성명");
                claim.statements.append(
                    {patient,
                     {record.text("정율&정액구분"), patient, record.text("주민등록번호"), name, {}}});
                isWhole &= !std::exchange(isOpen, true);
            }
            isWhole &= isOpen;
            if (!isOpen) continue;
            FiledStatement &statement = claim.statements.last();
            statement.records += record.bytes();
            statement.cells.last() = withNumber(statement.cells.last(), number);
            isOpen = !record.bytes().endsWith("99");
        }
        if (isOpen || !isWhole) claim.faults += cutShort(name);
    }

    static void addEntry(const FileRecord &entry, const CodeNames &names, Sheet &sheet)
    {
        if (entry.text("항").isEmpty() || entry.text("항") == "0") return;
        if (entry.number("코드구분") == 0) {
            addLineRow(sheet,
                       {{Hang, entry.text("항")},
                        {Mok, entry.text("목")},
                        {Code, "소  계"},
                        {UnitPrice, decimalText(entry.number("금액(I)"))},
                        {Amount, decimalText(entry.number("금액(II)"))}},
                       Fill::NoteYellow);
            return;
        }
        LineCells cells;
        for (const RecordField &field : entry.layout().fields()) {
            if (field.form == EntryForm::Amounts) continue;
            const int column = int(cells.size()) + 1;
            const bool isNumber = column >= UnitPrice && column <= Amount;
            cells.emplace_back(column, isNumber ? decimalText(entry.number(field.name)) : entry.text(field));
        }
        cells.emplace_back(Name, names.item(entry.text("연합코드").toUpper()));
        addLineRow(sheet, cells, Fill::None);
    }
};

// ---- lines of text

class DiskLineFormat : public DiskFormats
{
public:
    QString title() const override { return "디스켙청구 화면보기(의약분업용)"; }

    Choices choices() const override
    {
        Choices choices = ediFormat().choices();
        choices.hasDrives = choices.saysLoaded = true;
        return choices;
    }

    QList<Sheet::Column> listColumns() const override
    {
        return withRecordColumns({"일반내역", "병명내역", "진료내역", "위탁내용", "처방내역", "메모내역"});
    }

    void showHeader(const QByteArray &record, Sheet &sheet) const override
    {
        showLabelled(labelledFields({DiskClaimLineFile::header, record}, true), sheet);
    }

    void showStatement(const QList<QByteArray> &records, const CodeNames &,
                       StatementSheets &sheets) const override
    {
        showLabelled(labelledFields({DiskClaimLineFile::general, records.value(0)}, false), sheets.general);
        layOut(sheets.diagnoses, DiskClaimLineFile::diagnosis, {});
        layOut(sheets.lines, DiskClaimLineFile::line, {{"약,수가명", 80}});
        for (const char type : types)
            for (const QByteArray &record : records) {
                if (typeOf(record) != type || type == General) continue;
                if (type == Diagnosis)
                    addLineRow(sheets.diagnoses, cellsOf({DiskClaimLineFile::diagnosis, record}), Fill::None);
                else if (type == Memo)
                    addMemoRow(sheets.lines, Hang, Code,
                               FileRecord(DiskClaimLineFile::memo, record).text("메모"));
                else
                    addLine({DiskClaimLineFile::line, record}, sheets.lines);
            }
    }

private:
    enum Type : char { Header = '0', General, Diagnosis, Line, Outsourced, Prescribed, Memo = '8', End };
    enum LineColumn { Hang = 1, Code = 4, UnitPrice = 6, Amount = 10 };
    static inline const QList<char> types{General,    Diagnosis,  Line,
                                          Outsourced, Prescribed, Memo}; // as listed and shown

    static char typeOf(const QByteArray &record) { return record.size() > 16 ? record[16] : ' '; }

    int most() const override { return 50; }
    QString patternInDrive() const override { return "*.???"; }
    QString fileName(const FileChoice &choice, int n) const override
    {
        return choice.stem() + '.' + insurerLetter(choice.insurer + 1) +
               QString::asprintf("%02d", n + (choice.careForm ? 1 : 51));
    }

    void add(FiledClaim &claim, const QString &name, const QByteArray &content) const override
    {
        qsizetype number = 0; // counted through all files
        for (const FiledStatement &statement : std::as_const(claim.statements))
            number += statement.records.size();
        const qsizetype before = claim.statements.size();
        for (QByteArray record : content.split('\n')) {
            if (record.endsWith('\r')) record.chop(1);
            const char type = typeOf(record);
            if (type == End) break;
            if (type == Header) claim.header = record;
            if (type == General) {
                const FileRecord general(DiskClaimLineFile::general, record);
                const QString patient = general.text("수진자 성명");
                claim.statements.append({patient, QStringList{general.text("정액.정율 구분"), patient,
                                                              general.text("주민번호"), name} +
                                                      QStringList(types.size())});
            }
            if (!types.contains(type) || claim.statements.isEmpty()) continue;
            claim.statements.last().records += record;
            QString &numbers = claim.statements.last().cells[4 + types.indexOf(type)];
            numbers = withNumber(numbers, ++number);
        }
        if (claim.statements.size() == before) claim.faults += cutShort(name);
    }

    // A column for each field, as wide as its title or its usual content.
    static void layOut(Sheet &sheet, const RecordLayout &layout, const QList<Sheet::Column> &further)
    {
        QList<Sheet::Column> columns;
        for (const RecordField &field : layout.fields()) {
            const bool isAmount = field.name == "단가" || field.name == "금액";
            const Sheet::Kind kind = isAmount                     ? Sheet::Amount
                                     : field.kind == field.Digits ? Sheet::Number
                                                                  : Sheet::Text;
            if (!field.isSpare())
                columns.append(
                    {field.label, 16 + qMax(12 * int(field.label.size()), 8 * qMin(field.width, 9)), kind});
        }
        columns += further;
        columns.last().stretch = true;
        sheet.setColumns(columns);
        sheet.clear();
    }

    static LineCells cellsOf(const FileRecord &record)
    {
        LineCells cells;
        int column = 0;
        for (const auto &[field, text] : SplitClaimRecord(record)) {
            if (field.isSpare()) continue;
            const bool isNumber = field.kind == field.Digits;
            const bool isNone = (isNumber || field.name == "일련번호") && record.number(field.name) == 0;
            ++column;
            if (!isNone) cells.emplace_back(column, isNumber ? decimalText(record.number(field.name)) : text);
        }
        return cells;
    }

    static void addLine(const FileRecord &line, Sheet &sheet)
    {
        const char type = typeOf(line.bytes());
        LineCells cells = cellsOf(line);
        Fill fill = type == Prescribed ? Fill::NoteBlue : type == Outsourced ? Fill::Open : Fill::None;
        if (type != Prescribed && line.text("분류") == "0") {
            cells = cells.first(Code - 1) + LineCells{{Code, "  소  계"},
                                                      {UnitPrice, decimalText(line.text("단가").toDouble())},
                                                      {Amount, decimalText(line.number("금액"))}};
            fill = Fill::NoteYellow;
        }
        addLineRow(sheet, cells, fill);
    }
};
} // namespace

const ClaimFormat &diskFormat()
{
    static const DiskFormat format;
    return format;
}

const ClaimFormat &diskLineFormat()
{
    static const DiskLineFormat format;
    return format;
}
