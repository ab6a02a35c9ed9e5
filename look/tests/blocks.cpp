#include "look/commandbar.h"
#include "look/commands.h"
#include "look/dialog.h"
#include "look/dialogprompts.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/linedrawing.h"
#include "look/monthcalendar.h"
#include "look/pane.h"
#include "look/panearea.h"
#include "look/progress.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"

#include <QCheckBox>
#include <QLabel>
#include <QMainWindow>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTabBar>
#include <QtTest>

// Pictures of every block and of a main window made of them, to look at beside the design.
class Blocks : public QObject
{
    Q_OBJECT
private slots:
    void initTestCase() { Theme::apply(*qApp); }
    void blocks();
    void mainWindow();
    void dialog();
    void drawings();
};

struct Line {
    QString mark;
    Tone tone;
    QStringList cells;
};

static void fill(Sheet &sheet, const QList<Line> &lines)
{
    sheet.beginFill();
    sheet.setRows(int(lines.size()));
    for (int row = 1; row <= lines.size(); ++row) {
        const Line &line = lines[row - 1];
        for (int column = 1; column <= line.cells.size(); ++column)
            sheet.setText(row, column, line.cells[column - 1]);
        sheet.setTone(row, line.tone);
        sheet.setRowMark(row, line.mark);
    }
    sheet.endFill();
}

static void fillOrders(Sheet &sheet)
{
    sheet.setColumns({{"수가,약품 코드", 70},
                      {"증상,증세,처치명", 180, Sheet::Text, true, true},
                      {"하루 총 용량", 52, Sheet::Number, true},
                      {"처방 일수", 40, Sheet::Number, true},
                      {"청구에서 빼기", 60, Sheet::Check, true},
                      {"재료대", 60, Sheet::Amount}});
    fill(sheet, {{"", Tone::Plain, {"", "2026-01-12(공휴)"}},
                 {"증상", Tone::Plain, {"", "기침, 가래 3일째"}},
                 {"증세", Tone::Past, {"", "^인후 발적(+)"}},
                 {"예진", Tone::Notice, {"", "~체온 37.6"}},
                 {"내복", Tone::Plain, {"AAP5", "아세트아미노펜정 500mg", "3", "3", "", "18"}},
                 {"주사", Tone::Past, {"DICL", "디클로페낙주 75mg", "1", "1", "", "312"}},
                 {"물리", Tone::Notice, {"-P0103", "어깨 심층열치료", "1", "1", "", "1,060"}},
                 {"처치", Tone::Hold, {"DRES", "단순처치", "1", "1", "1", "640"}},
                 {"수술", Tone::Surgery, {"ABSC", "농양 절개술", "1", "1", "", "18,200"}},
                 {"검사", Tone::Lab, {"-L0102", "일반혈액검사(CBC)", "1", "1", "", "3,210"}},
                 {"방사", Tone::Xray, {"-X0101", "흉부 단순촬영 PA", "1", "1", "", "6,840"}},
                 {"비급", Tone::Warning, {"VITC+", "비타민C 수액", "1", "1", "", "30,000"}}});
    sheet.setFill(1, Fill::Head);
    for (int row = 1; row <= 4; ++row) sheet.setKind(row, 5, Sheet::Text);
}

