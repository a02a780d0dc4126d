/*
 * Finds the viewport that the strip of buttons stands over and tells how much room it takes there.
 * The place goes to the viewport with the highest top right corner, worked out anew at each
 * question. One switch for the whole program can hide the strip without changing its place or
 * size.
 */
#include "viewports/ZrDocumentControl.h"

#include <utility>

#include "application/current_drawing.h"
#include "commands/display_services.h"
#include "layouts/plot_queries.h"
#include "view/ZrApViewImp.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

static bool isSwitchedOff = false;

static const ZrViewport* topRightViewport()
{
    const ZrViewport* found = nullptr;
    std::pair<int, int> best;
    for (ALLVISWNDSIterHelper each; !each.done(); each.next()) {
        const ZrViewport* const viewport = GetCurVP();
        if (!isTileModeOn() && viewport->windowNumber() != 1)
            continue; // on a sheet it stands over all of it
        int left, bottom, right, top;
        viewport->windowBounds(left, bottom, right, top);
        // Pairs compare the top first, then the right edge: (600, 800) beats (600, 400), and both
        // beat (300, 900).
        if (const std::pair corner(top, right); !found || corner > best) {
            found = viewport;
            best = corner;
        }
    }
    return found;
}

static int withDistance(int length)
{
    constexpr int distance = 4; // pixels
    // Only the length is scaled, not the distance: 20 at a scaling of 1.5 gives 34.
    return static_cast<int>(static_cast<float>(length) * zredGetDpiScalingValue()) + distance;
}

ZrDocumentControlImage& GetDocCtrlImage()
{
    // Callers write the size through the reference; until then it is 0 and the offsets are just
    // the distance.
    static ZrDocumentControlImage image;
    return image;
}

bool ZrDocumentControl::isDocControlEnabled(const ZrViewport* viewport)
{
    ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    // The null test matters for the last comparison too: topRightViewport may find none, and null
    // would equal null.
    return viewport && view && view->showDocumentControls() && !inPlot() && !inPlotPreview() &&
           viewport == topRightViewport();
}

bool ZrDocumentControl::isDocControlDisplayed(const ZrViewport* viewport)
{
    return !isSwitchedOff && isDocControlEnabled(viewport);
}

int ZrDocumentControl::viewportWidthOffset()
{
    return withDistance(GetDocCtrlImage().width);
}

int ZrDocumentControl::viewportHeightOffset()
{
    return withDistance(GetDocCtrlImage().height);
}

void setDWCForCurrentDocumentOnOff(bool on)
{
    isSwitchedOff = !on;
}

void zrediEnableDWC(bool on)
{
    setDWCForCurrentDocumentOnOff(on);
}

int zredGetDocumentControlHeight(const ZrViewport* viewport)
{
    return viewport ? ZrDocumentControl::viewportHeightOffset() : 0;
}

int zredGetViewportDocumentControlHeight(const ZrViewport* viewport)
{
    return ZrDocumentControl::isDocControlDisplayed(viewport) ? zredGetDocumentControlHeight(viewport) : 0;
}
