#pragma once
#include <QDialog>
#include <QImage>

// One to eight pictures side by side over the whole screen. A click, Enter or Esc closes it.
//
//     frmPicShow({before, after}, this).exec();
class frmPicShow : public QDialog
{
    Q_OBJECT
public:
    explicit frmPicShow(const QList<QImage> &pictures, QWidget *parent = nullptr,
                        const QStringList &captions = {});

protected:
    void keyPressEvent(QKeyEvent *key) override;
};
