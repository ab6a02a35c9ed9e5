#pragma once
#include "foundation/records/admission.h"
#include "platform/printing/printout.h"
#include "platform/sheet.h"

// The ward's beds, a row each, with whoever lies in them. In its setup the same sheet is typed into, and
// becomes the ward when it is saved. What fails is a DbError.
class WardBoard
{
public:
    enum Column { Room = 1, BedName, Patient, Admitted, Doctor, Nurse, Insurance, ChtNo, FirstNote };

    WardBoard();

    void load(); // beds and patients; it ends a setup
    void showPatients();
    int rowOf(const QString &chtNo) const; // 0: in no bed
    QString caption() const;               // with the free beds
    Printout printout() const;

    void beginSetup(); // from the beds as they are stored now
    bool isInSetup() const { return isInSetup_; }
    void store(int row, int column); // what was typed: a stored bed's note at once, the rest with the layout
    void saveLayout();

    Sheet sheet;
    bool ownOnly = false; // another doctor's patient takes a bed, but isn't named

private:
    void showBeds(bool forSetup);
    Bed typedBed(int row) const;

    QList<Bed> beds_; // as stored
    std::optional<int> free_;
    bool isInSetup_ = false;
};
