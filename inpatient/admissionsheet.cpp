#include "inpatient/admissionsheet.h"

#include "foundation/codes.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "inpatient/typeddate.h"
#include "payment/deposit.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"

#include <QScopeGuard>
#include <algorithm>

namespace
{
struct Field {
    enum Form { Words, Latin, Date, Month, Choice, Check };

    const char *heading;
    Form form;
    Text WardRow::*text = nullptr;
    Number WardRow::*number = nullptr;
    QStringList choices = {}; // each stands at the place of its number
    const char *tip = "";

    QString shown(const Admission &record) const;
    void enter(Admission &record, const QString &typed) const;
};
} // namespace

static QStringList departments() { return Department::texts("00.진료과없음"); }
QString departmentText(Department department) { return departments().value(department.place()); }

static const QList<Field> &fields()
{
    const auto choice = [](const char *heading, Number WardRow::*number, const QStringList &choices) {
        return Field{heading, Field::Choice, nullptr, number, choices};
    };
    static const QList<Field> fields{
        choice("입원구분", &WardRow::Rec_Bun,
               {"", "1.보험입원", "2.자보통원", "3.자보입원", "4.산재통원", "5.산재입원", "6.공상통원",
                "7.공상입원", "8.보호1입원", "9.보호2입원"}),
        {"입원(통원)최초일자", Field::Date, &WardRow::Rec_Inil},
        {"퇴원(통원끝)일자", Field::Date, &WardRow::Rec_Outil},
        choice("진단결과    (자보)", &WardRow::Rec_Jinkulga,
               {"", "1.계속", "2.이송", "3.회송", "4.사망", "5.기타"}),
        choice("치료구분    (산재)", &WardRow::Rec_Chirokulga,
               {"", "1.치유", "2.사망", "3.전원", "4.중지", "5.계속"}),
        {"진료개시일자(산재)", Field::Date, &WardRow::Rec_Startil},
        {"요양승인일자(산재)", Field::Date, &WardRow::Rec_Sungil},
        {"재해발생일자(산재)", Field::Date, &WardRow::Rec_Balil},
        {"사업체명    (산재)", Field::Words, &WardRow::Rec_Officenm},
        {.heading = "상병부위    (산재)",
         .form = Field::Latin,
         .text = &WardRow::Rec_Dispart,
         .tip = "상병부위(산재-1두부 2상지부 3체간부 4수족부 5하지부)"},
        {"입원실  구분1", Field::Words, &WardRow::Rec_Room},
        {"입원실  구분2", Field::Latin, &WardRow::Rec_Bed},
        {"청구 시작 일자", Field::Date, &WardRow::Rec_ChoStartil},
        {"청구  끝  일자", Field::Date, &WardRow::Rec_ChoEndil},
        {"청구년월", Field::Month, &WardRow::Rec_ClaimMonth},
        choice("조합분류", &WardRow::Rec_InsurerKind,
               {"0.분류없슴.", "1.연합회", "2.의료보호", "3.관리공단", "4.기타"}),
        {"담담간호원", Field::Words, &WardRow::Rec_Nursenm},
        {"담담의", Field::Words, &WardRow::Rec_Drnm},
        {"퇴원 확인", Field::Check, nullptr, &WardRow::Rec_Discharged},
        choice("진료과", &WardRow::Rec_Department, departments()),
    };
    return fields;
}

QString Field::shown(const Admission &record) const
{
    switch (form) {
    case Date: return dashedYmd(record.*text);
    case Choice: return choices.value(record.*number);
    case Check: return record.*number ? "1" : "";
    default: return record.*text;
    }
}

// As 200405 or 2004-5. The claim list knows a stay by these six digits, and would never find another
// spelling.
static QString typedMonth(const QString &typed)
{
    const QString text = typed.trimmed().replace('.', '-').replace('/', '-');
    if (text.isEmpty()) return {};
    const QDate month = QDate::fromString(text, text.contains('-') ? "yyyy-M" : "yyyyMM");
    if (!month.isValid() || month.year() < 1900) throw Failure("청구년월은 200405 처럼 입력하세요.");
    return month.toString("yyyyMM");
}

