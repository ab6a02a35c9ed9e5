#include "visit/prints/prescriptionbarcode.h"

#include "foundation/codes.h"
#include "foundation/records/person.h"
#include "foundation/records/roll.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/printing/barcode.h"
#include "visit/prints/prescriptionpaper.h"

static QString digits(double number, int width) { return QString::number(number).rightJustified(width, '0'); }

static QString insuranceType(int insuranceClass)
{
    if (insuranceClass == InsuranceClass::Aid1Out) return "10";
    static const QStringList ofKind{"08", "11", "06", "02", "05"};
    return ofKind[insuranceKind(insuranceClass) - 1];
}

static QByteArray head(const Prescription &prescription, const Class_Asks &claim, const Class_Person &patient,
                       int symbol, int symbols)
{
    return fixedFields({{"%%MAG", 5},
                        {digits(symbols, 1), 1},
                        {digits(symbol, 1), 1},
                        {prescription.ymd, 8},
                        {digits(prescription.number, 6), 6},
                        {digits(prescription.validDays, 3), 3},
                        {digits(insuranceKind(claim.Rec_NaeWon_Bun), 2), 2},
                        {insuranceType(claim.Rec_NaeWon_Bun), 2},
                        {{}, 2}, // a veteran's reduction
                        {Setup(Setting::InstitutionCode), 9},
                        {claim.Rec_Nm, 12},
                        {Setup(Setting::DoctorName), 12},
                        {claim.Rec_JuMin, 13},
                        {Setup(Setting::LicenceNumber), 10},
                        {{}, 2}, // department
                        {diagnosisCode(claim, 1), 6},
                        {diagnosisCode(claim, 2), 6},
                        {claim.Rec_BoHo_Sung, 15},
                        {claim.Rec_JoHap_Code, 10},
                        {claim.Rec_Pnm, 12},
                        {patient.Rec_Pid, 13},
                        {digits(claim.Rec_Tn(Class_Asks::Relation), 2), 2},
                        {patient.Rec_Post, 6},
                        {patient.Rec_Addr1.text() + ' ' + patient.Rec_Addr2.text(), 95},
                        {patient.Rec_Tel, 13}});
}

static QString kindOf(const OrderItem &item)
{
    if (item.itemClass == ItemClass::ExternalDrug) return "2";
    if (item.itemClass < ItemClass::Injection || item.itemClass > ItemClass::InjectionMaterial) return "1";
    const bool inHouse =
        item.modifier >= FeeModifier::EpidemicPrevention && item.modifier <= FeeModifier::GivenWithException;
    return inHouse ? "4" : "3";
}

static QByteArray group(const PrescriptionItem &item)
{
    return fixedFields({{kindOf(item.order.item), 1},
                        {"1", 1}, // covered
                        {item.claimCode, 10},
                        {{}, 2}, // unit
                        {QString::number(item.dose, 'f', 5).chopped(3).remove('.').rightJustified(6, '0'), 6},
                        {digits(item.times, 2), 2},
                        {{}, 1}, // every other day
                        {digits(item.order.days, 3), 3}});
}

QList<QByteArray> prescriptionBarcodeTexts(const Prescription &prescription, const Class_Asks &claim,
                                           const Class_Person &patient)
{
    const int most = 16, items = int(prescription.items.size());
    QList<QByteArray> texts;
    for (int i = 0; i < items; ++i) {
        if (i % most == 0) texts += head(prescription, claim, patient, i / most + 1, (items - 1) / most + 1);
        texts.last() += group(prescription.items[i]);
    }
    return texts;
}

QList<QImage> buildPrescriptionBarcodes(const QList<QByteArray> &texts)
{
    QList<QImage> symbols;
    for (const QByteArray &text : texts) symbols += barcode(Symbology::Qr, text);
    // Only copies: Windows lets no ordinary user write there, and the patient needs his paper all the same.
    if (!replaceFile(Paths::real("c:\\barcode.txt"), texts.join("\r\n") + "\r\n") ||
        !symbols.value(0).save(Paths::real("c:\\barcode.bmp")))
        qWarning("c:\\barcode.txt or c:\\barcode.bmp could not be written");
    return symbols;
}
