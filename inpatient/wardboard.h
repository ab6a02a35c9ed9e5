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
    int rowOf(const QString &chtNo) const;         // 0: in no bed
    QString caption() const;                       // with the free beds
    QString troubleOf(const QString &chtNo) const; // why he or another isn't in the bed that was entered
    Printout printout() const;

    void beginSetup(); // from the beds as they are stored now
    bool isInSetup() const { return isInSetup_; }
    void store(int row, int column); // what was typed: a stored bed's note at once, the rest with the layout
    bool isLayoutTyped() const;      // and not saved
    void saveLayout();

    Sheet sheet;
    bool ownOnly = false; // another doctor's patient takes a bed, but isn't named

private:
    void showBeds(bool forSetup);
    void nameTrouble(const Admission &stay, const Admission &there);
    Bed typedBed(int row) const;

    QList<Bed> beds_; // as stored
    std::optional<int> free_;
    QHash<QString, QString> troubles_; // by chart number
    bool isInSetup_ = false;
};
