#include "chart/claims/batch.h"

#include "fee/month/runpace.h"
#include "foundation/codes.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "visit/saving/save.h"

static bool passes(int insurance, int insurerKind, int filter)
{
    using namespace InsuranceClass;
    const bool aid = insurance >= Aid1Out && insurance <= Aid2DisabledSecondOut;
    switch (filter) {
    case InsurerFilter::Federation: return insurance == InsuredOut && insurerKind == InsurerKind::Federation;
    case InsurerFilter::MedicalAid: return aid && insurerKind == InsurerKind::MedicalAid;
    case InsurerFilter::Corporation:
        return insurance == InsuredOut && insurerKind == InsurerKind::Corporation;
    case InsurerFilter::HealthInsurance: return insurance == InsuredOut || aid;
    case InsurerFilter::Car: return insurance == CarOut || insurance == CarIn;
    case InsurerFilter::Accident: return insurance == AccidentOut || insurance == AccidentIn;
    case InsurerFilter::Inpatients: return isInpatient(insurance);
    default: return true;
    }
}

QList<ListedSlip> listSlips(const SlipChoice &choice)
{
    QList<ListedSlip> slips;
    const Database chart(monthPath(Settings::at(choice.setup).Path_Chart, choice.fromYmd));
    for (Rows row = chart.rows("select Code, Nm, Ymd, gb1, gb2, Johap, Boho_Sung, Tot, bu, Cho, JoHap_Bun "
                               "from {slip} where no = '01' and Ymd between ? and ? order by Code, Ymd",
                               {choice.fromYmd, choice.toYmd});
         row.next();) {
        const auto text = [&](const char *column) { return row.text(column).trimmed(); };
        const ListedSlip slip{
            text("Code"),  text("Nm"),        text("Ymd"),     int(row.number("gb1")), int(row.number("gb2")),
            text("Johap"), text("Boho_Sung"), row.real("Tot"), row.real("bu"),         row.real("Cho")};
        if (passes(slip.insuranceClass, int(row.number("JoHap_Bun")), choice.filter)) slips += slip;
    }
    return slips;
}

namespace
{
// The patient has long gone: nothing is collected, announced or printed.
class BatchClose : public VisitClose
{
public:
    bool enterAdmission(const Visit &) override { return false; }
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        return Closing{.prescription = visit.prescription};
    }
    void announce(const ClosingVisit &, const QList<WaitPayMessage> &) override {}
};
} // namespace

// Why not, or nothing. Between two visits the doctor's own department is at work, for the messages that come
// in.
static std::optional<QString> RecalcVisit(const ListedSlip &slip, const Batch &batch)
{
    if (slip.chtNo.isEmpty() || slip.ymd.size() != 8) return "챠트번호나 진료일자가 없습니다.";
    const AtWork department(batch.setup);
    try {
        Visit visit = Visit::open(slip.chtNo, slip.ymd, batch.screens, VisitPolicy::batch());
        if (visit.patient.Rec_Name->isEmpty()) return "신상자료가 없습니다.";
        if (!visit.isStored) return "챠트가 지워졌습니다.";
        BatchClose close;
        const SaveResult result = saveVisit(
            visit, close,
            {.mode = SaveRequest::Again, .batch = true, .rewritesPrescription = batch.rewritesPrescriptions});
        if (!result.stored) return result.trouble;
    } catch (const DbError &error) {
        return error.text;
    }
    return {};
}

bool recalculate(const Batch &batch, LongRun &run)
{
    const Reading reading; // opening the files anew would be a third of each visit
    RunPace pace(batch.visits.size());
    qsizetype done = 0;
    for (const ListedSlip &slip : batch.visits) {
        if (!run.step(done, batch.visits.size(), pace.after(done))) return false;
        if (const auto why = RecalcVisit(slip, batch))
            run.skip(
                QString("%1 %2 %3 (%4)").arg(slip.chtNo, slip.name, dashedYmd(slip.ymd), why->simplified()));
        ++done;
    }
    return true;
}
