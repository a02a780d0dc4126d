#include "boundaries/body_sections.h"

#include <algorithm>

#include "database/ZrDbExtents.h"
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

bool reachesBeyond(const Edges& section, const Edges& edges, const ZrGeMatrix3d& toPlane)
{
    const zr::CurveNet outlines(seenFromAbove(edges, toPlane));
    return std::ranges::any_of(seenFromAbove(section, toPlane), [&](const zr::NetCurve& piece) {
        const ZrGeInterval range = piece.curve->interval();
        const auto around =
            outlines.around(piece.curve->evalPoint((range.lowerBound() + range.upperBound()) / 2));
        return around && around->empty();
    });
}

} // namespace

Edges sectionBeyondEdges(const ZrDbEntity& entity, const Edges& edges, const ZrGeMatrix3d& toPlane,
                         double height)
{
    const ZrDbShapedEntity* const body = bodyIn(entity);
    if (!body || body->isNull() || !zr::shapeKernel() || !mayReachBeyond(*body, edges, toPlane, height))
        return {};
    const ZrGeMatrix3d back = toPlane.inverse();
    const ZrGePlane level(back * ZrGePoint3d(0, 0, height), back * ZrGeVector3d::kXAxis,
                          back * ZrGeVector3d::kYAxis);
    Edges section = zr::shapeKernel()->sectionLines(body->shape(), level);
    return reachesBeyond(section, edges, toPlane) ? std::move(section) : Edges();
}
