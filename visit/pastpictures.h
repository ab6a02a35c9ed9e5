#pragma once
#include "visit/pastvisits.h"

// A patient's pictures of these months (YYYYMM, newest first): those captured in the clinic and, when wanted,
// those in the two archives of its imaging program. Each source is read once for all months; one that can't
// be read is left out, and named in `unread`. The files themselves are not opened.
QList<PastLine> pastPictures(const QString &chtNo, const QStringList &months, bool withArchives,
                             QStringList *unread);
