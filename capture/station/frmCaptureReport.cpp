#include "capture/station/frmCaptureReport.h"

#include "capture/report.h"
#include "foundation/dialogs/frmSpreadPreview.h"
#include "look/picturebox.h"
#include "platform/prompts.h"

#include <QPainter>
#include <QScreen>
#include <QTabBar>

frmCaptureReport::frmCaptureReport(const PictureOwner &owner, const QList<Picture> &pictures, QWidget *parent)
    : Dialog("Report", parent), owner_(owner), pictures_(pictures.mid(0, 4)), title_(reportTitle()),
      layouts_(new QTabBar), page_(new PictureBox)
{
    for (int places = 1; places <= 4; ++places) layouts_->addTab(QString("Report %1").arg(places));
    layouts_->setCurrentIndex(qMax(0, int(pictures_.size()) - 1));
    page_->setToolTip("오른쪽 단추: 제목 바꾸기");
    body()->addWidget(layouts_);
    body()->addWidget(page_, 1);
    addMain("Printing....", [this] { frmSpreadPreview(report(), this).exec(); });
    addWayOut("Close (Esc)");
    const int height = screen()->availableGeometry().height() - 48;
    resize((height - 116) * 210 / 297 + 32, height);

    connect(layouts_, &QTabBar::currentChanged, this, &frmCaptureReport::showReport);
    connect(page_, &PictureBox::rightClicked, this, &frmCaptureReport::changeTitle);
    connect(this, &QDialog::finished, this, [this] { keepReportTitle(title_); });
    showReport();
}

Printout frmCaptureReport::report() const
{
    const int places = layouts_->currentIndex() + 1;
    return pictureReport(title_, places, owner_, places == pictures_.size() ? pictures_ : QList<Picture>());
}

void frmCaptureReport::showReport()
{
    const int dotsPerMm = 5;
    const Printout printout = report();
    QImage page((printout.paper() * dotsPerMm).toSize(), QImage::Format_RGB32);
    page.fill(Qt::white);
    QPainter painter(&page);
    printout.paint(painter, 1, dotsPerMm);
    painter.end();
    page_->setPicture(page);
}

void frmCaptureReport::changeTitle()
{
    const QString title =
        askText("변경 할 제목을 입력하세요", "소견서 타이틀", title_).value_or("").trimmed();
    if (title.isEmpty()) return;
    title_ = title;
    showReport();
}
