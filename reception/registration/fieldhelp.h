#pragma once
#include "platform/sheet.h"

#include <QMap>

class SheetView;
class QWidget;

// Short help for each field of a form. It turns to the field that has the keys.
class FieldHelp : public QObject
{
public:
    FieldHelp(const QString &textFile, QWidget *parent); // "#" begins a field's name, its lines follow
    SheetView *view() const { return view_; }
    void explain(QWidget *field, const QString &name); // which may stand for several fields

protected:
    bool eventFilter(QObject *field, QEvent *event) override;

private:
    Sheet sheet_;
    SheetView *view_;
    QMap<QString, int> rows_;
    QMap<QObject *, QString> names_;
};
