#include "foundation/dialogs/pagesetup.h"

#include "foundation/previewpages.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/theme.h"

#include <QLabel>
#include <QRadioButton>

static QLabel *heading(const char *text)
{
    auto *label = new QLabel(text);
    Theme::mark(label, "role", "strong");
    return label;
}

static MaskField *marginField(double inches)
{
    auto *field = whole(new MaskField("0.00"));
    field->setText(QString::number(inches, 'f', 2));
    return field;
}

pagesetup::pagesetup(SheetPrint &print, int zoom, QWidget *parent)
    : Dialog("Setup", parent), print_(print), form_(new Form(2)), left_(marginField(print.left)),
      right_(marginField(print.right)), top_(marginField(print.top)), bottom_(marginField(print.bottom)),
      landscape_(new QRadioButton("Landscape")), zoom_(new ListField)
{
    for (const auto &[label, field] :
         {std::pair("Left:", left_), {"Right:", right_}, {"Top:", top_}, {"Bottom:", bottom_}}) {
        form_->add(label, field);
        form_->newRow(); // the reason why one is wrong stands beside it
    }
    form_->setMinimumWidth(360);
    body()->addWidget(heading("Page Margins (inch)"));
    body()->addWidget(form_);

    auto *portrait = new QRadioButton("Portrait");
    (print.landscape ? landscape_ : portrait)->setChecked(true);
    auto *orientation = new QHBoxLayout;
    orientation->setSpacing(16);
    orientation->addWidget(portrait);
    orientation->addWidget(landscape_);
    orientation->addStretch();
    body()->addWidget(heading("Page Orientation"));
    body()->addLayout(orientation);

    for (const PreviewZoom &each : previewZooms) zoom_->addItem(each.label);
    zoom_->setCurrentIndex(zoom);
    auto *preview = new Form;
    preview->add("Zoom:", zoom_);
    body()->addWidget(heading("Preview Zoom"));
    body()->addWidget(preview);

    addMain("OK", [this] { take(); });
    addWayOut("Cancel (Esc)");
}

int pagesetup::zoom() const { return zoom_->currentIndex(); }

void pagesetup::take()
{
    // A box without a number leaves its margin as it was.
    const auto margin = [](const MaskField *field, double before) {
        bool isNumber = false;
        const double inches = field->text().toDouble(&isNumber);
        return isNumber ? inches : before;
    };
    SheetPrint changed = print_;
    changed.left = margin(left_, print_.left);
    changed.right = margin(right_, print_.right);
    changed.top = margin(top_, print_.top);
    changed.bottom = margin(bottom_, print_.bottom);
    changed.landscape = landscape_->isChecked();

    // Where two margins leave no room, the larger one is wrong.
    const auto check = [this](MaskField *one, MaskField *other, const QString &reason) {
        const bool isOne = one->text().toDouble() > other->text().toDouble();
        form_->setWrong(one, isOne ? reason : "");
        form_->setWrong(other, isOne ? "" : reason);
    };
    const QSizeF room = changed.room();
    check(left_, right_, room.width() < 1 ? "용지보다 넓습니다." : "");
    check(top_, bottom_, room.height() < 2 ? "용지보다 깁니다." : "");
    if (form_->hasWrong()) return;
    print_ = changed;
    accept();
}
