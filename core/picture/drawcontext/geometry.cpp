/*
 * Turns what a drawable asks of its geometry object into the simpler primitives of the drawing
 * context: circles and arcs through three points get a centre, radius and normal, polypolygons
 * become polygons and closed polylines, and points given as the eye or the display sees them
 * become world points. The drawing methods return the context's abort state, so true tells the
 * caller to stop. They share the context's traits, the model transform stack behind `mp` and the
 * regen boundary list, and put back what they change there before they return.
 */
#include <optional>

#include "application/current_drawing.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "drawcontext/private/Primitive.h"
#include "gi/ZrGiTextStyle.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/segment_output.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// The normal has unit length, and seen against it the three points follow each other
// counterclockwise.
struct Circle {
    ZrGePoint3d centre;
    ZrGeVector3d normal;
};

// Nothing when the points lie on a line.
std::optional<Circle> circleThrough(const ZrGePoint3d& p1, const ZrGePoint3d& p2, const ZrGePoint3d& p3)
{
    const ZrGeVector3d a = p2 - p1, b = p3 - p1;
    const ZrGeVector3d normal = a.crossProduct(b);
    const double size = normal.lengthSqrd();
    // Written as a negation so that NaN coordinates end here too, along with coinciding points,
    // before the division by `size`.
    if (!(size > 0))
        return {};
    // The circumcentre as an offset from p1. For (0,0), (2,0), (0,2): normal is (0,0,4), size 16,
    // the sum is (32,32,0), and divided by 32 it gives the centre (1,1).
    const ZrGeVector3d toCentre =
        (normal.crossProduct(a) * b.lengthSqrd() + b.crossProduct(normal) * a.lengthSqrd()) / (2 * size);
    return Circle{p1 + toCentre, normal.normal()};
}
} // namespace

template <class Base>
bool ZrGiGeometryImp<Base>::circle(const ZrGePoint3d& p1, const ZrGePoint3d& p2, const ZrGePoint3d& p3)
{
    const auto found = circleThrough(p1, p2, p3);
    return found ? circle(found->centre, found->centre.distanceTo(p1), found->normal)
                 : m_context.regenAbort();
}

template <class Base>
bool ZrGiGeometryImp<Base>::circularArc(const ZrGePoint3d& start, const ZrGePoint3d& point,
                                        const ZrGePoint3d& end, ZrGiArcType type)
{
    const auto found = circleThrough(start, point, end);
    if (!found)
        return m_context.regenAbort();
    const ZrGeVector3d from = start - found->centre;
    // The normal was built from the order start, point, end, so turning about it passes `point`
    // before `end`. That is why the position of `point` needs no test here: with (1,0), (0,1),
    // (-1,0) the normal is +z, with (0,-1) in the middle it is -z, and the sweep is half a turn in
    // both.
    const double sweep = from.angleTo(end - found->centre, found->normal);
    return circularArc(found->centre, from.length(), found->normal, from, sweep, type);
}

// In the drawing's current style.
template <class Base>
bool ZrGiGeometryImp<Base>::text(const ZrGePoint3d& position, const ZrGeVector3d& normal,
                                 const ZrGeVector3d& direction, double height, double width, double oblique,
                                 const wchar_t* text)
{
    ZrGiTextStyle style;
    if (const ZrDbDatabase* const drawing = m_context.database())
        fromZrDbTextStyle(style, drawing->textstyle());
    // These follow the drawing's style so that the arguments win over what it brought along.
    // Without a drawing they are set on a default style.
    style.setTextSize(height);
    style.setXScale(width);
    style.setObliquingAngle(oblique);
    return this->text(position, normal, direction, text, -1, false, style);
}

namespace
{
// Opacities decide, where they are given.
bool isFilled(const ZrCmTransparency* opacity, ZrGiFillType type)
{
    // A given opacity that is clear, or not by alpha, suppresses the fill even when the fill type
    // is kFilled.
    return opacity ? opacity->isByAlpha() && !opacity->isClear() : type == kFilled;
}
} // namespace

