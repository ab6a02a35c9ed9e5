#include "payment/receipts/receiptstore.h"

#include "foundation/settings.h"
#include "platform/clock.h"

static const Table headTable{"incmnh", {{"key", {"hdate", "hcount"}}, {"patient", {"hpno"}, false}}};
static const Table lineTable{"incmnb", {{"key", {"bdate", "bcount", "bno"}}}};

ReceiptHead::ReceiptHead() : TableRow(headTable) {}
ReceiptLine::ReceiptLine() : TableRow(lineTable) {}

ReceiptNumber ReceiptHead::number() const { return {QDate::fromString(Rec_Date, Qt::ISODate), Rec_Serial}; }
int ReceiptHead::kind() const { return Rec_No->mid(1, 1) == "^" ? Rec_No->left(1).toInt() : 0; }

void createReceiptStore(const Database &database)
{
    ReceiptHead().createTable(database);
    ReceiptLine().createTable(database);
    database.run("create view incmncnt as select hdate, max(hcount) as maxhcount from incmnh group by hdate");
}

static Database store(Database::Mode mode = Database::ReadOnly)
{
    return Database(Setup(Setting::ReceiptDb), mode);
}

static Values keyOf(const ReceiptNumber &number) { return {number.day.toString(Qt::ISODate), number.serial}; }

// ---- where the lines stand

namespace
{
struct Place {
    int code;
    qint64 *amount;
    QString *text = nullptr; // beside an amount it is the label
    const char *fixedLabel = "";
};
} // namespace

static QList<Place> placesOf(Receipt &receipt)
{
    QList<Place> places{{133, &receipt.coveredTotal, nullptr, "계"},
                        {134, &receipt.patientShare, nullptr, "본인부담금①"},
                        {135, &receipt.insurerShare, nullptr, "보험자부담금②"},
                        {233, &receipt.uncoveredTotal},
                        {311, &receipt.total},
                        {312, &receipt.patientTotal},
                        {313, &receipt.paidBefore},
                        {314, &receipt.toPay},
                        {401, nullptr, &receipt.drg},
                        {402, nullptr, &receipt.room},
                        {403, nullptr, &receipt.marks}};
    for (int row = ReceiptRow::First; row <= ReceiptRow::Last; ++row) {
        Receipt::Item &item = receipt.item(row);
        places << Place{100 + row, &item.covered, &item.label} << Place{200 + row, &item.uncovered};
    }
    return places;
}

enum { firstFreeLine = 520 }; // no longer written, but older receipts have them

// ---- writing

// Not from the view incmncnt, which would walk all receipts since the clinic began.
static int nextSerial(const Database &receipts, const QDate &day)
{
    Rows row = receipts.rows("select max(hcount) from {incmnh} where hdate = ?", {day.toString(Qt::ISODate)});
    return row.next() ? int(row.number(0)) + 1 : 1;
}

int NextDailySerial(const QDate &day) { return nextSerial(store(), day); }

// A stored receipt's number too can have gone to another patient, after somebody deleted it.
static ReceiptNumber numberFor(const Receipt &receipt, const Database &receipts)
{
    ReceiptHead there;
    if (receipt.number.isValid()) {
        if (!there.load(receipts, keyOf(receipt.number))) return receipt.number;
        if (receipt.isStored && there.kind() == receipt.kind && there.Rec_ChtNo == receipt.chtNo)
            return receipt.number;
    }
    return {Clock::today(), nextSerial(receipts, Clock::today())};
}

static void removeRows(const Database &receipts, const ReceiptNumber &number)
{
    receipts.run("delete from {incmnh} where hdate = ? and hcount = ?", keyOf(number));
    receipts.run("delete from {incmnb} where bdate = ? and bcount = ?", keyOf(number));
}

static ReceiptHead headOf(const Receipt &receipt, const ReceiptNumber &number)
{
    ReceiptHead head;
    head.Rec_Date = number.day.toString(Qt::ISODate);
    head.Rec_Serial = number.serial;
    head.Rec_No = QString("%1^%2").arg(int(receipt.kind)).arg(number.text());
    head.Rec_ChtNo = receipt.chtNo;
    head.Rec_Name = receipt.name;
    head.Rec_Period = receipt.period;
    head.Rec_Class = receipt.patientClass;
    head.Rec_Department = receipt.department;
    head.Rec_BusinessNumber = receipt.issuer.businessNumber;
    head.Rec_Clinic = receipt.issuer.name;
    head.Rec_Address = receipt.issuer.address + "^^" + receipt.issuer.addressRest;
    head.Rec_Director = receipt.issuer.director;
    head.Rec_Written = Clock::today().toString(Qt::ISODate);
    return head;
}

