#include "capture/categories.h"
#include "capture/frmChtPadientPic.h"
#include "capture/report.h"
#include "capture/station/cameraview.h"
#include "capture/station/frmBookMark.h"
#include "capture/station/frmCaptureInset.h"
#include "capture/station/frmCaptureMemo.h"
#include "capture/station/frmCaptureOnly.h"
#include "capture/station/frmCaptureReport.h"
#include "capture/station/frmChtNoSer.h"
#include "capture/station/frmDentalTitle.h"
#include "capture/station/frmPadientPic.h"
#include "capture/station/frmTitlePath.h"
#include "capture/tests/samplepictures.h"
#include "foundation/dialogs/frmPicShow.h"
#include "foundation/dialogs/frmSpreadPreview.h"
#include "foundation/records/list.h"
#include "foundation/tests/sampleclinic.h"
#include "look/commands.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/tests/typing.h"
#include "look/theme.h"
#include "platform/devices/scanner.h"
#include "platform/linefile.h"
#include "platform/paths.h"
#include "platform/tests/printcatcher.h"

#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QPlainTextEdit>
#include <QTreeWidget>

class TestCaptureStation : public QObject
{
    Q_OBJECT
    std::unique_ptr<SampleClinic> clinic_;
    std::unique_ptr<frmCaptureOnly> station_;

    const Picture &at(int slot) { return station_->pictures().at(slot); }
    PictureBox *box(int slot) { return station_->findChild<PictureBox *>(QString("slot%1").arg(slot)); }
    DrawingView *view() { return station_->findChild<DrawingView *>(); }
    bool isLive() { return station_->findChild<CameraView *>()->isVisible(); }
    void command(const char *id) { station_->findChild<Commands *>()->run(id); }
    void pedal() { QTest::keyClick(station_.get(), Qt::Key_Space); }
    void answer(const QList<Answer> &answers) { clinic_->prompts.answers = answers; }

    static void click(QWidget *widget) { QTest::mouseClick(widget, Qt::LeftButton); }
    static void rightClick(QWidget *widget, const QPoint &point = {9, 9})
    {
        QContextMenuEvent event(QContextMenuEvent::Mouse, point, widget->mapToGlobal(point));
        QApplication::sendEvent(widget, &event);
    }
    static void press(QWidget *window, const QString &text)
    {
        for (QAbstractButton *button : window->findChildren<QAbstractButton *>())
            if (button->text() == text) return button->click();
        QFAIL(qPrintable(text));
    }
    static void choose(QWidget *window, const QString &text)
    {
        for (QAction *item : window->findChildren<QAction *>())
            if (item->text().remove(' ') == text) return item->trigger();
        QFAIL(qPrintable(text));
    }
    void drag(const QPoint &from, const QPoint &to)
    {
        QTest::mousePress(view(), Qt::LeftButton, {}, from);
        QTest::mouseRelease(view(), Qt::LeftButton, {}, to);
    }
    template <class Window> Window *shown()
    {
        for (Window *window : station_->findChildren<Window *>())
            if (window->isVisible()) return window;
        return nullptr;
    }
    // Works in the modal window that opens next.
    template <class Window> void inNext(const std::function<void(Window *)> &work)
    {
        QTimer::singleShot(10, this, [this, work] {
            Window *window = shown<Window>();
            if (!window || !window->isActiveWindow()) return inNext<Window>(work);
            work(window);
            window->close();
        });
    }
    frmChtNoSer *search(const QString &chtNo)
    {
        command("search");
        auto *window = shown<frmChtNoSer>();
        for (const QChar digit : chtNo) press(window, digit);
        press(window, "Enter");
        return window;
    }
    void scanner(const QStringList &options)
    {
        const QString folder = clinic_->folder.filePath("sane");
        qputenv("SANE_CONFIG_DIR", folder.toUtf8());
        replaceFile(folder + "/dll.conf", options.isEmpty() ? "" : "test\n");
        replaceFile(folder + "/test.conf",
                    (options.join('\n') + "\nresolution 50\ntl_x 0\ntl_y 0\nbr_x 80\nbr_y 100\n").toUtf8());
    }

private slots:
    void initTestCase() { Theme::apply(*qApp); }
    void init()
    {
        clinic_ = std::make_unique<SampleClinic>();
        station_ = std::make_unique<frmCaptureOnly>(PictureOwner{"874", "남도현", QDate(2026, 3, 13)});
        station_->showNormal();
        station_->resize(1366, 740);
        QTRY_VERIFY(isLive());
    }
    void cleanup() { station_.reset(), clinic_.reset(); }

