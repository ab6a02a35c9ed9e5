#include "visit/saving/save.h"

#include "foundation/codes.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/prompts.h"
#include "visit/departments/laborders.h"
#include "visit/itemlookup.h"
#include "visit/saving/rules.h"
#include "visit/saving/visitrow.h"

#include <algorithm>
#include <cmath>
#include <utility>

// ---- the save

// Nine digits, so that a bill and what is paid in with it still fit a column of whole won.
static bool fitsItsColumns(const FeeTotals &totals)
{
    const double uncovered =
        std::max(std::abs(double(totals.BiI) + totals.BiII), std::abs(double(totals.GrandTot)));
    return std::abs(totals.Tot) + uncovered < 1e9;
}

// To any of the databases that were opened together with this one.
static bool hasWritten(const Database &database)
{
    return database.rows("select 1 where total_changes() > 0").next();
}

namespace
{
// What the save would destroy. Found under the locks, and asked once they are given up.
struct Loss {
    QStringList texts;
};

// The patient was corrected while a question or the end-of-visit dialog stood, so its bill is wrong.
struct OutdatedBill {
};

const QString refundedText =
    "환불한 진료입니다. 다시 마감하면 환불한 뒤의 금액과 달라진 만큼 더 받거나 돌려주게 됩니다."
    " '재 저장'은 수납금액을 그대로 둡니다.";

// Works on a copy: what the rules change must not stay with a visit that wasn't stored, or a drug that is
// added after going back from the dialog of a vaccination would be uninsured too.
class VisitSave
{
public:
    VisitSave(Visit &visit, VisitClose &close, const SaveRequest &request)
        : original_(visit), visit_(visit), close_(close), request_(request)
    {
    }

    SaveResult run()
    {
        if (!visit_.isOpen()) return {};
        if (visit_.isHidden) return refused("보호된 챠트입니다. 화면보호를 풀고 다시 읽은 다음 저장하세요.");
        try {
            const Reading reading;
            if (!followPatient() || !applyRules(visit_, request_)) return {};
            gathered_ = gather(visit_);
            // In a run the same item may be gone from hundreds of visits.
            if (const QString loss = ordersGone();
                !loss.isEmpty() && (!visit_.policy.isOnScreen || !accepts({loss})))
                return {false, loss};
            if (!findStay()) return {};
            price_ = priceOf(gathered_, stay_);
            completeClaim();
            proposePrescription();
            if (prescribesNothing()) return {};
            if (keepsPrescription()) return {.keepsPrescription = true};
            if (const QString why = tooMuch(); !why.isEmpty()) return refused(why);
            row_ = storedRow(Database(listPathOf(visit_)), visit_);
        } catch (const std::exception &error) {
            return failed(error);
        }
        if (billsRefunded(row_) && !accepts({refundedText})) return {};

        const ClosingVisit closing{
            visit_, request_, price_, gathered_.claim, row_, prescription_, gathered_.orders.boards};
        const std::optional<Closing> settled = close_.close(closing);
        if (!settled) return {};
        try {
            if (const QString why = storeAll(closing, *settled); !why.isEmpty()) return {false, why};
        } catch (const OutdatedBill &) {
            return VisitSave(original_, close_, request_).run();
        } catch (const std::exception &error) {
            return failed(error);
        }
        original_ = visit_;

        if (!request_.batch) tellAndPrint(closing, *settled);
        const bool hasTold = !request_.batch && (pharmacyHasAnother_ || !replacedDoctor_.isEmpty());
        return {.stored = true, .patientChanged = patientChanged_, .hasTold = hasTold};
    }

private:
    void tellAndPrint(const ClosingVisit &closing, const Closing &settled)
    {
        close_.announce(closing, closeMessages(closing, settled));
        if (pharmacyHasAnother_)
            tell("바뀌기 전의 처방전이 이미 약국으로 전송되었습니다. 약국에 알려 주세요.", "처방전",
                 Sign::Warning);
        if (!replacedDoctor_.isEmpty()) // with both papers he gets the drugs twice
            tell(QString("'%1' 의사의 처방전을 바꾸었습니다. 환자가 그 처방전을 받았으면 회수하세요.")
                     .arg(replacedDoctor_),
                 "처방전", Sign::Warning);
        close_.print(closing, settled, gathered_.orders);
    }

