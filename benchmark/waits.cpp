#include "benchmark/waits.h"

#include "benchmark/largeclinic.h"
#include "boards/boardlist.h"
#include "capture/store.h"
#include "chart/claims/batch.h"
#include "chart/shell/MdiChart.h"
#include "chart/slip/marketeddrugs.h"
#include "claims/diskette/diskrun.h"
#include "claims/files/candidates.h"
#include "claims/files/claimfileview.h"
#include "claims/files/ediclient.h"
#include "claims/files/edirun.h"
#include "claims/master/build.h"
#include "claims/review/frmAskSimsa.h"
#include "claims/shell/MDIAsk.h"
#include "fee/month/claimlist.h"
#include "fee/month/claimlistview.h"
#include "fee/month/review.h"
#include "foundation/search/itemsearch.h"
#include "foundation/search/patientsearch.h"
#include "inpatient/billpapers.h"
#include "inpatient/wardboard.h"
#include "look/pane.h"
#include "look/panearea.h"
#include "payment/listing.h"
#include "payment/receipts/patientforms.h"
#include "payment/receipts/receiptstore.h"
#include "platform/clock.h"
#include "platform/paths.h"
#include "reception/devices/deskprescription.h"
#include "reception/registration/appointments.h"
#include "reception/shell/MdiPerson.h"
#include "visit/departments/labrecord.h"
#include "visit/entry.h"
#include "visit/pastvisits.h"
#include "visit/saving/collect.h"
#include "visit/saving/correction.h"

#include <QTest>

static const QString &regular = LargeClinic::regular;
static const QString today = LargeClinic::today.toString("yyyyMMdd");
static const QString lastMonth = LargeClinic::today.addMonths(-1).toString("yyyyMM");
static const QString lastYear = QString::number(LargeClinic::today.year() - 1);

static void expect(bool done, const QStringList &troubles = {})
{
    if (!done || !troubles.isEmpty()) throw Failure("it didn't work. " + troubles.value(0));
}

static void showOnSmallScreen(QWidget &window)
{
    window.setWindowState(Qt::WindowNoState);
    window.resize(1366, 768);
    window.show();
    expect(QTest::qWaitForWindowActive(&window));
}

// The first round lays out what has changed, the second paints it.
static void paint() { QApplication::processEvents(), QApplication::processEvents(); }

static QList<ListedSlip> lastMonthsSlips() { return listSlips({1, lastMonth + "01", lastMonth + "31"}); }

// A visit that is priced again and comes to what it came to before isn't written.
static void misprice(const QList<ListedSlip> &slips)
{
    const Class_Setup &setup = Settings::at(1);
    const QList<Database> month =
        Database::together({monthPath(setup.Path_Chart, lastMonth), monthPath(setup.Path_DayAsk, lastMonth)});
    Transaction step(month[0]);
    for (const ListedSlip &slip : slips) {
        month[0].run("update {slip} set Tot = 1 where Code = ? and Ymd = ?", {slip.chtNo, slip.ymd});
        month[1].run("update {ask_head} set Tot = 1 where Code = ? and Ymd = ?", {slip.chtNo, slip.ymd});
    }
    step.commit();
}

namespace
{
class Reception : public ProgramAtWork
{
public:
    Reception() { showOnSmallScreen(window_); }

