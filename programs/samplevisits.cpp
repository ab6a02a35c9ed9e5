#include "programs/samplevisits.h"

#include "foundation/holidays.h"
#include "foundation/settings.h"
#include "foundation/usage.h"
#include "platform/clock.h"
#include "platform/promptscript.h"
#include "visit/collect.h"
#include "visit/entry.h"
#include "visit/save.h"

#include <map>

QDate openingDay(int fromToday)
{
    QDate day = Clock::today();
    for (int left = qAbs(fromToday); left > 0;) {
        day = day.addDays(fromToday > 0 ? 1 : -1);
        if (day.dayOfWeek() != Qt::Sunday) --left;
    }
    return day;
}

namespace
{
struct Consultation {
    QString chtNo;
    QStringList diagnoses, typed;
};

// The patient pays what the fees say and takes his prescription.
class PaidInFull : public VisitClose
{
    bool enterAdmission(const Visit &) override { return false; }
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        Closing settled;
        settled.toCollect = settled.received = amountToCollect(visit.price.Totals, visit.claim);
        settled.prescription = visit.prescription;
        return settled;
    }
    void announce(const ClosingVisit &visit, const QList<WaitPayMessage> &) override
    {
        Database(YearListPath(Clock::today().year()), Database::Shared)
            .run("update {list} set sw2 = 1 where Key = ?", {visit.row.Rec_Key.text()});
    }
    void print(const ClosingVisit &) override {}
};
} // namespace

static void type(Visit &visit, const QString &typed)
{
    const int row = visit.orders.nextFree();
    const bool isText = typed.startsWith('"');
    int column = isText ? OrderColumn::Name : OrderColumn::Code;
    for (const QString &cell : isText ? QStringList{typed.mid(1).chopped(1)} : typed.split(' ')) {
        OrderEntry(visit).enter(row, column, cell);
        column = column == OrderColumn::Code ? OrderColumn::Dose : column + 1;
    }
    if (visit.orders.nextFree() == row) throw DbError(1, typed + " is no order");
}

static void play(const Consultation &consultation)
{
    Visit visit = Visit::open(consultation.chtNo, Clock::ymd());
    if (!visit.isOpen()) throw DbError(1, consultation.chtNo + " is no patient");
    visit.diagnoses.clear();
    for (const QString &code : consultation.diagnoses)
        if (!visit.diagnoses.add(code, visit.ymd)) throw DbError(1, code + " is no diagnosis");
    for (const QString &typed : consultation.typed) type(visit, typed);
    PaidInFull close;
    if (const SaveResult saved = saveVisit(visit, close); !saved.stored) throw DbError(1, saved.trouble);
}

void playVisits(const QStringList &lines)
{
    std::multimap<QDateTime, Consultation> past;
    for (const QString &line : lines) {
        if (line.startsWith('#')) continue;
        const QStringList cells = line.split('\t');
        const Consultation consultation{cells[0], cells[3].split(' ', Qt::SkipEmptyParts),
                                        cells[4].split("; ")};
        for (const QString &ago : cells[1].split(' '))
            past.emplace(QDateTime(openingDay(-ago.toInt()), QTime::fromString(cells[2], "HH:mm")),
                         consultation);
    }

    PromptScript safeAnswers;
    LoadHolidays();
    LoadUsageTables();
    for (const auto &[when, consultation] : past) {
        Clock::setNow(when);
        play(consultation);
    }
}
