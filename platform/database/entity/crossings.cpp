// Where two entities cross: the edges of one with those of the other that are near.
#include <algorithm>
#include <cmath>
#include <numeric>

#include "database/crossings.h"
#include "geometry/intersect.h"

namespace
{

constexpr double endless = HUGE_VAL;
} // namespace

// The edges of one entity, sorted along X: of the long polyline that is crossed, only a few are looked at.
class EntityCrossings::Edges
{
public:
    // Seen along Z, what lies above one another is near too; along other directions everything may be.
    Edges(std::vector<std::unique_ptr<ZrGeCurve3d>> curves, const ZrGePlane* plane)
        : m_curves(std::move(curves))
    {
        // Boxes lie along the world axes, so they can stand for a view only along Z. For a slanted
        // plane each box stays endless and no pair is ruled out.
        const bool isFlat = plane && plane->normal().isParallelTo(ZrGeVector3d::kZAxis);
        for (const auto& curve : m_curves) {
            const bool bounded = curve->interval().isBounded() && (!plane || isFlat);
            // Swelling by the point tolerance keeps edges that meet only within that tolerance
            // from being dropped by the box test.
            const ZrGeBoundBlock3d box =
                bounded ? curve->orthoBoundBlock().swell(ZrGeContext::gTol.equalPoint()) : ZrGeBoundBlock3d();
            Box flat{{-endless, -endless, -endless}, {endless, endless, endless}};
            // With a plane only X and Y are narrowed. Z stays endless, so edges at heights 0 and
            // 50 still count as near when seen from above.
            for (int i = 0; bounded && i < (plane ? 2 : 3); ++i) {
                flat.low[i] = box.minPoint()[i];
                flat.high[i] = box.maxPoint()[i];
            }
            m_boxes.push_back(flat);
        }
        // Indices are sorted instead of curves, so m_curves and m_boxes stay in step and the
        // number given to visit fits operator[].
        m_order.resize(m_curves.size());
        std::iota(m_order.begin(), m_order.end(), std::size_t{0});
        std::sort(m_order.begin(), m_order.end(),
                  [this](std::size_t a, std::size_t b) { return m_boxes[a].low[0] < m_boxes[b].low[0]; });
        // The running maximum never falls, even where the high ends do: X ranges 0 to 10, 2 to 3
        // and 4 to 5 give 10, 10, 10. The binary search in forEachNear depends on that.
        double reach = -endless;
        for (const std::size_t i : m_order)
            m_reach.push_back(reach = std::max(reach, m_boxes[i].high[0]));
    }

    std::size_t count() const { return m_curves.size(); }
    const ZrGeCurve3d& operator[](std::size_t i) const { return *m_curves[i]; }

    // visit(j) for the edges whose boxes touch that of edge i of the others.
    template <class Visit> void forEachNear(const Edges& others, std::size_t i, const Visit& visit) const
    {
        const Box& box = others.m_boxes[i];
        // All edges before this position end left of the box. With the ranges 0 to 10, 2 to 3 and
        // 4 to 5, a box from 6 to 7 starts at position 0 because the long edge spans it; touches()
        // then turns down the other two.
        const auto first = std::lower_bound(m_reach.begin(), m_reach.end(), box.low[0]) - m_reach.begin();
        for (auto n = static_cast<std::size_t>(first); n < count(); ++n) {
            const Box& own = m_boxes[m_order[n]];
            // The low X values only rise from here, so no later edge can touch.
            if (own.low[0] > box.high[0])
                break;
            if (own.touches(box))
                visit(m_order[n]);
        }
    }

private:
    struct Box {
        double low[3], high[3];
        bool touches(const Box& other) const
        {
            for (int i = 0; i < 3; ++i)
                if (low[i] > other.high[i] || other.low[i] > high[i])
                    return false;
            return true;
        }
    };

    std::vector<std::unique_ptr<ZrGeCurve3d>> m_curves;
    std::vector<Box> m_boxes;
    std::vector<std::size_t> m_order; // by the low X
    std::vector<double> m_reach;      // the highest X up to there
};

namespace
{

// Corners belong to two edges, but are one crossing. These follow each other, or are the first and the last.
class Crossings
{
public:
    explicit Crossings(ZrArray<ZrGePoint3d>& points) : m_points(points), m_known(points.length()) {}

    // Call this for each edge before its points, even if it has none, because the ranges move on
    // one edge at a time. With 3 points known, two found on edge 0 and one on edge 1, edge 2
    // begins with m_firstEnd 5, m_before 5 and m_current 6.
    void beginEdge()
    {
        if (++m_edge == 1)
            m_firstEnd = m_points.length();
        m_before = m_current;
        m_current = m_points.length();
    }
    void add(const ZrGePoint3d& point)
    {
        // From the third edge on, a point is compared with those of the first edge, the previous
        // edge and its own. A place met again by an edge further along is therefore listed twice,
        // and points the caller already had are not compared.
        if (!has(m_known, m_edge > 1 ? m_firstEnd : m_points.length(), point) &&
            !has(m_before, m_points.length(), point))
            m_points.append(point);
    }

private:
    bool has(int from, int to, const ZrGePoint3d& point) const
    {
        const double allowed = ZrGeContext::gTol.computed(point.asVector().length()) * 4;
        for (int i = from; i < to; ++i)
            if (m_points[i].distanceTo(point) <= allowed)
                return true;
        return false;
    }

    ZrArray<ZrGePoint3d>& m_points;
    int m_known, m_firstEnd = m_known, m_before = m_known, m_current = m_known, m_edge = -1;
};

} // namespace

EntityCrossings::EntityCrossings(std::vector<std::unique_ptr<ZrGeCurve3d>> edges, const ZrGePlane* plane)
    : m_edges(std::make_unique<Edges>(std::move(edges), plane)),
      m_plane(plane ? std::optional(*plane) : std::nullopt)
{
}
// Defined here because unique_ptr must see the whole of Edges to delete it.
EntityCrossings::~EntityCrossings() = default;

void EntityCrossings::add(std::vector<std::unique_ptr<ZrGeCurve3d>> others,
                          ZrArray<ZrGePoint3d>& points) const
{
    // Both sides get the same plane, so that their boxes are flattened alike and can be compared.
    const Edges &mine = *m_edges, theirs(std::move(others), m_plane ? &*m_plane : nullptr);
    Crossings found(points);
    for (std::size_t i = 0; i < mine.count(); ++i) {
        found.beginEdge();
        theirs.forEachNear(mine, i, [&](std::size_t j) {
            const ZrGeCurveCurveInt3d crossings =
                m_plane ? ZrGeCurveCurveInt3d(mine[i], theirs[j], m_plane->normal())
                        : ZrGeCurveCurveInt3d(mine[i], theirs[j]);
            for (int n = 0; n < crossings.numIntPoints(); ++n)
                found.add(crossings.intPoint(n));
        });
    }
}

Zorv::ErrorStatus ZrDbEntity::subIntersectWith(const ZrDbEntity* other, ZrDb::Intersect kind,
                                               const ZrGePlane* plane, ZrArray<ZrGePoint3d>& points,
                                               long long, long long) const
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> own, others;
    // The bits of kind decide for each entity separately whether extended edges are asked for. If
    // either side fails, its status is returned and points stays as it was.
    Zorv::ErrorStatus status = subGetEdges(kind & ZrDb::kExtendFirst, own);
    if (status == Zorv::eOk)
        status = other->subGetEdges(kind & ZrDb::kExtendSecond, others);
    if (status == Zorv::eOk)
        EntityCrossings(std::move(own), plane).add(std::move(others), points);
    return status;
}
