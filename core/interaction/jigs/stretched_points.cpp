#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/area.h"
#include "jigs/TransformDrag.h"
#include "selected/picking_record.h"
#include "selected/SSet.h"
#include "selection/turned_outlines.h"
#include "selection/ways_on_slopes.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

// Corners are often snapped to the very points that are to move, so the border belongs to the window.
static bool isOnBorder(const std::vector<ZrGePoint2d>& outline, const ZrGePoint2d& point, double tolerance)
{
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const ZrGePoint2d &from = outline[i], &to = outline[(i + 1) % outline.size()];
        const ZrGeVector2d way = to - from;
        const double share =
            way.isZeroLength() ? 0 : std::clamp((point - from).dotProduct(way) / way.lengthSqrd(), 0.0, 1.0);
        if (point.distanceTo(from + way * share) <= tolerance)
            return true;
    }
    return false;
}

// Places among its extended data, too.
static void stretchXData(ZrDbEntity& object, const std::function<bool(const ZrGePoint3d&)>& isInside,
                         const ZrGeVector3d& way)
{
    constexpr short position = 1011;
    const ValueList list(object.xData());
    bool isAny = false;
    for (resbuf* item = list.get(); item; item = item->next) {
        double* const place = item->value.pointValue;
        if (item->restype != position || !isInside({place[0], place[1], place[2]}))
            continue;
        isAny = true;
        for (int i = 0; i < 3; ++i)
            place[i] += way[i];
    }
    if (isAny)
        object.setXData(list.get());
}

// The areas that an object was selected with, as they were seen. None: it was picked in another way, too.
class StretchAreas
{
public:
    explicit StretchAreas(const Selector* selector)
    {
        for (; selector; selector = selector->earlier.get()) {
            const Selector& pick = selector->pick();
            const ZrViewport* const viewport =
                pick.type() == Selector::Crossing ? findvport(pick.viewport) : nullptr;
            if (!viewport) {
                m_areas.clear();
                return;
            }
            m_areas.emplace_back(pick, *viewport);
        }
    }
    bool isEmpty() const { return m_areas.empty(); }
    bool contain(const ZrGePoint3d& point) const
    {
        return std::ranges::any_of(m_areas, [&](const Area& area) { return area.contains(point); });
    }

private:
    // Seen as it was when the user drew it, though the view may have turned since.
    class Area
    {
    public:
        Area(const Selector& pick, const ZrViewport& viewport) : m_viewport(viewport), m_outline(pick.outline)
        {
            if (viewport.projection().isPerspective() || pick.points.empty())
                return;
            m_right = pick.points[0].direction.perpVector().normal();
            m_up = pick.points[0].direction.normal().crossProduct(m_right);
            m_outline.clear();
            for (const SelectorPoint& corner : pick.points)
                m_outline.push_back(seen(corner.flat));
        }
        bool contains(const ZrGePoint3d& point) const
        {
            constexpr double partOfPixel = 1e-3;
            const ZrGePoint2d place = seen(point);
            return zr::contains(m_outline, place) ||
                   isOnBorder(m_outline, place, m_viewport.scale().displayPerPixel * partOfPixel);
        }

    private:
        ZrGePoint2d seen(const ZrGePoint3d& point) const
        {
            if (!m_right.isZeroLength())
                return {point.asVector().dotProduct(m_right), point.asVector().dotProduct(m_up)};
            const ZrGePoint3d place = m_viewport.cvwtd(point);
            return {place.x, place.y};
        }

        const ZrViewport& m_viewport;
        std::vector<ZrGePoint2d> m_outline;
        ZrGeVector3d m_right, m_up; // zero: as the viewport sees it
    };
    std::vector<Area> m_areas;
};

bool liesPartlyInItsAreas(const ZrDbEntity& object, const ent_id& entry)
{
    const StretchAreas areas(entry.selector.get());
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    if (areas.isEmpty() || object.getEdges(edges) != Zorv::eOk)
        return false;
    return std::ranges::any_of(edges, [&](const auto& edge) {
        const ZrGeInterval range = edge->interval();
        const double middle = (range.lowerBound() + range.upperBound()) / 2;
        return !areas.contain(edge->startPoint()) || !areas.contain(edge->evalPoint(middle)) ||
               !areas.contain(edge->endPoint());
    });
}

