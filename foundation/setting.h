#pragma once

// Every setting of a clinic: its name, its number in the table "setup" of the settings database, and what it
// means. A setting that is not there is empty. A switch is on with "YES" and off with anything else; a choice
// is read from its first digits, so "04.의원" is "04".
// clang-format off
enum class Setting {
    // ---- the clinic
    InstitutionCode            =   2, // the clinic's code with the insurers, 8 digits
    LicenceNumber              =   3, // the doctor's licence
    BusinessNumber             =   4, // business registration: "123-45-67890"
    ClinicName                 =   6, // as it is printed
    Address1                   =   8, // the clinic's address, first line
    Address2                   =   9, // and second line
    Telephone                  =  10, // the clinic's
    DoctorName                 =  11, // the director, or this department's doctor
    Department                 =  12, // whose settings these are: "01.내과"
    InstitutionKind            =  13, // "03.병원" a hospital, "04.의원" a clinic
    Room                       =  14, // the consulting room of this workstation: "01.제 1진료실"
    ListsOwnDepartment         =  15, // "YES": the day's lists open on the first department, not on all
    ListsOwnRoom               =  16, // "YES": the day's lists open on the room of 14, not on all
    PastVisitsOwnDepartment    =  17, // "YES": past visits of the own department only
    SettingsCount              =  18, // how many departments have settings of their own, 1 to 10
    FirstDayOfUse              =  19, // of this system; debts and results are sought from then on

    // ---- databases, each without ".mdb", and folders
    PostDb                     =  20, // postcodes
    JoHapDb                    =  21, // insurers
    DisDb                      =  22, // diagnoses
    MediDb                     =  23, // the clinic's fees and drugs, with the dated rates
    HolidayDb                  =  24, // holidays and schedule memos
    SelectDb                   =  25, // libraries to pick from
    PersonDb                   =  26, // patients
    ReserveDb                  =  27, // appointments
    ListDb                     =  28, // visits; the year is added
    IpInfDb                    =  29, // admissions and beds
    ChartDb                    =  30, // charts; the month is added
    HistoryDb                  =  31, // notes of the chart
    ChartGrpDb                 =  32, // catalogue of the pictures
    AskMasterDb                =  33, // a month's merged claims; the month is added
    RoutineDb                  =  34, // routines
    OtherDb1                   =  35, // another program's database, which the backup takes along
    ErrDb                      =  36, // errors that a claim review finds; the month is added
    LabDb                      =  37, // laboratory board
    LabEtcDb                   =  38, // basic exams
    BangDb                     =  39, // radiology findings
    PictureFolder              =  40, // picture files
    DiskClaimFolder            =  41, // claims for diskette
    EdiFolder                  =  42, // electronic claim files
    ClaimsFolder               =  43, // working copies for the claims
    VacDb                      =  44, // vaccinations
    PicDb                      =  45, // picture library
    MisuDb                     =  46, // inpatients' deposits
    BackupFolderOdd            =  47, // backups of odd days; with 72 empty, of all days
    OtherDb2                   =  48, // 48 to 50: as 35
    AutoChartNumbers           =  71, // "YES": a new patient is proposed a chart number, by 327
    BackupFolderEven           =  72, // backups of even days; with 47 empty, of all days
    XrayDb                     =  73, // radiology board
    PhysicDb                   =  74, // physiotherapy board
    OtherDb3                   =  75, // as 35

    // ---- names, passwords and hours
    ClaimWriter                =  77, // who writes the claims
    ClaimWriterId              =  78, // his or her resident number
    Claimant                   =  79, // in whose name they are made; empty: 11
    FirstExamKind              =  80, // 80 to 89: names of the exam kinds 1 to 10
    FirstAppointmentName       =  90, // 90 to 99: what appointments are for, up to the first empty one
    WaitingListAppointments    = 100, // "YES": the day's appointments stand in the waiting list
    ChartPassword              = 102, // empty: none
    ReceptionPassword          = 103, // empty: none
    LedgerPassword             = 108, // of the income ledger; empty: none
    KoreanDiagnosisNames       = 110, // "YES": Korean, else English
    KoreanItemNames            = 111, // "YES": fees and drugs in Korean, else English
    FirstFocus                 = 112, // a chart opens in "01" notes, "02" diagnoses, "03" order code; else text
    OpeningTime                = 113, // "09:00"; before it is night work
    ClosingTime                = 114, // "18:00"; after it is night work
    SaturdayClosingTime        = 115, // "13:00"

