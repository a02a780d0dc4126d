/*
 * Keeps a list of providers of insertion points, and finds how something placed near picked curves
 * should be aligned. The list holds bare pointers and frees none, so a provider must be removed
 * before it is destroyed.
 */
#include "database/block_insertion_points.h"

#include <limits>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"

namespace
{
std::vector<ZrDbBlockInsertionPoints*>& providers()
{
    static std::vector<ZrDbBlockInsertionPoints*> all;
    return all;
}
} // namespace

void ZrDbBlockInsertionPoints::add(ZrDbBlockInsertionPoints* provider)
{
    // Adding one again doesn't double it, but moves it to the end.
    remove(provider);
    providers().push_back(provider);
}

void ZrDbBlockInsertionPoints::remove(ZrDbBlockInsertionPoints* provider)
{
    std::erase(providers(), provider);
}

const std::vector<ZrDbBlockInsertionPoints*>& ZrDbBlockInsertionPoints::all()
{
    return providers();
}

Zorv::ErrorStatus zrdbAlignmentInputPoint(const ZrGePoint3d& point, const ZrArray<ZrDbObjectId>& picked,
                                          const ZrGeVector3d& normal, ZrGePoint3d& place,
                                          ZrGeVector3d& direction)
{
    double nearest = std::numeric_limits<double>::infinity();
    for (const ZrDbObjectId id : picked) {
        const ZrDbObjectPointer<ZrDbCurve> curve(id);
        ZrGePoint3d there;
        ZrGeVector3d along;
        double param = 0;
        if (!curve || curve->getClosestPointTo(point, normal, there) != Zorv::eOk ||
            there.distanceTo(point) >= nearest || curve->getParamAtPoint(there, param) != Zorv::eOk ||
            curve->tangentAt(param, along) != Zorv::eOk)
            continue;
        // Reached only when every step has succeeded, so a curve that fails leaves the best one so
        // far untouched.
        nearest = there.distanceTo(point);
        place = there;
        // Takes out the part along the normal, which must have length 1: with (0, 0, 1), (3, 4, 5)
        // becomes (3, 4, 0).
        direction = along - normal * along.dotProduct(normal);
    }
    const bool isFound = nearest < std::numeric_limits<double>::infinity() && !direction.isZeroLength();
    return isFound ? Zorv::eOk : Zorv::eNotApplicable;
}
