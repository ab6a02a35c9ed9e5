#pragma once
#include "boards/boardchoice.h"
#include "boards/boardlist.h"
#include "boards/boardvisit.h"
#include "exams/exampatient.h"
#include "look/dialog.h"

class DateField;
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
    // Shows it over a main window until it is closed. What fails is told.
    static BoardPassList openOver(QWidget *window, Board board, const QString &chtNo, const QDate &day,
                                  const Visit *open = nullptr);
    ~frmBoard() override;
    void done(int result) override;

private:
    frmBoard(QWidget *window, Board board, const QDate &day, const Visit *open);
    QLayout *makeHead(const QDate &day);
    QLayout *makeGrids();
    void notify(bool start) const;

    bool mayLeave();
    bool openPatient(const QString &chtNo);
    void openListed(int row);
    void openTyped();
    void openDay(const QDate &day);
    void hear(const WaitPayMessage &message);
    void offerSteps();
    void tick(int row);
    void finish(BoardVisit::Step step);
    void openPastVisits();

    const Board board_;
    ExamPatient patient_;
    BoardList list_;
    BoardVisit orders_;
    std::optional<BoardChoice> choice_;
    DateField *day_;
    QLineEdit *chtNo_;
    QLabel *whose_;
    QWidget *choiceBlock_ = nullptr;
    SheetView *listView_, *ordersView_, *choiceView_ = nullptr;
    NoteGrid *findings_ = nullptr;
    QPushButton *done_, *confirm_, *pastVisits_;
};

// The commands of a main window that open them.
inline constexpr std::pair<const char *, Board> boardCommands[] = {
    {"lab", Board::Lab}, {"xray", Board::Xray}, {"therapy", Board::Physiotherapy}};
