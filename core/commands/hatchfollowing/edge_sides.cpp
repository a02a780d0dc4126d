#include "hatchfollowing/edge_sides.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/curves3d.h"
#include "geometry/samples.h"
#include "hatch/compared_areas.h"
#include "hatch/edge_places.h"
#include "hatch/gone_edges.h"
#include "hatchfollowing/edges_beyond_change.h"
#include "hatchfollowing/ground_behind.h"
#include "modeler/region.h"

namespace
{

using Part = ZrDbImpHatch::Part;

// An edge of an area before the change, and where its surroundings are now. As seen along a normal.
class ChangedEdge
{
public:
    ChangedEdge(ZrDbObjectId id, const BoundaryChange& change, const ZrGeVector3d& normal, double width)
        : m_now(id), m_edge(id, normal, width), m_before(change.before), m_move(change.move),
          m_normal(normal), m_toPlane(ZrGeMatrix3d::worldToPlane(normal)), m_width(width)
    {
        if (m_now && m_before)
            m_shapes.push_back({Shape(m_before->toGeCurve()), Shape(m_now->toGeCurve())});
        else if (!m_now && change.edges) // a curve without a place before is one that parted the area
            addEdgesOf(id, change);
    }
    // Nothing else has moved with it: if it stands as before, but shows its other face, its room stays where
    // it is.
    void isAlone()
    {
        if (m_now && m_move && showsOtherFace())
            m_wayAside = -1;
    }

    // As a bed in its corner does, and no partition.
    bool shutsOffGroundOf(const Part& area) const
    {
        return m_before && !groundBehind(area.loops, [&](ZrGePoint2d place) {
                                return isSeenOn(*m_before, m_toPlane, place, 2 * m_width);
                            }).empty();
    }

    // Of a place beside one of its points: it stays on the same side. Nothing: the point isn't one of its, or
    // is still one, so that the edge has moved along itself, was cut or extended.
    std::optional<ZrGePoint3d> beside(const ZrGePoint3d& point, const ZrGeVector3d& aside) const
    {
        const ZrGePoint3d there = m_move ? *m_move * point : point;
        if (isThere(point) && isThere(point + (there - point) / 2)) // else its other side has come there
            return {};
        if (m_move)
            return isThere(there) ? std::optional(*m_move * (point + aside * m_wayAside)) : std::nullopt;
        ZrGePoint3d place;
        ZrGeVector3d before, now;
        if (!findShare(point, place, before, now))
            return {};
        const ZrGeVector3d left = m_normal.crossProduct(now).normal() * aside.length();
        return place + (m_normal.crossProduct(before).dotProduct(aside) > 0 ? left : -left);
    }

private:
    // Mirrored or turned round between its ends, which may have been pushed aside. Not if it was turned about
    // one of them, which leaves its room on the side that it came from.
    bool showsOtherFace() const
    {
        ZrGePoint3d start, end;
        if (m_now->getStartPoint(start) != Zorv::eOk || m_now->getEndPoint(end) != Zorv::eOk)
            return false;
        const ZrGeMatrix3d& move = *m_move;
        const ZrGePoint3d startBefore = move.inverse() * start, endBefore = move.inverse() * end;
        const ZrGeVector3d chord = endBefore - startBefore, aside = m_normal.crossProduct(chord),
                           shift = ((start - startBefore) + (end - endBefore)) / 2;
        const auto isAlongChord = [&](const ZrGeVector3d& way) {
            return chord.crossProduct(way).length() <= m_width * chord.length();
        };
        const bool hasMovedAlongItself = shift.length() > m_width && isAlongChord(shift);
        return chord.length() > m_width && isAlongChord(end - start) && !hasMovedAlongItself &&
               aside.dotProduct(move * aside) < 0;
    }

    bool isThere(const ZrGePoint3d& point) const
    {
        const ZrGePoint3d flat = m_toPlane * point;
        return m_edge.holds({flat.x, flat.y});
    }

    void addEdgesOf(ZrDbObjectId id, const BoundaryChange& change)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        if (entity && !ZrDbRegion::cast(entity))
            for (zr::FollowedEdge& edge : edgesBeyondChange(*entity, change))
                m_shapes.push_back({std::move(edge.before), std::move(edge.after)});
    }

    // The same share of the curve, as it was and as it is, and its directions there.
    bool findShare(const ZrGePoint3d& point, ZrGePoint3d& place, ZrGeVector3d& before,
                   ZrGeVector3d& now) const
    {
        for (const auto& [then, since] : m_shapes) {
            const auto share = then && since ? sameShareOf(*then, point, m_normal, *since) : std::nullopt;
            if (!share || m_normal.crossProduct(then->evalPoint(share->param) - point).length() > m_width)
                continue;
            before = then->derivative(share->param, 1);
            place = since->evalPoint(share->paramOfOther);
            now = since->derivative(share->paramOfOther, 1);
            return true;
        }
        return false;
    }

    using Shape = std::unique_ptr<ZrGeCurve3d>;
    struct Shapes {
        Shape before, now;
    };

    const ZrDbObjectPointer<ZrDbCurve> m_now; // null: it is no single curve, such as a block
    const EdgeNow m_edge;
    const std::shared_ptr<const ZrDbCurve> m_before;
    std::vector<Shapes> m_shapes;
    std::optional<ZrGeMatrix3d> m_move;
    const ZrGeVector3d m_normal;
    const ZrGeMatrix3d m_toPlane;
    const double m_width;
    int m_wayAside = 1;
};

