// Moving, turning and scaling what a program has selected.
#include <algorithm>
#include <optional>

#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/matrices.h"
#include "modules/selection/selection_sets.h"
#include "selected/SSet.h"
#include "throat/list_errors.h"
#include "throat/named_sets.h"

namespace
{

// Numbers of old lists.
constexpr struct {
    int kind;
    int error;
} fixedKinds[] = {{17, ListError::SequenceEnd}, {24, ListError::Viewport}};

std::optional<int> whyNot(const ZrDbEntity& entity)
{
    const int kind = entity.impEntity()->tcode();
    if (kind < 0)
        return ListError::NothingToTransform;
    for (const auto& fixed : fixedKinds)
        if (kind == fixed.kind)
            return fixed.error;
    const ZrDbStub* const layer = entity.impEntity()->layer;
    if (layer && layer->has(ZrDbStubFlag::Locked))
        return ListError::LockedLayer;
    return {};
}

// Shapes keep their form, and aren't mirrored. The last row says nothing.
std::optional<ZrGeMatrix3d> evenMatrix(const double rows[4][4])
{
    ZrGeMatrix3d matrix;
    for (int row = 0; row < 3; ++row)
        std::copy_n(rows[row], 4, matrix.entry[row]);
    if (!matrix.isUniScaledOrtho() || matrix.det() <= 0)
        return {};
    return matrix;
}

} // namespace

int zredXformSS(const zds_name* set, const double rows[4][4])
{
    const SSet* const members = findSelectionSet(set);
    if (!members || !rows)
        return ListStatus::Error;
    const std::optional<ZrGeMatrix3d> matrix = evenMatrix(rows);
    if (!matrix)
        return failed(ListError::UnevenMatrix);
    for (const ent_id& member : *members)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(member.entity); entity)
            if (const auto error = whyNot(*entity))
                return failed(*error);

    bool areAll = true;
    for (const ZrDbObjectId id : members->ids()) // whoever hears of a change may change the set
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
            areAll = entity->transformBy(*matrix) == Zorv::eOk && areAll;
    return listStatus(areAll);
}
