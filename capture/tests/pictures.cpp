#include "capture/capturelist.h"
#include "capture/captureslots.h"
#include "capture/categories.h"
#include "capture/report.h"
#include "capture/tests/samplepictures.h"
#include "foundation/records/list.h"
#include "foundation/tests/sampleclinic.h"
#include "look/tests/keeppicture.h"
#include "platform/linefile.h"
#include "platform/paths.h"

#include <QTest>
#include <future>

class TestPictures : public QObject
{
    Q_OBJECT
    std::unique_ptr<SampleClinic> clinic_;
    const PictureOwner owner_{"1234", "홍길동", QDate(2004, 5, 3)};

    static QDir folder() { return Paths::real(Setup(Setting::PictureFolder)); }
    static QStringList files() { return folder().entryList(QDir::Files); }
    static void run(const QString &sql) { Database(Class_Capture().DbPath, Database::Shared).run(sql); }
    static QList<Picture> several(int count, Qt::GlobalColor colour = Qt::red)
    {
        return QList<Picture>(count, {plain(colour)});
    }
    static void addSmallPicture()
    {
        run("insert into {capture} (Key, code, ymd, picno, picnm, tn1) "
            "values ('20040503_1234_1', '1234', '20040503', 1, 'C000000001', 9)");
    }
    bool save(const CaptureSlots &station)
    {
        return SaveCapture(owner_, station.held(CaptureSlots::lastCapture));
    }

private slots:
    void init() { clinic_ = std::make_unique<SampleClinic>(); }
    void cleanup() { clinic_.reset(); }

    void findsARowsFile()
    {
        const struct {
            int naming, number;
            const char *name, *file;
        } cases[] = {{9, 3, "200405033", "1234.200405033"},
                     {9, 0, "200405033", "link"},
                     {0, 1, "B01", "B01.bmp"},
                     {0, 1, "x01", "x01.bmp"},
                     {0, 0, "C01", "C01.jpg"}};
        for (const auto &each : cases) {
            Class_Capture row;
            row.Rec_Key = "link", row.Rec_Code = "1234", row.Rec_PicNm = each.name;
            row.Rec_Naming = each.naming, row.Rec_PicNo = each.number;
            QCOMPARE(row.fileName(), each.file);
        }
        QCOMPARE(picturePath("..\\PERSON.mdb"), "");
    }

    void compression()
    {
        for (const auto &[factor, quality] : {std::pair(20, 93), {0, 100}, {255, 1}, {999, 1}})
            QCOMPARE(jpegQuality(factor), quality);
    }

    void numbersAndFilesNewPictures()
    {
        storePictures(owner_, several(2));
        CaptureSlots station;
        station.edit(1, plain(Qt::blue)), station.edit(3, plain(Qt::green)),
            station.edit(4, plain(Qt::yellow));
        station.edit(9, plain(Qt::black));
        station.setFindings(3, "충치\n의심", "치아");
        QVERIFY(SaveCapture(owner_, station.held(CaptureSlots::lastCapture), "구강"));
        QCOMPARE(captured("Key, code, picno, picnm, picmm, tn3, tt1, tt3"),
                 QStringList({"1234.200405034|치아|0|200405034||9||",
                              "20040503^1234^1|1234|1|200405031||9||홍길동",
                              "20040503^1234^2|1234|2|200405032||9||홍길동",
                              "20040503^1234^3|1234|3|200405033||9|구강|홍길동",
                              "20040503^1234^4|1234|4|200405034|충치\n의심|9|치아|홍길동",
                              "20040503^1234^5|1234|5|200405035||9|구강|홍길동"}));
        QVERIFY(isPlain(storedPicture("1234.200405034"), Qt::green));
        QCOMPARE(patientName("1234"), "홍길동");

        QVERIFY(save(station));
        QCOMPARE(files().size(), 8);
        QVERIFY(isPlain(storedPicture("1234.200405038"), Qt::yellow));
        storePictures({"874", "딴사람", owner_.day}, several(1));
        QCOMPARE(patientName("874"), "남도현");
        run("delete from {capture} where code = '874'"); // it is in another department's table
        storePictures({"874", {}, owner_.day}, several(1, Qt::blue));
        QVERIFY(isPlain(storedPicture("874.200405031"), Qt::red));
        QVERIFY(captured("code, picnm").contains("874|200405032"));
    }

