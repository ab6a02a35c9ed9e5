#include "claims/files/frmAskEDI_Bun.h"

#include "claims/files/ediclient.h"
#include "claims/files/ediclientpanel.h"
#include "claims/files/edirun.h"
#include "platform/bytetext.h"
#include "platform/prompts.h"

#include <QBoxLayout>

frmAskEDI_Bun::frmAskEDI_Bun() : CandidateScreen("EDI 청구 (의약분업용)", "EDI 작성")
{
    ownPart_->addWidget(new EdiClientPanel(*this));
    connect(AskListSp[Selected], &SheetView::cellClicked, this, &frmAskEDI_Bun::mark);
}

// So that a month isn't claimed twice unawares. Of many the first and the last, or the screen is too narrow.
static QString writtenFiles(const ClaimChoice &choice)
{
    QStringList names;
    for (const KeptEdiFile &file : keptEdiFiles(*choice.setup, choice.month, choice.kind)) names += file.name;
    if (names.isEmpty()) return {};
    return "\n이미 작성한 청구화일: " +
           (names.size() > 4 ? names.first() + " ~ " + names.last() : names.join(", "));
}

void frmAskEDI_Bun::buildFrom(const ClaimChoice &choice, LongRun &run)
{
    const Class_Setup &setup = *choice.setup;
    checkEdiRun(setup, choice.month, choice.kind);
    if (!acceptsListedMaster(choice)) return;

    const QString proposed = ProposeEdiClaimNo(setup, choice.month);
    const QString answer =
        askCode("EDI 청구번호를 입력하세요..." + writtenFiles(choice), "EDI 청구번호입력", proposed)
            .value_or("")
            .trimmed();
    if (!hasOnlyDigits(answer)) throw Failure(QString("'%1': 청구번호는 숫자로 입력하세요.").arg(answer));
    const int number = int(qMin(leadingNumber(answer), 1e6));
    if (number < 1) return;

    requireListedMaster(choice); // others went on while the clerk was asked
    moveAll();
    const EdiClaim claim{setup, choice.month, choice.kind, number, number == proposed.toInt()};
    const QStringList files = RunEdiClaims(claim, AskListSp[Selected]->claims(), updateDiffFee(choice), run);
    if (files.isEmpty()) throw Failure("EDI 화일에 넣을 명세서가 없습니다.");
    tell("완료!");
}
