#include "payment/receipts/simplereceipt.h"

#include "foundation/records/roll.h"
#include "foundation/texts.h"
#include "payment/receipts/receipt.h"
#include "platform/bytetext.h"
#include "platform/clock.h"

static const QString title = "간이 외래 진료비 계산서ㆍ영수증";

static void addFoot(PaperForm &form)
{
    const Issuer issuer = Issuer::ofSettings(27);
    form.label({12, 2}, "사업자번호");
    form.text({12, 3}, issuer.businessNumber, Qt::AlignLeft);
    form.label({12, 4}, "상호");
    form.text({12, 5}, issuer.name, Qt::AlignLeft);
    form.label({13, 2, 1, 2}, "소재지");
    form.box({13, 3, 1, 2});
    form.text({13, 3}, issuer.address, Qt::AlignLeft);
    form.text({14, 3}, issuer.addressRest, Qt::AlignLeft);
    form.label({13, 4, 1, 2}, "성명");
    form.text({13, 5, 1, 2}, issuer.director + " (인)", Qt::AlignLeft);
    form.text({15, 2, 4}, Clock::today().toString("yyyy 년   MM 월   dd 일"));
    int row = 16;
    for (const char *note : {"", "※ 이 계산서ㆍ영수증은 소득세법상 의료비 공제신청에 사용할 수 있습니다.",
                             "※ 이 계산서ㆍ영수증에 대한 세부내역을 요구할 수 있습니다",
                             "※ 이 계산서ㆍ영수증은 재발행되지 않습니다.", "",
                             "주 : 이 계산서ㆍ영수증은 요양기관중 종합병원ㆍ병원ㆍ치과병원ㆍ",
                             "      한방병원 및 요양병원을 제외한 요양기관이 외래진료를 한 경우",
                             "      에 한하여 수기용으로 사용하는 간이계산서입니다."})
        form.note({row++, 2, 4}, note);
}

static PaperForm formOf(SimpleReceipt &receipt, const QString &whose)
{
    PaperForm form({22, 48, 12, 38});
    form.note({1, 4, 2}, "ChtNo:" + receipt.chtNo, Qt::AlignRight);
    form.title({3, 2, 4}, title + whose);
    form.label({5, 2}, "환자성명");
    form.label({5, 3}, "진료일자");
    form.label({5, 4, 2}, "야간(공휴일) 진료");
    form.entry({6, 2}, receipt.name);
    form.entry({6, 3}, receipt.period);
    form.entry({6, 4, 2}, receipt.marks);
    form.label({7, 2, 3}, "항     목");
    form.label({7, 5}, "금   액");
    form.label({8, 2, 3}, "본 인 부 담 금 ①");
    form.entry({8, 5}, receipt.patientShare);
    form.label({9, 2, 3}, "비급여 ②");
    form.entry({9, 5}, receipt.uncovered);
    form.label({10, 2, 3}, "보 험 자 부 담 금 ③");
    form.entry({10, 5}, receipt.insurerShare);
    form.label({11, 2, 3}, "총수납금액 (① + ②" + debtTerm(receipt.debts) + ')');
    form.amount({11, 5}, receipt.received);
    addFoot(form);
    return form;
}

PaperForm simpleReceiptForm(SimpleReceipt &receipt) { return formOf(receipt, {}); }

Printout simpleReceiptPages(const QList<SimpleReceipt> &receipts, Copies copies, Amounts amounts)
{
    Printout printout = formPrintout(title, copies);
    for (qsizetype i = 0; i < receipts.size(); ++i) {
        if (i) printout.newPage();
        SimpleReceipt receipt = receipts[i];
        if (amounts == Amounts::ByHand)
            receipt = {receipt.chtNo, receipt.name, receipt.period, receipt.marks};
        if (receipt.chtNo.size() >= 13) receipt.chtNo = receipt.chtNo.left(7) + "******"; // a resident number
        drawCopies(printout, copies, [&](const QString &whose) { return formOf(receipt, whose); });
    }
    return printout;
}

// ---- for the receipt printer

static void addAmounts(Roll &roll, const SimpleReceipt &receipt, Amounts amounts)
{
    const bool byHand = amounts == Amounts::ByHand;
    const auto add = [&](void (Roll::*line)(const QString &), const QString &label, qint64 won) {
        (roll.*line)(label + rightIn(byHand ? QString() : amountText(won), 14) + " 원");
        if (byHand) roll.line();
    };
    roll.line("      항     목      |      금   액");
    roll.doubleRule();
    add(&Roll::line, " 본 인 부 담 금 (1)  : ", receipt.patientShare);
    add(&Roll::line, " 비    급    여 (2)  : ", receipt.uncovered);
    add(&Roll::line, " 공 단 부 담 금 (3)  : ", receipt.insurerShare);
    if (receipt.debts && !byHand)
        add(&Roll::line, leftIn(debtTerm(receipt.debts), 21) + ": ", std::abs(receipt.debts));
    roll.rule();
    add(&Roll::red, " 총수납금액[(1)+(2)] : ", receipt.received);
}

static void addFoot(Roll &roll)
{
    const Issuer issuer = Issuer::ofSettings(26);
    roll.line(" 사업장번호 : " + issuer.businessNumber);
    roll.line(" 사업장상호 : " + issuer.name);
    roll.line(" 소  재  지 : " + issuer.address);
    roll.line(QString(14, ' ') + issuer.addressRest);
    roll.line(" 사업장대표 : " + issuer.director);
    roll.doubleRule();
    for (const char *note : {"  * 이 계산서.영수증은 소득법상 의료비", "   공제신청에 필요합니다.",
                             "  * 이 계산서.영수증에 대한 세부내역을", "   요구할 수 있습니다."})
        roll.line(note);
    roll.red("  * 이 계산서.영수증은 재발행되지 않습");
    roll.red("   니다.");
    roll.line();
    roll.line(Clock::today().toString(" yyyy/MM/dd") + "  요양기관대표자 " + issuer.director + "(인)");
}

QByteArray simpleReceiptText(const SimpleReceipt &receipt, Amounts amounts)
{
    Roll roll;
    roll.doubleRule();
    roll.red("---- 간이 외래 진료비 계산서.영수증 ----");
    roll.doubleRule();
    roll.line(" 환  자  성  명 : " + receipt.name);
    roll.line(" 진  료  일  자 : " + receipt.period);
    roll.line(QString(" 야간(공휴)진료 : [%1]야간 [%2]공휴")
                  .arg(marksNight(receipt.marks) ? "V" : " ", marksHoliday(receipt.marks) ? "V" : " "));
    roll.doubleRule();
    addAmounts(roll, receipt, amounts);
    roll.doubleRule();
    addFoot(roll);
    roll.doubleRule();
    return roll.cutOff();
}
