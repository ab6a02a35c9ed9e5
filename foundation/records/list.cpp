#include "foundation/records/list.h"

#include "foundation/settings.h"
#include "platform/prompts.h"

static const Table listTable{"list",
                             {{"key", {"Key"}}, {"code", {"Code", "Ymd"}, false}, {"ymd", {"Ymd"}, false}},
                             " 대기자자료를 저장하지 못하였습니다. 다시 저장 할까요?",
                             " 대기자을 삭제하지 못하였습니다. 다시 삭제할까요?"};

Class_List::Class_List() : Record(listTable) {}

void Class_List::Clear()
{
    Record::Clear();
    Calender_YM.clear();
    Calender_YM_Old.clear();
    Calender.fill({});
    CalenderOld.fill({});
}

// A caller may move a visit to another key: FindItem names the old one.
Values Class_List::writeKey() const { return {FindItem.isEmpty() ? Rec_Key.text() : FindItem}; }

bool Class_List::Find()
{
    if (!Record::Find()) return false;
    if (Finded) return true;
    // A visit that isn't there yet: an empty row that keeps who it is for.
    const QString key = Rec_Key, code = Rec_Code, name = Rec_Name, id = Rec_Id;
    TableRow::Clear();
    Rec_Key = key;
    Rec_Code = code;
    Rec_Name = name;
    Rec_Id = id;
    return true;
}

Class_List::Month Class_List::pricedVisits(const Database &year, const QString &chtNo, const QString &yyyymm)
{
    Month month;
    const Values range{chtNo, yyyymm + "01", yyyymm + "31"};
    for (Rows row =
             year.rows("select Ymd, tn1, gb1, nw, tn2, tn4, TotPrice from {list} where Code = ?"
                       " and Ymd between ? and ? and TotPrice is not null and (TotPrice > 0 or sprice > 0)",
                       range);
         row.next();) {
        const int day = row.text(0).right(2).toInt();
        if (day < 1 || day > 31) continue;
        const auto number = [&row](int column) { return int(row.number(column)); };
        month[day] = {number(1), number(2), number(3), number(4), number(5), number(6)};
    }
    return month;
}

bool Class_List::Find_Calender(bool TwoMonthFind)
{
    const Reading reading;
    const QString day = Rec_Ymd, code = Rec_Code;
    if (day.size() != 8 || code.isEmpty()) return true;
    Calender_YM = day.left(6);
    Calender_YM_Old = QDate::fromString(Calender_YM + "01", "yyyyMMdd").addMonths(-1).toString("yyyyMM");
    Calender.fill({});
    CalenderOld.fill({});
    ErrCode = 0;
    ErrText.clear();
    Finded = false;
    try {
        const Database year(DbPath);
        Rows visit = year.rows(
            "select * from {list} where Code = ? and Ymd = ? and (TotPrice > 0 or sprice > 0)", {code, day});
        if (visit.next()) load(visit);
        Calender = pricedVisits(year, code, Calender_YM);
        if (!Calender_YM.endsWith("01")) {
            CalenderOld = pricedVisits(year, code, Calender_YM_Old);
        } else if (TwoMonthFind) {
            const QString lastYear = DbPath.trimmed().chopped(8) + Calender_YM_Old.left(4) + ".mdb";
            CalenderOld = pricedVisits(Database(lastYear), code, Calender_YM_Old);
        }
        return true;
    } catch (const DbError &error) {
        ErrCode = error.number;
        ErrText = error.text;
        tell(error.text, {}, Sign::None);
        return false;
    }
}

void Class_List::setDebts(int leftUnpaid, int paidIn)
{
    const int before = payable();
    const bool givesBack = toTake() < 0;
    Rec_MPrice = leftUnpaid;
    Rec_IPrice = paidIn;
    // Of what the patient was let off, only so much as he doesn't owe instead.
    const int least = givesBack ? 0 : std::min<int>(payable(), Rec_Sw(TakenEarlier));
    Rec_SHPrice = std::max(Rec_SHPrice + payable() - before, least);
}

QString ClaimNumbersPath(const Class_Setup &setup)
{
    QString path = setup.Path_List; // C:\Clinic\LIST
    path.chop(4);
    return path + "edino";
}
