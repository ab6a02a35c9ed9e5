#include "reception/registration/frmPersonFamily.h"

#include "foundation/telling.h"
#include "look/sheetview.h"
#include "platform/prompts.h"

#include <QMenu>

frmPersonFamily::frmPersonFamily(std::function<Registration()> onForm)
    : Pane("가계도"), tree_(std::move(onForm)), view_(new SheetView(&tree_.sheet))
{
    view_->setEmptyText("환자를 찾으면 가족이 나옵니다.");
    setContent(view_);
    connect(&tree_.sheet, &Sheet::edited, this, [this](int row, int column) {
        if (!telling([&] { tree_.typed(row, column); })) view_->refuse();
    });
    connect(view_, &SheetView::cellChosen, this, &frmPersonFamily::open);
    connect(view_, &SheetView::menuWanted, this,
            [this](int row, int, const QPoint &at) { showMenu(row, at); });
}

void frmPersonFamily::search()
{
    if (!isVisible()) return;
    const QString failure = tree_.search();
    view_->goTo(1, 1);
    setReport(tree_.owed() > 0 ? QString("[총미수금:%1]").arg(tree_.owed()) : QString());
    if (!failure.isEmpty()) tell(failure);
}

void frmPersonFamily::showEvent(QShowEvent *event)
{
    Pane::showEvent(event);
    search();
}

void frmPersonFamily::setInput(bool on)
{
    isInput_ = on;
    const int row = view_->row(), column = view_->column();
    tree_.setEditable(on);
    view_->goTo(row, column);
}

bool frmPersonFamily::mayLeave()
{
    if (!isVisible()) return true;
    view_->finishEditing();
    const QStringList names = tree_.unsaved();
    if (names.isEmpty() || ask(QString("가계도에 넣은 '%1'을(를) 저장하지 않았습니다.\n\n"
                                       "저장하려면 이름을 오른쪽 클릭하세요. 저장하지 않고 넘어갈까요?")
                                   .arg(names.join("', '")),
                               name(), Answer::No, Sign::Warning))
        return true;
    activate();
    return false;
}

void frmPersonFamily::open(int row)
{
    if (!isInput_ && row >= 1 && tree_.isStored(row) && !tree_.isPatientOnForm(row))
        emit patientWanted(tree_.sheet.text(row, FamilyTree::StoredNo));
}

void frmPersonFamily::showMenu(int row, const QPoint &at)
{
    const QString name = row ? tree_.sheet.text(row, FamilyTree::Name) : QString();
    const bool isStored = row && tree_.isStored(row),
               isRelative = !name.isEmpty() && !tree_.isPatientOnForm(row);
    QMenu menu;
    menu.addAction("입력모드로 전환", this, [this] { setInput(true); });
    menu.addAction("선택모드로 전환", this, [this] { setInput(false); });
    menu.addSeparator();
    menu.addAction(isRelative ? QString("'%1'을(를) 신상등록 및 가계도저장").arg(name) : "가계도저장", this,
                   [=, this] { follow(row, tree_.save(row)); })
        ->setEnabled(isRelative);
    menu.addSeparator();
    menu.addAction(isRelative ? QString("'%1'을(를) 가계도에서 삭제").arg(name) : "가계도 삭제", this,
                   [=, this] {
                       if (tree_.takeOut(row)) search();
                   })
        ->setEnabled(isRelative && isStored);
    menu.addSeparator();
    menu.addAction(name.isEmpty() ? "바로 접수하기" : QString("'%1'을(를) 바로 접수하기").arg(name), this,
                   [=, this] { follow(row, tree_.receive(row)); })
        ->setEnabled(!name.isEmpty());
    menu.exec(at);
}

void frmPersonFamily::follow(int row, const Registration::Result &result)
{
    if (result.listed) emit received(tree_.sheet.text(row, FamilyTree::StoredNo));
    if (result.openInstead.isEmpty()) return;
    tree_.sheet.setText(row, FamilyTree::Name, {}); // the user has just found him elsewhere
    emit patientWanted(result.openInstead);
}