    void aLoadedPictureReplacesOnlyItself()
    {
        const QString title = "상악우측대구치";
        storePictures(owner_, {{plain(Qt::red), "처음", title}, {plain(Qt::green)}});
        storePictures({"874", {}, owner_.day}, several(1, Qt::blue));
        addSmallPicture();
        CaptureSlots station;
        station.loadForEditing(owner_);
        QVERIFY(!station.at(3).isUsed());
        QCOMPARE(station.at(1).title, title);
        QCOMPARE(station.at(1).memo, "처음");

        station.toggle(1);
        station.apply(Effect::Negative);
        QVERIFY(save(station));
        QVERIFY(isPlain(storedPicture("1234.200405031"), Qt::cyan));
        QVERIFY(isPlain(storedPicture("1234.200405032"), Qt::green));
        QCOMPARE(categoryPictures(title), {"1234.200405031"});
        QCOMPARE(files().size(), 3);

        storePictures({"874", {}, owner_.day}, {station.at(1)});
        storePictures({"1234", {}, owner_.day.addDays(1)}, {station.at(2)});
        QVERIFY(isPlain(storedPicture("874.200405031"), Qt::blue));
        QVERIFY(isPlain(storedPicture("874.200405032"), Qt::cyan));
        QVERIFY(isPlain(storedPicture("1234.200405041"), Qt::green));

        // Once they are somebody else's, the station deletes none of the former patient's.
        station.setOwner({"874", {}, owner_.day});
        station.toggle(2);
        station.deleteSelected();
        QVERIFY(station.held().isEmpty() && clinic_->prompts.asked.isEmpty());
        QVERIFY(isPlain(storedPicture("1234.200405032"), Qt::green));
    }

    void aNumberThatAnotherDeskTookAgainIsLeftAlone()
    {
        storePictures(owner_, several(1));
        CaptureSlots station;
        station.loadForEditing(owner_);
        for (const auto colour : {Qt::cyan, Qt::yellow}) { // its own saves don't estrange it
            station.edit(1, plain(colour));
            QVERIFY(save(station));
            QCOMPARE(files().size(), 1);
        }
        QVERIFY(deletePicture(*station.at(1).row));
        storePictures(owner_, several(1, Qt::green));

        QVERIFY(save(station));
        QVERIFY(isPlain(storedPicture("1234.200405032"), Qt::yellow));
        station.toggle(1);
        clinic_->prompts.answers = {Answer::Yes};
        station.deleteSelected();
        QVERIFY(isPlain(storedPicture("1234.200405031"), Qt::green));
    }

    void aSeriesTakesNewPictures()
    {
        storePictures(owner_, QList<Picture>(5, {plain(Qt::red), "소견", "치아"}));
        CaptureSlots station;
        station.loadForEditing(owner_);
        station.toggle(3), station.toggle(4);
        station.deleteSelected(); // from the screen only
        int taken = 0;
        station.take([&] { return ++taken, plain(Qt::blue); }, true);
        QCOMPARE(taken, 6);
        QCOMPARE(station.at(5).memo + station.at(5).title, "");
        QVERIFY(station.take([] { return plain(Qt::black); }).isNull());
        QVERIFY(save(station));
        QVERIFY(isPlain(storedPicture("1234.200405035"), Qt::red));
        QVERIFY(isPlain(storedPicture("1234.2004050311"), Qt::blue));
        QCOMPARE(files().size(), 11);
    }