    SaveResult refused(const QString &why)
    {
        if (!request_.batch) tell(aboutVisit(visit_, why), {}, Sign::Warning);
        return {false, why};
    }

    SaveResult failed(const std::exception &error)
    {
        return refused(QString::fromUtf8(error.what()) + "\n\n저장하지 않았습니다.");
    }

    static QString correctedText(const QStringList &news)
    {
        return "다른 컴퓨터에서 신상을 고쳤습니다.\n\n" + news.join('\n') + "\n\n고친 신상으로 저장합니다.";
    }

    static QString answersText(const QStringList &news)
    {
        return "예진이 새로 들어오거나 바뀌었습니다.\n\n" + news.join('\n') + "\n\nSlip에 넣어 저장합니다.";
    }

    bool isSeen() const { return !request_.batch && visit_.policy.isOnScreen; }

    // False when the user rather looks first at what another workstation has corrected. One of many visits in
    // a run was read a moment ago.
    bool followPatient()
    {
        if (!isSeen()) return true;
        const std::optional<QStringList> corrected = visit_.followPatient();
        const QStringList answers = visit_.readPreExam();
        patientChanged_ = corrected.has_value();
        QStringList news;
        if (corrected && !corrected->isEmpty()) news += correctedText(*corrected);
        if (!answers.isEmpty()) news += answersText(answers);
        if (news.isEmpty() || goesOnWith(news)) return true;
        original_.readPreExam(); // there she can look at them
        return false;
    }

    bool goesOnWith(QStringList news)
    {
        Class_Slip byOthers;
        byOthers.load(Database(chartPath()), visit_.ymd, visit_.chtNo());
        if (visit_.changedElsewhere(byOthers))
            return accepts(news << changedElsewhereText << linesThatGo(byOthers, gather(visit_).slip));
        return Prompts::current().show({news.join("\n\n"),
                                        "챠트저장",
                                        {Answer::Ok, Answer::Cancel},
                                        Answer::Ok,
                                        Sign::Question}) == Answer::Ok;
    }

    // What another workstation has put into the slip since, and this save takes out again.
    QStringList linesThatGo(const Class_Slip &stored, const Class_Slip &own) const
    {
        const auto what = [](const SlipLine &line) {
            return std::tuple(line.isText() ? line.Rec_Nms : line.Rec_Codes, line.Rec_Dos, line.Rec_Day);
        };
        QString gone;
        for (const SlipLine &line : stored.Lines) {
            if (std::ranges::count(visit_.storedLines + own.Lines, what(line), what)) continue;
            gone += '\n' + (line.Rec_Codes + ' ' + line.Rec_Nms).trimmed();
            if (line.Rec_Dos > 0) gone += QString("  %1 x %2일").arg(line.Rec_Dos).arg(line.Rec_Day);
        }
        if (gone.isEmpty()) return {};
        return {"저장하면 다른 컴퓨터에서 저장한 다음 처방이 지워집니다.\n" + gone};
    }

    QString ordersGone() const
    {
        const auto leftOut = [](const QStringList &codes, const QString &why) {
            return codes.isEmpty() ? QStringList()
                                   : QStringList{codes.join(", ") + ": " + why +
                                                 " 그 처방이 진료비와 처방전에서 빠집니다."};
        };
        return (leftOut(gathered_.orders.gone, "가리키는 챠트나 약속처방이 없어") +
                leftOut(gathered_.orders.notInMaster, "약가,수가자료에 없어"))
            .join("\n\n");
    }

