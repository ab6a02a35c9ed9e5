#include "look/commands.h"
#include "look/dialog.h"
#include "look/dialogprompts.h"
#include "look/fields.h"
#include "look/form.h"
#include "look/monthcalendar.h"
#include "look/pane.h"
#include "look/panearea.h"
#include "look/progress.h"
#include "look/sheetview.h"
#include "look/tests/innext.h"
#include "look/tests/typing.h"
#include "look/theme.h"
#include "look/typeahead.h"

#include <QAbstractItemView>
#include <QLabel>
#include <QMainWindow>
#include <QVBoxLayout>
#include <QtTest>

// How the blocks behave under the user's fingers.
class Behaviour : public QObject
{
    Q_OBJECT
private slots:
    void initTestCase() { Theme::apply(*qApp); }
    void textIsReadable();
    void enterWalksTheForm();
    void wrongFieldSaysWhy();
    void codesAndDatesAreTyped();
    void aClickMarksWhatIsWrittenOver();
    void aWindowOpensOnWhatIsWrittenOver();
    void typingGoesOnWhereItWas();
    void theWheelMovesNoKeys();
    void anOpenListIsTypedInLikeAClosedOne();
    void lettersWithAltAreNoText();
    void freeColumnTakesTheRest_data();
    void freeColumnTakesTheRest();
    void typingInTheGrid();
    void aClickMeansItsCell();
    void choiceInTheGrid();
    void aLongTextRunsOverEmptyCells();
    void entryAnsweredByQuestionCountsOnce();
    void syllableOpensTheEditor();
    void codesAndNumbersRefuseTheInputMethod();
    void whatAListDoesNotTakeIsTheWindows();
    void wholeRowsAreSorted();
    void singleCellsDifferFromTheirColumn();
    void aPictureIsReadWhenItComesIntoView();
    void commandTakesWhatIsBeingTyped();
    void aRefusedEntryHoldsEverythingButTheWayOut();
    void deleteEmptiesTheCell();
    void theKeysStayWhereAClickHasSentThem();
    void ticksAndMenusMeanTheirRow();
    void theWindowsKeysInAnOpenList();
    void messageAnswers_data();
    void messageAnswers();
    void aDoubleClickDoesNotPassADialogThatOpens();
    void keysBehindTheOneThatClosesADialogPassIt();
    void aNoticeIsAnsweredBeforeItIsThere();
    void aDialogThatComesWhileAnotherClosesTakesKeys();
    void questionForACodeIsLatin();
    void panesKeepTheirPlaces();
    void neighboursGiveWay();
    void aDrawnEdgePassesOthersAndStopsInTime();
    void calendarWalksDaysAndMonths();
    void runCanBeStopped();
};

static void show(QWidget &window)
{
    window.show();
    window.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&window));
}

static double luminance(const QColor &colour)
{
    const auto part = [](double c) { return c <= 0.03928 ? c / 12.92 : std::pow((c + 0.055) / 1.055, 2.4); };
    return 0.2126 * part(colour.redF()) + 0.7152 * part(colour.greenF()) + 0.0722 * part(colour.blueF());
}

static double contrast(const QColor &a, const QColor &b)
{
    const double light = qMax(luminance(a), luminance(b)), dark = qMin(luminance(a), luminance(b));
    return (light + 0.05) / (dark + 0.05);
}

void Behaviour::textIsReadable()
{
    QList<QColor> grounds = {Theme::colour(Theme::Hue::Surface), Theme::colour(Theme::Hue::Selected)};
    for (int fill = int(Fill::Head); fill <= int(Fill::VisitInpatient); ++fill)
        grounds += Theme::colour(Fill(fill));
    for (int tone = int(Tone::Plain); tone <= int(Tone::Quiet); ++tone)
        for (const QColor &ground : grounds)
            QVERIFY2(contrast(Theme::colour(Tone(tone)), ground) >= 4.5,
                     qPrintable(QString("tone %1 on %2: %3")
                                    .arg(tone)
                                    .arg(ground.name())
                                    .arg(contrast(Theme::colour(Tone(tone)), ground))));
    QVERIFY(contrast(Theme::colour(Theme::Hue::Faint), Theme::colour(Theme::Hue::Head)) >= 4.5);
}

void Behaviour::enterWalksTheForm()
{
    Form form(2);
    QLineEdit name, fixed, town;
    fixed.setReadOnly(true);
    CodeCombo insurance({"01.보험외래"});
    form.add("수진자명", &name);
    form.add("확인 일자", &fixed);
    form.add("주   소", {&town, new QLabel("면")});
    form.add("보험구분", &insurance);
    QSignalSpy finished(&form, &Form::finished);
    bool found = false;
    form.onEnter(&name, [&] { return found; });
    show(form);

    name.setFocus();
    QTest::keyClick(&name, Qt::Key_Return);
    QVERIFY(name.hasFocus()); // the search found nobody
    found = true;
    QTest::keyClick(&name, Qt::Key_Return);
    QVERIFY(town.hasFocus());
    QTest::keyClick(&town, Qt::Key_Enter);
    QVERIFY(insurance.hasFocus());
    QTest::keyClick(&insurance, Qt::Key_Return, Qt::ShiftModifier);
    QVERIFY(town.hasFocus());
    QCOMPARE(finished.count(), 0);
    QTest::keyClick(&insurance, Qt::Key_Return);
    QCOMPARE(finished.count(), 1);
}

void Behaviour::wrongFieldSaysWhy()
{
    Form form(2);
    QLineEdit number;
    DateField date;
    form.add("교부번호 :", &number);
    form.newRow();
    form.add("접수일자", &date);
    show(form);
    form.setWrong(&number, "교부번호는 숫자 다섯 자리입니다.");
    QVERIFY(form.hasWrong());
    QTest::keyClicks(&number, "1");
    QVERIFY(!form.hasWrong());

    date.setFocus();
    QTest::keyClicks(&date, "20260230");
    QTest::keyClick(&date, Qt::Key_Return);
    QVERIFY(form.hasWrong());
    QVERIFY(date.hasFocus());

    Form crowded(1);
    QLineEdit chtNo, name;
    crowded.add("챠트번호", {&chtNo, &name});
    crowded.check({{&chtNo, false, "챠트번호를 넣으세요."}, {&name, false, "수진자명을 넣으세요."}});
    show(crowded);
    QStringList reasons;
    for (const QLabel *label : crowded.findChildren<QLabel *>())
        if (label->isVisible() && label->property("role") == "error") reasons += label->text();
    QCOMPARE(reasons, QStringList{"챠트번호를 넣으세요."});
}

