#include "payment/receipts/receiptform.h"

#include "foundation/codes.h"

using namespace ReceiptRow;

static QStringList departmentNames()
{
    QStringList names;
    for (const QString &text : Department::texts(QString())) names += text.mid(3);
    return names;
}

static void addHead(PaperForm &form, Receipt &receipt)
{
    form.title({4, 2, 7}, receipt.title);
    form.label({6, 2, 2}, "환자 등록번호");
    form.label({6, 4}, "환자성명");
    form.label({6, 5, 2}, "진료기간");
    form.label({6, 7, 2}, "야간(공휴일)진료");
    form.text({7, 2, 2}, receipt.chtNo);
    form.entry({7, 4}, receipt.name);
    form.entry({7, 5, 2}, receipt.period);
    form.entry({7, 7, 2}, receipt.marks);

    form.label({8, 2, 2}, "진 료 과 목");
    form.label({8, 4}, "질병군번호");
    form.label({8, 5}, "병실");
    form.label({8, 6}, "환자구분");
    form.label({8, 7, 2}, receipt.kind == Receipt::Outpatient ? "영수증번호(연월일-일련번호)"
                                                              : "영수증번호(연월-일련번호)");
    form.box({9, 2, 2});
    form.entry({9, 3}, receipt.department, Qt::AlignLeft, departmentNames());
    form.entry({9, 4}, receipt.drg);
    form.entry({9, 5}, receipt.room);
    form.entry({9, 6}, receipt.patientClass);
    form.text({9, 7, 2}, receipt.number.text());
}

// Down the side of its items, a syllable in every other row.
static void addGroup(PaperForm &form, int first, int last, const QString &word)
{
    form.box({first, 2, 1, last - first + 1});
    for (int row = first; row <= last; ++row) {
        const int step = row - first - 2;
        form.label({row, 2}, step >= 0 && step % 2 == 0 ? word.mid(step / 2, 1) : QString());
    }
}

static void addItems(PaperForm &form, Receipt &receipt)
{
    form.label({10, 2, 3}, "항       목");
    form.label({10, 5}, "요양급여(①+②)");
    form.label({10, 6}, "비급여③");
    addGroup(form, First, PaidWholly, "필수항목");
    addGroup(form, Rehabilitation, Last, "선택항목");
    for (int row = First; row <= Last; ++row) {
        form.entry({row, receiptLabelColumn, 2}, receipt.item(row).label);
        form.entry({row, 5}, receipt.item(row).covered);
        form.entry({row, 6}, receipt.item(row).uncovered);
    }
    form.label({33, 2, 3}, "계");
    form.amount({33, 5}, receipt.coveredTotal);
    form.amount({33, 6}, receipt.uncoveredTotal);
    form.label({34, 2, 3}, "본인부담금①");
    form.entry({34, 5}, receipt.patientShare);
    form.label({35, 2, 3}, "보험자부담금②");
    form.entry({35, 5}, receipt.insurerShare);
    form.text({34, 6, 1, 2}, {});
}

static void addTotals(PaperForm &form, Receipt &receipt)
{
    const auto label = [&form](int row, const char *name, const QString &sum) {
        form.box({row, 7, 1, 2});
        form.label({row, 7}, name);
        form.label({row + 1, 7}, sum);
    };
    form.label({10, 7, 2}, "금액산정내역");
    label(11, "진료비총액④", "(①+②+③)");
    form.amount({11, 8, 1, 2}, receipt.total);
    label(13, "환자부담총액⑤", "(①+③)");
    form.amount({13, 8, 1, 2}, receipt.patientTotal);
    form.label({15, 7, 1, 2}, "이미납부한금액⑥");
    form.entry({15, 8, 1, 2}, receipt.paidBefore);
    label(17, "수납금액⑦", "(⑤-⑥" + debtTerm(receipt.debts) + ')');
    form.amount({17, 8, 1, 2}, receipt.toPay);

    form.label({19, 7, 2}, "* 요양기관 임의활용공간");
    form.box({20, 7, 2, Receipt::freeLineCount});
    for (int line = 0; line < Receipt::freeLineCount; ++line)
        form.entry({20 + line, 7, 2}, receipt.freeLines[line], Qt::AlignLeft);
}

static void addFoot(PaperForm &form, const Receipt &receipt)
{
    const Issuer &issuer = receipt.issuer;
    form.label({36, 2, 2}, "사업자등록번호");
    form.text({36, 4, 2}, issuer.businessNumber, Qt::AlignLeft);
    form.label({36, 6}, "상    호");
    form.text({36, 7, 2}, issuer.name, Qt::AlignLeft);
    form.label({37, 2, 2, 2}, "사업장소재지");
    form.box({37, 4, 3, 2});
    form.text({37, 4, 3}, issuer.address, Qt::AlignLeft);
    if (!issuer.addressRest.isEmpty()) form.text({38, 4, 3}, issuer.addressRest, Qt::AlignLeft);
    form.label({37, 7, 1, 2}, "성    명");
    form.text({37, 8, 1, 2}, issuer.director, Qt::AlignLeft);
    form.box({39, 2, 7});
    form.text({39, 5, 2}, receipt.issued.toString("yyyy 년   MM 월  dd 일"));

    int row = 40;
    for (const char *note :
         {"", "※ 이 계산서ㆍ영수증은 소득세법상 의료비 공제신청에 필요합니다.",
          "※ 이 계산서ㆍ영수증에 대한 세부내역을 요구할 수 있습니다",
          "※ 전액본인부담이란 국민건강보험법시행규칙 별표5 규정에 의한 요양급여비용의 본인전액부담항목",
          "    비용을 말합니다.", "※ 이 계산서ㆍ영수증은 재발행되지 않습니다."})
        form.note({row++, 2, 7}, note);
}

PaperForm receiptForm(Receipt &receipt)
{
    PaperForm form({7, 27, 23, 28, 34, 33, 28});
    addHead(form, receipt);
    addItems(form, receipt);
    addTotals(form, receipt);
    addFoot(form, receipt);
    return form;
}

Printout receiptPage(Receipt receipt, Copies copies)
{
    const QString title = receipt.title;
    Printout page = formPrintout(title, copies);
    drawCopies(page, copies, [&](const QString &whose) {
        receipt.title = title + whose;
        return receiptForm(receipt);
    });
    return page;
}
