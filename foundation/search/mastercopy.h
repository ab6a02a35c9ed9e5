#pragma once
#include "platform/database.h"
#include "platform/paths.h"
#include "platform/sharedfiles.h"

#include <QDateTime>

// A master table as a list in memory, so that searching it at every key reads nothing from the network folder
// where the databases lie. It is read again when another program has changed its file, or when another
// department's is asked for.
template <class Row> class MasterCopy
{
public:
    // Throws DbError.
    QList<Row> of(const QString &path, const QString &sql, Row (*read)(const Rows &))
    {
        const QFileInfo file = freshLook(Paths::database(path));
        const QDateTime changed = file.lastModified();
        if (file.filePath() == path_ && changed == changed_) return list_;
        const Reading reading;
        QList<Row> list;
        for (Rows row = Database(path).rows(sql); row.next();) list += read(row);
        path_ = file.filePath();
        changed_ = changed;
        return list_ = list;
    }

private:
    QString path_;
    QDateTime changed_;
    QList<Row> list_;
};