void Behaviour::codesAndDatesAreTyped()
{
    QApplication::setKeyboardInputInterval(100);
    CodeCombo combo({"00.조건없음", "01.보험외래", "02.의료급여", "12.자보", "A.기타"});
    const auto typed = [&](const char *keys) {
        QTest::qWait(QApplication::keyboardInputInterval() + 10); // a pause starts a new code
        QTest::keyClicks(&combo, keys);
        return combo.code();
    };
    QCOMPARE(typed("2"), "02");
    QCOMPARE(typed("12"), "12");
    QCOMPARE(typed("01"), "01");
    QCOMPARE(typed("a"), "A");
    QCOMPARE(typed("7"), "A"); // no such code

    QWidget window;
    auto *layout = new QVBoxLayout(&window);
    auto *before = new QLineEdit;
    auto *date = new DateField;
    auto *resident = new MaskField("000000-0000000");
    for (QWidget *field : QWidgetList{before, date, resident}) layout->addWidget(field);
    date->setYmd("20251231");
    show(window);
    before->setFocus();
    QTest::keyClick(before, Qt::Key_Tab);
    QTest::keyClicks(date, "20260112");
    QCOMPARE(date->ymd(), "20260112");
    QTest::keyClick(date, Qt::Key_Down);
    QCOMPARE(date->date(), QDate(2026, 1, 11));
    date->setDate({});
    QVERIFY(date->isEmpty());
    QCOMPARE(date->ymd(), "");
    QTest::keyClick(date, Qt::Key_Tab);
    QTest::keyClicks(resident, "780915-2");
    QCOMPARE(resident->value(), "7809152");

    QLineEdit number("12018");
    limitDigits(&number, 15);
    number.selectAll();
    for (const char letter : {'r', '1', 's', '2'}) { // a name's keys leave nobody's number
        QTest::keyClick(&number, letter);
        QCoreApplication::processEvents();
    }
    QCOMPARE(number.text(), "12");

    DashedField postcode(3, 6);
    postcode.setText("411370");
    emit postcode.editingFinished();
    QCOMPARE(postcode.text(), "411-370");
    postcode.selectAll();
    emit postcode.editingFinished(); // as when a dialog takes the keys
    QVERIFY(postcode.hasSelectedText());
}

void Behaviour::aClickMarksWhatIsWrittenOver()
{
    QWidget window;
    auto *layout = new QVBoxLayout(&window);
    auto *before = new QLineEdit, *amount = whole(latin(new QLineEdit));
    auto *date = new DateField;
    auto *time = whole(new MaskField("99:99:99"));
    auto *days = new SpinField(1, 99);
    auto *telephone = latin(new QLineEdit);
    auto *resident = new MaskField("000000-0000000");
    for (QWidget *field : QWidgetList{before, amount, date, time, days, telephone, resident})
        layout->addWidget(field);
    amount->setText("0");
    date->setYmd("20261228");
    time->setValue("100000");
    days->setValue(3);
    telephone->setText("031-900");
    show(window);
    const struct {
        QLineEdit *line;
        const char *typed, *shown;
    } fields[] = {{amount, "1000", "1000"},
                  {date->lineEdit(), "20261229", "2026-12-29"},
                  {time, "143000", "14:30:00"},
                  {days->findChild<QLineEdit *>(), "5", "5"},
                  {telephone, "1", "1031-900"}};
    for (const auto &[line, typed, shown] : fields) {
        QTest::mouseClick(line, Qt::LeftButton, {}, QPoint(2, line->height() / 2));
        type(typed);
        QCOMPARE(line->text(), shown);
    }
    resident->setFocus();
    QTest::mouseClick(resident, Qt::LeftButton, {}, QPoint(60, 5)); // an empty pattern
    type("900101");
    QCOMPARE(resident->value(), "900101");
    amount->setFocus(); // as a command gives the keys
    type("2000");
    QCOMPARE(amount->text(), "2000");
    date->setFocus();
    type("20261230");
    date->setYmd("20261229"); // the screen refuses it
    type("20261231");
    QCOMPARE(date->ymd(), "20261231");
    amount->setFocus();
    date->setFocus(Qt::TabFocusReason); // Enter has led there, and it is clicked all the same
    QTest::mouseClick(date->lineEdit(), Qt::LeftButton, {}, QPoint(date->lineEdit()->width() - 2, 5));
    type("20270102");
    QCOMPARE(date->ymd(), "20270102");
    QTest::mouseClick(amount, Qt::LeftButton, {}, QPoint(2, 5));
    QVERIFY(amount->hasSelectedText());
    QTest::mouseClick(amount, Qt::LeftButton, {}, QPoint(2, 5)); // to correct one digit
    QVERIFY(!amount->hasSelectedText());
}

void Behaviour::aWindowOpensOnWhatIsWrittenOver()
{
    Dialog takings("수납현황");
    auto *number = whole(latin(new QLineEdit("11959")));
    takings.body()->addWidget(number);
    number->setFocus();
    show(takings);
    number->clearFocus();
    number->setFocus(Qt::MenuBarFocusReason);
    type("99");
    QWidget other;
    show(other);
    show(takings);
    type("82");
    QCOMPARE(number->text(), "9982");
}

