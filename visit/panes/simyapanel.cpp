#include "visit/panes/simyapanel.h"

#include "look/fields.h"
#include "look/theme.h"
#include "visit/classify.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QTime>

SimYaPanel::SimYaPanel(Visit &visit, QWidget *parent)
    : Dialog("심야 공휴", parent), visit_(visit), text_(new QLabel), time_(whole(new MaskField("00:00"))),
      holiday_(new QCheckBox("공휴적용")), night_(new QCheckBox("심야적용"))
{
    text_->setProperty("role", "large");
    text_->setMinimumWidth(300);
    time_->setValue(nightTime(visit).remove(':'));
    holiday_->setChecked(surchargeOf(visit.kind) == Surcharge::Holiday);
    night_->setChecked(surchargeOf(visit.kind) == Surcharge::Night);

    auto *choices = new QHBoxLayout;
    choices->setSpacing(12);
    choices->addWidget(time_);
    choices->addWidget(night_);
    choices->addWidget(holiday_);
    choices->addStretch();
    body()->addWidget(text_);
    body()->addLayout(choices);
    addMain("확인", [this] { apply(); });
    addButton("지우기", [this] {
        holiday_->setChecked(false);
        night_->setChecked(false);
        apply();
    });
    addWayOut("취소 (Esc)");

    connect(time_, &QLineEdit::textChanged, this, &SimYaPanel::preview);
    connect(holiday_, &QCheckBox::toggled, this, &SimYaPanel::preview);
    connect(night_, &QCheckBox::toggled, this, &SimYaPanel::preview);
    preview();
    time_->setFocus();
}

static Surcharge chosen(const QCheckBox *holiday, const QCheckBox *night)
{
    return holiday->isChecked() ? Surcharge::Holiday
           : night->isChecked() ? Surcharge::Night
                                : Surcharge::None;
}

void SimYaPanel::preview()
{
    VisitContent shown = visit_;
    setSurcharge(shown, chosen(holiday_, night_), time_->text());
    text_->setText(shown.headText);
    Theme::mark(time_, "wrong", false);
}

void SimYaPanel::apply()
{
    const Surcharge surcharge = chosen(holiday_, night_);
    // The claim gives this time as the reason for the surcharge.
    if (surcharge == Surcharge::Night && !QTime::fromString(time_->text(), "HH:mm").isValid()) {
        text_->setText("없는 시간입니다.");
        Theme::mark(time_, "wrong", true);
        time_->setFocus();
        return time_->selectAll();
    }
    setSurcharge(visit_, surcharge, time_->text());
    accept();
}
