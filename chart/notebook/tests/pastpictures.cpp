#include "chart/notebook/frmChtSelect.h"
#include "foundation/dialogs/frmPicShow.h"
#include "foundation/records/capture.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "platform/paths.h"
#include "platform/tests/dbasefile.h"
#include "visit/panes/pastvisitlist.h"
#include "visit/panes/tests/slipdesk.h"

#include <QPainter>
#include <QSignalSpy>

class TestPastPictures : public QObject
{
    Q_OBJECT
    VisitClinic clinic_;
    QStringList unread_;

    static QString real(const QString &name) { return Paths::real("C:\\Clinic\\" + name); }
    static void set(Setting setting, const QString &text) { Settings::current().setSetup(setting, text); }

    static void draw(const QString &name, const char *format = "jpg")
    {
        QImage image(640, 480, QImage::Format_RGB32);
        image.fill(QColor(190, 110, 100));
        QPainter(&image).fillRect(220, 140, 200, 200, Qt::darkRed);
        QDir().mkpath(QFileInfo(real(name)).path());
        QVERIFY(image.save(real(name), format));
    }

    static void capture(const QString &ymd, int number, const QString &name, int naming)
    {
        Class_Capture row;
        row.Rec_Key = ymd + name;
        row.Rec_Code = "12845";
        row.Rec_Ymd = ymd;
        row.Rec_PicNo = number;
        row.Rec_PicNm = name;
        row.Rec_Naming = naming;
        row.Rec_Category = "어깨";
        QVERIFY(row.Insert());
    }

    // Of each picture its day, its caption and its file.
    QStringList pictures(const PastFilter &filter)
    {
        unread_.clear();
        QStringList found;
        for (const PastLine &line : pastVisits("12845", "20260316", filter, &unread_))
            if (line.kind == PastLine::Picture)
                found += line.ymd + ' ' + line.name + ' ' + line.path.section('/', -2);
        return found;
    }
    QStringList archived(const QString &month)
    {
        PastFilter filter;
        filter.content = PastFilter::Pictures;
        filter.withArchives = true;
        filter.month = month;
        return pictures(filter);
    }

private slots:
    void initTestCase()
    {
        Theme::apply(*qApp);
        storeEarlierVisits();
        capture("20260216", 2, "x0001", 0);
        capture("20260216", 1, "202602161", Class_Capture::underChartNo);
        capture("20251218", 1, "C0002", 0);
        capture("20250821", 1, "C0003", 0);
        draw("Image2\\12845.202602161");
        draw("Image3\\12845.202602161");
        draw("Image\\C0002.jpg");
    }

    void capturedOnes()
    {
        PastFilter filter;
        QVERIFY(pictures(filter).isEmpty());
        filter.withPictures = true;
        QCOMPARE(pictures(filter),
                 (QStringList{"20260216 Pict:어깨 Image/12845.202602161",
                              "20260216 Pict:어깨 Image/x0001.bmp", "20251218 Pict:어깨 Image/C0002.jpg"}));
        draw("Image1\\other.jpg");
        QVERIFY(pictures(filter).first().endsWith("Image2/12845.202602161"));

        set(Setting::PastVisitsWithPictures, "NO");
        QVERIFY(pictures(filter).isEmpty());
        filter.content = PastFilter::Pictures;
        QCOMPARE(pastVisits("12845", "20260316", filter).size(), 3);
        set(Setting::PastVisitsWithPictures, "YES");

        filter.content = PastFilter::All;
        const QString path = std::exchange(Settings::current().Path_ChartGrp, "C:\\Clinic\\GONE");
        QVERIFY(pictures(filter).isEmpty());
        QCOMPARE(unread_, QStringList{"화상자료"});
        QCOMPARE(pastVisits("12845", "20260316", filter).size(), pastVisits("12845", "20260316").size());
        Settings::current().Path_ChartGrp = path;

        Settings::at(2).setSetup(Setting::PictureFolder, "C:\\Clinic\\Teeth");
        filter.setup = 2;
        filter.month = "202512";
        QCOMPARE(pictures(filter), QStringList{"20251218 Pict:어깨 Teeth/C0002.jpg"});
    }

