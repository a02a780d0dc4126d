/*
 * Draws single strokes, merges extents and works out clip boundaries for code that goes piece by
 * piece. The functions keep no state of their own: they act on the current viewport and display,
 * the scanner, or the regeneration context. A stroke is clipped first and turned into pixels
 * afterwards.
 */
#include "modules/graphics/old_strokes.h"

#include <cmath>

#include "application/current_drawing.h"
#include "database/ZrDbLayerTableRecord.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "gi/ZrGiWorldDraw.h"
#include "regeneration/append.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/direct_vectors.h"
#include "regeneration/extents.h"
#include "regeneration/linetypes.h"
#include "regeneration/segment_output.h"
#include "regeneration/ZrScandr.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

bool chkcpx()
{
    return appendStream().checkComplexEntity();
}

void deldr()
{
    if (ZrDbStub* const current = currentScandr().currentEntityId())
        delent(current);
}

Zorv::ErrorStatus zrgiGetClipBoundary(ZrGiViewportDraw& draw, const ZrGePoint3d (&box)[2],
                                      ZrArray<int>& counts, ZrArray<ZrGePoint3d>& points)
{
    // Compares addresses: the boundaries read below belong to the one regeneration context, so a
    // draw with another is refused.
    if (draw.context() != &regenContext())
        return Zorv::eBadArgument;
    // Without boundaries nothing is clipped: eOk with both arrays left as they were, unlike eNull
    // below, where nothing of the box remains.
    if (regenBoundaryList().empty())
        return Zorv::eOk;
    const ZrGePoint3d &a = box[0], &b = box[1];
    // The corners go round the rectangle in order: a at (0, 0) and b at (4, 3) give (0, 0), (0,
    // 3), (4, 3), (4, 0).
    const auto seen = clippedPolygon({a, {a.x, b.y, a.z}, b, {b.x, a.y, b.z}});
    for (const auto& polygon : seen) {
        counts.append(static_cast<int>(polygon.size()));
        for (const ZrGePoint3d& corner : polygon)
            points.append(corner);
    }
    return seen.empty() ? Zorv::eNull : Zorv::eOk;
}

// The stroke is a copy, so clipping shortens it here and not for the caller.
bool vclip(StrokeInk ink, glineseg stroke, DrawingMode mode)
{
    const ZrViewport* const viewport = GetCurVP();
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!viewport || !display || !clipToSheet(stroke, *viewport))
        return false;
    const ZrPoint<int> from = viewport->cvdtsc({stroke.from.x, stroke.from.y});
    const ZrPoint<int> to = viewport->cvdtsc({stroke.to.x, stroke.to.y});
    if (ink == StrokeInk::Strokes)
        display->VectorLogicalXor(from.x, from.y, to.x, to.y, mode);
    else
        display->VectorLogicalNonDraw(from.x, from.y, to.x, to.y, mode);
    return true;
}

bool drawx(bool, const double* place)
{
    constexpr int halfSize = 8; // pixels
    if (!GetCurVP() || !place)
        return false;
    // Half the cross in display units: at 0.5 units a pixel it is 4, so around (10, 10) the
    // strokes run from (6, 6) to (14, 14) and from (6, 14) to (14, 6).
    const double half = halfSize * GetCurVP()->scale().displayPerPixel;
    const auto stroke = [&](double rise) {
        const glineseg line{{place[0] - half, place[1] - rise, 0}, {place[0] + half, place[1] + rise, 0}};
        return vclip2(StrokeInk::Strokes, line, kStrokeMode, nullptr, StrokeKind::Twin);
    };
    // A single & calls both; with && a hidden first stroke would keep the second from being drawn.
    return stroke(half) & stroke(-half);
}

void xtinit(xtstruc& extents)
{
    extents = {};
}

void xtmerge(ZrGePoint3d& min, ZrGePoint3d& max, const xtstruc& extents)
{
    for (int axis = 0; axis < 3; ++axis) {
        min[axis] = std::fmin(min[axis], extents.min[axis]);
        max[axis] = std::fmax(max[axis], extents.max[axis]);
    }
}

void ltseg(const ZrGePoint3d& from, const ZrGePoint3d& to, ZrDbStub* linetype, double scale)
{
    ZrLineTypeEngine line(linetype, scale);
    line.measure(from, to);
    line.segment(from, to);
}
