#include "transform/doubled_objects.h"

#include <cmath>
#include <unordered_map>
#include <unordered_set>

#include "application/say.h"
#include "application/shown_space.h"
#include "database/blocks/block_contents.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbSpace.h"
#include "geometry/rounding.h"
#include "regeneration/seen_parts.h"
#include "transform/message_names.h"

namespace
{

bool isSame(const ZrGePoint3d& one, const ZrGePoint3d& other)
{
    return one.distanceTo(other) <= zr::roundingOnCurves(other);
}

// Of an endless line its first unit.
bool getRange(const ZrDbCurve& curve, double& start, double& end)
{
    const bool isKnown = curve.paramRange(start, end) == Zorv::eOk;
    if (!std::isfinite(end - start)) {
        start = 0;
        end = 1;
    }
    return isKnown;
}

// Whichever way round either was drawn.
bool liesOn(const ZrDbCurve& curve, const ZrDbCurve& other)
{
    constexpr int samples = 8;
    double start = 0, end = 0;
    if (!getRange(curve, start, end))
        return false;
    for (int i = 0; i <= samples; ++i) {
        ZrGePoint3d place, closest;
        if (curve.pointAt(start + (end - start) * i / samples, place) != Zorv::eOk ||
            other.getClosestPointTo(place, closest) != Zorv::eOk || !isSame(place, closest))
            return false;
    }
    return true;
}

// Of what reaches equally far. Symbols and texts look the same then, or nearly so.
bool areAlike(ZrDbObjectId one, ZrDbObjectId other)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(one), otherCurve(other);
    if (curve && otherCurve)
        return liesOn(*curve, *otherCurve) && liesOn(*otherCurve, *curve);
    const ZrDbObjectPointer<ZrDbBlockReference> symbol(one), otherSymbol(other);
    return one.objectClass() == other.objectClass() &&
           (!symbol || !otherSymbol || symbol->blockTableRecord() == otherSymbol->blockTableRecord());
}

// Symbols are the same whatever their attributes say, and may show nothing else.
ZrDbExtents boxOf(const ZrDbEntity& entity)
{
    ZrDbExtents box;
    if (const auto* const symbol = ZrDbBlockReference::cast(&entity)) {
        box = zr::extentsOfBlock(symbol->blockTableRecord(), symbol->blockTransform());
        return box.isValid() ? box : ZrDbExtents(symbol->position(), symbol->position());
    }
    const auto* const endless = entity.getGeomExtents(box) == Zorv::eOk ? nullptr : ZrDbCurve::cast(&entity);
    double start = 0, end = 0;
    ZrGePoint3d from, to;
    if (endless && getRange(*endless, start, end) && endless->pointAt(start, from) == Zorv::eOk &&
        endless->pointAt(end, to) == Zorv::eOk)
        box = {from, to};
    return box;
}

// Whose boxes reach over its middle, as that of the same thing does.
ZrDbObjectIdArray objectsAround(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    ZrDbExtents box;
    if (!entity || (entity->getGeomExtents(box) != Zorv::eOk && !(box = boxOf(*entity)).isValid()))
        return {};
    const ZrGePoint3d middle = box.minPoint() + (box.maxPoint() - box.minPoint()) / 2;
    return objectsOverAndUnder({middle, middle});
}
constexpr int mostAround = 2000; // nobody waits for this where a picture of thousands isn't drawn yet

class Boxes
{
public:
    const ZrDbExtents& of(ZrDbObjectId id)
    {
        const auto [place, isNew] = m_boxes.try_emplace(id);
        if (const ZrDbObjectPointer<ZrDbEntity> entity(isNew ? id : ZrDbObjectId()); entity)
            place->second = boxOf(*entity);
        return place->second;
    }
    bool areSame(ZrDbObjectId one, ZrDbObjectId other)
    {
        const ZrDbExtents &box = of(one), &otherBox = of(other);
        return box.isValid() && otherBox.isValid() && isSame(box.minPoint(), otherBox.minPoint()) &&
               isSame(box.maxPoint(), otherBox.maxPoint());
    }

private:
    std::unordered_map<ZrDbStub*, ZrDbExtents> m_boxes;
};

} // namespace

AddedObjects::AddedObjects()
    : m_space(workedSpaceId()), m_before(m_space.isNull() ? nullptr : zrdbSpaceOf(m_space)->newest())
{
}

void AddedObjects::tellOfDoubled() const
{
    const ZrDbSpace* const space = m_space.isNull() ? nullptr : zrdbSpaceOf(m_space);
    std::unordered_set<ZrDbStub*> added, doubled;
    for (ZrDbStub* each = !space     ? nullptr
                          : m_before ? ZrDbSpace::next(m_before, true)
                                     : space->first(true);
         each; each = ZrDbSpace::next(each, true))
        added.insert(each);
    Boxes boxes;
    for (ZrDbStub* const each : added) {
        const ZrDbObjectIdArray around = objectsAround(each);
        if (around.length() > mostAround)
            break;
        const auto same = std::ranges::find_if(around, [&](ZrDbObjectId there) {
            return !added.contains(there) && boxes.areSame(each, there) && areAlike(each, there);
        });
        if (same != around.end())
            doubled.insert(*same);
    }
    if (!doubled.empty())
        sayLoss(Message::CopiesLieOnOriginals, static_cast<int>(doubled.size()));
}
