#include "visit/saving/visitrow.h"

#include "fee/schedule.h"
#include "foundation/codes.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "platform/rounding.h"
#include "visit/departments/labrecord.h"
#include "visit/saving/collect.h"

#include <algorithm>

static const BoardDesk desks[] = {
    {Board::Lab, Class_List::LabState, Setting::LabBoard, "검사 ", WaitState::LabOrdered, WaitState::LabDone,
     WaitState::LabConfirmed},
    {Board::Xray, Class_List::XrayState, Setting::XrayBoard, "방사선촬영 ", WaitState::XrayOrdered,
     WaitState::XrayDone, WaitState::XrayConfirmed},
    {Board::Physiotherapy, Class_List::PhysioState, Setting::PhysioBoard, "물리치료 ",
     WaitState::PhysioOrdered, WaitState::PhysioDone, WaitState::PhysioConfirmed},
};

const BoardDesk &deskOf(Board board) { return desks[int(board) - 1]; }

// ---- the appointment

QString appointmentsAtWork()
{
    const int atWork = Settings::current().Dept().setup();
    QStringList others;
    for (int place = 1; place < Department::texts().size(); ++place)
        if (const Department other(place); other.setup() != atWork) others += other.numbers();
    return others.isEmpty() ? QString() : QString(" and gb1 not in (%1)").arg(others.join(", "));
}

// ---- the row

// A small bill has a flat share.
static bool paysPercentage(const ClosingVisit &closing)
{
    const bool hospital = optionNumber(Setting::InstitutionKind) == InstitutionKind::Hospital &&
                          closing.visit.insuranceClass == InsuranceClass::InsuredOut;
    return hospital || closing.price.Totals.Tot >=
                           Settings::current().SetupZx1(FlatShareLimit, closing.visit.ymd.toInt());
}

static int nextOfDay(const Database &list, const QString &ymd)
{
    Rows row = list.rows("select max(tn3) from {list} where Ymd = ?", {ymd});
    return row.next() ? int(row.number(0)) + 1 : 1;
}

QString listPathOf(const Visit &visit) { return Settings::current().Path_List + visit.ymd.left(4); }

Class_List storedRow(const Database &list, const Visit &visit)
{
    Class_List row;
    row.load(list, {visit.ymd + visit.chtNo()});
    return row;
}

static int won(double amount) { return int(roundHalfEven(amount)); }

static bool costsTheSame(const Class_List &row, const ClosingVisit &closing)
{
    const FeeTotals &totals = closing.price.Totals;
    return row.Rec_Gb(Class_List::Insurance) == closing.visit.insuranceClass &&
           row.Rec_Gb(Class_List::Special) == closing.visit.specialCase && row.Rec_BPrice == totals.BuWon &&
           row.Rec_BiPrice == totals.GrandTot && row.Rec_TotPrice == won(totals.Tot);
}

int proposedBill(const ClosingVisit &closing)
{
    const Class_List &row = closing.row;
    const FeeTotals &totals = closing.price.Totals;
    const bool wasTyped = !isOn(Setting::UnpaidAmounts) && !row.isRefunded() && costsTheSame(row, closing) &&
                          row.Rec_SPrice != amountOwed(totals, closing.claim); // that is a correction's
    return wasTyped ? int(row.Rec_SPrice) : amountToCollect(totals, closing.claim);
}

bool keepsPayment(const Class_List &row, const ClosingVisit &closing, const Closing &settled)
{
    // The amount to collect may have been typed, so it alone doesn't tell.
    return closing.request.mode == SaveRequest::Again &&
           (row.isRefunded() || settled.toCollect == row.Rec_SPrice || costsTheSame(row, closing));
}

// A refunded visit's bill still holds what was paid back, so it only moves by what the patient's part
// changes. Less than 100 won is the clinic's rounding, which the refund didn't follow.
static int billOf(const Class_List &row, int toCollect)
{
    if (!row.isRefunded()) return toCollect;
    const int change = toCollect - row.Rec_BPrice - row.Rec_BiPrice;
    return std::max(0, row.Rec_SPrice + (std::abs(change) < 100 ? 0 : int(roundHalfEven(change / 10.)) * 10));
}

Class_List withPayment(Class_List row, const Closing &settled)
{
    const int taken = row.taken(), payable = row.payable(), earlier = row.Rec_Sw(Class_List::TakenEarlier);
    const bool answered = settled.sameDay && settled.sameDay->ticked == taken;
    row.Rec_Sw(Class_List::TakenEarlier) = answered ? settled.sameDay->counts : taken;
    const int bill = billOf(row, settled.toCollect);
    if (bill < row.Rec_SPrice) { // nobody owes more of a bill than is unpaid
        const int forBill = std::max(taken, int(row.Rec_Sw(Class_List::TakenEarlier))) - row.Rec_IPrice;
        row.Rec_MPrice = std::min<int>(row.Rec_MPrice, std::max(0, bill - std::max(0, forBill)));
    }
    row.Rec_SPrice = bill;
    row.Rec_MPrice = settled.leftUnpaid.value_or(row.Rec_MPrice);
    row.Rec_IPrice = settled.paidIn.value_or(row.Rec_IPrice);
    if (settled.received || row.payable() != payable)
        row.Rec_SHPrice = settled.received.value_or(row.payable());
    if (row.toTake() != 0)
        row.Rec_Sw(Class_List::Paid) = 0;
    else if (row.Rec_Sw(Class_List::Paid)) // its amount stays with it, or it couldn't be taken back
        row.Rec_Sw(Class_List::TakenEarlier) = earlier;
    return row;
}

