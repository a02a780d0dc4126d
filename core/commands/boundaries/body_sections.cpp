/*
 * Finds where a solid or surface ends when seen square to a plane. outlinesOfBody starts from the
 * body's edges, swaps them for a section where sectionBeyondEdges finds that the body bulges past
 * them, flattens the result into a curve net and keeps the rims that have body on one side alone.
 * sectionBeyondEdges goes from cheap to dear: tests on edges and boxes, then sections found
 * before, and the kernel's cut last. Those earlier sections are shared by all calls.
 */
#include "boundaries/body_sections.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <utility>

#include "database/ZrDbExtents.h"
#include "geometry/area.h"
#include "geometry/boxes.h"
#include "geometry/curve_net.h"
#include "geometry/curves2d.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "modeler/solid.h"
#include "modeler/surface.h"

namespace
{

using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;

const ZrDbShapedEntity* bodyIn(const ZrDbEntity& entity)
{
    if (const auto* const solid = ZrDb3dSolid::cast(&entity))
        return solid;
    return ZrDbSurface::cast(&entity);
}

// What has only straight edges ends at them.
bool hasRoundSides(const Edges& edges)
{
    // isLinear wants a line to write to; its value is not used. An empty list needs its own test,
    // as all_of is true for nothing and a ball would pass for straight.
    ZrGeLine3d line;
    return edges.empty() ||
           !std::ranges::all_of(edges, [&](const auto& edge) { return edge->isLinear(line); });
}

// A column ends at the rim of its foot: hundreds are known by that in no time.
bool isRimRound(const ZrGeCurve3d& edge, const ZrGeMatrix3d& toPlane, const ZrDbExtents& body)
{
    constexpr double little = 1e-4; // of its size
    const std::unique_ptr<ZrGeCurve3d> seen(edge.transformedCopy(toPlane));
    const ZrGePoint3d low = body.minPoint(), high = body.maxPoint();
    // Measured on the diagonal of the body's box, so that it fits small and large bodies: 500
    // across allows 0.05. The box must be in the plane's coordinates already, as the edge is after
    // its copy is transformed.
    const double width = little * low.distanceTo(high);
    const ZrGeBoundBlock3d rim = seen->orthoBoundBlock();
    return seen->isClosed() && rim.maxPoint().z - rim.minPoint().z < width &&
           rim.minPoint().x < low.x + width && rim.minPoint().y < low.y + width &&
           rim.maxPoint().x > high.x - width && rim.maxPoint().y > high.y - width;
}

bool mayReachBeyond(const ZrDbEntity& body, const Edges& edges, const ZrGeMatrix3d& toPlane, double height)
{
    ZrDbExtents extents;
    if (!hasRoundSides(edges) || body.getGeomExtents(extents) != Zorv::eOk || !extents.isValid())
        return false;
    extents.transformBy(toPlane);
    // A level that only touches the lowest or highest point doesn't count. One round rim is enough
    // to rule a section out: the circle of an upright cylinder of radius 5 is 10 by 10, just like
    // the body's box.
    return extents.minPoint().z < height && height < extents.maxPoint().z &&
           std::ranges::none_of(edges, [&](const auto& edge) { return isRimRound(*edge, toPlane, extents); });
}

std::vector<zr::NetCurve> seenFromAbove(const Edges& edges, const ZrGeMatrix3d& toPlane)
{
    std::vector<zr::NetCurve> seen;
    for (const auto& edge : edges)
        for (auto& flat : zr::seenFromAbove(*std::unique_ptr<ZrGeCurve3d>(edge->transformedCopy(toPlane))))
            seen.emplace_back(std::move(flat), 0);
    return seen;
}

// Nothing of a plate can reach beyond its rim, and the kernel may need half a minute to cut a detailed one.
bool fillBox(const zr::CurveNet& outlines, const ZrDbEntity& body, const ZrGeMatrix3d& toPlane)
{
    // An outline that fills the box leaves no room beside it. For a box of 100 by 50 the rim must
    // cover at least 4999.995. A square plate turned by 45 degrees covers half its box, fails here
    // and is cut by the kernel.
    constexpr double little = 1e-6; // of the box
    ZrDbExtents box;
    if (body.getGeomExtents(box) != Zorv::eOk || !box.isValid())
        return false;
    box.transformBy(toPlane);
    const ZrGeVector3d size = box.maxPoint() - box.minPoint();
    ZrGeLine3d line;
    const auto isStraight = [&](const auto& side) { return side->inSpace().isLinear(line); };
    return std::ranges::any_of(outlines.rims(), [&](const zr::CurveNet::Loop& rim) {
        std::vector<ZrGePoint2d> corners;
        for (const auto& side : rim.curves)
            corners.push_back(side->startPoint());
        // The area is taken from the corners alone, which is right only between straight sides.
        // Rims with an arc are therefore refused, whatever their area.
        return std::ranges::all_of(rim.curves, isStraight) &&
               std::fabs(zr::signedArea(corners)) >= (1 - little) * size.x * size.y;
    });
}

bool reachesBeyond(const Edges& section, const zr::CurveNet& outlines, const ZrGeMatrix3d& toPlane)
{
    // Each piece is judged by its middle: with a range from 2 to 6, by the point at 4. It lies
    // beyond if the net gives an answer and no outline is around that point; without an answer it
    // doesn't count.
    return std::ranges::any_of(seenFromAbove(section, toPlane), [&](const zr::NetCurve& piece) {
        const ZrGeInterval range = piece.curve->interval();
        const auto around =
            outlines.around(piece.curve->evalPoint((range.lowerBound() + range.upperBound()) / 2));
        return around && around->empty();
    });
}

// On both sides of an outline beside the middle of its first curve. Edges on top have the body on both.
bool isWhereBodyEnds(const zr::CurveNet::Loop& outline, const ZrDbShapedEntity& body,
                     const ZrGeMatrix3d& toPlane, double height)
{
    constexpr double little = 1e-3; // of the curve
    const ZrGeCurve2d& curve = *outline.curves.front();
    const ZrGeInterval range = curve.interval();
    const double middle = (range.lowerBound() + range.upperBound()) / 2;
    // The step aside grows with the curve: 0.2 for one 200 long. It has to stay small, or it could
    // cross a neighbouring outline and compare the wrong places.
    const ZrGeVector2d aside = curve.derivative(middle, 1).perpVector().normal() * little *
                               curve.length(range.lowerBound(), range.upperBound());
    const ZrGeMatrix3d back = toPlane.inverse();
    const auto isCovered = [&](const ZrGePoint2d& place) {
        const ZrGePoint3d start = back * ZrGePoint3d(place.x, place.y, height);
        const ZrGeVector3d up = back * ZrGeVector3d::kZAxis;
        // The body may lie above the height, below it or both, so a place counts as covered when a
        // ray hits in either direction.
        return !zr::shapeKernel()->rayHits(body.shape(), start, up).empty() ||
               !zr::shapeKernel()->rayHits(body.shape(), start, -up).empty();
    };
    const ZrGePoint2d place = curve.evalPoint(middle);
    return isCovered(place + aside) != isCovered(place - aside);
}

// The kernel needs seconds for a twisted bar, and each click asks anew. Shapes never change.
class KnownSections
{
public:
    template <class Find> Edges of(const zr::SharedShape& shape, const ZrGePlane& level, const Find& find)
    {
        constexpr std::size_t most = 500;
        const ZrGePoint3d point = level.pointOnPlane();
        const ZrGeVector3d normal = level.normal();
        // Clearing comes before the look-up, because it would leave the reference below dangling.
        // For the same reason find must not call this method again.
        if (m_known.size() > most)
            m_known.clear();
        Known& known = m_known[{shape.get(), {point.x, point.y, point.z, normal.x, normal.y, normal.z}}];
        // An address can be used again once its shape is gone. The weak pointer tells: it is empty
        // then, as it is in a fresh entry, and the section is sought anew. Empty sections are kept
        // too, which saves repeating the long way to a "no".
        if (known.shape.lock() != shape) // a new one, perhaps in the place of another
            known = {shape, find()};
        // The caller may move or change what it gets, as outlinesOfBody does, so the stored curves
        // stay here.
        Edges copies;
        for (const auto& edge : known.section)
            copies.emplace_back(edge->copy());
        return copies;
    }

private:
    struct Known {
        std::weak_ptr<const zr::Shape> shape;
        Edges section;
    };
    std::map<std::pair<const zr::Shape*, std::array<double, 6>>, Known> m_known;
};

} // namespace

