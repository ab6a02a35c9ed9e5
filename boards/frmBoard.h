#pragma once
#include "boards/boardchoice.h"
#include "boards/boardlist.h"
#include "boards/boardvisit.h"
#include "exams/exampatient.h"
#include "look/dialog.h"
#include "platform/clock.h"
#include "visit/panes/frmPersonSelect.h"

#include <QTimer>

class DateField;
class DayListView;
class NoteGrid;
class QLabel;
class QLineEdit;
class SheetView;

// The board of the laboratory, of radiology or of physiotherapy: who was sent there, his orders with their
// results, and in radiology his findings. In the chart the visit that is open may get orders here too.
class frmBoard : public Dialog
{
    Q_OBJECT
public:
    struct Call {
        Board board;
        QString chtNo; // empty: nobody yet
        QDate day;
        const Visit *open = nullptr;
        frmPersonSelect::First pastVisits = frmPersonSelect::Everything;
        std::function<bool()> isProtected = [] { return false; };
    };
    // Shows it over a main window until it is closed. What fails is told.
    static BoardPassList openOver(QWidget *window, const Call &call);
    ~frmBoard() override;
    void done(int result) override;

protected:
    void keyPressEvent(QKeyEvent *key) override;

private:
    frmBoard(QWidget *window, const Call &call);
    QLayout *makeHead();
    QLayout *makeGrids();
    void notify(bool start) const;

    bool mayLeave();
    bool openPatient(const QString &chtNo);
    void openListed(int row);
    bool openTyped(); // false: the patient before stays
    void openDay(const QDate &day);
    void followToday();
    void goToNumber();
    void goToWork();
    void hear(const WaitPayMessage &message);
    void followOrders();
    void offerSteps();
    void tick(int row);
    bool mayFinish(BoardVisit::Step step);
    void finish(BoardVisit::Step step);
    void openPastVisits();

    const Call call_;
    const Board board_ = call_.board;
    QDate today_ = Clock::today();
    ExamPatient patient_;
    BoardList list_;
    BoardVisit orders_;
    QTimer again_; // the orders couldn't be followed just then
    std::optional<BoardChoice> choice_;
    DateField *day_;
    QLineEdit *chtNo_;
    QLabel *whose_;
    QWidget *choiceBlock_ = nullptr;
    DayListView *listView_;
    SheetView *ordersView_, *choiceView_ = nullptr;
    NoteGrid *findings_ = nullptr;
    QPushButton *done_, *confirm_, *pastVisits_;
};

// The commands of a main window that open them.
inline constexpr std::pair<const char *, Board> boardCommands[] = {
    {"lab", Board::Lab}, {"xray", Board::Xray}, {"therapy", Board::Physiotherapy}};
