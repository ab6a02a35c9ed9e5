#pragma once

// The fee schedule's own words: the days on which it changed, and what the clinic's dated rates are for.

// Old visits are priced by the rules of their day.
namespace reform
{
constexpr int aidLabRates = 19980601;  // outsourced tests cost medical aid more
constexpr int labRates = 19980701;     // and everyone else
constexpr int underSix = 19990101;     // children are one age group, outsourced tests one percentage
constexpr int supplyDays = 19991115;   // dispensing is paid by finer steps of days
constexpr int institutions = 20000401; // consultation codes name the kind of institution
constexpr int elderly = 20000701;      // a lower co-payment from 65 instead of 70
constexpr int doublePrescription = 20000901;
constexpr int points = 20010101;         // fees are points with a dated value in won
constexpr int departments = 20010701;    // consultations are paid by department and include the prescription
constexpr int managementDays = 20020101; // drug management is paid by days of supply
constexpr int hospitals = 20020101;      // one price of consultations for all departments of a hospital
constexpr int mealShare = 20020301;      // inpatients of medical aid pay a part of their meals
constexpr int accidentDaily = 20020424;  // drug management of industrial accidents is paid day by day
constexpr int consultations = 20030301;  // and of a clinic, where small children have finer age groups
constexpr int aidShare = 20040101;       // medical aid without a rate no longer means 20 percent
} // namespace reform

// Items of Class_Setup::SetupZx. Where an item has a second or third price, the rule names it.
enum Rate {
    SupplyDays = 0, // + days 1 to 15; prices: in house, prescribed, in house from 2002
    Supply16 = 16,
    Supply31 = 17,
    Supply61 = 18,
    ManagementOutpatient = 19,
    ManagementInpatient = 20,
    ChildSpecialRadiography = 21,
    SupplyGuidance = 22,
    TreatmentOnlyVisit = 23,
    FamilyVisit = 24,
    PointValue = 30,
    FurtherSurgery = 30, // + 0 to 2 for the modifiers 18 to 20; the first shares the item of the point value
    LongStay51 = 37,
    LongStay151 = 38,
    CatholicMutualShare = 39, // see Setting::DeductionCode
    Surcharge = 40,           // of the institution, on procedure fees
    FlatShareLimit = 41,
    FlatShare = 42,
    PercentShare = 43,
    AidFlatShare = 44,
    AidSecondShare = 45,
    InpatientShare = 46, // also the patient's part of a meal, and the share of rare diseases
    AidFundShare = 47,
    AidSurcharge = 48,
    AidPercentShare = 49,
    ElderlyFlatShare = 50,
    FirstVisit = 51,
    FirstVisitNight = 52,
    ReturnVisit = 53,
    ReturnVisitNight = 54,
    FirstVisitChild = 56, // + 0 to 2 by age group
    ReturnVisitChild = 59,
    Stay16 = 62,
    Stay31 = 63,
    ChildLabTest = 64,
    AccidentSurcharge = 68,
    OldSupplyDay = 69,  // + days 1 to 3
    OldSupplyMore = 73, // each further day
    OldSupply16 = 74,
    ExternalSupply = 75,
    ExternalWithOral = 76,
    ChildSupply = 77,
    IntramuscularTechnique = 84,
    IntravenousTechnique = 85,
    InfusionTechnique = 86, // + 0 to 2 by volume
    ChildInfusion = 89,
    ChildInjection = 90,
    AnaesthesiaAge = 91,
    AnaesthesiaInfant = 92,
    NightProcedure = 93,
    ChildCast = 94,
    ChildRadiography = 95, // price 2: read by a radiologist
    FurtherFilm = 96,
    OldSupply31 = 97,
    CarProcedures = 98,
    CarMaterials = 99,
    CarSurcharge = 100,
    ManagementDay = 100, // + days 1 to 13 and the steps above; prices: outpatient, inpatient
};

// The rates by which a visit of today may be priced. Without one its fee would be 0. Where every clinic's
// visits ask for the second price, it has to be there, too.
struct RatesInUse {
    int first, last, prices = 1;
};
constexpr RatesInUse ratesInUse[] = {
    {SupplyDays + 1, Supply61},           {ChildSpecialRadiography, SupplyGuidance},
    {TreatmentOnlyVisit, FamilyVisit, 2}, {PointValue, FurtherSurgery + 2},
    {LongStay51, FlatShareLimit},         {FlatShare, FlatShare, 2},
    {PercentShare, AidFlatShare},         {AidSecondShare, AidSecondShare, 2},
    {InpatientShare, AidPercentShare},    {ElderlyFlatShare, ReturnVisitNight, 2},
    {FirstVisitChild, ChildLabTest},      {AccidentSurcharge, AccidentSurcharge},
    {ExternalSupply, ExternalWithOral},   {IntramuscularTechnique, FurtherFilm},
    {CarProcedures, ManagementDay + 19},
};
