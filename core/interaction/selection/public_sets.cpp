/*
 * Turns the entries of a named selection set into objects that programs can read. Each entry is
 * resolved to a path that ends with the object itself; the object and its picked parts take their
 * transform and containers from it. How it was picked, and where, comes from the selector.
 */
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "selected/SSet.h"
#include "selection/ZrEdSelectionSet.h"
#include "throat/named_sets.h"

static ZrDbObjectIdArray pathOf(const ent_id& entry)
{
    int method = 0;
    return extractFullPath(entry, method);
}

ZrEdSelectionDetails::ZrEdSelectionDetails(const ZrDbObjectIdArray& path)
{
    // In path order: for A, B, line the transform is A times B, and the last id, the object
    // itself, is left out.
    for (int depth = 0; depth < path.length() - 1; ++depth)
        if (const ZrDbObjectPointer<ZrDbBlockReference> block(path[depth]); block)
            m_transform.postMultBy(block->blockTransform());
    // The other way round: the same path gives B, then A.
    for (int depth = path.length() - 2; depth >= 0; --depth)
        m_containers.append(path[depth]);
}

ZrEdSelected::ZrEdSelected(const SelectorPtr& selector, long long marker, const ZrDbObjectIdArray& path)
    : m_marker(marker), m_details(path)
{
    const bool isNested = selector && selector->type() == Selector::Nested;
    const SelectorPtr& pick = isNested ? selector->leaf.pick : selector;
    if (!pick)
        return;
    m_method = pick->type();
    m_points = pick->points;
    // A fence that has recorded its crossings tells those places instead of its own corners.
    if (pick->type() == Selector::Fence && !pick->crossed.empty()) {
        m_points.clear();
        for (const Selector::Crossed& crossed : pick->crossed)
            m_points.push_back(crossed.point);
    }
}

ZrEdSelectedSubObject::ZrEdSelectedSubObject(const subent_id& part, const ZrDbObjectIdArray& path)
    : ZrEdSelected(part.selector, part.marker, path), m_path(path, part.id)
{
}

ZrEdSelectedObject::ZrEdSelectedObject(const ent_id& entry) : ZrEdSelectedObject(entry, pathOf(entry)) {}

ZrEdSelectedObject::ZrEdSelectedObject(const ent_id& entry, const ZrDbObjectIdArray& path)
    : ZrEdSelected(entry.selector, entry.marker, path), m_id(path.last())
{
    if (entry.hasParts())
        for (const subent_id& part : *entry.parts)
            m_parts.emplace_back(part, path);
}

int ZrEdSelectionSet::initSelectionSet(const zds_name* name)
{
    m_objects.clear();
    const SSet* const set = findSelectionSet(name);
    if (!set)
        return ListStatus::Error;
    for (const ent_id& entry : *set)
        m_objects.emplace_back(entry);
    return ListStatus::Normal;
}
