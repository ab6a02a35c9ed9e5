#pragma once

// Every setting of a clinic: its name in the programs, its number in settings.txt, and what it does. One
// that is not there is empty, and as a number 0. A switch is on with "YES", in capitals, and off with
// anything else. Of a choice only the first digits count, so "04.의원" is "04"; type as many as stand here:
// "01" is not "1". What the first department has for 118, 197, 320, 324 and 325 holds for all.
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
    Department                 =  12, // whose settings these are: "01.내과", "55.치과"; two digits, a dot, a name
    InstitutionKind            =  13, // "03.병원" a hospital, "04.의원" a clinic; the fees go by it
    Room                       =  14, // the room of this workstation, of 291 to 295: "01.제 1진료실". A visit that
                                      // is closed here moves to it
    ListsOwnDepartment         =  15, // "YES": the day's lists open on the first department. Who was received
                                      // without one is on them, too
    ListsOwnRoom               =  16, // "YES": the day's lists open on the room of 14. Who was received without
                                      // a room is on them, too: whoever is free first calls him
    PastVisitsOwnDepartment    =  17, // "YES": past visits of one department at a time, first of the own
    SettingsCount              =  18, // how many departments have settings; lay_clinic counts them, leave it out
    FirstDayOfUse              =  19, // "2024-01-02", of this system; debts and results are sought from then on.
                                      // Empty: only this year's debts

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
    DiskClaimFolder            =  41, // claims on diskette, which are switched off
    EdiFolder                  =  42, // electronic claim files
    ClaimsFolder               =  43, // working copies for the claims
    VacDb                      =  44, // vaccinations
    PicDb                      =  45, // picture library
    MisuDb                     =  46, // inpatients' deposits
    BackupFolderOdd            =  47, // backups of odd days; with 72 empty, of all days
    OtherDb2                   =  48, // 48 to 50: as 35
    AutoChartNumbers           =  71, // "YES": a new patient is proposed a chart number, if 327 says how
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
    ChartPassword              = 102, // empty: everybody gets in. Capitals don't count
    ReceptionPassword          = 103, // as 102
    LedgerPassword             = 108, // of the window with takings, refunds and receipts; empty: none
    KoreanDiagnosisNames       = 110, // "YES": Korean, else English
    KoreanItemNames            = 111, // "YES": fees and drugs in Korean, else English
    FirstFocus                 = 112, // a chart opens in "01" notes, "02" diagnoses, "03" order code, "04" the
                                      // patient's name; else in a text of the slip
    OpeningTime                = 113, // "09:00"; before it is night work
    ClosingTime                = 114, // "18:00"; after it is night work
    SaturdayClosingTime        = 115, // "13:00"; the same on Saturdays

    // ---- chart, and the close of a visit
    PastVisitsWithPictures     = 116, // "YES": past visits come with their pictures; else these are listed on
                                      // their own, by the list's choice "7. 화상 만"
    PaymentListAllStates       = 118, // "YES": the payment list also holds visits in the states 3 and 4, which
                                      // other programs may have given them
    FirstDiagnosisSite         = 120, // 120 to 129: further places that a diagnosis can be given, "상부"
    DiagnosisDepartment        = 130, // of a diagnosis: "00" its own (Kwa in dis.tsv), "01" that at work
    DiagnosisCodes             = 132, // "02" or "03": diagnoses are typed and shown by the clinic's own codes
                                      // (Mycode in dis.tsv); else by the standard ones
    RepeatWithoutTexts         = 133, // a repeated visit comes "00" with its texts, "01" without
    RepeatClasses              = 134, // a repeat takes "01" oral drugs, "02" injections, "03" drugs, "04" drugs
                                      // and injections, "05" also ward fees; else all
    PastVisitsPeriod           = 136, // "00" two months, "01" a year, "02" two years, "03" all, "04" a month
    SlipPrinter                = 139, // the close proposes for the visit slip: "00" or empty a receipt printer
                                      // on LPT1, "02" one on LPT2, "06" both; "01" the printer of 420, "04" it
                                      // and LPT1, "05" it and LPT2; "08" plain text on LPT1; else none
    Receipts                   = 140, // "01" on the receipt printers of 139, "02" as a page, "03" both, else
                                      // none; "05" no visit slips either. With 489 see 492
    SlipDiagnosisNames         = 141, // "YES": the visit slip names the diagnoses, else codes only
    SlipAmount                 = 142, // "YES": the visit slip shows the amount, and with 290 older debts
    FeedLines                  = 143, // empty lines after a text print; 0: ten, and slips are not cut off
    Rounding                   = 144, // of the amount to collect: down, up, nearest to 100 won "01" to "03", to
                                      // 10 won "04" to "06", to 500 won "07" to "09"; "10" see 281; else none
    CodeAfterDays              = 149, // "YES": after the days comes the next order, not the usage
    AddressSearch              = 150, // "YES": up to five letters typed as address search the postcodes
    RepeatDropsClaimMark       = 151, // "1": a single repeated order loses its "not claimed" mark
    HiddenAmounts              = 153, // the close hides "1" all amounts, "2" all but the one to collect, until a
                                      // click at their left. With 290 that one is seen below all the same
    PricePreview               = 154, // "YES": the price shows while orders are typed
    DoseRule                   = 155, // the dose of a drug: "1" by weight (items.tsv must have it in kilograms; the
                                      // smallest child's without one), "2" as in the row above; else, and in the
                                      // first row with "2", by age
    RoutineMasterValues        = 156, // "YES": a routine takes dose, days and usage from items.tsv; else it
                                      // gives everybody its own, a child too
    SortSlipByClass            = 157, // "YES": a stored slip is ordered by item class
    SlipTime                   = 158, // "YES": printed slips show the time
    HoldWithAmount             = 159, // "YES": putting a visit on hold asks when the patient comes back
    FirstUrineFee              = 161, // 161 to 163: fee codes added for 1 to 4, 5 to 7 and more "UA" tests
                                      // that are ordered from the laboratory's list
    ClaimOwnDepartment         = 164, // "YES": every diagnosis is claimed under the department of 12
    VaccinationsAreUninsured   = 165, // "YES": who only gets uncovered items, as vaccines, is uninsured that day
    RoutineOnce                = 166, // "YES": a routine skips the codes that are there already
    SlipWithoutSymptoms        = 168, // "YES": the visit slip leaves the symptoms out
    PrintChartCover            = 169, // "YES": saving a patient offers to print the head of the paper chart
    NameSearch                 = 170, // "YES": a new name is sought among the patients
    SameDayDifference          = 196, // "YES": a second close asks whether to collect the difference only
    LedgerWithoutUninsured     = 197, // "YES": the takings leave out uninsured outpatients; not with 231
    RoutineMasterNames         = 198, // "YES": a routine takes the names from items.tsv
    ReceiptPrinterModel        = 199, // the visit slip is printed "1" in ESC/POS, "2" by the printer of 420;
                                      // "3": another command cuts the paper, of receipts too
    GapFromEndOfMedicine       = 200, // "YES": the days since the last visit count from the end of its medicine
    CarPrices                  = 201, // car insurance: "00" insurance prices times the rates 98 and 99, "01" its
                                      // prices of items.tsv
    AccidentPrices             = 202, // industrial accidents: "00" insurance prices, "01" those of items.tsv
    DutyPrices                 = 203, // public duty: as 201, and with "01" at the prices of car insurance
    SecondClinicLine           = 204, // printed under the clinic's name on car insurance statements as text
    LowPictureRows             = 219, // "YES": past visits name their pictures and don't show them; a click
                                      // opens one, but none of the imaging program's
    FullLedger                 = 231, // "YES": the takings list what was asked for, with uncovered items and
                                      // before discounts; else only patients' shares of covered ones, to 10 won
    CountPhysiotherapy         = 232, // "YES": the slip counts the day's insured outpatients in physiotherapy
    NotesWithDates             = 233, // "YES": a note shows behind its date
    KeepTypedDose              = 234, // "YES": a code typed over an order keeps that order's dose, for one day,
                                      // even if it is another drug
    RepeatKeepsName            = 235, // "YES": a single repeated order keeps the name it had
    DeleteByName               = 236, // "YES": a double click on an order's name deletes it
    SlipWithoutClass56         = 239, // "YES": the visit slip leaves out cautions, item class 56
    OtherDb4                   = 240, // as 35
    SlipMarksInjections        = 242, // "YES": receipt printers print item classes 16 to 21 of the slip in red
    SlipMarksLab               = 243, // "YES": so are 30 and 31
    SlipMarksXrays             = 244, // "YES": so are 32 to 39
    SlipMarksProcedures        = 245, // "YES": so are all from 24 on
    RepeatsApart               = 247, // "YES": the days of a drug ordered twice are not added up
    InpatientBillForm          = 248, // "YES-DS": the inpatient's bill goes on a pre-printed form
    ReceiptDb                  = 249, // receipts
    ArchiveImageFolder         = 253, // the imaging program's pictures
    PicturesAsCaptions         = 254, // "YES": as 219, but a click opens the imaging program's too
    ArchiveFolder              = 255, // the imaging program's tables, and the visit list kept for it
    OldArchiveFolder           = 256, // its older archive, a folder a patient
    ArchiveByResidentNumber    = 257, // "YES": the archive knows a patient by resident number
    PeriodIsVisitDays          = 258, // "YES": an outpatient's claimed period is the days of his visits
    MedicineDaysSummed         = 259, // "NO": in an inpatient's claim overlapping days of medicine count once,
                                      // else twice

    // ---- displays, fees and wards
    CallDisplay                = 261, // "1" call records, "2" call texts to the display computers; else none
    FirstCallDisplay           = 262, // 262 to 266: their hosts; for call texts "host.port"
    EdiSenderId                = 267, // first line of the send program's job file
    EdiSendFolder              = 268, // from where the claim files are sent. It is emptied each time, so it must
                                      // hold nothing else
    AccidentInstitutionCode    = 270, // the clinic's classification in industrial accident claims
    DeliveryDb                 = 271, // pregnancies and births
    OtherDb5                   = 272, // as 35
    WardClosesSilently         = 274, // "YES": an inpatient's day is closed without dialog and visit slip
    DeductionCode              = 278, // filled: an insured outpatient of special case 6 pays rate 39 and what is
                                      // not covered. It stands on paper claims, which are switched off
    SaturdayIsDay              = 279, // "YES": no night surcharge on an outpatient's procedures on Saturdays
    NoCarriedDiagnoses         = 280, // "YES": a new visit doesn't take over the last one's diagnoses
    FirstFixedAmount           = 281, // 281 to 284, with 144 at "10": all that an insured outpatient pays, with
                                      // uncovered items, by his days of oral medicine given in house: up to 1,
                                      // 2, 3, and more. A prescription counts as none. 0: the bill
    ClaimOwnDiseaseCodes       = 286, // "YES": claims carry the clinic's own code of a diagnosis
    EyeClinic                  = 287, // "1": the eye exam opens with every patient
    RoundAtDesk                = 289, // with 144 at "10" only. "YES": all but insured outpatients pay to the
                                      // won; else their amount is cut to 100 won
    UnpaidAmounts              = 290, // "YES": the close books debts and what is paid in later
    FirstRoomName              = 291, // 291 to 295: names of the rooms 1 to 5, up to the first empty one
    AdmissionOrder             = 297, // the code with which an inpatient's new day begins. Empty where yesterday's
                                      // orders are repeated: they bring the ward fee along, and it would be
                                      // billed twice
    CopyWardDays               = 298, // "YES": closing an inpatient's day asks to how many following days its
                                      // orders are copied; and as 274
    WardDays                   = 300, // "YES": an inpatient's orders are billed for several days; else by day
    TypingReplacesNames        = 301, // "YES": typing replaces an order's name too, and doesn't edit it
    CodeAfterFill              = 302, // "YES": after changing the days of all drugs above comes the next order
    ClaimDiagnosisOwnDate      = 302, // the same number, "YES": the first diagnosis is claimed with its own date
    InpatientsSkipDesk         = 303, // "YES": inpatients are not in the payment list
    FreeVisitsSkipDesk         = 304, // "YES": nor are visits with nothing to pay
    OtherDb6                   = 309, // as 35

    // ---- the desk and its devices
    CardReader                 = 311, // "1" reads and writes clinic cards, "2" also prints on them, "3" only
                                      // prints them, on the printer of 420; else none
    CardReaderPort             = 312, // "COM3"
    LedBoard                   = 313, // "1": patients are called on an LED board
    LedBoardPort               = 314, // "COM3"
    LedBoardWithoutNext        = 315, // "YES": it doesn't show who is next
    NamesCalledAhead           = 316, // how many are next, 1 to 4
    HeldBeforeWaiting          = 317, // "YES": visits on hold stand first in the waiting list
    SpeechFolder               = 319, // of the program that calls a name aloud; empty: none
    DepartmentTabs             = 320, // "YES": departments with own settings have tabs in the day's lists
    LedgerFromToday            = 321, // "YES": an open patient's takings begin today, not on 1 January
    PaymentListByTime          = 324, // "YES", with 320: by time alone; else those who have paid stand last
    PaymentListWithHeld        = 325, // "YES": visits on hold are in the payment list
    UninsuredPercent           = 326, // of the bill that uninsured outpatients pay, cut to 100 won; 0: all
    ChartNumbering             = 327, // "YES" the largest plus 1; two desks: "YES1" odd, "YES2" even numbers
    OutsideLabCode             = 328, // institution code of the laboratory that tests are sent to

    // ---- prescriptions and boards
    PrescribeOutsideShotsOnly  = 339, // "YES": injections given in house are not printed on the prescription
    LabBoard                   = 340, // "YES": an order puts the patient on the laboratory's list; else nobody
                                      // there hears of it
    XrayBoard                  = 341, // "YES": the same for radiology
    PhysioBoard                = 342, // "YES": the same for physiotherapy
    PrescriptionBase           = 343, // a day's first prescription has this number plus 1
    PrescriptionPrinterChoice  = 344, // the close proposes for prescriptions: "01" a receipt printer on LPT1,
                                      // "03" on LPT2 and so on to "13" on LPT7, "02" pages on the printer of
                                      // 420. "00" or empty: they are numbered and stored, but not printed
    Email                      = 345, // the clinic's
    Fax                        = 346, // the clinic's
    PrescriptionHidesDiagnoses = 347, // "YES": no diagnosis codes on it; but the barcode of 366 holds them
    PrescriptionValidDays      = 348, // for how many days it can be used; 0: one
    PrescriptionCopies         = 349, // 0: two
    PsDb                       = 350, // prescriptions; the month is added. Empty: none are issued
    DayAskDb                   = 351, // claim statements; the month is added
    MonthDb                    = 352, // months in which a patient has a chart
    TotMediDb                  = 353, // the full fee and drug master
    OtherDb7                   = 354, // as 35
    XRayYbDb                   = 355, // X-ray methods and films
    PLabDb                     = 356, // who is received for a checkup, exam kinds 11 to 15; no list shows them
    UsageFolder                = 357, // texts of how to take a medicine
    DrugInfoDb                 = 358, // marketed drugs
    FirstRadiologist           = 360, // 360 to 363: the radiologist's particulars; all filled: his surcharge
    SmartCard                  = 364, // "YES": prescriptions are written to the patient's card
    NoSubstitutionColumn       = 365, // "YES": the prescription doesn't say whether a drug may be replaced
    PrescriptionBarcode        = 366, // "YES": as a page it carries its content, with diagnoses, as a barcode
    PrescriptionListFolder     = 367, // where files list each day's prescriptions, if 344 prints them
    PrescriptionForm           = 368, // on pages: "0" blank paper, "1" the pre-printed form. "2": prescriptions
                                      // are numbered and stored, but not printed
    SeparationFrom             = 369, // "20000701": from this day pharmacies give out the medicine. Empty: the
                                      // clinic does, and bills it
    PrescribedWithoutTechnique = 370, // "YES": no fee for giving an injection that was prescribed outside
    TieredFeesFrom             = 381, // "20010701": from this day the insurer pays less for a doctor's 76th
                                      // patient of a day and those after him
    DoctorCount                = 382, // for 381; empty: the claims do without that cut
    JoinXrays                  = 385, // "YES": an X-ray that is ordered twice is billed as one with more
                                      // exposures, which costs less
    InjectionsBackFrom         = 386, // "20011115": from this day the clinic supplies injections again
    PrescriptionMarksUncovered = 387, // "YES": a drug without a claim code is marked "비급여"
    FirstVisitAfterDays        = 388, // days until a visit is a first one again, 30 to 90; 0: 30
    AskFirstVisit              = 389, // "YES": from then up to 90 days the doctor is asked whether it is one

    // ---- printers
    NormalPrinter              = 420, // for prescriptions and all other pages: its name in the system
    PrescriptionPrinter        = 421, // for receipts, certificates and ward bills only; empty: that of 420
    StatementMargin            = 430, // blanks at the left of car insurance statements as text
    FirstPortPrinter           = 431, // 431 to 439: printers' names for LPT1 to LPT9; empty: see workstation.ini
    LabSlipPrinter             = 440, // with 340, of the laboratory slip: "01" LPT1, "03" LPT2 and so on to "13"
                                      // LPT7; "00" or empty: not printed
    XraySlipPrinter            = 441, // with 341, of the radiology slip: as 440

    // ---- claims and usages
    ClaimForm050               = 448, // "YES": claim files in the form "050", else "040"
    ClaimAgency                = 449, // code of who claims for the clinic, in the form "050"
    NoSupplyFee                = 450, // "YES": a hospital claims no fee for dispensing in house from 2002 on
    FirstUsageText             = 451, // 451 to 460: what an order can say about itself; 471 to 480: X-ray views.
                                      // 461 to 467 can be chosen too, but no slip spells them out
    PharmacySlipWhole          = 481, // "YES", with 490: the pharmacy's slip has all orders, not the drugs alone

    // ---- this workstation
    RelayHost                  = 483, // passes the messages on, when 485 is "YES1"
    ComputerName               = 484, // of its file in the folder of 496; lay_clinic fills it in
    MessageTransport           = 485, // "YES" by files, "YES1" by the relay; else straight to each workstation
    ReceiptCopies              = 486, // with 489; 0: one
    SlipModifiers              = 487, // "YES": printed slips spell out what an order says about itself
    SlipDepartment             = 488, // "YES": they begin with department and room; prescriptions have them too
    PrinterForEachSlip         = 489, // "YES": slips and receipts print where 490 to 492 say, not 139 and 140
    PharmacySlipPrinter        = 490, // with 489, of the drugs' slip: "01" a receipt printer on LPT1, "02" plain
                                      // text on LPT1, "03" and "04" on LPT2 and so on to "10" on LPT5; else none
    InjectionSlipPrinter       = 491, // with 489, of the injections' slip: as 490, to "06" on LPT3
    ReceiptPrinter             = 492, // with 489, of the receipt: as 490, but "02" a page on the printer of 421
    SlipUsageBeforeDays        = 493, // "YES": printed slips have the usage before the days
    AskDaysAtStart             = 494, // "YES": the chart asks at its start for the days of oral drugs. All get
                                      // them, those of routines and repeated visits too
    DepartmentFixed            = 495, // "YES": the chart keeps the department of its first patient till it ends
    MessageFolder              = 496, // shared: the workstations' addresses and message files. Empty: they don't
                                      // hear of each other
    PictureCompression         = 497, // of stored pictures: "2" the best quality to "255" the smallest files
    RestoreWindow              = 499, // "YES": the chart's window opens where it was; else it fills the screen
    PreExamApartFrom           = 500, // "20030101": from this day pre-exam answers are in the slip, before it
                                      // apart. Empty: in it, but none given after the visit was stored
};
// clang-format on

// The settings of a series follow its first: room 3 is named by FirstRoomName + 2.
constexpr Setting operator+(Setting first, int later) { return Setting(int(first) + later); }
