#pragma once
#include "chart/close/frmPrice.h"

#include <QApplication>
#include <QTimer>

// Saves while a doctor does this in the dialog.
inline bool saveInDialog(Visit &visit, VisitClose &close, const std::function<void(frmPrice *)> &doctor,
                         const SaveRequest &request = {})
{
    QTimer look;
    QObject::connect(&look, &QTimer::timeout, [&] {
        auto *dialog = qobject_cast<frmPrice *>(qApp->activeModalWidget());
        if (!dialog || !dialog->isActiveWindow()) return;
        look.stop();
        doctor(dialog);
        if (dialog->isVisible()) dialog->close(); // it went wrong
    });
    look.start(5);
    return saveVisit(visit, close, request).stored;
}
