#include "foundation/dialogs/FrmMediList.h"
#include "foundation/dialogs/frmDisSearch.h"
#include "foundation/dialogs/frmPersonSearch.h"
#include "foundation/dialogs/frmXrayYbSel.h"
#include "foundation/tests/sampleclinic.h"
#include "look/sheetview.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "platform/linefile.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTest>
#include <QTreeWidget>

class TestPicks : public QObject
{
    Q_OBJECT

    std::unique_ptr<SampleClinic> clinic_;

    static void open(QWidget &window)
    {
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));
    }
    static void press(QWidget &window, QList<Qt::Key> keys)
    {
        for (const Qt::Key key : keys) QTest::keyClick(window.focusWidget(), key);
    }
    // As an input method brings in Hangul: first the syllable that is being composed, then the finished one.
    static void compose(QWidget &window, const QString &text)
    {
        for (const QChar syllable : text) {
            QInputMethodEvent composing(syllable, {}), finished;
            finished.setCommitString(syllable);
            QApplication::sendEvent(window.focusWidget(), &composing);
            QApplication::sendEvent(window.focusWidget(), &finished);
        }
    }
    static QStringList codes(QWidget &window, int column = 1)
    {
        const Sheet *sheet = window.findChild<SheetView *>()->sheet();
        QStringList codes;
        for (int row = 1; row <= sheet->rows(); ++row) codes += sheet->text(row, column);
        return codes;
    }
    template <class Button> static void click(QWidget &window, const QString &text)
    {
        for (Button *button : window.findChildren<Button *>())
            if (button->text() == text) return button->click();
        QFAIL(qPrintable("no " + text));
    }

