/*
 * Serves modules that work on hatches: checks pattern names, fits a pattern's scale, turns objects
 * into hatches, tests a point against a hatch and traces boundaries. The functions for the current
 * hatch rest on isSingleHatchSelected, which gives an id only when one hatch alone is picked; they
 * then open it by that id.
 */
#include "modules/hatches/hatch_tools.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "boundaries/boundary_command.h"
#include "database/annotative_objects.h"
#include "database/hatch_patterns.h"
#include "database/open_objects.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "drawing/new_curves.h"
#include "hatch/hatch_settings.h"
#include "hatch/old_hatches.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "modules/selection/selection_sets.h"
#include "questions/questions.h"
#include "selected/document_selections.h"
#include "selected/SSet.h"
#include "selection/pick_first.h"
#include "selection/private/query_search.h"
#include "viewports/ZrViewport.h"

int zredValidPatternName(const ZrString& name)
{
    return ZrHatchPatternAcquisition::valid_hpname(name);
}

bool OPMCustomPatternValid(const ZrString& name)
{
    return zredValidPatternName(name) != PatternKind::Invalid;
}

Zorv::ErrorStatus zredHPFixScale(ZrDbObjectId id, int lines)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch)
        return hatch.openStatus();
    ZrDbExtents extents;
    const ZrDbHatchLines& families = hatch->impHatch()->lines;
    if (families.empty() || lines < 1 || hatch->getGeomExtents(extents) != Zorv::eOk)
        return Zorv::eNotApplicable;
    const double apart = std::hypot(families[0].offsetX, families[0].offsetY);
    const double width = extents.maxPoint().x - extents.minPoint().x;
    if (apart <= 0 || width <= 0)
        return Zorv::eNotApplicable;
    // Taken before the scale changes, since movePattern is given the old place to work from.
    const zr::PatternPlace before = zr::placeOf(*hatch);
    hatch->setPatternScale(before.scale * width / (apart * lines));
    auto status = zr::movePattern(*hatch, before);
    if (status == Zorv::eOk)
        status = hatch->evaluateHatch();
    return status;
}

Zorv::ErrorStatus zredConvertEntityToHatch(ZrDbHatch* hatch, ZrDbObjectId id, bool transferId)
{
    // The hatch must not be in a database yet, as it may take over the id of another object below.
    if (!hatch || !hatch->objectId().isNull())
        return Zorv::eBadArgument;
    const std::unique_ptr<ZrDbHatch> made = asHatch(id);
    if (!made)
        return Zorv::eWrongKind;
    hatch->copyFrom(made.get());
    // The copy then stands alone, so it lets go of the objects it is associated with; the source
    // object stays as it is.
    if (!transferId)
        return hatch->removeAssocObjIds();
    ZrDbEntity* old = nullptr;
    auto status = zrdbOpenObject(old, id, ZrDb::kForWrite);
    if (status != Zorv::eOk)
        return status;
    status = old->handOverTo(hatch, false);
    // eDeleteOld is the success here: the hatch has taken over the place in the database, and the
    // old object is left to the caller to delete. After another status the old object is only
    // closed.
    if (status != Zorv::eDeleteOld) {
        old->close();
        return status;
    }
    delete old;
    return Zorv::eOk;
}

bool isCurrentHatchAssociative()
{
    ZrDbObjectId id;
    // The id is set only on success, so && must keep the hatch from being opened otherwise.
    return isSingleHatchSelected(id) && ZrDbObjectPointer<ZrDbHatch>(id)->associative();
}

void setCurrentHatchAssociative(bool associative)
{
    ZrDbObjectId id;
    if (!isSingleHatchSelected(id))
        return;
    const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (hatch)
        hatch->setAssociative(associative);
}

bool zrdbHatchHitTest(ZrDbObjectId entity, const ZrGePoint3d& point, const ZrGeVector3d&)
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    const SelectionView view;
    if (!display || !view)
        return false;
    const ZrGePoint3d seen = view.viewport().cvwtd(point);
    CrossingBox shape;
    if (!view.pickBox({seen.x, seen.y}, false, shape.box))
        return false;

    std::vector<svector> borders; // of painted areas, and of the islands in them
    long long marker = 0;
    bool isMet = false;
    ZorvVectorIterator vectors;
    vectors.start(*display, segmentOf(entity), view.viewport().index());
    // Stops at the first stroke that the pick box meets. The marker is read before the step to the
    // next vector, so it stays that of the stroke met.
    for (; !vectors.atEnd() && !isMet; vectors.next()) {
        const LogicalVector& v = vectors.segment();
        const svector stroke{v.x1, v.y1, v.x2, v.y2};
        marker = vectors.marker();
        isMet = shape.test(stroke) == Verdict::Take;
        if (vectors.isEdgeOfArea())
            borders.push_back(stroke);
    }
    // Without a met stroke the loop has run to the end and the edges of areas are all gathered, so
    // the box can still be found inside a painted area, away from its borders.
    if (!isMet && !shape.takesArea(borders))
        return false;
    if (const DocumentSelections* const selections = documentSelections(); selections && selections->query)
        zrediSetSelectedEntitySelectionMarker(*selections->query, marker);
    return true;
}

Zorv::ErrorStatus zredTraceBoundary(const ZrGePoint3d& localPoint, bool detectIslands, ZrArray<void*>& curves)
{
    if (!curDwg)
        return Zorv::eNoDocument;
    TracedArea area = traceArea(localPoint);
    if (area.result != TraceResult::Found)
        return Zorv::eBadArgument;
    // Loops of text go first, so that the one kept without islands isn't one of them.
    std::erase_if(area.loops, [](const TracedLoop& loop) { return loop.isText; });
    if (!detectIslands)
        area.loops.resize(1);
    // The array may already hold curves; only what is added here decides the result.
    const int before = curves.length();
    for (const TracedLoop& loop : area.loops)
        for (std::unique_ptr<ZrDbEntity>& object : entitiesOf(loop, localPoint.z)) {
            object->setDatabaseDefaults(curDwg);
            // The caller owns the object from here on; the void pointer was made from a ZrDbEntity
            // pointer.
            curves.append(object.release());
        }
    return curves.length() > before ? Zorv::eOk : Zorv::eBadArgument;
}

// The first picked objects are looked at only while the document isn't locked. `id` keeps its
// value unless the answer is true.
bool isSingleHatchSelected(ZrDbObjectId& id)
{
    const ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    if (!document || document->lockMode(false) != ZrAp::kNotLocked)
        return false;
    SSet picked = pickedFirst().objects();
    if (picked.count() != 1)
        return false;
    const ZrDbObjectId found = picked.ids()[0];
    const ZrDbObjectPointer<ZrDbEntity> object(found);
    if (!object || object->isA() != ZrDbHatch::desc())
        return false;
    id = found;
    return true;
}