void Field::enter(Admission &record, const QString &typed) const
{
    const int injuredPartBytes = 10; // its column is wider, for a bed's note
    switch (form) {
    case Date: record.*text = typedYmd(typed); break;
    case Month: record.*text = typedMonth(typed); break;
    case Choice: record.*number = std::max(0, int(choices.indexOf(typed))); break;
    case Check: record.*number = typed == "1"; break;
    default: record.*text = text == &WardRow::Rec_Dispart ? cutBytes(typed, injuredPartBytes) : typed;
    }
}

static bool isEmpty(const Admission &record)
{
    return std::ranges::all_of(
        fields(), [&](const Field &field) { return field.shown(record) == field.shown(Admission()); });
}

static bool hasDeposits(const Admission &record)
{
    return std::ranges::any_of(ledgersOf(Settings::current()), [&](const QString &path) {
        return Database(path)
            .rows("select 1 from {misu} where Code = ? and tn1 = ?",
                  {record.Rec_Code.text(), record.number()})
            .next();
    });
}

AdmissionSheet::AdmissionSheet() { show(); }

void AdmissionSheet::load(const WardPatient &patient)
{
    const auto shows = qScopeGuard([this] { show(); });
    unclaimed_ = 0;
    patient_ = {}; // nobody writes into columns that only look empty
    records_.clear();
    for (const Admission &record :
         admissionsWhere(Database(Settings::current().Path_IpInf), "Code = ?", {patient.chtNo}))
        if (record.number() > 0) records_[record.number()] = record;
    patient_ = patient;
}

std::optional<Admission> AdmissionSheet::admission(int number) const
{
    return records_.contains(number) ? std::optional(records_[number]) : std::nullopt;
}

void AdmissionSheet::show()
{
    const int empty = 5;
    QList<Sheet::Column> columns;
    for (int number = 1; number <= last() + empty; ++number)
        columns += {QString::number(number), 120, Sheet::Text, !patient_.chtNo.isEmpty()};
    if (sheet.columns() != columns.size() || sheet.column(1).editable != columns.first().editable)
        sheet.setColumns(columns);
    sheet.setRows(int(fields().size()));
    for (int row = 1; row <= sheet.rows(); ++row) {
        const Field &field = fields()[row - 1];
        sheet.setRowMark(row, field.heading);
        for (int number = 1; number <= sheet.columns(); ++number) {
            if (field.form == Field::Choice)
                sheet.setChoices(row, number, field.choices);
            else if (field.form != Field::Words)
                sheet.setKind(row, number, field.form == Field::Check ? Sheet::Check : Sheet::Latin);
            sheet.setTip(row, number, field.tip);
            sheet.setText(row, number, records_.contains(number) ? field.shown(records_[number]) : QString());
        }
    }
}

void AdmissionSheet::change(int number, const std::function<void(Admission &)> &edit)
{
    const auto shows = qScopeGuard([this] { show(); });
    if (patient_.chtNo.isEmpty()) return;
    const Database ward(Settings::current().Path_IpInf, Database::Shared);
    Transaction step(ward);
    Admission record(patient_.chtNo, number);
    if (Admission stored; stored.load(ward, {record.Rec_Key.text()})) record = stored;
    record.Rec_Nm = patient_.name;
    edit(record);
    // A click that was taken back admits nobody.
    const bool isGone = isEmpty(record) && !hasDeposits(record);
    if (isGone)
        ward.run("delete from {ipinf} where Key = ?", {record.Rec_Key.text()});
    else
        record.store(ward);
    step.commit();
    records_[number] = record;
    if (isGone) records_.remove(number);
}

// The last day of the month's claim from which this period was carried on into a later one's, if it was. The
// second of the two entries that do so finds the first.
static QString endOfLastClaim(const Admission &before, const Admission &after)
{
    const QString month = before.Rec_ClaimMonth, end = before.Rec_ChoEndil, begin = before.Rec_ChoStartil;
    const auto isBy = [&month](const QString &ymd) { return ymd.left(month.size()) <= month; };
    const bool leavesMonth = !isBy(std::max(after.Rec_ClaimMonth.text(), after.Rec_ChoEndil.text()));
    // One that reached into the next month was claimed when it was over.
    const bool isCarriedOn = after.Rec_ChoEndil.text() > end || !isBy(after.Rec_ClaimMonth);
    const bool isOver = isBy(end) || (end < Clock::ymd() && isCarriedOn);
    const bool wasClaimed = !month.isEmpty() && !begin.isEmpty() && begin <= end && isBy(begin) && isOver;
    return leavesMonth && wasClaimed ? end : QString();
}

