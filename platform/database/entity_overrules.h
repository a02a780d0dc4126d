// Change how entities of a class answer, without a class of their own. What an operation doesn't change goes
// on to the next overrule, and in the end to the entity.
#pragma once

#include "database/ZrDbEntity.h"
#include "runtime/ZrRxOverrule.h"

class ZrDbVisibilityOverrule : public ZrRxOverrule
{
    ZR_RX_MEMBERS(ZrDbVisibilityOverrule)

public:
    virtual ZrDb::Visibility visibility(const ZrDbEntity* entity);
};

// Object snap takes all places from it, also those that lie on edges.
class ZrDbOsnapOverrule : public ZrRxOverrule
{
    ZR_RX_MEMBERS(ZrDbOsnapOverrule)

public:
    virtual Zorv::ErrorStatus getOsnapPoints(const ZrDbEntity* entity, int mode, long long marker,
                                             const ZrGePoint3d& pick, const ZrGePoint3d& last,
                                             const ZrGeMatrix3d& view, ZrArray<ZrGePoint3d>& points,
                                             ZrArray<int>& geometryIds, const ZrGeMatrix3d& insertion);
};
