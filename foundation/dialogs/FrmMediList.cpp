#include "foundation/dialogs/FrmMediList.h"

#include "foundation/codes.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "platform/linefile.h"

#include <QCheckBox>

static const char optionsFile[] = "medilist.ini";

static QList<Sheet::Column> columns(bool koreanNames)
{
    return {{"코드", 90},
            {"연합코드", 110},
            {"영문명칭", koreanNames ? 0 : 290},
            {"한글명칭", 290, Sheet::Text, false, true}};
}

static QStringList classes()
{
    QStringList texts = ItemClass::texts();
    texts.first() = "00.조건없음";
    texts.last() = "63.처방전조제시참고사항";
    return texts;
}

static QStringList priceTypes()
{
    QStringList texts = PriceType::texts();
    texts.first() = "0.조건없음";
    return texts;
}

FrmMediList::FrmMediList(QWidget *parent, const QString &typed)
    : PickDialog("수가&약가 찾기", columns(false), parent), code_(latin(new QLineEdit)),
      claimCode_(latin(new QLineEdit)), name_(new QLineEdit(typed.mid(1).trimmed().toUpper())),
      itemClass_(new CodeCombo(classes())), priceType_(new CodeCombo(priceTypes())),
      korean_(new QCheckBox("한글명칭으로 찾기")), combined_(new QCheckBox("복합조건으로 찾기")),
      own_(new QCheckBox("자기코드로 찾기"))
{
    auto *form = new Form(4);
    form->add("코드", code_);
    form->add("연합코드", claimCode_);
    form->add("명칭", name_, 2);
    form->add("수가약가 분류", itemClass_, 2);
    form->add("수가약가 추가분류", priceType_, 2);
    follow({code_, claimCode_, name_, itemClass_, priceType_});

    const QStringList options = readLines(optionsFile).value(0).split(',');
    auto *checks = new QHBoxLayout;
    checks->setSpacing(16);
    for (int i = 0; QCheckBox * check : {korean_, combined_, own_}) {
        check->setChecked(options.value(i++).toInt());
        checks->addWidget(check);
        connect(check, &QCheckBox::clicked, this, [this] {
            takeOptions();
            name_->setFocus();
        });
    }
    checks->addStretch();
    body()->addWidget(form);
    body()->addLayout(checks);
    body()->addWidget(view_, 1);
    resize(860, 620);

    takeOptions();
    if (!name_->text().isEmpty()) goToFirst();
    name_->setFocus();
}

// Opening selects the text, but the user goes on typing it.
void FrmMediList::setVisible(bool visible)
{
    PickDialog::setVisible(visible);
    name_->end(false);
}

void FrmMediList::takeOptions()
{
    combines_ = combined_->isChecked();
    sheet_.setColumns(columns(korean_->isChecked()));
    search();
}

void FrmMediList::search()
{
    found_ = items_.find({code_->text().trimmed(), claimCode_->text().trimmed(), name_->text().trimmed(),
                          itemClass_->currentIndex(), priceType_->currentIndex(), korean_->isChecked(),
                          own_->isChecked()});
    QList<QStringList> rows;
    for (const ItemSearch::Item &item : found_)
        rows += {item.code, item.claimCode, item.english, item.korean};
    list(rows);
}

void FrmMediList::done(int result)
{
    QStringList options;
    for (const QCheckBox *check : {korean_, combined_, own_}) options += check->isChecked() ? "1" : "0";
    writeLines(optionsFile, {options.join(',')}); // a habit, no matter if it fails
    PickDialog::done(result);
}
