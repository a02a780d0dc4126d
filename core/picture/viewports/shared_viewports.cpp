#include "viewports/shared_viewports.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "viewports/generation_list.h"
#include "viewports/viewport_list.h"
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
    const auto same = std::ranges::find_if(
        known, [&](const SharedViewports& each) { return std::ranges::is_permutation(*each, viewports); });
    if (same != known.end())
        return *same;
    return known.emplace_back(std::make_shared<std::vector<ZrViewport*>>(viewports));
}

SharedViewports all_to_viewports()
{
    std::vector<ZrViewport*> viewports;
    for (ZrViewport* each = firstviswind(); each; each = each->nextVis())
        viewports.push_back(each);
    return get_shared_viewports(viewports);
}

SharedViewports gen_to_viewports()
{
    return get_shared_viewports(generationViewports());
}

SharedViewports cur_to_viewports()
{
    return get_shared_viewports({GetCurVP()});
}

void viewports_to_gen(const SharedViewports& viewports)
{
    if (viewports && !viewports->empty())
        setgenlist(*viewports);
}

bool viewports_contains(const SharedViewports& viewports, const ZrViewport* viewport)
{
    return viewport && viewports && std::ranges::find(*viewports, viewport) != viewports->end();
}

void clear_shared_viewports()
{
    knownLists().clear();
}
