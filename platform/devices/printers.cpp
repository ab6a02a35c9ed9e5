#include "platform/devices/printers.h"

#include "platform/bytetext.h"
#include "platform/devices/workstation.h"
#include "platform/failure.h"
#include "platform/paths.h"

#include <QBuffer>
#include <QDir>
#include <QFileInfo>
#include <QPainter>
#include <QPdfWriter>
#include <QPrinter>
#include <QPrinterInfo>
#include <QProcess>
#include <QRegularExpression>
#include <csignal>

static const int waitForPrinter = 10000; // milliseconds

template <class Device> static void draw(const Printout &printout, Device &device)
{
    device.setPageSize(QPageSize(printout.paper(), QPageSize::Millimeter));
    device.setPageOrientation(printout.landscape() ? QPageLayout::Landscape : QPageLayout::Portrait);
    device.setPageMargins(QMarginsF());
    QPainter painter;
    bool going = painter.begin(&device);
    for (int page = 1; going && page <= printout.pages(); ++page) {
        if (page > 1) going = device.newPage();
        if (going) printout.paint(painter, page, device.resolution() / 25.4);
    }
    if (!going || !painter.end())
        throw Failure(QString("'%1' 출력을 하지 못하였습니다.").arg(printout.title()));
}

static QByteArray pdfOf(const Printout &printout)
{
    QBuffer pdf;
    pdf.open(QBuffer::WriteOnly);
    QPdfWriter writer(&pdf);
    writer.setTitle(printout.title());
    writer.setResolution(600);
    draw(printout, writer);
    return pdf.data();
}

static void writeFile(const QString &path, const QByteArray &text)
{
    QFile file(path);
    if (!file.open(QFile::WriteOnly) || file.write(text) != text.size() || !file.flush())
        throw Failure(QString("'%1' 프린터를 확인하세요.").arg(path));
}

void writePdf(const Printout &printout, const QString &path) { writeFile(path, pdfOf(printout)); }

// ---- the system's own

#ifndef Q_OS_WIN
// A printer that is off or without paper keeps its writer waiting, so that is another process, which has an
// end.
static void feed(const QString &program, const QStringList &arguments, const QString &output,
                 const QByteArray &text)
{
    std::signal(SIGPIPE, SIG_IGN); // it may refuse its text, and a scanner's driver has set this back
    QProcess process;
    if (!output.isEmpty()) process.setStandardOutputFile(output);
    process.start(program, arguments);
    process.write(text);
    process.closeWriteChannel();
    if (!process.waitForFinished(waitForPrinter) || process.exitStatus() != QProcess::NormalExit ||
        process.exitCode())
        throw Failure(
            QString("'%1' 프린터를 확인하세요. %2")
                .arg(arguments.value(1, output), QString::fromLocal8Bit(process.readAllStandardError()))
                .trimmed());
}
#endif

namespace
{
class SystemPrinters : public Printers
{
    void print(const Printout &printout, const QString &chosen) override
    {
        const QString name = chosen.isEmpty() ? QPrinterInfo::defaultPrinterName() : chosen;
        if (name.isEmpty()) throw Failure("기본 프린터가 없습니다. 프린터를 확인하세요.");
#ifdef Q_OS_WIN
        const QPrinterInfo info = QPrinterInfo::printerInfo(name);
        if (info.isNull()) throw Failure(QString("'%1' 프린터를 확인하세요.").arg(name));
        QPrinter printer(info, QPrinter::HighResolution);
        printer.setDocName(printout.title());
        printer.setFullPage(true);
        draw(printout, printer);
#else
        // A QPrinter says nothing when CUPS refuses its pages. Without the size of their paper it moves or
        // scales them.
        const QString paper = QPageSize(printout.paper(), QPageSize::Millimeter).key();
        feed("lp", {"-d", name, "-t", printout.title(), "-o", "media=" + paper}, {}, pdfOf(printout));
#endif
    }

    void printRaw(const QString &port, const QByteArray &text) override
    {
        static const QRegularExpression parallel("^LPT([1-9])[.:]?$",
                                                 QRegularExpression::CaseInsensitiveOption);
        const auto lpt = parallel.match(port.trimmed());
        const QString own =
            lpt.hasMatch() ? Workstation::value("Printers", "LPT" + lpt.captured(1)) : QString();
        const QString name = own.isEmpty() ? port.trimmed() : own;
        const bool isFile = name.contains('/') || name.contains('\\');
#ifdef Q_OS_WIN
        if (lpt.hasMatch() && own.isEmpty()) return writeFile("\\\\.\\LPT" + lpt.captured(1), text);
        writeFile(isFile ? name : "\\\\localhost\\" + name, text); // a shared printer is written like a file
#else
        QString path = Paths::real(name);
        if (lpt.hasMatch() && own.isEmpty()) path = QString("/dev/usb/lp%1").arg(lpt.captured(1).toInt() - 1);
        const bool isDevice = path.startsWith("/dev/") && !path.startsWith("/dev/shm/"); // files in memory
        if (isDevice && QFileInfo::exists(path)) return feed("cat", {}, path, text);
        if (isDevice) throw Failure(QString("'%1' 프린터를 확인하세요.").arg(path));
        isFile ? writeFile(path, text) : feed("lp", {"-d", name, "-o", "raw"}, {}, text);
#endif
    }
};
} // namespace

// ---- files in their place

QString FilePrinters::next(const QString &name) const
{
    QDir().mkpath(folder_);
    int number = 1;
    for (const QString &file : QDir(folder_).entryList(QDir::Files))
        number = std::max(number, file.section(' ', 0, 0).toInt() + 1);
    QString safe = name;
    safe.replace(QRegularExpression("[\\\\/:*?\"<>|.]"), " ");
    return QString("%1/%2 %3").arg(folder_, zeroPadded(number, 4), safe.trimmed());
}

void FilePrinters::print(const Printout &printout, const QString &)
{
    writePdf(printout, next(printout.title()) + ".pdf");
}

void FilePrinters::printRaw(const QString &port, const QByteArray &text)
{
    writeFile(next(port) + ".txt", text);
}

// ---- the ones in use

static Printers *inUse = nullptr;
static QString chosen;

Printers &Printers::current()
{
    static SystemPrinters system;
    return inUse ? *inUse : system;
}

void Printers::set(Printers *printers) { inUse = printers; }
void Printers::choose(const QString &printer) { chosen = printer; }

void print(const Printout &printout) { Printers::current().print(printout, chosen); }
void printRaw(const QString &port, const QByteArray &text) { Printers::current().printRaw(port, text); }