// A group that is drawn several times takes one position after the other.
template <class Base>
bool ZrGiGeometryImp<Base>::polyPolygon(unsigned groups, const unsigned* positionCounts,
                                        const ZrGePoint3d* positions, const unsigned* pointCounts,
                                        const ZrGePoint3d* points, const ZrCmEntityColor* outlineColors,
                                        const int* outlineTypes, const ZrCmEntityColor* fillColors,
                                        const ZrCmTransparency* fillOpacities)
{
    constexpr int noOutline = 31;
    ZrGiSubEntityTraitsImp& traits = m_context.traits();
    // Put back after the fill and again after the outline, so that a fill colour reaches neither
    // the outline nor the next copy, and the caller finds its traits unchanged.
    const auto before = traits.values();
    std::vector<ZrGePoint3d> moved;
    for (unsigned group = 0; group < groups && !m_context.regenAbort(); ++group) {
        const unsigned count = pointCounts[group];
        // `positions` runs on through all groups, while `points` moves on once per group, after
        // its last copy. With positionCounts {2, 1} and pointCounts {4, 3}, the second group takes
        // positions[2] and starts at points[4]. A group without positions draws nothing, yet its
        // points are still passed over.
        for (unsigned copy = 0; copy < positionCounts[group]; ++copy, ++positions) {
            moved.assign(points, points + count);
            for (ZrGePoint3d& point : moved)
                point = point + positions->asVector();
            if (isFilled(fillOpacities ? fillOpacities + group : nullptr, before.fillType)) {
                traits.setFillType(kFilled);
                if (fillColors)
                    traits.setTrueColor(fillColors[group]);
                if (fillOpacities)
                    traits.setTransparency(fillOpacities[group]);
                m_context.polygon(count, moved.data());
            }
            traits.setValues(before);
            // Tested after the traits are put back, since `continue` skips the second restore.
            if (outlineTypes && outlineTypes[group] == noOutline)
                continue;
            if (outlineColors)
                traits.setTrueColor(outlineColors[group]);
            if (outlineTypes)
                traits.setLinePattern(outlineTypes[group]);
            m_context.polyline(count, moved.data(), nullptr, true, -1);
            traits.setValues(before);
        }
        points += count;
    }
    return m_context.regenAbort();
}

// The method templates are defined in this source file, so these lines are what gives other
// sources something to link to. They have to stay below the definitions: a member defined further
// down would not be instantiated by them.
template class ZrGiGeometryImp<ZrGiWorldGeometry>;
template class ZrGiGeometryImp<ZrGiViewportGeometry>;

bool ZrGiWorldGeometryImp::isLeftToItsVertices() const
{
    // The test for an empty stack has to come before back().
    return m_context.traits().selectionGeom() && !m_context.drawables().empty() &&
           m_context.drawables().back()->isKindOf(ZrDb2dPolyline::desc());
}

void ZrGiWorldGeometryImp::setExtents(ZrGePoint3d* corners) const
{
    const ZrGeMatrix3d toWorld = toMatrix(mp);
    growObjectExtents(toWorld * corners[0], toWorld * corners[1]);
}

// Points that are given as they are seen

namespace
{
// FromEye points go straight through cvdtw; OnDisplay points have their projection undone first.
enum class Seen { FromEye, OnDisplay };

// Places on the display lie before everything that cuts the drawing.
class SeenPlaces
{
public:
    // Converts the points and holds the changed state for as long as the object lives. It
    // dereferences the current viewport, so callers ask isDrawn() first.
    SeenPlaces(Seen kind, unsigned count, const ZrGePoint3d* points) : m_points(points, points + count)
    {
        const ZrViewport& viewport = *GetCurVP();
        for (ZrGePoint3d& point : m_points)
            point =
                viewport.cvdtw(kind == Seen::OnDisplay ? viewport.projection().unprojected(point) : point);
        // m_boundaries is still empty here, so the swap leaves no boundaries in force and keeps
        // the real ones for the destructor.
        if (kind == Seen::OnDisplay)
            m_boundaries.swap(regenBoundaryList());
        m_isOnDisplay = kind == Seen::OnDisplay;
        // The points are in world coordinates by now; the current model transform would move them
        // a second time.
        mp_set(idmat);
    }
    ~SeenPlaces()
    {
        mp_pop();
        if (m_isOnDisplay)
            m_boundaries.swap(regenBoundaryList());
    }
    // A copy would pop the transform twice.
    SeenPlaces(const SeenPlaces&) = delete;
    SeenPlaces& operator=(const SeenPlaces&) = delete;

