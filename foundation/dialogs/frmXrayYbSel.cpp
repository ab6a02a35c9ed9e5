#include "foundation/dialogs/frmXrayYbSel.h"

#include "foundation/telling.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "platform/bytetext.h"
#include "platform/database.h"
#include "platform/prompts.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

frmXrayYbSel::frmXrayYbSel(const XrayOrder &order, QWidget *parent, bool asksForRetake)
    : Dialog("방사선 촬영 방법 선택", parent), order_(order),
      sheet_({{"용법코드", 80}, {"용법명칭", 200, Sheet::Text, false, true}}), view_(new SheetView(&sheet_)),
      side_(new QButtonGroup(this)), retake_(new QCheckBox("재촬영")), exposures_(latin(new QLineEdit)),
      film_(latin(new QLineEdit)), filmName_(new QLineEdit), count_(latin(new QLineEdit))
{
    auto *sides = new QHBoxLayout;
    sides->setSpacing(16);
    sides->addWidget(new QLabel("촬영부위"));
    for (int side = XrayMethod::NoSide; const QString text : {"Non", "Left", "Right", "Both"}) {
        auto *choice = new QRadioButton(text);
        side_->addButton(choice, side++);
        sides->addWidget(choice);
    }
    sides->addStretch();
    sides->addWidget(retake_);

    auto *films = new Form;
    films->add("촬영매수", exposures_);
    films->add("필름코드", film_);
    films->add("필름명칭", filmName_);
    films->add("필름매수", count_);
    // An order keeps only side and method, and its films are billed from those.
    for (QLineEdit *field : {exposures_, film_, filmName_, count_}) field->setReadOnly(true);
    auto *both = new QHBoxLayout;
    both->setSpacing(16);
    both->addWidget(view_, 3);
    both->addWidget(films, 2, Qt::AlignTop);
    body()->addLayout(sides);
    body()->addLayout(both, 1);
    addMain("적 용", [this] { apply(); });
    addButton("삭 제", [this] { done(Deleted); })->setProperty("role", "danger");
    addWayOut("취소 (Esc)");
    resize(600, 360);

    view_->setFramed(true);
    view_->setEmptyText("촬영 방법이 없습니다.");
    side_->button(order.side)->setChecked(true);
    retake_->setChecked(order.retake);
    retake_->setVisible(asksForRetake);
    readMethods();
    view_->setFocus();

    connect(view_, &SheetView::cellEntered, this, &frmXrayYbSel::showMethodsFilms);
    connect(view_, &SheetView::cellChosen, this, &frmXrayYbSel::apply);
    connect(side_, &QButtonGroup::idClicked, this, &frmXrayYbSel::showMethodsFilms);
}

// Proposes the order's method, or else the first one. The films of an order that has some stay until the user
// chooses another method or side.
void frmXrayYbSel::readMethods()
{
    telling([&] {
        for (const XrayMethod &method : xrayMethods())
            if (order_.takes(method)) methods_ += method;
    });
    int chosen = 1;
    sheet_.setRows(int(methods_.size()));
    for (int row = 1; row <= methods_.size(); ++row) {
        const XrayMethod &method = methods_[row - 1];
        sheet_.setText(row, 1, method.code);
        sheet_.setText(row, 2, method.name);
        if (method.code.compare(order_.method, Qt::CaseInsensitive) == 0) chosen = row;
    }
    view_->goTo(chosen, 1);
    leadingNumber(order_.films.exposures) > 0 ? showFilms(order_.films) : showMethodsFilms();
}

void frmXrayYbSel::showMethodsFilms()
{
    if (view_->row()) showFilms(methods_[view_->row() - 1].films(side_->checkedId(), order_.age));
}

void frmXrayYbSel::showFilms(const XrayMethod::Films &films)
{
    exposures_->setText(films.exposures);
    film_->setText(films.film);
    filmName_->setText(films.name);
    count_->setText(films.count);
}

void frmXrayYbSel::apply()
{
    const int row = view_->row();
    order_.method = sheet_.text(row, 1).toUpper();
    order_.name = sheet_.text(row, 2).toUpper();
    order_.side = side_->checkedId();
    order_.retake = retake_->isChecked();
    order_.films = {exposures_->text().trimmed(), film_->text().trimmed(), filmName_->text().trimmed(),
                    count_->text().trimmed()};
    accept();
}
