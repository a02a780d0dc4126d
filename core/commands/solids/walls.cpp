#include "solids/walls.h"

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
    return !shape || !selfCrossings(*shape).empty();
}

// The long sides of the wall, as one looks from above.
struct Sides {
    std::unique_ptr<ZrDbCurve> left, right;

    static bool of(const ZrDbCurve& path, const Wall& wall, Sides& sides)
    {
        const double left = wall.side == Wall::Left    ? 0
                            : wall.side == Wall::Right ? -wall.width
                                                       : -wall.width / 2;
        return makeOffsetCurve(path, left, sides.left) == Zorv::eOk &&
               makeOffsetCurve(path, left + wall.width, sides.right) == Zorv::eOk;
    }

    bool areApart() const
    {
        ZrArray<ZrGePoint3d> crossings;
        left->intersectWith(right.get(), ZrDb::kExtendNone, crossings);
        return crossings.isEmpty() && !meetsItself(*left) && !meetsItself(*right);
    }

    Region areaBetween() const { return left->isClosed() ? ring() : strip(); }

private:
    Region strip() const
    {
        ZrGePoint3d ends[4];
        left->getStartPoint(ends[0]);
        right->getStartPoint(ends[1]);
        left->getEndPoint(ends[2]);
        right->getEndPoint(ends[3]);
        const ZrDbLine start(ends[0], ends[1]), end(ends[2], ends[3]);
        return areaWithin({left.get(), &end, right.get(), &start});
    }

    Region ring() const
    {
        Region outer = areaWithin({left.get()}), inner = areaWithin({right.get()});
        double outerArea = 0, innerArea = 0;
        if (!outer || !inner || outer->getArea(outerArea) != Zorv::eOk ||
            inner->getArea(innerArea) != Zorv::eOk)
            return nullptr;
        if (innerArea > outerArea)
            std::swap(outer, inner);
        return outer->booleanOper(ZrDb::kBoolSubtract, inner.get()) == Zorv::eOk ? std::move(outer) : nullptr;
    }
};
} // namespace

std::unique_ptr<ZrDbRegion> Wall::footprint(const ZrDbCurve& path) const
{
    Sides sides;
    return isSize(width) && Sides::of(path, *this, sides) && sides.areApart() ? sides.areaBetween() : nullptr;
}

bool Wall::crossesItself(const ZrDbCurve& path) const
{
    Sides sides;
    return isSize(width) && (meetsItself(path) || (Sides::of(path, *this, sides) && !sides.areApart()));
}

std::unique_ptr<ZrDb3dSolid> Wall::along(const ZrDbCurve& path) const
{
    ZrGeVector3d normal;
    const Region area = isSize(height) ? footprint(path) : nullptr;
    if (!area || area->getNormal(normal) != Zorv::eOk)
        return nullptr;
    auto solid = std::make_unique<ZrDb3dSolid>();
    const double up = normal.dotProduct(planeNormal()) < 0 ? -height : height;
    return solid->extrude(area.get(), normal * up) == Zorv::eOk ? std::move(solid) : nullptr;
}

double evenWidthOf(const ZrDbPolyline& line)
{
    double width = 0, start = 0, end = 0;
    line.getWidthsAt(0, width, end);
    const unsigned segments = line.numVerts() - (line.isClosed() ? 0 : 1);
    for (unsigned i = 0; i < segments; ++i)
        if (line.getWidthsAt(i, start, end) != Zorv::eOk || start != width || end != width)
            return 0;
    return width;
}
