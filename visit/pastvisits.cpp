#include "visit/pastvisits.h"

#include "foundation/settings.h"
#include "foundation/texts.h"
#include "visit/orders.h"
#include "visit/pastpictures.h"

#include <QDate>
#include <algorithm>

// ---- the menus

QStringList PastFilter::periods() { return {"0. 2개월", "1. 1년", "2. 2년", "3. 모두", "4. 1개월"}; }

QStringList PastFilter::contents()
{
    return {"0. All",       "1. 병 명 만",  "2. 증 상 만",  "3. 처 방 만",
            "4. 병명+증상", "5. 병명+처방", "6. 증상+처방", "7. 화 상 만"};
}

static const struct {
    const char *name;
    int from, to; // item classes
} kindsOfOrders[] = {
    {"00. All", 0, 99},
    {"01. 입 원 료", 5, 11},
    {"02. 내 복 약", 12, 12},
    {"03. 외 용 약", 13, 13},
    {"04. 처 방 전", 14, 15},
    {"05. 투약 전체", 12, 13},
    {"06. 피하,근육내 주사", 16, 16},
    {"07. 정맥내 주사", 17, 17},
    {"08. 수 액 제", 18, 20},
    {"09. 기타 주사", 21, 21},
    {"10. 주사 특정재료", 22, 22},
    {"11. 주사 전체", 16, 22},
    {"12. 마 취 료", 23, 23},
    {"13. 이학요법료", 24, 24},
    {"14. 정신요법료", 25, 25},
    {"15. 처 치 료", 26, 26},
    {"16. 수 술 료", 27, 27},
    {"17. 수 혈 료", 28, 28},
    {"18. 캐 스 트", 29, 29},
    {"19. 처치 및 수술료", 26, 29},
    {"20. 기능검사", 30, 30},
    {"21. 기타검사", 31, 31},
    {"22. 검사전체", 30, 31},
    {"23. 방사선진단", 32, 35},
    {"24. 방사선치료", 36, 36},
    {"25. 일반방사선 전체", 33, 36},
    {"26. 방사선특수촬영", 37, 37},
    {"27. 방사선 전체", 32, 37},
    {"28. CT", 38, 38},
    {"29. MRI", 39, 39},
    {"30. 급여식대", 40, 40},
    {"31. 기타", 41, 99},
};

QStringList PastFilter::orderKinds()
{
    QStringList names;
    for (const auto &kind : kindsOfOrders) names += kind.name;
    return names;
}

Tone PastLine::tone() const
{
    switch (kind) {
    case Diagnosis: return Tone::Past;
    case Visit: return Tone::Plain;
    case Picture: return Tone::Warning;
    case Text: return name.startsWith('^') ? Tone::Past : Tone::Notice;
    case Order: break;
    }
    return OrderKind::of(code, itemClass).tone;
}

// The routines and visits that another department's rows refer to are its own: here only their names are
// left.
static SlipLine fromElsewhere(SlipLine line)
{
    const OrderLine order(line);
    if (!order.isRoutine() && !order.isRepeat()) return line;
    return {{}, order.name.isEmpty() ? order.code : order.name, 0, 0, {}};
}

SlipLine PastLine::slipLine() const
{
    const SlipLine line{kind == Order ? code : QString(), name, dose, days, usage, notClaimed, itemClass};
    return elsewhere.isEmpty() ? line : fromElsewhere(line);
}

QList<SlipLine> PastLine::slipElsewhere(const QString &chtNo) const
{
    Class_Slip slip;
    slip.load(Database(monthPath(elsewhere, ymd)), ymd, chtNo);
    std::transform(slip.Lines.begin(), slip.Lines.end(), slip.Lines.begin(), fromElsewhere);
    return slip.Lines;
}

// ---- reading

static const Class_Setup &settingsOf(int setup) { return setup ? Settings::at(setup) : Settings::current(); }

