#pragma once
#include <QList>
#include <QString>

// Finds diagnoses while the user types, or by the classification that stands above them.
class DiseaseSearch
{
public:
    struct Disease {
        QString code, english, korean, ownCode;

        QString typedCode() const; // the one that the clinic types for it
    };
    static constexpr int most = 300;

    DiseaseSearch(); // of the department at work; throws DbError

    // The first ones by code. Letters' case doesn't matter.
    QList<Disease> beginning(const QString &code) const;
    QList<Disease> named(const QString &part, bool koreanNames) const; // only those; else either name may fit
    QList<Disease> between(const QString &first, const QString &last) const; // all codes that begin like them

private:
    template <class Fits> QList<Disease> find(Fits fits) const;
    QList<Disease> diseases_;
};

// The classification: groups, their chapters, and blocks of codes such as A15-A19.
struct DiseaseBlock {
    QString text, first, last;
};
struct DiseaseChapter {
    QString text;
    int lastBlock; // the blocks are numbered through all chapters
    QList<DiseaseBlock> blocks = {};
};
struct DiseaseGroup {
    QString text;
    QList<DiseaseChapter> chapters;
};
QList<DiseaseGroup> diseaseGroups(); // without blocks when the program folder has no list of them
