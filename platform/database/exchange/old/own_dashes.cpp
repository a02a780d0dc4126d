/*
 * Finds entities whose dashes are scaled by a factor of their own, and tells the name of the
 * linetype that stands for each pair of linetype and factor. The constructor walks all blocks and
 * records each pair once; of() works out the pair of an entity again and looks it up. Both rely on
 * kindOf, so of() needs the block that the entity was gathered from.
 */
#include "database/exchange/old/own_dashes.h"

#include "database/dash_scale.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbSpace.h"

namespace zr
{

// With an ltscale of 1 and 50 for the model, m_onSheet is 0.02: an entity on the sheet with a
// scale of 50 comes out at 1 and needs no linetype of its own. A scale that isn't positive can't
// be divided by, and leaves the factor at 1.
OwnDashes::OwnDashes(ZrDbImpDatabase& drawing, ZrDbObjectId sheet)
    : m_drawing(drawing), m_sheet(sheet), m_scale(zrdbDashScaleOfModel(drawing.header())),
      m_onSheet(m_scale > 0 ? drawing.header().ltscale() / m_scale : 1)
{
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.table(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i)
        gather(blocks->idAt(i));
}

void OwnDashes::gather(ZrDbObjectId block)
{
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    for (ZrDbStub* stub = space ? space->first(true) : nullptr; stub; stub = ZrDbSpace::next(stub, true))
        if (const auto* const entity = ZrDbEntity::cast(stub->slowObject())) {
            ZrDbObjectId linetype;
            if (const Kind kind = kindOf(*entity, block, linetype); kind.linetype)
                m_linetypes.try_emplace(kind, linetype);
        }
}

ZrString OwnDashes::of(const ZrDbEntity& entity, ZrDbObjectId block) const
{
    ZrDbObjectId linetype;
    // Empty kinds are never recorded, so entities without a factor or dashes find nothing here.
    const auto found = m_linetypes.find(kindOf(entity, block, linetype));
    return found == m_linetypes.end() ? ZrString() : found->second.name;
}

// What lies on layer 0 of a block has the linetype of whatever layer that block is on.
OwnDashes::Kind OwnDashes::kindOf(const ZrDbEntity& entity, ZrDbObjectId block, ZrDbObjectId& linetype) const
{
    const bool isOnSheet = block == m_sheet, isInBlock = !isOnSheet && block != m_drawing.modelSpace;
    // As float, factors that differ only by rounding fall into one kind, and the comparison with 1
    // holds.
    const auto longer = static_cast<float>(entity.linetypeScale() * (isOnSheet ? m_onSheet : 1));
    if (longer == 1 || ZrDbBlockReference::cast(&entity))
        return {};
    linetype = entity.linetypeId();
    if (linetype == m_drawing.linetypeByLayer && !(isInBlock && entity.layerId() == m_drawing.layerZero)) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity.layerId());
        linetype = layer ? layer->linetypeObjectId() : ZrDbObjectId();
    }
    const ZrDbObjectPointer<ZrDbLinetypeTableRecord> record(linetype);
    if (!record || !record->dashCount())
        return {};
    const ZrDbStub* const stub = linetype;
    return {stub->handle, longer};
}

} // namespace zr