void Blocks::blocks()
{
    QWidget page;
    page.resize(1120, 735);
    const auto place = [&](QWidget *widget, int x, int y, int width, int height) {
        widget->setParent(&page);
        widget->setGeometry(x, y, width, height);
    };
    const auto title = [&](const QString &text, int x, int y) {
        auto *label = new QLabel(text);
        label->setProperty("role", "strong");
        place(label, x, y - 1, 500, 20);
    };

    title("Visits, second row selected", 16, 16);
    Sheet visits(
        {{"대기자성명", 90}, {"대기분류", 76}, {"접수시간", 68}, {"", 100, Sheet::Text, false, true}});
    fill(visits, {{"", Tone::Plain, {"이서연", "1_P", "09:04:31", "접수대기"}},
                  {"", Tone::Plain, {"한소율", "0건강검진", "08:52:10", "접수대기, 접수구분 있음"}},
                  {"", Tone::Plain, {"최민준", "2_W", "08:41:33", "보류"}},
                  {"", Tone::Plain, {"임건우", "L->", "08:33:54", "검사지시"}},
                  {"", Tone::Plain, {"조은채", "L<-", "08:20:16", "검사완료"}},
                  {"", Tone::Plain, {"권나은", "1_P", "10:30:00", "예약"}},
                  {"", Tone::Quiet, {"류하린", "", "08:05:40", "완료"}}});
    visits.setTone(3, 1, Tone::Hold);
    visits.setTone(6, 1, Tone::Past);
    auto *visitView = new SheetView(&visits);
    visitView->setFramed(true);
    place(visitView, 16, 41, 532, 194);

    title("Order lines, an injection selected", 16, 251);
    Sheet orders;
    fillOrders(orders);
    auto *orderView = new SheetView(&orders);
    orderView->setRowHeads(true);
    orderView->setFramed(true);
    place(orderView, 16, 276, 532, 328);

    title("Fills with a meaning", 16, 620);
    Sheet fills({{"", 90}, {"", 200, Sheet::Text, false, true}});
    fill(fills, {{"정액", Tone::Plain, {"I10", "정액병명"}},
                 {"보호", Tone::Plain, {"2026", "^_^ 보호된 내원"}},
                 {"", Tone::Plain, {"2026", "보호되지 않은 내원"}}});
    fills.setFill(1, Fill::Fixed);
    fills.setFill(2, Fill::Fixed);
    fills.setFill(3, Fill::Open);
    auto *fillView = new SheetView(&fills);
    fillView->setRowHeads(true);
    fillView->setTitles(false);
    fillView->setFramed(true);
    place(fillView, 16, 645, 532, 74);

    title("Pane with report, command and an empty list", 572, 16);
    Sheet nobody(
        {{"대기자성명", 90, Sheet::Text, false, true}, {"대기분류", 76}, {"접수시간", 68}, {"접수분류", 60}});
    auto *nobodyView = new SheetView(&nobody);
    nobodyView->setEmptyText("기다리는 환자가 없습니다.");
    auto *pane = new Pane("대기자");
    pane->setReport("대기   0 명");
    pane->addCommand("대기구분 선택(1. 접수대기)");
    pane->setContent(nobodyView);
    place(pane, 572, 41, 532, 126);

    title("Fields", 572, 183);
    auto *name = new QLineEdit("이서연");
    auto *resident = new MaskField("000000-0000000");
    resident->setValue("7809152");
    auto *date = new DateField;
    date->setYmd("20260112");
    auto *days = new SpinField(1, 99);
    days->setValue(3);
    auto *checked = new QLineEdit("2026-01-05");
    checked->setReadOnly(true);
    auto *note = new NoteField;
    note->setText("페니실린 알레르기");
    auto *number = new QLineEdit("00 12");
    auto *form = new Form(2);
    form->add("수진자명", name);
    form->add("주민번호", resident);
    form->add("보험구분", new CodeCombo({"01.보험외래", "02.의료급여"}));
    form->add("접수일자", date);
    form->add("사용기간 :", days);
    form->add("확인 일자", checked);
    form->add("전달사항", note, 2);
    form->add("교부번호 :", number);
    form->setWrong(number, "교부번호는 숫자 다섯 자리입니다.");
    place(form, 572, 208, 532, 152);

    title("Buttons: main, ordinary, dangerous, not now", 572, 376);
    const QList<QPair<QString, QString>> buttons = {
        {"접    수", "main"}, {"저 장", ""}, {"챠트 삭제", "danger"}, {"저 장", ""}};
    for (int i = 0; i < buttons.size(); ++i) {
        auto *button = new QPushButton(buttons[i].first);
        button->setProperty("role", buttons[i].second);
        button->setEnabled(i < 3);
        place(button, 572 + 135 * i, 401, 127, 24);
    }

    title("Tabs", 572, 441);
    auto *tabs = new QTabBar;
    for (const char *text : {"내과", "소아과", "정형외과"}) tabs->addTab(text);
    place(tabs, 572, 466, 532, 29);

    title("Progress with stop and what was skipped", 572, 511);
    auto *progress = new Progress;
    place(progress, 572, 536, 532, 50);
    std::optional<Progress::Run> run(std::in_place, progress, 1284);
    run->skip("0010872 정유나");
    run->skip("0004418 배수아");
    run->at(796);

    title("Question", 572, 602);
    const Prompt prompt{"환자: 최민준씨를 대기자에서 삭제합니다.?",
                        "",
                        {Answer::Yes, Answer::No},
                        Answer::No,
                        Sign::Question};
    const QScopedPointer<Dialog> question(DialogPrompts::message(prompt, nullptr));
    question->show();
    QVERIFY(QTest::qWaitForWindowActive(question.data()));
    auto *picture = new QLabel;
    picture->setPixmap(question->grab());
    picture->setFrameShape(QFrame::Box);
    QPalette edge = picture->palette();
    edge.setColor(QPalette::WindowText, Theme::colour(Theme::Hue::Edge));
    picture->setPalette(edge);
    place(picture, 572, 627, 299, 92);
    question->close();

    page.show();
    QVERIFY(QTest::qWaitForWindowActive(&page));
    visitView->goTo(2, 1);
    orderView->goTo(6, 2);
    nobodyView->setFocus();
    auto *active = new QLabel;
    active->setPixmap(pane->grab());
    place(active, 572, 41, 532, 126);
    active->show();
    visitView->setFocus();
    keepPicture(&page, "blocks");
    run.reset();
}

