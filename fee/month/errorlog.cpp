#include "fee/month/errorlog.h"

#include "platform/clock.h"

static const Table errorTable{"simsa_err", {{"key", {"Key"}}}};

ReviewErrorRecord::ReviewErrorRecord() : TableRow(errorTable) {}

ReviewErrorRecord::ReviewErrorRecord(const QString &ymd, const QString &chtNo, const QString &name,
                                     const QString &text)
    : ReviewErrorRecord()
{
    Rec_Key = ymd + chtNo + '^' + text;
    Rec_Code = chtNo;
    Rec_Ymd = ymd;
    Rec_Nm = name;
    Rec_ErrT = text;
    Rec_Tme = Clock::time();
    Rec_Tt(FoundOn) = Clock::ymd();
}

QString refundLogPath(const Class_Setup &department, const QString &ymd)
{
    return monthPath(department.Path_Err + "Han", ymd);
}
