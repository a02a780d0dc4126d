/*
 * Builds the chain from a nesting stack or from a pick, and answers questions about its outermost
 * object. Each question opens that object by the id from top(); an empty chain gives a null id,
 * nothing opens, and the answer is false.
 */
#include "selected/ZrRolloverEntityChain.h"

#include <algorithm>

#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbTable.h"
#include "display/entity_segments.h"
#include "selected/locked_layers.h"
#include "selected/picking_record.h"

ZrRolloverEntityChain::ZrRolloverEntityChain(const elab_stack& path)
{
    for (const auto& entry : path.entries)
        objectIds().append(entityOfKey(entry.address));
}

ZrRolloverEntityChain::ZrRolloverEntityChain(const ent_id& picked)
{
    // Only a Nested record carries a path in its leaf, so both the ids and the record's type are
    // tested before that path is used.
    const bool isNested =
        picked.leaf != picked.entity && picked.selector && picked.selector->type() == Selector::Nested;
    // A pick with parts keeps the chain at the one entity, even if it went through a block.
    if (isNested && !picked.hasParts())
        *this = ZrRolloverEntityChain(picked.selector->leaf.path);
    else if (!picked.entity.isNull())
        objectIds().append(picked.entity);
    // Comes after the chain is built, because the assignment above replaces the whole object and
    // would drop a part set earlier.
    if (picked.hasParts())
        setSubentId(picked.parts->front().id);
    else if (picked.marker > 0 && ZrDbObjectId(picked.entity).objectClass() == ZrDbTable::desc())
        setSubentId({ZrDb::kClassSubentType, picked.marker}); // the text of a cell
}

void ZrRolloverEntityChain::truncate()
{
    if (!isNull())
        objectIds() = {top()};
}

bool ZrRolloverEntityChain::isAnnotative(bool& severalScales) const
{
    const ZrDbObjectPointer<ZrDbEntity> entity(top());
    const bool is = entity && zrdbIsAnnotative(entity.object());
    ZrDbObjectContextDataIterNoLock scales(is ? entity.object() : nullptr,
                                           zrdbAnnotationScaleCollectionName());
    int count = 0;
    for (; !scales.done(); scales.next())
        ++count;
    // Written on every call: one scale gives false, two give true.
    severalScales = count > 1;
    return is;
}

bool ZrRolloverEntityChain::isOnLockedLayer() const
{
    const ZrDbObjectPointer<ZrDbEntity> entity(top());
    return entity && ::isOnLockedLayer(*entity);
}

bool ZrRolloverEntityChain::isConstrained() const
{
    const ZrDbObjectPointer<ZrDbEntity> entity(top());
    ZrDbObjectIdArray actions;
    if (entity)
        ZrDbAssocAction::getActionsDependentOnObject(&*entity, true, true, actions);
    // Other associative actions that depend on the object don't count.
    return std::ranges::any_of(actions, [](ZrDbObjectId id) {
        return id.objectClass()->isDerivedFrom(ZrDbAssoc2dConstraintGroup::desc());
    });
}