static const QList<Command> chartCommands = {
    {"save", "병원관리(&H)", "챠트 저장", "Insert", "챠트저장", "save"},
    {"", "병원관리(&H)"},
    {"search", "병원관리(&H)", "환자색인", "F1", "이름색인", "search"},
    {"appointments", "병원관리(&H)", "예약관리", "F2", "예약관리", "calendar"},
    {"payments", "병원관리(&H)", "수납집계", "F3", "수납집계", "payment"},
    {"growth", "병원관리(&H)", "성장그라프", "F4", "성장그라프", "growth"},
    {"hold", "병원관리(&H)", "보류처리", "", "보류처리", "pause"},
    {"", "지원부서(&A)"},
    {"lab", "지원부서(&A)", "병리검사", "Ctrl+F1", "병리검사", "lab"},
    {"xray", "지원부서(&A)", "방사선촬영", "Ctrl+F2", "방사선촬영", "xray"},
    {"hearing", "지원부서(&A)", "청력검사", "Ctrl+F4", "청력검사", "ear", true},
};

void Blocks::mainWindow()
{
    QMainWindow window;
    window.resize(1366, 768);
    Commands commands(&window, chartCommands);
    for (const Command &command : chartCommands)
        if (!command.id.isEmpty()) commands.on(command.id, [] {});
    commands.fill(window.menuBar());
    auto *bar = new CommandBar(&commands);
    window.addToolBar(bar);
    auto *area = new PaneArea;
    window.setCentralWidget(area);

    Sheet waiting({{"대기자성명", 82}, {"대기분류", 76}, {"접수시간", 68}, {"접수분류", 62}});
    fill(waiting, {{"", Tone::Plain, {"한소율", "0건강검진", "08:52:10"}},
                   {"", Tone::Plain, {"이서연", "1_P", "09:04:31"}}});
    auto *waitingView = new SheetView(&waiting);
    auto *waitingPane = new Pane("대기자");
    waitingPane->setReport("대기  13 명");
    waitingPane->setContent(waitingView);
    area->add(waitingPane);

    auto *calendar = new MonthCalendar;
    calendar->setDate(QDate(2026, 1, 12));
    calendar->setDays({{QDate(2026, 1, 1), {Fill::None, false, true}},
                       {QDate(2026, 1, 5), {Fill::VisitInsured, false, false, "초", "보험"}},
                       {QDate(2026, 1, 9), {Fill::None, true}},
                       {QDate(2026, 1, 12), {Fill::VisitInsured}}});
    auto *calendarPane = new Pane("내원달력");
    calendarPane->setContent(calendar);
    area->add(calendarPane);

    auto *person = new Form(4, Form::Dense);
    auto *name = new QLineEdit("이서연");
    name->setProperty("large", true);
    auto *number = new QLineEdit("0012845");
    auto *age = new QLabel("47.4(여)");
    age->setProperty("role", "large");
    person->add("챠트번호", {number, name, age}, 2);
    person->newRow();
    auto *note = new NoteField;
    note->setText("페니실린 알레르기 - 아목시실린 금지");
    person->add("전달사항", note, 2);
    person->add("메   모", new NoteField, 2);
    person->add("보험구분", new CodeCombo({"01.보험외래"}));
    person->add("진료구분", new CodeCombo({"0.구분없음."}));
    person->add("접수구분", new CodeCombo({"0.구분없음"}));
    person->add("진 료 과", new CodeCombo({"01.내  과"}));
    auto *personPane = new Pane("환자신상");
    personPane->setReport("조합기호:2080 증번호:1-2204081733");
    for (const char *command : {"접 수", "보험변동 List", "저 장"}) personPane->addCommand(command);
    personPane->setScrollingContent(person);
    area->add(personPane);

    Sheet orders;
    fillOrders(orders);
    auto *orderView = new SheetView(&orders);
    orderView->setRowHeads(true);
    auto *slip = new Pane("Slip");
    slip->setReport("Price(36756) PT(1)");
    slip->setContent(orderView);
    area->add(slip);

    area->arrange({{1362, 686},
                   {{"대기자", {0, 0, 232, 456}},
                    {"내원달력", {0, 456, 232, 230}},
                    {"환자신상", {232, 0, 1130, 125}},
                    {"Slip", {232, 125, 718, 561}}}});
    window.show();
    QVERIFY(QTest::qWaitForWindowActive(&window));
    orderView->goTo(12, 2);
    area->setShown(slip, true);
    keepPicture(&window, "mainwindow");

    bar->setPictureSize(24);
    window.resize(560, 300);
    QTest::qWait(20);
    keepPicture(&window, "narrow");
}

