#pragma once
#include "platform/sheet.h"
#include "visit/records/usagecodes.h"

#include <QWidget>

class QLabel;
class SheetView;

// The pages of the usage picker for drugs.

// A usage put together from the clinic's lists, or one of its ready combinations. A letter or digit goes to
// its line in a list, Enter on to the next list.
class UsagePage : public QWidget
{
    Q_OBJECT
public:
    explicit UsagePage(const QString &code);

    QString code() const; // "31023", empty when nothing is chosen
    void readLists();

signals:
    void chosen(const QString &code);

protected:
    void showEvent(QShowEvent *) override;

private:
    static constexpr int positions = 5;
    void readMemos();
    void showMemos();
    void showCode();
    void follow(int row);
    void takeMemo(int row);
    void removeMemo();
    void storeMemo();

    QString keys_; // one of each list
    Sheet lists_[positions], memoSheet_;
    SheetView *views_[positions], *memoView_;
    QLabel *code_;
    UsageMemos memos_;
    QStringList removed_; // since they were saved
    bool filling_ = false;
};

// The lines of the lists themselves.
class UsageFilesPage : public QWidget
{
    Q_OBJECT
public:
    UsageFilesPage();
    void save();

signals:
    void saved();

private:
    void read();

    UsageFiles files_;
    Sheet sheet_;
};
