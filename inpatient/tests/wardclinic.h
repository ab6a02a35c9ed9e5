#pragma once
#include "fee/asks.h"
#include "foundation/codes.h"
#include "foundation/records/admission.h"
#include "foundation/tests/sampleclinic.h"
#include "inpatient/admissionsheet.h"
#include "payment/receipts/billeddays.h"

// The sample clinic with an empty ward, and one patient for it.
class WardClinic : public SampleClinic
{
public:
    const WardPatient patient{"77", "홍길동"};

    WardClinic()
    {
        ward().run("delete from {ipinf}");
        Settings::current().setSetup(Setting::Rounding, "02");
    }
    static Database ward() { return Database(Settings::current().Path_IpInf, Database::Shared); }

    static Admission stay(int kind, const QString &chtNo = "77", int number = 1)
    {
        Admission stay(chtNo, number);
        stay.Rec_Nm = "홍길동";
        stay.Rec_Bun = kind;
        stay.Rec_Inil = "20040503";
        stay.Rec_Outil = "20040504";
        stay.Rec_Room = "301";
        stay.Rec_Bed = "A";
        stay.Rec_Drnm = Setup(Setting::DoctorName);
        return stay;
    }

    enum Amounts { I = 1, II };
    // "03/01" is section and item.
    static AskLine line(const QString &place, float price, Amounts kind = I, float quantity = 1,
                        float days = 1)
    {
        AskLine line;
        line.Rec_NaeHang = place.left(2).remove('/');
        line.Rec_NaeMok = place.right(2);
        line.Rec_NaeYCode = "A1000";
        if (place == "02/01") line.Rec_NaeBun1 = ItemClass::Ward;
        line.Rec_NaeIII = kind;
        line.Rec_NaeDanGa = price;
        line.Rec_NaeTot = quantity;
        line.Rec_NaeDay = days;
        return line;
    }

    static void store(const BilledDay &day, const Class_Setup &department = Settings::current())
    {
        Class_Asks claim;
        claim.Rec_Code = "77";
        claim.Rec_Ymd = day.ymd;
        claim.Rec_NaeWon_Bun = day.insuranceClass;
        claim.Lines = day.lines;
        const Database month(monthPath(department.Path_DayAsk, day.ymd), Database::Shared);
        Transaction step(month);
        claim.store(month);
        step.commit();
    }

    // 156,550 in all, of which the patient pays 41,660, and 35,005 that nobody covers.
    static void storeTwoDays(const Class_Setup &department = Settings::current())
    {
        store(
            {"20040503",
             InsuranceClass::InsuredIn,
             0,
             0,
             0,
             {line("01/01", 10840), line("02/01", 20990), line("03/01", 52, I, 1.5, 3), line("NO/01", 5005)}},
            department);
        store({"20040504",
               InsuranceClass::InsuredIn,
               0,
               0,
               0,
               {line("02/01", 20990), line("NO/10", 30000), line("C/01", 90000, II)}},
              department);
    }
};

// As the user types it.
inline void enter(Sheet &sheet, int row, int column, const QString &text)
{
    sheet.setData(sheet.index(row - 1, column - 1), text, Qt::EditRole);
}
