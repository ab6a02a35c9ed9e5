#pragma once
#include "exams/patientdialog.h"
#include "visit/records/measurement.h"

// "성장그라프": the patient's heights and weights over his age.
class FrmGrowth : public PatientDialog
{
    Q_OBJECT
public:
    FrmGrowth(const ExamPatient &patient, const QList<Measurement> &days, QWidget *parent);

    // Age in years and value, the youngest first. None when his birthday can't be told.
    static QList<QPointF> curve(const ExamPatient &patient, const QList<Measurement> &days,
                                Measurement::What what);
};
