/*
 * Turns line weights into their places in a table and back, tests them and finds the nearest.
 * Places count from 1, so a width put into the middle would shift the numbers of all later ones.
 */
#include "gi/lineweight.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

using namespace ZrDb;

namespace
{

// Has to stay ascending for the binary searches.
constexpr LineWeight weights[] = {kWidth000, kWidth005, kWidth009, kWidth013, kWidth015, kWidth018,
                                  kWidth020, kWidth025, kWidth030, kWidth035, kWidth040, kWidth050,
                                  kWidth053, kWidth060, kWidth070, kWidth080, kWidth090, kWidth100,
                                  kWidth106, kWidth120, kWidth140, kWidth158, kWidth200, kWidth211};

} // namespace

unsigned ZrGiLineAttrUtils::zrgiLineWeightToIndex(LineWeight weight)
{
    // lower_bound stops at the first width not below, so equality is tested as well: 13 gives 4,
    // while 10 also stops at 13 and gives 0.
    const auto found = std::lower_bound(std::begin(weights), std::end(weights), weight);
    return found == std::end(weights) || *found != weight
               ? 0
               : static_cast<unsigned>(found - std::begin(weights)) + 1;
}

LineWeight ZrGiLineAttrUtils::zrgiIndexToLineWeight(unsigned index)
{
    return index >= 1 && index <= std::size(weights) ? weights[index - 1] : kDefaultWidth;
}

unsigned zrgiLineWeightToIndex(LineWeight weight)
{
    return ZrGiLineAttrUtils::zrgiLineWeightToIndex(weight);
}

bool zrgiIsValidLineWeight(int weight)
{
    return (weight >= kDefaultWidth && weight < 0) ||
           std::binary_search(std::begin(weights), std::end(weights), weight);
}

LineWeight zrgiNearestLineWeight(int hundredths)
{
    // Of two equally near the first wins, the thinner: 7 gives kWidth005, not kWidth009.
    return *std::min_element(std::begin(weights), std::end(weights), [=](int a, int b) {
        return std::abs(a - hundredths) < std::abs(b - hundredths);
    });
}
