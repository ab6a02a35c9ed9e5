// What the user of the capture station waits for, with 200,000 rows in the table.

#include "capture/captureslots.h"
#include "capture/categories.h"
#include "capture/station/drawingview.h"
#include "foundation/tests/sampleclinic.h"
#include "look/theme.h"
#include "platform/paths.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QRandomGenerator>
#include <QTest>
#include <sqlite3.h>

static double milliseconds(int times, const std::function<void()> &work)
{
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < times; ++i) work();
    return double(timer.nsecsElapsed()) / 1e6 / times;
}

static void compare(const char *what, const char *sql, const std::function<void()> &work)
{
    const QByteArray path = Paths::database(Class_Capture().DbPath).toUtf8();
    const double ours = milliseconds(200, work),
                 plain = milliseconds(200, [&] {
                     sqlite3 *database = nullptr;
                     sqlite3_open_v2(path, &database, SQLITE_OPEN_READONLY, nullptr);
                     sqlite3_exec(
                         database, sql, [](void *, int, char **, char **) { return 0; }, nullptr, nullptr);
                     sqlite3_close(database);
                 });
    std::printf("%-44s %8.2f ms, plain SQLite %.2f ms, ratio %.1f\n", what, ours, plain, ours / plain);
}

static QImage photograph(const QImage &small, const QSize &size)
{
    QImage image = small.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    QRandomGenerator noise(1);
    auto *pixels = reinterpret_cast<QRgb *>(image.bits());
    for (int n = 0; n < size.width() * size.height(); ++n) pixels[n] ^= noise() & 0x070707;
    return image;
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication app(argc, argv);
    Theme::apply(app);
    const SampleClinic clinic;
    // 1,000 patients with 100 pictures on 25 days, each picture under one of 200 categories.
    Database(Class_Capture().DbPath, Database::Shared)
        .run("with recursive n(i) as (select 0 union all select i + 1 from n where i < 99999), "
             "p(c, d, no) as (select i / 4 % 1000, 20250101 + i / 4000, i % 4 + 1 from n) "
             "insert into {capture} (Key, code, ymd, picno, picnm, tn3, tt1) "
             "select d || '^' || c || '^' || no, c, d, no, d || no, 9, 'title' from p union all "
             "select c || '.' || d || no, 'title' || (c % 200), d, 0, d || no, 9, ' ' from p");
    compare("a patient's 25 days", "select ymd, tt1 from capture where code = '500' order by ymd desc, picno",
            [] { pictureDays("500"); });
    compare("a category's 500 pictures",
            "select Key, picnm, tn3 from capture where code = 'title7' and tn1 = 0",
            [] { categoryPictures("title7"); });

    const auto show = [](const char *what, double time) { std::printf("%-44s %8.2f ms\n", what, time); };
    const QImage small(clinic.folder.filePath("camera/2.jpg"));
    const QList<Picture> eight(8, {photograph(small, {1920, 1080})});
    show("saving eight pictures of 1920 x 1080", milliseconds(3, [&] {
             storePictures({"500", {}, Clock::today()}, eight);
         }));

    CaptureSlots station;
    Bookmarks bookmarks(station);
    PictureBox box;
    box.resize(110, 100);
    show("a page of ten such bookmarks", milliseconds(3, [&] {
             bookmarks.BookMark_Search("500", {});
             for (int n = 0; n < Bookmarks::boxes; ++n) box.setPicture(bookmarks.at(n).image), box.grab();
         }));

    DrawingView view;
    view.resize(1060, 920);
    view.show();
    view.load(photograph(small, {2480, 3508}));
    view.setTool(DrawingView::Freehand);
    view.penColour = Qt::red;
    QApplication::processEvents();
    QTest::mousePress(&view, Qt::LeftButton, {}, {300, 300});
    int step = 0;
    show("one of 300 freehand steps on A4 at 300 dpi", milliseconds(300, [&] {
             ++step;
             const QPointF point(300 + step, 300 + step % 40);
             QMouseEvent move(QEvent::MouseMove, point, point, Qt::NoButton, Qt::LeftButton, {});
             QApplication::sendEvent(&view, &move);
             QApplication::processEvents();
         }));
    show("letting the button go", milliseconds(1, [&] {
             QTest::mouseRelease(&view, Qt::LeftButton, {}, {600, 320});
             QApplication::processEvents();
         }));
}