    void fromTheCameraToTheFileAndBack()
    {
        storePictures({"874", {}, QDate(2025, 9, 1)}, {{plain(Qt::darkGreen)}}, "피부");
        pedal(), pedal(), pedal();
        QVERIFY(at(3).isUsed() && !at(4).isUsed() && at(1).image != at(2).image);
        click(box(2));
        pedal(); // only brings the video back
        QVERIFY(isLive() && !at(4).isUsed());

        const QImage taken = at(2).image;
        const QPoint middle = view()->rect().center();
        choose(station_.get(), "타원그리기"); // not in this mode
        choose(station_.get(), "수정모드");
        drag(middle, middle + QPoint(90, 60));
        QCOMPARE(view()->picture(), taken);
        choose(station_.get(), "직선그리기");
        choose(station_.get(), "파랑");
        choose(station_.get(), "굵은선");
        drag(middle, middle + QPoint(90, 0));
        QCOMPARE(view()->picture().pixelColor(330, 240), Qt::blue);
        choose(station_.get(), "문자쓰기");
        drag({200, 140}, {200, 140});
        auto *text = view()->findChild<QLineEdit *>();
        text->setText("우식 의심");
        const QImage lined = view()->picture();
        QTest::keyClick(text, Qt::Key_Return);
        QVERIFY(view()->picture() != lined && !isLive() && station_->focusWidget() != text);
        QCOMPARE(at(2).image, taken);
        choose(station_.get(), "일반포인트");
        drag(middle, view()->mapFromGlobal(box(2)->mapToGlobal(QPoint(20, 20))));
        QCOMPARE(at(2).image, view()->picture());

        inNext<frmCaptureMemo>([](frmCaptureMemo *memo) {
            memo->findChild<QPlainTextEdit *>()->setPlainText("교합면 우식");
            memo->findChild<Form *>()->findChild<QComboBox *>()->setEditText("치아");
            press(memo, "견본  저장");
            keepPicture(memo, "capture-findings");
            press(memo, "종 료");
        });
        QTest::mouseDClick(box(2), Qt::LeftButton);
        choose(station_.get(), "돋보기");
        keepPicture(station_.get(), "capture-station");
        command("save");
        press(shown<frmCaptureInset>(), "확    인");
        QVERIFY(!shown<frmCaptureInset>());
        QCOMPARE(captured("Key, picmm").mid(1), QStringList({"20260313^874^1|", "20260313^874^2|교합면 우식",
                                                             "20260313^874^3|", "874.202603132|"}));

        command("clear");
        frmChtNoSer *window = search("874");
        window->findChild<QListWidget *>()->setCurrentRow(1);
        keepPicture(window, "capture-search");
        answer({Answer::No});
        press(window, "확 인");
        QCOMPARE(at(2).title, "치아");
        QCOMPARE(station_->windowTitle(),
                 "Kestrova_Pellar2000 [챠트번호 : 874   성명 : 남도현    일자 : 2026-03-13 ]");

        press(search("874"), "확 인");
        auto *bookmarks = shown<frmBookMark>();
        click(bookmarks->findChildren<PictureBox *>()[3]);
        QVERIFY(isPlain(view()->picture(), Qt::darkGreen));
        keepPicture(bookmarks, "capture-bookmarks");
        QTest::keyClick(bookmarks, Qt::Key_Return); // the pedal
        QVERIFY(isLive() && bookmarks->isVisible());
        click(box(2));
        int compared = 0;
        const auto compare = [&] {
            inNext<frmPicShow>([&](frmPicShow *viewer) {
                compared = int(viewer->findChildren<PictureBox *>().size());
                keepPicture(viewer, "capture-viewer");
            });
            rightClick(box(1));
        };
        compare();
        QCOMPARE(compared, 2);
        bookmarks->close();
        compare();
        QCOMPARE(compared, 1);
    }