// An end-of-visit dialog: one amount that matters, fields, the main button and the way out.
void Blocks::dialog()
{
    Dialog dialog("수납");
    Sheet amounts({{"", 118}, {"", 160, Sheet::Amount, false, true}});
    fill(amounts, {{"", Tone::Plain, {"총진료비", "36,756"}},
                   {"", Tone::Plain, {"본인부담", "11,000"}},
                   {"", Tone::Plain, {"수납금액", "41,000"}},
                   {"", Tone::Plain, {"2026-01-09", "4,800"}}});
    amounts.setLarge(3, true);
    auto *amountView = new SheetView(&amounts);
    amountView->setFramed(true);
    amountView->setTitles(false);

    Sheet items({{"처방명칭", 200, Sheet::Text, false, true},
                 {"일수", 44, Sheet::Number, true},
                 {"원외", 44, Sheet::Check, true},
                 {"용법", 120, Sheet::Choice, true, false, {"1.식후", "2.식전"}},
                 {"", 60, Sheet::Button}});
    fill(items, {{"", Tone::Plain, {"아세트아미노펜정 500mg", "3", "1", "1.식후", "변경"}},
                 {"", Tone::Past, {"디클로페낙주 75mg", "1", "", "", "변경"}}});
    auto *itemView = new SheetView(&items);
    itemView->setFramed(true);

    auto *form = new Form(2);
    auto *patient = new QLabel("이서연  47.4(여)");
    patient->setProperty("role", "large");
    auto *date = new DateField;
    date->setYmd("20260112");
    auto *number = new QLineEdit("00012");
    form->add("교부번호 :", {date, number});
    form->add("출력매수 :", new SpinField(1, 9));
    form->add("", new QCheckBox("질병분류출력"));
    form->add("영수증", new QRadioButton("일반 Printer영수증"));
    form->setWrong(date, "없는 날짜입니다.");

    auto *parts = new QHBoxLayout;
    parts->setSpacing(16);
    parts->addWidget(amountView, 1);
    parts->addWidget(itemView, 2);
    dialog.body()->addWidget(patient);
    dialog.body()->addLayout(parts, 1);
    dialog.body()->addWidget(form);
    auto *note = new QPlainTextEdit("가글액은 삼키지 마십시오.");
    note->setFixedHeight(48);
    dialog.body()->addWidget(note);
    dialog.addMain("발행, 출력 (Insert)");
    dialog.addWayOut("출력 않고 마침 (Esc)");
    dialog.resize(940, 420);
    dialog.show();
    QVERIFY(QTest::qWaitForWindowActive(&dialog));
    items.setRows(3);
    itemView->goTo(1, 4);
    itemView->setFocus();
    keepPicture(&dialog, "dialog");
}

void Blocks::drawings()
{
    QPixmap picture(40 * 16, 80);
    picture.fill(Theme::colour(Theme::Hue::Surface));
    QPainter painter(&picture);
    const QStringList names = lineDrawings();
    for (int i = 0; i < names.size(); ++i)
        drawLineDrawing(painter, names[i], QRect(40 * (i % 16) + 8, 40 * (i / 16) + 8, 24, 24),
                        Theme::colour(Theme::Hue::Quiet));
    keepPicture(picture.toImage(), "drawings");
}

QTEST_MAIN(Blocks)
#include "blocks.moc"
