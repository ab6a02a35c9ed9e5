#include "chart/slip/frmRtInfor.h"

#include "look/fields.h"
#include "look/form.h"
#include "look/sheetview.h"
#include "look/theme.h"
#include "platform/prompts.h"
#include "visit/panes/visitonscreen.h"
#include "visit/routines.h"

#include <QLabel>
#include <QPushButton>

frmRtInfor *frmRtInfor::openOver(QWidget *window, VisitOnScreen &screen)
{
    auto *presets = window->findChild<frmRtInfor *>();
    if (!presets) presets = new frmRtInfor(window, screen);
    // The last code must not wait for an Enter that replaces its routine.
    if (!presets->isVisible())
        for (QLineEdit *field : {presets->code_, presets->name_, presets->group_}) field->clear();
    presets->done_->clear();
    presets->show();
    presets->activateWindow();
    presets->code_->setFocus();
    presets->code_->selectAll();
    return presets;
}

frmRtInfor::frmRtInfor(QWidget *window, VisitOnScreen &screen)
    : Dialog("약속처방 관리", window), screen_(screen), form_(new Form), code_(latin(new QLineEdit)),
      name_(new QLineEdit), group_(latin(new QLineEdit)), done_(new QLabel)
{
    limitBytes(name_, SlipRow().Rec_DefDay.width());
    group_->setMaxLength(Routine::groupLength);
    done_->setTextFormat(Qt::PlainText);
    form_->add("약속코드", code_);
    form_->add("약속명칭", name_);
    form_->add("Group번호", group_);
    body()->addWidget(form_);
    body()->addWidget(done_);
    QPushButton *saveButton = addMain("약속처방 등록", [this] { save(); });
    Theme::mark(addButton("약속처방 삭제", [this] { remove(); }), "role", "danger");
    addWayOut("종    료");

    form_->onEnter(code_, [this] { return lookUp(), true; });
    form_->onEnter(group_, [saveButton] { return saveButton->setFocus(), false; });
    connect(code_, &QLineEdit::textEdited, done_, &QLabel::clear);
    setMinimumWidth(440);
}

QString frmRtInfor::key() const { return code_->text().trimmed(); }

Routine frmRtInfor::stored() const
{
    for (const Routine &routine : Routine::list())
        if (routine.key.compare(key(), Qt::CaseInsensitive) == 0) return routine;
    return {};
}

void frmRtInfor::lookUp()
{
    try {
        const Routine routine = stored();
        if (routine.key.isEmpty()) return;
        name_->setText(routine.title);
        group_->setText(routine.group);
    } catch (const DbError &error) {
        tell(error.text, windowTitle(), Sign::Warning);
    }
}

// False when it failed and the user gave up.
static bool writeRoutine(const std::function<void()> &step, const char *question, const char *title)
{
    for (;;) try {
            step();
            return true;
        } catch (const DbError &error) {
            if (!askRetry(error.number, error.text, question, title)) return false;
        }
}

static bool mayLeaveOut(const QStringList &names)
{
    const int shown = 15;
    const QString more = names.size() > shown ? QString("\n외 %1개").arg(names.size() - shown) : QString();
    return names.isEmpty() ||
           ask(QString("약속처방에는 처방 %1줄, 병명 %2개까지 들어갑니다. 다음을 빼고 등록할까요?\n\n%3")
                   .arg(SlipRow::lines)
                   .arg(Routine::mostDiagnoses)
                   .arg(names.mid(0, shown).join('\n') + more),
               "약속처방 등록");
}

void frmRtInfor::save()
{
    done_->clear();
    if (!SheetView::finishEditingAnywhere(parentWidget())) return; // the visit's, which is in another window
    if (key().isEmpty()) return code_->setFocus();
    const Visit &visit = screen_.visit;
    const auto refuse = [](const QString &why) { tell(why, "약속처방 등록", Sign::Warning); };
    if (visit.isHidden) return refuse("보호된 챠트는 약속처방으로 등록할 수 없습니다.");
    if (!visit.isOpen()) return refuse("챠트를 열고 그 처방을 등록하세요.");
    if (const int row = visit.orders.firstUnknown())
        return refuse(visit.orders.at(row).code + ": 없는 코드입니다.");

    Routine::Draft draft;
    try {
        if (!form_->check({{code_, Routine::isKey(key()) || !stored().key.isEmpty(),
                            "영문, 숫자 6자까지. 앞에 *, 끝에 + - * 는 못 씁니다."}}))
            return;
        draft = Routine{key(), name_->text(), group_->text(), {}, {}}.draft(visit);
    } catch (const std::exception &error) {
        return refuse(QString::fromUtf8(error.what()));
    }
    if (draft.slip.Lines.isEmpty() && draft.diseases.Rec_Codes(1)->isEmpty())
        return refuse("등록할 처방이나 병명이 없습니다.");
    if (!mayLeaveOut(draft.leftOut)) return;
    if (!writeRoutine([&] { Routine::store(draft); }, SlipRow().table().saveQuestion, "저장에러")) return;

    if (draft.visitRows != visit.orders.lines())
        screen_.change([&](Visit &visit) { visit.orders.setLines(draft.visitRows); });
    // Everybody who gets the routine is claimed with them, and some may be of the patient's earlier visits.
    QStringList diagnoses;
    for (int i = 1; i <= Routine::mostDiagnoses; ++i)
        if (!draft.diseases.Rec_Codes(i)->isEmpty()) diagnoses += draft.diseases.Rec_Codes(i);
    done_->setText(QString("*%1 약속처방을 등록하였습니다.").arg(key()) +
                   (diagnoses.isEmpty() ? QString() : "\n병명: " + diagnoses.join(", ")));
    emit changed();
}

void frmRtInfor::remove()
{
    done_->clear();
    if (key().isEmpty() || !ask("약속처방을 삭제합니다.", "약속처방 삭제")) return;
    bool wasThere = false;
    const auto step = [&] {
        wasThere = !stored().key.isEmpty();
        Routine::remove(key());
    };
    if (!writeRoutine(step, SlipRow().table().deleteQuestion, "삭제에러")) return;
    done_->setText('*' + key() + (wasThere ? " 약속처방을 삭제하였습니다." : " 약속처방은 없습니다."));
    emit changed();
}