    void drawsInThePicturesOwnPixels()
    {
        station_->pictures().edit(1, plain(Qt::white).scaled(2000, 3000));
        click(box(1));
        choose(station_.get(), "수정모드");
        choose(station_.get(), "선그리기");
        const QPoint middle = view()->rect().center();
        drag(middle - QPoint(50, 0), middle + QPoint(50, 0));
        const QImage drawn = view()->picture();
        QCOMPARE(drawn.pixelColor(1200, 1497), QColor(192, 0, 0));
        QCOMPARE(drawn.pixelColor(1400, 1497), Qt::white);

        choose(station_.get(), "부분확대");
        drag(middle - QPoint(9, 9), middle + QPoint(9, 9));
        QCOMPARE(view()->picture(), drawn);
        QCOMPARE(view()->grab().toImage().pixelColor(middle + QPoint(200, 0)), QColor(192, 0, 0));
        choose(station_.get(), "그린것취소");
        QCOMPARE(view()->picture(), at(1).image);
    }

    void theSaveDialog()
    {
        Class_List visit;
        visit.DbPath = YearListPath(2026);
        visit.Rec_Key = "202603139001", visit.Rec_Ymd = "20260313", visit.Rec_Code = "9001";
        visit.Rec_Name = "새봄", visit.Rec_Nw = -1, visit.Rec_Tme = "09:10:00",
        visit.Rec_Id = "9001012000008";
        QVERIFY(visit.Insert());
        press(station_.get(), "연속");
        pedal();
        command("save");
        auto *dialog = shown<frmCaptureInset>();
        auto *list = dialog->findChild<SheetView *>();
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {},
                          list->visualRect(list->model()->index(0, 0)).center());
        keepPicture(dialog, "capture-save");

        const QString folder = Paths::real(Setup(Setting::PictureFolder));
        QVERIFY(QDir().rmdir(folder));
        press(dialog, "확    인");
        QVERIFY(dialog->isVisible() && captured().isEmpty() && clinic_->prompts.asked.size() == 1);
        QDir().mkdir(folder);
        press(dialog, "확    인");
        QCOMPARE(captured("code, tt3"), QStringList(8, "9001|새봄"));
        // Report and photo are now this patient's too.
        QVERIFY(station_->windowTitle().contains("챠트번호 : 9001   성명 : 새봄 "));
        QVERIFY(!view()->picture().isNull());

