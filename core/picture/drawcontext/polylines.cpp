/*
 * Draws polylines, and lines without end cut to each viewport. A polyline opens a primitive, sets
 * the extrusion, and then sends its edges plain or through a linetype pattern, which is measured
 * over the whole line before its first segment. The overload for ZrGiPolyline may split a line
 * into calls of two points each and hands them one pattern through m->pattern. A result of true
 * means that regeneration is to stop, and callers pass it on at once.
 */
#include <cmath>
#include <optional>

#include "base/ZrScopeGuard.h"
#include "drawcontext/private/Primitive.h"
#include "gi/ZrGiPolyline.h"
#include "regeneration/joined_lines.h"
#include "regeneration/linetypes.h"
#include "regeneration/Output.h"
#include "regeneration/segment_output.h"
#include "viewports/generation_list.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// Strokes grow along the normal of the object while this lives.
class Extrusion
{
public:
    // The direction is moved to the world here, so a transform set later doesn't reach it. A
    // thickness of 1e-6 or less counts as none; a negative one extrudes the other way.
    Extrusion(ZrRfSubsData& output, const ZrGeVector3d* normal, double thickness)
        : m_output(output), m_before(output.thickness), m_wasExtruded(output.isExtruded)
    {
        constexpr double thinnest = 1e-6;
        output.isExtruded = normal && std::abs(thickness) > thinnest;
        output.thickness = output.isExtruded ? toMatrix(mp) * (*normal * thickness) : ZrGeVector3d();
    }
    ~Extrusion()
    {
        m_output.thickness = m_before;
        m_output.isExtruded = m_wasExtruded;
    }
    Extrusion(const Extrusion&) = delete;
    Extrusion& operator=(const Extrusion&) = delete;

private:
    ZrRfSubsData& m_output;
    const ZrGeVector3d m_before;
    const bool m_wasExtruded;
};

} // namespace

void measure(ZrLineTypeEngine& line, unsigned count, const ZrGePoint3d* points, bool closed)
{
    for (unsigned i = 1; i < count; ++i)
        line.measure(points[i - 1], points[i]);
    if (closed)
        line.measure(points[count - 1], points[0]);
}

// With a marker each segment has the next one, so that it can be picked alone.
bool ZrGiContextImp::polyline(unsigned count, const ZrGePoint3d* points, const ZrGeVector3d* normal,
                              bool closed, long long marker)
{
    if (count == 0 || regenAbort())
        return regenAbort();
    const long long before = m->traits.values().marker;
    const auto mark = [&](long long segment) {
        if (marker < 0)
            return;
        m->traits.setMarkerForPrimitive(m->traits.resolveSelectionMarkerOverride(marker + segment));
        announceTraits();
    };
    const Primitive primitive(*this);
    const Extrusion extrusion(m->output, normal, m->traits.thickness());
    closed = closed && count > 2;
    // Covers the first segment, or the lone point; the loop marks from the second on. With marker
    // 10 and four points closed, the segments ask for 10, 11 and 12 and the closing one for 13,
    // before any override.
    mark(0);
    if (count == 1)
        drawEdge(points[0], points[0]);
    std::optional<ZrLineTypeEngine> own;
    ZrLineTypeEngine* pattern = nullptr;
    if (ZrDbStub* const linetype = linetypeInUse(); linetype && count > 1) {
        // A pattern in m->pattern belongs to a longer line and the caller has measured it already;
        // only one made here is measured here.
        pattern = m->pattern ? m->pattern : &own.emplace(linetype, m->traits.lineTypeScale());
        if (own)
            measure(*own, count, points, closed);
    }
    if (!pattern && marker < 0 && count > 2) {
        drawEdgesOf(count, points, closed);
        return regenAbort();
    }
    std::optional<JoinedLines> dashes;
    if (pattern && marker < 0 && count > 2)
        dashes.emplace();
    const auto draw = [pattern](const ZrGePoint3d& from, const ZrGePoint3d& to) {
        pattern ? pattern->segment(from, to) : drawEdge(from, to);
    };
    // Stops on rgbrk without returning, so that the marker is still put back below.
    for (unsigned i = 1; i < count && !rgbrk; ++i) {
        if (i > 1)
            mark(i - 1);
        draw(points[i - 1], points[i]);
    }
    if (closed && !rgbrk) {
        mark(count - 1);
        draw(points[count - 1], points[0]);
    }
    if (marker >= 0)
        m->traits.setMarkerForPrimitive(before);
    return regenAbort();
}

