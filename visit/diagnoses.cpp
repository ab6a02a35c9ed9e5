#include "visit/diagnoses.h"

#include "foundation/codes.h"
#include "foundation/records/masters.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"
#include "visit/orders.h"

#include <algorithm>

// ---- rows

int Diagnoses::rows() const
{
    qsizetype used = rows_.size();
    while (used > 0 && rows_[used - 1].isBlank()) --used;
    return int(std::min<qsizetype>(used + 1, most));
}

const DiagnosisLine &Diagnoses::at(int row) const
{
    static const DiagnosisLine empty;
    return row >= 1 && row <= rows_.size() ? rows_[row - 1] : empty;
}

const DiagnosisLine &Diagnoses::of(const QString &code) const
{
    const auto line = std::ranges::find(rows_, code, &DiagnosisLine::code);
    return at(int(line - rows_.begin()) + 1);
}

DiagnosisLine &Diagnoses::operator[](int row)
{
    Q_ASSERT(row >= 1 && row <= most);
    if (row > rows_.size()) rows_.resize(row);
    return rows_[row - 1];
}

int Diagnoses::mainRow() const
{
    for (int row = 1; row <= rows_.size(); ++row)
        if (!at(row).isBlank()) return row;
    return 1;
}

int Diagnoses::firstFree() const
{
    for (int row = 1; row <= most; ++row)
        if (at(row).isBlank()) return row;
    return 0;
}

QList<DiagnosisLine> Diagnoses::lines() const
{
    QList<DiagnosisLine> lines;
    for (const DiagnosisLine &line : rows_)
        if (!line.isBlank()) lines += line;
    return lines;
}

bool Diagnoses::contains(const QString &code) const
{
    const auto plain = [](const QString &code) {
        return classifiedCode(code.trimmed()).toUpper().remove('.');
    };
    return std::any_of(rows_.begin(), rows_.end(), [&, wanted = plain(code)](const DiagnosisLine &line) {
        return !line.isBlank() && plain(line.code) == wanted;
    });
}

// ---- entry

static const struct {
    const char *site;
    const char *mark;
} sides[] = {{"우측", "+"}, {"좌측", "-"}, {"양측", "*"}};

static QString withDot(const QString &code)
{
    return code.size() > 3 && code[3] != '.' ? code.left(3) + '.' + code.mid(3) : code;
}

// The clinic may type codes of its own; then the classification's are still understood.
static bool find(Class_Disease &disease, const Database &master, const QString &typed, QString &code)
{
    const int ownCodes = optionNumber(Setting::DiagnosisCodes);
    code = typed;
    if ((ownCodes == 2 || ownCodes == 3) && disease.load(master, {code}, "mycode")) return true;
    code = withDot(typed);
    return disease.load(master, {code}, "code");
}

static void putSite(DiagnosisLine &line, const QString &site)
{
    line.name = '(' + site + ')' + line.name;
    for (const auto &side : sides)
        if (site == side.site) line.code += side.mark;
}

bool Diagnoses::enter(int row, const QString &typed, const QString &ymd)
{
    const Reading reading;
    const QString entry = typed.trimmed().toUpper(), bare = masterCode(entry);
    Class_Disease disease;
    DiagnosisLine line;
    if (bare.isEmpty() || !find(disease, Database(Settings::current().Path_Dis), bare, line.code)) {
        clear(row);
        return false;
    }
    line.name = isOn(Setting::KoreanDiagnosisNames) ? disease.Rec_Nmk : disease.Rec_Nme;
    line.started = ymd;
    line.department =
        optionNumber(Setting::DiagnosisDepartment) ? Settings::current().Dept() : Department(disease.Rec_Kwa);
    line.outcome = 5;
    line.fixedAmount = at(row).fixedAmount && masterCode(at(row).code) == line.code; // only its side is new
    for (const auto &side : sides)
        if (entry.endsWith(side.mark)) putSite(line, side.site);
    (*this)[row] = line;
    return true;
}

bool Diagnoses::add(const QString &typed, const QString &ymd)
{
    const int row = firstFree();
    return row && !typed.trimmed().isEmpty() && !contains(typed) && enter(row, typed, ymd);
}

