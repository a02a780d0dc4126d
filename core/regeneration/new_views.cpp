#include "regeneration/new_views.h"

#include "application/current_drawing.h"
#include "display/ZrDisplay.h"
#include "regeneration/regenerate.h"
#include "viewports/layout_viewports.h"
#include "viewports/regen_marks.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// From elsewhere the drawing looks different; moved or enlarged it is the same picture.
bool isSeenAlike(const pview& a, const pview& b)
{
    const auto looks = [](short mode) { return mode & ~ViewMode::UcsFollow; };
    return a.target == b.target && a.direction == b.direction && looks(a.mode) == looks(b.mode) &&
           a.backClip == b.backClip && a.frontClip == b.frontClip && a.twist == b.twist &&
           a.lensLength == b.lensLength && (!(a.mode & ViewMode::Perspective) || a.height == b.height);
}
} // namespace

bool rdrwble(const pview& before)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport || !viewport->ViewOK())
        return false;
    return viewport->is3dZrGsView() ||
           (!viewport->regenMarks().isIncomplete && isSeenAlike(viewport->settings().view, before));
}

bool estnewview(const pview* before, bool checksTransparency)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport || !before)
        return false;
    const bool serves = rdrwble(*before);
    if (!serves && checksTransparency && !noTransparentRegen())
        return false;
    if (!serves)
        csregen();
    else if (ZrDisplay* const display = viewport->display())
        display->winPort(true);
    if (viewport->isPaperspace()) { // its viewports move with the sheet
        vportsynch();
        if (!transparentRegen())
            doDelayedRegens();
    }
    return true;
}