void Behaviour::typingGoesOnWhereItWas()
{
    QWidget window;
    auto *layout = new QVBoxLayout(&window);
    auto *form = new Form;
    auto *telephone = latin(new QLineEdit), *name = new QLineEdit, *insurer = whole(latin(new QLineEdit));
    auto *resident = new MaskField("000000-0000000");
    auto *date = new DateField;
    auto *days = new SpinField(1, 99);
    connect(insurer, &QLineEdit::editingFinished, insurer, [=] { insurer->setModified(false); }); // looked up
    for (QWidget *field : QWidgetList{telephone, name, insurer, resident, date, days}) form->add("", field);
    Pane *pane = paneOf("환자신상", form), *list = paneOf("대기자", new QLineEdit);
    layout->addWidget(pane);
    layout->addWidget(list);
    show(window);
    const auto interrupt = [&] {
        list->activate();
        pane->activate();
    };
    const struct {
        QWidget *field;
        QLineEdit *line;
        const char *stands, *typed, *then, *shown;
        int from = -1; // where it is corrected
    } fields[] = {
        {telephone, telephone, "", "0105555", "6666", "01055556666"},
        {telephone, telephone, "01055556666", "7", "8", "0107855556666", 3},
        {telephone, telephone, "01055556666", "", "031", "031"},
        {name, name, "이서연", "", "12450", "12450"},
        {insurer, insurer, "", "30", "13", "3013"},
        {resident, resident, "", "900101", "1234567", "900101-1234567"},
        {resident, resident, "", "9001011234567", "8", "8-"}, // there was no more to come
        {date, date->lineEdit(), "2026-12-28", "2027", "0102", "2027-01-02"},
        {date, date->lineEdit(), "2026-12-28", "", "20270103", "2027-01-03"},
        {days, days->findChild<QLineEdit *>(), "3", "1", "4", "14"},
    };
    for (const auto &[field, line, stands, typed, then, shown, from] : fields) {
        line->setText(stands);
        field->setFocus(Qt::TabFocusReason);
        if (from >= 0) line->setCursorPosition(from);
        type(typed);
        interrupt();
        pane->activate(); // the keys are there already
        type(then);
        QCOMPARE(line->text(), shown);
    }
    QWidget other; // another program's window
    date->setDate(QDate(2026, 12, 28));
    date->setFocus();
    type("2027");
    show(other);
    show(window);
    type("0104");
    QCOMPARE(date->ymd(), "20270104");
}

void Behaviour::theWheelMovesNoKeys()
{
    QWidget window;
    auto *layout = new QVBoxLayout(&window);
    auto *dose = new QLineEdit;
    Sheet sheet({{"코드"}});
    auto *list = new ListField;
    list->addItems({"하나", "둘"});
    QWidgetList others{list, new CodeCombo({"01.보험외래", "02.보호1외래"}), new DateField,
                       new SpinField(0, 9), new SheetView(&sheet)};
    layout->addWidget(dose);
    for (QWidget *other : others) layout->addWidget(other);
    show(window);
    dose->setFocus();
    for (QWidget *other : others) {
        const QPointF at = other->rect().center();
        QWheelEvent notch(at, other->mapToGlobal(at), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
        QApplication::sendEvent(other, &notch);
        QVERIFY2(dose->hasFocus(), other->metaObject()->className());
    }
    QCOMPARE(list->currentText(), "하나");
}

void Behaviour::anOpenListIsTypedInLikeAClosedOne()
{
    Form form;
    CodeCombo insurance({"00.일반외래", "01.보험외래", "02.보호1외래"});
    QLineEdit next;
    form.add("보험구분", &insurance);
    form.add("증번호", &next);
    show(form);
    insurance.setCurrentIndex(1);
    insurance.showPopup();
    QTest::keyClick(insurance.view(), Qt::Key_0);
    QCOMPARE(insurance.code(), "00");
    insurance.showPopup();
    QTest::keyClick(insurance.view(), Qt::Key_Return);
    QTRY_COMPARE(form.focusWidget(), &next); // and isn't changed by what is typed now
}

void Behaviour::lettersWithAltAreNoText()
{
    QLineEdit name("권나은");
    show(name);
    name.selectAll();
    QKeyEvent key(QEvent::KeyPress, Qt::Key_L, Qt::AltModifier, "l");
    QApplication::sendEvent(&name, &key);
    QCOMPARE(name.text(), "권나은");
}

void Behaviour::freeColumnTakesTheRest_data()
{
    QTest::addColumn<int>("width");
    QTest::addColumn<int>("name");  // width of the column that stretches
    QTest::addColumn<int>("whole"); // columns in view
    QTest::newRow("all fit") << 400 << 400 - 160 << 3;
    QTest::newRow("last is out of view, not cut") << 250 << 250 - 80 << 2;
    QTest::newRow("only one fits") << 150 << 150 << 1;
}

void Behaviour::freeColumnTakesTheRest()
{
    QFETCH(int, width);
    Sheet sheet({{"이름", 100, Sheet::Text, false, true}, {"시간", 80}, {"분류", 80}, {"숨김", 0}});
    SheetView view(&sheet);
    view.resize(width, 200);
    show(view);
    QTEST(view.columnWidth(0), "name");
    QCOMPARE(view.columnWidth(1), 80);
    QVERIFY(view.isColumnHidden(3));

    sheet.setColumns({{"이름", 100}, {"시간", 80}, {"주소", 300, Sheet::Text, false, true}}); // out of view
    QList<int> edges;
    for (int column = 0; column < 3; ++column)
        edges += view.columnViewportPosition(column) + view.columnWidth(column);
    QVERIFY(edges.contains(width));
}

void Behaviour::typingInTheGrid()
{
    Sheet sheet({{"코드", 80, Sheet::Text, true},
                 {"금액", 80, Sheet::Amount, true},
                 {"빼기", 60, Sheet::Check, true}});
    sheet.setRows(3);
    sheet.setFill(2, Fill::Head);
    SheetView view(&sheet);
    QSignalSpy edited(&sheet, &Sheet::edited);
    view.resize(400, 200);
    show(view);
    view.goTo(1, 1);
    const auto type = [](const QString &keys) {
        for (const QChar key : keys) // to whatever has the keys by now
            key == '\n' ? QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return)
                        : QTest::keyClick(QApplication::focusWidget(), key.toLatin1());
    };
    type("aap5\n12500\n \n");
    QCOMPARE(sheet.text(1, 1), "aap5");
    QCOMPARE(sheet.text(1, 2), "12,500");
    QVERIFY(sheet.checked(1, 3));
    QCOMPARE(edited.count(), 3);
    QCOMPARE(QPoint(view.row(), view.column()), QPoint(3, 1)); // past the heading

    type("x");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
    QCOMPARE(sheet.text(3, 1), "");

    type("z");
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, {350, 150}); // beside the cells
    view.goTo(3, 1);
    QCOMPARE(sheet.text(3, 1), "z");

    view.walk = [&](int row, int column, bool back) { view.goTo(row, back ? 1 : column + 2); };
    type("\n");
    QCOMPARE(view.column(), 3);
}

