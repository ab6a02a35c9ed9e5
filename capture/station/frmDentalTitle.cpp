#include "capture/station/frmDentalTitle.h"

#include "capture/station/sidewindow.h"
#include "look/picturebox.h"
#include "platform/prompts.h"

#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QTreeWidget>

enum NodeType { LargeNode = QTreeWidgetItem::UserType, SmallNode };

static QTreeWidgetItem *smallNode(const QString &name)
{
    return new QTreeWidgetItem({'^' + name}, SmallNode);
}

static QString nameOf(const QTreeWidgetItem *node) { return node->text(0).mid(node->type() == SmallNode); }

frmDentalTitle::frmDentalTitle(CaptureSlots &station, QWidget *parent)
    : Dialog("타이틀 불러오기", parent), station_(station), tree_(new QTreeWidget), files_(new QListWidget),
      preview_(new PictureBox)
{
    tree_->setHeaderHidden(true);
    tree_->setContextMenuPolicy(Qt::CustomContextMenu);
    tree_->setToolTip("오른쪽 단추: 분류 첨가, 삭제, 배속");
    files_->setToolTip("두 번 누르면 목록에서 빠집니다.");
    files_->setUniformItemSizes(true);
    QVBoxLayout *pictures = titled("타일틀내 사진 미리보기", preview_);
    Theme::mark(files_, "framed", true);
    files_->setFixedHeight(146);
    pictures->addWidget(files_);
    auto *columns = new QHBoxLayout;
    columns->addLayout(titled("분류 및 분류내 타이틀", tree_), 2);
    columns->addLayout(pictures, 3);
    body()->addLayout(columns);
    addMain("모두 불러 오기", [this] { loadAll(); });
    addWayOut("취  소");
    resize(660, 540);

    connect(tree_, &QTreeWidget::currentItemChanged, this, &frmDentalTitle::listPictures);
    connect(tree_, &QWidget::customContextMenuRequested, this, &frmDentalTitle::showMenu);
    connect(files_, &QListWidget::currentTextChanged, this,
            [this](const QString &file) { preview_->setPicture(storedPicture(file)); });
    connect(files_, &QListWidget::itemDoubleClicked, this, [](QListWidgetItem *item) { delete item; });
    BuildCategoryTree();
}

void frmDentalTitle::BuildCategoryTree()
{
    tree_->clear();
    for (const Category &category : categoryTree()) {
        auto *node =
            category.isLarge ? new QTreeWidgetItem({category.name}, LargeNode) : smallNode(category.name);
        for (const QString &child : category.children) node->addChild(smallNode(child));
        tree_->addTopLevelItem(node);
    }
    tree_->expandAll();
}

void frmDentalTitle::listPictures(const QTreeWidgetItem *node)
{
    files_->clear();
    if (node && node->type() == SmallNode) files_->addItems(categoryPictures(nameOf(node)));
}

void frmDentalTitle::showMenu(const QPoint &point)
{
    const QTreeWidgetItem *node = tree_->itemAt(point);
    const QString name = node ? nameOf(node) : QString();
    QStringList children;
    for (int i = 0; node && i < node->childCount(); ++i) children += nameOf(node->child(i));

    auto *menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    const auto add = [&](const char *text, bool isEnabled, std::function<bool()> change) {
        menu->addAction(text, this,
                        [this, change] {
                            if (change()) BuildCategoryTree();
                        })
            ->setEnabled(isEnabled);
    };
    const auto newName = [](const QString &level) {
        return askText(QString("추가 할 %1 명칭을 50자 이내로 입력 하세요.").arg(level), level + " 추가")
            .value_or("");
    };
    const bool isLarge = node && node->type() == LargeNode, isSmall = node && !isLarge;
    add("대분류 첨가", true, [=] { return saveLargeCategory(newName("대분류")); });
    add("소분류 첨가", true, [=] { return addSmallCategory(newName("소분류")); });
    menu->addSeparator();
    add("대분류 삭제", isLarge, [=] {
        const QString question =
            "대분류 '%1'를(을) 삭제 합니다.\n대분류에 속해 있는 소분류도 같이 삭제가 됩니다.";
        return ask(question.arg(name), "대분류 삭제") &&
               deleteCategory(Class_Capture::LargeCategory, name, children);
    });
    add("소분류 삭제", isSmall, [=] {
        return ask(QString("소분류 '%1'를(을) 삭제 합니다.").arg(name), "소분류 삭제") &&
               deleteCategory(Class_Capture::SmallCategory, name);
    });
    menu->addSeparator();
    add("소분류 대분류에 배속", isSmall,
        [this, name] { return frmLargeTitleIn(name, this).exec() == Accepted; });
    menu->popup(tree_->viewport()->mapToGlobal(point));
}

void frmDentalTitle::loadAll()
{
    QStringList paths;
    for (int i = 0; i < files_->count(); ++i) paths += findPicture(files_->item(i)->text());
    station_.clearReferences();
    station_.loadReferences(paths);
    accept();
}

frmLargeTitleIn::frmLargeTitleIn(const QString &small, QWidget *parent)
    : Dialog(QString("'%1' 대분류에 종속 시키기").arg(small), parent)
{
    auto *list = new QListWidget;
    for (const QString &name : categoryNames(Class_Capture::LargeCategory)) list->addItem(name.toUpper());
    auto *large = new QLineEdit;
    connect(list, &QListWidget::currentTextChanged, large, &QLineEdit::setText);
    body()->addLayout(titled("분류내 대 타이틀 List", list), 1);
    body()->addWidget(large);
    addMain("저  장", [this, small, large] {
        if (!large->text().trimmed().isEmpty() && saveSmallCategory(small, large->text())) accept();
    });
    addWayOut("취  소");
    large->setFocus();
    resize(380, 360);
}
