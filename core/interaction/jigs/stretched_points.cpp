/*
 * Moves those points of an object that lie in the crossing areas it was selected with.
 * StretchAreas collects the areas from the chain of selectors, and PointsInside tests the stretch
 * points against them. Depending on the outcome the object is left alone, moved as a whole or
 * moved in part. Areas and points refer to the selection entry and the viewports without copying,
 * so they are built for one call and dropped.
 */
#include <algorithm>
#include <cmath>
#include <functional>

#include "database/group_lists.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/area.h"
#include "jigs/TransformDrag.h"
#include "requests/meant_places.h"
#include "selected/picking_record.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

// Corners are often snapped to the very points that are to move, so the border belongs to the window.
static bool isOnBorder(const std::vector<ZrGePoint2d>& outline, const ZrGePoint2d& point, double tolerance)
{
    for (std::size_t i = 0; i < outline.size(); ++i) {
        // The remainder closes the outline: with four corners the last edge runs from 3 back to 0.
        const ZrGePoint2d &from = outline[i], &to = outline[(i + 1) % outline.size()];
        const ZrGeVector2d way = to - from;
        // The share tells where on the edge the nearest place lies. For an edge from (0,0) to
        // (10,0) and a point at (12,0) it is 1.2, held to 1, so the distance is 2. An edge without
        // length would divide by zero and counts as its first corner.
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
        // The type is tested first, since only items of that type hold a point.
        if (item->restype != position || !isInside({place[0], place[1], place[2]}))
            continue;
        isAny = true;
        for (int i = 0; i < 3; ++i)
            place[i] += way[i];
    }
    // Written back only if something has moved.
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
            // One pick that isn't a crossing, or whose viewport is gone, discards all areas. The
            // object then counts as selected whole, just as without any selector.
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
    class Area
    {
    public:
        Area(const Selector& pick, const ZrViewport& viewport) : m_outline(pick.outline), m_viewport(viewport)
        {
        }
        bool contains(const ZrGePoint3d& point) const
        {
            // The outline is in display coordinates of its own viewport, so the point is brought
            // there and its depth ignored.
            const ZrGePoint3d place = m_viewport.cvwtd(point);
            const ZrGePoint2d seen(place.x, place.y);
            return zr::contains(m_outline, seen) || isOnBorder(m_outline, seen, m_border);
        }

    private:
        static constexpr double partOfPixel = 1e-3, rounded = 0.51;

        const std::vector<ZrGePoint2d>& m_outline;
        const ZrViewport& m_viewport;
        // Corners are typed as LIST tells them. A pixel may be some kilometers wide.
        const double m_border =
            std::min(m_viewport.scale().displayPerPixel * partOfPixel, shownStep() * rounded);
    };
    std::vector<Area> m_areas;
};

// Of something with a thickness a point goes along, too, where its upper end lies in the areas.
class PointsInside
{
public:
    PointsInside(const ZrDbEntity& object, const StretchAreas& areas) : m_areas(areas)
    {
        // Has to be set before the loop below, as contain looks at it. Without an extrusion only
        // the point itself is tested.
        if (const ZrDbExtrusion* const extrusion = object.impEntity()->extrusion())
            m_toUpperEnd = extrusion->normal() * extrusion->thickness();
        ZrArray<ZrGePoint3d> points;
        object.getStretchPoints(points);
        for (int i = 0; i < points.length(); ++i)
            if (contain(points[i]))
                m_inside.append(i);
        // Also true for an object without any stretch points, 0 of 0, so callers have to ask for
        // empty indexes first.
        m_areAll = m_inside.length() == points.length();
    }
    bool contain(const ZrGePoint3d& point) const
    {
        return m_areas.contain(point) ||
               (!m_toUpperEnd.isZeroLength() && m_areas.contain(point + m_toUpperEnd));
    }
    const ZrArray<int>& indexes() const { return m_inside; }
    bool areAll() const { return m_areAll; }

private:
    const StretchAreas& m_areas;
    ZrGeVector3d m_toUpperEnd;
    ZrArray<int> m_inside;
    bool m_areAll = false;
};

bool isStretchedWhole(const ent_id& entry)
{
    return StretchAreas(entry.selector.get()).isEmpty();
}

bool isReachedByStretch(const ZrDbEntity& object, const ent_id& entry)
{
    const StretchAreas areas(entry.selector.get());
    // Without areas the object moves whole, so it is reached in any case.
    return areas.isEmpty() || !PointsInside(object, areas).indexes().isEmpty();
}

void stretchSelectedPoints(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix)
{
    const StretchAreas areas(entry.selector.get());
    if (areas.isEmpty())
        return takeSelected(object, entry, matrix);
    const PointsInside inside(object, areas);
    // Comes before the test for all points, which an object without points would pass.
    if (inside.indexes().isEmpty())
        return;
    // With all points inside nothing is distorted, so the full matrix can be applied, not just its
    // translation.
    if (inside.areAll())
        return takeWhole(object, entry, matrix);
    // Single points can only be shifted, so nothing but the translation of the matrix counts from
    // here on.
    object.moveStretchPointsAt(inside.indexes(), matrix.translation());
    stretchXData(
        object, [&](const ZrGePoint3d& point) { return inside.contain(point); }, matrix.translation());
}