// Of something with a thickness a point goes along, too, where its upper end lies in the areas.
class PointsInside
{
public:
    PointsInside(const ZrDbEntity& object, const StretchAreas& areas) : m_areas(areas)
    {
        if (const ZrDbExtrusion* const extrusion = object.impEntity()->extrusion())
            m_toUpperEnd = extrusion->normal() * extrusion->thickness();
        object.getStretchPoints(m_points);
        for (int i = 0; i < m_points.length(); ++i)
            if (contain(m_points[i]))
                m_inside.append(i);
    }
    bool contain(const ZrGePoint3d& point) const
    {
        return m_areas.contain(point) ||
               (!m_toUpperEnd.isZeroLength() && m_areas.contain(point + m_toUpperEnd));
    }
    const ZrArray<int>& indexes() const { return m_inside; }
    bool areAll() const { return m_inside.length() == m_points.length(); }

private:
    const StretchAreas& m_areas;
    ZrGeVector3d m_toUpperEnd;
    ZrArray<ZrGePoint3d> m_points;
    ZrArray<int> m_inside;
};

bool isStretchedWhole(const ent_id& entry)
{
    return StretchAreas(entry.selector.get()).isEmpty();
}

bool isReachedByStretch(const ZrDbEntity& object, const ent_id& entry)
{
    const StretchAreas areas(entry.selector.get());
    return areas.isEmpty() || !PointsInside(object, areas).indexes().isEmpty();
}

static std::vector<ZrGePlane> stretchedSlopes(const SSet& objects)
{
    std::vector<ZrGePlane> slopes;
    for (const ent_id& each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        const std::optional<ZrGePlane> slope = entity ? slopeOf(*entity) : std::nullopt;
        const auto isSame = [&](const ZrGePlane& other) { return other.isCoplanarTo(*slope); };
        if (slope && std::ranges::none_of(slopes, isSame) && liesPartlyInItsAreas(*entity, each))
            slopes.push_back(*slope);
    }
    return slopes;
}

void keepOnStretchedSlopes(SSet& objects)
{
    const std::vector<ZrGePlane> slopes = stretchedSlopes(objects);
    std::vector<std::pair<int, ent_id>> kept;
    for (auto each = objects.begin(); !slopes.empty() && each != objects.end(); ++each) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each->entity);
        const auto isBelow = [&](const ZrGePlane& slope) { return liesOn(slope, *entity); };
        if (!entity || isStretchedWhole(*each) || std::ranges::count_if(slopes, isBelow) != 1)
            continue; // an edge between two slopes can't stay on both
        const auto record = std::make_shared<Selector>(*each->selector);
        record->slope = std::ranges::find_if(slopes, isBelow)->normal();
        kept.emplace_back(each.place(), *each).second.selector = record;
    }
    for (const auto& [place, entry] : kept)
        objects.write(place, entry);
}

void stretchSelectedPoints(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix)
{
    const StretchAreas areas(entry.selector.get());
    if (areas.isEmpty())
        return takeWhole(object, entry, matrix);
    const PointsInside inside(object, areas);
    if (inside.indexes().isEmpty())
        return;
    if (!inside.areAll() && turnWithCorners(object, inside.indexes(), matrix))
        return;
    const ZrGeVector3d& slope = entry.selector->slope;
    const ZrGeVector3d way =
        slope.isZeroLength() ? matrix.translation() : wayOnSlope(slope, matrix.translation());
    if (inside.areAll())
        return takeWhole(object, entry, ZrGeMatrix3d::translation(way));
    object.moveStretchPointsAt(inside.indexes(), wayOnSlope(object, way));
    stretchXData(
        object, [&](const ZrGePoint3d& point) { return inside.contain(point); }, way);
}
