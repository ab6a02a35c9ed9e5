#pragma once
#include "claims/diskette/diskettes.h"
#include "platform/sheet.h"

#include <QWidget>

class ClaimScreen;
class CodeCombo;
class MonthChoice;
class Pane;
class QButtonGroup;
class QLineEdit;

// Below the diskette screen: copies the files of a month, one diskette at a time, and prints the labels.
class DisketteBand : public QWidget
{
    Q_OBJECT
public:
    explicit DisketteBand(const ClaimScreen &screen); // on which the department is chosen
    void ListBuiltDiskFiles();

private:
    Pane *copyPane();
    Pane *labelPane();
    BuiltDiskFiles built() const;
    Diskette disketteAt(int row, int column) const;
    void copy(int row, int column);
    void printLabels(const std::function<void(const QList<Diskette> &)> &print, const QString &done);

    const ClaimScreen &screen_;
    MonthChoice *month_;
    CodeCombo *ComboCopy;
    QButtonGroup *GuBunOption, *DriveOption, *LabelRibbon, *port_;
    QLineEdit *DriveText;
    Sheet CopySpread, labellist;
    QList<Diskette> labels_; // the rows of labellist
};
