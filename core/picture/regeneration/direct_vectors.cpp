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
// Transients count pixels from the corner of the window.
ZrGePoint3d inPixels(const ViewScale& scale, const ZrGePoint3d& seen)
{
    return {(seen.x - scale.window.xMin) / scale.displayPerPixel,
            (seen.y - scale.window.yMin) / scale.displayPerPixel, 0};
}

std::unique_ptr<ZrTransient> transientOf(const ViewScale& scale, const glineseg& stroke,
                                         ZrCmEntityColor colour, StrokeKind kind)
{
    const ZrGePoint3d from = inPixels(scale, stroke.from), to = inPixels(scale, stroke.to);
    if (kind == StrokeKind::Twin)
        return std::make_unique<ZrDcGrdrawTransient>(from, to, colour);
    return std::make_unique<ZrDcVectorTransient>(from, to, colour);
}
} // namespace

bool vclip2(StrokeInk ink, glineseg stroke, DrawingMode mode, ZrCompoundTransient* parent, StrokeKind kind)
{
    ZrGiTransientDrawingMode place = kTransientFeedback;
    int order = 0;
    if (!MapVrelModeToZrGiDrawingMode(mode, place, order))
        return false;
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !clipToSheet(stroke, *viewport))
        return true;
    ZrCmEntityColor colour = ZrCmEntityColor::fromIndex(ZrCm::indexForeground);
    if (ink == StrokeInk::Current)
        colour.setRGBM(color.word);
    auto drawn = transientOf(viewport->scale(), stroke, colour, kind);
    if (parent) {
        parent->addChildTransient(std::move(drawn));
        return true;
    }
    // Elsewhere nobody would ever take it off.
    const bool isShown = isAnonymousSubDrawingMode(place, order) && AddTransient(drawn.get(), place, order);
    if (isShown)
        drawn.release(); // the manager's from now on
    return isShown;
}
