/*
 * Finds which corners and edges of one shape became which of another, from the way they are
 * joined. Each shape is turned into a list of ways per corner. Corners that stayed are matched
 * first, and from each known pair the walk follows edges that run alike to the next pair. Where it
 * gets stuck, corners that were moved or stretched together and, if the caller allows, those
 * nearest to each other give new starts. Edges still open at the end are paired by their middles.
 * A single contradiction makes the whole result empty.
 */
#include "modeler/shape/joined_corners.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>

#include "geometry/curves3d.h"

namespace zr
{
namespace
{

constexpr double near = 1e-6; // of the size

std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

// What leads from a corner to another one.
struct Way {
    // The edge, and the corner at its other end.
    int edge, corner;
    ZrGeVector3d direction;
    bool isStraight; // a slot that moves by its length has the same directions there, with the arc behind

    bool isLike(const Way& other) const
    {
        // Directions have length 1, so the difference is about the angle between them in radians.
        return isStraight == other.isStraight && (direction - other.direction).length() <= near;
    }
};
using Ways = std::vector<Way>;

// An edge is listed at both of its ends, and twice at the same corner where it is closed. Edges
// without a curve or an end are left out, so the walk doesn't cross them.
std::vector<Ways> waysOf(const Shape& shape)
{
    const ShapeTables& tables = shape.tables();
    std::vector<Ways> ways(tables.vertices.size());
    for (int number = 0; number < std::ssize(tables.edges); ++number) {
        const auto& [curveNumber, first, last, start, end, tolerance] = tables.edges[at(number)];
        const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(number);
        if (!curve || start < 0 || end < 0)
            continue;
        const ZrGeInterval range = curve->interval();
        ZrGeLine3d line;
        const bool isLine = curve->isLinear(line);
        ways[at(start)].push_back({number, end, curve->derivative(range.lowerBound(), 1).normal(), isLine});
        // Turned round, so that directions always point away from the corner they are listed at.
        ways[at(end)].push_back({number, start, -curve->derivative(range.upperBound(), 1).normal(), isLine});
    }
    return ways;
}

// From corners that stay as they are to those that have moved.
class Walk
{
public:
    // Both shapes need equal numbers of corners and edges, since the lists are sized by the first
    // and indexed by both. The number of corners is taken from m_before, which therefore has to be
    // declared ahead of m_corners.
    Walk(const Shape& before, const Shape& after, SlopesTell slopes)
        : m_before(waysOf(before)), m_after(waysOf(after)), m_edges(before.tables().edges.size()),
          m_corners(m_before.size())
    {
        const Corners &old = before.tables().vertices, &now = after.tables().vertices;
        // A diagonal of 5000 allows 0.005; anything smaller than 1 is treated as 1.
        const double width =
            near * std::max(1.0, before.box().minPoint().distanceTo(before.box().maxPoint()));
        findThoseThatStay(old, now, width);
        std::size_t done = 0;
        // The list grows while it is walked, so it goes by index. `done` outlives the calls, and
        // no corner is walked from twice.
        const auto goOn = [&] {
            for (; done < m_known.size(); ++done)
                goOnFrom(m_known[done]);
        };
        goOn();
        // Comes after the first walk, because it compares the boxes of the corners that are still
        // unknown, and any that could have been reached would distort them.
        findThoseThatMoveTogether(old, now, width);
        goOn();
        if (m_known.empty() && slopes == SlopesTell::Turns)
            findThoseThatHaveMovedLittle(old, now);
        goOn();
    }

    // Where nothing stays, as round a hole that has grown or moved, what is left belongs to what is nearest
    // to it once it has gone along with the others.
    JoinedParts parts(const Shape& before, const Shape& after)
    {
        const Middles gone = middlesOf(before, m_edges.now);
        Middles left = middlesOf(after, m_edges.before);
        // How far the leftovers moved on the whole. If a hole went 5 to the right, each old middle
        // is looked for 5 further right, so that it doesn't meet its neighbour's.
        const ZrGeVector3d way = centreOf(left) - centreOf(gone);
        for (const auto& [edge, middle] : gone) {
            const auto nearest = std::ranges::min_element(
                left, {}, [place = middle + way](const auto& each) { return each.second.distanceTo(place); });
            if (nearest == left.end())
                break;
            m_edges.note(edge, nearest->first);
            // Taken out, so that no edge is given to two.
            left.erase(nearest);
        }
        return m_isSound ? JoinedParts{m_edges.now, m_corners.now, m_goTogether} : JoinedParts();
    }

private:
    using Corners = std::vector<ShapeTables::Vertex>;
    // Pairs in both directions, with -1 for unknown. After note(2, 5), the same pair is accepted
    // again, but note(2, 6) and note(3, 5) are refused.
    struct Numbers {
        explicit Numbers(std::size_t count) : now(count, -1), before(count, -1) {}

