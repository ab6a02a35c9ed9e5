#include "foundation/dialogs/FrmMediList.h"
#include "foundation/dialogs/frmPersonSearch.h"
#include "foundation/records/masters.h"
#include "foundation/records/person.h"
#include "foundation/tests/sampleclinic.h"
#include "look/theme.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QLineEdit>
#include <QTest>
#include <cstdio>

// What the user waits for in a clinic of 20,000 items and 20,000 patients: from a key until the list that
// answers it is drawn.
static const int many = 20'000;

// Repeats what the table holds under new codes.
template <class Row> static void multiply(const QString &path, Text Row::*code, const char *condition)
{
    const Database database(path, Database::Shared);
    Transaction step(database);
    const Row names;
    QStringList codes;
    const QString sql = QString("select Code from {%1} where %2").arg(names.table().name, condition);
    for (Rows row = database.rows(sql); row.next();) codes += row.text(0);
    for (qsizetype i = codes.size(); i < many; ++i) {
        Row row;
        row.load(database, {codes[i % codes.size()]});
        row.*code = QString("%1%2").arg(codes[i % codes.size()].left(3)).arg(i, 5, 10, QChar('0'));
        row.add(database);
    }
    step.commit();
}

static QElapsedTimer timer;
static void say(const QString &what)
{
    std::printf("%-24s %7.2f ms\n", qPrintable(what), double(timer.nsecsElapsed()) / 1e6);
}

template <class Search> static void measure(const QString &name, const QStringList &words)
{
    for (const char *time : {"first", "next"}) {
        timer.start();
        Search search;
        search.show();
        if (!QTest::qWaitForWindowExposed(&search)) return;
        say(QString("%1, %2 opening").arg(name, time));
        if (*time == 'f') continue;
        for (const QString &word : words) {
            auto *field = qobject_cast<QLineEdit *>(search.focusWidget());
            field->clear();
            for (const QChar letter : word) {
                QInputMethodEvent key;
                key.setCommitString(letter);
                timer.restart();
                QApplication::sendEvent(field, &key);
                search.grab();
                say("  " + field->text());
            }
        }
    }
}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    Theme::apply(application);
    SampleClinic clinic;
    multiply(Settings::current().Path_Medi, &Class_Medi::Rec_Code, "br1 is not -1");
    multiply(Settings::current().Path_Person, &Class_Person::Rec_ChtNo, "1");
    measure<FrmMediList>("items", {"cefa", "주사", "500mg", "xyz"});
    measure<frmPersonSearch>("patients", {"이서연", "xyz"});
}
