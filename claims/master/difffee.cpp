#include "claims/master/difffee.h"

#include "claims/master/master.h"
#include "fee/month/workingcopies.h"
#include "fee/visitfacts.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/sharedfiles.h"

#include <cmath>

static QString DiffFeeSummaryFile(const Class_Setup &setup, const QString &month)
{
    return freshLook(monthPath(setup.Path_Mast, month) + ".txt").filePath();
}

WorkingDays WorkingDays::read(const Class_Setup &setup, const QString &month)
{
    const QList<QByteArray> lines = rawLines(DiffFeeSummaryFile(setup, month));
    return {fromKorean(lines.value(0)).trimmed(), fromKorean(lines.value(1)).trimmed()};
}

void WorkingDays::keep(const Class_Setup &setup, const QString &month) const
{
    const QString file = DiffFeeSummaryFile(setup, month);
    if (leadingNumber(worked) > 0 && !replaceFile(file, toKorean(QString(worked + "\r\n" + open + "\r\n"))))
        throw Failure(QString("'%1' 파일을 쓸 수 없습니다.").arg(file));
}

// Of the number as it is written: 29 / 25 x 1000 is 1160, although the machine holds a little less.
static double wholePart(double value) { return std::trunc(QString::number(value, 'g', 15).toDouble()); }

double RoundAtPosition(double value, int position)
{
    if (position == 0) return 0;
    const double scale = std::pow(10, std::abs(position) - 1);
    const double digits = wholePart(position > 0 ? value / scale : value * scale * 10);
    const double kept = std::trunc(digits / 10) + (std::abs(std::fmod(digits, 10)) >= 5);
    return position > 0 ? kept * scale * 10 : kept / scale;
}

static bool applies(const Class_Setup &setup, const QString &month)
{
    using namespace InstitutionKind;
    const QString from = setup.Setup(Setting::TieredFeesFrom);
    const bool isExempt = isOneOf(setup.optionNumber(Setting::InstitutionKind),
                                  {Unset, TertiaryHospital, GeneralHospital, Hospital, OtherHospital});
    return !isExempt && !from.isEmpty() && month + "01" >= from;
}

static double indexOf(int perDay)
{
    static const struct {
        int above;
        double paidSoFar, part;
    } steps[] = {{150, 135, 0.5}, {100, 97.5, 0.75}, {75, 75, 0.9}};
    for (const auto &step : steps)
        if (perDay > step.above)
            return RoundAtPosition((step.paidSoFar + (perDay - step.above) * step.part) / perDay, -8);
    return 1;
}

namespace
{
// What the figures need of a master.
struct MasterSummary {
    struct Claim {
        double Cho, consultationFees;
    };
    QSet<int> days;
    int consultations = 0;
    QList<Claim> claims;

    explicit MasterSummary(const QString &path)
    {
        using namespace InsuranceClass;
        for (Rows row =
                 Database(path).rows("select Nae_Bun, NaeWon, he2 + he3, Cho, i2 + i3 from {ask_head}");
             row.next();) {
            const int insurance = int(row.number(0));
            if (insurance == GeneralOut || isInpatient(insurance)) continue;
            for (const QString &text : row.text(1).split(','))
                if (const int day = text.toInt(); day >= 1 && day <= 31) days += day;
            if (insurance != InsuredOut && insurance != DutyOut) continue;
            consultations += int(row.number(2));
            claims += {row.real(3), row.real(4)};
        }
    }
};
} // namespace

std::optional<DiffFeeFigures> DiffFee(const Class_Setup &setup, const QString &month, int kind,
                                      const WorkingDays &days)
{
    const QString regularPath = workingMasterPath(setup, month, ClaimKind::Regular),
                  ownPath = workingMasterPath(setup, month, kind);
    if (!applies(setup, month) || !databaseExists(regularPath) || !databaseExists(ownPath)) return {};

    DiffFeeFigures figures;
    figures.doctors = leadingNumber(setup.Setup(Setting::DoctorCount));
    if (const int worked = int(leadingNumber(days.worked)); figures.doctors > 1 && worked > 0) {
        figures.openDays = int(leadingNumber(days.open));
        if (!figures.openDays) figures.openDays = QDate::fromString(month + "01", "yyyyMMdd").daysInMonth();
        figures.doctors = RoundAtPosition(double(worked) / figures.openDays, -3);
    }
    if (figures.doctors <= 0) return {};

    const MasterSummary regular(regularPath);
    const MasterSummary own = kind == ClaimKind::Regular ? regular : MasterSummary(ownPath);
    figures.treatmentDays = int(regular.days.size());
    figures.consultations = regular.consultations + (kind == ClaimKind::Omitted ? own.consultations : 0);
    figures.perDay =
        int(wholePart(figures.consultations / (std::max(1, figures.treatmentDays) * figures.doctors)));
    figures.index = indexOf(figures.perDay);

    const double unit = 1e7,
                 unpaid = unit - std::round(figures.index * unit); // whole, so that halves are exact
    for (const auto &claim : own.claims)
        figures.claimed += qint64(RoundAtPosition(claim.Cho - unpaid * claim.consultationFees / unit, -1));
    return figures;
}
