#pragma once
#include "foundation/dialogs/pickdialog.h"
#include "foundation/search/patientsearch.h"

class QCheckBox;
class QLineEdit;

// Finds a patient by his own or the insured person's name or number.
class frmPersonSearch : public PickDialog
{
    Q_OBJECT
public:
    explicit frmPersonSearch(QWidget *parent = nullptr, const QString &name = {}); // searched at once
    bool hasFound() const { return !found_.isEmpty(); }
    const PatientSearch::Patient &picked() const { return found_[pickedRow()]; }

    static bool findsSimilarNames(); // as the user left it last
    static QList<QStringList> rowsOf(const QList<PatientSearch::Patient> &patients);

private:
    void search() override;
    void done(int result) override;

    const PatientSearch patients_;
    QList<PatientSearch::Patient> found_;
    std::array<QLineEdit *, 5> texts_; // by PatientSearch::By
    QCheckBox *similar_;
};