// Also in another row than the selected one: what is typed next must not go over that row's code.
void Behaviour::aClickMeansItsCell()
{
    Sheet sheet({{"코드", 60, Sheet::Text, true}, {"용량", 60, Sheet::Number, true}});
    sheet.setRows(2);
    SheetView view(&sheet);
    show(view);
    view.goTo(1, 1);
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, view.visualRect(sheet.index(1, 1)).center());
    QCOMPARE(view.currentIndex(), sheet.index(1, 1));
}

void Behaviour::choiceInTheGrid()
{
    Sheet sheet({{"용법", 200, Sheet::Choice, true, false, {"1.식후", "2.식전", "3.취침", "12.필요시"}}});
    sheet.setRows(2);
    SheetView view(&sheet);
    QSignalSpy edited(&sheet, &Sheet::edited);
    show(view);
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, QPoint(20, 10));
    auto *combo = view.findChild<CodeCombo *>();
    QVERIFY(combo && combo->view()->isVisible());
    QTest::keyClick(combo->view(), Qt::Key_Down);
    QTest::keyClick(combo->view(), Qt::Key_Return);
    QTRY_COMPARE(sheet.text(1, 1), "2.식전");
    QCOMPARE(edited.count(), 1);
    QVERIFY(!view.isEditing());
    QCOMPARE(view.row(), 2); // what is typed now is the next one's

    show(view); // the closed list gives the keys back only where there is a window system
    view.goTo(1, 1);
    QTest::keyClick(&view, Qt::Key_3); // or typed
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    QCOMPARE(sheet.text(1, 1), "3.취침");
    QCOMPARE(view.row(), 2);

    QTest::qWait(1);
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, QPoint(20, 10)); // or both
    const QPointer cell = view.findChildren<CodeCombo *>().last();
    QTest::qWait(10); // it gets the keys
    QTest::keyClick(cell->view(), Qt::Key_1);
    QTest::qWait(10);
    QVERIFY(cell);
    for (const Qt::Key key : {Qt::Key_2, Qt::Key_Return}) QTest::keyClick(cell, key);
    QCOMPARE(sheet.text(1, 1), "12.필요시");
}

void Behaviour::aLongTextRunsOverEmptyCells()
{
    Sheet sheet({{"증상", 60, Sheet::Text, true}, {"용량", 60, Sheet::Number, true}});
    sheet.setRows(1);
    SheetView view(&sheet);
    show(view);
    const QRect dose = view.visualRect(sheet.index(0, 1));
    const auto isWritten = [&] {
        const QImage shown = view.viewport()->grab(dose.adjusted(0, 3, -10, -3)).toImage();
        for (int x = 0; x < shown.width(); ++x)
            for (int y = 0; y < shown.height(); ++y)
                if (qGray(shown.pixel(x, y)) < 128) return true;
        return false;
    };
    view.clearSelection();
    view.setCurrentIndex({});
    QVERIFY(!isWritten());
    sheet.setText(1, 1, "페니실린 주사 뒤");
    QVERIFY(isWritten());
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, dose.center());
    QCOMPARE(view.column(), 2);
}

void Behaviour::entryAnsweredByQuestionCountsOnce()
{
    DialogPrompts prompts;
    Sheet sheet({{"코드", 80, Sheet::Text, true}, {"이름", 80, Sheet::Text, true}});
    sheet.setRows(1);
    SheetView view(&sheet);
    int entries = 0;
    connect(&sheet, &Sheet::edited, this, [&](int row) {
        ++entries;
        QTimer::singleShot(50, this, [] { QTest::keyClick(QApplication::activeModalWidget(), Qt::Key_Y); });
        if (ask("추가합니까?")) sheet.setText(row, 2, "추가");
    });
    show(view);
    view.goTo(1, 1);
    QTest::keyClick(&view, Qt::Key_A);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    QCOMPARE(entries, 1);
    QCOMPARE(sheet.text(1, 2), "추가");
    QCOMPARE(view.column(), 2);
}

// Hangul comes from the input method, not as keys.
void Behaviour::syllableOpensTheEditor()
{
    Sheet sheet({{"증상", 200, Sheet::Text, true}});
    sheet.setRows(1);
    SheetView view(&sheet);
    show(view);
    view.goTo(1, 1);
    const QSignalSpy moved(qApp, &QApplication::focusChanged);
    QInputMethodEvent composing("ㄱ", {});
    QApplication::sendEvent(QApplication::focusWidget(), &composing);
    QVERIFY(view.isEditing());
    QInputMethodEvent done;
    done.setCommitString("기침");
    QApplication::sendEvent(QApplication::focusWidget(), &done);
    QCOMPARE(QGuiApplication::inputMethod()->queryFocusObject(Qt::ImSurroundingText, {}).toString(), "기침");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    QCOMPARE(sheet.text(1, 1), "기침");
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QCOMPARE(moved.count(), 0); // with each move the input method would drop a syllable
}

void Behaviour::codesAndNumbersRefuseTheInputMethod()
{
    QWidget form;
    QVERIFY(takesHangul(new NoteField(&form)));
    for (QWidget *field :
         QWidgetList{latin(new QLineEdit(&form)), new MaskField("000", &form), new DashedField(3, 6, &form),
                     new SpinField(0, 9, &form), new DateField(&form)})
        QVERIFY2(!takesHangul(field), field->metaObject()->className());

    Sheet sheet({{"코드", 80, Sheet::Latin, true},
                 {"증상", 80, Sheet::Text, true},
                 {"용량", 80, Sheet::Number, true}});
    sheet.setRows(1);
    SheetView view(&sheet);
    show(view);
    view.goTo(1, 1);
    for (const bool hangul : {false, true, false}) {
        QCOMPARE(takesHangul(), hangul);
        type("1");
        QCOMPARE(takesHangul(), hangul);
        QTest::keyClick(&view, Qt::Key_Return);
    }
}

