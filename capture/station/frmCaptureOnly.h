#pragma once
#include "capture/captureslots.h"
#include "capture/station/drawingview.h"

#include <QMainWindow>
#include <QPointer>

class CameraView;
class Commands;
class Pane;
class Progress;
class QActionGroup;
class QRadioButton;
class QStackedWidget;
class frmBookMark;

// The capture station: the live video or the picture at work, the patient's pictures, and those to compare
// them with. The window that opened it is out of the way until it closes.
class frmCaptureOnly : public QMainWindow
{
    Q_OBJECT
public:
    explicit frmCaptureOnly(const PictureOwner &owner, QWidget *mainForm = nullptr);

    CaptureSlots &pictures() { return slots_; }

signals:
    void photoSaved();

protected:
    void keyPressEvent(QKeyEvent *key) override;
    void closeEvent(QCloseEvent *event) override;

private:
    enum Mode { Capture, Scan, Edit };

    Pane *makeWorkPane();
    Pane *makeSlotPane(const QString &name, int first, int last);
    void makeCommands();
    QMenu *makeEffectsMenu();
    QMenu *makeFunctionsMenu();
    void addFontMenu(QMenu *menu);

    void setMode(Mode mode);
    void applyTool();
    void pressPedal();
    bool mayLeaveView();
    void Capture_Mode_Action();
    void disconnectVideo();
    void Capture_Play();
    void Scan_Play();

    void showSlots();
    void followToday();
    void showOwner();
    void showInView(const QImage &picture);
    void pressSlot(int slot);
    void dropAt(const QPoint &screen);
    void compare();

    template <class Window, class... Given> Window *showOnce(Given &&...given);
    void openSearch();
    void openOutside();
    void showBookmarks();
    void addBookmarks();
    void makePhoto();
    void deletePictures();
    void printPictures();

    QPointer<QWidget> mainForm_;
    CaptureSlots slots_;
    Bookmarks bookmarks_{slots_};
    Mode mode_ = Capture;
    QDate today_;

    Commands *commands_;
    QActionGroup *modes_, *tools_;
    Pane *work_, *captures_, *references_;
    QStackedWidget *stack_;
    CameraView *live_;
    DrawingView *view_;
    Progress *progress_;
    QRadioButton *series_;
    std::array<PictureBox *, CaptureSlots::last + 1> boxes_{}; // from 1
    frmBookMark *bookmarkWindow_;
};
