#include "claims/review/reviewlist.h"
#include "claims/review/statementforms.h"
#include "fee/month/tests/claimclinic.h"
#include "look/tests/keeppicture.h"
#include "platform/linefile.h"

class ReviewPapersTest : public QObject
{
    Q_OBJECT

    std::optional<ClaimClinic> clinic;

    StoredStatement firstClaim()
    {
        return StoredStatement::read(clinic->list().rows.first(), clinic->setup(), MergePolicy::review());
    }
    static QList<StoredLine> differentLines(const QString &place, int count)
    {
        QList<StoredLine> lines;
        for (int i = 0; i < count; ++i)
            lines += StoredLine{.place = place,
                                .code = place.left(2) + QString::number(1000000 + i),
                                .price = 123450,
                                .name = "가장 긴 이름을 가진 검사와 처치"};
        return lines;
    }
    // The texts that stand beside the one given, from left to right.
    static QString rowOf(const Printout &printout, int page, const QString &text)
    {
        const auto &all = printout.page(page).texts;
        const auto found = std::ranges::find(all, text, &Printout::PlacedText::text);
        QStringList row;
        for (auto next = found; next != all.end() && next->box.top() == found->box.top(); ++next)
            row += next->text;
        return row.join('|');
    }
    void storeAccident(const QList<StoredLine> &lines)
    {
        clinic->admit("7", 4, "20030501", "20030531", "200305");
        clinic->store({{.chtNo = "7",
                        .ymd = "20030502",
                        .lines = lines,
                        .insurance = InsuranceClass::AccidentOut,
                        .insurerKind = 8}});
    }

private slots:
    void init() { clinic.emplace(); }
    void cleanup() { clinic.reset(); }

    void theFormHasTheClaimsSumsAndLines()
    {
        clinic->storeThreeVisits();
        StoredStatement stored = firstClaim();
        stored.diagnoses.Rec_Codes(2) = "J20.9";
        stored.diagnoses.Rec_Nm(2) = "급성 기관지염";
        stored.diagnoses.Rec_SuSul(2) = 1;
        stored.diagnoses.Rec_Kwa(2) = 5;
        stored.diagnoses.Rec_Kulka(1) = 4;
        const Printout form = statementForm(stored, "77");
        keepPicture(form, "statement-form");

        QVERIFY(rowOf(form, 1, "2.재진").startsWith("2.재진|2|14,480|"));
        QVERIFY(rowOf(form, 1, "1.내복").startsWith("1.내복|11|2,604"));
        QVERIFY(rowOf(form, 1, "1.피하근육내").startsWith("1.피하근육내|1,030"));
        QCOMPARE(rowOf(form, 1, "641234567"), "641234567|감기약|78|3|6|1,404");
        QCOMPARE(rowOf(form, 1, "11.소                      계").section('|', 1), "27,214|1,030");
        QCOMPARE(rowOf(form, 1, "12.가          산          율").section('|', 1), "15%|155");
        QCOMPARE(rowOf(form, 1, "17.청          구          액").section('|', 1), "19,880");
        QCOMPARE(rowOf(form, 1, "일련번호"), "일련번호|77");
        QCOMPARE(rowOf(form, 1, "급성 기관지염"), "급성 기관지염|J20.9|9|05");
        QCOMPARE(rowOf(form, 1, "총내원일수"),
                 "총내원일수|3|내원일|0,0,3,0,0,0,0,0,0,3,0,0,0,0,0,0,5,0,0,0,0,0,0,0,0,0,0,0,0,0,0");
        QVERIFY(form.texts(1).contains("사망\n④") && form.texts(1).contains("계속\n1"));
        QCOMPARE(form.texts(1).count(QString(65, '-')), 2);
    }