void Behaviour::whatAListDoesNotTakeIsTheWindows()
{
    struct : QWidget {
        QStringList typed;
        void keyPressEvent(QKeyEvent *key) override { typed += key->text(); }
    } window;
    Sheet sheet({{"Code", 80, Sheet::Latin}, {"명칭", 80}});
    sheet.setTexts({{"AMLO"}, {"LOSA"}, {"METF"}});
    auto *list = new SheetView(&sheet, &window);
    show(window);
    list->setFocus();
    type("x");
    list->setSearched(1);
    type("met");
    QCOMPARE(list->row(), 3);
    press(Qt::Key_Up); // another search begins
    QVERIFY(!takesHangul());
    type("lope");
    QCOMPARE(window.typed, (QStringList{"x", "lop", "e"}));

    sheet.setEditable(3, 2, true);
    list->goTo(3, 2);
    type("m");
    QVERIFY(list->isEditing());
    QCOMPARE(window.typed.size(), 3);
}

void Behaviour::wholeRowsAreSorted()
{
    Sheet sheet({{"성명"}, {"일자"}, {"금액", 80, Sheet::Amount}});
    for (const QString line : {"합계 9 99,999", "가 2 10,000", "나 1 9,000", "다 2 9,000", "라 1 9,000"}) {
        sheet.setRows(sheet.rows() + 1);
        for (int column = 1; column <= 3; ++column)
            sheet.setText(sheet.rows(), column, line.section(' ', column - 1, column - 1));
    }
    sheet.setRowMark(2, "야");
    sheet.join(2, 1, 2);
    SheetView view(&sheet);
    view.goTo(2, 1);
    const auto names = [&] {
        QString all;
        for (int row = 1; row <= sheet.rows(); ++row) all += sheet.text(row, 1);
        return all;
    };
    sheet.sortRows({{3}}, 2);
    QCOMPARE(names(), "합계나다라가");
    QCOMPARE(sheet.rowMark(5), "야");
    QCOMPARE(view.row(), 5);
    QCOMPARE(view.columnSpan(4, 0), 2);
    QCOMPARE(view.columnSpan(1, 0), 1);
    sheet.sortRows({{2}, {3, Qt::DescendingOrder}}, 2);
    QCOMPARE(names(), "합계나라가다");
}

void Behaviour::singleCellsDifferFromTheirColumn()
{
    Sheet sheet({{"항목"}, {"내용"}});
    sheet.setRows(4);
    for (const int row : {1, 3, 4}) sheet.setEditable(row, 2, true);
    sheet.join(3, 1, 2);
    sheet.setChoices(4, 2, {"1.입원", "2.퇴원"});
    SheetView view(&sheet);
    show(view);
    view.goTo(1, 2);
    type("301\r");
    QCOMPARE(sheet.text(1, 2), "301");
    QCOMPARE(view.row(), 4);
    type("2\r");
    QCOMPARE(sheet.text(4, 2), "2.퇴원");
}

void Behaviour::aPictureIsReadWhenItComesIntoView()
{
    const QTemporaryDir folder;
    Sheet sheet({{"화상", 200, Sheet::Picture}});
    SheetView view(&sheet);
    sheet.setRows(10);
    for (int row = 1; row <= 10; ++row) sheet.setText(row, 1, folder.filePath(QString("%1.img").arg(row)));
    view.resize(240, 240);
    show(view);
    view.grab();

    QImage picture(1600, 1200, QImage::Format_RGB32);
    picture.fill(Qt::red);
    QVERIFY(picture.save(sheet.text(10, 1), "BMP"));
    view.goTo(10, 1);
    const QRect cell = view.visualRect(view.currentIndex());
    const QImage shown = view.viewport()->grab(cell).toImage();
    QCOMPARE(shown.pixelColor(150, 100), Qt::red);
    QVERIFY(shown.pixelColor(180, 100) != Qt::red); // in its proportions
}

void Behaviour::commandTakesWhatIsBeingTyped()
{
    QMainWindow window;
    Commands commands(&window, {{"save", "병원관리(&H)", "챠트 저장", "Insert"}});
    Sheet sheet({{"코드", 80, Sheet::Text, true}});
    sheet.setRows(1);
    auto *view = new SheetView(&sheet);
    window.setCentralWidget(view);
    QString saved;
    commands.on("save", [&] { saved = sheet.text(1, 1); });
    show(window);
    view->goTo(1, 1);
    view->setFocus();
    QTest::keyClick(view, Qt::Key_7);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Insert);
    QCOMPARE(saved, "7");
}

void Behaviour::aRefusedEntryHoldsEverythingButTheWayOut()
{
    QMainWindow window;
    Commands commands(&window, {{"save", "병원관리(&H)", "챠트 저장", "Insert"}, {"exit", "병원관리(&H)"}});
    Sheet sheet({{"용량", 80, Sheet::Number, true}});
    sheet.setRows(2);
    sheet.setText(1, 1, "3");
    auto *content = new QWidget;
    auto *layout = new QVBoxLayout(content);
    auto *field = new QLineEdit;
    auto *view = new SheetView(&sheet);
    layout->addWidget(field);
    layout->addWidget(view);
    window.setCentralWidget(content);
    connect(&sheet, &Sheet::edited, view, [&](int row, int column) {
        if (sheet.text(row, column) != "1/2") return;
        sheet.setText(row, column, "3");
        view->refuse();
    });
    QStringList ran;
    for (const char *command : {"save", "exit"}) commands.on(command, [&, command] { ran += command; });
    show(window);
    view->goTo(1, 1);
    view->setFocus();
    type("1/2");
    const auto isHeld = [&] {
        const auto *line = qobject_cast<QLineEdit *>(view->indexWidget(sheet.index(0, 0)));
        return view->hasFocus() && line && line->text() == "1/2" && sheet.text(1, 1) == "3";
    };
    for (const Qt::Key key : {Qt::Key_Insert, Qt::Key_Return, Qt::Key_Down}) {
        press(key);
        QVERIFY(isHeld());
    }
    commands.run("exit");
    QCOMPARE(ran, QStringList{"exit"});
    field->setFocus(); // the user may go on, but not save
    QVERIFY(field->hasFocus());
    press(Qt::Key_Insert);
    QVERIFY(isHeld());
    QCOMPARE(ran.size(), 1);
    press(Qt::Key_Escape);
    press(Qt::Key_Insert);
    QCOMPARE(ran.last(), "save");
    type("4\r");
    QCOMPARE(sheet.text(1, 1) + QString::number(view->row()), "42");

    type("5"); // with a tool window in front, whose keys are the commands' too
    QWidget tool(&window, Qt::Tool);
    show(tool);
    QVERIFY(view->isEditing());
    commands.run("save");
    QCOMPARE(sheet.text(2, 1), "5");
}

