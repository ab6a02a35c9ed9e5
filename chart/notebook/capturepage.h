#pragma once
#include <QWidget>

class CameraView;
class PictureBox;
class QLineEdit;
class QPushButton;
class VisitOnScreen;

// The camera at the doctor's desk: the live picture, and beside it the one that she grabbed, until it is
// saved for the patient on screen under today's date. The camera runs while the page is in view.
class CapturePage : public QWidget
{
    Q_OBJECT
public:
    explicit CapturePage(VisitOnScreen &screen);

signals:
    void saved();

protected:
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    void take();
    void save();
    void clear(const QString &note);

    VisitOnScreen &screen_;
    CameraView *live_;
    PictureBox *grabbed_;
    QLineEdit *title_;
    QPushButton *grab_, *save_;
    bool startsByItself_ = true; // not again once it has failed: it would say so at every turn to the page
};
