#pragma once
#include "foundation/department.h"

// The codes that the tables hold, with the texts that lists show for them. The place of a text in its list is
// the stored number, so a list on screen is filled from here and its index is what is stored.

// The screens that word some codes differently: the patient forms of both programs, the order slip, and the
// claims program with the receipts.
enum class Screen { Reception, Chart, Slip, Claims };

namespace InsuranceClass
{
enum {
    GeneralOut, // uninsured
    InsuredOut,
    Aid1Out, // medical aid
    Aid2Out,
    Aid2DisabledOut,
    Aid2DisabledSecondOut,
    GeneralIn,
    InsuredIn,
    Aid1In,
    Aid2In,
    Aid2DisabledIn,
    Aid2DisabledSecondIn,
    CarOut,
    CarIn,
    AccidentOut, // industrial accident
    AccidentIn,
    DutyOut, // injury on public duty
    DutyIn,
};
QStringList texts(Screen screen);
bool isInpatient(int insuranceClass);
} // namespace InsuranceClass

// A patient's diagnoses of a month are kept apart by this class of his visits: "01" outpatient, "02"
// inpatient and dialysis, "03" whatever has no insurance class.
QString AskClassCode(int insuranceClass, int specialCase);

namespace VisitKind
{
enum {
    None,
    First,
    FirstNight,
    FirstHoliday,
    Return,
    ReturnNight,
    ReturnHoliday,
    FirstAndReturn, // two visits on one day from here on
    FirstAndReturnNight,
    ReturnAndReturn,
    ReturnAndReturnNight,
    FirstNightAndReturnNight,
    ReturnNightAndReturnNight,
    FirstHolidayAndReturnHoliday,
    ReturnHolidayAndReturnHoliday,
    AdmittedFirstNight,
    AdmittedReturnNight,
    Family, // a relative comes for the patient
    TreatmentOnly,
    FirstNightAndReturn,
};
QStringList texts(Screen screen); // Slip or Claims
} // namespace VisitKind

// What sets a visit apart. Slip, claim and closed visit keep the code. Patient and registered visit keep the
// place in the patient forms' list, which is the same number but for one: its place 8 is veterans, code 21.
namespace SpecialCase
{
enum {
    None,
    Block,
    Sterilisation,
    Vagrant,
    VenerealDisease,
    Dialysis,
    CatholicMutual,
    AdultCheckup,
    Drg,
    Emergency,
    MentalIllness,
    Epidemic,
    Merit,
    Disabled,
    ParkinsonOrLeprosy,
    Transplant,
    WelfareHome,
    HomeNursing,
    JointTreatment,
    InpatientPrescription, // a ward patient's prescription for an outside pharmacy
    RareDisease,
    Veteran,
};
QStringList texts();
QStringList patientTexts(Screen screen); // Reception or Chart
int codeOfPlace(int place);
int placeOfCode(int code);
// An outpatient still gets his medicine in the clinic since pharmacies give it out to the others.
bool isDispensedInHouse(int code);
} // namespace SpecialCase

// Kinds 1 to 10 are the clinic's own, named in the settings; 11 to 15 are checkups.
namespace ExamKind
{
QStringList texts(Screen screen); // Reception; Chart has only the clinic's own
QString name(int kind);
} // namespace ExamKind

// Rooms 1 to 5 have their names in the settings; a room above has none.
namespace Room
{
QStringList texts(); // of the department at work
QStringList texts(Department department);
QString name(int room);
} // namespace Room

// What the clinic is with the insurers (Setting::InstitutionKind). Fees and the patient's share go by it.
namespace InstitutionKind
{
enum {
    Unset, // shares as in a clinic
    TertiaryHospital,
    GeneralHospital,
    Hospital,
    Clinic,
    OtherClinic,   // most rules treat it as a clinic
    OtherHospital, // and this one as a hospital
};
} // namespace InstitutionKind

// Class 1 of a fee item: what it is. It decides the statement's category and the fee rules.
namespace ItemClass
{
enum {
    None,
    General,
    EmergencyCare,
    SendingBack,
    OtherConsultation,
    Ward,
    SpecialWard, // internal, paediatric and psychiatric
    IntensiveCare,
    IsolationWard,
    DeliveryCare,
    SterileCare,
    OtherStay,
    OralDrug,
    ExternalDrug,
    PrescribedOralDrug,
    PrescribedExternalDrug,
    Injection, // subcutaneous and intramuscular
    IvInjection,
    InfusionTo100ml,
    InfusionTo500ml,
    InfusionAbove500ml,
    OtherInjection,
    InjectionMaterial,
    Anaesthesia,
    Physiotherapy,
    Psychotherapy,
    Treatment,
    Surgery,
    Transfusion,
    Cast,
    FunctionTest,
    OtherTest,
    XrayWithReading,
    XrayShot,
    XrayReading,
    XrayMaterial,
    Radiotherapy,
    SpecialXray,
    Ct,
    Mri,
    Meal,
    EyeTreatment,
    BraceFitting,
    AnaesthetistLicence,
    AnaesthetistId,
    AnaesthetistName,
    ChosenDoctor,
    Orthodontics,
    ConfirmationFee,
    Transport,
    SpecialCode,
    DischargeDispensing,
    CarOrAccidentOther,
    StatementMemo,
    PlasterCastMaterial,
    SyntheticCastMaterial,
    Caution,
    EdiReviewRound,
    EdiBundle,
    EdiReceipt,
    EdiSerial,
    EdiReason,
    UsageNote,
    DispensingNote, // the item search and the library editor word it a little differently
};
QStringList texts();
} // namespace ItemClass