bool ZrGiContextImp::polyline(const ZrGiPolyline& line)
{
    const ZrDbObjectId before = m->traits.lineTypeId();
    // Runs on each return. The pattern set below is a local, so m->pattern mustn't keep its
    // address after this call.
    const ZrScopeGuard putBack([&, pattern = m->pattern] {
        m->pattern = pattern;
        if (!line.linetype().isNull())
            m->traits.setLineType(before);
    });
    m->traits.setLineType(line.linetype());
    if (line.patternGoesOn() && !line.markers())
        return polyline(line.points(), line.vertices(), line.normal(), false, line.marker());

    std::optional<ZrLineTypeEngine> pattern;
    if (ZrDbStub* const linetype = linetypeInUse(); linetype && line.patternGoesOn()) {
        // Without this, each call of two points would make an engine of its own and begin the
        // pattern again, which is what happens when it doesn't go on.
        m->pattern = &pattern.emplace(linetype, m->traits.lineTypeScale());
        measure(*pattern, line.points(), line.vertices(), false);
    }
    for (unsigned i = 0; i + 1 < line.points(); ++i) {
        const long long marker = line.markers()      ? line.markers()[i]
                                 : line.marker() < 0 ? -1
                                                     : line.marker() + i;
        if (polyline(2, line.vertices() + i, line.normal(), false, marker))
            return true;
    }
    return regenAbort();
}

bool ZrGiContextImp::polyPolyline(unsigned count, const ZrGiPolyline* polylines)
{
    for (unsigned i = 0; i < count; ++i)
        if (polyline(polylines[i]))
            return true;
    return false;
}

// From edge to edge of what each viewport keeps. Endless lines don't count for what the drawing covers.
void ZrGiContextImp::drawEndless(const ZrGePoint3d& base, const ZrGeVector3d& way, bool bothWays)
{
    constexpr double farAway = 1e3; // there perspective has made it a point
    ZrDbStub* const linetype = linetypeInUse();
    for (ZrViewport* const each : generationList()) {
        const DisplayRect& sheet = each->scale().sheet;
        const ZrGePoint3d seen = each->cvwtd(base, false);
        // No point of the sheet is further from the base than this; half the diagonal would do.
        // For a sheet of 40 by 30 and a base 100 from its centre, reach is 50 + 100 = 150, and the
        // farthest corner is at most 125 away. It counts on way having length 1.
        const double reach = std::hypot(sheet.width(), sheet.height()) +
                             std::hypot(seen.x - sheet.centre().x, seen.y - sheet.centre().y);
        const ViewProjection& projection = each->projection();
        const ZrGeVector3d far = way * (projection.clipsDepth() ? reach * farAway : reach);
        glineseg line{each->cvwtd(bothWays ? base - far : base, false), each->cvwtd(base + far, false)};
        // In perspective what is behind the eye has no image, so the cut in depth comes before the
        // projection.
        if (!clipInDepth(line, projection))
            continue;
        line = {projection.projected(line.from), projection.projected(line.to)};
        if (!clipToSheet(line, *each))
            continue;
        const auto toWorld = [&](const ZrGePoint3d& p) {
            return each->cvdtw(projection.unprojected({p.x, p.y, projection.depthBefore(p.z)}));
        };
        if (linetype || isBoundaryClipping() || !goesToViewports())
            ltendless({base, bothWays}, {toWorld(line.from), toWorld(line.to)}, *each, linetype,
                      m->traits.lineTypeScale());
        else
            putSegment(line, *each);
    }
    noteEndless();
}

bool ZrGiContextImp::xlineOrRay(const ZrGePoint3d& p1, const ZrGePoint3d& p2, bool bothWays)
{
    if (regenAbort())
        return true;
    ZrGeVector3d way = toMatrix(mp) * (p2 - p1);
    // Equal points give no direction to normalise. That isn't an abort, so the answer is false.
    if (way.isZeroLength())
        return false;
    // Made 1 long only after the transform, which may scale: drawEndless() multiplies it by a
    // reach.
    way = way.normal();
    const ZrGePoint3d base = toMatrix(mp) * p1;
    const Primitive primitive(*this);
    drawEndless(base, way, bothWays);
    return regenAbort();
}
