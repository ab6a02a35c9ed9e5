#include "visit/options.h"

#include "foundation/codes.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"

int optionNumber(int setting) { return int(leadingNumber(Setup(setting).left(2))); }

OrderOptions OrderOptions::read()
{
    OrderOptions options;
    const QString defaults = Setup(155).left(1);
    options.defaults = defaults == "0"   ? ByAge
                       : defaults == "1" ? ByWeight
                       : defaults == "2" ? FromRowAbove
                                         : Unmeasured;
    options.keepTypedDose = isOn(234);
    options.daysOfTheDay = isOn(494);

    options.beginsWithCode = optionNumber(112) == 3;
    options.codeAfterDays = isOn(149);
    options.codeAfterFill = isOn(302);
    options.replaceEverywhere = isOn(301);

    options.routineMasterValues = isOn(156);
    options.routineMasterNames = isOn(198);
    options.routineOnce = isOn(166);
    options.repeatWithoutTexts = optionNumber(133) != 0;
    options.repeatClasses = optionNumber(134);

    options.showPrice = isOn(154);
    options.deleteByName = isOn(236);
    options.joinXrays = isOn(385);
    options.sortByClass = isOn(157);
    for (int i = 0; i < 3; ++i) options.labFee[i] = Setup(161 + i);
    options.admissionOrder = Setup(297);
    return options;
}

bool OrderOptions::repeatsClass(int itemClass) const
{
    const auto between = [itemClass](int from, int to) { return itemClass >= from && itemClass <= to; };
    const bool injection = between(ItemClass::Injection, ItemClass::InjectionMaterial);
    const bool oral = itemClass == ItemClass::OralDrug;
    const bool drug = oral || itemClass == ItemClass::ExternalDrug;
    if (itemClass == ItemClass::None) return true;
    switch (repeatClasses) {
    case 1: return oral;
    case 2: return injection;
    case 3: return drug;
    case 4: return drug || injection;
    case 5: return between(ItemClass::Ward, ItemClass::ExternalDrug) || injection;
    default: return true;
    }
}
