#include "solids/walls.h"

#include "database/ZrDbLine.h"
#include "drawing/new_curves.h"
#include "geometry/intersect.h"
#include "hatch/hatch_band.h"
#include "solids/areas.h"
#include "solids/solid_making.h"

namespace
{
using Region = std::unique_ptr<ZrDbRegion>;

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
        return crossings.isEmpty() && !crossesItself(*left) && !crossesItself(*right);
    }

    Region areaBetween() const { return left->isClosed() ? ring() : strip(); }

private:
    static bool crossesItself(const ZrDbCurve& curve)
    {
        const std::unique_ptr<ZrGeCurve3d> shape(curve.toGeCurve());
        return !shape || !selfCrossings(*shape).empty();
    }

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

std::unique_ptr<ZrDb3dSolid> Wall::along(const ZrDbCurve& path) const
{
    Sides sides;
    ZrGeVector3d normal;
    if (!isSize(width) || !isSize(height) || !Sides::of(path, *this, sides) || !sides.areApart())
        return nullptr;
    const Region area = sides.areaBetween();
    auto solid = std::make_unique<ZrDb3dSolid>();
    if (!area || area->getNormal(normal) != Zorv::eOk)
        return nullptr;
    const double up = normal.dotProduct(planeNormal()) < 0 ? -height : height;
    return solid->extrude(area.get(), normal * up) == Zorv::eOk ? std::move(solid) : nullptr;
}
