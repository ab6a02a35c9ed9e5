#include "foundation/person.h"
#include "foundation/tests/sampleclinic.h"

#include <QTest>

// The sample clinic holds together: what one table names, another has.
class TestClinic : public QObject
{
    Q_OBJECT
    SampleClinic clinic_;

private slots:
    void departmentsHaveTheirOwnLists()
    {
        QCOMPARE(Settings::count(), 2);
        QCOMPARE(YearListPath(2026, 1), "C:\\Clinic\\LIST2026.mdb");
        QCOMPARE(YearListPath(2026, 26), "C:\\Clinic\\Dental\\LIST2026.mdb");
    }
};

QTEST_GUILESS_MAIN(TestClinic)
#include "clinic.moc"