    void shownAndNeverTakenOver()
    {
        SlipDesk<frmChtSelect> desk;
        QSignalSpy taken(desk.beside, &frmChtSelect::chosen);
        desk.screen.open("12845", QDate(2026, 3, 16));
        auto *list = desk.beside->pageWidget(frmChtSelect::Past)->findChild<SheetView *>();
        QCOMPARE(list->sheet()->text(3, 2), "2026-02-16");
        QCOMPARE(list->rowHeight(3), 120);
        keepPicture(&desk, "past-pictures");

        bool shown = false;
        QTimer::singleShot(0, [&] {
            auto *viewer = qobject_cast<frmPicShow *>(QApplication::activeModalWidget());
            shown = viewer && viewer->close();
        });
        emit list->cellClicked(4, 2);
        QVERIFY(shown);
        emit list->cellClicked(5, 2); // its file is missing
        QVERIFY(clinic_.prompts.texts().last().startsWith("화상을 읽을 수 없습니다."));
        QVERIFY(taken.isEmpty());

        set(Setting::PicturesAsCaptions, "YES");
        desk.beside->read();
        QCOMPARE(list->sheet()->text(4, 2), "Pict:어깨");
        QCOMPARE(list->rowHeight(3), list->rowHeight(2));

        PastVisitList review(PastVisitList::WithoutPictures);
        review.open("12845", "20260316");
        QCOMPARE(review.findChild<SheetView *>()->sheet()->rows(), list->sheet()->rows() - 4);
    }

    void imageArchive()
    {
        QVERIFY(archived("202504").isEmpty() && unread_.isEmpty());
        set(Setting::ArchiveFolder, "C:\\Clinic\\Pacs");
        set(Setting::ArchiveImageFolder, "C:\\Clinic\\Pacs");
        for (const char *name : {"IM.001", "IM.002", "IM.003"}) draw(QString("Pacs\\") + name, "tiff");
        QVERIFY(archived("202504").isEmpty());
        QCOMPARE(unread_, QStringList{"PACS"});

        const QString table = real("Pacs\\imgdtl.dbf");
        layDbase(table,
                 {{"CHARTNO", 'C', 10},
                  {"SAVEDATE", 'D', 8},
                  {"IMGNAME", 'C', 30},
                  {"CATEGORY", 'C', 10},
                  {"COMMENT", 'C', 20}},
                 {{"12845", "20250430", "im.002", "CR", "흉부"},
                  {"12845", "20250501", "IM.003", "CR", ""},
                  {"12845", "20250430", "IM.404", "CR", ""},
                  {"12845", "20250430", "..\\Image\\C0002.jpg", "CR", ""},
                  {"77", "20250402", "IM.003", "US", ""},
                  {"12845", "20250430", "IM.001", "CR", ""}});
        const QString chest = "20250430 Pict:im.002 | CR-흉부 Pacs/IM.002";
        QCOMPARE(archived("202504"), (QStringList{"20250430 Pict:IM.001 | CR- Pacs/IM.001", chest}));
        QVERIFY(QFile::resize(table, QFileInfo(table).size() - 20));
        QCOMPARE(archived("202504"), QStringList{chest});

        set(Setting::ArchiveByResidentNumber, "yes");
        const QString resident = Visit::open("12845", "20260216").patient.Rec_Id;
        for (const char *column : {"VEK_IDNO", "IDNO"}) {
            layDbase(real("Pacs\\savedtl.dbf"), {{"CHARTNO", 'C', 10}, {column, 'C', 14}},
                     {{"12845", ""}, {"77", resident}});
            QCOMPARE(archived("202504"), QStringList{"20250402 Pict:IM.003 | US- Pacs/IM.003"});
        }
        Database(Settings::current().Path_Person, Database::Shared).run("update {person} set Id = ' '");
        QVERIFY(archived("202504").isEmpty());
    }

    void folderArchive()
    {
        set(Setting::OldArchiveFolder, "C:\\Clinic\\Films");
        for (const char *name : {"112845X\\CH031699.A", "12845x01\\CH031699.b", "12845x01\\CH031699.1",
                                 "12845x01\\CH041699.A", "12845x01\\CH031699.BMP"})
            draw(QString("Films\\") + name);
        QCOMPARE(archived("199903"), QStringList{"19990316 Xray 12845x01/CH031699.b"});
    }
};

QTEST_MAIN(TestPastPictures)
#include "pastpictures.moc"
