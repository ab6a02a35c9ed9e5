#pragma once
#include "chart/close/printplan.h"

#include <QWidget>

class QCheckBox;
class QComboBox;
class QTabWidget;

// Where the printouts of a visit go: by an arrangement of printers, or each to its own. The tab in front
// counts.
class PrinterPanel : public QWidget
{
public:
    explicit PrinterPanel(const PrintChoices &choices);
    PrintChoices choices() const;

private:
    QWidget *arrangementTab();
    QWidget *singleTab();
    QLayout *options();
    // Each keeps its member of the choices up to date.
    QComboBox *list(const QStringList &texts, int &index);
    QCheckBox *check(const QString &text, bool &on);

    PrintChoices choices_;
    PortChoice singlePrescription_; // the second tab has a list of its own
    QTabWidget *tabs_;
};