    void aSaveThatFailsChangesNothing_data()
    {
        QTest::addColumn<QString>("chtNo");
        QTest::addColumn<QString>("fault");
        QTest::newRow("the hundredth") << "1234"
                                       << "full";
        QTest::newRow("no folder") << "1234"
                                   << "folder";
        QTest::newRow("the last file") << "1234"
                                       << "file";
        QTest::newRow("the last row") << "1234"
                                      << "row";
        for (const char *chtNo : {"../1234", "12\\34", "12:34", "12*", "1234.", "nul", "1234567890123456"})
            QTest::newRow(chtNo) << chtNo << "";
    }
    void aSaveThatFailsChangesNothing()
    {
        QFETCH(QString, chtNo);
        QFETCH(QString, fault);
        storePictures({"1234", {}, owner_.day}, several(fault == "full" ? 98 : 1));
        QList<Picture> pictures = picturesToEdit("1234", "20040503", 1) + several(2, Qt::blue);
        pictures[0].image = plain(Qt::blue), pictures[0].title = "치아";
        if (fault == "file") {
            storePictures({"1234", {}, owner_.day}, several(1));
            pictures.last().row = pictureRows("1234", "20040503").last();
            QVERIFY(folder().remove("1234.200405032") && folder().mkpath("1234.200405032/taken"));
        }
        const QStringList rows = captured("*"), before = files();
        const QString path = folder().path();
        if (fault == "folder") QVERIFY(QDir().rename(path, path + "away"));
        if (fault == "row")
            run("create trigger full before insert on capture when new.picno = 3 begin select raise(abort, "
                "'full'); end");

        clinic_->prompts.answers = {Answer::No}; // not again
        QVERIFY(!SaveCapture({chtNo, "홍길동", owner_.day}, pictures));
        QCOMPARE(clinic_->prompts.asked.size(), 1);
        QDir().rename(path + "away", path);
        QCOMPARE(captured("*"), rows);
        QCOMPARE(files(), before);
        QVERIFY(isPlain(storedPicture("1234.200405031"), Qt::red));
        QCOMPARE(patientName(chtNo), "");
    }

    void twoWorkstationsSaveAtOnce()
    {
        auto other = std::async(std::launch::async, [this] { storePictures(owner_, several(8, Qt::blue)); });
        storePictures(owner_, several(8));
        other.get();
        QCOMPARE(captured().size(), 16);
        int blue = 0;
        for (const QString &file : files()) blue += isPlain(storedPicture(file), Qt::blue);
        QCOMPARE(std::pair(blue, int(files().size())), std::pair(8, 16));
    }

    void deletes()
    {
        storePictures(owner_, {{plain(Qt::red)}, {plain(Qt::red), {}, "치아"}});
        CaptureSlots station;
        station.loadForEditing(owner_);
        station.toggle(2);
        run("create trigger kept before delete on capture begin select raise(abort, 'locked'); end");
        clinic_->prompts.answers = {Answer::Yes, Answer::No};
        station.deleteSelected();
        QVERIFY(clinic_->prompts.texts().last().contains("삭제하지 못하였습니다"));
        QVERIFY(station.at(2).isUsed() && files().size() == 2);

        run("drop trigger kept");
        clinic_->prompts.answers = {Answer::Yes};
        station.deleteSelected();
        QCOMPARE(captured(), QStringList({"1234.200405032", "20040503^1234^1"}));
        QCOMPARE(files(), {"1234.200405031"});
        storePictures(owner_, several(1)); // number 2 again
        QCOMPARE(categoryPictures("치아"), QStringList());
    }

    void aCategoryIsNoChartNumber()
    {
        storePictures({"12", {}, owner_.day}, several(2), "피부");
        storePictures({"12", {}, owner_.day}, several(1), "구강");
        storePictures({"12", {}, QDate(2005, 1, 2)}, several(1), "초음파");
        storePictures({"1234", {}, QDate(2006, 1, 2)}, {{plain(Qt::red), {}, "12"}});
        saveSmallCategory("it's", "12");
        QStringList days;
        for (const PictureDay &day : pictureDays("12")) days += day.ymd + day.category;
        QCOMPARE(days, QStringList({"20050102초음파", "20040503피부"}));
        QCOMPARE(pictureRows("12", {}).size(), 4);
        QCOMPARE(categoryPictures("12"), {"1234.200601021"});
    }

