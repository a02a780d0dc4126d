#include "scripting/left_curves.h"

#include <map>
#include <optional>
#include <set>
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
    bool hasFollowed = false;      // in the midst of a program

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
    std::set<ZrDbObjectId> left; // behind their corners, maybe: a list has changed them since
};

// Who moves all of them moves none twice. Once the curve has followed, a program that goes on moves some that
// lie there already: then its corners alone tell where it is.
bool mustFollow(const Fitted& now, const Fitted& before)
{
    const bool isMoved = now.made != before.made, hasOtherCorners = now.drawn != before.drawn;
    return !now.made.empty() &&
           (before.hasFollowed ? isMoved || hasOtherCorners : !isMoved && hasOtherCorners);
}

void follow(ZrDbObjectId id, Fitted& before)
{
    const ZrDbObjectPointer<ZrDbEntity> owner(id);
    if (!owner || !owner->impEntity()->parts() || !mustFollow(Fitted(*owner), before) ||
        owner->upgradeOpen() != Zorv::eOk || zr::fitAgain(*owner) != Zorv::eOk)
        return;
    before = Fitted(*owner);
    before.hasFollowed = true;
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(owner->ownerId()); block && !block->isLayout())
        blockHasChanged(block->objectId());
}

// Also for the commands that a program calls: they measure, plot and save.
[[maybe_unused]] const bool isFollowed = changesRest.follow([](const RestOfChanges& rest) {
    if (!GetDocGlobals())
        return;
    ChangingCurves& changing = GetDocGlobals()->part<ChangingCurves>();
    for (const ZrDbObjectId id : std::exchange(changing.left, {}))
        follow(id, changing.all.at(id));
    if (rest.isLast)
        changing = {};
});
} // namespace

void noteCurveOf(const ZrDbObject& changing)
{
    const ZrDbObjectPointer<ZrDbEntity> owner(ZrDbVertex::cast(&changing) ? changing.ownerId()
                                                                          : ZrDbObjectId());
    if (!owner || !owner->impEntity()->parts() || !GetDocGlobals())
        return;
    ChangingCurves& curves = GetDocGlobals()->part<ChangingCurves>();
    curves.all.try_emplace(owner->objectId(), *owner);
    curves.left.insert(owner->objectId());
}
