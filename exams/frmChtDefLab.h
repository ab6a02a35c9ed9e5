#pragma once
#include "exams/exampane.h"
#include "platform/sheet.h"
#include "visit/records/measurement.h"

class SheetView;

// "기초검사": height and weight, a row a date and the newest first. The visit's day always has its row.
class frmChtDefLab : public ExamPane
{
    Q_OBJECT
public:
    enum Column { Day = 1, Height, Weight };
    frmChtDefLab();

    const QList<Measurement> &measurements() const { return days_; }

private:
    void read() override;
    void store(SheetView &view, int row, int column);

    QList<Measurement> days_;
    Sheet sheet_;
};
