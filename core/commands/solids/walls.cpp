/*
 * Builds the outline of a wall from a flat path and raises it to a solid. Wall::footprint chooses
 * the way: a closed path, or an open polyline that ends at its start, becomes a ring between its
 * two sides, while any other open path has its two offset curves joined by lines at the ends.
 * Wall::along extrudes that area. Wall::crossesItself repeats the tests on the path and its sides
 * to tell this reason for a failure from others.
 */
#include "solids/walls.h"

#include <algorithm>
#include <vector>

#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "drawing/new_curves.h"
#include "geometry/intersect.h"
#include "hatch/hatch_band.h"
#include "solids/areas.h"
#include "solids/solid_making.h"

namespace
{
using Region = std::unique_ptr<ZrDbRegion>;

bool meetsItself(const ZrDbCurve& curve)
{
    const std::unique_ptr<ZrGeCurve3d> shape(curve.toGeCurve());
    // A curve whose geometry can't be had counts as meeting itself, so no wall is made from it.
    return !shape || !selfCrossings(*shape).empty();
}

// Of the wall's sides, outside of a counter-clockwise path.
struct Distances {
    // For a width of 4 the offsets are 0 and 4 with Left, -4 and 0 with Right, and -2 and 2 with
    // Middle.
    explicit Distances(const Wall& wall)
        : left(wall.side == Wall::Left    ? 0
               : wall.side == Wall::Right ? -wall.width
                                          : -wall.width / 2),
          right(left + wall.width)
    {
    }
    // `left` has to be declared first, since `right` is initialised from it.
    double left, right;
};

// The long sides of a wall along an open path, as one looks from above.
struct Sides {
    std::unique_ptr<ZrDbCurve> left, right;

    static bool of(const ZrDbCurve& path, const Wall& wall, Sides& sides)
    {
        const Distances from(wall);
        return makeOffsetCurve(path, from.left, sides.left) == Zorv::eOk &&
               makeOffsetCurve(path, from.right, sides.right) == Zorv::eOk;
    }

    bool areApart() const
    {
        ZrArray<ZrGePoint3d> crossings;
        // Only crossings of the curves as they are count; they aren't extended beyond their ends.
        left->intersectWith(right.get(), ZrDb::kExtendNone, crossings);
        return crossings.isEmpty() && !meetsItself(*left) && !meetsItself(*right);
    }

    Region areaBetween() const
    {
        ZrGePoint3d ends[4];
        left->getStartPoint(ends[0]);
        right->getStartPoint(ends[1]);
        left->getEndPoint(ends[2]);
        right->getEndPoint(ends[3]);
        const ZrDbLine start(ends[0], ends[1]), end(ends[2], ends[3]);
        // The four edges are handed over in order round the wall: along the left side, across the
        // end, back along the right side and across the start.
        return areaWithin({left.get(), &end, right.get(), &start});
    }
};

template <class Area> double sizeOf(const std::unique_ptr<Area>& area)
{
    double size = 0;
    return area->getArea(size) == Zorv::eOk ? size : 0;
}

// What a side of a closed path surrounds, in as many pieces as it has there: none within a path that is
// narrower than its wall. False: it touches itself.
bool addAreas(const ZrDbCurve& path, double offset, std::vector<Region>& areas)
{
    bool isWhole = true;
    ZrArray<void*> found;
    // With an offset of 0 the path itself is the side. A copy is taken because each curve in the
    // list is owned and deleted by the loop below.
    if (offset == 0)
        found.append(path.clone());
    else
        path.getOffsetCurves(offset, found);
    for (void* const each : found) {
        const std::unique_ptr<ZrDbCurve> side(static_cast<ZrDbCurve*>(each));
        Region area = areaWithin({side.get()});
        // A side without an area is a failure only if it surrounds something. One that has shrunk
        // to nothing is left out, and the wall has no hole there.
        isWhole &= area || !isSize(sizeOf(side));
        if (area)
            areas.push_back(std::move(area));
    }
    return isWhole;
}

// Within the outermost side all others are edges of holes.
Region ring(const ZrDbCurve& path, const Distances& sides)
{
    std::vector<Region> areas;
    if (!addAreas(path, sides.left, areas) || !addAreas(path, sides.right, areas) || areas.empty())
        return nullptr;
    // The largest area is the outer side, whichever offset it came from. For a circle of radius 5
    // and a wall of width 2 in the middle, the radii are 6 and 4, and 36π - 16π = 20π remains.
    const auto outermost = std::ranges::max_element(areas, {}, sizeOf<ZrDbRegion>);
    Region area = std::move(*outermost);
    areas.erase(outermost);
    for (const Region& hole : areas)
        if (area->booleanOper(ZrDb::kBoolSubtract, hole.get()) != Zorv::eOk)
            return nullptr;
    return area;
}
} // namespace

std::unique_ptr<ZrDbRegion> Wall::footprint(const ZrDbCurve& path) const
{
    if (!isSize(width))
        return nullptr;
    // A polyline drawn back to its start without being closed would get a seam there, so its
    // closed form is used. The call below runs only with a closed line and so goes no deeper. A
    // line that surrounds nothing is still treated as open.
    if (const auto* const line = ZrDbPolyline::cast(&path); line && !line->isClosed())
        if (const std::unique_ptr<ZrDbPolyline> ring = closedIfItEndsAtItsStart(*line);
            ring->isClosed() && isSize(sizeOf(ring)))
            return footprint(*ring);
    if (path.isClosed())
        return meetsItself(path) ? nullptr : ring(path, Distances(*this));
    Sides sides;
    return Sides::of(path, *this, sides) && sides.areApart() ? sides.areaBetween() : nullptr;
}

bool Wall::crossesItself(const ZrDbCurve& path) const
{
    Sides sides;
    // False also where the width is no size or the sides can't be made: that is a failure of
    // another kind.
    return isSize(width) &&
           (meetsItself(path) || (!path.isClosed() && Sides::of(path, *this, sides) && !sides.areApart()));
}

std::unique_ptr<ZrDb3dSolid> Wall::along(const ZrDbCurve& path) const
{
    ZrGeVector3d normal;
    const Region area = isSize(height) ? footprint(path) : nullptr;
    if (!area || area->getNormal(normal) != Zorv::eOk)
        return nullptr;
    auto solid = std::make_unique<ZrDb3dSolid>();
    // The region's normal may point to either side of the drawing plane. With a normal of (0, 0,
    // -1), a plane normal of (0, 0, 1) and a height of 3, `up` is -3 and the wall rises by (0, 0,
    // 3). A negative height goes the other way.
    const double up = normal.dotProduct(planeNormal()) < 0 ? -height : height;
    return solid->extrude(area.get(), normal * up) == Zorv::eOk ? std::move(solid) : nullptr;
}

double evenWidthOf(const ZrDbPolyline& line)
{
    double width = 0, start = 0, end = 0;
    line.getWidthsAt(0, width, end);
    // A closed line has one more segment, back to its start: 4 vertices make 4 segments, an open
    // line only 3.
    const unsigned segments = line.numVerts() - (line.isClosed() ? 0 : 1);
    for (unsigned i = 0; i < segments; ++i)
        if (line.getWidthsAt(i, start, end) != Zorv::eOk || start != width || end != width)
            return 0;
    return width;
}
