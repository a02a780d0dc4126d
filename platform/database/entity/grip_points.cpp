// Grips and stretching: overrules are asked first, then the class of the object.
#include "database/entity_overrules.h"

#include "database/annotative/annotation_data.h"
#include "database/ZrDbMultiModesGripPE.h"
#include "database/ZrDbPartGripsPE.h"

using Status = Zorv::ErrorStatus;

// An overrule that calls its base class hands the question on, so with two of them in line the way
// is first, second, then the sub method of the entity.
ZR_RX_CLASS(ZrDbMultiModesGripPE, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbPartGripsPE, L"ZrRxObject", nullptr)

namespace
{
// Both callables must return the same type, as it is deduced from two return statements. Void will
// do too, which gripStatus makes use of.
template <class Entity, class Ask, class Own> auto askOverrules(Entity* entity, Ask ask, Own own)
{
    // Without an overrule for this entity no line is built and the class answers directly.
    if (!ZrRxOverrule::hasOverrule(entity, ZrDbGripOverrule::desc()))
        return own();
    // The line is a named local so that it outlives the call: the overrule asked first may go on
    // to next() while it runs.
    const ZrRxOverruleLine line(entity, ZrDbGripOverrule::desc());
    return ask(*ZrDbGripOverrule::cast(line.first()));
}
} // namespace

// Fills three arrays side by side. Grips with data of their own come from the other overload, and
// neither falls back on the other here.
Status ZrDbEntity::getGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                 ZrArray<int>& geometryIds) const
{
    return askOverrules(
        this, [&](ZrDbGripOverrule& one) { return one.getGripPoints(this, points, snapModes, geometryIds); },
        [&] { return subGetGripPoints(points, snapModes, geometryIds); });
}

// Write access is checked before anybody is asked, so neither an overrule nor subMoveGripPointsAt
// gets an object that isn't open for writing.
Status ZrDbEntity::moveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    const Status status = assertWriteEnabled();
    return status != Zorv::eOk
               ? status
               : askOverrules(
                     this, [&](ZrDbGripOverrule& one) { return one.moveGripPointsAt(this, indices, offset); },
                     [&] { return subMoveGripPointsAt(indices, offset); });
}

// Ends in subGetGripData, which answers eNotHandled unless a class overrides it.
Status ZrDbEntity::getGripPoints(std::vector<ZrDbGripData>& grips, const GripLook& look) const
{
    return askOverrules(
        this, [&](ZrDbGripOverrule& one) { return one.getGripPoints(this, grips, look); },
        [&] { return subGetGripData(grips, look); });
}

// Here grips are named by their application data instead of by index; the write check again comes
// first.
Status ZrDbEntity::moveGripPointsAt(std::span<const std::shared_ptr<void>> appData,
                                    const ZrGeVector3d& offset)
{
    const Status status = assertWriteEnabled();
    return status != Zorv::eOk
               ? status
               : askOverrules(
                     this, [&](ZrDbGripOverrule& one) { return one.moveGripPointsAt(this, appData, offset); },
                     [&] { return subMoveGripData(appData, offset); });
}

Status ZrDbEntity::getStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    return askOverrules(
        this, [&](ZrDbGripOverrule& one) { return one.getStretchPoints(this, points); },
        [&] { return subGetStretchPoints(points); });
}

// At its other scales an annotative object has points of its own, which go along as they do when it is moved.
Status ZrDbEntity::moveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // Checked once on the object itself, before changeAtAllScales begins to change anything.
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    // Overrules are looked up anew for each object handed in, and it is that one, not this, which
    // they get. Indices and offset stay the same for all of them.
    return zr::changeAtAllScales(*this, [&](ZrDbEntity& each) {
        return askOverrules(
            &each, [&](ZrDbGripOverrule& one) { return one.moveStretchPointsAt(&each, indices, offset); },
            [&] { return each.subMoveStretchPointsAt(indices, offset); });
    });
}

void ZrDbEntity::gripStatus(ZrDb::GripStat status)
{
    askOverrules(
        this, [&](ZrDbGripOverrule& one) { one.gripStatus(this, status); }, [&] { subGripStatus(status); });
}

// What an overrule doesn't change

Status ZrDbGripOverrule::getGripPoints(const ZrDbEntity* entity, ZrArray<ZrGePoint3d>& points,
                                       ZrArray<int>& snapModes, ZrArray<int>& geometryIds)
{
    // next() is null behind the last overrule, and then the class itself answers. An override that
    // doesn't call this method ends the line at itself.
    auto* const other = cast(next());
    return other ? other->getGripPoints(entity, points, snapModes, geometryIds)
                 : entity->subGetGripPoints(points, snapModes, geometryIds);
}

Status ZrDbGripOverrule::moveGripPointsAt(ZrDbEntity* entity, const ZrArray<int>& indices,
                                          const ZrGeVector3d& offset)
{
    // No write check here: ZrDbEntity::moveGripPointsAt has made it before the first overrule was
    // asked.
    auto* const other = cast(next());
    return other ? other->moveGripPointsAt(entity, indices, offset)
                 : entity->subMoveGripPointsAt(indices, offset);
}

Status ZrDbGripOverrule::getGripPoints(const ZrDbEntity* entity, std::vector<ZrDbGripData>& grips,
                                       const GripLook& look)
{
    auto* const other = cast(next());
    return other ? other->getGripPoints(entity, grips, look) : entity->subGetGripData(grips, look);
}

Status ZrDbGripOverrule::moveGripPointsAt(ZrDbEntity* entity, AppData appData, const ZrGeVector3d& offset)
{
    auto* const other = cast(next());
    return other ? other->moveGripPointsAt(entity, appData, offset)
                 : entity->subMoveGripData(appData, offset);
}

Status ZrDbGripOverrule::getStretchPoints(const ZrDbEntity* entity, ZrArray<ZrGePoint3d>& points)
{
    auto* const other = cast(next());
    return other ? other->getStretchPoints(entity, points) : entity->subGetStretchPoints(points);
}

// Moves the points of one object at one scale. The round over the scales lies outside, in
// ZrDbEntity::moveStretchPointsAt, so calling this from an override doesn't start it again.
Status ZrDbGripOverrule::moveStretchPointsAt(ZrDbEntity* entity, const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset)
{
    auto* const other = cast(next());
    return other ? other->moveStretchPointsAt(entity, indices, offset)
                 : entity->subMoveStretchPointsAt(indices, offset);
}

void ZrDbGripOverrule::gripStatus(ZrDbEntity* entity, ZrDb::GripStat status)
{
    if (auto* const other = cast(next()))
        other->gripStatus(entity, status);
    else
        entity->subGripStatus(status);
}

// Classes that have nothing more to say of their grips

Status ZrDbEntity::subGetGripData(std::vector<ZrDbGripData>&, const GripLook&) const
{
    // The vector stays as it was; the status tells this apart from a class that has answered with
    // no grips.
    return Zorv::eNotHandled;
}
Status ZrDbEntity::subMoveGripData(std::span<const std::shared_ptr<void>>, const ZrGeVector3d&)
{
    // Nothing has moved when this comes back.
    return Zorv::eNotHandled;
}
