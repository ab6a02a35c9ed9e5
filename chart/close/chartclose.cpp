#include "chart/close/chartclose.h"

#include "chart/close/frmPrice.h"
#include "chart/close/issue.h"
#include "chart/close/listcopy.h"
#include "chart/close/smartcard.h"
#include "foundation/codes.h"
#include "foundation/messages/station.h"
#include "foundation/records/unpaid.h"
#include "foundation/settings.h"
#include "foundation/telling.h"
#include "inpatient/frmMidCalc.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "visit/saving/collect.h"
#include "visit/saving/visitrow.h"

#include <algorithm>

bool ChartClose::enterAdmission(const Visit &visit)
{
    frmMidCalc::open(window_, {.patient = {visit.chtNo(), visit.patient.Rec_Name}, .turnsToChart = false});
    return true;
}

bool ChartClose::closesAnew()
{
    return ask("처방이 저장된 처방전과 다릅니다. 재 저장은 처방전을 바꾸지 않습니다.\n\n"
               "예(Yes) : 수납 화면을 열어 처방전도 저장\n아니오(No) : 처방전은 그대로 두고 재 저장",
               "재 저장", Answer::Yes, Sign::Warning);
}

// ---- what is asked before the bill

QString returnTime(const QTime &now, int minutes)
{
    const int minute = std::min(now.hour() * 60 + now.minute() + minutes, 23 * 60 + 59);
    return QTime(minute / 60, minute % 60).toString("HH:mm:00");
}

static QString askReturnTime()
{
    const QTime now = Clock::now().time();
    const QString question =
        QString("현재시간-%1   몇분후에 진료를 하시겠습니까?").arg(now.toString("HH:mm:ss"));
    const auto minutes = askCode(question, "보류후 진료를 하고 싶은 시간", "30");
    return returnTime(now, int(std::clamp(leadingNumber(minutes.value_or(QString())), 0., 24 * 60.)));
}

// Who comes a second time on one day has paid for the first once the desk has ticked it. An inpatient pays
// when he leaves.
static std::optional<SameDayAnswer> offerSameDayDifference(const ClosingVisit &closing,
                                                           const Closing &proposed)
{
    const bool collectsHeld =
        isOn(Setting::HoldWithAmount) && Settings::at(1).isOn(Setting::PaymentListWithHeld);
    if (!isOn(Setting::SameDayDifference) || (closing.request.hold && !collectsHeld) ||
        InsuranceClass::isInpatient(closing.visit.insuranceClass))
        return {};
    const Class_List &row = closing.row;
    const int before = row.taken(), now = withPayment(row, proposed).Rec_SHPrice;
    const bool isFirst = row.Rec_Tt(Class_List::FirstClosed)->isEmpty(); // an old debt was paid on arrival
    if (before <= 0 || now <= before || isFirst || keepsPayment(row, closing, proposed)) return {};
    const QString question =
        QString("환자 '%1'의 당일수납이 있습니다.\n\n 전 수납금액 %2원\n\n 현 수납금액 %3원"
                "\n\n 차액 금액 %4원 만 수납할까요?")
            .arg(closing.visit.patient.Rec_Name.text())
            .arg(before)
            .arg(now)
            .arg(now - before);
    return SameDayAnswer{before,
                         ask(question, "두번이상 진료로 인한 수납금액 차액 안내", Answer::Yes) ? before : 0};
}

// ---- the close

// Inpatients pay when they leave, so the clinic may want no dialog for their days.
static bool needsDialog(const ClosingVisit &closing)
{
    if (closing.request.mode != SaveRequest::Normal) return false;
    const bool silentWard = isOn(Setting::CopyWardDays) || isOn(Setting::WardClosesSilently);
    return !silentWard || !InsuranceClass::isInpatient(closing.visit.insuranceClass) ||
           closing.visit.specialCase == SpecialCase::InpatientPrescription;
}

// Shown before it is taken: another doctor may take it until the visit is stored, then this one gets the
// next.
static int expectedNumber(const Prescription &prescription, const QString &chtNo)
{
    if (prescription.items.isEmpty() || prescription.number > 0) return prescription.number;
    try {
        return prescriptionNumber(Database(monthPath(Setup(Setting::PsDb), prescription.ymd)),
                                  prescription.ymd, chtNo);
    } catch (const DbError &error) {
        tell(error.text, {}, Sign::Warning);
        return 0;
    }
}

// For the record slip.
static qint64 owedBefore(const Visit &visit)
{
    try {
        return isOn(Setting::UnpaidAmounts) && !Setup(Setting::SlipAmount).isEmpty() ? debtOf(visit.chtNo())
                                                                                     : 0;
    } catch (const DbError &error) {
        tell(error.text, {}, Sign::Warning);
        return 0;
    }
}

std::optional<Closing> ChartClose::close(const ClosingVisit &visit)
{
    Closing settled{.toCollect = proposedBill(visit), .prescription = visit.prescription};
    if (visit.request.batch) return settled;

    // Behind the bill the doctor goes on, and the Enter that calls the next patient would be an answer. An N
    // for the boards is typed before it is read, and would ask for money once more.
    settled.boards = askAboutBoards(visit);
    settled.sameDay = offerSameDayDifference(visit, settled);
    if (visit.request.hold && isOn(Setting::HoldWithAmount)) settled.time = askReturnTime();

    issues_ = visit.request.mode == SaveRequest::Quick;
    choices_ = PrintChoices::ofSettings();
    if (needsDialog(visit)) {
        if (settled.prescription)
            settled.prescription->number = expectedNumber(*settled.prescription, visit.visit.chtNo());
        frmPrice dialog(visit, settled, window_);
        if (dialog.exec() != QDialog::Accepted) return std::nullopt;
        settled = dialog.closing();
        issues_ = dialog.prints();
        choices_ = dialog.printChoices();
    }
    owed_ = issues_ ? owedBefore(visit.visit) : 0;
    return settled;
}

void ChartClose::announce(const ClosingVisit &visit, const QList<WaitPayMessage> &messages)
{
    Station &station = Station::current();
    for (const WaitPayMessage &message : messages) station.send(message);
    station.SndCall(0, 0, visit.visit.ymd, Clock::now().toString("HHmmss"), visit.visit.chtNo(),
                    visit.visit.patient.Rec_Name);
}

void ChartClose::print(const ClosingVisit &visit, const Closing &settled, const ExpandedOrders &orders)
{
    IssuedVisit issued{visit, orders, choices_, {}, owed_};
    if (settled.prescription && !settled.prescription->items.isEmpty()) {
        issued.prescription = settled.prescription;
        issued.prescription->number = visit.claim.Rec_Tn(Class_Asks::PrescriptionNumber);
    }
    QList<PrintJob> jobs = orderSlipJobs(choices_, settled.boards);
    if (issues_) jobs += issueJobs(choices_, orders.lines);
    const QStringList troubles = printAll(issued, jobs);
    copyToArchiveList(visit.row);
    if (!troubles.isEmpty())
        tell("진료는 저장했습니다. 다음은 되지 않았습니다.\n\n" + troubles.join('\n'), "출력", Sign::Warning);
    if (issues_ && choices_.smartCard) telling([&] { WriteSmartCard(issued, SmartCardReader::current()); });
}
