#pragma once
#include "visit/prints/prescriptionpaper.h"
#include "visit/saving/prescription.h"

// A prescription as the desk finds it in the tables, to send it to a pharmacy or print it again. What can't
// be read or written is a Failure.
class DeskPrescription
{
public:
    // Unsent ones first, then the sent ones from the latest on.
    static QList<PrescriptionHead> ofDay(int setup, const QString &ymd, bool sentToo);
    // The listed one as it is now: the doctor may have issued it again, or taken it back.
    static DeskPrescription read(int setup, const PrescriptionHead &listed);

    const PrescriptionPaper &paper() const { return paper_; }
    QString message() const; // its head and lines as the pharmacy reads them: fields between "^"
    void markSent() const;   // refused when the tables hold another by now

private:
    DeskPrescription(const Database &prescriptions, int setup, const PrescriptionHead &listed);
    void fillPaper();

    int setup_;
    PrescriptionHead head_;
    PrescriptionPaper paper_;
    QList<bool> compounded_; // of each line: made up from raw materials
};
