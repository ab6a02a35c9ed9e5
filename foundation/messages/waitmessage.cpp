#include "foundation/messages/waitmessage.h"

#include "foundation/settings.h"
#include "platform/bytetext.h"

static const QString header = "^^DEGI_SUNAP^^";

QString WaitPayMessage::text() const
{
    const std::pair<QString, int> fields[] = {
        {header, 20},
        {zeroPadded(Dept, 2), 2},
        {zeroPadded(Room, 2), 2},
        {zeroPadded(Kind, 2), 2},
        {Tme, 10},
        {Id, 13},
        {ChtNo, 15},
        {Ymd, 8},
        {QString::number(Tn5), 5},
        {ListDbPath, 50},
        {zeroPadded(State, 2), 2},
        {Name, 20},
    };
    QString text;
    for (const auto &[value, width] : fields) text += value.leftJustified(width, ' ', true);
    return text;
}

std::optional<WaitPayMessage> WaitPayMessage::parse(const QString &text)
{
    int from = 0;
    const auto next = [&](int width) { return text.mid(std::exchange(from, from + width), width).trimmed(); };
    const auto nextNumber = [&](int width) { return int(leadingNumber(next(width))); };

    if (next(20).compare(header, Qt::CaseInsensitive) != 0) return std::nullopt;
    WaitPayMessage message;
    message.Dept = nextNumber(2);
    message.Room = nextNumber(2);
    message.Kind = nextNumber(2);
    message.Tme = next(10);
    message.Id = next(13);
    message.ChtNo = next(15);
    message.Ymd = next(8);
    message.Tn5 = nextNumber(5);
    message.ListDbPath = next(50);
    message.State = nextNumber(2);
    message.Name = next(20);
    return message;
}

QString knownListPath(const WaitPayMessage &message)
{
    const int year = message.Ymd.left(4).toInt();
    const auto bare = [](const QString &path) { return path.toUpper().remove(".MDB"); };
    for (int k = 1; k <= Settings::count(); ++k) {
        const Class_Setup &setup = Settings::at(k);
        // Visits stand in a list of their year, checkups and appointments in one file each.
        for (const QString &path :
             {QString("%1%2.mdb").arg(setup.Path_List).arg(year), setup.Path_PLab, setup.Path_Reserve})
            if (!path.isEmpty() && bare(path) == bare(message.ListDbPath)) return path;
    }
    return YearListPath(year, Department(message.Dept));
}
