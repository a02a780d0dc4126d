/*
 * Answers what panels and modules ask about the editor: what is picked, of what kind an object is,
 * whether a drawing has images, how far the visible objects reach, which file name is free. These
 * answers are worked out anew at each call. What is set here is kept elsewhere: the dimensioning
 * mark with the document, the status with the running command. Questions about model documentation
 * go to another module, if it is there.
 */
#include "modules/panels/editor_queries.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbXrefGraph.h"
#include "documents/ZrApDocImpManager.h"
#include "grips/grips.h"
#include "panels/providers.h"
#include "regeneration/seen_parts.h"
#include "runtime/modules.h"
#include "selected/document_selections.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "viewports/current_viewport.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"
#include "window/view_extents.h"

namespace
{
struct DimensioningMark {
    bool isSet = false;
};

// A class counts if it is one of the kinds or derived from one; null is none of them.
template <class... Kinds> bool isAnyOf(const ZrRxClass* kind)
{
    return kind && (kind->isDerivedFrom(Kinds::desc()) || ...);
}

// Rectangles that only touch meet as well: an xMax of 5 and an xMin of 5 are enough.
bool meets(const DisplayRect& a, const DisplayRect& b)
{
    return a.xMin <= b.xMax && b.xMin <= a.xMax && a.yMin <= b.yMax && b.yMin <= a.yMax;
}

bool containsImage(const ZrDbDatabase& drawing)
{
    for (SymUtil::Iterator each(SymUtil::kBlock, &drawing, SymUtil::Iterator::kPattern, L"*"); !each.done();
         each.step()) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(each.getRecordId());
        // Blocks of external references are passed over, because DwgContainsImageOrWipeout goes
        // through the drawings behind them by itself.
        if (!block || block->isFromExternalReference())
            continue;
        // The class is taken from the id, so the entities needn't be opened here one by one.
        for (ZrDbBlockTableRecordIterator entity(block->space(), true, true); !entity.done(); entity.step())
            if (isAnyOf<ZrDbRasterImage>(entity.getEntityId().objectClass()))
                return true;
    }
    return false;
}
} // namespace

void zredSetIsDimensioning(bool isDimensioning)
{
    if (ZrDocGlobals* const globals = GetDocGlobals())
        globals->part<DimensioningMark>().isSet = isDimensioning;
}

bool zredGetIsDimensioning()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->part<DimensioningMark>().isSet;
}

bool zredGetPickFirstSelectionSet(ZrDbObjectIdArray& ids)
{
    // Adds to ids and doesn't empty it first. A picked entity without a hot grip is left out. The
    // answer only tells whether the document has selections at all, so true may come with nothing
    // added.
    const DocumentSelections* const selections = documentSelections();
    if (selections)
        for (const ent_id& each : selections->picked)
            if (zredHasHotGrips(each.entity))
                ids.append(each.entity);
    return selections;
}

bool zredHasHotGrips(ZrDbObjectId entity)
{
    return GetDocGlobals() && !hotGripees(entity).empty();
}

ZrDbObjectId getSelectedTable()
{
    ZrDbObjectIdArray ids;
    ZrArray<ZrDbFullSubentPath> parts;
    ZrDataItemSelectionHost().getPickfirstSelectionSet(ids, parts);
    // Just one whole object may be picked: a second one, or a part of something, gives a null id.
    // Whether it can be opened as a table decides about its kind.
    const bool isTable = ids.length() == 1 && parts.isEmpty() && ZrDbObjectPointer<ZrDbTable>(ids[0]);
    return isTable ? ids[0] : ZrDbObjectId();
}

bool isArcEntity(const ZrRxClass* kind, bool splinesToo)
{
    return isAnyOf<ZrDbArc, ZrDbCircle, ZrDbEllipse>(kind) || (splinesToo && isAnyOf<ZrDbSpline>(kind));
}

bool isKindOfDimension(ZrDbObjectId object)
{
    return isAnyOf<ZrDbDimension, ZrDbLeader, ZrDbMLeader, ZrDbFcf>(object.objectClass());
}