Class_List withNewBill(const Class_List &row, int bill)
{
    Class_List changed = withPayment(row, {bill});
    if (row.Rec_Sw(Class_List::Paid)) {
        changed.Rec_SHPrice = row.Rec_SHPrice;
        for (const auto sw : {Class_List::Paid, Class_List::TakenEarlier})
            changed.Rec_Sw(sw) = row.Rec_Sw(sw);
    } else if (row.Rec_SPrice && !row.taken() && row.Rec_Ymd != Clock::ymd()) {
        changed.Rec_SHPrice = std::min<int>(row.Rec_SHPrice, changed.Rec_SHPrice);
    }
    return changed;
}

// Whose visit it is and what it costs.
static void fillBill(Class_List &row, const ClosingVisit &closing)
{
    const Visit &visit = closing.visit;
    row.Rec_Key = visit.ymd + visit.chtNo();
    row.Rec_Code = visit.chtNo();
    row.Rec_Ymd = visit.ymd;
    row.Rec_Id = visit.patient.Rec_Id;
    row.Rec_Name = visit.patient.Rec_Name;
    row.Rec_Gb(Class_List::Insurance) = visit.insuranceClass;
    row.Rec_Gb(Class_List::Special) = visit.specialCase;
    row.Rec_Tn(Class_List::Kind) = visit.kind;
    row.Rec_Sw(Class_List::State) = closing.request.hold ? ListState::Held : ListState::Finished;

    const FeeTotals &totals = closing.price.Totals;
    row.Rec_TPrice = won(totals.Tot) + totals.GrandTot;
    row.Rec_TotPrice = won(totals.Tot);
    row.Rec_BPrice = totals.BuWon;
    row.Rec_CPrice = won(totals.Cho);
    row.Rec_BiPrice = totals.GrandTot;
    row.Rec_Tn(Class_List::CoPayment) = paysPercentage(closing) ? 1 : 2;
    row.Rec_AsCode = closing.claim.Rec_JoHap_Code;
    row.Rec_Sw(Class_List::InsurerKind) = closing.claim.Rec_JoHap_Bun;
    row.Rec_Nw = closing.claim.Rec_TuYakil;
}

Class_List correctedRow(const Database &list, const ClosingVisit &closing, const Closing &settled)
{
    Class_List row = storedRow(list, closing.visit);
    if (!keepsPayment(row, closing, settled)) {
        row = withNewBill(row, settled.toCollect);
        row.Rec_SPrice = amountOwed(closing.price.Totals, closing.claim); // the books have it to the won
        row.Rec_MPrice = std::min<int>(row.Rec_MPrice, row.Rec_SPrice);
    }
    if (!row.Finded) row.Rec_Tme = Clock::time();
    if (row.Rec_Gb(Class_List::Dept) == 0 && Settings::count() > 1)
        row.Rec_Gb(Class_List::Dept) = Settings::current().Dept().code();
    // A patient who still waits today, for the doctor or for his results, is the doctor's to finish.
    const int state = row.Rec_Sw(Class_List::State);
    fillBill(row, closing);
    if (closing.visit.ymd == Clock::ymd() && state != ListState::Removed)
        row.Rec_Sw(Class_List::State) = state;
    return row;
}

// The desk has sent the patient on to another room since this one opened the visit. A colleague's patient who
// was called from the list was registered before.
static bool waitsElsewhere(const Class_List &row, const Visit &visit)
{
    const int here = optionNumber(Setting::Room), room = row.Rec_Gb(Class_List::Room);
    return row.Rec_Sw(Class_List::State) == ListState::Waiting && here && room && room != here &&
           row.Rec_Ymd + row.Rec_Tme > visit.openedAt;
}