// "202 C": to whoever types a bed, its room says which one is meant.
static QString entryText(int row, const Admission &record)
{
    if (row != AdmissionSheet::Room && row != AdmissionSheet::BedName) return fields()[row - 1].shown(record);
    return (record.Rec_Room + ' ' + record.Rec_Bed).trimmed();
}

bool AdmissionSheet::store(int row, int number)
{
    const auto shows = qScopeGuard([this] { show(); });
    const Field &field = fields().at(row - 1);
    const QString typed = sheet.text(row, number);
    const Admission before = admission(number).value_or(Admission());
    Admission after = before;
    field.enter(after, typed);
    const QString claimed = number == unclaimed_ ? QString() : endOfLastClaim(before, after);
    const bool beginsAfterIt =
        !claimed.isEmpty() &&
        ask(dashedYmd(claimed) + " 까지는 이미 청구했습니까?\n\n'예'를 누르면 그 다음날부터 청구합니다.",
            "청구기간", Answer::Yes);
    if (!claimed.isEmpty() && !beginsAfterIt) unclaimed_ = number;
    std::optional<QString> byOthers;
    change(number, [&](Admission &record) {
        const QString now = entryText(row, record);
        const bool isDeleted = isEmpty(record) && !isEmpty(before);
        if (isDeleted || (now != entryText(row, before) && now != entryText(row, after)))
            return void(byOthers = isDeleted ? QString() : now);
        field.enter(record, typed);
        if (beginsAfterIt)
            record.Rec_ChoStartil = QDate::fromString(claimed, "yyyyMMdd").addDays(1).toString("yyyyMMdd");
        if ((row == Admitted || row == Left) && !record.Rec_Outil->isEmpty() &&
            record.Rec_Outil.text() < record.Rec_Inil.text())
            throw Failure("퇴원일자가 입원일자보다 빠릅니다.");
    });
    if (byOthers)
        tell("그 사이에 다른 컴퓨터에서 " +
                 (byOthers->isEmpty() ? "지웠습니다." : "'" + *byOthers + "'(으)로 저장하였습니다.") +
                 "\n\n바꾸려면 다시 입력하세요.",
             "입원정보", Sign::Warning);
    return !byOthers;
}

void AdmissionSheet::copy(int from, int to)
{
    if (from == to || !records_.contains(from)) return;
    change(to, [&](Admission &record) {
        for (const Field &field : fields()) field.enter(record, field.shown(records_[from]));
    });
}

// The patient's next stay gets the number again, and with it what is left there. A deposit that was paid back
// is two entries.
static void requireNoMoney(const Admission &record)
{
    qint64 paid = 0, discount = 0;
    for (const QString &path : ledgersOf(Settings::current()))
        for (Rows row =
                 Database(path).rows("select sum(sprice), sum(Dc) from {misu} where Code = ? and tn1 = ?",
                                     {record.Rec_Code.text(), record.number()});
             row.next();)
            paid += row.number(0), discount += row.number(1);
    if (!paid && !discount) return;
    throw Failure(QString("입원정보번호 %1 에 중간수납 %2원, DC %3원이 남아 있어서 삭제할 수 없습니다.\n\n"
                          "환자에게 돌려준 금액은 돌려준 날짜에 '-'를 붙여 넣고, 잘못 넣은 금액은 지우세요.")
                      .arg(record.number())
                      .arg(amountText(paid), amountText(discount)));
}

void AdmissionSheet::remove(int number)
{
    requireNoMoney(Admission(patient_.chtNo, number));
    Database(Settings::current().Path_IpInf, Database::Shared)
        .run("delete from {ipinf} where Key = ?", {Admission(patient_.chtNo, number).Rec_Key.text()});
    records_.remove(number);
    show();
}
