#pragma once
#include "foundation/department.h"
#include "foundation/records/admission.h"
#include "platform/sheet.h"

#include <QMap>

struct WardPatient {
    QString chtNo = {}, name = {};
};

// A patient's admissions: a field in each row, and in column n his admission number n. A few columns more
// are empty, and the first entry in one of them admits him.
//
// Whatever is stored or refused (a Failure), the sheet then shows what the records hold.
class AdmissionSheet
{
public:
    enum Row { Kind = 1, Admitted, Left, Room = 11, BedName, ClaimMonth = 15, Doctor = 18, Discharged, Dept };

    AdmissionSheet();

    void load(const WardPatient &patient);
    const WardPatient &patient() const { return patient_; }
    std::optional<Admission> admission(int number) const;
    int last() const { return records_.isEmpty() ? 0 : records_.lastKey(); }

    // Only this field of the record, so that what another workstation entered meanwhile stays. False when it
    // entered something there: told of it, the user may type hers again.
    bool store(int row, int number);
    void copy(int from, int to);
    void remove(int number); // not while money is left under it

    Sheet sheet;

private:
    void change(int number, const std::function<void(Admission &)> &edit);
    void show();

    WardPatient patient_;
    QMap<int, Admission> records_;
    int unclaimed_ = 0; // the admission whose last period wasn't claimed, as the user has said
};

QString departmentText(Department department); // "01.내과"
