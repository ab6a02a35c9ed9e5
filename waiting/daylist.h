#pragma once
#include "foundation/department.h"
#include "platform/database.h"
#include "platform/sheet.h"

#include <QObject>
#include <QSet>
#include <QTimer>
#include <array>

struct WaitPayMessage;

// One line of a day's list.
struct DayRow {
    QString database; // where the visit or appointment stands
    int source = 0;   // and its place among those that the list reads
    QString chartNo, name, residentNumber;
    QString time; // HH:MM:SS
    Department department;
    int room = 0, examKind = 0;
    int state = 0;            // ListState
    bool firstVisit = false;  // the patient was registered with this visit
    bool appointment = false; // not here yet
    QString mark;             // why he waits: "1_P", "L->"
    bool paid = false;
    int amount = 0;             // for the desk to take
    std::optional<qint64> debt; // none when an older list can't be read
    // Of who waits for the doctor: the OrderState of laboratory, X-ray and physiotherapy, as far as he is to
    // come back for it, and whether the desk is still to tick his bill. The ward's results are read on the
    // round, and after physiotherapy only who is on hold, or was received again, sees the doctor.
    std::array<QString, 3> exams;
    bool hasToPay = false;

    bool operator==(const DayRow &) const = default;
};

// The visits of a day as a list on screen: base of the waiting list and the payment desk's.
//
// The list always equals what the databases hold. A message from another workstation names a patient, and
// his line is read again by the query that reads the whole day. A workstation that was asleep or without its
// cable has missed some, so every five minutes the day is read again.
//
// The rows hold still while the hand is on the list: a press that is on its way must reach the patient for
// whom it was meant. Only when the mouse has rested for three seconds does the list follow the databases
// again.
class DayList : public QObject
{
    Q_OBJECT
public:
    // What the user chose to see.
    QString day; // YYYYMMDD
    Department department;
    int room = 0; // 0 all
    int tab = 1;  // the settings whose department is shown, when departments are tabs, and else whose
                  // appointments are

    Sheet sheet;
    const DayRow &row(int row) const { return rows_[row - 1]; }
    int find(const QString &chartNo) const; // his visit rather than his appointment; 0 when he isn't listed

    enum Turn { First, InOrder, Last, Never };
    Turn turn(int row) const;
    int firstWaiting() const; // whom to call next
    // He was seen, until his examinations get further or he is received again: by this user, or by a
    // colleague who shares the list in that database.
    void pass(const QString &chartNo, QString database = {});

    // Reads the whole day. Answers what could not be read; the rest is shown.
    QStringList read();
    void apply(const WaitPayMessage &message);
    void refresh(const QString &chartNo); // one patient

    void holdStill(); // the hand is on the rows, or is about to be
    void moveOn();    // the program itself goes to the next patient, and waits for no hand
    bool handRests() const { return !hand_.isActive(); }

    virtual QString report() const = 0; // "대기  11 명"

    // With several settings databases departments may be tabs, one for each of them.
    static bool hasTabs();
    static QStringList tabTexts();
    // The departments to choose from: all, and those that have settings.
    static QList<Department> departments();
    // What the lists start with: the department and room that the settings name.
    virtual void startFilters();

signals:
    void changing();  // until reported()
    void reported();  // report() may have changed
    void readAgain(); // the five minutes were over

protected:
    explicit DayList(const QList<Sheet::Column> &columns);

    virtual QStringList databases() const; // of the tab, where there are tabs
    QStringList filteredDatabases() const; // of the chosen department, or of all
    // The lines of the day, or of one patient.
    virtual QList<DayRow> query(const Database &visits, const QString &chartNo) const = 0;
    virtual QList<DayRow> further(const QString &) const { return {}; } // from other databases
    virtual bool before(const DayRow &a, const DayRow &b) const = 0;
    virtual Turn turnOf(const DayRow &line) const;
    virtual void show(int row, const DayRow &line) = 0;

    // "select * from {list}" for the day, the room and the department.
    QString select(const QString &chartNo, Values &values) const;
    DayRow visit(const Rows &row) const;
    const QList<DayRow> &all() const { return rows_; }

private:
    QList<DayRow> linesOf(const QString &chartNo, QStringList &failures) const;
    void replace(const QString &chartNo, const QList<DayRow> &lines);
    void renew(const QString &chartNo, const QList<DayRow> &lines);
    void fill(const QList<DayRow> &lines);
    void readWhenDue();

    struct Passed {
        DayRow line; // as it stood then
        Turn turn;
    };
    const Passed *passed(const DayRow &line) const;

    QList<DayRow> rows_;
    QHash<QString, Passed> passed_; // by database, day and chart number
    QString lastPassed_;            // by this user, whose chart is still open
    QSet<QString> known_;           // databases and days that were read before
    // Patients whom a database that is away or busy may know better; they are read again, one at a time.
    QStringList missed_;
    QTimer retry_;
    QTimer clock_; // it stands still while the computer sleeps, so the time of day decides
    QDateTime due_;
    QTimer hand_; // since the mouse has moved last
    bool isHeld_ = false;
    QStringList late_; // patients who are read again when that is over
};
