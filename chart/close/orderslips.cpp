#include "chart/close/orderslips.h"

#include "chart/close/sliptext.h"
#include "foundation/codes.h"
#include "foundation/records/age.h"
#include "foundation/records/roll.h"
#include "foundation/records/usage.h"
#include "foundation/texts.h"
#include "visit/boards.h"
#include "visit/prints/prescriptionpaper.h"

static QString patientOf(const ClosingVisit &closing) // "홍길동 35.2 M"
{
    const Class_Asks &claim = closing.claim;
    return nameOnPaper(closing.visit.patient, claim.Rec_Nm) + ' ' + slipAge(closing.visit) +
           (sexOf(claim.Rec_JuMin) == "남" ? " M" : " F");
}

static QString orderedBy() { return Setup(Setting::Department).mid(3) + ' ' + slipRoom(); }

// ---- radiology

static bool isXray(const OrderLine &order)
{
    return order.board() == Board::Xray ||
           (order.item.itemClass >= ItemClass::XrayWithReading && order.item.itemClass <= ItemClass::Mri);
}

// For the film's envelope.
static void writeLabel(Roll &roll, const ClosingVisit &closing)
{
    const Class_Asks &claim = closing.claim;
    roll.rule();
    roll.large("챠트: " + claim.Rec_Code.text());
    roll.large("성명: " + patientOf(closing));
    roll.large("일자: " + dashedYmd(claim.Rec_Ymd).replace('-', '.'));
    if (isOn(Setting::SlipDepartment)) roll.large("의뢰: " + orderedBy());
    roll.rule();
    roll.feed(3);
}

static void writeXray(Roll &roll, const OrderLine &order, float age)
{
    const QString films = order.dose > 0 ? QString::number(order.dose) : QString();
    roll.line(SlipColumns().gap().add(films, 5).gap().add(leftIn(order.usage, 6)).after(order, 21));
    if (!isOn(Setting::SlipModifiers)) return;
    const QString how = order.board() == Board::Xray
                            ? BoardItems::current().filmText(order.code, order.usage, age)
                            : ExpandOrderModifier(order.usage, 0, 0).trimmed();
    if (!how.isEmpty()) roll.line("    -> " + how);
}

QByteArray xraySlip(const IssuedVisit &visit)
{
    QList<OrderLine> orders = visit.orders.asOrdered;
    orders.removeIf(std::not_fn(isXray));
    if (orders.isEmpty()) return {};
    const Class_Asks &claim = visit.closing.claim;
    Roll roll;
    writeLabel(roll, visit.closing);
    if (isOn(Setting::SlipDepartment)) roll.large(slipDepartmentLine());
    roll.redAndLarge("방사선지시 " + slipDate(visit.closing.visit));
    roll.large(claim.Rec_Code.text() + ' ' + nameOnPaper(visit.closing.visit.patient, claim.Rec_Nm));
    roll.line(slipAgeLine(visit.closing.visit));
    roll.red("처방 명칭                  촬영매수 용법");
    for (const OrderLine &order : orders) writeXray(roll, order, claim.Age);
    roll.red(QString(Roll::width, '-'));
    roll.line(slipDoctor() + slipTime());
    roll.line(signatureLine);
    endSlip(roll, visit.choices);
    return roll.text();
}

// ---- laboratory

static QList<const BoardItem *> orderedTests(const ExpandedOrders &orders)
{
    QList<const BoardItem *> tests;
    for (const OrderLine &order : orders.boards)
        if (order.board() == Board::Lab)
            for (const BoardItem *test : BoardItems::current().billed(order.code))
                if (!tests.contains(test)) tests += test;
    return tests;
}

static void writeLabHead(Roll &roll, const ClosingVisit &closing)
{
    const Class_Asks &claim = closing.claim;
    roll.line(QString(14, ' ') + "임 상 병 리");
    roll.doubleRule();
    roll.line("챠트번호: " + claim.Rec_Code.text());
    roll.line("성    명: " + patientOf(closing));
    roll.line("주민번호: " + dashedId(claim.Rec_JuMin));
    roll.line("의    뢰: " + orderedBy());
    roll.line("의    사: " + Setup(Setting::DoctorName));
    roll.line("일    자: " + dashedYmd(claim.Rec_Ymd));
    roll.rule();
    roll.line("검사명                    결과      단위");
    roll.rule();
}

QByteArray labSlip(const IssuedVisit &visit)
{
    const int testsOfPage = 30, nameBytes = 23;
    const QList<const BoardItem *> tests = orderedTests(visit.orders);
    const int pages = int(tests.size() + testsOfPage - 1) / testsOfPage;
    Roll roll;
    for (int page = 1; page <= pages; ++page) {
        writeLabHead(roll, visit.closing);
        for (const BoardItem *test : tests.mid((page - 1) * testsOfPage, testsOfPage)) {
            const QStringList name = inCells(test->name, nameBytes);
            roll.line(leftIn(name.value(0), nameBytes) + " ________" + rightIn(' ' + test->unit, 8));
            for (const QString &rest : name.mid(1)) roll.line(rest);
        }
        roll.rule();
        roll.line(QString("Total %1 Page 중에 %2 Page").arg(pages).arg(page));
        endSlip(roll, visit.choices);
    }
    return roll.text();
}
