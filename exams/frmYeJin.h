#pragma once
#include "exams/patientdialog.h"
#include "platform/sheet.h"

class SheetView;

// "예진등록": the patient's answers of the day. Each is stored at once; one that can't be stays in red.
class frmYeJin : public PatientDialog
{
    Q_OBJECT
public:
    frmYeJin(const ExamPatient &patient, const Class_Setup &department, QWidget *parent); // throws DbError
    void done(int result) override;
    bool hasStored() const { return hasStored_; }

private:
    void store(int row);

    const Class_Setup &department_; // in whose charts they stand
    QStringList stored_;            // as they are shown, without their mark
    Sheet sheet_;
    SheetView *view_;
    bool hasStored_ = false;
};