    QString insuranceText() const
    {
        return InsuranceClass::texts(visit_.policy.wording).value(visit_.insuranceClass);
    }

    // An inpatient's day after his discharge belongs to another stay, or he is no inpatient any more.
    bool lacksStay() const
    {
        if (stay_.AdmitYmd.isEmpty()) return gathered_.needsStay;
        return InsuranceClass::isInpatient(visit_.insuranceClass) && !stay_.DischargeYmd.isEmpty() &&
               stay_.DischargeYmd < visit_.ymd;
    }

    // False when the user goes back to the slip, where the insurance class is chosen.
    bool findStay()
    {
        stay_ = wardStay(visit_);
        if (request_.batch) return true;
        if (gathered_.hasWardFee && !gathered_.needsStay) // an outpatient
            return accepts({QString("보험구분이 '%1'인데 입원료가 있습니다.").arg(insuranceText())});
        while (lacksStay()) {
            const bool hasLeft = !stay_.AdmitYmd.isEmpty(); // and mostly comes as an outpatient now
            QString text = QString("보험구분이 '%1'인데 입원 정보가 누락 되었습니다.").arg(insuranceText());
            if (hasLeft)
                text += QString("\n%1 에 퇴원한 환자입니다. 입원이 아니면 취소하고 보험구분을 고치세요.")
                            .arg(dashedYmd(stay_.DischargeYmd));
            const Prompt missing{aboutVisit(visit_, text),
                                 {},
                                 {Answer::Ok, Answer::Cancel},
                                 hasLeft ? Answer::Cancel : Answer::Ok,
                                 Sign::Warning};
            if (Prompts::current().show(missing) != Answer::Ok || !close_.enterAdmission(visit_))
                return false;
            stay_ = wardStay(visit_);
        }
        return true;
    }

    // ---- the prescription

    bool isPrescribing() const { return hasPrescription(visit_.insuranceClass, visit_.specialCase); }
    bool mayChangePrescription() const
    {
        return request_.mode != SaveRequest::Again || request_.rewritesPrescription;
    }
    bool withdrawsPrescription() const
    {
        return mayChangePrescription() && !request_.correction && !isPrescribing() &&
               (wasPrescribed_ || issued_.number > 0) && !Setup(Setting::PsDb).isEmpty();
    }

    // A pharmacist can't tell what is meant by it. In a run nobody can either.
    bool prescribesNothing()
    {
        QStringList names;
        if (prescription_ && isSeen())
            for (const PrescriptionItem &item : std::as_const(prescription_->items))
                if (item.outside && (item.dose == 0 || item.order.days == 0)) names += item.name;
        return !names.isEmpty() &&
               !accepts({names.join(", ") + ": 처방전에 투여량이나 일수가 0으로 나갑니다."});
    }

    // Drugs that the patient has already got would go on the ward's bill, too. True when the doctor rather
    // leaves him the prescription. What a pharmacy has got stays stored, and is asked about once.
    bool keepsPrescription()
    {
        if (request_.batch || !withdrawsPrescription() || !InsuranceClass::isInpatient(visit_.insuranceClass))
            return false;
        const Visit before = visit_.beforeChanges();
        if (before.isStored && !hasPrescription(before.insuranceClass, before.specialCase)) return false;
        return !accepts({QString("오늘 낸 처방전(%1)이 취소됩니다. 환자가 이미 약을 탔으면 '아니오'를 누르고"
                                 " '19.입원처방전발행'을 고르세요. 아니면 처방전을 회수하세요.")
                             .arg(prescriptionNumberText(issued_.number))});
    }

