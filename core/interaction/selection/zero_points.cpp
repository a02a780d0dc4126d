#include "selection/zero_points.h"

#include <set>
#include <utility>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbExtents.h"
#include "notices/following.h"
#include "selection/message_names.h"

namespace
{

bool isDimension(ZrDbObjectId id)
{
    return id.objectClass()->isDerivedFrom(ZrDbDimension::desc());
}

bool doesAnythingStay(const ZrDbObjectIdArray& carried, ZrDbObjectId space)
{
    const std::set<ZrDbObjectId> known(carried.begin(), carried.end());
    const ZrDbSpace* const drawn = zrdbSpaceOf(space);
    for (ZrDbStub* each = drawn ? drawn->first(true) : nullptr; each; each = ZrDbSpace::next(each, true))
        if (!known.contains(each) && !isDimension(each))
            return true;
    return false;
}

// Dimensions reach beyond what they measure, often as far as the zero point.
ZrGeBoundBlock3d boxOfMeasured(const ZrDbObjectIdArray& carried)
{
    ZrDbExtents all;
    for (const ZrDbObjectId each : carried)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each); entity && !isDimension(each))
            if (ZrDbExtents own; entity->getGeomExtents(own) == Zorv::eOk)
                all.grow(own);
    constexpr double rounding = 1e-6; // of what was turned far from the origin
    ZrGeBoundBlock3d box = all.box();
    return all.isValid() ? box.swell(rounding * box.minPoint().distanceTo(box.maxPoint())) : box;
}

// Seen from above: dimensions often lie on the ground, below what they measure.
bool hasZeroWithin(const ZrGeBoundBlock3d& box, const ZrGePoint3d& zero)
{
    return box.contains({zero.x, zero.y, box.minPoint().z});
}

int carriedOrdinates = 0; // by the command that runs, which may copy them to many places

[[maybe_unused]] const bool tells = changesHaveRested.follow([] {
    if (const int count = std::exchange(carriedOrdinates, 0))
        say(Message::OrdinatesTellOldPlace, count);
});

} // namespace

void noteZeroPoints(const ZrDbObjectIdArray& carried)
{
    if (workingInPaperSpace()) // views go with dimensions that tell places of the model
        return;
    std::optional<ZrGeBoundBlock3d> box;
    for (const ZrDbObjectId each : carried) {
        const ZrDbObjectPointer<ZrDbOrdinateDimension> dimension(each);
        if (!dimension)
            continue;
        if (!box && !doesAnythingStay(carried, dimension->ownerId()))
            return;
        if (!box)
            box = boxOfMeasured(carried);
        if (box->isEmpty())
            return;
        carriedOrdinates += !hasZeroWithin(*box, dimension->origin());
    }
}
