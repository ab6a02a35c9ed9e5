#include "fee/month/claimrow.h"

#include "foundation/texts.h"
#include "platform/bytetext.h"

#include <QMap>

bool ClaimClass::goesIntoMaster(int ClaimClassCode)
{
    return insurer(ClaimClassCode) >= Federation && insurer(ClaimClassCode) <= MedicalAid;
}

QString ClaimClass::label(int ClaimClassCode)
{
    static const QMap<int, QString> labels{
        {10, "-연합회 입원"},        {11, "-연합회공상 입원"}, {12, "-연합회 투석"},
        {13, "-연합회 불임"},        {17, "-연합회 외래"},     {20, "-국민공단 입원"},
        {21, "-국민공단 공상 입원"}, {22, "-국민공단 투석"},   {23, "-국민공단 불임"},
        {24, "-국민공단 공상 외래"}, {27, "-국민공단 외래"},   {30, "-보호 1종 입원"},
        {31, "-보호 2종 입원"},      {32, "-보호 1종 투석"},   {33, "-보호 2종 투석"},
        {34, "-보호 1종 불임"},      {35, "-보호 2종 불임"},   {36, "-보호 1종 외래"},
        {37, "-보호 2종 외래"},
    };
    return labels.value(ClaimClassCode);
}

ClaimAmounts &ClaimAmounts::operator+=(const ClaimAmounts &other)
{
    Tot += other.Tot;
    Bu += other.Bu;
    Cho += other.Cho;
    Jang += other.Jang;
    Dae += other.Dae;
    return *this;
}

QString ClaimRow::key() const
{
    return QString("%1^%2^%3^%4")
        .arg(chtNo, insurer, QString::number(ClaimClassCode), QString::number(YulYek));
}

QString ClaimRow::title() const { return chtNo + ' ' + name; }

QString ClaimRow::twinNote() const
{
    return unclaimedNote(title(), "명세서 중복", amounts.Cho + amounts.Jang);
}

QString unclaimedNote(const QString &who, const QString &reason, double won)
{
    return QString("%1 (%2: %3원)").arg(who, reason, amountText(qRound64(won)));
}

void sortClaims(QList<ClaimRow> &rows)
{
    QList<std::pair<QString, qsizetype>> order;
    for (const ClaimRow &row : std::as_const(rows)) {
        const QString share = QString::number(row.YulYek);
        const QString text =
            zeroPadded(row.ClaimClassCode, 2) + (row.stay ? '0' : share[0]) + '^' + row.chtNo + '^' + share;
        order.emplace_back(text.toCaseFolded(), order.size());
    }
    std::sort(order.begin(), order.end());
    QList<ClaimRow> sorted;
    for (const auto &[text, place] : order) sorted += std::move(rows[place]);
    rows = sorted;
}

void ClaimTotals::add(Group group, Part part, const Sum &sum)
{
    const auto addTo = [&](Group target) {
        for (Sum *total : {&sums_[target][part], &sums_[target][Both]}) {
            total->claims += sum.claims;
            total->persons += sum.persons;
            total->amounts += sum.amounts;
        }
    };
    addTo(group);
    if (group <= MedicalAid) addTo(Insurance);
}
