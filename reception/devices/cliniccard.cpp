#include "reception/devices/cliniccard.h"

#include "foundation/records/person.h"
#include "foundation/texts.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"
#include "platform/printing/barcode.h"
#include "reception/registration/appointments.h"

static const char layoutFile[] = "visual.ini";

CardLayout CardLayout::load()
{
    const QStringList lines = readLines(layoutFile, QStringList(5));
    return {leadingNumber(lines[0]) != 0, lines.mid(1, 3), lines[4]};
}

bool CardLayout::save() const
{
    return writeLines(layoutFile, QStringList{withAppointment ? "1" : "0"} + memo + QStringList{notice});
}

QString CardLayout::imprint(const QString &name, const Appointment &appointment) const
{
    const QString when = "예약일 " + dashedYmd(appointment.ymd) + ' ' + colonTime(appointment.time).left(5);
    QStringList lines = withAppointment ? QStringList{notice, when, appointment.purpose} : memo;
    lines[2] = lines[2].leftJustified(16, ' ', true) + name;
    return lines.replaceInStrings(QRegularExpression("[\\x00-\\x1f]"), " ").join(QChar(0x1f));
}

Printout paperCard(const Class_Person &patient)
{
    Printout card("진료카드");
    card.write(7, 3.7, dashedId(patient.Rec_ChtNo), 12);
    card.write(7, 5.5, patient.Rec_Name, 12);
    card.write(7, 7.3, dashedId(patient.Rec_Id), 12);

    // Narrow bars of a quarter millimetre: 13 for each sign, start and stop included, and 10 on either side.
    const QSizeF size(0.25 * double(13 * (patient.Rec_ChtNo->size() + 2) + 20), 10);
    const QImage bars = barcode(Symbology::Code39, toKorean(patient.Rec_ChtNo.text()));
    card.picture({Printout::cell(5, 9), size},
                 bars.scaled(bars.width(), qRound(bars.width() * size.height() / size.width())));
    return card;
}
