/*
 * Finds the closed outlines that loose edges form in space, each given as indices into the edges
 * passed in. Each round takes a plane's normal from the first edge left and its neighbours,
 * removes the edges lying across that normal, and sorts them by height into parallel planes. The
 * edges of each plane are then laid flat and joined into a net whose areas are the outlines. An
 * edge that yields no plane is dropped alone, so every round shortens the list. When the user
 * stops the work, the outlines found so far are returned.
 */
#include "modeler/entities/loose_edges.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "geometry/curve_net.h"
#include "geometry/plane.h"
#include "geometry/rounding.h"
#include "pal/stopping.h"

namespace zr
{
namespace
{

// Also handed to the net, so that edges which meet here are joined there by the same measure.
constexpr double sameEnd = 1e-6;

using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;
using Indices = std::vector<std::size_t>;

// Only ends count: edges that cross or touch midway do not meet.
bool doMeet(const ZrGeCurve3d& a, const ZrGeCurve3d& b)
{
    const auto isEndOfB = [&](const ZrGePoint3d& end) {
        return end.distanceTo(b.startPoint()) <= sameEnd || end.distanceTo(b.endPoint()) <= sameEnd;
    };
    return isEndOfB(a.startPoint()) || isEndOfB(a.endPoint());
}

// The widest triangle of that point with others in its plane tells best how the plane leans. Far from the
// origin, where coordinates have few digits, short edges alone hardly do.
ZrGeVector3d steadied(const ZrGeVector3d& triangle, double longest, const Edges& edges, const Indices& left)
{
    constexpr double steady = 1e-9; // radians
    const ZrGePoint3d base = edges[left.front()]->startPoint();
    // The angle by which rounding may tilt the normal: the longest edge divided by the triangle's
    // length is one over its height. With a rounding of 1e-9, two square edges of length 10 give
    // 2e-10, which is steady; edges of length 1 give 2e-9, which is not.
    const double lean = 2 * roundingAt(base) * longest / triangle.length();
    const ZrGeVector3d normal = triangle.normal();
    if (lean < steady)
        return normal;
    std::vector<ZrGeVector3d> ways;
    for (const std::size_t i : left)
        for (const ZrGePoint3d& end : {edges[i]->startPoint(), edges[i]->endPoint()})
            if (const ZrGeVector3d way = end - base;
                std::abs(way.dotProduct(normal)) <= lean * way.length() + roundingAt(base))
                ways.push_back(way);
    const ZrGeVector3d farthest = std::ranges::max(ways, {}, &ZrGeVector3d::lengthSqrd);
    const auto triangleWith = [&](const ZrGeVector3d& way) { return farthest.crossProduct(way); };
    const ZrGeVector3d widest = triangleWith(
        std::ranges::max(ways, {}, [&](const ZrGeVector3d& way) { return triangleWith(way).lengthSqrd(); }));
    // A triangle no wider than the first would tell nothing better, and one without area has no
    // normal.
    return widest.length() > triangle.length() ? widest.normal() : normal;
}

// Of a plane in which the first edge lies, a straight one with another that meets it.
std::optional<ZrGeVector3d> normalAt(const Edges& edges, const Indices& left)
{
    const ZrGeCurve3d& first = *edges[left.front()];
    ZrGePlane plane;
    ZrGeLine3d line, other;
    // A bent first edge settles the plane alone, or has none if it is not planar. Only a straight
    // one needs a neighbour.
    if (!first.isLinear(line))
        return first.isPlanar(plane) ? std::optional(plane.normal()) : std::nullopt;
    const ZrGeVector3d way = first.endPoint() - first.startPoint();
    for (const std::size_t i : left) {
        if (!doMeet(first, *edges[i]))
            continue;
        // A bent neighbour counts only if both ends of the straight edge lie in its plane;
        // otherwise the search goes on.
        if (!edges[i]->isLinear(other) && edges[i]->isPlanar(plane) && plane.isOn(first.startPoint()) &&
            plane.isOn(first.endPoint()))
            return plane.normal();
        // Parallel edges span no plane, which also rules out the first edge meeting itself.
        if (edges[i]->isLinear(other) && !other.isParallelTo(line)) {
            const ZrGeVector3d onwards = edges[i]->endPoint() - edges[i]->startPoint();
            return steadied(way.crossProduct(onwards), std::max(way.length(), onwards.length()), edges, left);
        }
    }
    return {};
}

bool liesAcross(const ZrGeCurve3d& edge, const ZrGeVector3d& normal)
{
    ZrGePlane plane;
    if (std::abs((edge.endPoint() - edge.startPoint()).dotProduct(normal)) > sameEnd)
        return false;
    ZrGeLine3d line;
    if (edge.isLinear(line))
        return true;
    const ZrGeBoundBlock3d box = edge.orthoBoundBlock();
    // The tilt between the planes times the size of the edge bounds how far it leaves the plane:
    // at a size of 100 the normals may differ by 1e-8. The test of the ends alone says nothing
    // about a closed curve, whose ends coincide.
    return edge.isPlanar(plane) &&
           plane.normal().crossProduct(normal).length() * box.minPoint().distanceTo(box.maxPoint()) <=
               sameEnd;
}

// A line without a length, as a double click leaves it: it has no direction.
bool isPoint(const ZrGeCurve3d& edge)
{
    ZrGeLine3d line;
    // A circle's ends coincide as well, so a bent edge is a point only if its length is tiny too.
    return edge.startPoint().isEqualTo(edge.endPoint()) && (edge.isLinear(line) || edge.length() <= sameEnd);
}

void appendOutlines(const Edges& edges, const Indices& inPlane, const ZrGeMatrix3d& toPlane,
                    std::vector<Indices>& outlines)
{
    std::vector<NetCurve> curves;
    for (const std::size_t i : inPlane) {
        if (isStopped())
            return;
        const std::unique_ptr<ZrGeCurve3d> flat(edges[i]->transformedCopy(toPlane));
        // One edge may become several pieces; each carries the index of its edge, from which the
        // outlines are told.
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
    // Edges without bounds have no ends to join, so this is asked before the ends are.
    for (std::size_t i = 0; i < edges.size(); ++i)
        if (edges[i]->interval().isBounded() && !isPoint(*edges[i]))
            left.push_back(i);
    while (!left.empty()) {
        const std::optional<ZrGeVector3d> normal = normalAt(edges, left);
        if (!normal) {
            left.erase(left.begin());
            continue;
        }
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(*normal);
        const std::size_t first = left.front(); // goes, however its coordinates are rounded
        const ZrGePoint3d base = edges[first]->startPoint();
        std::map<long long, Indices> planes; // by their heights above the first edge
        std::erase_if(left, [&](std::size_t i) {
            // Without the first comparison a round might remove nothing, and the loop would never
            // end.
            const bool isIn = i == first || liesAcross(*edges[i], *normal);
            // Heights are counted in steps of 8e-6 from the start of the first edge: 3e-6 rounds
            // to step 0, 5e-6 to step 1. Parallel planes thus stay apart and their edges are not
            // joined.
            if (isIn)
                planes[std::llround((edges[i]->startPoint() - base).dotProduct(*normal) / (8 * sameEnd))]
                    .push_back(i);
            return isIn;
        });
        for (const auto& [height, inPlane] : planes)
            appendOutlines(edges, inPlane, toPlane, outlines);
    }
    return outlines;
}

} // namespace zr