    // ---- chart and close
    PastVisitsWithPictures     = 116, // "YES": small and archived pictures are always loaded
    PaymentListAllStates       = 118, // "YES": the payment list also holds visits in the states 3 and 4
    FirstDiagnosisSite         = 120, // 120 to 129: places that a diagnosis can be given, "상부"
    DiagnosisDepartment        = 130, // "00" the master's; any other number: the department at work
    DiagnosisCodes             = 132, // "02" typed by own code, "03" also shown so; else standard codes
    RepeatWithoutTexts         = 133, // "00" a repeated visit brings its texts; any other number: not
    RepeatClasses              = 134, // a repeat takes "01" oral drugs, "02" injections, "03" drugs, "04" drugs
                                      // and injections, "05" also ward fees; else all
    PastVisitsPeriod           = 136, // "00" two months, "01" a year, "02" two years, "03" all, "04" a month
    SlipPrinter                = 139, // place of the printer arrangement in its list; "00" none
    Receipts                   = 140, // "01" on the POS printer, "02" on the ordinary one, "03" both; "05" no
                                      // visit slip is printed
    SlipDiagnosisNames         = 141, // "YES": the visit slip names the diagnoses, else codes only
    SlipAmount                 = 142, // "YES": the visit slip shows the amount
    FeedLines                  = 143, // empty lines after a text print; 0: ten
    Rounding                   = 144, // of the amount to collect: down, up, nearest to 100 won "01" to "03", to 10
                                      // won "04" to "06", to 500 won "07" to "09"; "10" by 281
    CodeAfterDays              = 149, // "YES": after the days comes the next order, not the usage
    AddressSearch              = 150, // "YES": up to five letters typed as address search the postcodes
    RepeatDropsClaimMark       = 151, // a digit but "0": a single repeated order loses its "not claimed" mark
    HiddenAmounts              = 153, // the close hides "1" the bill, "2" all of it but the amount to collect, "3"
                                      // the earlier visits too
    PricePreview               = 154, // "YES": the price shows while orders are typed
    DoseRule                   = 155, // doses "0" by age, "1" by weight, "2" as in the row above; without an age
                                      // or weight rule the youngest band's dose is proposed
    RoutineMasterValues        = 156, // "YES": a routine takes dose, days and usage from the master
    SortSlipByClass            = 157, // "YES": a stored slip is ordered by item class
    SlipTime                   = 158, // "YES": printed slips show the time
    HoldWithAmount             = 159, // "YES": a visit on hold tells the desk its amount and time of return
    FirstUrineFee              = 161, // 161 to 163: fee codes added for 1 to 4, 5 to 7 and more "UA" tests
    ClaimOwnDepartment         = 164, // "YES": every diagnosis is claimed under the department of 12
    VaccinationsAreUninsured   = 165, // "YES": who only gets vaccines or certificates is uninsured that day
    RoutineOnce                = 166, // "YES": a routine skips the codes that are there already
    SlipWithoutSymptoms        = 168, // "YES": the visit slip leaves the symptoms out
    PrintChartCover            = 169, // "YES": saving a patient offers to print the head of the paper chart
    NameSearch                 = 170, // "YES": a new name is sought among the patients
    SameDayDifference          = 196, // "YES": a second close asks whether the earlier payment counts
    LedgerWithoutUninsured     = 197, // "YES": uninsured visits are in the full ledger only
    RoutineMasterNames         = 198, // "YES": a routine takes the names from the master
    ReceiptPrinterModel        = 199, // "1" ESC/POS, "2" through the system's driver, "3" the other paper cut
    GapFromEndOfMedicine       = 200, // "YES": the days since the last visit count from the end of its medicine
    CarPrices                  = 201, // car insurance: "00" insurance prices with its factors, "01" its own
    AccidentPrices             = 202, // industrial accidents: "01" their own prices
    DutyPrices                 = 203, // public duty: as 201
    SecondClinicLine           = 204, // printed under the clinic's name on text statements
    LowPictureRows             = 219, // "YES": pictures among the past visits get no tall rows
    FullLedger                 = 231, // "YES": the ledger always lists everything
    CountPhysiotherapy         = 232, // "YES": the day's physiotherapy patients are counted
    NotesWithDates             = 233, // "YES": a note shows behind its date
    KeepTypedDose              = 234, // "YES": a code entered again keeps its dose, for one day
    RepeatKeepsName            = 235, // "YES": a single repeated order keeps the name it had
    DeleteByName               = 236, // "YES": a double click on an order's name deletes it
    SlipWithoutClass56         = 239, // "YES": the visit slip leaves out the lines of item class 56
    OtherDb4                   = 240, // as 35
    SlipMarksInjections        = 242, // "YES": item classes 16 to 21 are red on the visit slip
    SlipMarksLab               = 243, // "YES": so are 30 and 31
    SlipMarksXrays             = 244, // "YES": so are 32 to 39
    SlipMarksProcedures        = 245, // "YES": so are all from 24 on
    RepeatsApart               = 247, // "YES": the days of a drug ordered twice are not added up
    InpatientBillForm          = 248, // "YES-DS": the inpatient's bill goes on a pre-printed form
    ReceiptDb                  = 249, // receipts
    ArchiveImageFolder         = 253, // the imaging program's pictures
    PicturesAsCaptions         = 254, // "YES": past visits name their pictures and don't show them
    ArchiveFolder              = 255, // the imaging program's tables, and the visit list kept for it
    OldArchiveFolder           = 256, // its older archive, a folder a patient
    ArchiveByResidentNumber    = 257, // "YES": the archive knows a patient by resident number
    PeriodIsVisitDays          = 258, // "YES": an outpatient's claimed period is the days of his visits
    MedicineDaysSummed         = 259, // "YES": overlapping days of medicine count twice, "NO": once; empty: twice
                                      // in claim files, once on paper

