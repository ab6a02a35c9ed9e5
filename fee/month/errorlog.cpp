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

QString reviewLogPath(const Class_Setup &department, const QString &ymd)
{
    return monthPath(department.Path_Err, ymd);
}

QString refundLogPath(const Class_Setup &department, const QString &ymd)
{
    return monthPath(department.Path_Err + "Han", ymd);
}

void replaceReviewErrors(const Class_Setup &department, const QString &fromYmd, const QString &toYmd,
                         const std::vector<ReviewErrorRecord> &errors)
{
    const Database log(reviewLogPath(department, fromYmd), Database::Shared);
    Transaction step(log);
    log.run("delete from {simsa_err} where Ymd between ? and ?", {fromYmd, toYmd});
    for (const ReviewErrorRecord &error : errors) error.store(log);
    step.commit();
}
