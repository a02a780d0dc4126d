#include "transform/doubled_objects.h"

#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "geometry/rounding.h"
#include "selected/SSet.h"
#include "transform/message_names.h"

namespace
{

bool isSame(const ZrGePoint3d& one, const ZrGePoint3d& other)
{
    return one.distanceTo(other) <= zr::roundingOnCurves(other);
}

bool isOnItself(const ZrDbCurve& curve, const ZrGeMatrix3d& toCopy)
{
    constexpr int samples = 8;
    double start = 0, end = 0;
    if (curve.paramRange(start, end) != Zorv::eOk || !std::isfinite(end - start))
        return false;
    for (int i = 0; i <= samples; ++i) {
        ZrGePoint3d place, closest;
        if (curve.pointAt(start + (end - start) * i / samples, place) != Zorv::eOk ||
            curve.getClosestPointTo(toCopy * place, closest) != Zorv::eOk || !isSame(toCopy * place, closest))
            return false;
    }
    return true;
}

// Symbols and texts that stay where they are look the same, or nearly so.
bool staysInPlace(const ZrDbEntity& entity, const ZrGeMatrix3d& toCopy)
{
    ZrDbExtents extents;
    if (!(ZrDbBlockReference::cast(&entity) || ZrDbText::cast(&entity) || ZrDbMText::cast(&entity)) ||
        entity.getGeomExtents(extents) != Zorv::eOk)
        return false;
    const ZrGePoint3d middle = extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2;
    return isSame(toCopy * middle, middle);
}

} // namespace

void tellOfDoubled(const SSet& objects, const std::vector<ZrGeMatrix3d>& toCopies)
{
    int count = 0;
    for (const ent_id& each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        const auto* const curve = ZrDbCurve::cast(entity.object());
        count += entity && std::ranges::any_of(toCopies, [&](const ZrGeMatrix3d& toCopy) {
                     return curve ? isOnItself(*curve, toCopy) : staysInPlace(*entity, toCopy);
                 });
    }
    if (count)
        sayLoss(Message::CopiesLieOnOriginals, count);
}