struct Inside {
    ZrGePoint3d edge;
    ZrGeVector3d aside; // from there into the area
};

std::vector<Inside> placesAlongEdges(const Part& part, const ZrGeMatrix3d& toWorld)
{
    constexpr int count = 100;
    const double width = outlineWidth * sizeOf(part), inwards = 10 * width;
    const FilledPlaces area(part.loops, width / 4);
    std::vector<Inside> places;
    for (const auto& [place, along] : samplesAlong(part.loops.front().outline(width / 4), count))
        for (const double way : {inwards, -inwards})
            if (const ZrGeVector2d aside = along.normal().perpVector() * way; area.holds(place + aside))
                places.push_back({toWorld * ZrGePoint3d(place.x, place.y, 0),
                                  toWorld * ZrGeVector3d(aside.x, aside.y, 0)});
    return places;
}

// A region before the change, and the area of a hatch on one side of its outline.
class ChangedRegion
{
public:
    ChangedRegion(const zr::SharedEdges& before, const ZrGeMatrix3d& toPlane, const Part& part)
        : m_width(outlineWidth * sizeOf(part)), m_area(part.loops, m_width / 4),
          m_before(areaWithin(*before, toPlane, m_width / 4))
    {
    }

    // Along its outline as it is now, wherever the area has been there.
    void addSides(const std::vector<ZrDbHatchLoop>& now, const std::vector<ZrGePoint2d>& area,
                  Sides& sides) const
    {
        constexpr int count = 100;
        const auto within = std::ranges::count_if(area, [&](auto place) { return m_before.contains(place); });
        const bool isWithin = 2 * within > std::ssize(area);
        const FilledPlaces region(now, m_width / 4);
        for (const ZrDbHatchLoop& loop : now)
            for (const auto& [place, along] : samplesAlong(loop.outline(m_width / 4), count))
                for (const double way : {m_width, -m_width}) {
                    const ZrGeVector2d aside = along.normal().perpVector() * way;
                    if (region.holds(place + aside) == isWithin && region.holds(place - aside) != isWithin &&
                        m_area.holds(place + aside)) {
                        sides.inside.push_back(place + aside);
                        sides.outside.push_back(place - aside);
                    }
                }
    }

private:
    // Its edges come in any order. Each is led to the same point and back: what these ways enclose cancels
    // out.
    static IndexedOutline areaWithin(const std::vector<std::unique_ptr<ZrGeCurve3d>>& edges,
                                     const ZrGeMatrix3d& toPlane, double fineness)
    {
        Outline all;
        for (const auto& edge : edges) {
            for (const ZrGePoint3d& each : zr::samplesOf(*edge, fineness)) {
                const ZrGePoint3d place = toPlane * each;
                all.emplace_back(place.x, place.y);
            }
            all.push_back(all.front());
        }
        return IndexedOutline(std::move(all));
    }

    const double m_width;
    const FilledPlaces m_area;
    const IndexedOutline m_before;
};

// Edges that have moved together show on which side their room is; one alone may not.
bool hasMovedAlone(ZrDbObjectId id, const Part& before, const ChangedBoundary& changed)
{
    const std::optional<ZrGeMatrix3d>& move = changed.find(id)->second.move;
    return move && std::ranges::none_of(before.loops.front().sources, [&](ZrDbObjectId other) {
               const auto known = changed.find(other);
               return other != id && known != changed.end() && known->second.move &&
                      known->second.move->isEqualTo(*move);
           });
}

} // namespace

double Sides::shareOf(const Outline& area) const
{
    const IndexedOutline indexed(area);
    const auto isIn = [&](ZrGePoint2d place) { return indexed.contains(place); };
    const auto held = std::ranges::count_if(inside, isIn) - std::ranges::count_if(outside, isIn);
    return inside.empty() ? 0 : static_cast<double>(held) / static_cast<double>(inside.size());
}

Sides sidesOfChangedEdges(const Part& before, const ChangedBoundary& changed, const ZrGeVector3d& normal)
{
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    const auto flat = [&](const ZrGePoint3d& place) {
        const ZrGePoint3d inPlane = toPlane * place;
        return ZrGePoint2d(inPlane.x, inPlane.y);
    };
    const std::vector<Inside> all = placesAlongEdges(before, toPlane.inverse());
    std::vector<ZrGePoint2d> area;
    for (const auto& [edge, aside] : all)
        area.push_back(flat(edge + aside));
    Sides sides;
    for (const ZrDbObjectId id : before.loops.front().sources) {
        if (!changed.contains(id))
            continue;
        const ZrDbObjectPointer<ZrDbRegion> region(changed.find(id)->second.edges ? id : ZrDbObjectId());
        std::vector<ZrDbHatchLoop> outlines;
        if (region && zr::joinIntoLoops({region.object()}, normal, outlines) == Zorv::eOk)
            ChangedRegion(changed.find(id)->second.edges, toPlane, before).addSides(outlines, area, sides);
        ChangedEdge object(id, changed.find(id)->second, normal, outlineWidth * sizeOf(before));
        if (hasMovedAlone(id, before, changed) && !object.shutsOffGroundOf(before))
            object.isAlone();
        for (const auto& [edge, aside] : all)
            if (const auto inside = object.beside(edge, aside), outside = object.beside(edge, -aside);
                inside && outside) {
                sides.inside.push_back(flat(*inside));
                sides.outside.push_back(flat(*outside));
            }
    }
    return sides;
}
