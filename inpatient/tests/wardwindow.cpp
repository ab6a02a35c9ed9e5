#include "inpatient/frmMidCalc.h"
#include "inpatient/tests/wardclinic.h"
#include "look/fields.h"
#include "look/tests/innext.h"
#include "look/tests/keeppicture.h"
#include "look/tests/typing.h"
#include "look/theme.h"
#include "payment/panes/paperview.h"
#include "platform/linefile.h"
#include "platform/tests/printcatcher.h"

#include <QLabel>
#include <QMenu>
#include <QTimer>

// The ward's window, used as nurse and desk use it.
class TestWardWindow : public QObject
{
    Q_OBJECT
    std::unique_ptr<WardClinic> clinic_;
    std::unique_ptr<frmMidCalc> window_;

    void open(const frmMidCalc::Call &call)
    {
        window_ = std::make_unique<frmMidCalc>(nullptr, call);
        window_->show();
        QVERIFY(QTest::qWaitForWindowActive(window_.get()));
    }
    SheetView *view(const char *name) const { return window_->findChild<SheetView *>(name); }
    Sheet &receipt() const { return *window_->findChild<ReceiptView *>()->sheet(); }
    QString sums() const
    {
        QStringList texts;
        for (const char *name : {"toCollect", "deposits", "balance"})
            texts += window_->findChild<QLabel *>(name)->text();
        return texts.join('|');
    }
    bool says(const QString &text) const
    {
        return std::ranges::any_of(window_->findChildren<QLabel *>(),
                                   [&](const QLabel *label) { return label->text() == text; });
    }
    void click(const QString &text) const
    {
        for (QAbstractButton *button : window_->findChildren<QAbstractButton *>())
            if (button->text().trimmed() == text) return button->click();
        QFAIL(qPrintable(text));
    }
    // False when the menu has it switched off.
    bool choose(const char *name, int row, int column, const QString &entry) const
    {
        bool isOn = false;
        QTimer::singleShot(0, [&] {
            auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
            for (QAction *action : menu->actions())
                if (action->text() == entry && (isOn = action->isEnabled())) {
                    action->trigger();
                    break;
                }
            menu->close();
        });
        view(name)->goTo(row, column);
        emit view(name)->menuWanted(row, column, {});
        return isOn;
    }

private slots:
    void initTestCase() { Theme::apply(*qApp); }
    void init()
    {
        clinic_ = std::make_unique<WardClinic>();
        for (const Bed &bed : {Bed("301", "A"), Bed("301", "B"), Bed("302", "A")}) bed.add(clinic_->ward());
        clinic_->storeTwoDays();
    }
    void cleanup()
    {
        window_.reset();
        clinic_.reset();
    }

    void fromAdmissionToReceipt()
    {
        PrintCatcher printer;
        open({.patient = clinic_->patient, .turnsToChart = false});
        window_->resize(1360, 700);
        QCOMPARE(window_->size(), QSize(1360, 700));
        click("영수증 저장");
        click("계산서 출력");
        QCOMPARE(clinic_->prompts.asked.size(), 2);
        QVERIFY(printer.printed.isEmpty() && issuedReceipts("77").isEmpty());

        Sheet &admissions = *view("admissions")->sheet();
        enter(admissions, AdmissionSheet::Kind, 1, "1.보험입원");
        typeFields("|20040503|20040504||||||||301|a");
        QVERIFY(says(" 입원병실정보[여유병실 : 2]"));
        const int roomRow = 11, bedRow = 12; // a room may be "특실", a bed is a letter or a number
        for (const int row : {roomRow, bedRow}) {
            view("admissions")->goTo(row, 1);
            QCOMPARE(takesHangul(view("admissions")), row == roomRow);
        }
        QVERIFY(!choose("board", 1, 1, "챠트로 전환"));
        click("다시 계산하기");
        window_->activateWindow(); // without a window manager the menu kept the keys
        QVERIFY(QTest::qWaitForWindowActive(window_.get()));
        view("ledger")->setFocus();
        view("ledger")->goTo(1, DepositLedger::Day);
        typeFields("20040503|50000|1000");
        QCOMPARE(sums(), "76,700|51,000|25,700");
        keepPicture(window_.get(), "ward");
        enter(admissions, AdmissionSheet::Discharged, 1, "1");
        QVERIFY(says(" 입원병실정보[여유병실 : 3]"));

        enter(receipt(), 15, 8, "50000");
        clinic_->prompts.answers = {Answer::Yes};
        click("영수증 저장");
        click("공급자용출력");
        click("계산서 출력");
        click("영수증 신서식");
        click("총진료비");
        const Sheet &statement = *view("statement")->sheet();
        QCOMPARE(statement.text(statement.rows(), statement.columns()), "114,890");
        keepPicture(window_.get(), "ward-bill");
        click("계산서 출력");
        Settings::current().setSetup(Setting::InpatientBillForm, "YES-DS");
        click("계산서 출력");
        const std::pair<const char *, QStringList> pages[] = {
            {"ward-receipt", {"입원(퇴원[ V ]중간[   ]) 진료비 계산서ㆍ영수증", "20260316-001", "26,700"}},
            {"ward-receipts", {"입원(퇴원[   ]중간[   ]) 진료비 계산서ㆍ영수증(공급자용)"}},
            {"ward-sheet", {"20260316-1", "25,700", "301-a"}},
            {"ward-preprinted",
             {"퇴  원", "04    05    03       04    05    04        2", "감면액", "    191,590"}}};
        QCOMPARE(printer.printed.size(), 4);
        for (const auto &[name, texts] : pages) {
            const Printout page = printer.printed.takeFirst().printout;
            keepPicture(page, name);
            for (const QString &text : texts) QVERIFY2(page.texts(1).contains(text), qPrintable(text));
        }

        click("다시 계산하기");
        QCOMPARE(receipt().text(15, 8), "");
        emit view("receipts")->cellChosen(1, 1);
        QVERIFY(window_->findChild<ReceiptView *>()->isVisible());
        QCOMPARE(receipt().text(17, 8), "26,700");
        for (const Answer answer : {Answer::Cancel, Answer::Ok}) {
            clinic_->prompts.answers = {answer};
            choose("receipts", 1, 1, "영수증 삭제");
            QCOMPARE(view("receipts")->sheet()->rows(), answer == Answer::Ok ? 0 : 1);
        }
    }

