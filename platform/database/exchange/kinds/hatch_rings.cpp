/*
 * Sorts the loose edges of one hatch loop into closed rings. ringsOf takes the diagonal of the
 * loop's box as the measure of what touches, drops edges written twice, has ChainMaker order and
 * turn the rest into chains, then closes the gaps between neighbours. A loop given by points skips
 * these steps and meets just the last check, that a ring is closed and encloses something.
 */
#include "database/exchange/kinds/hatch_rings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <set>
#include <utility>

#include "database/ZrDbImpHatch.h"

namespace zr
{
namespace
{

using Curve = ZrDbHatchLoop::Curve;
using Chain = std::vector<Curve>;

Curve turned(const Curve& curve)
{
    std::shared_ptr<ZrGeCurve2d> other(curve->copy());
    other->reverse();
    return other;
}

// Some programs write edges twice. Where each is needed but once for closed outlines, the others go; slits
// that lead to islands and back are needed.
Chain withoutRepeated(const Chain& edges, double size)
{
    constexpr double samePlace = 1e-9; // of the outline's size
    using Place = std::pair<double, double>;
    const auto placeOf = [&](ZrGePoint2d point) {
        // Places become whole grid steps, so that rounded ones compare equal: with a size of 100 a
        // step is 1e-7, and 5 and 5.00000001 both give 50000000.
        return Place(std::round(point.x / (samePlace * size)), std::round(point.y / (samePlace * size)));
    };
    std::set<std::array<Place, 3>> known;
    std::map<Place, int> ends;
    Chain once;
    for (const Curve& each : edges) {
        const ZrGeInterval range = each->interval();
        const Place start = placeOf(each->startPoint()), end = placeOf(each->endPoint()),
                    middle = placeOf(each->evalPoint(range.lowerBound() + range.length() / 2));
        // The ends are sorted, so an edge written backwards is a repeat, too. The middle keeps
        // apart curves with the same ends, such as the two halves of a circle.
        if (!known.insert({std::min(start, end), middle, std::max(start, end)}).second)
            continue;
        once.push_back(each);
        ++ends[start];
        ++ends[end];
    }
    // In closed outlines an even number of ends meets at each place. A square with one side
    // written twice has 2 at each corner without the repeat, so that goes. A slit to an island
    // would leave 3 at both its ends without its way back, so the full list stays.
    const bool isClosed = std::ranges::all_of(ends, [](const auto& each) { return each.second % 2 == 0; });
    return isClosed ? once : edges;
}

// Puts edges one behind the other: the next one in the list where it touches, else the nearest.
class ChainMaker
{
public:
    ChainMaker(const Chain& edges, double size) : m_touches(touchingShare * size)
    {
        for (const Curve& each : edges)
            m_edges.push_back({each, each->startPoint(), each->endPoint()});
    }

    std::vector<Chain> run()
    {
        std::vector<Chain> chains;
        while (const Edge* first = firstLeft()) {
            Chain& chain = chains.emplace_back();
            // Of the first one's two directions, that in which the next one follows.
            const Next ahead = nearest(first->end), behind = nearest(first->start);
            // The first edge keeps its direction if another touches its end, even if one is nearer
            // to its start. If no other edge is left, both distances are infinite and it isn't
            // turned.
            const bool isTurned = ahead.distance > m_touches && behind.distance < ahead.distance;
            const ZrGePoint2d start = isTurned ? first->end : first->start;
            ZrGePoint2d end = isTurned ? first->start : first->end;
            chain.push_back(isTurned ? turned(first->curve) : first->curve);
            // Until the chain is a ring, the nearest edge joins however far away it is;
            // withoutGaps bridges the distance later.
            for (Next next = isTurned ? behind : ahead; next.edge && !isRing(start, end, next);
                 next = nearest(end)) {
                next.edge->isTaken = true;
                chain.push_back(next.isTurned ? turned(next.edge->curve) : next.edge->curve);
                end = next.isTurned ? next.edge->start : next.edge->end;
            }
        }
        return chains;
    }

private:
    static constexpr double touchingShare = 1e-3; // of the outline's size

    struct Edge {
        Curve curve;
        ZrGePoint2d start, end;
        bool isTaken = false;
    };
    struct Next {
        Edge* edge = nullptr;
        bool isTurned = false;
        double distance = std::numeric_limits<double>::infinity();
    };