    void proposePrescription()
    {
        issued_ = IssuedUnder::read(Database(claimsPath()), visit_.ymd, visit_.chtNo());
        if (Setup(Setting::PsDb).isEmpty() || (request_.onlyReprices() && !mayChangePrescription())) return;
        const auto stored = StoredPrescription::read(Database(issued_.path()), visit_.ymd, visit_.chtNo());
        wasPrescribed_ = stored.head.Finded;
        if (request_.onlyReprices() && !wasPrescribed_) return;
        Prescription proposed;
        if (isPrescribing()) proposed = prescriptionOf(gathered_.orders.lines, gathered_.claim);
        if (isPrescribing() && wasPrescribed_) {
            const GatheredVisit before = visit_.changed() ? gather(visit_.beforeChanges()) : gathered_;
            proposed = stored.carriedInto(proposed, prescriptionOf(before.orders.lines, before.claim));
        }
        if (request_.batch) proposed.doctor = {stored.head.Rec_DrNm, stored.head.Rec_DrNo};
        if (!mayChangePrescription() && !stored.saysTheSame(proposed) && close_.closesAnew())
            request_.mode = SaveRequest::Normal;
        if (mayChangePrescription() && isPrescribing()) prescription_ = proposed;
    }

    static QString otherDoctor(const PrescriptionHead &old, const std::optional<Prescription> &issued)
    {
        PrescriptionHead now;
        now.Rec_DrNm = issued && issued->doctor ? issued->doctor->name : Setup(Setting::DoctorName);
        return old.Rec_DrNm == now.Rec_DrNm ? QString() : old.Rec_DrNm.text();
    }

    // Without a new one, one that a pharmacy has got stays: the patient may stand there.
    IssuedUnder replacePrescription(const Database &from, const Database &to,
                                    const std::optional<Prescription> &issued)
    {
        const auto old = StoredPrescription::read(from, visit_.ymd, visit_.chtNo());
        if (request_.correction) {
            old.replaceLines(from, *issued, gathered_.claim);
            return issued_;
        }
        pharmacyHasAnother_ = old.isSent() && !old.saysTheSame(issued.value_or(Prescription()));
        if (issued || !old.isSent()) replacedDoctor_ = otherDoctor(old.head, issued);
        if (!issued) {
            removePrescription(from, visit_.ymd, visit_.chtNo(), Sent::Not);
            return old.isSent() ? issued_ : IssuedUnder();
        }
        if (from.path() != to.path()) removePrescription(from, visit_.ymd, visit_.chtNo(), Sent::Too);
        return {issued->ymd, storePrescription(to, *issued, gathered_.claim)};
    }

    // ---- the claim

    void completeClaim()
    {
        Class_Asks &claim = gathered_.claim;
        price_.storeIn(claim);
        for (const SlipLine &line : std::as_const(gathered_.slip.Lines)) {
            if (!line.isText()) continue;
            AskLine text;
            text.Rec_NaeHang = "PR";
            text.Rec_NaeMok = zeroPadded(claim.Lines.size() + 1, 2).right(2);
            text.Rec_NaeMem = line.Rec_Nms;
            claim.Lines.push_back(text);
        }

        const FeeTotals &totals = price_.Totals;
        SlipRow &slip = gathered_.slip.Head;
        slip.Rec_YulYek = totals.YulYek;
        slip.Rec_So(1) = totals.So1;
        slip.Rec_So(2) = totals.So2;
        slip.Rec_Ga = int(claim.Rec_Ga);
        slip.Rec_PGa = totals.PGa;
        slip.Rec_Tot = totals.Tot;
        slip.Rec_Bu = totals.Bu;
        slip.Rec_Cho = totals.Cho;
        slip.Rec_Jang = totals.Jang;
    }

    // A text goes on in further rows. An order has only its own, which is read again with the master's whole
    // name, but not with what was typed after it.
    bool losesRemark(const OrderLine &order) const
    {
        static const int width = SlipRow().Rec_Nms(1).width();
        if (order.isText() || order.isShorthand() || order.item.isNote() || ByteLen(order.name) <= width ||
            order.name == order.item.koreanName)
            return false;
        OrderLine read = order;
        read.name = slipName(order.name);
        ItemLookup(visit_).complete(read);
        return read.name != order.name;
    }

