/*
 * Picks annotation scales of a drawing and hands them out as an array with its count, which
 * zredFreeScaleList takes back. The shorter entry point passes an empty list of ids to the fuller
 * one. That one gathers the ids to be spared, then walks the scales of the drawing and takes those
 * that pass.
 */
#include "viewports/listed_scales.h"

#include <memory>

#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbViewport.h"

void zredLoadAndFilterScaleList(ZrScaleEntry*& list, int& count, bool filterXrefScales,
                                bool keepViewportScales, ZrDbDatabase* drawing)
{
    zredLoadAndFilterRefScaleList(list, count, filterXrefScales, keepViewportScales, {}, drawing);
}

void zredLoadAndFilterRefScaleList(ZrScaleEntry*& list, int& count, bool filterXrefScales,
                                   bool keepViewportScales, const ZrDbObjectIdArray& keepIds,
                                   ZrDbDatabase* given)
{
    const ZrDbDatabase* const drawing = given ? given : zrdbHostApplicationServices()->workingDatabase();
    // The count stays untouched too, so a caller has to give both a value beforehand.
    if (!drawing)
        return;
    ZrDbObjectIdArray kept = keepIds;
    if (filterXrefScales) {
        kept.append(drawing->cannoscaleId());
        for (const ZrDbObjectId id : keepViewportScales ? drawing->getViewportArray() : ZrDbObjectIdArray())
            if (const ZrDbObjectPointer<ZrDbViewport> viewport(id); viewport)
                kept.append(viewport->annotationScale());
    }
    std::vector<ZrDbAnnotationScale> taken;
    for (const ZrDbObjectId id : zrdbScaleIds(drawing)) {
        const std::unique_ptr<ZrDbAnnotationScale> scale = zrdbAnnotationScaleOf(id);
        ZrString name;
        // When filtering, a name with _XREF anywhere in it passes only if its id was kept. A scale
        // whose name can't be read is left out either way.
        if (scale && scale->getName(name) == Zorv::eOk &&
            (!filterXrefScales || name.find(L"_XREF") == ZrString::npos || kept.contains(id)))
            taken.push_back(*scale);
    }
    list = zrdbNewScaleList(taken, count);
}

void zredFreeScaleList(ZrScaleEntry* list, int count)
{
    zrdbFreeScaleList(list, count);
}