    void aPageTakes44Rows_data()
    {
        QTest::addColumn<int>("tests");
        QTest::addColumn<int>("treatments");
        QTest::addColumn<int>("pages");
        QTest::newRow("44 lines") << 44 << 0 << 1;
        QTest::newRow("45 lines") << 45 << 0 << 2;
        QTest::newRow("43 and a separator") << 40 << 3 << 1;
        QTest::newRow("44 and a separator") << 40 << 4 << 2;
    }
    void aPageTakes44Rows()
    {
        QFETCH(int, tests);
        QFETCH(int, treatments);
        QFETCH(int, pages);
        clinic->store(
            {{"1", "20030502", differentLines("09/01", tests) + differentLines("08/01", treatments)}});
        const Printout form = statementForm(firstClaim(), {});
        QCOMPARE(form.pages(), pages);
        QVERIFY(form.texts(pages).contains("09" + QString::number(999999 + tests)));
        if (pages == 1) return keepPicture(form, "statement-form-full");
        QCOMPARE(rowOf(form, 2, "17.청          구          액").section('|', 1), ""); // claimed once
        keepPicture(form, "statement-form-second", 2);
    }

    void anAccidentsLinesAreSummedByCategory()
    {
        storeAccident({{"15/01", "AA154", 10000, 1, 1, 1, 1},
                       {"15/01", "AA222", 500, 3, 5, 1, 1},
                       {"30/01", "B1010", 2000}});
        const Printout form = accidentForm(firstClaim());
        keepPicture(form, "accident-form-head");
        keepPicture(form, "accident-form-lines", 2);
        QCOMPARE(form.pages(), 2);
        QCOMPARE(rowOf(form, 1, "15)초 진 료"), "15)초 진 료|17,500|30)검 사 료|2,000");

        const QStringList texts = form.texts(2);
        QCOMPARE(texts.mid(texts.indexOf("사유") + 1).join('|'),
                 "---------------|15. 초진료|AA154|수가|030502~030502|1|1|10,000|10,000|"
                 "AA222|수가|030502~030502|5|3|500|7,500|     --- 소  계 ---|17,500|"
                 "---------------|30. 검사료|B1010|수가|030502~030502|1|1|2,000|2,000|     --- 소  계 "
                 "---|2,000|2");
    }

    void anAccidents61stRowBeginsAPage()
    {
        QList<StoredLine> lines = differentLines("19/01", 57);
        lines[0].outside = true; // under a title of its own, also when the clinic's drugs follow
        storeAccident(lines);
        const Printout form = accidentForm(firstClaim());
        QCOMPARE(form.pages(), 3);
        QVERIFY(form.texts(2).contains("14. 처방전") && form.texts(2).contains("19. 약가"));
        QCOMPARE(rowOf(form, 3, "     --- 소  계 ---").section('|', 1), "6,913,200");
    }

    void aSavedListComesBackWhole()
    {
        clinic->storeThreeVisits();
        storeAccident({{"15/01", "AA154", 10000}});
        ReviewList list{1, "200305", InsurerFilter::Car, clinic->list().rows, {2}};
        list.rows[0].amounts.Tot = 12345678.25;
        list.rows[1].stay->Officenm = "가온\t건설";
        QVERIFY(!list.isSaved() && list.save() && list.isSaved());
        QVERIFY(list.path().endsWith("\\2003050005.ss2"));

        ReviewList read{1, "200305", InsurerFilter::Car};
        QVERIFY(read.load());
        QCOMPARE(read.seen, QSet{2});
        QCOMPARE(read.rows[0].key(), list.rows[0].key());
        QCOMPARE(read.rows[0].amounts.Tot, 12345678.25);
        QCOMPARE(read.rows[0].visits, (QStringList{"20030503", "20030510", "20030517"}));
        QVERIFY(!read.rows[0].stay);
        QCOMPARE(read.rows[1].stay->ChoEndil, "20030531");
        QCOMPARE(read.rows[1].stay->Officenm, "가온 건설");

        const QStringList lines = readLines(list.path());
        const QList<QStringList> damaged{{},
                                         lines.first(2),
                                         {lines[0], lines[2]},
                                         {lines[0].left(30), lines[1], lines[2]},
                                         {'x' + lines[0], lines[1], lines[2]},
                                         {lines[0] + "\t1", lines[1], lines[2]}};
        for (const QStringList &file : damaged) {
            QVERIFY(writeLines(list.path(), file));
            QVERIFY(!read.load());
            QCOMPARE(read.rows.size(), 2);
        }
    }
};

QTEST_MAIN(ReviewPapersTest)
#include "reviewpapers.moc"