void Behaviour::deleteEmptiesTheCell()
{
    Sheet sheet({{"결과", 80, Sheet::Text, true}});
    sheet.setTexts({{"neg"}, {"8.8"}});
    SheetView view(&sheet);
    view.setContinued(1);
    show(view);
    for (const Qt::Key end : {Qt::Key_Escape, Qt::Key_Return}) {
        view.goTo(1, 1);
        press(Qt::Key_Delete);
        press(end);
        QCOMPARE(sheet.text(1, 1), end == Qt::Key_Escape ? "neg" : "");
    }
}

// A click in a list writes into a field, and the user goes on there. He may be used to double clicks.
void Behaviour::theKeysStayWhereAClickHasSentThem()
{
    QWidget window;
    Sheet sheet({{"코드", 80}});
    sheet.setRows(3);
    auto *list = new SheetView(&sheet, &window);
    QLineEdit field(&window);
    connect(
        list, &SheetView::cellClicked, &field, [&] { field.setFocus(); }, Qt::SingleShotConnection);
    show(window);
    const QPoint cell = list->visualRect(sheet.index(1, 0)).center();
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, cell);
    QTest::mouseDClick(list->viewport(), Qt::LeftButton, {}, cell);
    QVERIFY(field.hasFocus());
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, cell);
    QVERIFY(field.hasFocus());
}

// The desk's list: whoever is ticked goes to its end.
void Behaviour::ticksAndMenusMeanTheirRow()
{
    Sheet sheet({{"성명", 80}, {"수납확인", 60, Sheet::Check, true}});
    for (const char *name : {"하나", "둘", "셋"}) {
        sheet.setRows(sheet.rows() + 1);
        sheet.setText(sheet.rows(), 1, name);
    }
    SheetView list(&sheet);
    connect(&sheet, &Sheet::edited, this, [&](int row) {
        const QString name = sheet.text(row, 1);
        sheet.removeRow(row);
        sheet.insertRow(3);
        sheet.setText(3, 1, name);
        sheet.setChecked(3, 2, true);
        list.goTo(3, 2);
    });
    show(list);
    const QRect cell = list.visualRect(sheet.index(0, 1));
    const QPoint tick(cell.left() + 12, cell.center().y());
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, tick);
    QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, tick);
    QTest::mouseRelease(list.viewport(), Qt::LeftButton, {}, tick);
    QCOMPARE(sheet.text(3, 1), "하나");
    QVERIFY(!sheet.checked(1, 2));

    int wanted = 0;
    connect(&list, &SheetView::menuWanted, this, [&](int row) { wanted = row; });
    list.goTo(2, 1);
    QContextMenuEvent byKey(QContextMenuEvent::Keyboard, {}, list.mapToGlobal(QPoint(5, 5)));
    QApplication::sendEvent(list.viewport(), &byKey);
    QCOMPARE(wanted, 2);

    Sheet none({{"성명", 80}});
    SheetView empty(&none);
    const QSignalSpy chosen(&empty, &SheetView::cellChosen), menus(&empty, &SheetView::menuWanted);
    show(empty);
    QTest::keyClick(&empty, Qt::Key_Return);
    QApplication::sendEvent(empty.viewport(), &byKey);
    QVERIFY(chosen.isEmpty() && menus.size() == 1);
}

void Behaviour::theWindowsKeysInAnOpenList()
{
    QMainWindow window;
    Commands commands(&window, {{"exit", "병원관리(&H)", "종료(Esc)", "Esc"},
                                {"save", "병원관리(&H)", "챠트 저장", "Insert"}});
    auto *combo = new CodeCombo({"00.일반외래", "01.보험외래", "02.보호1외래", "12.자보"});
    window.setCentralWidget(combo);
    QString done;
    for (const QString command : {"exit", "save"})
        commands.on(command, [&, command] { done += command + combo->code() + ' '; });
    show(window);
    const Qt::Key down = Qt::Key_Down, insert = Qt::Key_Insert, escape = Qt::Key_Escape;
    const struct {
        int mouse; // the row under it; -1: elsewhere
        QList<Qt::Key> keys;
        const char *done;
    } cases[] = {{-1, {escape}, ""},
                 {-1, {down, escape, escape}, "exit01 "},
                 {-1, {insert}, "save01 "},
                 {-1, {down, insert}, "save02 "},
                 {-1, {Qt::Key_1, Qt::Key_2, insert}, "save12 "},
                 {3, {insert}, "save01 "},
                 {0, {down, down, insert}, "save02 "}};
    for (const auto &[mouse, keys, expected] : cases) {
        combo->setCurrentIndex(1);
        combo->showPopup();
        QWidget *list = combo->view()->viewport();
        QTest::mouseMove(list, {-50, -50});
        if (mouse >= 0)
            QTest::mouseMove(list, combo->view()->visualRect(combo->model()->index(mouse, 0)).center());
        for (const Qt::Key key : keys)
            QTest::keyClick(combo->view()->isVisible() ? combo->view() : static_cast<QWidget *>(combo), key);
        QVERIFY(!combo->view()->isVisible());
        QCOMPARE(std::exchange(done, {}), expected);
    }
}