    QList<Wait> waits() override
    {
        return {
            {"find a patient by his number", [this] { findRegular(); }},
            {"search patients by name",
             [] { expect(PatientSearch().find(PatientSearch::Name, "김", true).size() > 9); }},
            {"store a patient", [this] { patient_.Rec_Tel = "031-555-0001", expect(patient_.Insert()); },
             [this] { findRegular(), patient_.Rec_Tel = "031-555-0002", expect(patient_.Insert()); }},
            {"open a patient at the desk, painted", [this] { window_.open(regular), paint(); },
             [this] { window_.open("100001"), paint(); }},
            {"the day's payment list, with debts", [] { read(PaymentList()); }},
            {"the laboratory board's day", [] { read(BoardList(Board::Lab)); }},
            {"the day's prescriptions", [] { expect(DeskPrescription::ofDay(1, today, true).size() > 200); }},
            {"takings of the day",
             [] {
                 takings({today, today, Department(1)});
             }},
            {"store a receipt", [this] { SaveReceipt(receipt_); }, [this] { writeReceipt(); }},
            {"a patient's certificate of a year",
             [] {
                 BuildOutpatientReceipt(takings({.from = lastYear + "0101",
                                                 .to = lastYear + "1231",
                                                 .chtNo = regular,
                                                 .isFull = true}),
                                        {PatientForms::WholePeriod});
             }},
            {"a patient's pictures of ten years", [] { expect(pictureDays(regular).size() >= 120); }},
            {"the ward's 100 beds", [] { WardBoard().load(); }},
            {"the bill of a stay of 180 days, merged", [] { billStay(); },
             [] { longStay().store(Database(Settings::current().Path_IpInf, Database::Shared)); }},
            {"appointments of a month",
             [] { expect(Appointment().alike(lastMonth + "01", lastMonth + "31").size() > 9); }},
            {"takings of a year",
             [] {
                 takings({lastYear + "0101", lastYear + "1231", Department(1)});
             }},
        };
    }

private:
    void findRegular()
    {
        patient_.DbPath = Settings::current().Path_Person;
        patient_.FindItem = regular;
        expect(patient_.Find() && patient_.Finded);
    }

    static void read(DayList &&list)
    {
        list.day = today;
        const QStringList unread = list.read();
        expect(list.sheet.rows() > 200, unread);
    }

    static Listing takings(const ListingFilter &filter)
    {
        const Listing listing = PaymentStatusList(filter);
        expect(!listing.rows.isEmpty(), listing.troubles);
        return listing;
    }

    void writeReceipt()
    {
        for (const ReceiptHead &head : issuedReceipts("12845")) DeleteReceipt(head.number(), head.Rec_ChtNo);
        receipt_ = Receipt::blank(Receipt::Outpatient, "12845", "홍길동");
        receipt_.item(ReceiptRow::Consultation).covered = 10000;
        receipt_.settle(3000, 7000, 3000);
    }

    static Admission longStay()
    {
        Admission stay(LargeClinic::inpatient, 1);
        stay.Rec_Bun = Admission::Insured;
        stay.Rec_Inil = LargeClinic::admitted.toString("yyyyMMdd");
        stay.Rec_Outil = LargeClinic::discharged.toString("yyyyMMdd");
        stay.Rec_Discharged = 1;
        return stay;
    }

    static void billStay()
    {
        const BillPapers papers = BillPapers::ofStay({LargeClinic::inpatient}, longStay(),
                                                     LargeClinic::admitted, LargeClinic::discharged, {});
        expect(papers.receipt.total > 1'000'000);
    }

    MdiPerson window_;
    Class_Person patient_;
    Receipt receipt_;
};

// The patient pays what the fees say and takes his prescription; nothing is shown or printed.
class SilentClose : public VisitClose
{
    bool enterAdmission(const Visit &) override { return false; }
    std::optional<Closing> close(const ClosingVisit &visit) override
    {
        return Closing{.toCollect = amountToCollect(visit.price.Totals, visit.claim),
                       .prescription = visit.prescription};
    }
    void announce(const ClosingVisit &, const QList<WaitPayMessage> &) override {}
};

class Chart : public ProgramAtWork
{
public:
    Chart()
    {
        showOnSmallScreen(window_);
        window_.start();
    }

