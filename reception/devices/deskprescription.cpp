#include "reception/devices/deskprescription.h"

#include "foundation/codes.h"
#include "foundation/records/person.h"
#include "foundation/settings.h"
#include "platform/clock.h"

static QString pathOf(int setup, const QString &ymd)
{
    return monthPath(Settings::at(setup).Setup(Setting::PsDb), ymd);
}

QList<PrescriptionHead> DeskPrescription::ofDay(int setup, const QString &ymd, bool sentToo)
{
    QList<PrescriptionHead> heads;
    if (Settings::at(setup).Setup(Setting::PsDb).isEmpty()) return heads;
    // Without a patient it only holds the number of one that was taken back.
    const char *sql = "select * from {pshead} where Ymd = ? and (? or tn1 = 0) and trim(Chtno) <> ''"
                      " order by tn1, tt1 desc, Seq";
    for (Rows row = Database(pathOf(setup, ymd)).rows(sql, {ymd, sentToo}); row.next();)
        heads.emplace_back(blankRow<PrescriptionHead>()).load(row);
    return heads;
}

DeskPrescription DeskPrescription::read(int setup, const PrescriptionHead &listed)
{
    const Reading reading;
    return {Database(pathOf(setup, listed.Rec_Ymd)), setup, listed};
}

// An unclaimed line has lost its class, and some items are known by their place on the receipt only.
static bool isInjection(const PrescriptionLine &line, const OrderItem &inMaster)
{
    const int itemClass = int(line.Rec_Br(PrescriptionLine::Class));
    const bool tells = itemClass >= ItemClass::OralDrug && itemClass <= ItemClass::InjectionMaterial;
    return tells ? itemClass >= ItemClass::Injection : isInjection(inMaster);
}

DeskPrescription::DeskPrescription(const Database &prescriptions, int setup, const PrescriptionHead &listed)
    : setup_(setup)
{
    const Values key{listed.Rec_Ymd.text(), listed.Rec_Seq.text()};
    if (!head_.load(prescriptions, key) || !(head_.Rec_ChtNo == listed.Rec_ChtNo))
        throw Failure(
            QString("환자 '%1'의 처방전이 없습니다. List를 다시 읽어 주세요.").arg(listed.Rec_Nm.text()));
    fillPaper();

    QList<PrescriptionLine> lines;
    for (Rows row =
             prescriptions.rows("select * from {psslip} where Ymd = ? and Seq = ? order by rowno", key);
         row.next();)
        lines.emplace_back().load(row);
    const Database master(Settings::at(setup).Path_Medi);
    for (const PrescriptionLine &line : std::as_const(lines)) {
        Class_Medi medi;
        const bool isKnown = medi.load(master, {masterCode(line.Rec_Tt(PrescriptionLine::OrderCode))});
        const OrderItem item = isKnown ? OrderItem(medi) : OrderItem();
        paper_.lines += {line.Rec_YCode,
                         line.Rec_Nm,
                         line.Rec_Dose,
                         line.Rec_Times,
                         line.Rec_Days,
                         line.Rec_Usage,
                         isInjection(line, item),
                         line.Rec_Tn(PrescriptionLine::Outside) != 0,
                         line.Rec_Tn(PrescriptionLine::MaySubstitute) != 0};
        compounded_ += item.priceType == PriceType::ImportedOrPreparedDrug;
    }
}

void DeskPrescription::fillPaper()
{
    const Class_Setup &clinic = Settings::at(setup_);
    paper_ = PrescriptionPaper::ofClinic(clinic);
    paper_.wording = PrescriptionPaper::Reception;
    paper_.ymd = paper_.visitYmd = head_.Rec_Ymd;
    paper_.number = head_.Rec_Seq;
    paper_.insuranceKind = head_.Rec_Ins;
    if (!head_.Rec_HNo->isEmpty()) paper_.institutionCode = head_.Rec_HNo;
    paper_.institution = head_.Rec_HNm;
    paper_.doctor = head_.Rec_DrNm;
    paper_.licence = head_.Rec_DrNo;
    Class_Person patient;
    patient.load(Database(clinic.Path_Person), {head_.Rec_ChtNo.text()});
    paper_.patient = nameOnPaper(patient, head_.Rec_Nm);
    paper_.residentNumber = head_.Rec_Id;
    if (head_.Rec_DisSw != 0 && !head_.Rec_DisCode(1)->isEmpty())
        paper_.diagnoses = {head_.Rec_DisCode(1).text(), head_.Rec_DisCode(2).text()};
    paper_.validDays = int(head_.Rec_UDay);
    paper_.notes = head_.Rec_PharmacyNote;
}

QString DeskPrescription::message() const
{
    const auto number = [](double value) { return QString::number(value); };
    const PrescriptionPaper &p = paper_;
    QStringList fields{"0", "0", QString::number(p.drugs().size() + p.injections().size())};
    fields << p.ymd << p.number << number(p.insuranceKind) << p.institutionCode << head_.Rec_Nm.text()
           << p.residentNumber << head_.Rec_DisCode(1).text() << head_.Rec_DisCode(2).text()
           << number(head_.Rec_HpSw) << number(p.validDays) << head_.Rec_UsageNote.text() << p.notes;
    for (int i = 0; i < p.lines.size(); ++i) {
        const PrescriptionPaper::Line &line = p.lines[i];
        fields +=
            {"1", "0", number(line.outside), p.ymd, p.number, p.institutionCode, number(i + 1), line.name};
        fields += {line.injection ? "2" : "1", compounded_[i] ? "3" : "2", line.code, number(line.dose)};
        fields += {number(line.times), number(line.days), line.usage, number(line.maySubstitute)};
    }
    static const QRegularExpression ofTheFrame("[\\x02\\x03\\x04\\x06\\x15^]");
    for (QString &field : fields) field = field.replace(ofTheFrame, " ").leftJustified(1);
    return fields.join('^');
}

void DeskPrescription::markSent() const
{
    const Database prescriptions(pathOf(setup_, head_.Rec_Ymd), Database::Shared);
    Transaction step(prescriptions);
    DeskPrescription now(prescriptions, setup_, head_);
    if (now.message() != message())
        throw Failure(
            QString("환자 '%1'의 처방전이 송신중에 바뀌었습니다. 다시 송신하세요.").arg(paper_.patient));
    if (now.head_.Rec_Tn(PrescriptionHead::Sent) != 0) return;
    now.head_.Rec_Tn(PrescriptionHead::Sent) = 1;
    now.head_.Rec_Tt(PrescriptionHead::SentAt) = Clock::time();
    now.head_.store(prescriptions);
    step.commit();
}
