#include "scripting/left_curves.h"

#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "application/ZrDocGlobals.h"
#include "database/entity/parts.h"
#include "database/open_objects.h"
#include "database/polylines/fitting.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbVertex.h"
#include "display/partial_regeneration.h"
#include "notices/following.h"

namespace
{
struct Fitted {
    using Direction = std::optional<double>; // in which a curve of arcs passes
    std::vector<std::pair<ZrGePoint3d, Direction>> drawn;
    std::vector<ZrGePoint3d> made; // by the fit

    explicit Fitted(const ZrDbEntity& owner)
    {
        const zr::Parts& parts = *owner.impEntity()->parts();
        for (std::size_t i = 0; i < parts.count(); ++i) {
            const auto* const vertex = ZrDbVertex::cast(parts.at(i));
            if (!vertex)
                continue;
            const auto* const flat = ZrDb2dVertex::cast(vertex);
            if (vertex->vertexType() >= ZrDbVertex::kSplineFit)
                made.push_back(vertex->position());
            else
                drawn.emplace_back(vertex->position(),
                                   flat && flat->hasTangent() ? Direction(flat->tangent()) : std::nullopt);
        }
    }
};

struct ChangingCurves { // of a document: a program may close it before its end
    std::map<ZrDbObjectId, Fitted> all;
};

void follow(ZrDbObjectId id, const Fitted& before)
{
    const ZrDbObjectPointer<ZrDbEntity> owner(id, ZrDb::kForWrite);
    if (!owner)
        return;
    const Fitted now(*owner);
    if (now.made.empty() || now.made != before.made || now.drawn == before.drawn ||
        zr::fitAgain(*owner) != Zorv::eOk)
        return;
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(owner->ownerId()); block && !block->isLayout())
        blockHasChanged(block->objectId());
}

// In the midst of a program, which calls commands, the rest of what it moves would be moved twice.
[[maybe_unused]] const bool isFollowed = changesRest.follow([](const RestOfChanges& rest) {
    if (!rest.isLast || !GetDocGlobals())
        return;
    for (const auto& [id, before] : std::exchange(GetDocGlobals()->part<ChangingCurves>().all, {}))
        follow(id, before);
});
} // namespace

void noteCurveOf(const ZrDbObject& changing)
{
    const ZrDbObjectPointer<ZrDbEntity> owner(ZrDbVertex::cast(&changing) ? changing.ownerId()
                                                                          : ZrDbObjectId());
    if (owner && owner->impEntity()->parts() && GetDocGlobals())
        GetDocGlobals()->part<ChangingCurves>().all.try_emplace(owner->objectId(), *owner);
}