        bool areKnown(int old, int other) const { return now[at(old)] == other && before[at(other)] == old; }
        bool note(int old, int other) // false: one of them is another one's
        {
            if (now[at(old)] >= 0 || before[at(other)] >= 0)
                return areKnown(old, other);
            now[at(old)] = other;
            before[at(other)] = old;
            return true;
        }
        std::vector<int> now, before;
    };

    using Middles = std::vector<std::pair<int, ZrGePoint3d>>;
    static Middles middlesOf(const Shape& shape, const std::vector<int>& known)
    {
        Middles middles;
        // Curves are only made for edges without a partner; seams are left out.
        for (int edge = 0; edge < std::ssize(known); ++edge)
            if (const auto curve = known[at(edge)] < 0 ? shape.edgeCurve(edge) : nullptr;
                curve && !shape.isSeam(edge)) {
                const ZrGeInterval range = curve->interval();
                middles.emplace_back(edge, curve->evalPoint(range.lowerBound() + range.length() / 2));
            }
        return middles;
    }

    static ZrGePoint3d centreOf(const Middles& middles)
    {
        ZrGeVector3d sum;
        for (const auto& [edge, middle] : middles)
            sum += middle.asVector();
        // With no middles the sum is zero, and dividing by at least 1 keeps it so.
        return ZrGePoint3d() + sum / std::max(1.0, static_cast<double>(middles.size()));
    }

    void findThoseThatStay(const Corners& before, const Corners& after, double width)
    {
        // Sorted by x, so that each corner is compared only with those in a narrow slice instead
        // of with all.
        std::multimap<double, int> byPlace;
        for (int corner = 0; corner < std::ssize(after); ++corner)
            byPlace.emplace(after[at(corner)].point.x, corner);
        for (int corner = 0; corner < std::ssize(before); ++corner) {
            const ZrGePoint3d& place = before[at(corner)].point;
            for (auto each = byPlace.lower_bound(place.x - width);
                 each != byPlace.end() && each->first <= place.x + width; ++each)
                if (after[at(each->second)].point.distanceTo(place) <= width &&
                    leadAlike(m_before[at(corner)], m_after[at(each->second)]))
                    noteCorner(corner, each->second);
        }
    }

    static std::pair<std::vector<int>, ZrDbExtents> unknownOf(const Corners& corners,
                                                              const std::vector<int>& known)
    {
        std::vector<int> unknown;
        ZrDbExtents box;
        for (int corner = 0; corner < std::ssize(known); ++corner)
            if (known[at(corner)] < 0) {
                unknown.push_back(corner);
                box.grow(corners[at(corner)].point);
            }
        return {unknown, box};
    }

    // From one box to the other.
    static ZrGeVector3d stretchOf(const ZrDbExtents& before, const ZrDbExtents& after, double width)
    {
        const ZrGeVector3d old = before.maxPoint() - before.minPoint(),
                           now = after.maxPoint() - after.minPoint();
        // A box that grows from 4 to 6 gives 1.5. One that is flat in a direction gives 1 there,
        // as dividing by next to nothing would throw the corners far away.
        const auto share = [=](double part, double whole) { return whole > width ? part / whole : 1; };
        return {share(now.x, old.x), share(now.y, old.y), share(now.z, old.z)};
    }

