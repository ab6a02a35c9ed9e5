#pragma once
#include "look/workdialog.h"
#include "platform/printing/formgrid.h"

class QComboBox;
class QTableWidget;

// Lays out the record sheet. Texts are typed into the cells, columns and rows are drawn by their heads, and
// the lists act on the current cell.
class FrmPrint : public WorkDialog
{
    Q_OBJECT
public:
    explicit FrmPrint(QWidget *parent = nullptr);
    void reject() override;

private:
    QWidget *makeLists();
    void makeGrid();
    void showSheet(const FormGrid &sheet);
    void showCell(int row, int column);
    void showCurrent();
    void change(const std::function<void(FormGrid::Cell &)> &how);
    void loadChosen();

    FormGrid sheet_;
    QStringList saved_; // its lines when it was opened or last saved
    QTableWidget *grid_;
    QComboBox *font_, *style_, *size_, *keyword_;
};
