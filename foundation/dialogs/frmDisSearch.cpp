#include "foundation/dialogs/frmDisSearch.h"

#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QTreeWidget>

static QList<Sheet::Column> columns(bool koreanNames)
{
    return {{"Code", 70},
            {"Nme", koreanNames ? 0 : 330},
            {"Nmk", 260, Sheet::Text, false, true},
            {"자기코드", 70}};
}

// The first and the last code of a block; groups and chapters have none.
static const int blockRole = Qt::UserRole;
static bool isBlock(const QTreeWidgetItem *item) { return item && item->data(0, blockRole).isValid(); }

frmDisSearch::frmDisSearch(QWidget *parent, const QString &name)
    : PickDialog("병명색인", columns(false), parent), tree_(new QTreeWidget), code_(latin(new QLineEdit)),
      name_(new QLineEdit(name)), korean_(new QCheckBox("한글명칭"))
{
    auto *form = new Form(3);
    form->add("Code", code_);
    form->add("명칭", name_, 2);
    auto *fields = new QHBoxLayout;
    fields->setSpacing(12);
    fields->addWidget(form, 1);
    fields->addWidget(korean_);
    fillTree();
    follow({code_, name_, tree_});
    connect(tree_, &QTreeWidget::currentItemChanged, this, [this](const QTreeWidgetItem *item) {
        if (isBlock(item)) begin(tree_);
    });
    connect(korean_, &QCheckBox::clicked, this, [this](bool on) {
        sheet_.setColumns(columns(on));
        search();
        name_->setFocus();
    });

    auto *found = new QVBoxLayout;
    found->setSpacing(12);
    found->addLayout(fields);
    found->addWidget(view_, 1);
    auto *both = new QHBoxLayout;
    both->setSpacing(12);
    both->addWidget(tree_);
    both->addLayout(found, 1);
    body()->addLayout(both, 1);
    resize(1200, 660);

    search();
    if (!name.isEmpty()) goToFirst();
    name_->setFocus();
}

void frmDisSearch::fillTree()
{
    tree_->ensurePolished(); // rows are measured as soon as they are there
    tree_->setHeaderHidden(true);
    tree_->setFixedWidth(350);
    tree_->setProperty("framed", true);
    for (const DiseaseGroup &group : diseaseGroups()) {
        auto *groupItem = new QTreeWidgetItem(tree_, {group.text});
        for (const DiseaseChapter &chapter : group.chapters) {
            auto *chapterItem = new QTreeWidgetItem(groupItem, {chapter.text});
            for (const DiseaseBlock &block : chapter.blocks)
                (new QTreeWidgetItem(chapterItem, {block.text}))
                    ->setData(0, blockRole, QStringList{block.first, block.last});
        }
    }
}

void frmDisSearch::search()
{
    const QString code = code_->text().trimmed(), name = name_->text().trimmed();
    const QTreeWidgetItem *item = tree_->currentItem();
    if (!code.isEmpty() || !name.isEmpty()) tree_->setCurrentItem(nullptr);
    if (code.isEmpty() && name.isEmpty() && isBlock(item)) {
        const QStringList codes = item->data(0, blockRole).toStringList();
        found_ = diseases_.between(codes.first(), codes.last());
    } else {
        found_ = name.isEmpty() ? diseases_.beginning(code) : diseases_.named(name, korean_->isChecked());
    }
    QList<QStringList> rows;
    for (const DiseaseSearch::Disease &disease : found_)
        rows += {disease.code, disease.english, disease.korean, disease.ownCode};
    list(rows);
}
