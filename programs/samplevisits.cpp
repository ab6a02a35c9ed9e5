#include "programs/samplevisits.h"

#include "foundation/codes.h"
#include "foundation/records/holidays.h"
#include "foundation/records/usage.h"
#include "foundation/settings.h"
#include "platform/clock.h"
#include "platform/promptscript.h"
#include "visit/boards.h"
#include "visit/entry.h"
#include "visit/saving/collect.h"
#include "visit/saving/save.h"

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

QDate dayOfMonth(const QString &fromThisMonth)
{
    const QDate month = Clock::today().addMonths(fromThisMonth.section('/', 0, 0).toInt());
    return {month.year(), month.month(), fromThisMonth.section('/', 1).toInt()};
}

namespace
{
struct Consultation {
    DataLine line;
    QString chtNo;
    QStringList diagnoses, typed;
};

// The patient pays what the fees say and takes his prescription.
class PaidInFull : public VisitClose
{
    bool enterAdmission(const Visit &) override { return false; }
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        return Closing{.toCollect = amountToCollect(visit.price.Totals, visit.claim),
                       .prescription = visit.prescription};
    }
    void announce(const ClosingVisit &visit, const QList<WaitPayMessage> &) override
    {
        if (InsuranceClass::isInpatient(visit.visit.insuranceClass)) return; // he pays the ward
        Database(YearListPath(Clock::today().year(), visit.visit.department), Database::Shared)
            .run("update {list} set sw2 = 1 where Key = ?", {visit.row.Rec_Key.text()});
    }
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
    if (visit.orders.nextFree() == row || visit.orders.firstUnknown()) throw Failure(typed + " is no order");
}

static void play(const Consultation &consultation)
{
    Class_Person patient;
    if (!patient.load(Database(Settings::current().Path_Person), {consultation.chtNo}, "code"))
        throw Failure(consultation.chtNo + " is no patient");
    Settings::turnTo(Department(patient.Rec_Gb(Class_Person::Dept)).setup());
    Visit visit = Visit::open(consultation.chtNo, Clock::ymd());
    visit.specialCase = SpecialCase::codeOfPlace(patient.Rec_Gb(Class_Person::Special));

    // The diagnoses of a month add up; those that are only proposed from an earlier one go.
    for (int row = 1; row <= Diagnoses::most; ++row)
        if (visit.diagnoses.at(row).started.isEmpty()) visit.diagnoses.clear(row);
    for (const QString &code : consultation.diagnoses)
        if (!visit.diagnoses.contains(code) && !visit.diagnoses.add(code, visit.ymd))
            throw Failure(code + " is no diagnosis");
    for (const QString &typed : consultation.typed) type(visit, typed);
    PaidInFull close;
    if (const SaveResult saved = saveVisit(visit, close); !saved.stored) throw Failure(saved.trouble);
}

// The laboratory found each measured value inside its normal range.
static void fillResults()
{
    const Database lab(boardPath(Board::Lab), Database::Shared);
    lab.run("update {lab_list} set kulga = coalesce((select printf('%.1f', j1 + (j2 - j1) * (3 + "
            "lab_list.ymd % 6) / 10.0)"
            " from {lab_setup} item where item.g = lab_list.g and item.no = lab_list.no and j2 + 0 > 0), "
            "'정상')");
}

void playVisits(const QList<DataLine> &lines)
{
    std::multimap<QDateTime, Consultation> past;
    for (const DataLine &line : lines)
        line.with([&] {
            const QStringList cells = line.fields(5, 5);
            const Consultation consultation{line, cells[0], cells[3].split(' ', Qt::SkipEmptyParts),
                                            cells[4].split("; ")};
            for (const QString &when : cells[1].split(' ')) {
                const QDate day = when.contains('/') ? dayOfMonth(when) : openingDay(-wholeNumber(when));
                const QTime time = QTime::fromString(cells[2], "HH:mm");
                if (!day.isValid() || !time.isValid())
                    throw Failure(QString("'%1 %2' is no day and time").arg(when, cells[2]));
                past.emplace(QDateTime(day, time), consultation);
            }
        });

    PromptScript safeAnswers;
    LoadHolidays();
    LoadUsageTables();
    for (const auto &visit : past) {
        Clock::setNow(visit.first);
        visit.second.line.with([&] { play(visit.second); });
    }
    fillResults();
}
