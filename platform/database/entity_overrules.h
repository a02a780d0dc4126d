// Change how entities of a class answer, without a class of their own. What an operation doesn't change goes
// on to the next overrule, and in the end to the entity.
#pragma once

#include "database/ZrDbEntity.h"
#include "database/ZrDbGripData.h"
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

// Gives objects other grips, and moves them and their points in another way.
class ZrDbGripOverrule : public ZrRxOverrule
{
    ZR_RX_MEMBERS(ZrDbGripOverrule)

public:
    using Status = Zorv::ErrorStatus;
    using AppData = std::span<const std::shared_ptr<void>>;

    virtual Status getGripPoints(const ZrDbEntity* entity, ZrArray<ZrGePoint3d>& points,
                                 ZrArray<int>& snapModes, ZrArray<int>& geometryIds);
    virtual Status moveGripPointsAt(ZrDbEntity* entity, const ZrArray<int>& indices,
                                    const ZrGeVector3d& offset);
    virtual Status getGripPoints(const ZrDbEntity* entity, std::vector<ZrDbGripData>& grips,
                                 const GripLook& look);
    virtual Status moveGripPointsAt(ZrDbEntity* entity, AppData appData, const ZrGeVector3d& offset);
    virtual Status getStretchPoints(const ZrDbEntity* entity, ZrArray<ZrGePoint3d>& points);
    virtual Status moveStretchPointsAt(ZrDbEntity* entity, const ZrArray<int>& indices,
                                       const ZrGeVector3d& offset);
    virtual void gripStatus(ZrDbEntity* entity, ZrDb::GripStat status);
};
