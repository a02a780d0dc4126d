/*
 * Keeps two sets of dimension numbers in an object's extended data, those it had at home and those
 * it got on leaving, and can put the first set back into a look. noteNumbers writes both behind
 * the home unit, and numbersAtHome reads them again. areMissing compares the second set with the
 * present look to tell whether anybody has changed it since, and comeHome restores the first.
 * Values are told apart by their position in valuesOfNumbers alone, so another order or length of
 * that list no longer fits data already stored.
 */
#include "database/dimensions/numbers_at_home.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/header_methods.h"
#include "database/ZrDbDatabase.h"

namespace
{

using Numbers = std::vector<ZrDbHeaderValue>;

Numbers numbersOf(const ZrDbHeader& look)
{
    Numbers numbers;
    for (const wchar_t* const name : zr::valuesOfNumbers)
        numbers.push_back(zrdbName2HdrMethod()->lookupHdrMethod(name)->get(look));
    return numbers;
}

// In extended data, so that copies, files and U know them as well.
constexpr wchar_t numbersMark[] = L"ZORV_NUMBERS";
constexpr int programName = 1001, text = 1000, real = 1040, wholeNumber = 1070;

void add(ValueListBuilder& list, const ZrDbHeaderValue& value)
{
    // The type held decides the group code, and valueOf turns that code back into the same type.
    // What is neither real nor text has to be a short, or std::get throws.
    if (const auto* const number = std::get_if<double>(&value))
        list.add(real).realValue = *number;
    else if (const auto* const words = std::get_if<ZrString>(&value))
        list.add(text).stringValue = strsave(*words);
    else
        list.add(wholeNumber).shortValue = std::get<short>(value);
}

ZrDbHeaderValue valueOf(const resbuf& item)
{
    switch (item.restype) {
    case real: return item.value.realValue;
    case text: return ZrString(item.value.stringValue);
    default: return item.value.shortValue;
    }
}

} // namespace

bool zr::isSameValue(const ZrDbHeaderValue& one, const ZrDbHeaderValue& other)
{
    constexpr double rounding = 1e-9;
    const auto* const number = std::get_if<double>(&one);
    const auto* const otherNumber = std::get_if<double>(&other);
    // The tolerance is relative to the second value, so a zero there matches nothing but zero.
    return number && otherNumber ? std::abs(*number - *otherNumber) <= rounding * std::abs(*otherNumber)
                                 : one == other;
}

bool zr::NumbersAtHome::areMissing(const ZrDbHeader& look, int unitNow) const
{
    // An object with no note has an empty `away`, which can't equal the eight numbers of a look,
    // so the answer is false.
    return unit != unitNow && std::ranges::equal(away, numbersOf(look), isSameValue);
}

bool zr::NumbersAtHome::wereTrue(double lengthFactor) const
{
    const auto at =
        std::ranges::find(valuesOfNumbers, std::wstring_view(L"DIMLFAC")) - valuesOfNumbers.begin();
    // The unit is tested first because without a note it is 0 and both vectors are empty, with
    // nothing at this index.
    return unit && isSameValue(here[at], 1.0) && isSameValue(away[at], lengthFactor);
}

zr::NumbersAtHome zr::numbersAtHome(const ZrDbObject& object)
{
    Numbers noted;
    const ValueList data(object.xData(numbersMark));
    for (const resbuf* item = data ? data->next : nullptr; item; item = item->next)
        noted.push_back(valueOf(*item));
    const std::size_t count = valuesOfNumbers.size();
    // The program's name is skipped above, which leaves the unit and two sets of eight, 17 items.
    // With another count or no short in front, it counts as no note.
    if (noted.size() != 1 + 2 * count || !std::holds_alternative<short>(noted.front()))
        return {};
    const auto here = noted.begin() + 1, away = here + static_cast<std::ptrdiff_t>(count);
    return {std::get<short>(noted.front()), {here, away}, {away, noted.end()}};
}

void zr::noteNumbers(ZrDbObject& object, const ZrDbHeader& before, const ZrDbHeader& now, int unitBefore)
{
    NumbersAtHome home = numbersAtHome(object);
    // Whoever travels on with untouched numbers keeps the first home: from A to B to C, A's values
    // stay in `here`. Otherwise the look before this move becomes the home.
    if (!home.areMissing(before, unitBefore))
        home = {unitBefore, numbersOf(before), {}};
    object.database()->registerApp(numbersMark);
    ValueListBuilder list;
    list.add(programName).stringValue = strsave(numbersMark);
    list.add(wholeNumber).shortValue = static_cast<short>(home.unit);
    for (const Numbers& numbers : {home.here, numbersOf(now)})
        for (const ZrDbHeaderValue& each : numbers)
            add(list, each);
    object.setXData(list.take().get());
}

bool zr::tellSameUnit(const ZrDbHeader& one, const ZrDbHeader& other)
{
    return one.dimlfac() == other.dimlfac() && one.dimlunit() == other.dimlunit();
}

void zr::enlargeNumbers(ZrDbHeader& look, double factor)
{
    look.setDimrnd(look.dimrnd() * factor);
    look.setDimtp(look.dimtp() * factor);
    look.setDimtm(look.dimtm() * factor);
}

double zr::growthOfNumbers(const ZrDbHeader& before, const ZrDbHeader& now)
{
    // Signs don't count. From a factor of 0.001 to 1 the numbers grow 1000 times.
    return before.dimlfac() == now.dimlfac() ? 1 : std::abs(now.dimlfac() / before.dimlfac());
}

void zr::comeHome(ZrDbHeader& look, const NumbersAtHome& home)
{
    // The old factor is needed after the loop has overwritten it. The loop takes one home value
    // for each name, so `home` must have a full set. With a growth of 1000, a tolerance of 0.0005
    // becomes 0.5.
    const ZrDbHeader asGuest = look;
    auto value = home.here.begin();
    for (const wchar_t* const name : valuesOfNumbers)
        zrdbName2HdrMethod()->lookupHdrMethod(name)->set(look, *value++);
    enlargeNumbers(look, growthOfNumbers(asGuest, look));
}
