#include "visit/panes/specialcodepage.h"

#include "look/fields.h"
#include "look/sheetview.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QRadioButton>
#include <QScopedValueRollback>

namespace
{
enum Column { On = 1, Text };
} // namespace

static QLabel *title(const QString &text)
{
    auto *label = new QLabel(text);
    label->setProperty("role", "strong");
    return label;
}

SpecialCodePage::SpecialCodePage(const QString &code)
    : code_(SpecialCode::read(code)), surcharge_(new QButtonGroup(this)), area_(new SpinField(0, 99))
{
    auto *left = new QVBoxLayout;
    left->setSpacing(4);
    const auto check = [&](const QString &text) {
        auto *box = new QCheckBox(text);
        connect(box, &QCheckBox::clicked, this, &SpecialCodePage::take);
        left->addWidget(box);
        return box;
    };
    left->addWidget(title("심야공휴산정"));
    for (const char *text : {"산정 않함", "심야 산정", "공휴 산정"}) {
        auto *button = new QRadioButton(text);
        surcharge_->addButton(button, int(surcharge_->buttons().size()));
        left->addWidget(button);
    }
    left->addSpacing(12);
    left->addWidget(title("수술 구분"));
    second_ = check("제2수술");
    repeated_ = check("재 수술");
    left->addSpacing(12);
    left->addWidget(title("처치면적"));
    left->addWidget(area_);
    left->addSpacing(12);
    left->addWidget(title("DRG 세부분류"));
    bothSides_ = check("양측(B)");
    smallIncision_ = check("소절개(S)");
    laparoscopic_ = check("복강경(L)");
    left->addStretch();
    connect(surcharge_, &QButtonGroup::idClicked, this, &SpecialCodePage::take);
    connect(area_, &QSpinBox::valueChanged, this, &SpecialCodePage::take);

    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 12, 0, 0);
    layout->setSpacing(12);
    layout->addLayout(left);
    layout->addWidget(list(usages_, "용법 선택", SpecialCode::usages()), 1);
    layout->addWidget(list(xrays_, "방사선 촬영 방법 선택", SpecialCode::xrays()), 1);
    layout->addWidget(list(places_, "부위 선택", SpecialCode::places()), 1);
    fill();
    setFocusProxy(surcharge_->checkedButton());
}

// The lists have their height only now.
void SpecialCodePage::showEvent(QShowEvent *)
{
    for (SheetView *view : findChildren<SheetView *>()) view->scrollTo(view->currentIndex());
}

QWidget *SpecialCodePage::list(Sheet &sheet, const QString &title, const QList<SpecialCode::Choice> &choices)
{
    sheet.setColumns({{"", 28, Sheet::Check}, {title, 180, Sheet::Text, false, true}});
    sheet.setRows(int(choices.size()));
    for (int row = 1; row <= sheet.rows(); ++row) sheet.setText(row, Text, choices[row - 1].text);
    auto *view = new SheetView(&sheet);
    view->setFramed(true);
    view->setMinimumWidth(220);
    const auto tick = [this, &sheet](int row) {
        sheet.setChecked(row, On, !sheet.checked(row, On));
        take();
    };
    connect(view, &SheetView::cellClicked, this, tick);
    connect(view, &SheetView::keyPressed, this, [this, tick](int row, int, QKeyEvent *key) {
        if (!isEnter(key) && key->key() != Qt::Key_Space) return;
        key->accept();
        isEnter(key) ? emit chosen() : tick(row);
    });
    const auto ticked =
        std::find_if(choices.begin(), choices.end(), [this](const SpecialCode::Choice &choice) {
            return code_.marks.contains(choice.number);
        });
    view->goTo(ticked == choices.end() ? 1 : int(ticked - choices.begin()) + 1, Text);
    return view;
}

void SpecialCodePage::take()
{
    if (showing_) return;
    SpecialCode wanted;
    wanted.surcharge = surcharge_->checkedId();
    wanted.secondSurgery = second_->isChecked();
    wanted.repeatedSurgery = repeated_->isChecked();
    for (const Sheet *sheet : {&usages_, &xrays_, &places_})
        for (int row = 1; row <= sheet->rows(); ++row)
            if (sheet->checked(row, On)) wanted.marks += sheet->text(row, Text).left(2).toInt();
    wanted.area = area_->value();
    wanted.bothSides = bothSides_->isChecked();
    wanted.smallIncision = smallIncision_->isChecked();
    wanted.laparoscopic = laparoscopic_->isChecked();
    code_ = SpecialCode::read(wanted.text());
    fill();
    emit changed();
}

void SpecialCodePage::fill()
{
    const QScopedValueRollback showing(showing_, true);
    surcharge_->button(code_.surcharge)->setChecked(true);
    second_->setChecked(code_.secondSurgery);
    repeated_->setChecked(code_.repeatedSurgery);
    for (Sheet *sheet : {&usages_, &xrays_, &places_})
        for (int row = 1; row <= sheet->rows(); ++row)
            sheet->setChecked(row, On, code_.marks.contains(sheet->text(row, Text).left(2).toInt()));
    area_->setValue(code_.area);
    bothSides_->setChecked(code_.bothSides);
    smallIncision_->setChecked(code_.smallIncision);
    laparoscopic_->setChecked(code_.laparoscopic);
}
