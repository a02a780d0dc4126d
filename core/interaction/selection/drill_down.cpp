#include "selection/private/drill_down.h"

#include <algorithm>

#include "database/group_lists.h"
#include "database/open_objects.h"
#include "modeler/solid.h"
#include "selection/forced_parts.h"
#include "selection/ZrEdSubSelectFilterService.h"
#include "variables/system_variables.h"

namespace
{

bool isPiece(const ZrDbSubentId& part)
{
    return part.type() == ZrDb::kClassSubentType;
}

} // namespace

bool isNextPart(const ZrDbEntity& entity, const std::vector<subent_id>& selected, const ZrDbSubentId& part)
{
    const ZrDb3dSolid* const solid = ZrDb3dSolid::cast(&entity);
    if (!solid || !solid->history() || selected.empty())
        return true;
    const ZrDbSubentId& first = selected.front().id;
    if (isPiece(part))
        return isPiece(first) &&
               std::ranges::none_of(selected, [&](const subent_id& own) { return own.id == part; });
    return (!isPiece(first) || selected.size() == 1) && solid->pieceOf(part) == solid->pieceOf(first);
}

void DrillDown::subSelectClassList(RxClasses& classes)
{
    classes.append(ZrDb3dSolid::desc());
}

void DrillDown::ssgetAddFilter(int, ZrEdSubSelectFilterService& service, const ZrDbObjectId&,
                               const Paths& selected, const Paths& added)
{
    if (std::ranges::all_of(added, [](const auto& path) { return isPiece(path.subentId()); }))
        return;
    for (int i = 0; i < selected.length(); ++i)
        if (isPiece(selected[i].subentId()))
            service.remove(false, i);
}

void DrillDown::ssgetRemoveFilter(int, ZrEdSubSelectFilterService& service, const ZrDbObjectId& id,
                                  const Paths& selected, const Paths& removed)
{
    constexpr int alsoCulls = 4; // a bit that wants no kind of part
    const bool picksPieces = (getSysVarInt(L"SUBOBJSELECTIONMODE") & ~alsoCulls) == 0;
    if (!picksPieces || piecesPassedOver() || removed.isEmpty() || removed.length() != selected.length() ||
        isPiece(removed[0].subentId()))
        return;
    const ZrDbObjectPointer<ZrDb3dSolid> solid(id);
    const int piece = solid ? solid->pieceOf(removed[0].subentId()) : 0;
    resbuf* list = nullptr;
    if (piece > 0 && service.ssNameX(true, 0, list) == Zorv::eOk)
        service.add(ValueList(list).get(), ZrDbFullSubentPath(id, {ZrDb::kClassSubentType, piece}));
}
