#pragma once
#include <QWidget>

class QLabel;
class QLineEdit;

// A chart number, typed on the keyboard or with the mouse, or found by the patient search behind "?".
class ChartNoPad : public QWidget
{
    Q_OBJECT
public:
    explicit ChartNoPad(QWidget *parent = nullptr);

    QString chtNo() const;
    QString name() const { return name_; } // empty until Enter has found the patient
    void setPatient(const QString &chtNo, const QString &name);

signals:
    void edited();
    void entered();

protected:
    void keyPressEvent(QKeyEvent *key) override;

private:
    void press(const QString &key);
    void showName(const QString &name);

    QLabel *heading_;
    QLineEdit *box_;
    QString name_;
};
