#include "reception/devices/linksetuppage.h"

#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"

#include <QVBoxLayout>

LinkSetupPage::LinkSetupPage(LinkSetup &setup) : setup_(setup)
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 12, 0, 0);
    layout->setSpacing(12);
    layout->addWidget(makeFields());
    layout->addWidget(makePharmacies(), 1);
}

QWidget *LinkSetupPage::makeFields()
{
    auto *form = new Form(5);
    for (const LinkSetup::Item &item : LinkSetup::clinicItems) {
        QString &value = setup_.clinic[item.line];
        auto *field = new QLineEdit(value);
        if (item.label.endsWith("번호")) latin(field);
        connect(field, &QLineEdit::textChanged, this, [&value](const QString &text) { value = text; });
        form->add(item.label, field);
    }
    for (const LinkSetup::Item &item : LinkSetup::portItems) {
        QString &value = setup_.clinic[item.line];
        auto *list = new CodeCombo(item.choices);
        if (!item.choices.contains(value)) list->addItem(value);
        list->setCurrentText(value);
        connect(list, &QComboBox::currentTextChanged, this, [&value](const QString &text) { value = text; });
        form->add(item.label, list);
    }
    return form;
}

// A pharmacy is a column, behind the one with the labels.
QWidget *LinkSetupPage::makePharmacies()
{
    const auto valueAt = [this](int row, int column) -> QString & {
        return setup_.pharmacies[column - 2][LinkSetup::pharmacyItems[row - 1].line];
    };
    QList<Sheet::Column> columns{{"약국", 80}};
    for (size_t number = 1; number <= setup_.pharmacies.size(); ++number)
        columns += {QString::number(number), 130, Sheet::Text, true};
    pharmacies_.setColumns(columns);
    pharmacies_.setRows(int(LinkSetup::pharmacyItems.size()));
    for (int row = 1; row <= pharmacies_.rows(); ++row) {
        const QString &label = LinkSetup::pharmacyItems[row - 1].label;
        pharmacies_.setText(row, 1, label);
        pharmacies_.setFill(row, 1, Fill::Head);
        for (int column = 2; column <= pharmacies_.columns(); ++column) {
            pharmacies_.setText(row, column, valueAt(row, column));
            if (label.endsWith("번호")) pharmacies_.setKind(row, column, Sheet::Latin);
        }
    }
    connect(&pharmacies_, &Sheet::edited, this,
            [this, valueAt](int row, int column) { valueAt(row, column) = pharmacies_.text(row, column); });
    auto *view = new SheetView(&pharmacies_);
    view->setFramed(true);
    view->walk = [this, view](int row, int column, bool back) {
        view->goTo(qBound(1, row + (back ? -1 : 1), pharmacies_.rows()), column);
    };
    return view;
}
