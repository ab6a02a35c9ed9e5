#include "exams/FrmGrowth.h"

#include "foundation/records/age.h"
#include "look/theme.h"

#include <QPainter>
#include <cmath>

namespace
{
// Round numbers around the values, in about eight steps.
struct GrowthAxis {
    double from, to, step = 1;

    GrowthAxis(double least, double most)
    {
        for (const double round : {0.25, 0.5, 1., 2., 5., 10., 20., 50., 200.})
            if (step = round; most - least <= 8 * step) break;
        from = std::floor(least / step) * step;
        to = (std::floor(most / step) + 1) * step;
    }
    double share(double value) const { return (value - from) / (to - from); }
};

class GrowthCurve : public QWidget
{
public:
    GrowthCurve(const QString &title, const QList<QPointF> &points) : title_(title), points_(points) {}

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setFont(Theme::font(13, true));
        painter.drawText(rect(), Qt::AlignLeft | Qt::AlignTop, title_);
        painter.setFont(Theme::font(12));
        painter.setPen(Theme::colour(Theme::Hue::Quiet));
        if (points_.isEmpty()) return painter.drawText(rect(), Qt::AlignCenter, "그릴 값이 없습니다.");
        painter.drawText(rect(), Qt::AlignHCenter | Qt::AlignBottom, "나이(세)");

        const auto [low, high] = std::ranges::minmax(points_, {}, &QPointF::y);
        const GrowthAxis ages(points_.first().x(), points_.last().x()), values(low.y(), high.y());
        const QRectF plot = rect().adjusted(44, 40, -20, -44);
        const auto place = [&](double age, double value) {
            return QPointF(plot.left() + plot.width() * ages.share(age),
                           plot.bottom() - plot.height() * values.share(value));
        };
        const auto label = [&](const QPointF &middle, double number) {
            painter.drawText(QRectF(middle - QPointF(24, 10), QSizeF(48, 20)), Qt::AlignCenter,
                             QString::number(number));
        };
        QList<QLineF> rules;
        for (double age = ages.from; age <= ages.to; age += ages.step) {
            rules += QLineF(place(age, values.from), place(age, values.to));
            label(rules.last().p1() + QPointF(0, 14), age);
        }
        for (double value = values.from; value <= values.to; value += values.step) {
            rules += QLineF(place(ages.from, value), place(ages.to, value));
            label(rules.last().p1() - QPointF(24, 0), value);
        }
        painter.setPen(Theme::colour(Theme::Hue::Rule));
        painter.drawLines(rules);

        QPolygonF line;
        for (const QPointF &point : points_) line += place(point.x(), point.y());
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(Theme::colour(Theme::Hue::Accent), 2));
        painter.setBrush(Theme::colour(Theme::Hue::Accent));
        painter.drawPolyline(line);
        for (const QPointF &dot : line) painter.drawEllipse(dot, 2.5, 2.5);
        label(line.last() - QPointF(0, 14), points_.last().y());
    }

private:
    const QString title_;
    const QList<QPointF> points_;
};
} // namespace

QList<QPointF> FrmGrowth::curve(const ExamPatient &patient, const QList<Measurement> &days,
                                Measurement::What what)
{
    const QDate birth = QDate::fromString(birthYmd(patient.residentNumber, patient.ymd), "yyyyMMdd");
    QList<QPointF> points;
    for (const Measurement &day : days) {
        const QDate date = QDate::fromString(day.Rec_Ymd, "yyyyMMdd");
        if (birth.isValid() && date >= birth && day.*what > 0)
            points += QPointF(birth.daysTo(date) / 365.25, day.*what);
    }
    std::ranges::sort(points, {}, &QPointF::x);
    return points;
}

FrmGrowth::FrmGrowth(const ExamPatient &patient, const QList<Measurement> &days, QWidget *parent)
    : PatientDialog("성장그라프", patient, parent)
{
    auto *both = new QHBoxLayout;
    both->addWidget(new GrowthCurve("키(cm)", curve(patient, days, &Measurement::Rec_Height)));
    both->addWidget(new GrowthCurve("체중(kg)", curve(patient, days, &Measurement::Rec_Weight)));
    body()->addLayout(both, 1);
    resize(1000, 600);
}