QStringList visitedMonths(const QString &chtNo, const QString &ymd, int setup)
{
    QStringList months;
    const Database database(settingsOf(setup).Path_Month);
    for (Rows row = database.rows("select * from {NaeWonMonth} where Code = ? and YY <= ? order by YY desc",
                                  {chtNo, ymd.left(4)});
         row.next();) {
        Class_Month year;
        year.load(row);
        for (int month = 12; month >= 1; --month) {
            const QString found = QString("%1%2").arg(year.Rec_YY).arg(month, 2, 10, QChar('0'));
            if (year.Rec_Month(month) && found <= ymd.left(6)) months += found;
        }
    }
    return months;
}

namespace
{
class MonthReader
{
public:
    MonthReader(const QString &chtNo, const QString &month, const PastFilter &filter)
        : chtNo_(chtNo), month_(month), filter_(filter), setup_(settingsOf(filter.setup)),
          chart_(monthPath(setup_.Path_Chart, month + "01"))
    {
    }

    QList<PastLine> read()
    {
        using F = PastFilter;
        const auto shows = [this](std::initializer_list<int> contents) {
            return std::find(contents.begin(), contents.end(), filter_.content) != contents.end();
        };
        if (shows({F::All, F::Diagnoses, F::DiagnosesAndTexts, F::DiagnosesAndOrders})) readDiagnoses();
        const bool texts = shows({F::All, F::Texts, F::DiagnosesAndTexts, F::TextsAndOrders});
        orders_ = shows({F::All, F::Orders, F::DiagnosesAndOrders, F::TextsAndOrders});
        // Before the day of PreExamApartFrom a visit's answers had a table of their own, and a slip was one
        // whole.
        const QString moved = withoutDashes(setup_.Setup(Setting::PreExamApartFrom));
        const bool answersApart = QDate::fromString(moved, "yyyyMMdd").isValid() && moved > month_ + "01";
        texts_ = answersApart ? orders_ : texts;
        if (texts && answersApart) readAnswers();
        if (texts || orders_) readVisits();

        if (setup_.Path_Chart != Settings::current().Path_Chart)
            for (PastLine &line : lines_) line.elsewhere = setup_.Path_Chart;
        return lines_;
    }

private:
    void readDiagnoses()
    {
        // Preparing the query is most of the work, so it names no more of the 140 columns than it needs. It
        // goes by the key, which begins with the chart number: the table has no other index.
        static const QString sql = [] {
            QStringList columns;
            for (int i = 1; i <= Class_ChtDisease::most; ++i) columns += QString("code%1, nm%1").arg(i);
            return "select " + columns.join(", ") + " from {dis} where key > ? and key < ? order by key";
        }();
        for (Rows row = chart_.rows(sql, {chtNo_ + '^', chtNo_ + '_'}); row.next();)
            for (int column = 0; column < row.columns(); column += 2) {
                PastLine line;
                line.kind = PastLine::Diagnosis;
                line.ymd = month_ + "99";
                line.code = row.trimmed(column);
                line.name = row.trimmed(column + 1);
                if (!line.code.isEmpty()) lines_ += line;
            }
    }

    void readVisits()
    {
        for (Rows row = chart_.rows("select * from {slip} where Code = ? order by Ymd desc, no", {chtNo_});
             row.next();) {
            SlipRow slip;
            slip.load(row);
            if (filter_.isProtected && slip.Rec_Tn(SlipRow::Protected) == 1) continue;
            if (slip.Rec_No->toInt() == 1) addHead(slip);
            for (int l = 1; l <= SlipRow::lines; ++l) addLine(slip.Rec_Ymd, slip.line(l));
        }
    }

    void addHead(const SlipRow &slip)
    {
        PastLine line;
        line.ymd = slip.Rec_Ymd;
        line.code = QString("(%1,%2)").arg(slip.Rec_Gb(SlipRow::Dept)).arg(slip.Rec_Gb(SlipRow::Room));
        line.name = slip.Rec_DefDay;
        lines_ += line;
    }

    void addText(const QString &ymd, const QString &text)
    {
        PastLine line;
        line.kind = PastLine::Text;
        line.ymd = ymd;
        line.code = "_";
        line.name = text;
        lines_ += line;
    }

    void readAnswers()
    {
        for (Rows row = chart_.rows("select * from {present} where Code = ?", {chtNo_}); row.next();)
            for (int i = 1; i <= 30; ++i) {
                const QString answer = row.text(("pre" + QByteArray::number(i)).constData()).trimmed();
                if (!answer.isEmpty()) addText(row.text("Ymd"), answer);
            }
    }

