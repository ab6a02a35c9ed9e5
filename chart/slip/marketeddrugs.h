#pragma once
#include <QStringList>
#include <array>

// The reference of marketed drugs, which an outside tool fills. All is answered as the rows of a grid, and
// everything here throws DbError.
//
// An ingredient code tells the route in its seventh character and the dosage form behind it: 101401ATB is
// taken orally, as a tablet.
namespace MarketedDrugs
{
using Lines = QList<QStringList>;

enum Field { Code, ClaimCode, Name, IngredientCode, Ingredient, Maker, Class, DosageForm, fieldCount };
struct Conditions {
    std::array<QString, fieldCount> texts = {}; // all that are given must fit; of a form its code comes first
    bool wholeValues = false;                   // else how they begin, and a form anywhere in the code
};
constexpr int most = 5000;
// A row for each drug, and one more for each further ingredient.
Lines find(const Conditions &conditions);

Lines singleIngredients();   // code, route, form, name, content
Lines combinedIngredients(); // the first three only where a code begins, then name and content
Lines dosageForms();         // code, name
Lines classes();             // code, name
QStringList makers();
} // namespace MarketedDrugs