    const ZrGePoint3d* inWorld() const { return m_points.data(); }

private:
    std::vector<ZrGePoint3d> m_points;
    std::vector<ClipBoundary> m_boundaries;
    bool m_isOnDisplay = false;
};

bool isDrawn(unsigned count, RegenMarks::Type last)
{
    // `last` is an upper bound, so this depends on the order of the RegenMarks::Type values. False
    // without a current viewport, which keeps SeenPlaces from being built then.
    ZrViewport* const viewport = GetCurVP();
    return count > 1 && viewport && viewport->regenMarks().type <= last;
}

bool drawLines(ZrGiContextImp& context, unsigned count, const ZrGePoint3d* points, Seen kind)
{
    if (!isDrawn(count, RegenMarks::HiddenLines))
        return context.regenAbort();
    const WholeLines whole(context);
    // The temporary lives until the end of the full expression, so its points, transform and
    // boundaries hold during the call to polyline().
    return context.polyline(count, SeenPlaces(kind, count, points).inWorld(), nullptr, false, -1);
}

bool fill(ZrGiContextImp& context, unsigned count, const ZrGePoint3d* points, Seen kind)
{
    if (!isDrawn(count, RegenMarks::Faces))
        return context.regenAbort();
    ZrGiSubEntityTraitsImp& traits = context.traits();
    const ZrGiFillType before = traits.fillType();
    traits.setFillType(kFilled);
    context.polygon(count, SeenPlaces(kind, count, points).inWorld());
    traits.setFillType(before);
    return context.regenAbort();
}
} // namespace

bool ZrGiViewportGeometryImp::polylineEye(unsigned count, const ZrGePoint3d* points)
{
    return drawLines(m_context, count, points, Seen::FromEye);
}
bool ZrGiViewportGeometryImp::polylineDc(unsigned count, const ZrGePoint3d* points)
{
    return drawLines(m_context, count, points, Seen::OnDisplay);
}
bool ZrGiViewportGeometryImp::polygonEye(unsigned count, const ZrGePoint3d* points)
{
    return count < 3 ? polylineEye(count, points) : fill(m_context, count, points, Seen::FromEye);
}
// Unfilled it stays open.
bool ZrGiViewportGeometryImp::polygonDc(unsigned count, const ZrGePoint3d* points)
{
    // Here the traits decide; polygonEye() fills whatever they say, as fill() sets kFilled itself.
    return count < 3 || m_context.traits().fillType() != kFilled
               ? polylineDc(count, points)
               : fill(m_context, count, points, Seen::OnDisplay);
}

bool ZrGiViewportGeometryImp::rasterImageDc(const ZrGiImageBGRA32& image, const ZrGePoint3d& origin,
                                            const ZrGeVector3d& u, const ZrGeVector3d& v,
                                            TransparencyMode mode, bool isSmooth)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return m_context.regenAbort();
    const auto inWorld = [&](const ZrGePoint3d& seen) {
        return viewport->cvdtw(viewport->projection().unprojected(seen));
    };
    const ZrGePoint3d corner = inWorld(origin);
    mp_set(idmat);
    // The sides are differences of converted points, because u and v are directions and the
    // conversion expects places. image() multiplies by `mp`, hence the identity around it, and the
    // result is kept so that the pop comes before the return.
    const bool stops = m_context.image(image, corner, inWorld(origin + u) - corner,
                                       inWorld(origin + v) - corner, mode, isSmooth);
    mp_pop();
    return stops;
}

// Nobody here can ask the program: a frame shows where its picture belongs.
bool ZrGiViewportGeometryImp::ownerDrawDc(int viewport, int left, int top, int right, int bottom,
                                          const void* object)
{
    if (!object || !GetCurVP() || GetCurVP()->windowNumber() != viewport)
        return m_context.regenAbort();
    const auto corner = [](int x, int y) { return ZrGePoint3d(x, y, 0); };
    const ZrGePoint3d frame[] = {corner(left, top), corner(right, top), corner(right, bottom),
                                 corner(left, bottom)};
    // The corners are screen positions, so they are drawn under a screen transform of their own,
    // which has to be popped again.
    m_context.pushPositionTransform(kPositionOnScreen, {});
    m_context.polyline(4, frame, nullptr, true, -1);
    m_context.popModelTransform();
    return m_context.regenAbort();
}

// Draw objects

template <class Base, class Geometry>
ZrGiSubEntityTraits& ZrGiDrawImp<Base, Geometry>::subEntityTraits() const
{
    return m_context.traits();
}

template <class Base, class Geometry> unsigned ZrGiDrawImp<Base, Geometry>::numberOfIsolines() const
{
    constexpr unsigned usual = 4;
    const ZrDbHeader* const header = activeHeader();
    return header ? static_cast<unsigned>(header->isolines()) : usual;
}

template class ZrGiDrawImp<ZrGiWorldDraw, ZrGiWorldGeometryImp>;
template class ZrGiDrawImp<ZrGiViewportDraw, ZrGiViewportGeometryImp>;

ZrDbObjectId ZrGiViewportDrawImp::viewportObjectId() const
{
    const ZrDbHeader* const header = activeHeader();
    // A null id in tiled mode, and also without an active header or a current viewport.
    return header && !header->tilemode() && GetCurVP() ? GetCurVP()->vpRecId() : ZrDbObjectId();
}
