#include "visit/panes/frmChtDisease.h"

#include "foundation/codes.h"
#include "foundation/dialogs/frmDisSearch.h"
#include "foundation/telling.h"
#include "foundation/texts.h"
#include "look/sheetview.h"
#include "platform/bytetext.h"
#include "platform/latinkeys.h"
#include "platform/prompts.h"
#include "visit/panes/visitonscreen.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QRegularExpression>
#include <QScrollBar>

// Departments are listed under their codes, dentistry as 55 at the end.
static QStringList departments() { return ::Department::texts("00.진료과없음"); }

QList<Sheet::Column> frmChtDisease::columns()
{
    const auto choice = [](const QString &title, int width, const QStringList &texts) {
        return Sheet::Column{title, width, Sheet::Choice, true, false, texts};
    };
    return {
        {"병명코드",
         70,
         Sheet::Latin,
         true,
         false,
         {},
         "병명코드('+'우측,'-'좌측,'*'양측, 더블클릭-부위선택, 오른쪽클릭-주상병명 만들기)"},
        {"병명칭", 170, Sheet::Text, true, true},
        {"진료 개시일", 80, Sheet::Latin, true},
        {"수술 유무", 64, Sheet::Check, true},
        choice("진료과", 104, departments()),
        choice("결과", 66, Diagnosis::outcomes()),
        {"특정기호", 64, Sheet::Latin, true},
        {"상해외인", 64, Sheet::Latin, true},
        choice("상병구분", 96, Diagnosis::kinds()),
        choice("요양기관도착경로", 120, Diagnosis::arrivals()),
        choice("요양기관입원경로", 120, Diagnosis::admissions()),
    };
}

frmChtDisease::frmChtDisease(VisitOnScreen &screen)
    : Pane("Disease"), screen_(screen), sheet_(columns()), view_(new SheetView(&sheet_))
{
    view_->setRowHeads(true);
    view_->setEmptyText("환자를 찾으면 병명이 나옵니다.");
    view_->walk = [this](int row, int column, bool back) { walk(row, column, back); };
    view_->typingBegins = [this](const QString &) { return beginTyping(); };
    setContent(view_);
    connect(&screen, &VisitOnScreen::unsavedWanted, this, [this](QStringList &what) {
        if (view_->holdsRefused()) what += "챠트";
    });
    connect(&screen, &VisitOnScreen::opened, this, [this] {
        view_->dropEditing();
        fill();
        if (sheet_.rows()) view_->goTo(1, Code);
    });
    // Who comes by key goes on writing. Under a click the rows must stay where they are.
    connect(this, &Pane::activated, this, [this] {
        if (!QApplication::mouseButtons() && !view_->isEditing()) view_->lead(sheet_.rows(), Code);
    });
    // From the slip it is the codes and names that are looked at.
    connect(this, &Pane::deactivated, this, [this] { view_->horizontalScrollBar()->setValue(0); });
    connect(view_, &SheetView::keyPressed, this, &frmChtDisease::pressed);
    connect(&screen, &VisitOnScreen::diagnosesChanged, this, [this] {
        const int before = sheet_.rows();
        fill();
        if (!isActive() && !view_->isEditing() && sheet_.rows() > before)
            view_->goTo(sheet_.rows() - 1, Code); // added elsewhere
    });
    connect(&sheet_, &Sheet::edited, this, &frmChtDisease::take);
    connect(view_, &SheetView::menuWanted, this,
            [this](int row, int, const QPoint &at) { showMenu(row, at); });
}

// ---- showing

void frmChtDisease::fill()
{
    setReport({});
    const Diagnoses &diagnoses = screen_.visit.diagnoses;
    const int open = view_->isEditing() ? view_->row() : 0;
    // What is typed in a free row moves on when a diagnosis comes there with an order.
    if (open && sheet_.text(open, Code).isEmpty() && !diagnoses.at(open).isBlank())
        for (int row = open; row < diagnoses.firstFree(); ++row) sheet_.insertRow(row);
    sheet_.setRows(screen_.visit.isOpen() ? std::max(diagnoses.rows(), open) : 0);
    for (int row = 1; row <= sheet_.rows(); ++row) show(row);
}

