#include "capture/report.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/linefile.h"
#include "platform/paths.h"

static const double left = 20, width = 170; // of what is printed, in millimetres
static const int findingsLines = 23, lineBytes = 96;

// Findings are typed without line ends as often as with them; a long line goes on in the next.
static QStringList linesOf(const QList<Picture> &pictures)
{
    QStringList lines;
    for (const Picture &picture : pictures) {
        if (picture.memo.trimmed().isEmpty()) continue;
        for (QString line : picture.memo.trimmed().remove('\r').split('\n')) {
            while (ByteLen(line) > lineBytes && lines.size() < findingsLines) {
                qsizetype fits = 1;
                while (ByteLen(QStringView(line).left(fits + 1)) <= lineBytes) ++fits;
                const qsizetype blank = line.lastIndexOf(' ', fits), end = blank > 0 ? blank : fits;
                lines += line.left(end);
                line = line.mid(end).trimmed();
            }
            lines += line;
        }
    }
    return lines.mid(0, findingsLines);
}

// With the caption below it.
static QRectF placeOf(int picture, int places)
{
    const int columns = places > 1 ? 2 : 1, rows = places > 2 ? 2 : 1;
    const double across = (width + 4) / columns, down = places == 2 ? 76 : 120.0 / rows;
    return {left + picture % columns * across, 39 + picture / columns * down, across - 4, down - 1};
}

Printout pictureReport(const QString &title, int places, const PictureOwner &owner,
                       const QList<Picture> &pictures)
{
    Printout page("Report");
    const auto rule = [&page](double y, double strength) {
        page.line({left, y}, {left + width, y}, strength);
    };
    page.text({left, 14, width, 12}, title, {.size = 20, .bold = true, .place = Qt::AlignCenter});
    rule(36, 0.5);
    const double report = placeOf(places - 1, places).bottom() + 2;
    page.text({left, report, 40, 7}, "[Report]", {.size = 11, .bold = true});
    rule(report + 7.5, 0.2);
    rule(278, 0.5);
    if (pictures.isEmpty()) return page;

    page.text({left, 28, width, 7}, QString("Patient Name : %1    ChtNo : %2").arg(owner.name, owner.chtNo),
              {.size = 11});
    const QList<Picture> shown = pictures.mid(0, places);
    for (int i = 0; i < shown.size(); ++i) {
        const QRectF place = placeOf(i, places);
        page.picture(place.adjusted(0, 0, 0, -6), shown[i].image);
        page.text(place.adjusted(0, place.height() - 5.5, 0, 0), "Sub Title :  " + shown[i].title,
                  {.size = 9, .place = Qt::AlignCenter});
    }
    page.text({left + 40, report, width - 40, 7}, "Report By : Dr. " + Setup(Setting::DoctorName),
              {.place = Qt::AlignRight | Qt::AlignVCenter});
    double y = report + 9.5;
    for (const QString &line : linesOf(shown)) {
        page.text({left, y, width, 4.6}, line, {.size = 9.5});
        y += 4.6;
    }
    page.text(
        {left, 279, width, 7},
        QString("%1   Tel : %2   Date : %3")
            .arg(Setup(Setting::ClinicName), Setup(Setting::Telephone), Clock::today().toString(Qt::ISODate)),
        {.place = Qt::AlignCenter});
    return page;
}

Printout picturePrint(const QList<Picture> &pictures)
{
    Printout page("화상");
    for (int i = 0; i < pictures.size(); ++i)
        page.picture({13.5 + i % 4 * 46.5, 20.0 + i / 4 * 52, 43.5, 46}, pictures[i].image);
    return page;
}

static QString titleFile() { return Paths::inProgram("capture_report.ini"); }

QString reportTitle() { return readLines(titleFile(), {"ULTRASONOGRAPH"}).first().trimmed(); }

void keepReportTitle(const QString &title) { writeLines(titleFile(), {title.trimmed()}); }