    QString tooMuch() const
    {
        for (const OrderLine &order : visit_.orders.lines())
            if (losesRemark(order))
                return QString(
                           "%1: 처방명 뒤에 쓴 글이 길어 저장할 수 없습니다. 줄이거나 따로 한 줄에 쓰세요.")
                    .arg(order.name);
        // Without its end it would be another order when it is read again, or an insured one.
        static const int codeWidth = SlipRow().Rec_Codes(1).width();
        for (const SlipLine &line : gathered_.slip.Lines)
            if (ByteLen(line.Rec_Codes) > codeWidth)
                return QString("%1: 코드가 %2자를 넘어 저장할 수 없습니다.")
                    .arg(line.Rec_Codes)
                    .arg(codeWidth);
        if (!fitsItsColumns(price_.Totals))
            return "금액이 너무 커서 저장할 수 없습니다. 투여량과 일수를 확인하세요.";
        if (gathered_.slip.Lines.size() > Class_Slip::most)
            return QString("처방과 증상이 %1줄을 넘어 저장할 수 없습니다.").arg(Class_Slip::most);
        if (price_.TooManyLines || gathered_.claim.Lines.size() > Class_Asks::mostLines)
            return QString("청구 명세가 %1줄을 넘어 저장할 수 없습니다.").arg(Class_Asks::mostLines);
        if (prescription_ && prescription_->items.size() > Prescription::most)
            return QString("처방전의 약과 주사가 %1가지를 넘어 저장할 수 없습니다.").arg(Prescription::most);
        return {};
    }

    // ---- what is stored, together

    QString chartPath() const { return monthPath(Settings::current().Path_Chart, visit_.ymd); }
    QString claimsPath() const { return monthPath(Settings::current().Path_DayAsk, visit_.ymd); }

    QString storeAll(const ClosingVisit &closing, const Closing &settled)
    {
        while (true) {
            requireSamePatient();
            try {
                if (store(closing, settled)) return {};
            } catch (const Loss &loss) {
                if (!accepts(loss.texts)) return loss.texts.join(' ');
            } catch (const DbError &error) {
                const char *question =
                    " 슬립, 병명, 청구, 내원기록 모두 저장하지 못하였습니다. 다시 저장 할까요?";
                if (request_.batch ||
                    !askRetry(error.number, aboutVisit(visit_, error.text), question, "저장에러"))
                    return error.text;
            }
        }
    }

    void requireSamePatient() const
    {
        if (isSeen() && !Visit(visit_).followPatient().value_or(QStringList()).isEmpty())
            throw OutdatedBill();
    }

