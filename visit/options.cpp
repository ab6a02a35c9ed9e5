#include "visit/options.h"

#include "foundation/codes.h"
#include "foundation/settings.h"
#include "platform/bytetext.h"

OrderOptions OrderOptions::read()
{
    OrderOptions options;
    const QString defaults = Setup(Setting::DoseRule).left(1);
    options.defaults = defaults == "0"   ? ByAge
                       : defaults == "1" ? ByWeight
                       : defaults == "2" ? FromRowAbove
                                         : Unmeasured;
    options.keepTypedDose = isOn(Setting::KeepTypedDose);
    options.daysOfTheDay = isOn(Setting::AskDaysAtStart);

    options.beginsWithCode = optionNumber(Setting::FirstFocus) == 3;
    options.codeAfterDays = isOn(Setting::CodeAfterDays);
    options.codeAfterFill = isOn(Setting::CodeAfterFill);
    options.replaceEverywhere = isOn(Setting::TypingReplacesNames);

    options.routineMasterValues = isOn(Setting::RoutineMasterValues);
    options.routineMasterNames = isOn(Setting::RoutineMasterNames);
    options.routineOnce = isOn(Setting::RoutineOnce);
    options.repeatWithoutTexts = optionNumber(Setting::RepeatWithoutTexts) != 0;
    options.lineKeepsName = isOn(Setting::RepeatKeepsName);
    options.lineIsClaimed = leadingNumber(Setup(Setting::RepeatDropsClaimMark).left(1)) != 0;
    options.repeatClasses = optionNumber(Setting::RepeatClasses);

    options.showPrice = isOn(Setting::PricePreview);
    options.deleteByName = isOn(Setting::DeleteByName);
    options.joinXrays = isOn(Setting::JoinXrays);
    options.sortByClass = isOn(Setting::SortSlipByClass);
    for (int i = 0; i < 3; ++i) options.labFee[i] = Setup(Setting::FirstUrineFee + i);
    options.admissionOrder = Setup(Setting::AdmissionOrder);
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