std::vector<zr::CurveNet::Loop> outlinesOfBody(const ZrDbEntity& entity, const ZrGeMatrix3d& toPlane,
                                               double height)
{
    const ZrDbShapedEntity* const body = bodyIn(entity);
    Edges edges;
    if (!body || body->isNull() || !zr::shapeKernel() || body->getEdges(edges) != Zorv::eOk)
        return {};
    // The section takes the place of the edges altogether; both in one net would give rims of
    // each.
    if (Edges section = sectionBeyondEdges(*body, edges, toPlane, height); !section.empty())
        edges = std::move(section);
    std::vector<zr::CurveNet::Loop> outlines = zr::CurveNet(seenFromAbove(edges, toPlane)).rims();
    std::erase_if(outlines, [&](const zr::CurveNet::Loop& each) {
        return !isWhereBodyEnds(each, *body, toPlane, height);
    });
    return outlines;
}

Edges sectionBeyondEdges(const ZrDbEntity& entity, const Edges& edges, const ZrGeMatrix3d& toPlane,
                         double height)
{
    const ZrDbShapedEntity* const body = bodyIn(entity);
    if (!body || body->isNull() || !zr::shapeKernel() || !mayReachBeyond(*body, edges, toPlane, height))
        return {};
    const ZrGeMatrix3d back = toPlane.inverse();
    // The plane's origin, lifted to the height, and its two axes, all taken back into the world,
    // where the body's shape lies.
    const ZrGePlane level(back * ZrGePoint3d(0, 0, height), back * ZrGeVector3d::kXAxis,
                          back * ZrGeVector3d::kYAxis);
    static KnownSections known;
    return known.of(body->shape(), level, [&] {
        const zr::CurveNet outlines(seenFromAbove(edges, toPlane));
        if (fillBox(outlines, *body, toPlane))
            return Edges();
        Edges section = zr::shapeKernel()->sectionLines(body->shape(), level);
        return reachesBeyond(section, outlines, toPlane) ? std::move(section) : Edges();
    });
}