void Behaviour::messageAnswers_data()
{
    QTest::addColumn<Answer>("safe");
    QTest::addColumn<QList<Qt::Key>>("keys");
    QTest::addColumn<bool>("answer");
    QTest::addColumn<Sign>("sign");
    using Keys = QList<Qt::Key>;
    const auto row = [](const char *name, Answer safe, const Keys &keys, bool answer,
                        Sign sign = Sign::Question) {
        QTest::newRow(name) << safe << keys << answer << sign;
    };
    const Qt::Key rest = Qt::Key_unknown, enter = Qt::Key_Return; // half a second
    row("escape is safe", Answer::No, {Qt::Key_Escape}, false);
    row("enter is safe", Answer::No, {rest, enter}, false);
    row("y", Answer::No, {Qt::Key_Y}, true);
    row("n", Answer::Yes, {Qt::Key_N}, false);
    row("escape never agrees", Answer::Yes, {Qt::Key_Escape, Qt::Key_N}, false);
    row("nor refuses", Answer::Yes, {Qt::Key_Escape, rest, enter}, true);
    row("the next who waits", Answer::Yes, {enter, Qt::Key_Space, Qt::Key_N}, false, Sign::Warning);
    row("the next patient's number", Answer::Yes,
        {rest, Qt::Key_8, Qt::Key_7, enter, Qt::Key_Y, rest, enter, rest, Qt::Key_N}, false);
    row("all may stay as it is", Answer::Cancel, {enter, Qt::Key_Y}, false);
    row("a warning is read all the same", Answer::Cancel, {enter, Qt::Key_Y}, true, Sign::Warning);
    row("impatience", Answer::Yes, {Qt::Key_8, rest, enter, rest, enter, rest, rest, Qt::Key_N}, true);
    row("a notice", Answer::Yes, {enter, Qt::Key_N}, true, Sign::Information);
    row("the next patient's number at a notice", Answer::Yes, {Qt::Key_8, enter, rest, rest, Qt::Key_N},
        false, Sign::Information);
    row("the next row of a list there", Answer::Yes, {Qt::Key_Down, enter, rest, rest, Qt::Key_Y}, true,
        Sign::Information);
}

void Behaviour::messageAnswers()
{
    QFETCH(Answer, safe);
    QFETCH(QList<Qt::Key>, keys);
    DialogPrompts prompts;
    QFETCH(Sign, sign);
    QTimer::singleShot(50, this, [keys] {
        for (const Qt::Key key : keys)
            if (key == Qt::Key_unknown)
                QTest::qWait(510);
            else if (const QWidget *question = QApplication::activeModalWidget())
                QTest::keyClick(question->focusWidget(), key);
    });
    QList<Answer> buttons{Answer::Yes, Answer::No};
    if (safe == Answer::Cancel) buttons += safe;
    QTEST(prompts.show({"환자를 대기자에서 삭제합니다.?", {}, buttons, safe, sign}) == Answer::Yes, "answer");
}

void Behaviour::aDoubleClickDoesNotPassADialogThatOpens()
{
    Sheet sheet({{"성명", 100}});
    sheet.setTexts({{"권나은"}});
    SheetView waiting(&sheet);
    show(waiting);
    const QSignalSpy opened(&waiting, &SheetView::cellChosen);
    const QPoint at = waiting.viewport()->mapTo(&waiting, QPoint(20, 10));
    QTest::mouseClick(waiting.windowHandle(), Qt::LeftButton, {}, at);
    Dialog dialog("찾기");
    QTimer::singleShot(1, &waiting,
                       [&] { QTest::mouseDClick(waiting.windowHandle(), Qt::LeftButton, {}, at); });
    QTimer::singleShot(200, &dialog, &QDialog::accept);
    execWithTypeAhead(dialog);
    QCOMPARE(opened.count(), 0);
}

// The next patient's number is no amount, and no answer to a question that nobody has read yet.
void Behaviour::keysBehindTheOneThatClosesADialogPassIt()
{
    DialogPrompts prompts;
    for (const bool isAsked : {false, true}) {
        QLineEdit below;
        show(below);
        Dialog dialog("수납");
        auto *amount = new QLineEdit("1500");
        dialog.body()->addWidget(amount);
        dialog.addMain("발행 (Insert)");
        inNext<Dialog>([&] { dialog.exec(); },
                       [&](Dialog &) {
                           amount->selectAll();
                           for (const Qt::Key key : {Qt::Key_Insert, Qt::Key_6, Qt::Key_0, Qt::Key_Return})
                               QTest::keyClick(dialog.windowHandle(), key);
                       });
        QCOMPARE(amount->text(), "1500");
        if (isAsked)
            inNext<Dialog>([] { QVERIFY(!ask("그래도 저장할까요?", {}, Answer::Yes)); },
                           [](Dialog &question) { QTest::keyClick(&question, Qt::Key_N); });
        QTRY_COMPARE(below.text(), isAsked ? "" : "60");
    }
}

// Who corrects claim after claim doesn't wait for "저장 완료".
void Behaviour::aNoticeIsAnsweredBeforeItIsThere()
{
    DialogPrompts prompts;
    QLineEdit below;
    show(below);
    QTimer::singleShot(1, &below, [&] {
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_6, Qt::Key_0})
            QTest::keyClick(below.windowHandle(), key);
    });
    QTimer::singleShot(2000, &below, [] {
        if (QWidget *unanswered = QApplication::activeModalWidget()) unanswered->close();
    });
    tell("저장 완료", {}, Sign::Done);
    QTRY_COMPARE(below.text(), "60");
}

// Timers and other workstations wait for no dialog.
void Behaviour::aDialogThatComesWhileAnotherClosesTakesKeys()
{
    DialogPrompts prompts;
    QLineEdit below;
    show(below);
    Dialog closing("수납");
    bool isAnswered = false;
    const auto answer = [&] {
        inNext<Dialog>([&] { isAnswered = ask("그래도 저장할까요?", {}, Answer::No); },
                       [](Dialog &question) { QTest::keyClick(question.windowHandle(), Qt::Key_Y); });
    };
    connect(&closing, &Dialog::ending, &below, [&] { QTimer::singleShot(0, &below, answer); });
    auto *done = new QPushButton("확 인"); // takes the keys, so that one sees when it is there
    closing.body()->addWidget(done);
    inNext<Dialog>([&] { closing.exec(); }, [](Dialog &dialog) { dialog.accept(); });
    QTRY_VERIFY(isAnswered);
}

void Behaviour::questionForACodeIsLatin()
{
    DialogPrompts prompts;
    QList<bool> hangul;
    QTimer user;
    connect(&user, &QTimer::timeout, this, [&] {
        QWidget *dialog = QApplication::activeModalWidget();
        if (!dialog) return;
        hangul += takesHangul(dialog->findChild<QLineEdit *>());
        dialog->close();
    });
    user.start(10);
    askText("제목");
    askCode("일수");
    QCOMPARE(hangul, (QList<bool>{true, false}));
}

