#include "database/entity_overrules.h"
#include "database/ZrDbImpEntity.h"

ZR_RX_CLASS(ZrDbVisibilityOverrule, L"ZrRxOverrule", nullptr)
ZR_RX_CLASS(ZrDbOsnapOverrule, L"ZrRxOverrule", nullptr)
ZR_RX_CLASS(ZrDbGripOverrule, L"ZrRxOverrule", nullptr)

static ZrDb::Visibility ownVisibility(const ZrDbEntity& entity)
{
    return entity.impEntity()->invisible ? ZrDb::kInvisible : ZrDb::kVisible;
}

ZrDb::Visibility ZrDbEntity::visibility() const
{
    if (!ZrRxOverrule::hasOverrule(this, ZrDbVisibilityOverrule::desc()))
        return ownVisibility(*this);
    const ZrRxOverruleLine line(this, ZrDbVisibilityOverrule::desc());
    return ZrDbVisibilityOverrule::cast(line.first())->visibility(this);
}

ZrDb::Visibility ZrDbVisibilityOverrule::visibility(const ZrDbEntity* entity)
{
    auto* const other = cast(next());
    return other ? other->visibility(entity) : ownVisibility(*entity);
}

Zorv::ErrorStatus ZrDbEntity::getOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                             const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                             ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                             const ZrGeMatrix3d& insertion) const
{
    const ZrRxOverruleLine line(this, ZrDbOsnapOverrule::desc());
    auto* const first = ZrDbOsnapOverrule::cast(line.first());
    return first ? first->getOsnapPoints(this, mode, marker, pick, last, view, points, geometryIds, insertion)
                 : subGetOsnapPoints(mode, marker, pick, last, view, points, geometryIds, insertion);
}

Zorv::ErrorStatus ZrDbOsnapOverrule::getOsnapPoints(const ZrDbEntity* entity, int mode, long long marker,
                                                    const ZrGePoint3d& pick, const ZrGePoint3d& last,
                                                    const ZrGeMatrix3d& view, ZrArray<ZrGePoint3d>& points,
                                                    ZrArray<int>& geometryIds, const ZrGeMatrix3d& insertion)
{
    auto* const other = cast(next());
    return other
               ? other->getOsnapPoints(entity, mode, marker, pick, last, view, points, geometryIds, insertion)
               : entity->subGetOsnapPoints(mode, marker, pick, last, view, points, geometryIds, insertion);
}
