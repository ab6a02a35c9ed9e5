#include "chart/slip/marketeddrugs.h"

#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/database.h"

#include <QMap>

namespace MarketedDrugs
{
static const int mostIngredients = 40;

static Database reference() { return Database(Setup(Setting::DrugInfoDb)); }

// ---- searching

// What is typed is never a pattern.
static QString literal(QString text)
{
    return text.replace('\\', "\\\\").replace('%', "\\%").replace('_', "\\_");
}

static QString condition(int field, const QString &text, bool whole, Values &values)
{
    static const char *const columns[fieldCount] = {"Code",       "YCode",    "Nm",       "sungbuncode",
                                                    "sungbunnm1", "Officenm", "bunrounm", "sungbuncode"};
    const bool isForm = field == DosageForm;
    const QString wanted = isForm ? text.left(2) : text;
    if (whole) {
        values += wanted;
        return QString(isForm ? "trim(substr(%1, 8))" : "trim(%1)").arg(columns[field]) +
               " = ? collate nocase";
    }
    values += QString(isForm ? "%" : "") + literal(wanted) + '%';
    return QString("%1 like ? escape '\\'").arg(columns[field]);
}

static Lines linesOf(const Rows &drug)
{
    const auto text = [&drug](const char *column) { return drug.text(column).trimmed(); };
    const QStringList which{text("Code"), text("YCode"), text("Nm"), text("Officenm")};
    const double price = drug.real("Price");
    const QStringList facts{text("Unit"),
                            price == qint64(price) ? amountText(qint64(price)) : QString::number(price),
                            text("bunrounm"),
                            text("sungbuncode"),
                            text("sungbuncode").mid(6),
                            text("sungbuncnt")};
    Lines lines{which + facts + QStringList{text("sungbunnm1")} + which};
    const QStringList blanks(which.size() + facts.size(), QString());
    for (int n = 2; n <= std::min<qint64>(drug.number("sungbuncnt"), mostIngredients); ++n)
        lines += blanks + QStringList{text("sungbunnm" + QByteArray::number(n))} + which;
    return lines;
}

Lines find(const Conditions &wanted)
{
    QStringList conditions;
    Values values;
    for (int field = 0; field < fieldCount; ++field)
        if (const QString text = wanted.texts[field].trimmed(); !text.isEmpty())
            conditions += condition(field, text, wanted.wholeValues, values);
    if (conditions.isEmpty()) return {};

    Lines lines;
    const QString sql =
        QString("select * from {totalmedi} where %1 limit %2").arg(conditions.join(" and ")).arg(most);
    for (Rows drug = reference().rows(sql, values); drug.next();) lines += linesOf(drug);
    return lines;
}

// ---- the lists

static Lines listed(const QString &sql)
{
    Lines lines;
    for (Rows row = reference().rows(sql); row.next();) {
        QStringList &line = lines.emplaceBack();
        for (int column = 0; column < row.columns(); ++column) line += row.trimmed(column);
    }
    return lines;
}

static Lines ingredients(const QString &sql)
{
    static const QMap<QString, QString> routes{{"A", "-내복"}, {"B", "-주사"}, {"C", "-외용"}};
    Lines lines = listed(sql);
    QString before;
    for (QStringList &line : lines) {
        const QString code = line.takeFirst(), route = code.mid(6, 1);
        line = (code == before ? QStringList(3, QString())
                               : QStringList{code, route + routes.value(route), code.mid(7)}) +
               line;
        before = code;
    }
    return lines;
}

Lines singleIngredients()
{
    return ingredients("select 성분코드, 성분명, 함량 from {단일} order by 성분코드");
}

Lines combinedIngredients()
{
    return ingredients("select 성분코드, 성분명함량 from {복합} order by 성분코드, rowid");
}

Lines dosageForms() { return listed("select 제형코드, 제형명칭 from {제형분류} order by 제형코드"); }

Lines classes() { return listed("select 분류코드, 분류명 from {약제분류} order by 분류코드"); }

QStringList makers()
{
    QStringList names;
    for (const QStringList &line :
         listed("select distinct trim(Officenm) from {totalmedi} where trim(Officenm) <> '' order by 1"))
        names += line;
    return names;
}
} // namespace MarketedDrugs
