#pragma once
#include "capture/store.h"
#include "platform/printing/printout.h"

// One page with places for one to four pictures, and their findings below. Without pictures it is the empty
// form.
Printout pictureReport(const QString &title, int places, const PictureOwner &owner,
                       const QList<Picture> &pictures);

// The pictures alone, four in a row.
Printout picturePrint(const QList<Picture> &pictures);

// Each workstation has its own title for its reports.
QString reportTitle();
void keepReportTitle(const QString &title);
