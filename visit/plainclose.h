#pragma once
#include "platform/prompts.h"
#include "visit/save.h"

// Closes a visit with a question in place of the end-of-visit dialog: the patient pays what the fees say,
// no prescription is issued, and nobody else is told.
class PlainClose : public VisitClose
{
public:
    bool enterAdmission(const Visit &) override { return false; }
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        const FeeTotals &totals = visit.price.Totals;
        const int toCollect = totals.BuWon + totals.GrandTot;
        const bool silent = visit.request.batch || visit.request.mode != SaveRequest::Normal;
        const Prompt question{QString("총진료비 %1원, 수납금액 %2원").arg(qRound(totals.Tot)).arg(toCollect),
                              "진료비",
                              {Answer::Ok, Answer::Cancel},
                              Answer::Ok};
        if (!silent && Prompts::current().show(question) != Answer::Ok) return std::nullopt;
        Closing closing;
        closing.toCollect = closing.received = toCollect;
        return closing;
    }
    void announce(const ClosingVisit &, const Class_List &) override {}
    void print(const ClosingVisit &, const Class_List &) override {}
};