bool DwgContainsImageOrWipeout()
{
    ZrDbXrefGraph graph;
    if (!curDwg || getXrefGraphForDb(curDwg, graph) != Zorv::eOk)
        return false;
    // A node may have no database; it is skipped. The first image that is found ends the search.
    for (std::size_t i = 0; i < graph.numNodes(); ++i)
        if (const ZrDbDatabase* const drawing = graph.xrefNode(i)->database;
            drawing && containsImage(*drawing))
            return true;
    return false;
}

void zredComputeVisibleExtents(ZrViewport* viewport, ZrDbExtents& extents)
{
    if (!viewport)
        return;
    // boxInView isn't told a viewport, so this one has to be current while the parts are measured.
    const OverrideCurrentVp current(viewport);
    const DisplayRect seen = viewport->scale().window;
    for (const ZrDbObjectId each : objectsIn(seen))
        forEachSeenPart(each, [&](const SeenPart& part) {
            ZrDbExtents own;
            // Parts with limits are left out, and so are those without extents. The box is brought
            // into the world first and then counts whole: where view and world agree, a window
            // from 0 to 10 and a box from 8 to 15 take the extents to 15. What extents held before
            // stays in it.
            if (part.limits.empty() && part.entity.getGeomExtents(own) == Zorv::eOk) {
                own.transformBy(part.toWorld);
                if (const auto box = boxInView(own); box && meets(*box, seen))
                    extents.grow(own);
            }
            return true;
        });
}

bool zredSetCurrentCommandStatus(int status)
{
    CommandStackItem* const command = GetDocGlobals() ? GetCurrentCommand() : nullptr;
    if (command)
        command->setStatus(status);
    // False means that there is no document or no command in it, and that the status was set
    // nowhere.
    return command;
}

void zredSetZrApDocManagerCloseActionHost(IZrApDocManagerCloseActionHost* host)
{
    if (ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj())
        manager->setCloseActionHostImp(host);
}

// A file keeps the name until it is known to be free.
bool UniqueName(const wchar_t* folder, const wchar_t* name, const wchar_t* extension, ZrString& path)
{
    CZrUiPathname file;
    if (file.Parse(folder) != 0 || file.AppendComponent(name) != 0 || file.AddExtensionAlways(extension) != 0)
        return false;
    // Cleared only when folder, name and extension fit together; before that a failure leaves the
    // caller's path alone.
    path.clear();
    if (file.GetUniqueName(true) != 0)
        return false;
    // Taken before the file is removed, so if Remove fails the path is filled in although the
    // answer is false. After success no file holds the name any longer, and the caller has to
    // create his own soon.
    path = file.GetFullPath();
    return file.Remove() == 0;
}

void zredComputeVisibleExtentsLegacy(ZrViewport* viewport, ZrDbExtents& extents)
{
    zredComputeVisibleExtents(viewport, extents);
}

static const wchar_t* const modelDocumentation = L"ZRMELVANEOBJ";

bool zredIsViewRepBlockReference(const ZrRxClass* kind)
{
    // Looked up by name at each call, so the module may be loaded later. The cast must match the
    // function over there, as the compiler can't check it. Without the module no class is of this
    // kind.
    void* const ask = zrrxGetServiceSymbolAddr(modelDocumentation, "IsDerivedFromViewRepBlockReference");
    return ask && reinterpret_cast<bool (*)(const ZrRxClass*)>(ask)(kind);
}

int zredGetModelDocViewportId(const ZrDbEntity* entity, ZrDbObjectId& viewport)
{
    void* const ask = zrrxGetServiceSymbolAddr(modelDocumentation, "GetModelDocViewportId");
    // Without the module the answer is 0, and viewport stays as it was.
    return ask ? reinterpret_cast<int (*)(const ZrDbEntity*, ZrDbObjectId&)>(ask)(entity, viewport) : 0;
}