    // False when another workstation has issued a prescription meanwhile, which may lie in another file.
    bool store(const ClosingVisit &closing, const Closing &settled)
    {
        const Class_Setup &setup = Settings::current();
        QStringList paths{chartPath(), claimsPath(), setup.Path_Month, listPathOf(visit_)};
        const bool changesPrescription = settled.prescription || withdrawsPrescription();
        const QString from = issued_.path();
        const QString to = settled.prescription ? IssuedUnder{settled.prescription->ymd}.path() : from;
        if (changesPrescription) paths += {from, to};
        const bool hasAppointments = !request_.onlyReprices() && !setup.Path_Reserve.isEmpty();
        if (hasAppointments) paths += setup.Path_Reserve;
        const LabOrders departments = labOrders();
        const QList<Database> databases = Database::together(paths + departments.paths());
        const Database &chart = databases[0], &claims = databases[1], &months = databases[2],
                       &list = databases[3];
        const auto at = [&](const QString &path) -> const Database & {
            return databases[paths.indexOf(path)];
        };

        Transaction step(chart);
        const IssuedUnder byNow = IssuedUnder::read(claims, visit_.ymd, visit_.chtNo());
        if (std::exchange(issued_, byNow) != byNow) return false;
        const Visit::MonthDiagnoses diagnoses = visit_.diagnosesOfTheMonth(chart);
        Class_Slip byOthers;
        byOthers.load(chart, visit_.ymd, visit_.chtNo());
        QStringList losses = takeLateAnswers(chart);
        if (visit_.changedElsewhere(byOthers) || diagnoses.clash) losses += changedElsewhereText;
        if (!request_.batch) losses += linesThatGo(byOthers, gathered_.slip);
        if (const QStringList news = visit_.followSlip(byOthers); !news.isEmpty()) {
            gathered_.setHeads(visit_);
            losses += correctedText(news);
        }
        gathered_.setDiagnoses(thoseThatFit(diagnoses.lines, losses));
        needConsent(losses);
        const IssuedUnder issued =
            changesPrescription ? replacePrescription(at(from), at(to), settled.prescription) : issued_;
        issued.storeIn(gathered_.claim);
        storeUnlessRepricedAlike(gathered_.slip, chart);
        storeUnlessRepricedAlike(gathered_.diseases, chart);
        storeUnlessRepricedAlike(gathered_.claim, claims);
        flagMonth(months);
        departments.store(databases);
        if (!request_.batch) {
            row_ = request_.correction ? correctedRow(list, closing, settled)
                                       : closedRow(list, closing, settled);
            if (billsRefunded(row_)) needConsent({refundedText});
            row_.store(list);
            if (hasAppointments)
                at(setup.Path_Reserve)
                    .run("update {reserve} set tn1 = 9 where Key = ?" + appointmentsAtWork(),
                         {visit_.ymd + visit_.chtNo()});
        }
        Class_Slip written;
        written.load(chart, visit_.ymd, visit_.chtNo());
        if (hasWritten(chart)) step.commit(); // over several files even an empty commit waits for the disk

        visit_.takeStored(written);
        visit_.diagnoses.load(gathered_.diseases);
        visit_.hadDiagnoses = true;
        visit_.setUnchanged();
        return true;
    }

    // They came while the end-of-visit dialog was open, and cost nothing.
    QStringList takeLateAnswers(const Database &chart)
    {
        if (!isSeen()) return {};
        const QStringList answers = visit_.readPreExam(chart);
        if (answers.isEmpty()) return {};
        gathered_ = gather(visit_);
        completeClaim();
        return {answersText(answers)};
    }

    // Most visits of a run come to what they came to before, and nearly all of a save is waiting for the
    // disk.
    void storeUnlessRepricedAlike(const auto &record, const Database &database) const
    {
        if (!request_.onlyReprices() || !record.isStoredIn(database)) record.store(database);
    }

    bool billsRefunded(const Class_List &row) const
    {
        return row.isRefunded() && request_.mode != SaveRequest::Again && !request_.batch;
    }

    bool accepts(const QStringList &losses)
    {
        if (request_.batch || !ask(aboutVisit(visit_, losses.join("\n\n")) + "\n\n그래도 저장할까요?",
                                   "챠트저장", Answer::No, Sign::Warning))
            return false;
        accepted_ += losses;
        return true;
    }

    void needConsent(QStringList losses) const
    {
        losses.removeIf([this](const QString &loss) { return accepted_.contains(loss); });
        if (!losses.isEmpty()) throw Loss{losses};
    }

    // A diagnosis goes only when a doctor wants it: other visits of the month are claimed with it.
    static Diagnoses thoseThatFit(const QList<DiagnosisLine> &lines, QStringList &losses)
    {
        QString lost;
        for (const DiagnosisLine &line : lines.mid(Diagnoses::most))
            lost += '\n' + line.code + ' ' + line.name;
        if (!lost.isEmpty())
            losses +=
                QString("이 달의 병명이 %1개를 넘어 다음 병명이 지워집니다.\n").arg(Diagnoses::most) + lost;
        for (const DiagnosisLine &line : lines.mid(Diagnoses::withMarks)) {
            const auto losing = [&](const QString &mark) {
                return QString("%1은 %2번째 병명까지만 저장되어 %3의 %1이 지워집니다.")
                    .arg(mark, QString::number(Diagnoses::withMarks), line.code);
            };
            if (!line.cause.isEmpty()) losses += losing("상해외인");
            if (line.fixedAmount) losses += losing("정액병명 구분");
        }
        Diagnoses all;
        for (int row = 1; row <= Diagnoses::most; ++row) all[row] = lines.value(row - 1);
        return all;
    }