// Class 2 of a fee item: an exception to the rules of its class.
namespace FeeModifier
{
enum {
    None,
    NoProcedureFee,
    Outsourced30, // tests sent to another laboratory, by the percentages that are added for them
    Outsourced23,
    Outsourced15,
    Outsourced10,
    OutsourcedOther,
    OutsourcedMaterial,
    SplintCast,
    SyntheticSplint,
    CastCutting,
    CastRepair,
    CastRemoval,
    Sterilisation,
    NoNightOrHolidayFee,
    NotInMedicationDays,
    EpidemicPrevention, // from here to ProcedureFeeOnly: dispensed in the clinic although others are
                        // prescribed
    Tuberculosis,
    OwnDispensing,
    ClinicalTrial,
    Narcotic,
    Radiopharmaceutical,
    UsedWithDevice,
    RareDrug,
    ChilledInjection,
    AnticancerInjection,
    TestOrSurgeryInjection,
    GivenWithException,
    ProcedureFeeOnly,
    Outside,       // an injection that an outside pharmacy supplies; lists don't offer these two
    AlwaysOutside, // also since injections are no longer prescribed
};
QStringList texts();
} // namespace FeeModifier

// Class 3 of a fee item: its line on the receipt.
namespace ReceiptGroup
{
enum {
    None,
    Consultation,
    Stay,
    OralDrug,
    ExternalDrug,
    Injection,
    Anaesthesia,
    Physiotherapy,
    Neurotherapy,
    Treatment,
    Surgery,
    Transfusion,
    Cast,
    FunctionTest,
    OtherTest,
    Xray,
    Ct,
    Mri,
    Meal,
    EyeTreatment,
    BraceFitting,
    WardDifference,
    ChosenDoctor,
    Orthodontics,
    Telephone,
    Certificate,
    ConfirmationFee,
    Ultrasound,
    Material,
    Other,
};
QStringList texts();
} // namespace ReceiptGroup

// Class 4 of a fee item: how its price came about. The texts of the last two carry the insurer's numbers 7
// and 8; stored are 5 and 6.
namespace PriceType
{
enum { None, Fee, EquivalentFee, DomesticDrug, ImportedOrPreparedDrug, AgreedMaterial, GeneralMaterial };
QStringList texts();
} // namespace PriceType

// The insurer of a patient's entitlement, and what the patient is to the insured person.
namespace InsurerKind
{
enum { Unknown, Federation, MedicalAid, Corporation, Other, Car = 7, Accident = 8 };
QStringList texts(); // without the last two, which only claims have
} // namespace InsurerKind
namespace Relationship
{
enum { Self, Spouse, Child, Parent, Other };
QStringList texts();
} // namespace Relationship

// Further classes of a diagnosis.
namespace Diagnosis
{
QStringList outcomes();
QStringList kinds();
QStringList arrivals();   // how the patient came to the clinic
QStringList admissions(); // and to its ward
} // namespace Diagnosis

// Where a visit stands: sw1 of the visit list.
namespace ListState
{
enum { Removed, Waiting, Held, ExamOrdered, ExamDone, Finished = 9 };
QStringList filters(); // of the waiting lists, from "0. 구분없음." to "4. 검사완료"
} // namespace ListState

// Where its laboratory, X-ray and physiotherapy orders stand: tt1 to tt3 of the visit list.
namespace OrderState
{
inline constexpr char Ordered[] = "1";
inline constexpr char Done[] = "2";
inline constexpr char Confirmed[] = "9";
} // namespace OrderState

// What a waiting message tells the other workstations.
namespace WaitState
{
enum {
    Registered = 1,
    Removed = 2,
    Finished = 3, // on to the payment desk
    Held = 5,
    LabOrdered = 7,
    LabDone,
    LabConfirmed,
    XrayOrdered = 11,
    XrayDone,
    XrayConfirmed,
    PhysioOrdered = 15,
    PhysioDone,
    PhysioConfirmed,
    Paid = 21,
    HeldWithAmount = 23,
    RegisteredForCheckup = 24, // to 28: exam kinds 11 to 15
};
}

namespace ClaimKind
{
enum { Regular, Supplementary, Additional, Omitted };
QStringList texts();
QString filePrefix(int kind); // of the claim master and the claim files
} // namespace ClaimKind

// Which claims a list shows.
namespace InsurerFilter
{
enum { All, Federation, MedicalAid, Corporation, HealthInsurance, Car, Accident, Inpatients, Veterans };
QStringList texts(Screen screen); // Chart or Claims; only the claims review offers the last one
} // namespace InsurerFilter
