#include "chart/slip/frmChtSelect.h"

#include "visit/panes/pastvisitlist.h"
#include "visit/panes/visitonscreen.h"

frmChtSelect::frmChtSelect(VisitOnScreen &screen) : Pane("모음장"), screen_(screen), list_(new PastVisitList)
{
    list_->addMenus(this);
    list_->isProtected = [this] { return screen_.isProtected; };
    setContent(list_);
    connect(list_, &PastVisitList::chosen, this, &frmChtSelect::chosen);
    connect(&screen, &VisitOnScreen::opened, this, &frmChtSelect::read);
    list_->markProtectionOf(screen);
}

void frmChtSelect::read()
{
    const Visit &visit = screen_.visit;
    list_->open(visit.isOpen() ? visit.chtNo() : QString(), visit.ymd);
    setReport(elsewhere());
}

// Where else the patient was on this day.
QString frmChtSelect::elsewhere() const
{
    try {
        return otherDepartments(screen_.visit.chtNo(), screen_.visit.ymd);
    } catch (const DbError &error) {
        return error.text;
    }
}
