#include "chart/close/printerpanel.h"

#include "foundation/telling.h"
#include "look/fields.h"
#include "platform/failure.h"
#include "platform/prompts.h"
#include "visit/prints/prescriptionform.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QTabWidget>

PrinterPanel::PrinterPanel(const PrintChoices &choices)
    : choices_(choices), singlePrescription_(choices.prescription), tabs_(new QTabWidget)
{
    tabs_->addTab(arrangementTab(), "프린터 구성");
    tabs_->addTab(singleTab(), "출력물마다");
    tabs_->setCurrentIndex(choices.oneForEach);
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(tabs_);
    column->addLayout(options());
}

PrintChoices PrinterPanel::choices() const
{
    PrintChoices choices = choices_;
    choices.oneForEach = tabs_->currentIndex() == 1;
    if (choices.oneForEach) choices.prescription = singlePrescription_;
    return choices;
}

QComboBox *PrinterPanel::list(const QStringList &texts, int &index)
{
    auto *list = new ListField;
    list->addItems(texts);
    list->setCurrentIndex(index);
    connect(list, &QComboBox::currentIndexChanged, this, [&index](int chosen) { index = chosen; });
    return list;
}

QCheckBox *PrinterPanel::check(const QString &text, bool &on)
{
    auto *check = new QCheckBox(text);
    check->setChecked(on);
    connect(check, &QCheckBox::toggled, this, [&on](bool ticked) { on = ticked; });
    return check;
}

static QGridLayout *gridOf(QWidget *tab)
{
    auto *grid = new QGridLayout(tab);
    grid->setContentsMargins(0, 8, 0, 8);
    grid->setSpacing(8);
    return grid;
}

static void addList(QGridLayout *grid, int row, int column, const QString &name, QComboBox *list)
{
    auto *label = new QLabel(name);
    label->setProperty("role", "quiet");
    label->setBuddy(list);
    grid->addWidget(label, row, 2 * column);
    grid->addWidget(list, row, 2 * column + 1);
    grid->setColumnStretch(2 * column + 1, 1);
}

QWidget *PrinterPanel::arrangementTab()
{
    auto *tab = new QWidget;
    QGridLayout *grid = gridOf(tab);
    addList(grid, 0, 0, "진료기록:", list(PrintChoices::arrangements(), choices_.arrangement));
    grid->addWidget(check("Pos Printer영수증", choices_.textReceipt), 0, 2);
    grid->addWidget(check("일반 Printer영수증", choices_.receiptSheet), 0, 3);
    addList(grid, 1, 0, "처방전 출력 조건:", list(PortChoice::texts(), choices_.prescription.index));
    return tab;
}

QWidget *PrinterPanel::singleTab()
{
    QStringList injection = PortChoice::texts(PrintChoices::injectionPorts);
    injection[0] += '.';
    auto *tab = new QWidget;
    QGridLayout *grid = gridOf(tab);
    addList(grid, 0, 0,
            "약국:", list(PortChoice::texts(PrintChoices::pharmacyPorts), choices_.pharmacy.index));
    addList(grid, 0, 1, "주사:", list(injection, choices_.injection.index));
    addList(grid, 0, 2, "영수:", list(PortChoice::texts(PrintChoices::receiptPorts), choices_.receipt.index));
    addList(grid, 1, 0, "검사:", list(PortChoice::texts(), choices_.lab.index));
    addList(grid, 1, 1, "방사:", list(PortChoice::texts(), choices_.xray.index));
    addList(grid, 1, 2, "처방전:", list(PortChoice::texts(), singlePrescription_.index));
    return tab;
}

static void saveForm()
{
    telling([&] {
        tell("빈 양식을 저장했습니다. 이 파일을 고쳐 용지에 맞춥니다.\n\n" +
             savePrescriptionForm(*clinicsPrescriptionForm()));
    });
}

QLayout *PrinterPanel::options()
{
    QCheckBox *supplierCopy = check("(공급자용) 출력", choices_.supplierCopy);
    connect(supplierCopy, &QCheckBox::toggled, this, PrintChoices::keepSupplierCopy);
    auto *line = new QHBoxLayout;
    line->setSpacing(16);
    line->addWidget(supplierCopy);
    line->addWidget(check("용법을 일수 앞에", choices_.usageBeforeDays));
    line->addWidget(check("스마트카드", choices_.smartCard), 1);
    auto *save = new QPushButton("폼지 양식 저장");
    save->setAutoDefault(false);
    save->setEnabled(clinicsPrescriptionForm().has_value());
    connect(save, &QPushButton::clicked, this, saveForm);
    line->addWidget(save);
    return line;
}
