#include "visit/records/preexam.h"

#include "platform/bytetext.h"

QStringList PreExam::answers(const Database &chart, const QString &chtNo, const QString &ymd)
{
    QStringList texts(most);
    Rows row = chart.rows("select * from {present} where key = ?", {ymd + chtNo});
    if (!row.next()) return texts;
    for (int i = 1; i <= most; ++i)
        texts[i - 1] = row.text(("pre" + QByteArray::number(i)).constData()).trimmed();
    return texts;
}

std::optional<QString> PreExam::store(const Class_Setup &department, const QString &chtNo, const QString &ymd,
                                      int number, const QString &shown, const QString &typed)
{
    const QString answer = typed.trimmed().isEmpty() ? QString(" ") : mark + typed.trimmed();
    if (ByteLen(answer) > mostBytes)
        throw DbError(DbError::TooLong,
                      QString("예진은 한 줄에 한글 %1자까지 쓸 수 있습니다.").arg((mostBytes - 1) / 2));
    const Database chart(monthPath(department.Path_Chart, ymd), Database::Shared);
    Transaction step(chart);
    const QString now = withoutMark(answers(chart, chtNo, ymd)[number - 1]);
    if (now != shown && now != typed.trimmed()) return now;
    chart.run("insert or ignore into {present} (key, Code, Ymd) values (?, ?, ?)", {ymd + chtNo, chtNo, ymd});
    chart.run(QString("update {present} set pre%1 = ? where key = ?").arg(number), {answer, ymd + chtNo});
    step.commit();
    return {};
}