    QList<Wait> waits() override
    {
        const auto stored = [this] { writeVisit(), store(SilentClose()); };
        return {
            {"open a visit", [] { expect(Visit::open(regular, today).isStored); }, stored},
            {"open a patient with every pane shown, painted", [this] { open(regular); },
             [this] { window_.showAll(), open("100001"); }},
            {"past visits of 120 months", readPast},
            {"lab results of ten years",
             [] { expect(LabRecord::ofPatient(Board::Lab, regular).size() >= 480); }},
            {"first search among 20,000 items", [] { expect(!ItemSearch().find({.name = "123"}).isEmpty()); },
             touchItems},
            {"search among 30,000 marketed drugs", searchDrugs},
            {"type an order, priced", [this] { type("AMCL"), previewPrice(visit_); },
             [this] { writeVisit(); }},
            {"store a visit with orders for three departments, priced", [this] { store(SilentClose()); },
             stored},
            {"issue it with prescription and receipt, printed",
             [this] { store(ChartClose(&window_), SaveRequest::Quick); },
             [=] { stored(), removeReceipts(); }},
            {"store a claim of 40 lines", [this] { claim_.store(Database(claims(), Database::Shared)); },
             [this] { writeClaim(); }},
            {"load a claim of 40 lines", [this] { expect(claim_.load(Database(claims()), today, "12845")); },
             [this] { writeClaim(); }},
            {"batch of 100 visits, priced again, all changed", [this] { reprice(); },
             [this] { batch_.visits = lastMonthsSlips().first(100), misprice(batch_.visits); }},
            {"batch of 100 visits, priced again, none changed", [this] { reprice(); },
             [this] { batch_.visits = lastMonthsSlips().first(100), reprice(); }},
        };
    }

private:
    struct Window : MdiChart {
        void showAll()
        {
            for (const Pane *pane : area_->panes()) layouts_->show(pane->name());
        }
    };

    void open(const QString &chtNo)
    {
        expect(window_.onScreen().open(chtNo, LargeClinic::today) == VisitOnScreen::Opened);
        paint();
    }

    static void readPast()
    {
        PastFilter filter;
        filter.period = PastFilter::Everything;
        expect(pastVisits(regular, lastYear + "1231", filter).size() > 700);
    }

    // The master is kept in memory until its file changes.
    static void touchItems()
    {
        QFile master(Paths::database(Settings::current().Path_Medi));
        expect(master.open(QFile::ReadWrite) &&
               master.setFileTime(master.fileTime(QFile::FileModificationTime).addMSecs(1),
                                  QFile::FileModificationTime));
    }

    static void searchDrugs()
    {
        MarketedDrugs::Conditions wanted;
        wanted.texts[MarketedDrugs::Name] = "가온아세펜정 500mg 1";
        MarketedDrugs::find(wanted);
    }

    void type(const QString &code)
    {
        OrderEntry(visit_).enter(visit_.orders.nextFree(), OrderColumn::Code, code, {"0A1", "", ""});
    }

    void writeVisit()
    {
        visit_ = Visit::open(regular, today);
        visit_.orders.clear();
        for (const char *code :
             {"AAP5", "AMBR", "LEVO", "REBA", "ATOR", "DICL", "NS50", "-L02", "-X0101", "-P0103"})
            type(code);
    }

    void store(VisitClose &&close, SaveRequest::Mode mode = SaveRequest::Normal)
    {
        expect(saveVisit(visit_, close, {mode}).stored);
    }

    static void removeReceipts()
    {
        for (const ReceiptHead &head : issuedReceipts(regular))
            if (head.number().day == LargeClinic::today) DeleteReceipt(head.number(), regular);
        QDir(Paths::inProgram("prints")).removeRecursively();
    }

    void reprice() { expect(recalculate(batch_, run_)), expect(true, run_.skipped); }

    static QString claims() { return monthPath(Settings::current().Path_DayAsk, today); }

    void writeClaim()
    {
        expect(claim_.load(Database(monthPath(Settings::current().Path_DayAsk, lastMonth)), lastMonth + "07",
                           regular));
        claim_.Rec_Code = "12845", claim_.Rec_Ymd = today;
        claim_.Lines.resize(40, AskLine(claim_.Lines.back()));
        claim_.store(Database(claims(), Database::Shared));
    }

    Window window_;
    Visit visit_;
    Class_Asks claim_;
    Batch batch_;
    LongRun run_;
};

class Claims : public ProgramAtWork
{
public:
    Claims() { showOnSmallScreen(window_); }