    void categoriesWithLongNames()
    {
        run("delete from {capture}");
        const QString first = "가나다라마바사아 하나", second = "가나다라마바사아 하둘",
                      small = "아주아주긴이름의 소분류";
        const auto tree = [] {
            QStringList nodes;
            for (const Category &node : categoryTree()) nodes += node.name + ':' + node.children.join(',');
            return nodes;
        };
        QVERIFY(saveLargeCategory(second) && saveLargeCategory(first) && !saveLargeCategory(" "));
        QVERIFY(saveSmallCategory(small, first) && addSmallCategory("혼자") && saveStockText(small, "정상"));
        addSmallCategory(small);
        QCOMPARE(tree(), QStringList({first + ':' + small, second + ':', "혼자:"}));
        storePictures(owner_, {{plain(Qt::red), {}, small}});

        QVERIFY(deleteCategory(Class_Capture::LargeCategory, first, {small}));
        QCOMPARE(tree(), QStringList({second + ':', "혼자:"}));
        QCOMPARE(categoryPictures(small), {"1234.200405031"});
        QCOMPARE(stockText(small), "정상");
        QCOMPARE(clinic_->prompts.texts(), QStringList());
    }

    void oneSelectionForSlotsAndBookmarks()
    {
        CaptureSlots station;
        Bookmarks bookmarks(station);
        station.take([] { return plain(Qt::red); }, true);
        bookmarks.add(several(2, Qt::blue));
        bookmarks.toggle(0);
        for (int slot : {4, 3, 2, 1}) station.toggle(slot);
        QVERIFY(!bookmarks.isSelected(0));
        bookmarks.toggle(1);
        QCOMPARE(station.selectedSlots(), QList({1, 2, 3}));
        QVERIFY(isPlain(bookmarks.compared().value(3), Qt::blue));

        station.Form_Clear2();
        station.take([] { return plain(Qt::red); }, true);
        for (int slot : {1, 5, 6}) station.toggle(slot);
        QCOMPARE(bookmarks.compared().size(), 4);
    }

    void bookmarksAndReferences()
    {
        storePictures(owner_, several(10));
        CaptureSlots station;
        Bookmarks bookmarks(station);
        bookmarks.BookMark_Search("1234", "20040503");
        QVERIFY(!bookmarks.hasNext());
        QVERIFY(bookmarks.at(1).path.endsWith(".2004050310"));

        storePictures({"1234", {}, QDate(2003, 1, 2)}, several(4, Qt::blue));
        QVERIFY(replaceFile(picturePath("1234.200301022"), "no picture"));
        bookmarks.BookMark_Search("1234", {});
        bookmarks.toggle(0);
        bookmarks.removeSelected();
        QVERIFY(bookmarks.at(0).image.isNull());
        bookmarks.toggle(2);
        bookmarks.turn(1);
        QVERIFY(isPlain(bookmarks.at(0).image, Qt::blue) && bookmarks.at(1).image.isNull());
        QVERIFY(!bookmarks.hasNext() && bookmarks.compared().isEmpty());
        bookmarks.turn(-1);
        QVERIFY(isPlain(bookmarks.at(0).image, Qt::red));

        QStringList paths;
        for (const QString &file : files()) paths += picturePath(file);
        station.loadReferences(paths);
        QCOMPARE(station.held().size(), 12);
        QVERIFY(isPlain(station.at(11).image, Qt::blue) && isPlain(station.at(12).image, Qt::red));
    }

    void strokesAreTakenBack()
    {
        Drawing drawing;
        drawing.setPicture(withEffect(plain(Qt::white), Effect::Grey));
        QList<QImage> before;
        for (const auto shape :
             {Stroke::Ellipse, Stroke::Rectangle, Stroke::Line, Stroke::Freehand, Stroke::Text}) {
            before += drawing.picture().convertToFormat(QImage::Format_RGB32);
            drawing.draw({shape, QList<QPointF>{{40, 30}, {70, 5}, {10, 10}}, Qt::red, 4, "가W"});
            QVERIFY(drawing.picture() != before.last());
        }
        QCOMPARE(before[1].pixelColor(10, 20), Qt::red); // the ellipse, drawn up and to the left
        QCOMPARE(before[1].pixelColor(25, 20), Qt::white);
        while (!before.isEmpty()) {
            drawing.undo();
            QCOMPARE(drawing.picture(), before.takeLast());
        }
        drawing.undo();
        QVERIFY(isPlain(drawing.picture(), Qt::white));
    }

