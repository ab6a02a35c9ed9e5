#include "capture/station/chartnopad.h"

#include "capture/store.h"
#include "foundation/dialogs/frmPersonSearch.h"
#include "look/fields.h"
#include "look/theme.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

ChartNoPad::ChartNoPad(QWidget *parent)
    : QWidget(parent), heading_(new QLabel), box_(whole(latin(new QLineEdit)))
{
    Theme::mark(heading_, "role", "strong");
    Theme::mark(box_, "large", true);
    box_->setMaxLength(15);
    box_->setPlaceholderText("챠트번호");
    box_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed); // as wide as the keys
    setFocusProxy(box_);
    connect(box_, &QLineEdit::textChanged, this, [this] {
        showName({});
        emit edited();
    });

    auto *grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(4);
    grid->addWidget(heading_, 0, 0, 1, 3);
    grid->addWidget(box_, 1, 0, 1, 3);
    int place = 6;
    for (const char *key : {"7", "8", "9", "4", "5", "6", "1", "2", "3", "0", "<--", "Clear", "?", "Enter"}) {
        auto *button = new QPushButton(key);
        button->setProperty("tall", true);
        button->setAutoDefault(false);
        button->setFocusPolicy(Qt::NoFocus);
        connect(button, &QPushButton::clicked, this, [this, key] { press(key); });
        grid->addWidget(button, place / 3, place % 3, 1, button->text() == "Enter" ? 2 : 1);
        ++place;
    }
    grid->setRowStretch(grid->rowCount(), 1);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
    showName({});
}

QString ChartNoPad::chtNo() const { return box_->text().trimmed(); }

void ChartNoPad::setPatient(const QString &chtNo, const QString &name)
{
    box_->setText(chtNo);
    box_->selectAll();
    showName(name);
}

void ChartNoPad::showName(const QString &name)
{
    name_ = name;
    heading_->setText(name.isEmpty() ? "챠트번호 선택" : "챠트번호 선택 -> " + name);
}

void ChartNoPad::keyPressEvent(QKeyEvent *key)
{
    if (isEnter(key)) return press("Enter");
    QWidget::keyPressEvent(key);
}

void ChartNoPad::press(const QString &key)
{
    if (key == "?") {
        const auto patient = pick<frmPersonSearch>(this);
        if (!patient) return;
        box_->setText(patient->chtNo);
        press("Enter");
    } else if (key == "Enter") {
        setPatient(chtNo(), patientName(chtNo()));
        emit entered();
    } else {
        box_->setText(key == "Clear" ? QString()
                      : key == "<--" ? chtNo().left(chtNo().size() - 1)
                                     : chtNo() + key);
        box_->setFocus();
    }
}