    void flagMonth(const Database &months) const
    {
        Class_Month year;
        if (!year.load(months, {visit_.chtNo(), visit_.ymd.left(4)})) {
            year.Rec_Code = visit_.chtNo();
            year.Rec_YY = visit_.ymd.left(4);
        }
        year.Rec_Month(visit_.ymd.mid(4, 2).toInt()) = true;
        year.store(months);
    }

    LabOrders labOrders() const
    {
        if (request_.batch || !visit_.policy.reachesBoards) return {};
        return {visit_, gathered_.orders.boards, visit_.isStored || accepted_.contains(changedElsewhereText)};
    }

    Visit &original_;
    Visit visit_;
    VisitClose &close_;
    SaveRequest request_;
    GatheredVisit gathered_;
    Stay stay_;
    PricedStatement price_;
    std::optional<Prescription> prescription_;
    IssuedUnder issued_;
    bool wasPrescribed_ = false, pharmacyHasAnother_ = false, patientChanged_ = false;
    QString replacedDoctor_; // whose prescription gave way to this one
    Class_List row_;
    QStringList accepted_; // losses
};
} // namespace

SaveResult saveVisit(Visit &visit, VisitClose &close, const SaveRequest &request)
{
    return VisitSave(visit, close, request).run();
}

// ---- the same orders on the following days

static int askDays()
{
    while (true) {
        const auto answer = askCode("챠트 복사하고 싶은 일수를 입력하세요", "챠트 복사", "7");
        const double days = leadingNumber(answer.value_or(QString()));
        if (days <= 31) return int(std::max(0., days));
        tell("31일까지 복사할 수 있습니다.", "챠트 복사");
    }
}

QString copyToFollowingDays(const Visit &visit, VisitClose &close)
{
    if (!InsuranceClass::isInpatient(visit.insuranceClass) || !isOn(Setting::CopyWardDays)) return {};
    QString last;
    const QDate from = QDate::fromString(visit.ymd, "yyyyMMdd");
    try {
        Visit next = visit; // one who was discharged and is back the same day stays
        next.ymd = from.addDays(1).toString("yyyyMMdd");
        const QString discharged = wardStay(next).DischargeYmd;
        const int days = discharged == visit.ymd ? 0 : askDays();
        for (int day = 1; day <= days; ++day) {
            const QString ymd = from.addDays(day).toString("yyyyMMdd"), date = dashedYmd(ymd);
            if (discharged >= visit.ymd && ymd > discharged) break;
            Visit copy = Visit::open(visit.chtNo(), ymd);
            if (copy.isStored && !ask(date + " 챠트가 이미 있습니다. 바꾸어 저장할까요?", "챠트 복사"))
                continue;
            copy.diagnoses.clear(); // nobody saw those of that month, so they stay
            copy.hadDiagnoses = false;
            copy.setUnchanged();
            static_cast<VisitContent &>(copy) = visit;
            copy.kind = VisitKind::None;
            copy.specialCase = SpecialCase::None;
            copy.headText = date;
            copy.orders.clear();
            copy.orders[Orders::first].code = copy.orders[Orders::first].name = "++" + visit.ymd;
            if (!saveVisit(copy, close, {.mode = SaveRequest::Again, .rewritesPrescription = true}).stored)
                break;
            last = ymd;
        }
    } catch (const DbError &error) {
        tell(error.text, "챠트 복사", Sign::Warning);
    }
    return last;
}