    void effects()
    {
        QImage picture(3, 3, QImage::Format_RGB32);
        picture.fill(qRgb(100, 100, 100));
        picture.setPixel(1, 0, qRgb(120, 120, 120)), picture.setPixel(0, 2, qRgb(255, 0, 0));
        QCOMPARE(withEffect(picture, Effect::FlipUpDown).pixelColor(0, 0), Qt::red);
        QCOMPARE(withEffect(picture, Effect::FlipLeftRight).pixelColor(2, 2), Qt::red);
        QVERIFY(withEffect(picture, Effect::Grey).allGray());
        QCOMPARE(withEffect(picture, Effect::Sharpen).pixel(1, 1), qRgb(80, 80, 80));
        QCOMPARE(withEffect(picture, Effect::Emboss).pixel(2, 2), qRgb(128, 128, 128));
        QVERIFY(withEffect(picture, Effect::Emboss).pixel(2, 1) == qRgb(128, 128, 128) &&
                withEffect(picture, Effect::Emboss).pixel(0, 0) != qRgb(128, 128, 128));
    }

    void reports()
    {
        QList<Picture> pictures;
        for (int n = 1; n <= 4; ++n)
            pictures +=
                {QImage(clinic_->folder.filePath(QString("camera/%1.jpg").arg(n))), {}, n == 1 ? "치아" : ""};
        pictures[0].memo = QString("우측 상악 제1대구치 교합면에 우식이 보임. ").repeated(4) + "끝";
        for (int line = 1; line <= 30; ++line) pictures[2].memo += QString("소견 %1\r\n").arg(line);
        for (int places = 1; places <= 4; ++places) {
            const Printout report = pictureReport("ULTRASONOGRAPH", places, owner_, pictures);
            keepPicture(report, QString("capture-report%1").arg(places));
            const QStringList texts = report.texts(1);
            for (const char *text :
                 {"Patient Name : 홍길동    ChtNo : 1234", "Sub Title :  치아", "Report By : Dr. 김보기",
                  "보기의원   Tel : 031-555-0100   Date : 2026-03-16"})
                QVERIFY2(texts.contains(text), text);
            QCOMPARE(texts.filter("우식").size(), 2);
            QCOMPARE(texts.contains("소견 21"), places > 2);
            QVERIFY(!texts.contains("소견 22"));
            QCOMPARE(report.page(1).pictures.size(), places);
        }
        const Printout print = picturePrint(pictures + pictures + pictures + pictures + pictures);
        keepPicture(print, "capture-print");
        QVERIFY(QRectF(10, 10, 190, 277).contains(print.page(1).pictures.last().box));
    }

    void theDaysList()
    {
        const auto receive = [](int department, const char *chtNo, const char *time, int state) {
            Class_List visit;
            visit.DbPath = YearListPath(2026, Department(department));
            visit.Rec_Key = QString("20260316") + chtNo, visit.Rec_Ymd = "20260316";
            visit.Rec_Code = visit.Rec_Name = chtNo, visit.Rec_Tme = time, visit.Rec_Nw = state == 9 ? -1 : 0;
            visit.Rec_Gb(Class_List::Dept) = department, visit.Rec_Sw(Class_List::State) = state;
            QVERIFY(visit.Insert());
        };
        receive(55, "4", "08:00:00", 1), receive(1, "2", "10:00:00", 9), receive(1, "3", "09:00:00", 1);
        receive(11, "1", "11:00:00", 2);
        Settings::at(1).setSetup(Setting::DepartmentTabs, "YES");
        CaptureList list;
        list.day = "20260316";
        const auto names = [&list] {
            QString all = list.read().join("");
            for (int row = 1; row <= list.sheet.rows(); ++row) all += list.sheet.text(row, CaptureList::Name);
            return all;
        };
        QCOMPARE(names(), "132(신)4");
        list.state = 9;
        QCOMPARE(names(), "2(신)");
        list.state = 0, list.department = Department(26);
        QCOMPARE(names(), "4");
    }
};

QTEST_MAIN(TestPictures)
#include "pictures.moc"
