#pragma once
#include "look/pane.h"
#include "visit/entry.h"
#include "visit/panes/slipsheet.h"

#include <QPointer>
#include <QTimer>

class CodeCombo;
class DateField;
class QKeyEvent;
class SheetView;
class SlipMenus;
class VisitOnScreen;
class frmCalcPan;

// The doctor's slip: day and classification of the visit on screen, and below them its orders. What is typed
// goes to OrderEntry, which also says where the keys go next; the price of the visit follows in the head.
class frmChtSlip : public Pane
{
    Q_OBJECT
public:
    explicit frmChtSlip(VisitOnScreen &screen);

    // As if it had been typed there.
    void enter(int row, int column, const QString &text, const GivenValues &given = {});
    void add(const QString &code);   // into the next free row; a routine can be looked at so without a visit
    void write(const QString &text); // the same, into its name
    // A code there, from its first character; the others are still being typed.
    void beginCode(const QString &first);
    void repeat(const PastLine &line, bool asOneRow); // of the patient's past, into the next free row

    // Before the visit is stored: a code that nobody knows opens for correction. What the hands have begun
    // for the next patient only goes on with it.
    bool opensUnknown();
    void chooseSpecialCase(); // gives it the keys

    void ResyncDeptOrders(Board board, const QList<OrderEntry::Returned> &items); // from its board

    SheetView *view() const { return view_; }
    SlipMenus *menus() const { return menus_; }

signals:
    void boardOrdered(); // an entry brought a new item of a department
    // On the keypad, for the rest of the program.
    void saveWanted();
    void nextPatientWanted();
    void patientWanted(); // to type a chart number

protected:
    bool eventFilter(QObject *field, QEvent *event) override;

private:
    QWidget *makeFields();
    void takeFields();
    void openDay(const QDate &day);
    void begin();
    void fill();
    void showPrice();

    void showRoutine(const QString &key);
    void append(int column, const QString &text);
    void change(const std::function<void(Visit &)> &step);
    void typed(int row, int column);
    EntryResult understand(int row, int column, const QString &text, const GivenValues &given = {});
    void keepNote(int row, const QString &note);
    EntryResult carryOut(const std::function<EntryResult(OrderEntry)> &entry);
    std::optional<QString> pick(const EntryResult &asked, const QString &typed);
    std::optional<QString> pickUsage(const OrderLine &line);
    std::optional<QString> pickXrayMethod(const OrderLine &line);

    void welcomeKeys();
    void goTo(const EntryResult &next);
    void follow(const EntryResult &next, int row, int column);
    bool beginTyping(const QString &key);
    void walk(int row, int column, bool back);
    void chooseTyping(int row);
    void pressed(int row, int column, QKeyEvent *key);

    void doubleClick(int row, int column);
    void showMenu(int row, int column, const QPoint &at);
    void openSurchargePanel();
    void openKeypad();

    VisitOnScreen &screen_;
    SlipSheet sheet_;
    SheetView *view_;
    SlipMenus *menus_;
    DateField *day_;
    CodeCombo *insuranceClass_, *kind_, *specialCase_, *department_;
    std::optional<EntryResult> next_;     // where Enter goes after the entry that it ended
    PlacedRows placed_;                   // by the entry that has led the keys to where they are
    QStringList refused_;                 // codes that nobody knows, in the last entry
    int firstColumn_ = OrderColumn::Code; // where the keys go when they come from another pane
    bool isBegunElsewhere_ = false;       // the code that is being typed
    bool isEntering_ = false;
    QTimer price_;
    QPointer<frmCalcPan> keypad_;
};
