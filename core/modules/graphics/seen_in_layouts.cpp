/*
 * Finds, for each layout, which object of its space shows each given entity, and collects those
 * that no layout shows. A ShownBlocks is built for each layout: it walks the space and the blocks
 * inserted in it, then answers by the owner of an entity. The export runs the same grouping for
 * the sake of the unseen objects, but writes no file.
 */
#include "modules/graphics/seen_in_layouts.h"

#include <set>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayout.h"

namespace
{
// The first object of a space that shows each block.
class ShownBlocks
{
public:
    explicit ShownBlocks(ZrDbObjectId space) : m_space(space) { add(space, {}); }

    // Goes by the owner: an entity right in the space shows itself, one in a block is shown by the
    // reference noted for that block. One that can't be opened counts as not seen.
    ZrDbObjectId shownBy(ZrDbObjectId entity) const // null: it isn't seen
    {
        const ZrDbObjectPointer<ZrDbEntity> object(entity);
        if (!object)
            return {};
        if (object->ownerId() == m_space)
            return entity;
        const auto found = m_shownBy.find(object->ownerId());
        return found == m_shownBy.end() ? ZrDbObjectId() : found->second;
    }

private:
    void add(ZrDbObjectId block, ZrDbObjectId outermost)
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
        if (!record)
            return;
        for (ZrDbBlockTableRecordIterator each(record->space(), true, true); !each.done(); each.step()) {
            const ZrDbObjectPointer<ZrDbBlockReference> reference(each.getEntityId());
            if (!reference)
                continue;
            const ZrDbObjectId within = reference->blockTableRecord();
            // The outermost reference is passed down: if R1 in the space shows block A, and R2
            // inside A shows block B, both blocks are noted with R1.
            const ZrDbObjectId shows = outermost.isNull() ? reference->objectId() : outermost;
            // A block is entered only when it is new to the map. So the first reference found
            // wins, and blocks that contain each other can't make the recursion endless.
            if (!within.isNull() && m_shownBy.emplace(within, shows).second)
                add(within, shows);
        }
    }

    const ZrDbObjectId m_space;
    std::map<ZrDbObjectId, ZrDbObjectId> m_shownBy;
};
} // namespace

Zorv::ErrorStatus zredGroupEntitiesForRegen(ZrDbDatabase* drawing, const ZrDbObjectIdArray& entities,
                                            ZrArray<LayoutEntityGroup>& groups, ZrDbObjectIdArray* unseen)
{
    if (!drawing)
        return Zorv::eNoDatabase;
    std::set<ZrDbObjectId> seen;
    const ZrDbObjectPointer<ZrDbDictionary> layouts(drawing->layoutDictionaryId());
    for (ZrDbDictionaryIterator each(layouts); layouts && !each.done(); each.next()) {
        const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId());
        if (!layout)
            continue;
        LayoutEntityGroup group{layout->objectId(), layout->getBlockTableRecordId(), {}};
        const ShownBlocks blocks(group.space);
        for (const ZrDbObjectId entity : entities)
            if (const ZrDbObjectId shown = blocks.shownBy(entity); !shown.isNull()) {
                group.entities[entity] = shown;
                seen.insert(entity);
            }
        // Appended even when none of the entities was found, so each layout that opens has its
        // group.
        groups.append(group);
    }
    for (const ZrDbObjectId entity : entities)
        if (unseen && !seen.contains(entity))
            unseen->append(entity);
    return Zorv::eOk;
}

Zorv::ErrorStatus zredExportDrawStream(const ZrDbObjectIdArray& entities, ZrString&, int,
                                       ZrDbObjectIdArray* unseen, ZrDbObjectIdArray*)
{
    if (!curDwg)
        return Zorv::eNoDatabase;
    if (entities.isEmpty())
        return Zorv::eBadArgument;
    ZrArray<LayoutEntityGroup> groups;
    // Called only to fill `unseen`; the groups are dropped.
    zredGroupEntitiesForRegen(curDwg, entities, groups, unseen);
    return Zorv::eNoFile;
}

Zorv::ErrorStatus zredImportDrawStream(const wchar_t*, ZrDbDatabase* drawing, ZrArray<ZrDbHandle>*)
{
    return drawing || curDwg ? Zorv::eNoFile : Zorv::eNoDatabase;
}
