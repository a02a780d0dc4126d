// Parts that applications let the user select in their own way (ZrEdSubSelectFilter), such as the cells of a
// table. In a selection set the entity shows them in place of all of it, as custom highlights. Points are in
// world coordinates, flags those of SelectionFilterFlag.
#pragma once

#include "requests/selection_filters.h"
#include "selected/SSet.h"

struct SubSelectHit {
    ZrDbObjectId entity;
    ZrEdSubSelectFilter* filter = nullptr; // null: no part was hit

    explicit operator bool() const { return filter != nullptr; }
};
SubSelectHit hitTest(const ZrGePoint3d& point, ZrDbObjectId entity, int flags);
SubSelectHit hitTest(const ZrGePoint3d& from, const ZrGePoint3d& to, ZrDbObjectId entity, int flags);
SubSelectHit hitTest(const ZrGePoint3d& point, const SSet& set, int flags); // of its first entity with a part

// The parts at the first point, or between both. The set only changes where the entity is in it.
ZrEdSubSelectFilter::Answer subSelect(const SubSelectHit& hit, const ZrGePoint3d& from, const ZrGePoint3d& to,
                                      const ZrEdSubSelectFilter::How& how, SSet& set);
ZrEdSubSelectFilter::Answer subSelect(const SubSelectHit& hit, const ZrGePoint3d& from, const ZrGePoint3d& to,
                                      bool takesAll, ZrArray<ZrDbFullSubentPath>& parts);

bool isSubSelected(ZrDbObjectId entity);
// After its entities have changed, whether or not they are marked. True: other parts are selected now.
bool reSubSelect(SSet& set, bool isShown);
bool unSubSelect(ZrDbObjectId entity);
bool unSubSelectAll();
bool subSelectListens(); // somebody selects parts, and may use keys for it
bool subSelectProcessKey(unsigned message, unsigned key, unsigned repeat, unsigned flags);

// How the current viewport looks at a point, and how large the pick box is, in display units.
bool zredComputePickParams(const ZrGePoint3d& point, ZrGeVector3d& viewDir, double& aperture);
// The same for a point of the user's, which it also answers in the world.
bool zredComputePickParams(const ZrGePoint3d& point, ZrGePoint3d& world, ZrGeVector3d& viewDir,
                           double& aperture);
