#pragma once
#include "visit/pastvisits.h"

#include <QElapsedTimer>
#include <QWidget>

class Pane;
class QLabel;
class QMenu;
class QPushButton;
class SheetView;
class VisitOnScreen;
class YearBar;

// A patient's past visits, newest first, with the months in which he came above them and the menus that
// choose what is listed. The chart's pane, the claims review and the window beside any other screen are made
// of it.
//
//     auto *list = new PastVisitList;
//     list->addMenus(this);
//     connect(list, &PastVisitList::chosen, slip, &frmChtSlip::repeat);
//     list->open(chtNo, ymd);
class PastVisitList : public QWidget
{
    Q_OBJECT
public:
    enum Pictures { WithPictures, WithoutPictures }; // a claim is reviewed without
    explicit PastVisitList(Pictures pictures = WithPictures);

    void addMenus(Pane *pane);                // the two that are used most, into its head
    void fillMenu(QMenu &menu);               // all of them
    std::function<void(QMenu &)> furtherMenu; // what a screen adds

    // While patients see the screens, protected visits and hidden orders are left out.
    std::function<bool()> isProtected = [] { return false; };
    bool menusShowAll = false; // a choice in the menus lists those too

    void markProtectionOf(VisitOnScreen &screen);        // the years show and set it
    void open(const QString &chtNo, const QString &ymd); // without a number the list is empty
    void read();                                         // what can't be read is told

signals:
    void chosen(const PastLine &line, bool asOneRow); // by the user, to take it over; never a picture

private:
    struct Menu {
        QString title;
        QMap<int, QString> choices;
        int *chosen;
        QPushButton *button = nullptr;
        QString caption() const;
    };
    QMenu *newMenu();
    void fill(QMenu &menu, const Menu &filter);
    void readMonths();
    void readFromMenu();
    void list();
    void showNote(const QStringList &unread);
    void listPicture(int row, const PastLine &picture);
    void choose(int row, bool asOneRow);
    void showPicture(const PastLine &picture);

    const Pictures pictures_;
    QString chtNo_, ymd_;
    PastFilter filter_;
    int ownSetup_ = 0; // listed until the user chooses another
    QList<Menu> menus_;
    QList<PastLine> lines_;
    int clickedRow_ = 0;
    QElapsedTimer lastClick_;

    YearBar *years_;
    QLabel *note_;
    Sheet sheet_;
    SheetView *view_;
};
