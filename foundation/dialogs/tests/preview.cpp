#include "foundation/dialogs/frmSpreadPreview.h"
#include "foundation/dialogs/pagesetup.h"
#include "look/fields.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "platform/tests/printcatcher.h"

#include <QComboBox>
#include <QDir>
#include <QPushButton>
#include <QRadioButton>
#include <QTest>
#include <QTimer>

class TestPreview : public QObject
{
    Q_OBJECT
    Sheet sheet_{{{"번호", 60, Sheet::Number},
                  {"챠트번호", 90},
                  {"수진자명", 90},
                  {"접수구분", 120},
                  {"총진료비", 90, Sheet::Amount},
                  {"수납금액", 90, Sheet::Amount}}};

    static QPushButton *button(QWidget &window, const QString &text)
    {
        for (QPushButton *button : window.findChildren<QPushButton *>())
            if (button->text().startsWith(text)) return button;
        return nullptr;
    }
    // Answers the page setup when it opens.
    static void inSetup(const std::function<void(pagesetup &)> &fill)
    {
        QTimer::singleShot(10, [fill] {
            auto *setup = qobject_cast<pagesetup *>(qApp->activeModalWidget());
            if (!setup || !setup->isActiveWindow()) return inSetup(fill);
            fill(*setup);
        });
    }

private slots:
    void initTestCase()
    {
        Theme::apply(*qApp);
        const QStringList names{"이서연", "한소율", "최민준", "임건우", "조은채"};
        sheet_.setRows(120);
        for (int row = 1; row <= sheet_.rows(); ++row) {
            sheet_.setNumber(row, 1, row);
            sheet_.setText(row, 2, QString::number(100230 + row * 7));
            sheet_.setText(row, 3, names[row % 5]);
            sheet_.setText(row, 4, "01.보험외래");
            sheet_.setNumber(row, 5, 12340 + row * 110);
            sheet_.setNumber(row, 6, 3700 + row * 30 / 10 * 10);
        }
    }

    void turningPages()
    {
        PreviewPages pages{.count = 5, .shown = 2};
        QStringList seen;
        for (; pages.hasNext(); pages.next()) seen += pages.text();
        seen += pages.text();
        pages.next();
        QCOMPARE(pages.current, 5);
        QCOMPARE(seen, QStringList({"Page 1 of 5", "Page 3 of 5", "Page 5 of 5"}));
        pages = {.count = 5, .shown = 4, .current = 3}; // after another zoom
        pages.previous();
        QCOMPARE(pages.current, 1);
        QVERIFY(!pages.hasPrevious());
    }

    void preview()
    {
        PrintCatcher printers;
        SheetPrint print{.sheet = &sheet_, .title = "수납 현황"};
        frmSpreadPreview preview(print);
        preview.show();
        keepPicture(&preview, "preview");
        QVERIFY(!button(preview, "Previous")->isEnabled());
        button(preview, "Next")->click();
        QVERIFY(button(preview, "Previous")->isEnabled());

        inSetup([](pagesetup &setup) {
            const QList<MaskField *> margins = setup.findChildren<MaskField *>();
            QCOMPARE(margins.size(), 4);
            QCOMPARE(margins[0]->text(), "0.50");
            margins[0]->setText("9.00");
            button(setup, "OK")->click();
            keepPicture(&setup, "pagesetup");
            QVERIFY(setup.isVisible()); // wider than the paper
            margins[0]->setText("1.25");
            margins[1]->clear();
            for (QRadioButton *choice : setup.findChildren<QRadioButton *>())
                if (choice->text() == "Landscape") choice->click();
            setup.findChild<QComboBox *>()->setCurrentText("Four Pages");
            button(setup, "OK")->click();
        });
        button(preview, "Setup")->click();
        QCOMPARE(print.left, 1.25);
        QCOMPARE(print.right, 0.5);
        QVERIFY(print.landscape);
        keepPicture(&preview, "preview4");

        button(preview, "Print")->click();
        QVERIFY(!preview.isVisible());
        QCOMPARE(printers.printed.size(), 1);
        QVERIFY(printers.printed.first().printout.landscape());
    }
};

QTEST_MAIN(TestPreview)
#include "preview.moc"