    void addLine(const QString &ymd, const SlipLine &stored)
    {
        if (stored.isText() && texts_) addText(ymd, stored.Rec_Nms);
        if (stored.Rec_Codes.isEmpty() || !orders_) return;
        const auto &kind = kindsOfOrders[filter_.orders];
        if (stored.Rec_Bun < kind.from || stored.Rec_Bun > kind.to) return;
        if (filter_.isProtected && stored.Rec_Codes.endsWith('-')) return;
        PastLine line;
        line.kind = PastLine::Order;
        line.ymd = ymd;
        line.code = stored.Rec_Codes;
        line.name = stored.Rec_Codes.startsWith("++") ? stored.Rec_Codes : stored.Rec_Nms;
        line.dose = stored.Rec_Dos;
        line.days = stored.Rec_Day;
        line.usage = stored.Rec_Yb;
        line.notClaimed = stored.Rec_Sw == 1;
        line.itemClass = stored.Rec_Bun;
        lines_ += line;
    }

    const QString chtNo_, month_;
    const PastFilter &filter_;
    const Class_Setup &setup_;
    const Database chart_;
    bool texts_ = false, orders_ = false;
    QList<PastLine> lines_;
};
} // namespace

static QStringList monthsFor(const QString &chtNo, const QString &ymd, const PastFilter &filter)
{
    if (!filter.month.isEmpty()) return {filter.month};
    const QStringList months = visitedMonths(chtNo, ymd, filter.setup);
    const int years = filter.period == PastFilter::OneYear    ? 1
                      : filter.period == PastFilter::TwoYears ? 2
                                                              : 10;
    const int since = ymd.left(4).toInt() - years + 1;
    QStringList wanted;
    for (const QString &month : months)
        if (month.left(4).toInt() >= since) wanted += month;
    if (filter.period == PastFilter::TwoMonths) return wanted.mid(0, 2);
    if (filter.period == PastFilter::OneMonth) return wanted.mid(0, 1);
    return wanted;
}

static QList<PastLine> readMonth(const QString &chtNo, const QString &month, const PastFilter &filter,
                                 QStringList *unread)
{
    try {
        return MonthReader(chtNo, month, filter).read();
    } catch (const DbError &) {
        if (unread) *unread += month;
        return {}; // the other months are still worth seeing
    }
}

// A department may keep its own.
static QList<PastLine> readPictures(const QString &chtNo, const QStringList &months, const PastFilter &filter,
                                    QStringList *unread)
{
    const AtWork atWork(filter.setup ? filter.setup : Settings::atWork());
    const bool amongAll =
        filter.content == PastFilter::All && filter.withPictures && isOn(Setting::PastVisitsWithPictures);
    if (!amongAll && filter.content != PastFilter::Pictures) return {};
    return pastPictures(chtNo, months, filter.withArchives, unread);
}

QList<PastLine> pastVisits(const QString &chtNo, const QString &ymd, const PastFilter &filter,
                           QStringList *unread)
{
    const Reading reading;
    const QStringList months = monthsFor(chtNo, ymd, filter);
    QList<PastLine> lines = readPictures(chtNo, months, filter, unread);
    for (const QString &month : filter.content == PastFilter::Pictures ? QStringList() : months) {
        lines += readMonth(chtNo, month, filter, unread);
        if (months.size() > 24) Reading::letGo(); // each open month takes half a megabyte
    }
    std::stable_sort(lines.begin(), lines.end(), [](const PastLine &a, const PastLine &b) {
        return a.ymd != b.ymd ? a.ymd > b.ymd : a.kind < b.kind;
    });
    return lines;
}

QList<PastLine> latestDiagnoses(const QString &chtNo, const QString &ymd)
{
    const Reading reading;
    PastFilter filter;
    filter.content = PastFilter::Diagnoses;
    for (const QString &month : visitedMonths(chtNo, ymd)) {
        const QList<PastLine> lines = MonthReader(chtNo, month, filter).read();
        if (!lines.isEmpty()) return lines;
    }
    return {};
}
