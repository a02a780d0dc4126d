/*
 * Turns the visible, the generating or the current viewports into shared sets through
 * get_shared_viewports(), and turns such a set back into the generation list.
 */
#include "modules/views/shared_viewports.h"
#include "viewports/shared_viewports.h"

#include "application/current_drawing.h"
#include "viewports/generation_list.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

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
    // A null or empty set leaves the generation list as it was instead of clearing it.
    if (viewports && !viewports->empty())
        setGenerationList(*viewports);
}

bool viewports_contains(const SharedViewports& viewports, const ZrViewport* viewport)
{
    // A null viewport or a null set gives false before the search starts.
    return viewport && viewports && std::ranges::find(*viewports, viewport) != viewports->end();
}