void frmChtDisease::show(int row)
{
    const DiagnosisLine &line = screen_.visit.diagnoses.at(row);
    const bool isBlank = line.isBlank();
    const auto text = [&](int column, int place) {
        sheet_.setText(row, column, isBlank ? QString() : sheet_.column(column).choices.value(place));
    };
    // A diagnosis begins with its code; until then there is nothing to choose.
    for (int column = Surgery; column <= Admission; ++column)
        sheet_.setKind(row, column, isBlank ? Sheet::Latin : sheet_.column(column).kind);
    sheet_.setText(row, Code, line.code);
    sheet_.setText(row, Name, line.name);
    sheet_.setText(row, Started, line.started);
    sheet_.setChecked(row, Surgery, line.surgery);
    text(Department, line.department.place());
    text(Outcome, line.outcome);
    sheet_.setText(row, SpecialCode, line.specialCode);
    sheet_.setText(row, Cause, line.cause);
    text(Kind, line.kind);
    text(Arrival, line.arrival);
    text(Admission, line.admission);
    sheet_.setFill(row, line.fixedAmount ? Fill::Fixed : Fill::None);
    sheet_.setRowMark(row, line.fixedAmount ? "정액" : QString::number(row));
}

// ---- typing

// A row that only moved, or was typed in another way for the same, concerns this pane alone.
void frmChtDisease::change(const std::function<void(Diagnoses &)> &step)
{
    screen_.change([&](Visit &visit) { step(visit.diagnoses); });
    fill();
}

void frmChtDisease::take(int row, int column)
{
    const QString text = sheet_.text(row, column).trimmed();
    const bool isBlank = screen_.visit.diagnoses.at(row).isBlank();
    if (column == Code) return text.startsWith('?') ? search(row, text.mid(1)) : enter(row, text);
    if (column == Name && takesCode(text)) return view_->goTo(row, Code); // the next one follows
    static const QRegularExpression letters("[ㄱ-ㅣ]"); // stand alone in a mistyped code, but in no name
    if (column == Name && text.contains(letters))
        return refuse(QString("%1: 없는 병명입니다.").arg(text), SheetView::Kept);
    if (isBlank) return column == Name && !text.isEmpty() ? search(row, text) : fill();
    if (column == Started && !text.isEmpty() && !QDate::fromString(withoutDashes(text), "yyyyMMdd").isValid())
        return refuse(QString("%1: 없는 날짜입니다.").arg(text));
    if (column == Cause && !text.isEmpty() && !screen_.visit.diagnoses.hasRoomForMarks(row))
        return refuse(QString("상해외인은 %1번째 병명까지만 저장됩니다.").arg(Diagnoses::withMarks));
    DiagnosisLine line = screen_.visit.diagnoses.at(row);
    static const Class_ChtDisease stored;
    const Text &cell = column == SpecialCode ? stored.Rec_Tuk(1)
                       : column == Cause     ? stored.Rec_Sang(1)
                                             : stored.Rec_Nm(1);
    if (text != line.name && ByteLen(text) > cell.width()) // the master's own long name is cut
        return refuse(QString("%1: 길어서 저장할 수 없습니다.").arg(text));
    const int place = int(sheet_.column(column).choices.indexOf(text));
    switch (column) {
    case Name: line.name = text; break;
    case Started: line.started = withoutDashes(text); break;
    case Surgery: line.surgery = sheet_.checked(row, Surgery); break;
    case Department: line.department = ::Department(place); break;
    case Outcome: line.outcome = place; break;
    case SpecialCode: line.specialCode = text.toUpper(); break;
    case Cause: line.cause = text; break;
    case Kind: line.kind = place; break;
    case Arrival: line.arrival = place; break;
    case Admission: line.admission = place; break;
    }
    change([&](Diagnoses &diagnoses) { diagnoses[row] = line; });
}

void frmChtDisease::search(int row, const QString &name)
{
    const auto picked = pick<frmDisSearch>(this, name.trimmed());
    picked ? enter(row, *picked) : refuse({}, SheetView::GivenUp);
    view_->goTo(row, Code); // from where Enter goes on to the next code
}

