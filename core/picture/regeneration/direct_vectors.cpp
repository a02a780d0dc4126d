/*
 * Turns one stroke in display coordinates into a transient, and either hands it to a compound
 * parent or adds it to the display by itself. The mode is mapped first, then the stroke is clipped
 * and coloured.
 */
#include "regeneration/direct_vectors.h"

#include <memory>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "display/ZrDisplay.h"
#include "regeneration/segment_output.h"
#include "transients/transient_calls.h"
#include "transients/transient_kinds.h"
#include "transients/transient_modes.h"
#include "transients/ZrCompoundTransient.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
// Twins are found again by their pixels, counted from the corner of the window.
ZrGePoint3d inPixels(const ViewScale& scale, const ZrGePoint3d& seen)
{
    // With xMin 100 and 0.5 display units per pixel, x = 110 becomes pixel 20.
    return {(seen.x - scale.window.xMin) / scale.displayPerPixel,
            (seen.y - scale.window.yMin) / scale.displayPerPixel, 0};
}

// Others stay beside what they mark when the user zooms or pans.
std::unique_ptr<ZrTransient> transientOf(const ZrViewport& viewport, const glineseg& stroke,
                                         ZrCmEntityColor colour, StrokeKind kind)
{
    if (kind == StrokeKind::Twin)
        return std::make_unique<ZrDcGrdrawTransient>(inPixels(viewport.scale(), stroke.from),
                                                     inPixels(viewport.scale(), stroke.to), colour);
    return std::make_unique<ZrPolylineTransient>(
        TransientPoints{viewport.cvdtw(stroke.from), viewport.cvdtw(stroke.to)}, colour);
}
} // namespace

bool vclip2(StrokeInk ink, glineseg stroke, DrawingMode mode, ZrCompoundTransient* parent, StrokeKind kind)
{
    ZrGiTransientDrawingMode place = kTransientFeedback;
    int order = 0;
    // Comes before the parent is looked at, so an unmapped mode fails for children too.
    if (!MapVrelModeToZrGiDrawingMode(mode, place, order))
        return false;
    // Having nothing to draw counts as success: the caller gets true without a transient.
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !clipToSheet(stroke, *viewport))
        return true;
    ZrCmEntityColor colour = ZrCmEntityColor::fromIndex(ZrCm::indexForeground);
    if (ink == StrokeInk::Current)
        colour.setRGBM(color.word);
    auto drawn = transientOf(*viewport, stroke, colour, kind);
    // Place and order play no part here; the child goes with its parent.
    if (parent) {
        parent->addChildTransient(std::move(drawn));
        return true;
    }
    // Elsewhere nobody would ever take it off.
    const bool isShown = isAnonymousSubDrawingMode(place, order) && AddTransient(drawn.get(), place, order);
    // Otherwise the pointer would delete on return what is still on display. A transient that
    // wasn't added stays owned here and is deleted.
    if (isShown)
        drawn.release(); // the manager's from now on
    return isShown;
}
