#pragma once
#include "platform/bytetext.h"

#include <QFile>
#include <shapefil.h>

struct DbaseColumn {
    const char *name;
    char type; // C text, N number, D date, M memo
    int width;
};

// A table as another program leaves it.
inline void layDbase(const QString &path, const QList<DbaseColumn> &columns,
                     const QList<QStringList> &rows = {}, const QList<int> &deleted = {})
{
    const DBFHandle table = DBFCreate(QFile::encodeName(path).constData());
    for (const DbaseColumn &column : columns)
        DBFAddNativeFieldType(table, column.name, column.type, column.width, 0);
    for (int row = 0; row < rows.size(); ++row)
        for (int column = 0; column < rows[row].size(); ++column)
            DBFWriteAttributeDirectly(table, row, column, toKorean(rows[row][column]).data());
    for (const int row : deleted) DBFMarkRecordDeleted(table, row, true);
    DBFClose(table);
}
