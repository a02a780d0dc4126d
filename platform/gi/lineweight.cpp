#include "gi/lineweight.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

using namespace ZrDb;

namespace
{

constexpr LineWeight weights[] = {kLnWt000, kLnWt005, kLnWt009, kLnWt013, kLnWt015, kLnWt018,
                                  kLnWt020, kLnWt025, kLnWt030, kLnWt035, kLnWt040, kLnWt050,
                                  kLnWt053, kLnWt060, kLnWt070, kLnWt080, kLnWt090, kLnWt100,
                                  kLnWt106, kLnWt120, kLnWt140, kLnWt158, kLnWt200, kLnWt211};

} // namespace

unsigned ZrGiLineAttrUtils::zrgiLineWeightToIndex(LineWeight weight)
{
    const auto found = std::lower_bound(std::begin(weights), std::end(weights), weight);
    return found == std::end(weights) || *found != weight
               ? 0
               : static_cast<unsigned>(found - std::begin(weights)) + 1;
}

LineWeight ZrGiLineAttrUtils::zrgiIndexToLineWeight(unsigned index)
{
    return index >= 1 && index <= std::size(weights) ? weights[index - 1] : kLnWtByLwDefault;
}

unsigned zrgiLineWeightToIndex(LineWeight weight)
{
    return ZrGiLineAttrUtils::zrgiLineWeightToIndex(weight);
}

bool zrgiIsValidLineWeight(int weight)
{
    return (weight >= kLnWtByLwDefault && weight < 0) ||
           std::binary_search(std::begin(weights), std::end(weights), weight);
}

LineWeight zrgiNearestLineWeight(int hundredths)
{
    return *std::min_element(std::begin(weights), std::end(weights), [=](int a, int b) {
        return std::abs(a - hundredths) < std::abs(b - hundredths);
    });
}
