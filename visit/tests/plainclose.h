#pragma once
#include "platform/prompts.h"
#include "visit/saving/collect.h"
#include "visit/saving/save.h"

// Closes a visit with a question in place of the end-of-visit dialog: the patient pays what the fees say,
// no prescription is issued, and nobody else is told.
class PlainClose : public VisitClose
{
public:
    bool enterAdmission(const Visit &) override { return false; }
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        const int toCollect = amountToCollect(visit.price.Totals, visit.claim);
        const bool silent = visit.request.batch || visit.request.mode != SaveRequest::Normal;
        const Prompt question{
            QString("총진료비 %1원, 수납금액 %2원").arg(qRound(visit.price.Totals.Tot)).arg(toCollect),
            "진료비",
            {Answer::Ok, Answer::Cancel},
            Answer::Ok};
        if (!silent && Prompts::current().show(question) != Answer::Ok) return std::nullopt;
        return Closing{toCollect};
    }
    void announce(const ClosingVisit &, const QList<WaitPayMessage> &) override {}
};