    // ---- displays, fees and wards
    CallDisplay                = 261, // "1" call records, "2" call texts to the display computers; else none
    FirstCallDisplay           = 262, // 262 to 266: their hosts; for call texts "host.port"
    EdiSenderId                = 267, // first line of the send program's job file
    EdiSendFolder              = 268, // from where the claim files are sent
    AccidentInstitutionCode    = 270, // the clinic's classification in industrial accident claims
    DeliveryDb                 = 271, // pregnancies and births
    OtherDb5                   = 272, // as 35
    WardClosesSilently         = 274, // "YES": an inpatient's day is closed without the dialog
    DeductionCode              = 278, // institution code on a "공제 출력" statement; with it an insured patient of
                                      // special case 6 pays rate 39 and what is not covered
    SaturdayIsDay              = 279, // "YES": no night surcharge on an outpatient's procedures on Saturdays
    NoCarriedDiagnoses         = 280, // "YES": a new visit doesn't take over the last one's diagnoses
    FirstFixedAmount           = 281, // 281 to 284: what the insured pay for up to 1, 2, 3 and more days of
                                      // medicine, when 144 is "10"; 0: the bill
    ClaimOwnDiseaseCodes       = 286, // "YES": claims carry the clinic's own code of a diagnosis
    EyeClinic                  = 287, // "1": the eye exam opens with every patient
    RoundAtDesk                = 289, // "YES": every amount to collect is rounded by 144
    UnpaidAmounts              = 290, // "YES": the close books debts and what is paid in later
    FirstRoomName              = 291, // 291 to 295: names of the rooms 1 to 5, up to the first empty one
    AdmissionOrder             = 297, // the code with which an inpatient's new day begins
    CopyWardDays               = 298, // "YES": an inpatient's orders are copied to the following days
    WardDays                   = 300, // "YES": an inpatient's orders cover several days
    TypingReplacesNames        = 301, // "YES": typing replaces an order's name too, and doesn't edit it
    CodeAfterFill              = 302, // "YES": after changing the days of all drugs above comes the next order
    ClaimDiagnosisOwnDate      = 302, // the same number, "YES": the first diagnosis is claimed with its own date
    InpatientsSkipDesk         = 303, // "YES": inpatients are not in the payment list
    FreeVisitsSkipDesk         = 304, // "YES": nor are visits with nothing to pay
    OtherDb6                   = 309, // as 35

    // ---- the desk and its devices
    CardReader                 = 311, // its type, "1" to "3"; else none
    CardReaderPort             = 312, // "COM3"
    LedBoard                   = 313, // "1": patients are called on an LED board
    LedBoardPort               = 314, // "COM3"
    LedBoardWithoutNext        = 315, // "YES": it doesn't show who is next
    NamesCalledAhead           = 316, // how many are next, 1 to 4
    HeldBeforeWaiting          = 317, // "YES": visits on hold stand first in the waiting list
    SpeechFolder               = 319, // of the program that calls a name aloud; empty: none
    DepartmentTabs             = 320, // "YES": departments have tabs in the day's lists
    LedgerFromToday            = 321, // "YES": a patient's ledger begins today, not on 1 January
    PaymentListByTime          = 324, // "YES": by time alone, not the unpaid first
    PaymentListWithHeld        = 325, // "YES": visits on hold are in the payment list
    UninsuredPercent           = 326, // of the bill that the uninsured pay; 0: all
    ChartNumbering             = 327, // "YES" the largest plus 1; two desks: "YES1" odd, "YES2" even numbers
    OutsideLabCode             = 328, // institution code of the laboratory that tests are sent to

