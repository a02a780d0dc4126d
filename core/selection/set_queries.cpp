// Questions about a whole selection: how many things a user sees in it, and where it lies.
#include <limits>
#include <set>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbGroup.h"
#include "runtime/ZrPoint.h"
#include "selection/SSet.h"
#include "variables/system_variables.h"
#include "viewports/frozen_layers.h"
#include "viewports/ZrViewport.h"

// Counts each group that is selected completely as one thing. With 10 things of which 4 form such
// a group, the result is 10 + 1 - 4 = 7.
int SSet::countWithGroups() const
{
    constexpr int largest = 5000; // a larger group counts by its members
    const int plain = countWithSubents();
    if (!getSysVarInt(L"GROUPDISPLAYMODE", 2))
        return plain;
    std::set<ZrDbObjectId> groups, members;
    for (const ent_id& entry : *this) {
        // Membership in a group is kept as a reactor, so objects without reactors needn't be
        // opened.
        if (!static_cast<ZrDbStub*>(entry.entity)->has(ZrDbStubFlag::HasReactors))
            continue;
        ZrDbObjectIdArray ofEntity;
        if (const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity); entity)
            entityToGroups(entity, ofEntity, true);
        groups.insert(ofEntity.begin(), ofEntity.end());
    }
    int whole = 0;
    for (const ZrDbObjectId id : groups) {
        const ZrDbObjectPointer<ZrDbGroup> group(id);
        ZrDbObjectIdArray all;
        // One member outside the selection is enough to make the whole group count by its members.
        if (!group || group->allEntityIds(all) > largest ||
            !std::ranges::all_of(all, [this](ZrDbObjectId member) { return find(member) >= 0; }))
            continue;
        ++whole;
        // A set, so that an object in two complete groups is subtracted once.
        members.insert(all.begin(), all.end());
    }
    return std::max(0, plain + whole - static_cast<int>(members.size()));
}

// Gives the extents as the current viewport shows them. False means that nothing visible could be
// measured, and the corners then mean nothing.
bool SSet::pextents(ZrGePoint2d& low, ZrGePoint2d& high) const
{
    const ZrViewport* const viewport = GetCurVP();
    ZrDbExtents seen;
    FrozenLayers frozen;
    for (const ent_id& entry : *this) {
        const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity);
        ZrDbExtents own;
        if (!viewport || !entity || entity->visibility() != ZrDb::kVisible || frozen.hide(entry.entity) ||
            entity->getGeomExtents(own) != Zorv::eOk)
            continue;
        // All eight corners are needed, as a turned view may bring any of them outermost. Bits
        // choose the sides: corner 5 takes the largest X, the smallest Y and the largest Z.
        for (int corner = 0; corner < 8; ++corner)
            seen.grow(viewport->cvwtd({(corner & 1 ? own.maxPoint() : own.minPoint()).x,
                                       (corner & 2 ? own.maxPoint() : own.minPoint()).y,
                                       (corner & 4 ? own.maxPoint() : own.minPoint()).z}));
    }
    low = {seen.minPoint().x, seen.minPoint().y};
    high = {seen.maxPoint().x, seen.maxPoint().y};
    return seen.isValid();
}
