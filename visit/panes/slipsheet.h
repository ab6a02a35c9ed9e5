#pragma once
#include "platform/sheet.h"
#include "visit/routines.h"

// The orders of a visit as the doctor's grid shows them. Row 1 is the head of the visit; an order has the row
// that it has in the visit. Columns beyond those in which she types tell what the fee and drug master says.
class SlipSheet : public Sheet
{
    Q_OBJECT
public:
    explicit SlipSheet(const Visit &visit);

    // What has changed since, and the row in which something was typed, whatever came of it.
    void refresh(int typedRow = 0);
    // Before that: the keys are in this row. When it was free and an order has come there, it moves on.
    void keepFree(int row);

    // Without a patient the head names the routine whose orders are shown. From the next refresh on.
    void setRoutine(const Routine &routine) { routine_ = routine; }

    QVariant data(const QModelIndex &index, int role) const override;

private:
    void show(int row);
    QString tip(int row, int column) const;
    QString filmText(const OrderLine &line) const;

    const Visit &visit_;
    Routine routine_;
    QList<OrderLine> shown_; // by row, from 1
};