    // ---- prescriptions and boards
    PrescribeOutsideShotsOnly  = 339, // "YES": injections given in house are not printed on the prescription
    LabBoard                   = 340, // "YES": the laboratory gets its orders from the chart
    XrayBoard                  = 341, // "YES": so does radiology
    PhysioBoard                = 342, // "YES": physiotherapy gets its orders from the chart
    PrescriptionBase           = 343, // a day's first prescription has this number plus 1
    PrescriptionPrinterChoice  = 344, // place of its printer in the list; "00" none
    Email                      = 345, // the clinic's
    Fax                        = 346, // the clinic's
    PrescriptionHidesDiagnoses = 347, // "YES": no diagnosis codes on it
    PrescriptionValidDays      = 348, // 0: one
    PrescriptionCopies         = 349, // 0: two
    PsDb                       = 350, // prescriptions; the month is added. Empty: none are issued
    DayAskDb                   = 351, // claim statements; the month is added
    MonthDb                    = 352, // months in which a patient has a chart
    TotMediDb                  = 353, // the full fee and drug master
    OtherDb7                   = 354, // as 35
    XRayYbDb                   = 355, // X-ray methods and films
    PLabDb                     = 356, // visits for checkups
    UsageFolder                = 357, // texts of how to take a medicine
    DrugInfoDb                 = 358, // marketed drugs
    FirstRadiologist           = 360, // 360 to 363: the radiologist's particulars; all filled: his surcharge
    SmartCard                  = 364, // "YES": prescriptions are written to the patient's card
    NoSubstitutionColumn       = 365, // "YES": the prescription doesn't say whether a drug may be replaced
    PrescriptionBarcode        = 366, // "YES": it carries its content as a barcode
    PrescriptionListFolder     = 367, // where each day's prescriptions are listed for the pharmacy
    PrescriptionForm           = 368, // "0" on blank paper, "1" on the pre-printed form; "2" the desk prints none
    SeparationFrom             = 369, // "20000701": from this day pharmacies give out the medicine
    PrescribedWithoutTechnique = 370, // "YES": no fee for giving an injection that was prescribed outside
    TieredFeesFrom             = 381, // "20010701": from this day a doctor's 76th patient of a day pays less
    DoctorCount                = 382, // for those tiers
    JoinXrays                  = 385, // "YES": equal X-rays and films share a claim line
    InjectionsBackFrom         = 386, // "20011115": from this day the clinic supplies injections again
    PrescriptionMarksUncovered = 387, // "YES": a drug without a claim code is marked "비급여"
    FirstVisitAfterDays        = 388, // until a visit is a first one again; 0: 30
    AskFirstVisit              = 389, // "YES": up to 90 days the doctor is asked whether it is one

    // ---- printers
    NormalPrinter              = 420, // its name in the system
    PrescriptionPrinter        = 421, // for prescriptions and receipts; empty: the normal one
    StatementMargin            = 430, // blanks at the left of text statements
    FirstPortPrinter           = 431, // 431 to 439: the printers that stand for "LPT1." to "LPT9."
    LabSlipPrinter             = 440, // with 489: place of the laboratory slip's printer in its list
    XraySlipPrinter            = 441, // and of the radiology slip's

    // ---- claims and usages
    ClaimForm050               = 448, // "YES": claim files in the form "050", else "040"
    ClaimAgency                = 449, // code of who claims for the clinic, in the form "050"
    NoSupplyFee                = 450, // "YES": a hospital claims no fee for dispensing in house from 2002 on
    FirstUsageText             = 451, // 451 to 470: what an order can say about itself; 471 to 480: X-ray views
    PharmacySlipWhole          = 481, // "YES": the pharmacy's slip has all orders, not the drugs alone

    // ---- this workstation
    RelayHost                  = 483, // passes the messages on, when 485 is "YES1"
    ComputerName               = 484, // of its file in the folder of 496
    MessageTransport           = 485, // "YES" by files, "YES1" by the relay; else straight to each workstation
    ReceiptCopies              = 486, // 0: one
    SlipModifiers              = 487, // "YES": printed slips spell out what an order says about itself
    SlipDepartment             = 488, // "YES": they begin with department and room
    PrinterForEachSlip         = 489, // "YES": each printout has its own printer, in place of 139
    PharmacySlipPrinter        = 490, // with 489: place of the pharmacy slip's printer in its list
    InjectionSlipPrinter       = 491, // of the injection slip's
    ReceiptPrinter             = 492, // and of the receipt's
    SlipUsageBeforeDays        = 493, // "YES": printed slips have the usage before the days
    AskDaysAtStart             = 494, // "YES": the chart asks for the day's usual days of oral drugs
    DepartmentFixed            = 495, // "YES": the chart's department can't be changed between patients
    MessageFolder              = 496, // shared: the workstations' addresses and message files
    PictureCompression         = 497, // JPEG factor of captured pictures
    RestoreWindow              = 499, // "YES": the main window opens where it was
    PreExamApartFrom           = 500, // "20030101": from this day pre-exam lines are kept apart from the slip
};
// clang-format on

// The settings of a series follow its first: room 3 is named by FirstRoomName + 2.
constexpr Setting operator+(Setting first, int later) { return Setting(int(first) + later); }
