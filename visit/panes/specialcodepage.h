#pragma once
#include "platform/sheet.h"
#include "visit/records/usagecodes.h"

#include <QWidget>

class QButtonGroup;
class QCheckBox;
class SpinField;

// The page of the usage picker for everything but drugs: what raises the price of an operation, a treatment
// or an X-ray. A code has room for two marks; what doesn't fit is not ticked. In a list a number goes to its
// line and the space bar ticks it.
class SpecialCodePage : public QWidget
{
    Q_OBJECT
public:
    explicit SpecialCodePage(const QString &code);
    QString code() const { return code_.text(); }

signals:
    void changed();
    void chosen();

protected:
    void showEvent(QShowEvent *) override;

private:
    QWidget *list(Sheet &sheet, const QString &title, const QList<SpecialCode::Choice> &choices);
    void take();
    void fill();

    SpecialCode code_;
    Sheet usages_, xrays_, places_;
    QButtonGroup *surcharge_;
    QCheckBox *second_, *repeated_, *bothSides_, *smallIncision_, *laparoscopic_;
    SpinField *area_;
    bool showing_ = false;
};