struct TwoPanes {
    PaneArea area;
    Pane *left = new Pane("대기자"), *right = new Pane("Slip");
    TwoPanes()
    {
        left->setContent(new QLineEdit);
        right->setContent(new QLineEdit);
        area.add(left);
        area.add(right);
        area.resize(1004, 504);
        area.arrange({{1, 1}, {{"대기자", {0, 0, 0.25, 1}}, {"slip", {0.25, 0, 0.75, 1}}}});
        show(area);
    }
};

void Behaviour::panesKeepTheirPlaces()
{
    TwoPanes t;
    QCOMPARE(t.left->geometry(), QRect(4, 4, 246, 496));
    QCOMPARE(t.right->x() - t.left->geometry().right() - 1, 4);

    const Arrangement stored = t.area.arrangement();
    t.area.resize(2004, 504);
    QCOMPARE(t.left->width(), 496);
    t.area.arrange(stored); // made in a smaller window
    QCOMPARE(t.left->width(), 496);
    QCOMPARE(t.right->geometry().right(), 1999);

    t.area.setShown(t.left, true);
    QTest::keyClick(t.left, Qt::Key_Right, Qt::ControlModifier);
    QCOMPARE(t.left->x(), 5);
    QTest::keyClick(t.left, Qt::Key_Right, Qt::ShiftModifier);
    QCOMPARE(t.left->width(), 497);

    t.area.setShown(t.left, false);
    QVERIFY(!t.area.arrangement().panes[0].shown);
    QVERIFY(t.area.arrangement().panes[1].shown);

    t.area.arrange({{1, 1}, {{"대기자", {0.25, 1, 0.5, 0.25}, false}}}); // out of the way
    t.area.setShown(t.left, true);
    QCOMPARE(t.left->geometry(), QRect(504, 379, 996, 121));
}

void Behaviour::neighboursGiveWay()
{
    TwoPanes t;
    t.area.setShown(t.left, true);
    QCOMPARE(t.area.activePane(), t.left);
    const QPoint edge(t.left->geometry().right() + 2, 250);
    const auto drag = [&] {
        QWidget *grip = t.area.childAt(edge);
        if (!grip) return;
        const QPoint from = grip->mapFrom(&t.area, edge);
        QTest::mousePress(grip, Qt::LeftButton, {}, from);
        QMouseEvent move(QEvent::MouseMove, from + QPointF(100, 0), grip->mapToGlobal(from + QPointF(100, 0)),
                         Qt::NoButton, Qt::LeftButton, {});
        QApplication::sendEvent(grip, &move);
        QTest::mouseRelease(grip, Qt::LeftButton);
    };
    t.area.setLocked(true);
    drag();
    QCOMPARE(t.left->width(), 246);
    t.area.setLocked(false);
    drag();
    QVERIFY(qAbs(t.left->width() - 346) <= 2);
    QCOMPARE(t.right->x() - t.left->geometry().right() - 1, 4);
    QCOMPARE(t.right->geometry().right(), 999);
}

void Behaviour::aDrawnEdgePassesOthersAndStopsInTime()
{
    TwoPanes t;
    auto *below = new Pane("History");
    t.area.add(below);
    t.area.arrange({{1, 1}, {{"History", {0.5, 0.5, 0.25, 0.5}}}});
    const QRect place = below->geometry();
    t.area.setShown(t.left, true);
    const QPoint edge(t.left->geometry().right() + 2, 100);
    QWidget *grip = t.area.childAt(edge);
    QTest::mousePress(grip, Qt::LeftButton, {}, grip->mapFrom(&t.area, edge));
    for (QPoint at = edge; at.x() < t.area.width(); ++at.rx()) {
        QMouseEvent move(QEvent::MouseMove, grip->mapFrom(&t.area, at), t.area.mapToGlobal(at), Qt::NoButton,
                         Qt::LeftButton, {});
        QApplication::sendEvent(grip, &move);
    }
    QTest::mouseRelease(grip, Qt::LeftButton);
    QCOMPARE(below->geometry(), place);
    QCOMPARE(t.right->width(), 108);
    QCOMPARE(t.right->x() - t.left->geometry().right() - 1, 4);
}

void Behaviour::calendarWalksDaysAndMonths()
{
    MonthCalendar calendar;
    calendar.resize(226, 208);
    calendar.setDate(QDate(2026, 1, 31));
    QSignalSpy shown(&calendar, &MonthCalendar::monthShown), chosen(&calendar, &MonthCalendar::chosen);
    QTest::keyClick(&calendar, Qt::Key_Right);
    QCOMPARE(calendar.date(), QDate(2026, 2, 1));
    QTest::keyClick(&calendar, Qt::Key_Left);
    QTest::mouseClick(&calendar, Qt::LeftButton, {}, QPoint(215, 10)); // the arrow to the next month
    QCOMPARE(calendar.date(), QDate(2026, 2, 28));
    QCOMPARE(shown.count(), 3);
    QCOMPARE(shown.last()[0].toDate(), QDate(2026, 2, 1));
    QTest::mouseDClick(&calendar, Qt::LeftButton, {}, QPoint(48, 2 * 26 + 10)); // Monday of the first week
    QCOMPARE(chosen.last()[0].toDate(), QDate(2026, 2, 2));
}

void Behaviour::runCanBeStopped()
{
    QWidget window;
    auto *layout = new QVBoxLayout(&window);
    auto *field = new QLineEdit;
    auto *progress = new Progress;
    layout->addWidget(new QLineEdit);
    layout->addWidget(field);
    layout->addWidget(progress);
    show(window);
    field->setFocus();
    std::optional<Progress::Run> run(std::in_place, progress, 1000);
    QTest::keyClicks(field, "x"); // nothing else is taken on
    QCOMPARE(field->text(), "");
    QVERIFY(run->at(1));
    QTest::keyClick(&window, Qt::Key_Escape);
    QVERIFY(!run->at(2));
    run.reset();
    QVERIFY(field->hasFocus());
    QTest::keyClicks(field, "x");
    QCOMPARE(field->text(), "x");
}

QTEST_MAIN(Behaviour)
#include "behaviour.moc"
