// Questions about a whole selection: how many things a user sees in it, and where it lies.
#include <limits>
#include <set>

#include "application/current_drawing.h"
#include "database/blocks/block_contents.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbGroup.h"
#include "geometry/matrices.h"
#include "regeneration/shown_objects.h"
#include "runtime/ZrPoint.h"
#include "selected/SSet.h"
#include "selected/whole_groups.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{
// An entity that can't be opened counts as out of sight. Without a current viewport that is the
// only reason, and everything else counts as visible.
bool isOutOfSight(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const ZrViewport* const viewport = GetCurVP();
    return !entity || (viewport && !isSwitchedOn(*viewport, *entity));
}
} // namespace

int groupDisplayMode()
{
    constexpr int selectsGroups = 1;
    // Only the lowest bit of PICKSTYLE matters: 3 & 1 is 1, so GROUPDISPLAYMODE decides, while 2 &
    // 1 is 0 and the result is 0 whatever GROUPDISPLAYMODE says.
    return getSysVarInt(L"PICKSTYLE") & selectsGroups ? getSysVarInt(L"GROUPDISPLAYMODE") : 0;
}

// Nobody can select members that he doesn't see, so they needn't be.
std::vector<ZrDbObjectIdArray> wholeGroups(const SSet& selected)
{
    std::set<ZrDbObjectId> groups;
    for (const ent_id& entry : selected) {
        // Groups are found through an entity's reactors, so one without any is passed over before
        // it has to be opened.
        if (!static_cast<ZrDbStub*>(entry.entity)->has(ZrDbStubFlag::HasReactors))
            continue;
        ZrDbObjectIdArray ofEntity;
        if (const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity); entity)
            entityToGroups(entity, ofEntity, true);
        groups.insert(ofEntity.begin(), ofEntity.end());
    }
    std::vector<ZrDbObjectIdArray> whole;
    for (const ZrDbObjectId id : groups) {
        const ZrDbObjectPointer<ZrDbGroup> group(id);
        ZrDbObjectIdArray all, members;
        if (!group)
            continue;
        group->allEntityIds(all);
        // This test also collects the selected members on its way. It stops at the first member
        // that is visible but not selected, and the half-filled list is then thrown away with the
        // group.
        if (std::ranges::all_of(all, [&](ZrDbObjectId member) {
                const bool isSelected = selected.find(member) >= 0;
                if (isSelected)
                    members.append(member);
                return isSelected || isOutOfSight(member);
            }))
            whole.push_back(members);
    }
    return whole;
}

// Takes the members of whole groups out of the plain count and puts one in for each group. With 10
// things selected, 4 of them a whole group, that gives 10 + 1 - 4 = 7.
int SSet::countWithGroups() const
{
    constexpr int largest = 5000; // a larger group counts by its members
    const int plain = countWithSubents();
    if (!groupDisplayMode())
        return plain;
    int whole = 0;
    std::set<ZrDbObjectId> members;
    for (const ZrDbObjectIdArray& group : wholeGroups(*this))
        if (group.length() <= largest) {
            ++whole;
            // A set, because groups may share members: {a, b, c} and {c, d, e} have 5 members, not
            // 6, so 5 selected things count as 5 + 2 - 5 = 2.
            members.insert(group.begin(), group.end());
        }
    // The size is cast to int because unsigned arithmetic would wrap round below zero before max()
    // could catch it.
    return std::max(0, plain + whole - static_cast<int>(members.size()));
}

// Only a result of true makes the corners usable. Without a viewport they stay as they were; if
// nothing visible has extents, they are filled from empty ones.
bool SSet::pextents(ZrGePoint2d& low, ZrGePoint2d& high) const
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    // Extents are taken along the axes of the view, since a box along the world's axes can be too
    // large when it's seen turned. A line from (0,0) to (10,10), seen turned by 45 degrees, is
    // about 14.1 long and has no height, but its world box would look 14.1 both ways.
    ZrGeMatrix3d view;
    view.setCoordSystem(ZrGePoint3d::kOrigin, viewport->cvwtdv(ZrGeVector3d::kXAxis),
                        viewport->cvwtdv(ZrGeVector3d::kYAxis), viewport->cvwtdv(ZrGeVector3d::kZAxis));
    const ZrGeMatrix3d toWorld = view.inverse();
    ZrDbExtents seen;
    for (const ent_id& entry : *this) {
        const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity);
        if (!entity || isOutOfSight(entry.entity))
            continue;
        if (const ZrDbExtents own = zr::extentsOf(*entity, view); own.isValid())
            for (const ZrGePoint3d& corner : {own.minPoint(), own.maxPoint()})
                seen.grow(viewport->cvwtd(toWorld * corner));
    }
    low = {seen.minPoint().x, seen.minPoint().y};
    high = {seen.maxPoint().x, seen.maxPoint().y};
    return seen.isValid();
}
