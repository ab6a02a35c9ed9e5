#include "reception/registration/recordsheet.h"

#include "foundation/tests/sampleclinic.h"
#include "look/tests/keeppicture.h"
#include "look/theme.h"
#include "platform/linefile.h"
#include "platform/tests/printcatcher.h"
#include "reception/registration/FrmPrint.h"
#include "reception/registration/frmPerson.h"

#include <QTableWidget>

class TestRecordSheet : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { Theme::apply(*qApp); }

    void followsAGoodSave()
    {
        SampleClinic clinic;
        PrintCatcher printer;
        frmPerson form;
        const auto save = [&](Answer answer) {
            clinic.prompts.answers = {answer};
            QVERIFY(form.open("9114", QDate(2026, 3, 10)));
            form.save();
        };
        Settings::current().setSetup(Setting::PrintChartCover, "NO");
        save(Answer::Ok);
        Settings::current().setSetup(Setting::PrintChartCover, "YES");
        save(Answer::Cancel);
        QCOMPARE(printer.printed.size(), 0);
        save(Answer::Ok);
        QCOMPARE(printer.printed.size(), 1);
        const QStringList texts = printer.printed[0].printout.texts(1);
        QVERIFY(texts.contains("9114") && texts.contains("2026-03-10"));
        for (const QString &word : RecordSheet::keywords())
            QVERIFY(texts.contains(word + " :") && !texts.contains(word));
        keepPicture(printer.printed[0].printout, "recordsheet");

        QVERIFY(writeLines(RecordSheet::layoutFile, {"rubbish"}));
        save(Answer::Ok);
        QVERIFY(clinic.prompts.texts().last().contains("chartprint"));

        QVERIFY(form.open("9114"));
        Settings::current().Path_Person += "gone";
        clinic.prompts.answers = {Answer::Ok, Answer::No};
        clinic.prompts.asked.clear();
        form.save();
        QVERIFY(!clinic.prompts.texts().join(' ').contains("진료기록부"));
        QCOMPARE(printer.printed.size(), 1);
    }

    void theClinicsOwnLayout()
    {
        SampleClinic clinic;
        FrmPrint editor;
        editor.show();
        auto *grid = editor.findChild<QTableWidget *>();
        const QList<QComboBox *> lists = editor.findChildren<QComboBox *>();
        const auto choose = [&](const QString &text) {
            for (QComboBox *list : lists)
                if (const int index = list->findText(text); index >= 0) {
                    list->setCurrentIndex(index);
                    emit list->activated(index);
                }
        };
        grid->setCurrentCell(12, 1);
        for (const char *text : {"나이", "굵게", "14"}) choose(text);
        grid->setCurrentCell(12, 2);
        choose("성별");
        grid->setItem(12, 3, new QTableWidgetItem("성별 "));
        grid->setColumnWidth(0, 189);
        keepPicture(&editor, "recordsheet-layout");
        editor.reject(); // asks, and the safe answer keeps the work
        QVERIFY(editor.isVisible());
        editor.findChild<QPushButton *>()->click();
        editor.reject();
        QVERIFY(!editor.isVisible());

        Registration fresh;
        fresh.patient.Rec_Id = "8001016000008";
        const FormGrid sheet = RecordSheet::filled(RecordSheet::layout(), fresh);
        QCOMPARE(sheet.text(13, 2) + '|' + sheet.text(13, 3) + '|' + sheet.text(13, 4), "46.2|여|성별 ");
        const TextStyle style = sheet.cells[{13, 2}].style;
        QVERIFY(style.bold && !style.italic && style.size == 14);
        QCOMPARE(sheet.widths.mid(0, 2), QList<double>({50, 38}));
    }
};

QTEST_MAIN(TestRecordSheet)
#include "recordsheet.moc"