    Edge* firstLeft()
    {
        while (m_first < m_edges.size() && m_edges[m_first].isTaken)
            ++m_first;
        if (m_first == m_edges.size())
            return nullptr;
        m_edges[m_first].isTaken = true;
        return &m_edges[m_first];
    }

    Next nearest(ZrGePoint2d place)
    {
        Next best;
        for (std::size_t i = m_first; i < m_edges.size(); ++i) {
            Edge& edge = m_edges[i];
            if (edge.isTaken)
                continue;
            const double toStart = place.distanceTo(edge.start), toEnd = place.distanceTo(edge.end);
            if (std::min(toStart, toEnd) < best.distance)
                best = {&edge, toEnd < toStart, std::min(toStart, toEnd)};
            // Within 1e-6 of the outline's size the search ends, so the earlier edge in the list
            // wins where several meet.
            if (best.distance <= m_touches * touchingShare)
                break;
        }
        return best;
    }

    bool isRing(ZrGePoint2d start, ZrGePoint2d end, const Next& next) const
    {
        const double left = end.distanceTo(start);
        // Strictly less: where another edge touches the ring's start just as closely, the chain
        // goes on with it.
        return left <= m_touches && left < next.distance;
    }

    const double m_touches;
    std::vector<Edge> m_edges;
    std::size_t m_first = 0;
};

// A straight edge reaches a little further, or less far.
bool moveEnd(Curve& edge, ZrGePoint2d start, ZrGePoint2d end)
{
    constexpr double most = 1e-3; // of its length
    const double moved = std::max(edge->startPoint().distanceTo(start), edge->endPoint().distanceTo(end));
    if (!dynamic_cast<const ZrGeLineSeg2d*>(edge.get()) ||
        moved > most * edge->startPoint().distanceTo(edge->endPoint()))
        return false;
    edge = std::make_shared<ZrGeLineSeg2d>(start, end);
    return true;
}

Chain withoutGaps(Chain chain, double size)
{
    constexpr double samePlace = 1e-9; // of the outline's size
    Chain whole;
    for (std::size_t i = 0; i < chain.size(); ++i) {
        Curve &edge = chain[i], &next = chain[(i + 1) % chain.size()];
        const ZrGePoint2d from = edge->endPoint(), to = next->startPoint();
        const bool meets = from.distanceTo(to) <= samePlace * size;
        // This edge's end is moved first, then the next one's start; if neither can be, a straight
        // edge fills the gap. At the last joint the next edge is the chain's first, which is in
        // the result already, so moving it would come too late.
        const bool isBridged = !meets && !moveEnd(edge, edge->startPoint(), to) &&
                               (i + 1 == chain.size() || !moveEnd(next, from, next->endPoint()));
        whole.push_back(edge);
        if (isBridged)
            whole.push_back(std::make_shared<ZrGeLineSeg2d>(from, to));
    }
    return whole;
}

// A lone straight edge encloses nothing.
bool isThereAndBack(const ZrDbHatchLoop& ring)
{
    const auto isStraight = [](const Curve& each) { return dynamic_cast<const ZrGeLineSeg2d*>(each.get()); };
    // withoutGaps closes a lone segment with a second one back to its start, hence fewer than
    // three. An arc with its chord stays, as the arc isn't straight.
    return ring.points.empty() && ring.curves.size() < 3 && std::ranges::all_of(ring.curves, isStraight);
}

} // namespace

std::vector<ZrDbHatchLoop> ringsOf(ZrDbHatchLoop loop)
{
    std::vector<ZrDbHatchLoop> rings;
    ZrGePoint2d min, max;
    loop.box().getMinMaxPoints(min, max);
    const double size = min.distanceTo(max);
    if (loop.points.empty())
        for (Chain& chain : ChainMaker(withoutRepeated(std::exchange(loop.curves, {}), size), size).run()) {
            // The edges were taken out of the loop before, so the copy gives each ring just the
            // loop's other properties.
            ZrDbHatchLoop& ring = rings.emplace_back(loop);
            ring.curves = withoutGaps(std::move(chain), size);
        }
    else
        rings.push_back(std::move(loop));
    std::erase_if(rings, [](const ZrDbHatchLoop& ring) { return !ring.isClosed() || isThereAndBack(ring); });
    return rings;
}

} // namespace zr
