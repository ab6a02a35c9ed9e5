#include "fee/sumprice.h"

// ---- laboratory

// What an outsourced test costs more, by the laboratory's grade, in percent.
int Class_SumPrice::outsourcing(const CurrentLine &line) const
{
    if (!line.isOutsourced()) return 0;
    if (since(reform::underSix)) return 10;
    static const struct {
        int before, after;
    } others[] = {{30, 30}, {23, 23}, {15, 17}, {10, 13}}, aid[] = {{10, 15}, {7, 11}, {5, 7}, {3, 5}};
    const int grade = line.FeeModifier - FeeModifier::Outsourced30;
    if (aidOutpatient() || aidInpatient())
        return since(reform::aidLabRates) ? aid[grade].after : aid[grade].before;
    return since(reform::labRates) ? others[grade].after : others[grade].before;
}

// Tests with a surcharge for children.
static bool isHarderWithChildren(const QString &code)
{
    return (code >= "E7500" && code <= "E7750") || (code >= "C8000" && code <= "C8540") || code == "E6532";
}

void Class_SumPrice::PriceLabTest(CurrentLine &line)
{
    if (line.ProcedurePrice == 0) return;
    add(He(line), line.amount());
    line.Qty = float(line.Qty + line.Qty * outsourcing(line) / 100.0);
    if (line.isOutsourced()) line.kind = Material; // no surcharge for what others did
    if (Age < 8 && isHarderWithChildren(line.ClaimCode)) {
        line.UnitPrice = float(line.UnitPrice * (1 + percent(ChildLabTest)));
        line.ClaimCode = line.stem() + "300";
    }
}

// ---- radiology

// One film costs its price, each further one a part of it, up to five; half a film is one. Their number goes
// into the claim code and the price, and the line's quantity becomes 1.
static int films(const CurrentLine &line) { return int(std::min(std::ceil(line.Qty), 5.f)); }

double Class_SumPrice::filmFactor(const CurrentLine &line) const
{
    return 1 + percent(FurtherFilm) * (films(line) - 1);
}

enum { ownFilmCount = 31 }; // fee modifier of items whose code already says how many films

static void nameFilms(CurrentLine &line)
{
    line.ItemName = QString("%1매-").arg(std::ceil(line.Qty)) + line.ItemName;
}

static void codeFilms(CurrentLine &line, bool child)
{
    line.ClaimCode = line.ClaimCode.left(4) + QString::number(films(line)) + (child ? "300" : "000");
    line.Qty = 1;
}

void Class_SumPrice::PriceRadiography(CurrentLine &line)
{
    if (line.ProcedurePrice <= 0 || line.Qty <= 0) return;
    const bool child = Age < 8;
    line.UnitPrice =
        float(line.ProcedurePrice * filmFactor(line) * (child ? 1 + percent(ChildRadiography) : 1));
    nameFilms(line);
    codeFilms(line, child);
    add(He(line), line.Days);
}

void Class_SumPrice::PriceRadiologyReading(CurrentLine &line)
{
    if (line.ProcedurePrice <= 0 || line.Qty <= 0) return;
    line.UnitPrice = float(line.ProcedurePrice * filmFactor(line));
    codeFilms(line, false);
    add(He(line), line.Days);
}

// Readings by a radiologist are paid more. All four options are filled where there is one.
bool Class_SumPrice::hasRadiologist() const
{
    for (int n = 0; n < 4; ++n)
        if (settings.Setup(Setting::FirstRadiologist + n).isEmpty()) return false;
    return true;
}

void Class_SumPrice::PriceRadiographyWithReading(CurrentLine &line)
{
    if (line.Qty <= 0) return;
    const bool child = Age < 8, ownCount = line.FeeModifier == ownFilmCount;
    const double factor = ownCount ? 1 : filmFactor(line);
    if (!ownCount) nameFilms(line);
    line.UnitPrice = float(line.MaterialPrice * factor);
    if (line.ProcedurePrice > 0) {
        const double radiologist = hasRadiologist() ? percent(ChildRadiography, 2) : 0;
        if (ownCount) {
            line.UnitPrice = line.ProcedurePrice;
        } else {
            const double surcharge = radiologist + (child ? percent(ChildRadiography) : 0);
            line.UnitPrice = float(line.UnitPrice + line.ProcedurePrice * factor * (1 + surcharge));
            codeFilms(line, child);
        }
        if (hasRadiologist()) line.ClaimCode = line.ClaimCode.left(7) + '6';
    } else if (!ownCount) {
        if (line.PriceType != PriceType::Fee) return;
        codeFilms(line, false);
    }
    add(He(line), line.amount());
}

void Class_SumPrice::CountRadiologyMaterial(CurrentLine &line) { raise(He(line), line.amount()); }

void Class_SumPrice::PriceSpecialRadiography(CurrentLine &line)
{
    const bool child = Age < 8, radiologist = hasRadiologist();
    const QString suffix = line.suffix();
    line.ClaimCode = line.stem() + (child ? '3' : '0') + suffix[1] + (radiologist ? QChar('6') : suffix[2]);
    const double surcharge =
        (child ? percent(ChildSpecialRadiography) : 0) + (radiologist ? percent(ChildRadiography, 2) : 0);
    line.UnitPrice = float(line.MaterialPrice + line.ProcedurePrice * (1 + surcharge) + line.GeneralPrice);
    add(He(line), line.Days);
}
