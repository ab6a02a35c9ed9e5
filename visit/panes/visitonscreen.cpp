#include "visit/panes/visitonscreen.h"

#include "foundation/record.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "platform/prompts.h"

#include <QScopedValueRollback>

#include <algorithm>

// Apart from the diagnoses. The insurance isn't seen there, but the price goes by it.
static bool hasSameOrders(VisitContent a, const VisitContent &b)
{
    a.diagnoses = b.diagnoses;
    return a == b && a.orders.standsAs(b.orders);
}

void VisitOnScreen::change(const std::function<void(Visit &)> &step)
{
    const VisitContent before = visit;
    const Entitlement insurance = visit.insurance();
    step(held_);
    if (!hasSameOrders(before, visit) || visit.insurance() != insurance) emit ordersChanged();
    if (!(visit.diagnoses == before.diagnoses)) emit diagnosesChanged();
}

QStringList VisitOnScreen::unsaved()
{
    QStringList what;
    emit unsavedWanted(what);
    if (visit.isOpen() && visit.changed()) what.prepend("챠트");
    what.removeDuplicates();
    return what;
}

bool VisitOnScreen::mayLeave(const QStringList &what)
{
    if (what.isEmpty()) return true;
    const QString whose = visit.hasPatient() ? "'" + visit.patient.Rec_Name.text() + "'" : QString("새");
    return ask(QString("%1 환자의 %2%3 저장하지 않았습니다.\n\n저장하지 않고 넘어갈까요?")
                   .arg(whose, what.join(", "), what.last() == "챠트" ? "를" : "을"),
               "챠트저장", Answer::No, Sign::Warning);
}

static bool isRegistered(const QString &chtNo)
{
    return Class_Person().load(Database(Settings::current().Path_Person), {chtNo.trimmed()}, "code");
}

VisitOnScreen::Opening VisitOnScreen::open(const QString &chtNo, const QDate &day)
{
    if (chtNo.trimmed().isEmpty()) return Unknown;
    // A visit may ask a question while it opens; no second one opens meanwhile.
    if (opening_) return Refused;
    const QScopedValueRollback one(opening_, true);
    const Reading reading; // also of the panes, which fill themselves at opened()
    try {
        if (!isRegistered(chtNo)) return Unknown;
        if (!mayLeave(unsaved())) return Refused;
        Visit found = Visit::open(chtNo, day.toString("yyyyMMdd"), screens(), policy);
        if (!found.hasPatient()) return Unknown;
        held_ = std::move(found);
    } catch (const DbError &error) {
        tell(error.text, {}, Sign::Warning);
        return Refused;
    }
    emit opened();
    return Opened;
}

bool VisitOnScreen::close()
{
    if (opening_) return false;
    const QScopedValueRollback one(opening_, true);
    if (!mayLeave(unsaved())) return false;
    drop();
    return true;
}

bool VisitOnScreen::isVisitMeant() const
{
    const auto isOrder = [](const OrderLine &line) { return !line.code.isEmpty(); };
    return visit.isStored || std::ranges::any_of(visit.orders.lines(), isOrder) ||
           ask(dashedYmd(visit.ymd) + "에는 진료가 없습니다. 새 진료로 저장할까요?", "챠트저장");
}

bool VisitOnScreen::mayDelete()
{
    QStringList what = unsaved();
    what.removeAll("챠트");
    return mayLeave(what);
}

void VisitOnScreen::drop()
{
    held_ = {};
    held_.policy = policy;
    emit opened();
}

bool VisitOnScreen::namesPatient(const QString &code) const
{
    Class_Person other;
    const auto find = [&] { other.load(Database(Settings::current().Path_Person), {code}, "code"); };
    if (code.isEmpty() || !telling(find) || !other.Finded) return false;
    tell(QString("%1: '%2' 환자의 챠트번호입니다.\n\n지금은 '%3' 환자의 챠트입니다.")
             .arg(code, other.Rec_Name, visit.patient.Rec_Name),
         {}, Sign::Warning);
    return true;
}

void VisitOnScreen::takePatient(const Class_Person &stored)
{
    change([&](Visit &visit) { telling([&] { visit.take(stored); }); });
    emit patientChanged();
}

// ---- notes

bool VisitOnScreen::store(HistoryNote note)
{
    if (!visit.isOpen() || !keepNoteIn(held_.notes, note)) return false;
    emit notesChanged();
    return true;
}
