#pragma once
#include "fee/asks.h"
#include "fee/month/claimlist.h"
#include "foundation/codes.h"
#include "foundation/tests/sampleclinic.h"

// Statements as the chart stores them, written down by hand so that a clerk can check what comes of them.

struct StoredLine {
    QString place; // "03/01"
    QString code;
    float price, dose = 1, days = 1;
    int gu = 1, iii = 2;
    QString name = "수가", orderCode = {};
    int itemClass = 0, modifier = 0, suTak = 0;
    bool outside = false;
};

inline StoredLine drugLine(float price, float dose, float days, const QString &name = "감기약")
{
    return {"03/01", "641234567", price, dose, days, 3, 1, name, "cold", ItemClass::OralDrug};
}

struct StoredVisit {
    QString chtNo, ymd;
    QList<StoredLine> lines = {{"01/02", "AA254", 10000}};
    int insurance = InsuranceClass::InsuredOut, special = 0;
    int YulYek = 1;
    float Bu = 0, Jang = 0;
    int insurerKind = InsurerKind::Corporation, aidType = 0;
    QString insurer = "00012345", card = "1-100";
    QString diagnosis = "j00";
};

// The sample clinic's first department with round rates, and without visits.
class ClaimClinic : public SampleClinic
{
public:
    ClaimClinic() : SampleClinic("claims")
    {
        const std::pair<int, float> rates[] = {{40, 15}, {43, 30}, {44, 1000}, {46, 20},
                                               {48, 11}, {49, 15}, {68, 15},   {100, 15}};
        for (const auto &[item, price] : rates) setRate(item, price);
        Database(setup().Path_IpInf, Database::Shared).run("delete from {ipinf}");
    }

    static Class_Setup &setup() { return Settings::at(1); }
    static void setRate(int item, float price)
    {
        for (int revision = 1; revision <= 5; ++revision)
            setup().setRate(item, revision, 19900100 + revision, price);
    }

    static void store(const Database &claims, const StoredVisit &visit)
    {
        Class_Asks claim;
        claim.Rec_Code = visit.chtNo;
        claim.Rec_Ymd = visit.ymd;
        claim.Rec_Nm = "홍길동";
        claim.Rec_NaeWon_Bun = visit.insurance;
        claim.Rec_TukYe_Bun = visit.special;
        claim.Rec_YulYek = visit.YulYek;
        claim.Rec_JoHap_Bun = visit.insurerKind;
        claim.Rec_Jong = visit.aidType;
        claim.Rec_JoHap_Code = visit.insurer;
        claim.Rec_BoHo_Sung = visit.card;
        claim.Rec_Tt(Class_Asks::CareDays) = "1";
        for (const StoredLine &stored : visit.lines) {
            AskLine &line = claim.Lines.emplace_back();
            line.Rec_NaeHang = stored.place.section('/', 0, 0);
            line.Rec_NaeMok = stored.place.section('/', 1);
            line.Rec_NaeYCode = stored.code;
            line.Rec_NaeMCode = stored.orderCode;
            line.Rec_NaeMem = stored.name;
            line.Rec_NaeGu = stored.gu;
            line.Rec_NaeIII = stored.iii;
            line.Rec_NaeDanGa = stored.price;
            line.Rec_NaeDos = line.Rec_NaeTot = stored.dose;
            line.Rec_NaeDay = stored.days;
            line.Rec_NaePrice = stored.price * stored.dose * stored.days;
            line.Rec_NaeBun1 = stored.itemClass;
            line.Rec_NaeBun2 = stored.modifier;
            line.Rec_NaeSuTak = stored.suTak;
            line.Rec_NaeTt1 = stored.outside ? "1" : "2";
            claim.Rec_Tot += line.Rec_NaePrice;
            if (stored.place == "03/01") claim.Rec_He(14) = claim.Rec_TuYakil = int(stored.days);
        }
        claim.Rec_Bu = visit.Bu;
        claim.Rec_Jang = visit.Jang;
        claim.Rec_Cho = claim.Rec_Tot - visit.Bu - visit.Jang;
        claim.Diseases.emplace_back().Rec_DisCode = visit.diagnosis;
        claim.store(claims);
    }

    static void store(const QList<StoredVisit> &visits)
    {
        for (const StoredVisit &visit : visits) {
            const Database claims(monthPath(setup().Path_DayAsk, visit.ymd), Database::Shared);
            claims.run("pragma synchronous = off");
            store(claims, visit);
        }
    }

    static void admit(const QString &chtNo, int kind, const QString &from, const QString &to,
                      const QString &month, const QString &claimedTo = {})
    {
        Database(setup().Path_IpInf, Database::Shared)
            .run("insert into {ipinf} (Key, Code, Bun, inil, outil, ChoStartil, ChoEndil, ascode) "
                 "values (?1 || ?3, ?1, ?2, ?3, ?4, ?3, ?6, ?5)",
                 {chtNo, kind, from, to, month, claimedTo.isEmpty() ? to : claimedTo});
    }

    // Chart 12345 in May 2003: a cold, with a drug that got dearer before his third visit.
    static void storeThreeVisits()
    {
        const StoredLine first{"01/01", "AA154", 10130}, again{"01/02", "AA254", 7240};
        store({{"12345", "20030503", {first, drugLine(78, 3, 3)}},
               {"12345", "20030510", {again, drugLine(78, 3, 3), {"04/01", "KK010", 1030}}},
               {"12345", "20030517", {again, drugLine(80, 3, 5)}}});
    }

    ClaimList list(int filter = InsurerFilter::All, const QString &month = "200305")
    {
        LongRun run;
        const ClaimList claims = *LoadClaimList(setup(), month, filter, run);
        skipped = run.skipped;
        return claims;
    }
    QStringList skipped; // by the last list
};
