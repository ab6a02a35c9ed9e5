#include "visit/saving/correction.h"

#include "fee/month/workingcopies.h"
#include "foundation/texts.h"
#include "visit/saving/collect.h"

#include <algorithm>

namespace
{
class SilentClose : public VisitClose
{
public:
    explicit SilentClose(const AdmissionEntry &enter) : enter_(enter) {}

    bool enterAdmission(const Visit &visit) override { return enter_(visit); }
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        return Closing{.toCollect = amountToCollect(visit.price.Totals, visit.claim),
                       .prescription = visit.prescription};
    }
    void announce(const ClosingVisit &, const QList<WaitPayMessage> &) override {}

private:
    const AdmissionEntry &enter_;
};
} // namespace

SaveResult saveCorrection(Visit &visit, const AdmissionEntry &enterAdmission, bool rewritesPrescription)
{
    SilentClose close(enterAdmission);
    return saveVisit(
        visit, close,
        {.mode = SaveRequest::Again, .rewritesPrescription = rewritesPrescription, .correction = true});
}

// ---- the logs

bool LoggedError::namesVisit() const
{
    return !chtNo.isEmpty() && QDate::fromString(ymd, "yyyyMMdd").isValid();
}

static QList<LoggedError> errorsIn(const QString &path, bool areRefunds)
{
    QList<LoggedError> errors;
    const Database log(path);
    ReviewErrorRecord error;
    for (Rows row = log.rows("select * from {simsa_err}"); row.next();) {
        error.load(row);
        errors += LoggedError{error.Rec_Code,
                              error.Rec_Ymd,
                              error.Rec_Nm,
                              error.Rec_ErrT,
                              error.Rec_Tt(ReviewErrorRecord::FoundOn),
                              areRefunds};
    }
    return errors;
}

std::optional<QList<LoggedError>> loggedErrors(const Class_Setup &department, const QString &ymd,
                                               QStringList &unread)
{
    const QString refunds = refundLogPath(department, ymd);
    std::optional<QList<LoggedError>> errors;
    for (const QString &path : {reviewLogPath(department, ymd), refunds}) {
        if (!databaseExists(path)) continue;
        if (!errors) errors.emplace();
        try {
            *errors += errorsIn(path, path == refunds);
        } catch (const DbError &error) {
            unread += path + ": " + error.text;
        }
    }
    if (errors)
        std::stable_sort(errors->begin(), errors->end(), [](const LoggedError &a, const LoggedError &b) {
            return std::tie(a.chtNo, a.ymd) < std::tie(b.chtNo, b.ymd);
        });
    return errors;
}

void removeRefundNotices(const Class_Setup &department, const QString &ymd, const QList<LoggedError> &settled)
{
    if (std::none_of(settled.begin(), settled.end(), [](const LoggedError &error) { return error.isRefund; }))
        return;
    const Database log(refundLogPath(department, ymd), Database::Shared);
    Transaction step(log);
    for (const LoggedError &error : settled)
        if (error.isRefund)
            log.run("delete from {simsa_err} where Code = ? and Ymd = ?", {error.chtNo, error.ymd});
    step.commit();
}

// ---- the automatic correction

// Not stored and without trouble: there is no such visit any more.
static SaveResult saveAgain(const LoggedError &error, const AdmissionEntry &enterAdmission)
{
    if (!error.namesVisit()) return {false, "챠트번호나 진료일자가 없습니다."};
    VisitPolicy policy = VisitPolicy::claims();
    policy.isOnScreen = false;
    try {
        Visit visit = Visit::open(error.chtNo, error.ymd, Visit::Screens::Open, policy);
        if (!visit.hasPatient()) return {false, "환자의 신상자료가 없습니다."};
        if (!visit.isStored) return {};
        const SaveResult saved = saveCorrection(visit, enterAdmission);
        return saved.stored || !saved.trouble.isEmpty() ? saved : SaveResult{false, "저장하지 않았습니다."};
    } catch (const DbError &failure) {
        return {false, failure.text};
    }
}

Corrected correctVisits(const QList<LoggedError> &errors, const AdmissionEntry &enterAdmission, LongRun &run)
{
    QList<QList<LoggedError>> visits;
    for (const LoggedError &error : errors) {
        const LoggedError *last = visits.isEmpty() ? nullptr : &visits.last().last();
        if (!last || !error.namesVisit() || last->chtNo != error.chtNo || last->ymd != error.ymd)
            visits.emplaceBack();
        visits.last() += error;
    }

    const Reading reading;
    Corrected corrected;
    for (qsizetype i = 0; i < visits.size() && run.step(i, visits.size()); ++i) {
        const LoggedError &error = visits[i].first();
        const SaveResult saved = saveAgain(error, enterAdmission);
        if (saved.stored) corrected.lastSaved = error;
        if (saved.trouble.isEmpty())
            corrected.settled += visits[i];
        else
            run.skip(QString("%1 %2 %3 (%4)")
                         .arg(error.chtNo, error.name, dashedYmd(error.ymd), saved.trouble)
                         .simplified());
    }
    return corrected;
}
