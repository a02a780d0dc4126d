#include "database/clone/differences.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "database/classic_lists.h"
#include "database/entity/parts.h"
#include "database/group_lists.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbObjectIterator.h"

namespace zr
{
namespace
{

// Handles, and names that the program gave, are others in each drawing.
bool isOfDrawing(const resbuf& item)
{
    const ValueKind kind = zrutValueKind(item.restype);
    return kind == ValueKind::Name || (kind == ValueKind::Text && *item.value.stringValue == L'*');
}

// Whether a hatch follows objects, and where somebody clicked to make it. The latter comes last.
bool tellsOrigin(const resbuf& item, bool& isBehindLoops)
{
    constexpr int follows = 71, objects = 97, clicks = 98, place = 10;
    isBehindLoops = isBehindLoops || item.restype == clicks;
    return item.restype == follows || item.restype == objects || item.restype == clicks ||
           (isBehindLoops && item.restype == place);
}

// What users see of an entity and could read in a list.
ValueList looksOf(const ZrDbEntity& entity)
{
    ValueList fields = zrdbFieldList(entity);
    const bool isHatch = ZrDbHatch::cast(&entity) != nullptr;
    bool isBehindLoops = false;
    ValueListBuilder looks;
    while (resbuf* const item = fields.release()) {
        fields.reset(std::exchange(item->next, nullptr));
        ValueList taken(item);
        if (!isOfDrawing(*item) && !(isHatch && tellsOrigin(*item, isBehindLoops)))
            looks.add(taken.release());
    }
    return looks.take();
}

// Whatever moves or turns a copy rounds the last digits of its angles and places.
bool isNear(double one, double other)
{
    constexpr double rounding = 1e-12;
    return std::abs(one - other) <= rounding * std::max({1., std::abs(one), std::abs(other)});
}

// One may count them from -180 to 180 degrees, the other to 360.
bool isSameNumber(int group, double one, double other)
{
    constexpr int firstAngle = 50, lastAngle = 58;
    return isNear(one, other) || (group >= firstAngle && group <= lastAngle &&
                                  isNear(std::remainder(one - other, 2 * std::numbers::pi), 0));
}

bool lookSame(const resbuf* one, const resbuf* other)
{
    for (; one && other; one = one->next, other = other->next) {
        if (one->restype != other->restype)
            return false;
        resbuf a = *one, b = *other;
        a.next = b.next = nullptr;
        const ValueKind kind = zrutValueKind(a.restype);
        const auto& from = a.value.pointValue;
        const bool isSame =
            kind == ValueKind::Real    ? isSameNumber(a.restype, a.value.realValue, b.value.realValue)
            : kind == ValueKind::Point ? std::equal(from, from + 3, b.value.pointValue, isNear)
                                       : zrutEqualRb(&a, &b);
        if (!isSame)
            return false;
    }
    return one == other;
}

// The vertices of polylines and meshes, or the attributes of a block reference.
bool havePartsAlike(const ZrDbEntity& one, const ZrDbEntity& other)
{
    const Parts *const ours = one.impEntity()->parts(), *const theirs = other.impEntity()->parts();
    if (!ours || !theirs)
        return !ours && !theirs;
    ZrDbObjectIterator a(*ours), b(*theirs);
    for (; !a.done() && !b.done(); a.step(), b.step())
        if (!areAlike(*a.entity(), *b.entity()))
            return false;
    return a.done() && b.done();
}

// Lists tell no place of bodies.
bool fillSameRoom(const resbuf* looks, const ZrDbEntity& one, const ZrDbEntity& other)
{
    for (; looks; looks = looks->next)
        if (zrutValueKind(looks->restype) == ValueKind::Point)
            return true;
    ZrDbExtents a, b;
    if (one.getGeomExtents(a) != Zorv::eOk || other.getGeomExtents(b) != Zorv::eOk)
        return true;
    constexpr double rounding = 1e-6; // of their size
    const double allowed = rounding * a.minPoint().distanceTo(a.maxPoint());
    return a.minPoint().distanceTo(b.minPoint()) <= allowed &&
           a.maxPoint().distanceTo(b.maxPoint()) <= allowed;
}

} // namespace

bool areAlike(const ZrDbEntity& one, const ZrDbEntity& other)
{
    if (one.isA() != other.isA())
        return false;
    const ValueList looks = looksOf(one);
    return lookSame(looks.get(), looksOf(other).get()) && fillSameRoom(looks.get(), one, other) &&
           havePartsAlike(one, other);
}

} // namespace zr
