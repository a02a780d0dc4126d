// Where two entities cross: every edge of one with every edge of the other.
#include "database/ZrDbEntity.h"
#include "geometry/intersect.h"

namespace
{

class Edges
{
public:
    explicit Edges(std::vector<std::unique_ptr<ZrGeCurve3d>> curves) : m_curves(std::move(curves))
    {
        for (const auto& curve : m_curves)
            m_boxes.push_back(curve->interval().isBounded()
                                  ? curve->orthoBoundBlock().swell(ZrGeContext::gTol.equalPoint())
                                  : ZrGeBoundBlock3d());
    }

    std::size_t count() const { return m_curves.size(); }
    const ZrGeCurve3d& operator[](std::size_t i) const { return *m_curves[i]; }
    bool areApart(std::size_t i, const Edges& others, std::size_t j) const // endless ones never are
    {
        return !m_boxes[i].isEmpty() && !others.m_boxes[j].isEmpty() &&
               m_boxes[i].isDisjoint(others.m_boxes[j]);
    }

private:
    std::vector<std::unique_ptr<ZrGeCurve3d>> m_curves;
    std::vector<ZrGeBoundBlock3d> m_boxes;
};

// Corners belong to two edges, but are one crossing.
void append(ZrArray<ZrGePoint3d>& points, int known, const ZrGePoint3d& point)
{
    const double allowed = ZrGeContext::gTol.computed(point.asVector().length()) * 4;
    for (int i = known; i < points.length(); ++i)
        if (points[i].distanceTo(point) <= allowed)
            return;
    points.append(point);
}

} // namespace

Zorv::ErrorStatus ZrDbEntity::subIntersectWith(const ZrDbEntity* other, ZrDb::Intersect kind,
                                               const ZrGePlane* plane, ZrArray<ZrGePoint3d>& points,
                                               long long, long long) const
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> own, others;
    Zorv::ErrorStatus status = subGetEdges(kind & ZrDb::kExtendFirst, own);
    if (status == Zorv::eOk)
        status = other->subGetEdges(kind & ZrDb::kExtendSecond, others);
    if (status != Zorv::eOk)
        return status;
    const Edges mine(std::move(own)), theirs(std::move(others));
    const int known = points.length();
    for (std::size_t i = 0; i < mine.count(); ++i)
        for (std::size_t j = 0; j < theirs.count(); ++j) {
            if (!plane && mine.areApart(i, theirs, j))
                continue;
            const ZrGeCurveCurveInt3d crossings =
                plane ? ZrGeCurveCurveInt3d(mine[i], theirs[j], plane->normal())
                      : ZrGeCurveCurveInt3d(mine[i], theirs[j]);
            for (int n = 0; n < crossings.numIntPoints(); ++n)
                append(points, known, crossings.intPoint(n));
        }
    return Zorv::eOk;
}
