#include "database/exchange/places_at_scales.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "database/annotative_objects.h"
#include "database/classic_lists.h"
#include "database/exchange/foreign_objects.h"
#include "database/group_lists.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "database/ZrDbXrecord.h"

namespace zr
{

namespace
{

// One for each scale, by the dictionary that lists them.
std::map<ZrDbStub*, std::vector<const ZrDbStub*>> placesByList(ZrDbImpDatabase& drawing)
{
    std::map<ZrDbStub*, std::vector<const ZrDbStub*>> places;
    drawing.stubs().forEach([&](ZrDbStub& stub) {
        const bool isRecord = !stub.isErased() && ZrDbObjectId(&stub).objectClass() == ZrDbXrecord::desc();
        const auto* const record = isRecord ? ZrDbXrecord::cast(stub.slowObject()) : nullptr;
        if (record && stub.owner && foreignTypeOf(*record).ends_with(L"OBJECTCONTEXTDATA_CLASS"))
            places[stub.owner].push_back(&stub);
    });
    return places;
}

// The list lies in a dictionary of its own, and that in the one of the object.
const ZrDbEntity* entityWith(const ZrDbStub& list)
{
    const ZrDbStub* const manager = list.owner;
    const ZrDbStub* const dictionary = manager ? manager->owner : nullptr;
    return dictionary && dictionary->owner ? ZrDbEntity::cast(dictionary->owner->slowObject()) : nullptr;
}

bool isHeldAtOnePoint(const ZrDbEntity& entity)
{
    return ZrDbText::cast(&entity) || ZrDbMText::cast(&entity) || ZrDbBlockReference::cast(&entity);
}

// Flat objects have no height there.
bool names(const ZrDbStub& record, double x, double y)
{
    const ValueList list(static_cast<const ZrDbXrecord&>(*record.object).rbChain());
    for (const resbuf* item = list.get(); item; item = item->next)
        if (zrutValueKind(item->restype) == ValueKind::Point &&
            std::hypot(item->value.pointValue[0] - x, item->value.pointValue[1] - y) <=
                1e-9 * (1 + std::hypot(x, y)))
            return true;
    return false;
}

} // namespace

int countWithSeveralPlaces(ZrDbImpDatabase& drawing)
{
    return static_cast<int>(std::ranges::count_if(placesByList(drawing),
                                                  [](const auto& each) { return each.second.size() > 1; }));
}

void leaveOutOldPlaces(ZrDbImpDatabase& drawing, std::set<const ZrDbStub*>& leftOut)
{
    for (const auto& [list, places] : placesByList(drawing)) {
        const ZrDbEntity* const entity = entityWith(*list);
        const auto* const kind =
            entity && isHeldAtOnePoint(*entity) ? ZrDbAnnotativeObjectPE::of(entity) : nullptr;
        if (!kind)
            continue;
        const std::vector<double> now = kind->placeOf(*entity);
        if (std::ranges::any_of(places, [&](const ZrDbStub* each) { return names(*each, now[0], now[1]); }))
            continue;
        leftOut.insert({list, list->owner});
        leftOut.insert(places.begin(), places.end());
    }
}

} // namespace zr
