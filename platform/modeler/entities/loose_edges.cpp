#include "modeler/entities/loose_edges.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "geometry/curve_net.h"
#include "geometry/plane.h"
#include "pal/stopping.h"

namespace zr
{
namespace
{

constexpr double sameEnd = 1e-6;

using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;
using Indices = std::vector<std::size_t>;

bool doMeet(const ZrGeCurve3d& a, const ZrGeCurve3d& b)
{
    const auto isEndOfB = [&](const ZrGePoint3d& end) {
        return end.distanceTo(b.startPoint()) <= sameEnd || end.distanceTo(b.endPoint()) <= sameEnd;
    };
    return isEndOfB(a.startPoint()) || isEndOfB(a.endPoint());
}

// Of a plane in which the first edge lies, a straight one with another that meets it.
std::optional<ZrGeVector3d> normalAt(const Edges& edges, const Indices& left)
{
    const ZrGeCurve3d& first = *edges[left.front()];
    ZrGePlane plane;
    ZrGeLine3d line, other;
    if (!first.isLinear(line))
        return first.isPlanar(plane) ? std::optional(plane.normal()) : std::nullopt;
    for (const std::size_t i : left) {
        if (!doMeet(first, *edges[i]))
            continue;
        if (!edges[i]->isLinear(other) && edges[i]->isPlanar(plane) &&
            plane.normal().isPerpendicularTo(line.direction()))
            return plane.normal();
        if (edges[i]->isLinear(other) && !other.isParallelTo(line))
            return line.direction().crossProduct(other.direction()).normal();
    }
    return {};
}

bool liesAcross(const ZrGeCurve3d& edge, const ZrGeVector3d& normal)
{
    ZrGePlane plane;
    if (std::abs((edge.endPoint() - edge.startPoint()).dotProduct(normal)) > sameEnd)
        return false;
    ZrGeLine3d line;
    return edge.isLinear(line) || (edge.isPlanar(plane) && plane.normal().isParallelTo(normal));
}

void appendOutlines(const Edges& edges, const Indices& inPlane, const ZrGeMatrix3d& toPlane,
                    std::vector<Indices>& outlines)
{
    std::vector<NetCurve> curves;
    for (const std::size_t i : inPlane) {
        if (isStopped())
            return;
        const std::unique_ptr<ZrGeCurve3d> flat(edges[i]->transformedCopy(toPlane));
        for (auto& piece : flattened(*flat))
            curves.emplace_back(std::move(piece), i);
    }
    for (CurveNet::Loop& loop : CurveNet::ofEnds(std::move(curves), sameEnd, isStopped).areas(isStopped))
        outlines.push_back(std::move(loop.tags));
}

} // namespace

std::vector<Indices> outlinesAmong(const Edges& edges)
{
    std::vector<Indices> outlines;
    Indices left;
    for (std::size_t i = 0; i < edges.size(); ++i)
        if (edges[i]->interval().isBounded())
            left.push_back(i);
    while (!left.empty()) {
        const std::optional<ZrGeVector3d> normal = normalAt(edges, left);
        if (!normal) {
            left.erase(left.begin());
            continue;
        }
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(*normal);
        std::map<long long, Indices> planes; // by their heights
        std::erase_if(left, [&](std::size_t i) {
            const bool isIn = liesAcross(*edges[i], *normal);
            if (isIn)
                planes[std::llround((toPlane * edges[i]->startPoint()).z / (8 * sameEnd))].push_back(i);
            return isIn;
        });
        for (const auto& [height, inPlane] : planes)
            appendOutlines(edges, inPlane, toPlane, outlines);
    }
    return outlines;
}

} // namespace zr
