/*
 * An all-or-nothing search: the whole list of ids is checked first, then the references to them
 * that lie in model space are gathered, and only then are selection and view changed. A call that
 * ends with any number but 0 therefore leaves both as they were. The single-id form wraps its id
 * in a list and takes the same path.
 */
#include "references/show_references.h"

#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImageDefinition.h"
#include "selected/SSet.h"
#include "selection/pick_first.h"
#include "window/view_extents.h"

namespace Quenlark::Zorvexa::Core::Xrefs
{
namespace
{

int zoomToObjects(const ZrDbObjectIdArray& ids)
{
    constexpr int nothing = 4;
    SSet objects;
    for (const ZrDbObjectId id : ids)
        objects.add(id);
    // Tested before the selection is replaced, so a search without result doesn't cost the user
    // what was picked.
    if (objects.is_empty())
        return nothing;
    pickedFirst().replaceAndTell(objects);
    showAll(extentsOf(objects));
    return 0;
}

// Null: nothing that the drawing shows from elsewhere.
const ZrRxClass* kindOf(ZrDbObjectId id)
{
    // What comes back is the base class, not the object's own, so two definitions of different
    // classes derived from the underlay definition still count as one kind, and kinds can be
    // compared by pointer.
    for (const ZrRxClass* const kind :
         {ZrDbBlockTableRecord::desc(), ZrDbRasterImageDef::desc(), ZrDbUnderlayDefinition::desc()})
        if (id.objectClass()->isDerivedFrom(kind))
            return kind;
    return nullptr;
}

} // namespace

int showInModelSpace(const ZrDbObjectIdArray& ids)
{
    if (ids.isEmpty())
        return 1;
    const ZrRxClass* kind = nullptr;
    for (const ZrDbObjectId id : ids) {
        if (id.isNull() || !id.isValid())
            return 1;
        if (!id.database()->tilemode())
            return 2;
        const ZrRxClass* const own = kindOf(id);
        if (!own)
            return 5;
        // The first id has nothing to be compared with; each later one must match it.
        if (kind && own != kind)
            return 6;
        kind = own;
    }
    ZrDbObjectIdArray found;
    for (const ZrDbObjectId id : ids) {
        ZrDbObjectIdArray references = zr::imagesOf(id);
        if (kind == ZrDbBlockTableRecord::desc()) {
            const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
            if (!block)
                return 3;
            block->getBlockReferenceIds(references);
        }
        // References on a layout or nested in another block have another owner and are left out.
        // If there are no others, the result is 4.
        for (const ZrDbObjectId reference : references)
            if (static_cast<ZrDbStub*>(reference)->owner ==
                static_cast<ZrDbStub*>(id.database()->modelSpaceId()))
                found.append(reference);
    }
    return zoomToObjects(found);
}

int showInModelSpace(const ZrDbObjectId& block)
{
    ZrDbObjectIdArray one;
    one.append(block);
    return showInModelSpace(one);
}

} // namespace Quenlark::Zorvexa::Core::Xrefs
