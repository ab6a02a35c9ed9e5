#include "foundation/search/diseasesearch.h"

#include "foundation/search/mastercopy.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "platform/linefile.h"

#include <QStringMatcher>

QString DiseaseSearch::Disease::typedCode() const
{
    const int typed = optionNumber(Setting::DiagnosisCodes);
    return (typed == 2 || typed == 3) && !ownCode.isEmpty() ? ownCode : code;
}

static DiseaseSearch::Disease read(const Rows &row)
{
    return {row.trimmed(0), row.trimmed(1), row.trimmed(2), row.trimmed(3)};
}

DiseaseSearch::DiseaseSearch()
{
    static MasterCopy<Disease> master;
    diseases_ = master.of(Settings::current().Path_Dis,
                          "select Code, Nme, Nmk, Mycode from {dis} order by Code", read);
}

template <class Fits> QList<DiseaseSearch::Disease> DiseaseSearch::find(Fits fits) const
{
    QList<Disease> found;
    for (const Disease &disease : diseases_) {
        if (found.size() == most) break;
        if (fits(disease)) found += disease;
    }
    return found;
}

QList<DiseaseSearch::Disease> DiseaseSearch::beginning(const QString &code) const
{
    return find([&](const Disease &disease) { return disease.code.startsWith(code, Qt::CaseInsensitive); });
}

QList<DiseaseSearch::Disease> DiseaseSearch::named(const QString &part, bool koreanNames) const
{
    const QStringMatcher name(part, Qt::CaseInsensitive);
    return find([&](const Disease &disease) {
        return name.indexIn(disease.korean) >= 0 || (!koreanNames && name.indexIn(disease.english) >= 0);
    });
}

QList<DiseaseSearch::Disease> DiseaseSearch::between(const QString &first, const QString &last) const
{
    const QString end = last + ".999";
    return find([&](const Disease &disease) {
        return disease.code.compare(first, Qt::CaseInsensitive) >= 0 &&
               disease.code.compare(end, Qt::CaseInsensitive) <= 0;
    });
}

// ---- classification

static const QList<DiseaseGroup> classification{
    {"전신을 침해한 질환군", {{"특정 감염성 및 기생충 질환", 21}, {"신생물", 39}}},
    {"전신병적 질환군",
     {{"혈액 및 조혈기관의 질환과 면역기전을 침범한 특정 장애", 45}, {"내분비,영양 및 대사 질환", 53}}},
    {"인체 해부학적 계통별 질환군",
     {{"정신 및 행동 장애", 64},
      {"신경계의 질환", 74},
      {"눈 및 눈부속기의 질환", 85},
      {"귀 및 유양돌기의 질환", 89},
      {"순환기계의 질환", 99},
      {"호흡기계의 질환", 109},
      {"소화기계의 질환", 119},
      {"피부 및 피부조직의 질환", 127},
      {"근골격계 및 결합조직의 질환", 146},
      {"비뇨생식기계의 질환", 157}}},
    {"분만.기형.신생아 질환",
     {{"임신,출산 및 산욕", 165},
      {"주산기에 기원한 특정 병태", 175},
      {"선천성 기형,변형 및 염색체 이상", 186}}},
    {"기타 병태",
     {{"달리 분류되지 않은 증상,징후 임상 및 검사의 이상 소견", 199},
      {"손상,중독 및 외인에 의한 특정 기타 결과", 222}}},
    {"기타 분류",
     {{"질병이환 및 사망의 원인", 260},
      {"건강 상태 및 보건서비스 접촉에 영향을 주는 요인", 267},
      {"신생물의 형태학적 분류", 0}}}, // takes every other number
};

static DiseaseChapter &chapterOf(QList<DiseaseGroup> &groups, int block)
{
    for (DiseaseGroup &group : groups)
        for (DiseaseChapter &chapter : group.chapters)
            if (block >= 1 && block <= chapter.lastBlock) return chapter;
    return groups.last().chapters.last();
}

static QStringList itemsOf(const QString &line)
{
    QStringList items{""};
    bool quoted = false;
    for (const QChar c : line) {
        if (c == '"')
            quoted = !quoted;
        else if (c == ',' && !quoted)
            items += "";
        else
            items.last() += c;
    }
    return items;
}

QList<DiseaseGroup> diseaseGroups()
{
    QStringList items;
    for (const QString &line : readLines("dis.txt"))
        if (!line.trimmed().isEmpty()) items += itemsOf(line);

    enum { number, name, label, unused, codes, itemsOfBlock = 9 };
    QList<DiseaseGroup> groups = classification;
    for (qsizetype at = 0; at + itemsOfBlock <= items.size(); at += itemsOfBlock) {
        const auto item = [&](int i) { return items[at + i].trimmed(); };
        const QString range = item(codes); // A15-A19
        chapterOf(groups, item(number).toInt()).blocks +=
            {QString("%1[%2] <%3>").arg(item(name), item(label), range), range.left(3), range.mid(4, 3)};
    }
    return groups;
}