void SaveReceipt(Receipt &receipt)
{
    const Database receipts = store(Database::Shared);
    Transaction step(receipts);
    const ReceiptNumber number = numberFor(receipt, receipts);
    removeRows(receipts, number);
    const ReceiptHead head = headOf(receipt, number);
    head.add(receipts);
    for (const Place &place : placesOf(receipt)) {
        if (place.amount ? *place.amount == 0 : place.text->trimmed().isEmpty()) continue;
        ReceiptLine line;
        line.Rec_Date = head.Rec_Date;
        line.Rec_Serial = number.serial;
        line.Rec_Code = place.code;
        line.Rec_Text = place.text ? *place.text : QString(place.fixedLabel);
        line.Rec_Amount = place.amount ? int(*place.amount) : 0;
        line.add(receipts);
    }
    step.commit();
    receipt.number = number;
    receipt.isStored = true;
}

void DeleteReceipt(const ReceiptNumber &number, const QString &chtNo)
{
    const Database receipts = store(Database::Shared);
    Transaction step(receipts);
    if (ReceiptHead there; there.load(receipts, keyOf(number)) && there.Rec_ChtNo != chtNo) return;
    removeRows(receipts, number);
    step.commit();
}

// ---- reading

static QList<ReceiptHead> headsWhere(const QString &condition, const Values &values)
{
    QList<ReceiptHead> heads;
    for (Rows row = store().rows(
             "select * from {incmnh} where " + condition + " order by hdate desc, hcount desc", values);
         row.next();)
        heads.emplace_back().load(row);
    return heads;
}

QList<ReceiptHead> issuedReceipts(const QDate &from, const QDate &to)
{
    return headsWhere("hdate between ? and ?", {from.toString(Qt::ISODate), to.toString(Qt::ISODate)});
}

QList<ReceiptHead> issuedReceipts(const QString &chtNo) { return headsWhere("hpno = ?", {chtNo}); }

std::optional<StoredReceipt> storedReceipt(const ReceiptNumber &number)
{
    StoredReceipt stored;
    for (Rows row =
             store().rows("select * from {incmnh} left join {incmnb} on bdate = hdate and bcount = hcount"
                          " where hdate = ? and hcount = ? order by bno",
                          keyOf(number));
         row.next();) {
        if (!stored.head.Finded) stored.head.load(row);
        if (!row.isNull("bno")) stored.lines.emplace_back().load(row);
    }
    return stored.head.Finded ? std::optional(stored) : std::nullopt;
}

Receipt StoredReceipt::receipt() const
{
    const auto kind = head.kind() == Receipt::Outpatient ? Receipt::Outpatient : Receipt::Inpatient;
    Receipt receipt = Receipt::blank(kind, head.Rec_ChtNo, head.Rec_Name);
    receipt.number = head.number();
    receipt.isStored = true;
    receipt.issued = QDate::fromString(head.Rec_Written, Qt::ISODate);
    receipt.period = head.Rec_Period;
    receipt.patientClass = head.Rec_Class;
    receipt.department = head.Rec_Department;
    receipt.issuer = {head.Rec_BusinessNumber, head.Rec_Clinic, head.Rec_Director,
                      head.Rec_Address->section("^^", 0, 0), head.Rec_Address->section("^^", 1)};

    QList<Place> places = placesOf(receipt);
    for (int line = 0; line < Receipt::freeLineCount; ++line)
        places += {firstFreeLine + line, nullptr, &receipt.freeLines[line]};
    for (const ReceiptLine &line : lines)
        for (const Place &place : places) {
            if (place.code != line.Rec_Code) continue;
            if (place.amount) *place.amount = line.Rec_Amount;
            if (place.text) *place.text = line.Rec_Text;
        }
    receipt.debts = receipt.toPay - (receipt.patientTotal - receipt.paidBefore);
    return receipt;
}