        command("save");
        command("clear");
        QVERIFY(!shown<frmCaptureInset>());
    }

    void noPictureIsLostUnasked()
    {
        const auto asksBeforeClosing = [this] {
            const qsizetype before = clinic_->prompts.asked.size();
            const bool asks = !station_->close();
            return asks && clinic_->prompts.asked.size() == before + 1;
        };
        pedal(), pedal();
        QVERIFY(asksBeforeClosing());
        command("save");
        press(shown<frmCaptureInset>(), "확    인");
        station_->pictures().setFindings(1, "발적", {});
        QVERIFY(asksBeforeClosing());
        answer({Answer::No, Answer::No}); // to edit the stored ones, but not over these findings
        auto *window = search("874");
        window->findChild<QListWidget *>()->setCurrentRow(1);
        press(window, "확 인");
        QCOMPARE(at(1).memo, "발적");

        command("clear");
        pedal();
        click(box(1));
        choose(station_.get(), "환자사진만들기");
        auto *photo = shown<frmPadientPic>();
        for (const QChar digit : QString("874")) press(photo, digit);
        press(photo, "확 인");
        QVERIFY(station_->close());
    }

    void aStoredPictureGoesToAnotherPatientOnlyWhenAgreed()
    {
        const auto saveFor = [this](const char *chtNo) {
            command("save");
            auto *dialog = shown<frmCaptureInset>();
            QTest::keyClicks(dialog->findChild<QLineEdit *>(), chtNo); // over the marked one before
            press(dialog, "확    인");
            return !dialog->isVisible();
        };
        pedal(), pedal();
        QVERIFY(saveFor("874") && clinic_->prompts.asked.isEmpty());
        station_->pictures().edit(1, plain(Qt::red));
        QVERIFY(!saveFor("1195")); // nothing else to store
        shown<frmCaptureInset>()->close();
        pedal();
        QVERIFY(!saveFor("11955")); // nobody's number
        shown<frmCaptureInset>()->close();
        QVERIFY(saveFor("1195"));
        QCOMPARE(captured("code"), QStringList({"1195", "874", "874"}));
        QVERIFY(clinic_->prompts.texts().last().contains("874 남도현 (2026-03-13)"));
        answer({Answer::Yes});
        QVERIFY(saveFor("2217"));
        QCOMPARE(captured("code").count("2217"), 3);
    }

    void whatIsDrawnIsNotLostUnasked()
    {
        const auto asks = [this](const std::function<void()> &step) {
            clinic_->prompts.asked.clear();
            step();
            return clinic_->prompts.asked.size() == 1;
        };
        pedal(), pedal();
        click(box(1));
        choose(station_.get(), "수정모드");
        choose(station_.get(), "직선그리기");
        const QPoint middle = view()->rect().center();
        drag(middle, middle + QPoint(90, 0));
        const QImage drawn = view()->picture();
        QVERIFY(asks([&] { click(box(2)); }) && asks([&] { pedal(); }));
        command("save");
        QVERIFY(asks([&] { press(shown<frmCaptureInset>(), "확    인"); }));
        QVERIFY(!isLive() && view()->picture() == drawn && captured().isEmpty());

        choose(station_.get(), "일반포인트");
        drag(middle, view()->mapFromGlobal(box(1)->mapToGlobal(QPoint(20, 20))));
        QVERIFY(!asks([&] { press(shown<frmCaptureInset>(), "확    인"); }));
        QVERIFY(!asks([&] { click(box(2)); }));
        choose(station_.get(), "문자쓰기");
        drag(middle, middle);
        type("caries");
        QVERIFY(asks([&] { station_->close(); }));
    }

    // Pictures of the evening are still the evening's.
    void leftOpenOvernight()
    {
        const auto showsDay = [this](const char *day) {
            QTest::qWait(1100);
            return station_->windowTitle().contains(day);
        };
        const auto wake = [](int day) { Clock::setNow(QDateTime(QDate(2026, 3, day), QTime(8, 0))); };
        station_ = std::make_unique<frmCaptureOnly>(PictureOwner{"874", "남도현", QDate(2026, 3, 16)});
        wake(17);
        QVERIFY(showsDay("성명 : 남도현    일자 : 2026-03-17"));
        pedal();
        wake(18);
        QVERIFY(showsDay("2026-03-17"));
        command("clear");
        QVERIFY(showsDay("2026-03-18"));
        station_->pictures().setOwner({"874", {}, QDate(2026, 3, 13)}); // chosen
        wake(19);
        QVERIFY(showsDay("2026-03-13"));
    }

    void theSearchDeletesRows()
    {
        const PictureOwner owner{"874", {}, QDate(2026, 3, 13)};
        storePictures(owner, {{plain(Qt::red)}, {plain(Qt::blue)}});
        storePictures({"874", {}, QDate(2025, 9, 1)}, {{plain(Qt::red)}});
        station_->pictures().loadForEditing(owner);
        frmChtNoSer *window = search("874");
        auto *days = window->findChild<QListWidget *>();
        press(window, "삭  제"); // never all days
        QCOMPARE(clinic_->prompts.texts(), QStringList());
        answer({Answer::Yes, Answer::Yes});
        days->setCurrentRow(1);
        press(window, "삭 제");
        QCOMPARE(clinic_->prompts.texts().last(),
                 "챠트번호 '874'의 화상자료 일자가 '20260313'인 것 중에 '874.202603131'을(를) 삭제합니다.");
        QVERIFY(!at(1).row && at(2).row);
        QCOMPARE(days->currentRow(), 1); // where the day's next one can go
        days->setCurrentRow(2);
        press(window, "삭  제");
        QCOMPARE(captured(), {"20260313^874^2"});
        QVERIFY(!storedPicture("874.202603131").isNull());
        press(window, "<--");
        QCOMPARE(days->count(), 0);
    }

    void categoriesAndOutsidePictures()
    {
        storePictures({"1195", {}, QDate(2025, 9, 1)},
                      {{plain(Qt::red), {}, "치아"}, {plain(Qt::blue), {}, "치아"}});
        station_->pictures().edit(20, plain(Qt::black));
        click(box(9));
        auto *browser = shown<frmDentalTitle>();
        auto *tree = browser->findChild<QTreeWidget *>();
        const auto node = [tree](const char *text) {
            return tree->findItems(text, Qt::MatchRecursive).value(0);
        };
        const auto menu = [&](const char *text, const char *item) {
            rightClick(tree->viewport(), tree->visualItemRect(node(text)).center());
            const std::unique_ptr<QMenu> popped(browser->findChild<QMenu *>());
            choose(popped.get(), item);
        };
        inNext<frmLargeTitleIn>([](frmLargeTitleIn *attach) {
            attach->findChild<QListWidget *>()->setCurrentRow(2);
            keepPicture(attach, "capture-attach");
            press(attach, "저  장");
        });
        menu("^잇몸", "소분류대분류에배속");
        QCOMPARE(node("^잇몸")->parent(), node("피부"));
        answer({Answer::Yes});
        menu("피부", "대분류삭제");
        QCOMPARE(categoryNames(Class_Capture::SmallCategory), QStringList({"복부", "치아"}));
        tree->setCurrentItem(node("^치아"));
        browser->findChild<QListWidget *>()->setCurrentRow(1);
        keepPicture(browser, "capture-categories");
        press(browser, "모두 불러 오기");
        QVERIFY(isPlain(at(10).image, Qt::blue) && !at(20).isUsed());

        inNext<frmTitlePath>([](frmTitlePath *outside) {
            for (QListView *list : outside->findChildren<QListView *>())
                if (list->selectionMode() == QListView::ExtendedSelection)
                    list->setCurrentIndex(list->model()->index(1, 0));
            keepPicture(outside, "capture-outside");
            press(outside, "확 인");
        });
        answer({Answer::No});
        command("outside");
        QVERIFY(isPlain(at(9).image, Qt::blue) && at(10).isUsed());
    }

    void reportPrintAndPhoto()
    {
        PrintCatcher printers;
        pedal(), pedal(), pedal();
        click(box(3)), click(box(2));
        const auto print = [this] {
            inNext<frmSpreadPreview>([](QWidget *preview) { press(preview, "Print"); });
        };
        clinic_->prompts.inputs = {" ENDOSCOPY "};
        inNext<frmCaptureReport>([&](frmCaptureReport *report) {
            rightClick(report->findChild<PictureBox *>());
            keepPicture(report, "capture-report");
            print();
            press(report, "Printing....");
        });
        command("report");
        answer({Answer::No});
        print();
        command("print");
        QCOMPARE(printers.printed.size(), 2);
        const Printout &report = printers.printed[0].printout;
        QVERIFY(report.texts(1).contains("ENDOSCOPY") && reportTitle() == "ENDOSCOPY");
        QCOMPARE(report.page(1).pictures.value(1).picture, at(3).image);
        QCOMPARE(printers.printed[1].printout.page(1).pictures.size(), 3);

        station_->pictures().edit(2, plain(Qt::blue));
        choose(station_.get(), "환자사진만들기");
        keepPicture(shown<frmPadientPic>(), "capture-photo");
        press(shown<frmPadientPic>(), "확 인");
        QVERIFY(isPlain(storedPicture("874.000"), Qt::blue));
        frmChtPadientPic pane;
        pane.setPatient("874");
        pane.show();
        QVERIFY(isPlain(pane.findChild<PictureBox *>()->picture(), Qt::blue));
        pane.setPatient("1195");
        QVERIFY(pane.findChild<PictureBox *>()->picture().isNull());
    }

    void scans()
    {
        pedal();
        scanner({"mode Color", "depth 8", "test-picture \"Color pattern\""});
        command("scan");
        const QImage page = at(2).image;
        QCOMPARE(page.size(), QSize(157, 196));
        QVERIFY(!page.allGray() && view()->picture() == page && !isLive());
        QVERIFY(scanPage([](int) { return false; }).isNull());

        scanner({"mode Color", "depth 8", "test-picture \"Color pattern\"", "three-pass true"});
        QCOMPARE(scanPage([](int) { return true; }), page);
        for (const char *depth : {"depth 1", "depth 16"}) {
            scanner({"mode Gray", depth, "three-pass false", "test-picture \"Solid white\""});
            QVERIFY(isPlain(scanPage([](int) { return true; }), Qt::white));
        }

        scanner({"read-status-code \"SANE_STATUS_JAMMED\""});
        command("scan");
        scanner({});
        command("scan");
        QCOMPARE(clinic_->prompts.texts(), QStringList({"Error '6, Document feeder jammed' was generated.",
                                                        "스캐너를 찾을 수 없습니다."}));
        QVERIFY(!at(3).isUsed() && view()->picture() == page);
    }

    void aCameraThatIsNotThere()
    {
        command("disconnect");
        writeLines(Paths::inProgram("Capture.ini"), {"1"});
        pedal();
        QVERIFY(!isLive() && clinic_->prompts.asked.isEmpty());
        QDir(clinic_->folder.filePath("camera")).removeRecursively();
        QVERIFY(!CameraView().start());
        QCOMPARE(clinic_->prompts.texts(),
                 {"CaptureBoard의 드라이브가 설치가 되지 않았거나 보드가 없습니다."});
    }
};

QTEST_MAIN(TestCaptureStation)
#include "capturestation.moc"