    void theBillFollowsTheCurrentAdmission()
    {
        Admission earlier = clinic_->stay(Admission::Insured), now = clinic_->stay(Admission::Aid1, "77", 3);
        earlier.Rec_Discharged = 1;
        now.Rec_Bed = "B";
        for (const Admission &stay : {earlier, now}) stay.add(clinic_->ward());
        open({});
        emit view("board")->cellChosen(2, 1);
        QCOMPARE(sums(), "0|0|0");
        QVERIFY(says("보험구분이 다른 입원 2일은 계산하지 않았습니다."));
        auto *number = window_->findChild<SpinField *>();
        number->stepDown();
        QCOMPARE(sums(), "||");
        number->stepDown();
        QCOMPARE(sums(), "76,700|0|76,700");
        QCOMPARE(receipt().text(9, 5), "301-A");

        clinic_->prompts.answers = {Answer::Yes};
        QVERIFY(choose("admissions", 1, 1, "복사하기") && choose("admissions", 1, 2, "붙여넣기") &&
                choose("admissions", 1, 3, "삭제하기"));
        QCOMPARE(number->value(), 2);
        QCOMPARE(sums(), "76,700|0|76,700");
        QVERIFY(says(" 입원병실정보[여유병실 : 3]"));
    }

    void theNextKeysGoWhereTheyAreMeant()
    {
        Admission over = clinic_->stay(Admission::Insured);
        over.Rec_Discharged = 1;
        over.add(clinic_->ward());
        open({.patient = clinic_->patient});
        SheetView *admissions = view("admissions");
        const auto marked = [&] { return QPoint(admissions->column(), admissions->row()); };
        QCOMPARE(marked(), QPoint(2, AdmissionSheet::Kind));
        const auto *number = window_->findChild<SpinField *>();
        QCOMPARE(number->value(), 1);
        for (const int current : {2, 1}) { // a wrong click, taken back
            enter(*admissions->sheet(), AdmissionSheet::Discharged, 2, current == 2 ? "1" : "");
            QCOMPARE(number->value(), current);
        }
        choose("admissions", AdmissionSheet::BedName, 1, "복사하기");
        clinic_->prompts.answers = {Answer::Yes};
        for (const char *command : {"붙여넣기", "삭제하기"}) {
            QVERIFY(choose("admissions", AdmissionSheet::BedName, 2, command));
            QCOMPARE(marked(), QPoint(2, AdmissionSheet::BedName));
        }

        QVERIFY(choose("board", 2, WardBoard::BedName, "입원실 설정 모드"));
        QCOMPARE(view("board")->row(), 2);
        enter(*view("board")->sheet(), 4, WardBoard::Room, "303");
        clinic_->prompts.answers = {Answer::Yes};
        window_->reject();
        QVERIFY(Bed().load(clinic_->ward(), {Bed("303", "").Rec_Key.text()}));
    }

    void theBoardHandsItsPatientToTheChart()
    {
        clinic_->stay(Admission::Insured).add(clinic_->ward());
        const auto take = [this](frmMidCalc &window) {
            window_.reset(&window);
            click("자기환자만");
            click("확 대");
            const bool isAlone = !view("ledger")->isVisible() && !view("admissions")->isVisible();
            if (!isAlone || choose("board", 2, 1, "챠트로 전환") || !choose("board", 1, 1, "챠트로 전환"))
                window_->reject();
            std::ignore = window_.release();
        };
        inNext<frmMidCalc>([] { QCOMPARE(frmMidCalc::open(nullptr, {}), "77"); }, take);
        QCOMPARE(readLines("ipinf_dr.ini"), QStringList{"1"});
    }
};

QTEST_MAIN(TestWardWindow)
#include "wardwindow.moc"
