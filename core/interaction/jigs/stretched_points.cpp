#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

#include "database/drawing_faces.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/area.h"
#include "geometry/samples.h"
#include "jigs/TransformDrag.h"
#include "requests/meant_places.h"
#include "selected/picking_record.h"
#include "selected/SSet.h"
#include "selection/shared_slopes.h"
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
    bool containEndsAndMiddle(const ZrGeCurve3d& curve) const
    {
        const ZrGeInterval range = curve.interval();
        return contain(curve.startPoint()) && contain(curve.endPoint()) &&
               contain(curve.evalPoint((range.lowerBound() + range.upperBound()) / 2));
    }
    bool containWhole(const ZrGeCurve3d& curve) const
    {
        if (!curve.interval().isBounded() || !containEndsAndMiddle(curve))
            return false;
        const ZrArray<ZrGePoint3d> places = zr::samplesOf(curve, unseen());
        for (int i = 1; i < places.length(); ++i)
            if (!contain(places[i]) || !containBetween(places[i - 1], places[i]))
                return false;
        return true;
    }

private:
    // Two places in them: the way may lead through a notch, or from one area into another.
    bool containBetween(const ZrGePoint3d& from, const ZrGePoint3d& to) const
    {
        if (from.distanceTo(to) <= unseen() ||
            std::ranges::any_of(m_areas, [&](const Area& area) { return area.containsBetween(from, to); }))
            return true;
        const ZrGePoint3d middle = from + (to - from) / 2;
        return contain(middle) && containBetween(from, middle) && containBetween(middle, to);
    }
    double unseen() const
    {
        constexpr double partOfPixel = 0.01;
        return std::ranges::min_element(m_areas, {}, &Area::pixel)->pixel() * partOfPixel;
    }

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
            const ZrGePoint2d place = seen(point);
            return zr::contains(m_outline, place) || isOnBorder(m_outline, place, m_border);
        }
        bool containsBetween(const ZrGePoint3d& from, const ZrGePoint3d& to) const
        {
            const ZrGePoint2d a = seen(from), b = seen(to);
            for (std::size_t i = 0; i < m_outline.size(); ++i)
                if (zr::doCross(a, b, m_outline[i], m_outline[(i + 1) % m_outline.size()]))
                    return false;
            return contains(from + (to - from) / 2);
        }
        double pixel() const { return m_viewport.scale().displayPerPixel; }

    private:
        ZrGePoint2d seen(const ZrGePoint3d& point) const
        {
            if (!m_right.isZeroLength())
                return {point.asVector().dotProduct(m_right), point.asVector().dotProduct(m_up)};
            const ZrGePoint3d place = m_viewport.cvwtd(point);
            return {place.x, place.y};
        }

        static constexpr double partOfPixel = 1e-3, rounded = 0.51;

        const ZrViewport& m_viewport;
        // Corners are typed as LIST tells them. A pixel may be some kilometers wide.
        const double m_border = std::min(pixel() * partOfPixel, shownStep() * rounded);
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
    return std::ranges::any_of(edges, [&](const auto& edge) { return !areas.containEndsAndMiddle(*edge); });
}

// Of something with a thickness a point goes along, too, where its upper end lies in the areas. The frame of
// a spline lies beside it, unseen: a curve that lies in the areas goes as a whole, wherever its points are.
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
        if (!areAll() && isWholeCurveInside(object)) {
            m_inside.clear();
            for (int i = 0; i < m_points.length(); ++i)
                m_inside.append(i);
        }
    }
    bool contain(const ZrGePoint3d& point) const
    {
        return m_areas.contain(point) ||
               (!m_toUpperEnd.isZeroLength() && m_areas.contain(point + m_toUpperEnd));
    }
    const ZrArray<int>& indexes() const { return m_inside; }
    bool areAll() const { return m_inside.length() == m_points.length(); }

