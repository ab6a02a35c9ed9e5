#include "payment/receipts/textreceipt.h"

#include "foundation/records/roll.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/clock.h"

using namespace ReceiptRow;

static QString field(const QString &label, const QString &content)
{
    return leftIn(label, 16) + '[' + content + ']';
}

static QString textField(const char *label, const QString &text)
{
    return field(label, leftIn(' ' + text.trimmed(), 22));
}

static QString amountIn(qint64 won, int bytes) { return rightIn(won ? amountText(won) : QString(), bytes); }
static QString amountField(const QString &label, qint64 won) { return field(label, amountIn(won, 22)); }

static QString amountPair(const QString &label, qint64 covered, qint64 uncovered)
{
    return field(label, amountIn(covered, 10) + amountIn(uncovered, 12));
}

static void addHead(Roll &roll, const Receipt &receipt)
{
    const auto tick = [](bool on) { return on ? 'V' : ' '; };
    roll.doubleRule();
    roll.line("      외래 진료비 계산서ㆍ영수증");
    roll.rule();
    // Some clinics number their charts by the resident number, which must not lie around.
    roll.line("환자등록번호    [ " + receipt.chtNo.leftJustified(6, ' ', true));
    roll.line(textField("환 자  성 명", receipt.name));
    roll.line(textField("진 료  기 간", receipt.period));
    roll.line(field("야간(공휴일진료)", QString(" 야간[%1] 공휴일[%2]    ")
                                            .arg(tick(marksNight(receipt.marks)))
                                            .arg(tick(marksHoliday(receipt.marks)))));
    roll.line(textField("진 료  과 목", receipt.department));
    if (!receipt.drg.isEmpty()) {
        roll.line(textField("질병군(DRG)번호", receipt.drg));
        roll.line(textField("병        실", receipt.room));
    }
    roll.line(textField("환 자  구 분", receipt.patientClass));
    roll.line(textField("영수증 번 호", receipt.number.text()));
    roll.rule();
}

static void addItems(Roll &roll, const Receipt &receipt)
{
    static const QStringList labels{"진   찰   료",     "입   원   료", "식        대", "투약및조제료",
                                    "주   사   료",     "마   취   료", "처치및수술료", "검   사   료",
                                    "영상진단및치료료", "치 료 재료대", "전액본인부담", "재활물리치료료",
                                    "정 신 요법료",     "C T 진 단 료", "MRI 진 단 료", "초음파진단료",
                                    "보철ㆍ교정료",     "수   혈   료", "선 택 진료료"};
    roll.line("항  목       요양급여([1+2])   비급여[3]");
    roll.doubleRule();
    bool hasOptional = false;
    for (int row = First; row <= Last; ++row) {
        const Receipt::Item &item = receipt.item(row);
        if (row >= Rehabilitation) {
            if (!item.covered && !item.uncovered) continue;
            if (!std::exchange(hasOptional, true)) roll.line("[선택항목]");
        }
        roll.line(amountPair(labels.value(row - First, item.label), item.covered, item.uncovered));
    }
    roll.doubleRule();
}

static void addTotals(Roll &roll, const Receipt &receipt)
{
    roll.line(amountPair("계", receipt.coveredTotal, receipt.uncoveredTotal));
    roll.line(amountField("본인부담금[1]", receipt.patientShare));
    roll.line(amountField("보험자부담금[2]", receipt.insurerShare));
    roll.rule();
    roll.line(amountField("진료비총액[4]", receipt.total));
    roll.line(amountField("환자부담총액[5]", receipt.patientTotal));
    roll.line(amountField("이미납부금액[6]", receipt.paidBefore));
    if (receipt.debts) roll.line(amountField(debtTerm(receipt.debts).trimmed(), std::abs(receipt.debts)));
    roll.rule();
    roll.redAndLarge("수납금액[" + rightIn(amountText(receipt.toPay), 10) + ']');
    roll.rule();
}

static void addFreeLines(Roll &roll, const Receipt &receipt)
{
    QStringList lines(receipt.freeLines.begin(), receipt.freeLines.end());
    lines.removeAll(QString());
    if (lines.isEmpty()) return;
    roll.line("* 요양기관 임의활용공간");
    for (const QString &line : lines) roll.line('[' + leftIn(line, 38) + ']');
    roll.rule();
}

static void addFoot(Roll &roll, const Issuer &issuer)
{
    const QString address = (issuer.address + ' ' + issuer.addressRest).trimmed();
    const QString first = LeftBytesNoPad(address, 25), rest = address.mid(first.size()).trimmed();
    roll.line("사업자번  호 : " + issuer.businessNumber);
    roll.line("사업장소재지 : " + first);
    roll.line(rest.isEmpty() ? rest : ' ' + rest);
    roll.line("상        호 : " + issuer.name);
    roll.line("성        명 : " + issuer.director + "   (인)");
    roll.line();
    roll.line(QString(16, ' ') + Clock::today().toString("yyyy년 MM월 dd일"));
    roll.line();
    for (const char *note : {"※이계산서영수증은 소득세법상 의료비공제", "신청에 사용할 수 있습니다.",
                             "※이계산서영수증에대한 세부내역을 요구할", "수 있습니다.",
                             "※전액본인부담이란 국민건강보험법 시행규",
                             "칙 별표5의 규정에의한 요양급여비용의본인", "전액부담항목비용을 말합니다."})
        roll.line(note);
    roll.red("※이영수증은 재발행 되지않습니다.");
    roll.doubleRule();
}

QByteArray textReceipt(const Receipt &receipt)
{
    Roll roll;
    addHead(roll, receipt);
    addItems(roll, receipt);
    addTotals(roll, receipt);
    addFreeLines(roll, receipt);
    addFoot(roll, receipt.issuer);
    return roll.cutOff();
}
