#include "chart/close/smartcard.h"

#include "foundation/codes.h"
#include "foundation/records/roll.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/prompts.h"
#include "visit/prints/prescriptionpaper.h"

#include <QScopeGuard>

namespace
{
enum Tag { Patient = 1, Insurance, Issue, Kept, LastVisit, Clinic, ClinicCode, Doctor, Drugs };
using Card = QMap<int, QByteArray>; // by tag
} // namespace

static QString CardErrorText(int code)
{
    static const QHash<int, const char *> texts{{-51, " STX Error "},
                                                {-52, " ETX ERROR "},
                                                {-53, " DATA LENGTH ERROR "},
                                                {-54, " CHECKSUM ERROR "},
                                                {-55, " DATA LENGTH ERROR "},
                                                {-56, " Time Over ERROR "},
                                                {-57, " DATA FORMAT ERROR "},
                                                {-1, " 통신포트 OPEN ERROR "},
                                                {-2, " 통신 두절 ERROR "},
                                                {-3, " CARD가 없음 "},
                                                {-4, " PASSWORD가 맞지 않음 "},
                                                {-5, " 선택범위를 초과 했음"},
                                                {-6, " TAG의 범위가 초과 했음 "},
                                                {-7, " READER기의 음답에러 "},
                                                {-18, " 약품코드의 선택범위를 초과 했음 "},
                                                {-19, " 약품수의 선택범위를 초과 했음 "},
                                                {-99, " 선택되지 않은에러 "},
                                                {-10, " 디렉토리로 이동이 않됨 "},
                                                {-11, " 디렉토리로 이동이 않됨 "},
                                                {-12, " 디렉토리로 이동이 않됨 "},
                                                {-13, " CARD의 자료를 읽지 못함"},
                                                {-14, " CARD의 자료가 존재하지않음 "}};
    return texts.contains(code) ? texts[code] : QString("카드에 쓰지 못하였습니다. (코드 %1)").arg(code);
}

// ---- what is on it

static std::optional<Card> ReadSmartCard(SmartCardReader &reader)
{
    reader.pause();
    Card card;
    for (int tag = Patient; tag <= Drugs; ++tag)
        if (const int code = reader.read(tag, card[tag]); code < 0 && code != SmartCardReader::NoData)
            return {};
    return card;
}

static bool mayOverwrite(const Card &card, const QString &residentNumber)
{
    const QString name = fromKorean(card[Patient].left(10)), owner = fromKorean(card[Patient].mid(10, 14));
    return leadingNumber(owner) == 0 || withoutDashes(owner) == residentNumber ||
           ask(QString("카드가 다른 환자의 카드입니다.\n\n환자의 성    명 : %1\n\n환자의 주민번호 : %2\n\n"
                       "그래도 계속 진행 할까요?")
                   .arg(name, owner),
               "다른 환자의 카드입니다.");
}

// ---- what it gets

static QList<QByteArray> drugsOf(const IssuedVisit &visit)
{
    QList<QByteArray> drugs;
    if (!visit.prescription) return drugs;
    for (const PrescriptionItem &item : visit.prescription->items)
        if (item.outside && drugs.size() < SmartCardReader::mostItems)
            drugs += fixedFields({{item.claimCode, 12},
                                  {QString::number(item.dose), 10},
                                  {QString::number(item.times), 2},
                                  {QString::number(item.order.days), 3},
                                  {item.usage, 10}});
    return drugs;
}

static Card cardOf(const IssuedVisit &visit, const Card &before, int drugs)
{
    // A digit for each insurance class.
    static const QString insuranceKinds = "012345012345667788", payerGroups = "512222512222443355";
    const Class_Asks &claim = visit.closing.claim;
    const int insurance = claim.Rec_NaeWon_Bun;
    const QString firstWritten = fromKorean(before[Issue].mid(1, 8));
    const int validDays = visit.prescription
                              ? visit.prescription->validDays
                              : std::max(1, int(leadingNumber(Setup(Setting::PrescriptionValidDays))));
    return {
        {Patient, fixedFields({{claim.Rec_Nm, 10},
                               {claim.Rec_JuMin, 14},
                               {visit.closing.visit.patient.Rec_Tel, 14},
                               {claim.Rec_Pnm, 10}})},
        {Insurance,
         fixedFields(
             {{insuranceKinds.mid(insurance, 1), 1}, {claim.Rec_JoHap_Code, 10}, {claim.Rec_BoHo_Sung, 15}})},
        {Issue, fixedFields({{"1", 1},
                             {leadingNumber(firstWritten) != 0 ? firstWritten : claim.Rec_Ymd.text(), 8},
                             {claim.Rec_Ymd, 8},
                             {"TERVALON", 8}})},
        {Kept, before[Kept].leftJustified(50, ' ', true)},
        {LastVisit,
         fixedFields({{payerGroups.mid(insurance, 1), 1},
                      {claim.Rec_Ymd, 8},
                      {prescriptionNumberText(claim.Rec_Tn(Class_Asks::PrescriptionNumber)), 5},
                      {diagnosisCode(claim, 1), 5},
                      {diagnosisCode(claim, 2), 5},
                      {diagnosisCode(claim, 3), 5},
                      {claim.Diseases.empty() ? QString() : claim.Diseases[0].Rec_DisTukCode.text(), 5},
                      {QString::number(validDays), 3},
                      {zeroPadded(drugs, 2), 2}})},
        {Clinic,
         fixedFields(
             {{Setup(Setting::ClinicName), 30}, {Setup(Setting::Telephone), 14}, {Setup(Setting::Fax), 14}})},
        {ClinicCode, fixedFields({{Setup(Setting::InstitutionCode), 8}, {Setup(Setting::ClinicName), 30}})},
        {Doctor, fixedFields({{Setup(Setting::DoctorName), 20},
                              {Setup(Setting::Department).left(2), 5},
                              {Setup(Setting::LicenceNumber), 5},
                              {Setup(Setting::Email), 30}})}};
}

void WriteSmartCard(const IssuedVisit &visit, SmartCardReader &reader)
{
    const auto closing = qScopeGuard([&] { reader.close(); });
    if (reader.open() < 0) return tell("통신포트 에러", {}, Sign::Warning);
    const Prompt putItIn{"카드를 입력하세요", "카드입력", {Answer::Ok, Answer::Cancel}, Answer::Ok};
    std::optional<Card> before;
    while (!(before = ReadSmartCard(reader)))
        if (Prompts::current().show(putItIn) != Answer::Ok) return;
    if (!mayOverwrite(*before, visit.closing.claim.Rec_JuMin)) return;

    const QList<QByteArray> drugs = drugsOf(visit);
    const Card card = cardOf(visit, *before, int(drugs.size()));
    int code = SmartCardReader::Done;
    for (int tag = Patient; tag < Drugs && !code; ++tag) code = reader.write(tag, card[tag], 0);
    for (int item = 1; item <= drugs.size() && !code; ++item)
        code = reader.write(Drugs, drugs[item - 1], item);
    if (code) tell(CardErrorText(code), {}, Sign::Warning);
}
