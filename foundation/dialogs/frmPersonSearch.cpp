#include "foundation/dialogs/frmPersonSearch.h"

#include "foundation/telling.h"
#include "foundation/texts.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "platform/linefile.h"
#include "platform/prompts.h"

#include <QCheckBox>
#include <QLineEdit>

static const char optionFile[] = "persrch.ini";

frmPersonSearch::frmPersonSearch(QWidget *parent, const QString &name)
    : PickDialog("신상색인",
                 {{"수진자명", 90},
                  {"챠트번호", 90},
                  {"주민번호", 120},
                  {"피보험자", 90},
                  {"피보험자 주민번호", 120},
                  {"전화번호", 120, Sheet::Text, false, true}},
                 parent),
      similar_(new QCheckBox("유사 이름 찾기"))
{
    for (QLineEdit *&field : texts_) field = new QLineEdit;
    for (const auto by :
         {PatientSearch::ChartNumber, PatientSearch::ResidentNumber, PatientSearch::InsuredNumber})
        latin(texts_[by]);
    whole(texts_[PatientSearch::ChartNumber]);
    auto *form = new Form(3);
    form->add("수진자명", texts_[PatientSearch::Name]);
    form->add("챠트번호", texts_[PatientSearch::ChartNumber]);
    form->add("주민번호", texts_[PatientSearch::ResidentNumber]);
    form->add("피보험자", texts_[PatientSearch::InsuredName]);
    form->add("주민번호", texts_[PatientSearch::InsuredNumber]);
    form->add("", similar_);
    follow({texts_.begin(), texts_.end()});
    body()->addWidget(form);
    body()->addWidget(view_, 1);
    resize(760, 560);

    similar_->setChecked(findsSimilarNames());
    connect(similar_, &QCheckBox::clicked, this, [this] {
        search();
        texts_[PatientSearch::Name]->setFocus();
    });
    texts_[PatientSearch::Name]->setText(name.trimmed());
    texts_[PatientSearch::Name]->setFocus();
    // No row is chosen yet: who types a new patient's name and goes on with Enter must not pick somebody
    // unawares.
    if (!name.trimmed().isEmpty()) search();
}

void frmPersonSearch::search()
{
    int by = PatientSearch::Name;
    for (int i = 0; i < int(texts_.size()); ++i)
        if (!texts_[i]->text().trimmed().isEmpty()) by = i;
    const bool isName = by == PatientSearch::Name || by == PatientSearch::InsuredName;
    const QString text = isName ? texts_[by]->text().trimmed() : withoutDashes(texts_[by]->text());
    found_.clear();
    telling([&] { found_ = patients_.find(PatientSearch::By(by), text, similar_->isChecked()); });
    list(rowsOf(found_));
}

bool frmPersonSearch::findsSimilarNames() { return readLines(optionFile, {"-1"}).first().toInt(); }

QList<QStringList> frmPersonSearch::rowsOf(const QList<PatientSearch::Patient> &patients)
{
    QList<QStringList> rows;
    for (const PatientSearch::Patient &patient : patients)
        rows += {patient.name,        dashedId(patient.chtNo),         dashedId(patient.residentNumber),
                 patient.insuredName, dashedId(patient.insuredNumber), patient.telephone};
    return rows;
}

void frmPersonSearch::done(int result)
{
    writeLines(optionFile, {similar_->isChecked() ? "-1" : "0"}); // a habit, no matter if it fails
    PickDialog::done(result);
}
