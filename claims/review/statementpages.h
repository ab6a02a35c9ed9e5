#pragma once
#include "fee/month/storedstatement.h"

#include <QWidget>
#include <optional>

class QLineEdit;
class SheetView;

// The two pages on which the clerk looks at a claim's stored statement. Without one they are empty.

// Its sums beside its lines.
class StatementPage : public QWidget
{
    Q_OBJECT
public:
    StatementPage();
    void setStatement(const std::optional<StoredStatement> &stored);

private:
    StatementSheet sheets_;
    SheetView *head_, *sums_, *lines_;
};

// Its form, page below page, and the number that it is to be printed with.
class FormPreview : public QWidget
{
    Q_OBJECT
public:
    FormPreview();
    void setStatement(const std::optional<StoredStatement> &stored);
    QString number() const;

private:
    class Pages;
    void layOut();

    std::optional<StoredStatement> stored_;
    QLineEdit *number_;
    Pages *pages_;
};
