#pragma once
#include "foundation/settings.h"
#include "visit/saving/prescription.h"

inline PrescriptionItem outsideDrug(int itemClass = 12, const QString &orderCode = "NOSUCH")
{
    PrescriptionItem item;
    item.order.code = orderCode;
    item.order.days = 3;
    item.order.item.itemClass = itemClass;
    item.name = "약품A";
    item.claimCode = "A0000001";
    item.usage = "식후30분";
    item.dose = 1;
    item.times = 3;
    item.outside = item.maySubstitute = true;
    return item;
}

// As the chart stores it.
inline void issue(const QString &ymd, const QString &chtNo,
                  const QList<PrescriptionItem> &items = {outsideDrug()})
{
    Class_Asks claim;
    claim.Rec_Code = chtNo;
    claim.Rec_Ymd = ymd;
    claim.Rec_Nm = "홍길동";
    claim.Rec_JuMin = "8001011000008";
    claim.Rec_NaeWon_Bun = 1;
    claim.Rec_JoHap_Code = "7000000";
    claim.Diseases.emplace_back().Rec_DisCode = "J209";
    Prescription prescription;
    prescription.ymd = ymd;
    prescription.items = items;
    prescription.validDays = 3;
    prescription.showsDiagnoses = false;
    storePrescription(Database(monthPath(Setup(Setting::PsDb), ymd), Database::Shared), prescription, claim);
}