private slots:
    void initTestCase()
    {
        Theme::apply(*qApp);
        clinic_ = std::make_unique<SampleClinic>("chart");
    }

    void itemWithoutMouse()
    {
        FrmMediList dialog(nullptr, "?ce");
        open(dialog);
        press(dialog, {Qt::Key_F});
        QCOMPARE(codes(dialog).mid(0, 3), QStringList({"CEFA", "CEFD", "CEFR"}));
        keepPicture(&dialog, "pick-item");
        press(dialog, {Qt::Key_Return, Qt::Key_Down});
        QVERIFY(dialog.isVisible());
        press(dialog, {Qt::Key_Return});
        QCOMPARE(dialog.result(), int(QDialog::Accepted));
        QCOMPARE(dialog.picked().code, "CEFD");
        QCOMPARE(dialog.picked().korean, "세프디니르캡슐 100mg");

        FrmMediList typed(nullptr, "?cefd");
        open(typed);
        press(typed, {Qt::Key_Return});
        QCOMPARE(typed.result(), int(QDialog::Accepted));
    }

    // What stands in the fields is what is searched for, so a new search empties the others, unless they are
    // combined.
    void itemConditions()
    {
        {
            FrmMediList dialog;
            open(dialog);
            compose(dialog, "세파");
            const QStringList named = codes(dialog);
            QVERIFY(named.contains("CEFA") && !named.contains("CEFD"));
            auto *itemClass = dialog.findChild<QComboBox *>();
            itemClass->setFocus();
            QTest::keyClicks(itemClass, "17");
            QCOMPARE(itemClass->currentText(), "17.정맥내 주사");
            QVERIFY(codes(dialog).contains("CEFT") && !codes(dialog).contains("CEFA"));

            click<QCheckBox>(dialog, "복합조건으로 찾기");
            compose(dialog, "세파");
            QCOMPARE(codes(dialog), QStringList("CEFZ"));
            click<QCheckBox>(dialog, "한글명칭으로 찾기");
            QVERIFY(dialog.findChild<SheetView *>()->isColumnHidden(2));
            press(dialog, {Qt::Key_Escape});
            QTRY_VERIFY(!dialog.isVisible());
            QCOMPARE(dialog.result(), int(QDialog::Rejected));
        }
        QCOMPARE(readLines("medilist.ini"), QStringList("1,1,0"));
        FrmMediList again;
        QCOMPARE(again.findChildren<QCheckBox *>()[1]->isChecked(), true);
        QVERIFY(writeLines("medilist.ini", {"0,0,0"}));
    }

    void disease()
    {
        frmDisSearch dialog;
        open(dialog);
        QTest::keyClicks(dialog.focusWidget(), "tuberc");
        const QStringList found = codes(dialog);
        QVERIFY(!found.isEmpty());
        auto *tree = dialog.findChild<QTreeWidget *>();
        tree->setFocus();
        tree->setCurrentItem(tree->topLevelItem(0)->child(0)->child(1));
        QCOMPARE(codes(dialog), found);
        keepPicture(&dialog, "pick-disease");
        press(dialog, {Qt::Key_Return, Qt::Key_Down, Qt::Key_Return});
        QCOMPARE(dialog.picked(), found[1]);
    }

    // The click takes the keys from the field, and with them the syllable that was still open.
    void aDoubleClickPicksTheRowUnderTheMouse()
    {
        frmPersonSearch dialog;
        open(dialog);
        auto *name = qobject_cast<QLineEdit *>(dialog.focusWidget());
        compose(dialog, "정");
        const QStringList found = codes(dialog, 2);
        QVERIFY(found.size() > 2);
        connect(qApp, &QApplication::focusChanged, &dialog, [name](const QWidget *from) {
            if (from != name) return;
            QInputMethodEvent finished;
            finished.setCommitString("하");
            name->end(false);
            QApplication::sendEvent(name, &finished);
        });
        auto *list = dialog.findChild<SheetView *>();
        const QPoint row = list->visualRect(list->model()->index(1, 1)).center();
        QCursor::setPos(list->viewport()->mapToGlobal(row));
        QTest::mouseDClick(dialog.windowHandle(), Qt::LeftButton, {}, list->viewport()->mapTo(&dialog, row));
        QCOMPARE(name->text(), "정하");
        QCOMPARE(dialog.picked().chtNo, QString(found[1]).remove('-'));
    }

    void patient()
    {
        {
            const Database persons(Settings::current().Path_Person, Database::Shared);
            persons.run("insert into {person} (Code, Nm, Id) values ('20260001', '홍길동', '8001011000008')");
        }
        frmPersonSearch dialog;
        open(dialog);
        QVERIFY(codes(dialog).isEmpty());
        press(dialog, {Qt::Key_Return});
        QVERIFY(codes(dialog).size() > 20);
        keepPicture(&dialog, "pick-patient");
        compose(dialog, "홍길");
        QCOMPARE(codes(dialog, 2), QStringList("202600-01"));
        click<QCheckBox>(dialog, "유사 이름 찾기");
        QVERIFY(codes(dialog).isEmpty());
        compose(dialog, "동");
        press(dialog, {Qt::Key_Down, Qt::Key_Return});
        QCOMPARE(dialog.picked().chtNo, "20260001");
        QCOMPARE(readLines("persrch.ini"), QStringList("0"));
    }

    // What can't be read is said, and nothing is picked.
    void withoutDatabase()
    {
        const QString path = Settings::current().Path_Person;
        Settings::current().Path_Person = "C:\\Clinic\\NOWHERE";
        QVERIFY(!pick<frmPersonSearch>(nullptr, QString("홍길동")));
        QCOMPARE(clinic_->prompts.asked.size(), 1);
        Settings::current().Path_Person = path;
    }

    void xray()
    {
        frmXrayYbSel dialog({.group = "01", .no = "03", .age = 35}, nullptr, true);
        open(dialog);
        const auto films = [&] {
            QStringList texts;
            for (const QLineEdit *field : dialog.findChildren<QLineEdit *>()) texts += field->text();
            return texts.join(' ');
        };
        QCOMPARE(films(), "1 F1417 14x17 1");
        click<QRadioButton>(dialog, "Both");
        click<QCheckBox>(dialog, "재촬영");
        QCOMPARE(films(), "2 F1417 14x17 2");
        keepPicture(&dialog, "pick-xray");
        press(dialog, {Qt::Key_Return});
        QCOMPARE(dialog.result(), int(QDialog::Accepted));
        QCOMPARE(dialog.order().usage(), "7A1");

        // Taken up again, it stays as it is.
        frmXrayYbSel again(dialog.order());
        open(again);
        again.findChildren<QLineEdit *>().last()->setFocus();
        press(again, {Qt::Key_9, Qt::Key_Return});
        QCOMPARE(again.order().films.count, "2"); // what is billed
        QCOMPARE(again.result(), int(QDialog::Accepted));
        QCOMPARE(again.order().usage(), "7A1");
        QCOMPARE(again.order().films.exposures, "2");

        frmXrayYbSel deleted(dialog.order());
        click<QPushButton>(deleted, "삭 제");
        QCOMPARE(deleted.result(), int(frmXrayYbSel::Deleted));
    }
};

QTEST_MAIN(TestPicks)
#include "picks.moc"
