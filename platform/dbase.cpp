#include "platform/dbase.h"

#include "platform/bytetext.h"
#include "platform/clock.h"
#include "platform/failure.h"
#include "platform/sharedfiles.h"

#include <QLockFile>
#include <shapefil.h>

static const int waitForOthers = 5000; // milliseconds

struct DbaseTable::Handle {
    DBFHandle table;
    ~Handle() { DBFClose(table); }
};

DbaseTable::DbaseTable(const QString &name, const char *access)
{
    const QFileInfo file = freshLook(name);
    path_ = file.filePath();
    handle_.reset(new Handle{DBFOpen(QFile::encodeName(path_).constData(), access)});
    const DBFHandle table = handle_->table;
    if (!table) throw Failure(QString("'%1' 파일을 열 수 없습니다.").arg(path_));
    wholeRows_ =
        int(std::min<qint64>(table->nRecords, (file.size() - table->nHeaderLength) / table->nRecordLength));
}

DbaseTable::~DbaseTable() = default;

int DbaseTable::indexOf(const QString &column) const
{
    return DBFGetFieldIndex(handle_->table, toKorean(column).constData());
}

bool DbaseTable::has(const QString &column) const { return indexOf(column) >= 0; }

bool DbaseTable::next()
{
    while (++row_ < wholeRows_)
        if (!DBFIsRecordDeleted(handle_->table, row_)) return true;
    return false;
}

QString DbaseTable::text(const QString &column) const
{
    const int index = indexOf(column);
    if (index < 0 || DBFGetNativeFieldType(handle_->table, index) == 'M') return {};
    return fromKorean(DBFReadStringAttribute(handle_->table, row_, index));
}

// The library would cut whatever is too wide, also inside a syllable or a number.
QByteArray DbaseTable::fitted(int column, const QVariant &value, bool mayCut) const
{
    char name[XBASE_FLDNAME_LEN_READ + 1];
    int width = 0, decimals = 0;
    DBFGetFieldInfo(handle_->table, column, name, &width, &decimals);
    const char type = DBFGetNativeFieldType(handle_->table, column);
    QString text = value.toString().trimmed();
    bool fits = true;
    if ((type == 'N' || type == 'F') && !text.isEmpty())
        text = QString::number(text.toDouble(&fits), 'f', decimals).rightJustified(width);
    else if (mayCut && value.typeId() == QMetaType::QString)
        text = cutBytes(text, width);
    if (!fits || ByteLen(text) > width)
        throw Failure(QString("'%1' 파일의 %2 칸에 맞지 않는 값입니다.").arg(path_, fromKorean(name)));
    return toKorean(text);
}

void DbaseTable::store(const QString &name, const QString &keyColumn, const QVariantHash &values)
{
    QLockFile turn(freshLook(name).filePath() + ".lock");
    if (!turn.tryLock(waitForOthers)) throw Failure(QString("'%1' 파일에 쓸 수 없습니다.").arg(name));
    DbaseTable rows(name, "rb+");
    const DBFHandle table = rows.handle_->table;
    const int keyIndex = rows.indexOf(keyColumn);
    if (rows.wholeRows_ < table->nRecords || keyIndex < 0)
        throw Failure(QString("'%1' 파일이 손상되었습니다.").arg(rows.path_));

    // There is no way back, so all is fitted before anything is written.
    QMap<int, QByteArray> cells;
    for (const auto &[column, value] : values.asKeyValueRange())
        if (const int index = rows.indexOf(column); index >= 0 && DBFGetNativeFieldType(table, index) != 'M')
            cells[index] = rows.fitted(index, value, index != keyIndex);

    const QByteArray key = cells.value(keyIndex).trimmed();
    while (rows.next() && key != DBFReadStringAttribute(table, rows.row_, keyIndex)) {
    }
    for (const auto &[index, cell] : cells.asKeyValueRange())
        if (!DBFWriteAttributeDirectly(table, rows.row_, index, cell.data()))
            throw Failure(QString("'%1' 파일에 쓸 수 없습니다.").arg(rows.path_));
    const QDate today = Clock::now().date();
    DBFSetLastModifiedDate(table, today.year() - 1900, today.month(), today.day());
}
