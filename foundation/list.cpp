#include "foundation/list.h"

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

static void mark(Class_List::Month &month, const Rows &row)
{
    const int day = row.text("Ymd").right(2).toInt();
    if (row.isNull("TotPrice") || day < 1 || day > 31) return;
    month[day] = {int(row.number("tn1")), int(row.number("gb1")), int(row.number("nw")),
                  int(row.number("tn2")), int(row.number("tn4")), int(row.number("TotPrice"))};
}

bool Class_List::Find_Calender(bool TwoMonthFind)
{
    const QString day = Rec_Ymd, code = Rec_Code;
    if (day.size() != 8 || code.isEmpty()) return true;
    const QDate first = QDate::fromString(day.left(6) + "01", "yyyyMMdd");
    Calender_YM = day.left(6);
    Calender_YM_Old = first.addMonths(-1).toString("yyyyMM");
    ErrCode = 0;
    ErrText.clear();
    Finded = false;

    const QString sql = "select * from {list} where Code = ? and Ymd between ? and ?"
                        " and (TotPrice > 0 or sprice > 0) order by Ymd";
    const Values range{code, Calender_YM_Old + "01", Calender_YM + "31"};
    try {
        const Database year(DbPath);
        for (Rows row = year.rows(sql, range); row.next();) {
            const QString ymd = row.text("Ymd");
            if (ymd == day) load(row);
            mark(ymd.startsWith(Calender_YM) ? Calender : CalenderOld, row);
        }
        if (TwoMonthFind && day.mid(4, 2) == "01") {
            const QString lastYear = DbPath.trimmed().chopped(8) + Calender_YM_Old.left(4) + ".mdb";
            const Database before(lastYear);
            for (Rows row = before.rows(sql, range); row.next();) mark(CalenderOld, row);
        }
        return true;
    } catch (const DbError &error) {
        ErrCode = error.number;
        ErrText = error.text;
        tell(error.text, {}, Sign::None);
        return false;
    }
}