void Diagnoses::makeMain(int row)
{
    if (row > 1 && !at(row).isBlank()) rows_.move(row - 1, 0);
}

QStringList Diagnoses::sites()
{
    QStringList sites{"양측", "우측", "좌측"};
    for (int n = 0; n < 10; ++n)
        if (const QString site = Setup(Setting::FirstDiagnosisSite + n); !site.isEmpty()) sites += site;
    return sites;
}

void Diagnoses::setSite(int row, const QString &site)
{
    if (at(row).isBlank() || at(row).name.isEmpty()) return;
    DiagnosisLine &line = (*this)[row];
    line.code = masterCode(line.code);
    // Some names begin with brackets of their own, as "(울혈성) 심부전을 동반한 고혈압성 심장병".
    const QStringList known = sites();
    const auto old = std::find_if(known.begin(), known.end(), [&](const QString &site) {
        return line.name.startsWith('(' + site + ')');
    });
    if (old != known.end()) line.name.remove(0, old->size() + 2);
    if (!site.isEmpty()) putSite(line, site);
}

void Diagnoses::markSurgery()
{
    if (!at(mainRow()).isBlank()) (*this)[mainRow()].surgery = 1;
}

void Diagnoses::clear(int row)
{
    if (row <= rows_.size()) (*this)[row] = {};
}

// ---- storage

// They are stored without the empty rows between them.
bool Diagnoses::hasRoomForMarks(int row) const
{
    int before = 0;
    for (int above = 1; above < row; ++above) before += !at(above).isBlank();
    return before < withMarks;
}

void Diagnoses::load(const Class_ChtDisease &stored)
{
    rows_.clear();
    for (int i = 1; i <= most; ++i) {
        if (stored.Rec_Codes(i)->isEmpty()) continue;
        DiagnosisLine line;
        line.code = stored.Rec_Codes(i)->toUpper();
        line.name = stored.Rec_Nm(i);
        line.started = stored.Rec_DayS(i);
        line.surgery = stored.Rec_SuSul(i);
        line.department = Department(stored.Rec_Kwa(i));
        line.outcome = stored.Rec_Kulka(i);
        line.specialCode = stored.Rec_Tuk(i);
        line.kind = stored.Rec_Gb(i);
        line.arrival = stored.Rec_Way(i);
        line.admission = stored.Rec_Wayy(i);
        if (i <= withMarks) {
            line.cause = stored.Rec_Sang(i);
            line.fixedAmount = stored.Rec_TempText(i) == "9";
        }
        rows_ += line;
    }
}

void Diagnoses::store(Class_ChtDisease &stored, Class_Asks &claim) const
{
    int i = 0;
    for (const DiagnosisLine &line : lines()) {
        ++i;
        AskDisease &claimed = claim.Diseases.emplace_back();
        claimed.Rec_DisSw = int(leadingNumber(stored.Rec_Sw));
        claimed.Rec_DisCode = stored.Rec_Codes(i) = line.code.toUpper();
        claimed.Rec_DisNm = stored.Rec_Nm(i) = line.name;
        claimed.Rec_DisDay = stored.Rec_DayS(i) =
            line.started.isEmpty() ? claim.Rec_Ymd.text() : line.started;
        claimed.Rec_DisSuSul = stored.Rec_SuSul(i) = line.surgery;
        claimed.Rec_DisKwa = stored.Rec_Kwa(i) =
            (line.department ? line.department : Settings::current().Dept()).code();
        claimed.Rec_DisKulKa = stored.Rec_Kulka(i) = line.outcome;
        claimed.Rec_DisTukCode = stored.Rec_Tuk(i) = line.specialCode;
        claimed.Rec_DisGb = stored.Rec_Gb(i) = line.kind;
        claimed.Rec_DisWay = stored.Rec_Way(i) = line.arrival;
        claimed.Rec_DisWayy = stored.Rec_Wayy(i) = line.admission;
        if (i > withMarks) continue;
        claimed.Rec_DisSangHe = int(leadingNumber(line.cause));
        stored.Rec_Sang(i) = line.cause;
        if (!line.fixedAmount) continue;
        stored.Rec_TempText(i) = "9";
        claimed.Rec_DisYulYek = 9;
    }
}