Class_List closedRow(const Database &list, const ClosingVisit &closing, const Closing &settled)
{
    const Visit &visit = closing.visit;
    Class_List row = storedRow(list, visit);
    const bool goesOnWaiting = waitsElsewhere(row, visit);
    if (!keepsPayment(row, closing, settled)) row = withPayment(row, settled);
    fillBill(row, closing);

    if (goesOnWaiting) {
        row.Rec_Sw(Class_List::State) = ListState::Waiting;
    } else {
        row.Rec_Gb(Class_List::Dept) = Settings::current().Dept().code();
        row.Rec_Gb(Class_List::Room) = optionNumber(Setting::Room);
        row.Rec_Tme = settled.time.isEmpty() ? Clock::time() : settled.time;
    }
    if (row.Rec_Tt(Class_List::FirstClosed)->isEmpty()) row.Rec_Tt(Class_List::FirstClosed) = Clock::time();
    row.Rec_Sw(Class_List::Prescribed) = closing.price.Prescribed;
    if (row.Rec_Tn(Class_List::DailyNumber) == 0)
        row.Rec_Tn(Class_List::DailyNumber) = nextOfDay(list, visit.ymd);
    row.Rec_Tn(Class_List::Protected) = visit.isProtected;

    for (const BoardNews &news : settled.boards)
        row.Rec_Tt(deskOf(news.board).state) = news.confirmed ? OrderState::Confirmed : OrderState::Ordered;
    return row;
}

// ---- who is told

static int closeState(const ClosingVisit &closing)
{
    if (closing.request.hold)
        return isOn(Setting::HoldWithAmount) ? WaitState::HeldWithAmount : WaitState::Held;
    const bool wardOnly =
        isOn(Setting::InpatientsSkipDesk) && InsuranceClass::isInpatient(closing.visit.insuranceClass);
    return wardOnly ? WaitState::Removed : WaitState::Finished; // inpatients pay when they leave
}

WaitPayMessage messageAbout(const Class_List &row)
{
    return {.Dept = row.Rec_Gb(Class_List::Dept),
            .Room = row.Rec_Gb(Class_List::Room),
            .Tme = row.Rec_Tme,
            .Id = row.Rec_Id,
            .ChtNo = row.Rec_Code,
            .Ymd = row.Rec_Ymd,
            .Tn5 = row.Rec_Tn(Class_List::Outstanding),
            .ListDbPath = Settings::current().Path_List + row.Rec_Ymd->left(4) + ".mdb",
            .Name = row.Rec_Name};
}

QList<WaitPayMessage> closeMessages(const ClosingVisit &closing, const Closing &settled)
{
    const WaitPayMessage about = messageAbout(closing.row);
    QList<WaitPayMessage> messages;
    for (const BoardNews &news : settled.boards) {
        const BoardDesk &desk = deskOf(news.board);
        messages += about;
        messages.last().State = news.confirmed ? desk.confirmed : desk.ordered;
    }
    WaitPayMessage toDesk = about;
    toDesk.State = closeState(closing);
    toDesk.Kind = closing.row.Rec_Sw(Class_List::Paid);
    if (toDesk.State != WaitState::Held) toDesk.Id = QString::number(closing.row.toTake());
    return messages << toDesk;
}

static std::optional<BoardNews> askAgain(const BoardDesk &desk, const QString &state)
{
    static const struct {
        const char *state, *title, *text;
    } states[] = {{OrderState::Ordered, "검사가 지시된 상태", "지시가 된 상태입니다."},
                  {OrderState::Done, "검사가 완료된 상태", "완료가 된 상태입니다."},
                  {OrderState::Confirmed, "검사가 확인된 상태", "결과를 확인한 상태입니다."}};
    for (const auto &known : states) {
        if (state != known.state) continue;
        const Prompt question{
            QString(desk.work) + known.text +
                "\n\n예(Yes)      : 재지시\n\n아니오(No)   : 검사확인\n\n취소(Cancel) : 현재상태 유지",
            known.title,
            {Answer::Yes, Answer::No, Answer::Cancel},
            Answer::Cancel,
            Sign::Question};
        const Answer answer = Prompts::current().show(question);
        if (answer == Answer::Cancel) return {};
        return BoardNews{desk.board, answer == Answer::No};
    }
    return BoardNews{desk.board};
}

// It is to be done whatever became of the others, so there is nothing to ask.
static bool hasNewOrder(Board board, const ClosingVisit &closing)
{
    const Visit &visit = closing.visit;
    try {
        const Reading reading;
        const auto known = LabRecord::ofVisit(Database(boardPath(board)), visit.chtNo(), visit.ymd);
        for (const OrderLine &order : closing.boardOrders)
            for (const LabRecord &asked : LabRecord::askedBy(order, visit))
                if (asked.board == board && std::ranges::none_of(known, [&](const LabRecord &row) {
                        return row.Rec_Key == asked.Rec_Key;
                    }))
                    return true;
    } catch (const DbError &) {
        // The save, which writes there, tells why.
    }
    return false;
}

QList<BoardNews> askAboutBoards(const ClosingVisit &closing)
{
    QList<BoardNews> all;
    for (const BoardDesk &desk : desks) {
        const auto isDesks = [&](const OrderLine &order) { return order.board() == desk.board; };
        if (!isOn(desk.setting) || std::ranges::none_of(closing.boardOrders, isDesks)) continue;
        const QString state = closing.row.Rec_Tt(desk.state);
        if (state.isEmpty() || hasNewOrder(desk.board, closing))
            all += BoardNews{desk.board};
        else if (const auto news = askAgain(desk, state))
            all += *news;
    }
    return all;
}
