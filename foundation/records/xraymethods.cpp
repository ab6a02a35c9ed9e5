#include "foundation/records/xraymethods.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/database.h"
#include "platform/sametext.h"

QList<XrayMethod> xrayMethods()
{
    QList<XrayMethod> methods;
    const QString path = Settings::current().Path_XRayYb;
    if (path.isEmpty()) return methods; // the clinic takes no X-rays
    const Database database(path);
    for (Rows row = database.rows("select * from {xraysetup} order by Gp, Lno, YbCode"); row.next();) {
        const auto text = [&](const QByteArray &column) { return row.text(column.constData()).trimmed(); };
        XrayMethod method{text("Gp"), text("Lno"), text("Code"), text("YbCode"), text("YbName"), {}};
        const char *const sets[] = {"non", "lt", "rt", "bt"};
        for (int set = 0; set < 4; ++set)
            for (int child = 0; child < 2; ++child) {
                const auto film = [&](int i) { return text(sets[set] + QByteArray::number(4 * child + i)); };
                method.table[set][child] = {film(1), film(2), film(3), film(4)};
            }
        methods += method;
    }
    return methods;
}

static int childrensFilms(float age) { return age >= 0 && age < 8; }
static QString twice(const QString &count) { return QString::number(2 * leadingNumber(count)); }

XrayMethod::Films XrayMethod::films(int side, float age) const
{
    Films films = table[side == BothSides ? NoSide : side][childrensFilms(age)];
    if (side == BothSides) {
        films.exposures = twice(films.exposures);
        films.count = twice(films.count);
    }
    return films;
}

XrayMethod::Films XrayMethod::secondFilms(int side, float age) const
{
    Films films = table[3][childrensFilms(age)];
    if (side == BothSides) films.count = twice(films.count);
    return films;
}

bool XrayOrder::takes(const XrayMethod &method) const
{
    const bool sameItem = sameText(group.trimmed(), method.group) && sameText(no.trimmed(), method.no);
    if (fee.isEmpty()) return !group.isEmpty() && !no.isEmpty() && sameItem;
    const bool byFee = group.isEmpty() && no.isEmpty();
    return sameText(fee.trimmed(), method.fee) && (byFee || sameItem);
}

QString XrayOrder::usage() const { return QString::number(side + (retake ? 4 : 0)) + method; }