private:
    bool isWholeCurveInside(const ZrDbEntity& object) const
    {
        const auto* const curve = ZrDbCurve::cast(&object);
        const std::unique_ptr<ZrGeCurve3d> course(curve ? curve->toGeCurve() : nullptr);
        return course && m_areas.containWhole(*course);
    }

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

void keepOnStretchedSlopes(SSet& objects)
{
    SharedSlopes slopes;
    for (const ent_id& each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        const std::optional<ZrGePlane> slope = entity ? slopeOf(*entity) : std::nullopt;
        if (slope && liesPartlyInItsAreas(*entity, each))
            slopes.add(*slope);
    }
    std::vector<std::pair<int, ent_id>> kept;
    for (auto each = objects.begin(); each != objects.end(); ++each) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each->entity);
        const ZrGeVector3d slope = entity ? slopes.below(*entity) : ZrGeVector3d();
        if (slope.isZeroLength() || isStretchedWhole(*each))
            continue;
        const auto record = std::make_shared<Selector>(*each->selector);
        record->slope = slope;
        kept.emplace_back(each.place(), *each).second.selector = record;
    }
    for (const auto& [place, entry] : kept)
        objects.write(place, entry);
}

static ZrGeVector3d wayOf(const ent_id& entry, const ZrGeVector3d& led)
{
    return entry.selector ? wayBeside(entry.selector->slope, led) : led;
}

struct LedPoint {
    ZrGePoint3d place;
    ZrGeVector3d way;
};

static std::vector<LedPoint> ledAlongSlopes(const SSet& objects, const ZrGeVector3d& led)
{
    std::vector<LedPoint> all;
    for (const ent_id& each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        const ZrGeVector3d way = wayOf(each, led);
        ZrArray<ZrGePoint3d> points;
        if (entity && !way.isEqualTo(led))
            entity->getStretchPoints(points);
        const StretchAreas areas(each.selector.get());
        for (const ZrGePoint3d& point : points)
            if (areas.contain(point))
                all.push_back({point, way});
    }
    return all;
}

// Posts and beams made of solids and blocks touch it with one of their sides.
static bool reaches(const ZrDbEntity& object, const ZrGePoint3d& place)
{
    constexpr double typed = 1e-3;
    if (ZrDbExtents box; ZrDbBlockReference::cast(&object) || zr::hasFaces(*object.isA()))
        return object.getGeomExtents(box) == Zorv::eOk &&
               ZrGeBoundBlock3d(box.box()).swell(typed).contains(place);
    ZrArray<ZrGePoint3d> ends;
    if (ZrDbCurve::cast(&object))
        object.getStretchPoints(ends);
    return std::ranges::any_of(ends, [&](const ZrGePoint3d& end) { return end.distanceTo(place) <= typed; });
}

bool partOnSlopes(const SSet& objects, const ZrGeVector3d& led)
{
    const std::vector<LedPoint> slid = ledAlongSlopes(objects, led);
    if (slid.empty())
        return false;
    for (const ent_id& each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        const ZrGeVector3d way = wayOf(each, led);
        const auto leaves = [&](const LedPoint& point) {
            return !point.way.isEqualTo(way) && reaches(*entity, point.place);
        };
        if (entity && std::ranges::any_of(slid, leaves))
            return true;
    }
    return false;
}

void stretchSelectedPoints(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix)
{
    const StretchAreas areas(entry.selector.get());
    if (areas.isEmpty())
        return takeSelected(object, entry, matrix);
    const PointsInside inside(object, areas);
    if (inside.indexes().isEmpty())
        return;
    const ZrGeVector3d way = wayOf(entry, matrix.translation());
    if (inside.areAll())
        return takeWhole(object, entry, ZrGeMatrix3d::translation(way));
    if (!turnWithCorners(object, inside.indexes(), matrix))
        object.moveStretchPointsAt(inside.indexes(), wayOnSlope(object, way));
    stretchXData(
        object, [&](const ZrGePoint3d& point) { return inside.contain(point); }, way);
}
