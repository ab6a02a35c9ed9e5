#pragma once
#include "fee/asks.h"
#include "foundation/messages/tests/stationlog.h"
#include "foundation/records/admission.h"
#include "foundation/selection.h"
#include "payment/deposit.h"
#include "visit/tests/orderclinic.h"

// The clinic on 2026-03-16 with the patient "77", 홍길동, and visits as the chart would have left them.
class PaymentClinic : public OrderClinic
{
public:
    struct Closed {
        QString ymd;
        int insurance = InsuranceClass::InsuredOut;
        int total = 0, share = 0, billed = 0, uncovered = 0;
        int unpaid = 0, refunded = 0, paidIn = 0;
        int kind = VisitKind::Return;
        bool isTicked = true;
        QString chtNo = "77", name = "홍길동", time = "09:00:00";
        int setup = 1;
    };

    StationLog station;

    PaymentClinic()
    {
        patient("77");
        Database(Settings::current().Path_Misu, Database::Shared).run("delete from {misu}");
        set(Setting::ReceiptDb, "C:\\Clinic\\RECEIPT");
        Settings::current().setRate(41, 5, 20010101, 10000); // from here on the patient pays 30 percent
    }

    static Class_List listRow(const Closed &visit)
    {
        Class_List row;
        row.Rec_Key = visit.ymd + visit.chtNo;
        row.Rec_Code = visit.chtNo, row.Rec_Ymd = visit.ymd, row.Rec_Name = visit.name;
        row.Rec_Gb(1) = visit.insurance, row.Rec_Gb(2) = Settings::at(visit.setup).Dept().code(),
        row.Rec_Gb(5) = 1;
        row.Rec_TotPrice = visit.total, row.Rec_BPrice = visit.share, row.Rec_BiPrice = visit.uncovered;
        row.Rec_SPrice = visit.billed, row.Rec_MPrice = visit.unpaid;
        row.Rec_HPrice = visit.refunded, row.Rec_IPrice = visit.paidIn, row.Rec_SHPrice = row.payable();
        row.Rec_Sw(2) = visit.isTicked;
        row.Rec_Sw(1) = ListState::Finished, row.Rec_Tn(1) = visit.kind, row.Rec_Tt(5) = visit.time;
        return row;
    }

    // Its statement is a first visit, a dressing and a test that nobody covers.
    static void close(const Closed &visit)
    {
        const Class_Setup &setup = Settings::at(visit.setup);
        listRow(visit).store(Database(setup.Path_List + visit.ymd.left(4), Database::Shared));

        Class_Slip slip;
        slip.Head.Rec_Code = visit.chtNo, slip.Head.Rec_Ymd = visit.ymd;
        slip.Head.Rec_Gb(1) = visit.insurance, slip.Head.Rec_Gb(2) = visit.kind;
        slip.Head.Rec_Tot = slip.Head.Rec_So(1) = float(visit.total), slip.Head.Rec_Bu = float(visit.share);
        slip.store(Database(monthPath(setup.Path_Chart, visit.ymd), Database::Shared));

        Class_Asks statement;
        statement.Rec_Code = visit.chtNo, statement.Rec_Ymd = visit.ymd;
        statement.Rec_NaeWon_Bun = visit.insurance, statement.Rec_Ga = 20;
        for (const auto &[place, kind, won] :
             {std::tuple{"0101", 1, 9940.f}, {"0801", 2, 2087.f}, {"NO05", 1, 1000.f}}) {
            AskLine &line = statement.Lines.emplace_back();
            line.Rec_NaeHang = QString(place).left(2), line.Rec_NaeMok = QString(place).mid(2);
            line.Rec_NaeIII = kind, line.Rec_NaeDanGa = won, line.Rec_NaeTot = 1, line.Rec_NaeDay = 1;
        }
        statement.store(Database(monthPath(setup.Path_DayAsk, visit.ymd), Database::Shared));
    }

    static void admit(int number, const QString &from, const QString &to)
    {
        Admission stay("77", number);
        stay.Rec_Inil = from, stay.Rec_Outil = to;
        stay.store(Database(Settings::current().Path_IpInf, Database::Shared));
    }

    static void deposit(const QString &ymd, const QString &chtNo, const QString &name, int won, int stay = 1)
    {
        Deposit paid;
        paid.Rec_Key = ymd + chtNo, paid.Rec_Code = chtNo, paid.Rec_Ymd = ymd;
        paid.Rec_Tt(1) = name, paid.Rec_SPrice = won, paid.Rec_Tn(Deposit::Admission) = stay;
        paid.store(Database(Settings::current().Path_Misu, Database::Shared));
    }

    static Class_List row(const QString &ymd)
    {
        Class_List row;
        row.load(Database(Settings::current().Path_List + ymd.left(4)), {ymd + "77"});
        return row;
    }

    // The patient has brought his card.
    static Selection onForm(int insurance = InsuranceClass::InsuredOut, float age = 58)
    {
        Selection patient;
        patient.ChtNo = "77", patient.Name = "홍길동", patient.JuMin = "6803151234567",
        patient.JoHap = "2080";
        patient.Age = age, patient.Insurance = insurance;
        return patient;
    }
};
