#pragma once
#include <QStringList>
#include <functional>

// A line of the texts that a clinic is laid out from. People write them, so whatever is wrong in one is
// answered with its place: "own/items.tsv:12: '1,200' is not a number".
struct DataLine {
    QString file;
    int number = 0;
    QString text;

    // Whatever Failure the step throws goes on as one of this line.
    void with(const std::function<void()> &step) const;
    // What stands between its tabs, filled up to the most: empty fields at the end may be left out.
    QStringList fields(int least, int most) const;
};

// The files are UTF-8, and hold only what the Korean code page has too.
QList<DataLine> allLines(const QString &file);
QList<DataLine> dataLines(const QString &file); // without the empty ones and those that begin with "#"
// So that a list from elsewhere isn't put right line by line, the Failure names up to 20 wrong ones.
void forEachLine(const QList<DataLine> &lines, const std::function<void(const DataLine &)> &take);
void forEachLine(const QString &file, const std::function<void(const DataLine &)> &take); // of the data lines

// Each answers what the text says, or throws a Failure that says why it can't be that.
QStringList partsOf(const QString &text, const QString &separator, int least, int most);
int wholeNumber(const QString &text);
int wholeNumber(const QString &text, int least, int most);
double anyNumber(const QString &text);
QString dayText(const QString &text);            // YYYYMMDD
QString fitting(const QString &text, int width); // in bytes of the Korean code page
