#pragma once
#include <QStringList>
#include <array>
#include <optional>

// The class of a claim has two digits, its insurer and its kind: 27 is an outpatient of the corporation.
namespace ClaimClass
{
enum Insurer { Unknown, Federation, Corporation, MedicalAid, Car = 7, Accident = 8 };
inline int insurer(int ClaimClassCode) { return ClaimClassCode / 10; }
inline int kind(int ClaimClassCode) { return ClaimClassCode % 10; }
inline bool isInpatient(int ClaimClassCode) { return kind(ClaimClassCode) <= 1; }
bool goesIntoMaster(int ClaimClassCode); // car insurance and accidents are claimed on forms of their own
QString label(int ClaimClassCode);       // "-국민공단 외래"; empty for a class without one
} // namespace ClaimClass

// What tells the claims of one patient, insurer and class apart.
namespace ShareKind
{
enum {
    None,
    Percentage,
    Flat = 3,
    PercentagePart = 21, // a month with visits of both kinds is two claims
    FlatPart = 22,
    FirstStay = 40, // a patient's further stays of the month count on
};
}

// Won, with the fractions that visits keep.
struct ClaimAmounts {
    double Tot = 0;  // total
    double Bu = 0;   // the patient's share
    double Cho = 0;  // claimed from the insurer
    double Jang = 0; // from the disabled persons' fund
    double Dae = 0;  // paid in the patient's place

    ClaimAmounts &operator+=(const ClaimAmounts &other);
};

// The admission behind a claim. Car insurance, accidents and public duty have one for outpatients too.
struct ClaimStay {
    QString ChoStartil = {}, ChoEndil = {}; // the period that is claimed
    QString inil = {}, outil = {};          // admission and discharge
    int outcome = 0;
    QString Startil = {}, Sungil = {}, Balil = {}; // first treatment, approval, accident
    QString Officenm = {}, dispart = {};           // employer, injured part
};

// One claim in a list: a stay, or a patient's visits of the month under one insurer.
struct ClaimRow {
    int number = 0; // within its group of the list
    int ClaimClassCode = 0;
    int YulYek = 0; // ShareKind
    QString chtNo = {}, name = {}, residentNumber = {}, insurer = {};
    QString days = {}; // as the list shows them: "03,10,17", of a stay whole dates
    ClaimAmounts amounts = {};

    // Of a list that was read from the visits.
    QStringList visits = {}; // YYYYMMDD, in order
    QString mainDiagnosis = {};
    std::optional<ClaimStay> stay = {};

    // Of a list that was read from the claim master.
    QString department = {};
    qint64 So1 = 0, So2 = 0, PGa = 0;
    int Ga = 0, visitCount = 0;

    QString key() const;      // in the claim master: "12345^00012345^27^1"
    QString title() const;    // for the clerk: "12345 홍길동"
    QString twinNote() const; // that it is left out, because an earlier claim has its key
};

// "12345 홍길동 (상병 없음: 19,880원)"
QString unclaimedNote(const QString &who, const QString &reason, double won);

// By class, then by kind of share, chart number and stay, all as text: chart 10331 comes before 874.
void sortClaims(QList<ClaimRow> &rows);

// Counts and sums of a list, for each group of insurers.
class ClaimTotals
{
public:
    enum Group { Insurance, Federation, Corporation, MedicalAid, Car, Accident, PublicDuty, groups };
    enum Part { Both, Inpatients, Outpatients };
    struct Sum {
        int claims = 0, persons = 0;
        ClaimAmounts amounts = {};
    };

    // Insurance is the three groups after it, and Both the two parts: neither is added to.
    void add(Group group, Part part, const Sum &sum);
    const Sum &of(Group group, Part part) const { return sums_[group][part]; }

private:
    std::array<std::array<Sum, 3>, groups> sums_{};
};

struct ClaimList {
    QList<ClaimRow> rows = {};
    ClaimTotals totals = {};
};