    // Such as a window within a wall, which nothing joins to what stays, or all of a solid that was
    // stretched.
    void findThoseThatMoveTogether(const Corners& before, const Corners& after, double width)
    {
        const auto [gone, boxBefore] = unknownOf(before, m_corners.now);
        const auto [left, boxNow] = unknownOf(after, m_corners.before);
        if (gone.empty() || left.empty())
            return;
        const ZrGeVector3d stretch = stretchOf(boxBefore, boxNow, width);
        const auto stretched = [&](const ZrGeVector3d& way) {
            return ZrGeVector3d(way.x * stretch.x, way.y * stretch.y, way.z * stretch.z);
        };
        // Pairs are only collected at first. One corner without a partner means that it wasn't a
        // common stretch, and then none of them may be noted.
        std::vector<std::pair<int, int>> pairs;
        for (const int old : gone) {
            // Places are measured from the lower corner of the box: with a stretch of 1.5, what
            // lay 2 from the old one is expected 3 from the new one.
            const ZrGePoint3d place =
                boxNow.minPoint() + stretched(before[at(old)].point - boxBefore.minPoint());
            Ways ways = m_before[at(old)];
            // An uneven stretch turns slanting edges, so their directions go along and get length
            // 1 again before they are compared.
            for (Way& way : ways)
                way.direction = stretched(way.direction).normal();
            const auto now = std::ranges::find_if(left, [&](int each) {
                return after[at(each)].point.distanceTo(place) <= width && leadAlike(ways, m_after[at(each)]);
            });
            if (now == left.end())
                return;
            pairs.emplace_back(old, *now);
        }
        for (const auto& [old, now] : pairs)
            noteCorner(old, now);
        m_goTogether = true;
    }

    // Where all sides of a solid lean now, no corner leads on as before.
    void findThoseThatHaveMovedLittle(const Corners& before, const Corners& after)
    {
        const auto nearestTo = [](const ZrGePoint3d& place, const Corners& corners) {
            const auto nearest = std::ranges::min_element(
                corners, {}, [&](const auto& each) { return each.point.distanceTo(place); });
            return static_cast<int>(nearest - corners.begin());
        };
        std::vector<int> now;
        for (int corner = 0; corner < std::ssize(before); ++corner) {
            now.push_back(nearestTo(before[at(corner)].point, after));
            // Both have to be nearest to each other, so no corner is taken twice, and as many
            // edges have to meet there. A single failure drops the attempt before anything is
            // noted.
            if (nearestTo(after[at(now.back())].point, before) != corner ||
                m_before[at(corner)].size() != m_after[at(now.back())].size())
                return;
        }
        for (int corner = 0; corner < std::ssize(before); ++corner)
            noteCorner(corner, now[at(corner)]);
    }

    // The order of the edges at a corner doesn't matter, but each needs a partner of its own.
    static bool leadAlike(const Ways& some, const Ways& others)
    {
        return std::ranges::is_permutation(some, others,
                                           [](const Way& a, const Way& b) { return a.isLike(b); });
    }

    void noteCorner(int old, int now)
    {
        // Asked before the pair is noted, as afterwards it would be known in any case. That way a
        // corner is queued once, however many edges lead to it.
        const bool isNew = !m_corners.areKnown(old, now);
        m_isSound = m_isSound && m_corners.note(old, now);
        if (isNew && m_isSound)
            m_known.push_back(old);
    }
    void note(const Way& old, const Way& now)
    {
        // After a contradiction nothing more is noted or queued, so the walk runs out.
        m_isSound = m_isSound && m_edges.note(old.edge, now.edge);
        noteCorner(old.corner, now.corner);
    }

    // Most edges run as before, however long they are now. Where one doesn't, it is the only one that is
    // left.
    void goOnFrom(int corner)
    {
        // A copy, from which matched ways are taken out, so that none is used twice.
        Ways others = m_after[at(m_corners.now[at(corner)])], turned;
        for (const Way& way : m_before[at(corner)])
            if (const auto same =
                    std::ranges::find_if(others, [&](const Way& other) { return way.isLike(other); });
                same != others.end()) {
                note(way, *same);
                others.erase(same);
            } else {
                turned.push_back(way);
            }
        // Of three edges at a corner, two may run as before, and then the third ones belong
        // together. With two turned edges it would be a guess, so they are left for other corners
        // or for parts() to settle.
        if (turned.size() == 1 && others.size() == 1)
            note(turned.front(), others.front());
    }

    const std::vector<Ways> m_before, m_after;
    Numbers m_edges, m_corners;
    std::vector<int> m_known; // corners from which to go on
    bool m_isSound = true, m_goTogether = false;
};

} // namespace

// With different numbers of corners, edges or faces no pairing can be complete, so the result is
// empty without a walk.
JoinedParts partsJoinedAlike(const Shape& before, const Shape& after, SlopesTell slopes)
{
    const ShapeTables &old = before.tables(), &now = after.tables();
    return old.vertices.size() == now.vertices.size() && old.edges.size() == now.edges.size() &&
                   old.faces.size() == now.faces.size()
               ? Walk(before, after, slopes).parts(before, after)
               : JoinedParts();
}

} // namespace zr
