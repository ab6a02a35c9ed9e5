#include "visit/panes/frmChtSlip_YB.h"

#include "foundation/records/usage.h"
#include "visit/panes/specialcodepage.h"
#include "visit/panes/usagepages.h"

#include <QPushButton>
#include <QTabWidget>

frmChtSlip_YB::frmChtSlip_YB(const QString &name, const QString &code, Page page, QWidget *parent)
    : Dialog(name, parent), name_(name), tabs_(new QTabWidget)
{
    LoadUsageTables(); // they may have been edited at another workstation
    usages_ = new UsagePage(page == Usages ? code : QString());
    files_ = new UsageFilesPage;
    special_ = new SpecialCodePage(page == SpecialCodes ? code : QString());
    tabs_->addTab(usages_, "처방전 용법 선택");
    tabs_->addTab(files_, "처방전 용법 설정");
    tabs_->addTab(special_, "수술 처치 용법");
    tabs_->setCurrentIndex(page);
    body()->addWidget(tabs_);
    addMain("확 인 (Insert)", [this] { confirm(); });
    none_ = addButton("지우기", [this] { take({}); });
    addWayOut("취 소 (Esc)");

    connect(usages_, &UsagePage::chosen, this, &frmChtSlip_YB::take);
    connect(files_, &UsageFilesPage::saved, usages_, &UsagePage::readLists);
    connect(files_, &UsageFilesPage::saved, this, [this, page] { tabs_->setCurrentIndex(page); });
    connect(special_, &SpecialCodePage::changed, this, &frmChtSlip_YB::showCode);
    connect(special_, &SpecialCodePage::chosen, this, &frmChtSlip_YB::confirm);
    connect(tabs_, &QTabWidget::currentChanged, this, &frmChtSlip_YB::showCode);
    showCode();
    tabs_->currentWidget()->setFocus();
}

void frmChtSlip_YB::take(const QString &code)
{
    code_ = code;
    accept();
}

void frmChtSlip_YB::confirm()
{
    switch (tabs_->currentIndex()) {
    case Usages: return take(usages_->code());
    case Files: return files_->save();
    case SpecialCodes: return take(special_->code());
    }
}

void frmChtSlip_YB::showCode()
{
    none_->setVisible(tabs_->currentIndex() != Files);
    const bool isSpecial = tabs_->currentIndex() == SpecialCodes;
    setWindowTitle(isSpecial ? QString("%1[%2]").arg(name_, special_->code()) : name_);
}
