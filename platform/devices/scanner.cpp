#include "platform/devices/scanner.h"

static const char noScanner[] = "스캐너를 찾을 수 없습니다.";

#ifdef Q_OS_WIN

QImage scanPage(const std::function<bool(int)> &) { throw Failure(noScanner); }

#else

#include <QDeadlineTimer>
#include <QScopeGuard>
#include <atomic>
#include <cstring>
#include <future>
#include <sane/sane.h>
#include <thread>

using namespace std::chrono_literals;

namespace
{
// Between the thread that waits for the scanner and the one that keeps the window alive.
struct Watch {
    std::atomic<int> percent = 0;
    std::atomic<bool> stopped = false;
};
} // namespace

static void check(SANE_Status status)
{
    if (status != SANE_STATUS_GOOD) throw ScanError(status, sane_strstatus(status));
}

static QByteArray readFrame(SANE_Handle scanner, const SANE_Parameters &form, Watch &watch)
{
    const qint64 expected = qint64(form.lines) * form.bytes_per_line; // below 0 for a hand scanner
    QByteArray bytes;
    SANE_Byte part[32768];
    while (!watch.stopped) {
        SANE_Int length = 0;
        const SANE_Status status = sane_read(scanner, part, sizeof part, &length);
        if (status == SANE_STATUS_EOF) break;
        check(status);
        bytes.append(reinterpret_cast<const char *>(part), length);
        if (expected > 0) watch.percent = int(qMin(bytes.size() * 100 / expected, qint64(100)));
    }
    return bytes;
}

// The n-th value of a line, from 0 to 255.
static int sample(const uchar *line, int n, const SANE_Parameters &form)
{
    if (form.depth == 8) return line[n];
    if (form.depth == 16) {
        quint16 value;
        std::memcpy(&value, line + 2 * n, 2);
        return value >> 8;
    }
    // Eight pixels a byte. Colours take turns byte by byte; without colour a set bit is black.
    const int colours = form.format == SANE_FRAME_RGB ? 3 : 1, x = n / colours;
    const bool isSet = line[x / 8 * colours + n % colours] & (0x80 >> x % 8);
    return isSet == (form.format == SANE_FRAME_GRAY) ? 0 : 255;
}

// A frame is the whole page, or one of its three colours.
static void addFrame(QImage &page, const QByteArray &bytes, const SANE_Parameters &form)
{
    const int lines = form.bytes_per_line > 0 ? int(bytes.size() / form.bytes_per_line) : 0;
    if (page.isNull()) {
        page = QImage(form.pixels_per_line, lines, QImage::Format_RGB888);
        page.fill(Qt::white);
    }
    const int width = qMin(form.pixels_per_line, page.width());
    for (int y = 0; y < qMin(lines, page.height()); ++y) {
        const auto *from = reinterpret_cast<const uchar *>(bytes.data()) + qsizetype(y) * form.bytes_per_line;
        uchar *to = page.scanLine(y);
        for (int n = 0; n < 3 * width; ++n)
            if (form.format == SANE_FRAME_RGB)
                to[n] = uchar(sample(from, n, form));
            else if (form.format == SANE_FRAME_GRAY || form.format == SANE_FRAME_RED + n % 3)
                to[n] = uchar(sample(from, n / 3, form));
    }
}

static QImage scan(Watch &watch)
{
    check(sane_init(nullptr, nullptr));
    const auto leave = qScopeGuard(sane_exit);
    const SANE_Device **devices = nullptr;
    check(sane_get_devices(&devices, SANE_FALSE));
    if (!devices[0]) throw Failure(noScanner);
    SANE_Handle scanner = nullptr;
    check(sane_open(devices[0]->name, &scanner));
    const auto close = qScopeGuard([scanner] {
        // Drivers kill their reading thread wherever it is, and then hang if it has only just begun.
        std::this_thread::sleep_for(200ms);
        sane_cancel(scanner);
        sane_close(scanner);
    });

    QImage page;
    SANE_Parameters form{};
    while (!form.last_frame && !watch.stopped) {
        check(sane_start(scanner));
        check(sane_get_parameters(scanner, &form));
        if (form.format > SANE_FRAME_BLUE) check(SANE_STATUS_UNSUPPORTED);
        addFrame(page, readFrame(scanner, form, watch), form);
    }
    if (watch.stopped) return {};
    if (page.isNull()) check(SANE_STATUS_NO_DOCS);
    return page;
}

// A driver that hangs is left behind when the user stops it: the program holds pictures that aren't saved.
QImage scanPage(const std::function<bool(int)> &goOn)
{
    static std::atomic<bool> isAtWork = false;
    if (isAtWork.exchange(true)) throw Failure("스캐너가 응답하지 않습니다. 프로그램을 다시 시작하세요.");
    const auto watch = std::make_shared<Watch>();
    watch->stopped = !goOn(0);
    std::packaged_task<QImage()> task([watch] {
        const auto done = qScopeGuard([] { isAtWork = false; });
        return scan(*watch);
    });
    std::future<QImage> page = task.get_future();
    std::thread(std::move(task)).detach();

    QDeadlineTimer patience(QDeadlineTimer::Forever);
    while (page.wait_for(20ms) != std::future_status::ready) {
        if (!goOn(watch->percent)) watch->stopped = true;
        if (watch->stopped && patience.isForever()) patience.setRemainingTime(10s);
        if (patience.hasExpired()) return {};
    }
    return page.get();
}

#endif
