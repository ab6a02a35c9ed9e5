#pragma once
#include "foundation/dialogs/pickdialog.h"
#include "foundation/search/diseasesearch.h"

class QCheckBox;
class QLineEdit;
class QTreeWidget;

// Finds a diagnosis by code, name or its place in the classification.
class frmDisSearch : public PickDialog
{
    Q_OBJECT
public:
    explicit frmDisSearch(QWidget *parent = nullptr, const QString &name = {});
    QString picked() const { return found_[pickedRow()].typedCode(); } // its code, as the clinic types it

private:
    void search() override;
    void fillTree();

    const DiseaseSearch diseases_;
    QList<DiseaseSearch::Disease> found_;
    QTreeWidget *tree_;
    QLineEdit *code_, *name_;
    QCheckBox *korean_;
};