    QList<Wait> waits() override
    {
        const auto fromMaster = [this] {
            if (candidates_.isEmpty()) list(), master(), candidates();
        };
        return {
            {"general review of a month",
             [this] { ReviewClaims(setup_, lastMonth + "01", lastMonth + "31", run_); },
             [this] { removeCopies(); }},
            {"claim list of a month", [this] { list(); }, [this] { removeCopies(); }},
            {"master of a month, merged", [this] { master(); }, [this] { list(); }},
            {"candidates for the files of a month", [this] { candidates(); },
             [=, this] { fromMaster(), candidates(); }},
            {"EDI files of a month, written", [this] { writeEdi(); },
             [=, this] { fromMaster(), candidates(); }},
            {"EDI files of a month, read for the viewer", [this] { viewEdi(); },
             [=, this] {
                 if (ediFiles_.isEmpty()) fromMaster(), writeEdi();
             }},
            {"diskettes of a month, written",
             [this] {
                 DiskPaperClaimRun({DiskPaperClaim::Diskette, setup_, lastMonth, ClaimKind::Regular},
                                   candidates_, run_);
             },
             [=, this] { fromMaster(), candidates(); }},
            {"paper statements of a month, written",
             [this] {
                 DiskPaperClaimRun({DiskPaperClaim::Paper, setup_, lastMonth, ClaimKind::Regular},
                                   candidates_, run_);
             },
             [=, this] { fromMaster(), candidates(); }},
            {"Enter on a claim of a patient of ten years, painted", [this] { enter(); },
             [this] { goToRegular(); }},
            {"correction of 100 visits, priced again",
             [this] { expect(correctVisits(errors_, {}, run_).settled.size() == 100, run_.skipped); },
             [this] { chooseErrors(); }},
        };
    }

private:
    void removeCopies() const
    {
        for (const QFileInfo &copy :
             QDir(Paths::real(setup_.Setup(Setting::ClaimsFolder))).entryInfoList({"*.mdb"}))
            QFile::remove(copy.filePath());
    }

    void list() { listed_ = LoadClaimList(setup_, lastMonth, InsurerFilter::All, run_)->rows; }
    void master() { expect(buildMaster(setup_, lastMonth, ClaimKind::Regular, listed_, run_), run_.skipped); }
    void candidates()
    {
        candidates_ =
            LoadClaimCandidates(setup_, lastMonth, InsurerFilter::All, ClaimKind::Regular, run_)->rows;
        expect(candidates_.size() == listed_.size(), run_.skipped);
    }

    void writeEdi()
    {
        ediFiles_ = RunEdiClaims({setup_, lastMonth, ClaimKind::Regular, 1}, candidates_, {}, run_);
        expect(!ediFiles_.isEmpty(), run_.skipped);
    }
    void viewEdi() const
    {
        for (const QString &name : ediFiles_) {
            const FiledClaim claim = ediFormat().read(ediFolder(setup_), {name});
            expect(!claim.statements.isEmpty());
            const Reading reading;
            StatementSheets sheets;
            ediFormat().showStatement(claim.statements.first().records, {setup_.Path_Dis, setup_.Path_Medi},
                                      sheets);
        }
    }

    void goToRegular()
    {
        if (!review_) {
            QTest::keyClick(&window_, Qt::Key_S, Qt::ControlModifier);
            QTest::keyClick(window_.findChild<frmAskSimsa *>(), Qt::Key_F3);
            review_ = window_.findChild<ClaimListView *>("AskListSpread");
        }
        review_->goTo(1, ClaimListView::ChtNo);
        enter();
        const QList<ClaimRow> claims = review_->claims();
        const auto his = std::ranges::find(claims, regular, &ClaimRow::chtNo);
        expect(his != claims.end());
        review_->goTo(int(his - claims.begin()) + 1, ClaimListView::ChtNo);
        paint();
    }
    void enter() { QTest::keyClick(review_, Qt::Key_Return), paint(); }

    void chooseErrors()
    {
        const QList<ListedSlip> slips = lastMonthsSlips().last(100);
        misprice(slips);
        errors_.clear();
        for (const ListedSlip &slip : slips) errors_ += LoggedError{slip.chtNo, slip.ymd, {}, {}, {}};
    }

    MDIAsk window_;
    const Class_Setup &setup_ = Settings::at(1);
    LongRun run_;
    QList<ClaimRow> listed_, candidates_;
    QStringList ediFiles_;
    QList<LoggedError> errors_;
    ClaimListView *review_ = nullptr;
};
} // namespace

std::unique_ptr<ProgramAtWork> ProgramAtWork::start(const QString &program)
{
    if (program == "claims") return std::make_unique<Claims>();
    if (program == "chart") return std::make_unique<Chart>();
    return std::make_unique<Reception>();
}
