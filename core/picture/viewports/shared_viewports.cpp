/*
 * Keeps the lists of viewports in the globals of the current document, so that whoever asks for
 * the same viewports gets the same pointer.
 */
#include "viewports/shared_viewports.h"

#include <algorithm>

#include "application/ZrDocGlobals.h"
#include "viewports/generation_list.h"
#include "viewports/ZrViewport.h"

namespace
{
struct KnownLists {
    std::vector<SharedViewports> lists;
};

std::vector<SharedViewports>& knownLists()
{
    static std::vector<SharedViewports> noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<KnownLists>().lists : noDocument;
}
} // namespace

SharedViewports get_shared_viewports(const std::vector<ZrViewport*>& viewports)
{
    std::vector<SharedViewports>& known = knownLists();
    // Order doesn't count: {a, b} finds the list kept as {b, a} and comes back in that older
    // order.
    const auto same = std::ranges::find_if(
        known, [&](const SharedViewports& each) { return std::ranges::is_permutation(*each, viewports); });
    if (same != known.end())
        return *same;
    return known.emplace_back(std::make_shared<std::vector<ZrViewport*>>(viewports));
}

void clear_shared_viewports()
{
    // Only the register is emptied; who holds a list still has it.
    knownLists().clear();
}