void frmChtDisease::enter(int row, const QString &typed)
{
    Diagnoses after = screen_.visit.diagnoses;
    bool isFound = false;
    const auto find = [&] { isFound = after.enter(row, typed, screen_.visit.ymd) || typed.isEmpty(); };
    if (!telling(find, name())) return refuse({});
    if (isFound) return change([&](Diagnoses &diagnoses) { diagnoses = after; });
    fill();
    if (typed[0].script() == QChar::Script_Hangul) return search(row, typed); // no own code, so a name
    screen_.namesPatient(typed);
    refuse(QString("%1: 없는 병명코드입니다.").arg(typed.toUpper()), SheetView::Kept);
}

// The next diagnosis is also typed where the mouse has chosen a name, and with the keyboard in Hangul.
bool frmChtDisease::takesCode(const QString &name)
{
    const QString code = latinKeys(name);
    bool isTaken = false;
    telling([&] {
        change([&](Diagnoses &diagnoses) {
            isTaken = diagnoses.add(code, screen_.visit.ymd) || diagnoses.contains(code);
        });
    });
    return isTaken;
}

void frmChtDisease::refuse(const QString &why, SheetView::Refusal how)
{
    fill();
    setReport(why);
    view_->refuse(how);
}

void frmChtDisease::pressed(int row, int column, QKeyEvent *key)
{
    if (key->key() != Qt::Key_Delete || view_->isEditing() || row < 1) return;
    if (column != Name && sheet_.kind(row, column) != Sheet::Latin) return;
    key->accept();
    sheet_.setText(row, column, {});
    take(row, column);
}

// Codes are typed one below the other.
void frmChtDisease::walk(int row, int column, bool back)
{
    if (!back && (column == Code || column == Admission || screen_.visit.diagnoses.at(row).isBlank()))
        return view_->lead(qMin(row + 1, sheet_.rows()), Code);
    if (back && column == Code) return view_->goTo(qMax(row - 1, 1), Code);
    view_->goTo(row, column + (back ? -1 : 1));
}

// A code begins a new diagnosis, unless the user has chosen one that it is to replace.
bool frmChtDisease::beginTyping()
{
    const Diagnoses &diagnoses = screen_.visit.diagnoses;
    if (view_->isChosen() || view_->column() != Code || diagnoses.at(view_->row()).isBlank()) return true;
    if (const int free = diagnoses.firstFree()) {
        view_->goTo(free, Code);
        return true;
    }
    setReport(QString("병명은 %1개까지 입력할 수 있습니다.").arg(Diagnoses::most));
    return false;
}

// ---- the menu

void frmChtDisease::showMenu(int row, const QPoint &at)
{
    if (row < 1) return;
    if (row != view_->row()) view_->goTo(row, Code);
    QMenu menu;
    fillMenu(menu);
    menu.exec(at);
}

void frmChtDisease::fillMenu(QMenu &menu)
{
    const auto add = [&](const QString &text, const std::function<void(Diagnoses &, int row)> &change) {
        menu.addAction(text, this, [this, change] {
            if (!view_->finishEditing() || view_->row() < 1) return;
            this->change([&](Diagnoses &diagnoses) { change(diagnoses, view_->row()); });
        });
    };
    const auto setSite = [](const QString &site) {
        return [site](Diagnoses &diagnoses, int row) { diagnoses.setSite(row, site); };
    };
    const auto fix = [this](bool on) {
        return [this, on](Diagnoses &diagnoses, int row) {
            if (diagnoses.at(row).isBlank()) return;
            if (on && !diagnoses.hasRoomForMarks(row))
                return tell(QString("정액병명은 %1번째 병명까지만 저장됩니다.").arg(Diagnoses::withMarks),
                            name());
            diagnoses[row].fixedAmount = on;
        };
    };
    add("주 상병명 만들기", [this](Diagnoses &diagnoses, int row) {
        diagnoses.makeMain(row);
        view_->lead(1, Code);
    });
    menu.addSeparator();
    add("부위 표시 지우기", setSite({}));
    for (const QString &site : Diagnoses::sites()) add(site, setSite(site));
    menu.addSeparator();
    add("한 라인 지우기", [](Diagnoses &diagnoses, int row) { diagnoses.clear(row); });
    add("모두 지우기", [](Diagnoses &diagnoses, int) { diagnoses.clear(); });
    menu.addSeparator();
    add("정액병명 만들기", fix(true));
    add("정율병명 만들기", fix(false));
}
