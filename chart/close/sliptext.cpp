#include "chart/close/sliptext.h"

#include "foundation/codes.h"
#include "foundation/records/roll.h"
#include "foundation/settings.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/clock.h"
#include "visit/prints/prescriptionpaper.h"

QString slipRoom() { return Room::name(optionNumber(Setting::Room)); }
QString slipDepartmentLine() { return Setup(Setting::Department) + ' ' + slipRoom(); }
QString slipDoctor() { return "Dr. " + Setup(Setting::DoctorName) + ' ' + Setup(Setting::Department); }
QString slipTime() { return isOn(Setting::SlipTime) ? " Time : " + Clock::time().left(5) : " "; }
QString slipDate(const Visit &visit) { return dashedYmd(visit.ymd).mid(2).replace('-', '.'); }

// Years and months are no fraction: as a number, ten months would read as one.
QString slipAge(const Visit &visit)
{
    return visit.patient.Age.endsWith(".10") ? visit.patient.Age
                                             : QString::number(std::max(0.f, visit.age()));
}

QString slipAgeLine(const Visit &visit)
{
    const int insurance = visit.insuranceClass;
    return slipAge(visit) + ' ' +
           (insurance == InsuranceClass::GeneralOut
                ? uninsuredOnSlips
                : InsuranceClass::texts(Screen::Slip).value(insurance).mid(3)) +
           ' ' + VisitKind::texts(Screen::Slip).value(visit.kind).mid(3);
}

SlipColumns &SlipColumns::add(const QString &text, int width)
{
    text_ += leftIn(text, std::max(width, ByteLen(text)));
    if (width > 0) excess_ += std::max(0, ByteLen(text) - width);
    return *this;
}

QString SlipColumns::after(const OrderLine &order, int nameWidth) const
{
    const SlipColumns code = SlipColumns().add(order.code, 6);
    const int width = std::max(4, nameWidth - excess_ - code.excess_);
    return code.text_ + leftIn(wholeLeft(order.name, width), width) + text_;
}

QStringList slipNote(const OrderLine &order, int width, int codeWidth)
{
    if (!order.item.isNote() && order.item.itemClass != ItemClass::Caution) return {};
    const QString code = SlipColumns().add(order.code, codeWidth).text();
    QStringList lines = inCells(order.name, width - ByteLen(code));
    for (QString &line : lines) line.prepend(&line == &lines.first() ? code : QString(ByteLen(code), ' '));
    return lines;
}

int slipFeed() { return std::max(0, int(leadingNumber(Setup(Setting::FeedLines)))); }
int feedAfterCut(const PrintChoices &choices) { return choices.textReceipt ? 1 : slipFeed(); }

void endSlip(Roll &roll, const PrintChoices &choices)
{
    if (slipFeed()) roll.cut();
    roll.feed(slipFeed() ? feedAfterCut(choices) : 10);
}
