/*
 * Finds and sets the scale at which annotations are shown, and whether those without that scale
 * are shown too. The source depends on tile mode: the drawing for the model, the viewport entity
 * or the layout otherwise. A new scale goes through setAnnoScale, which lets annotative objects
 * follow, tells the database at which scale to work and asks for a redraw. Readers take the state
 * from the drawing each time, so a change must be stored there before redrawAnnotations is called.
 */
#include "viewports/annotation_scale.h"

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "base/old_globals.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbViewport.h"
#include "notices/editor_notices.h"
#include "settings/preference_block.h"
#include "settings/preference_table.h"
#include "variables/asymb.h"
#include "viewports/open_layouts.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

using Status = Zorv::ErrorStatus;
using ScaleCopy = std::unique_ptr<ZrDbAnnotationScale>;

namespace
{

// A reference to the stored preference itself, not a copy: b_annoautoscale writes through it and
// hands its address to UpdatePreferences. Without a drawing the model's preference is taken.
short& autoScale()
{
    return curDwg && !isTileModeOn() ? prefs().AnnoAutoScaleLayout : prefs().AnnoAutoScale;
}

// The window that shows the model, in a layout; null on the sheet itself.
ZrDbObjectId floatingViewport()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport && !viewport->isPaperspace() ? viewport->vportEntityId() : ZrDbObjectId();
}

Status setModelScale(const ZrDbAnnotationScale& scale)
{
    const ZrDbObjectId old = curDwg->cannoscaleId(), wanted = scale.uniqueIdentifier();
    // Here the objects follow before the drawing has the new scale; for a viewport of a layout the
    // scale is set first. The empty braces stand where a viewport passes its list of frozen
    // layers.
    zrdbAnnoAutoScale(curDwg, old, wanted, {}, static_cast<AutoScale>(autoScale()));
    const Status status = curDwg->setCannoscale(&scale);
    if (status == Zorv::eOk) {
        zrdbWorkAtScale(curDwg, wanted);
        redrawAnnotations();
    }
    return status;
}
} // namespace

std::unique_ptr<ZrDbAnnotationScale> annotationScaleNamed(const ZrString& name)
{
    const ZrDbObjectContextCollection* const scales =
        curDwg->objectContextManager()->contextCollection(zrdbAnnotationScaleCollectionName());
    return ScaleCopy(ZrDbAnnotationScale::cast(scales->getContext(name)));
}

bool annotationsAreAllVisible()
{
    // Without a drawing nothing counts as hidden. A layout that can't be opened gives false
    // instead, and one that was opened has to be closed again before the return.
    if (!curDwg)
        return true;
    if (isTileModeOn())
        return curDwg->annoAllVisible();
    ZrDbLayout* const layout = openShownLayout(ZrDb::kForRead);
    const bool areVisible = layout && layout->annoAllVisible();
    if (layout)
        closeLayout(layout);
    return areVisible;
}

ZrDbObjectId annotationScaleOf(const ZrViewport& viewport)
{
    const ZrDbHeader& header = *activeHeader();
    if (header.tilemode())
        return header.cannoscaleId();
    if (viewport.isPaperspace())
        return {};
    const ZrDbObjectPointer<ZrDbViewport> entity(viewport.vportEntityId());
    // A viewport that can't be opened, or has no scale yet, falls back to the model's.
    return entity && !entity->annotationScale().isNull() ? entity->annotationScale() : header.cannoscaleId();
}

AnnotationsDrawn annotationsDrawnIn(const ZrViewport& viewport)
{
    return {annotationScaleOf(viewport), annotationsAreAllVisible()};
}

void redrawAnnotations()
{
    // The marks of each window in the list get the scale and visibility that hold now. The
    // entities are only queued, so callers must have made their change before.
    for (ZrViewport* each = windlist; each; each = each->next())
        each->regenMarks().drawnWith.annotations = annotationsDrawnIn(*each);
    zrdbQueueAnnotationEntitiesForRegen(curDwg);
}

bool lacksScaleOf(const ZrViewport& viewport, const ZrDbEntity& entity)
{
    // An entity without a stub lacks nothing. The flag is tested early, which spares entities
    // without scales the opening of layout and viewport.
    const ZrDbStub* const stub = entity.objectId();
    return stub && stub->has(ZrDbStubFlag::HasScales) && !annotationsAreAllVisible() &&
           zrdbAnnotationView(entity, annotationScaleOf(viewport), false) == AnnotationView::Hidden;
}

ZrDbObjectId annotationScaleInUse()
{
    if (!curDwg)
        return {};
    if (workingInPaperSpace())
        return zrdbGetUnitScaleContext(curDwg);
    const ScaleCopy scale = BagVars::getAnnoScale();
    return scale ? scale->uniqueIdentifier() : curDwg->cannoscaleId();
}

void workAtScaleOfViewport()
{
    if (workingInPaperSpace())
        zrdbWorkOnSheet(curDwg);
    else if (const ScaleCopy scale = BagVars::getAnnoScale())
        zrdbWorkAtScale(curDwg, scale->uniqueIdentifier());
}

Status updateViewportAnnotationScale(ZrDbViewport* viewport, const ZrDbAnnotationScale* scale)
{
    if (!viewport || !viewport->isWriteEnabled() || !scale || scale->uniqueIdentifier().isNull())
        return Zorv::eBadArgument;
    const ZrDbObjectId old = viewport->annotationScale(), wanted = scale->uniqueIdentifier();
    const Status status = viewport->setAnnotationScale(wanted);
    // With no earlier scale there is nothing for the objects to follow from. Otherwise the result
    // is that of the objects, and the viewport has its new scale by then.
    if (status != Zorv::eOk || old.isNull())
        return status;
    return zrdbAnnoAutoScale(viewport->database(), old, wanted, viewport->getFrozenLayerList(),
                             static_cast<AutoScale>(autoScale()));
}

namespace BagVars
{

ScaleCopy getAnnoScale()
{
    if (!curDwg)
        return nullptr;
    if (isTileModeOn())
        return curDwg->cannoscale();
    const ZrViewport* const current = GetCurVP();
    const ZrDbObjectPointer<ZrDbViewport> viewport(current ? current->vportEntityId() : ZrDbObjectId());
    return viewport ? zrdbAnnotationScaleOf(viewport->annotationScale()) : nullptr;
}

bool setAnnoScale(const ZrDbAnnotationScale* scale, const wchar_t* variableName)
{
    if (!curDwg || !scale)
        return false;
    if (isTileModeOn())
        return setModelScale(*scale) == Zorv::eOk;
    const ZrDbObjectId id = floatingViewport();
    if (id.isNull())
        return false;
    // Sent only after the early returns, so that the notice below, which tells whether the change
    // took, follows it.
    zredSendSysVarWillChange(variableName);
    ZrDbViewport* viewport = nullptr; // its layer may be locked
    Status status = zrdbForceOpenObjectOnLockedLayer(viewport, id);
    if (viewport) {
        status = updateViewportAnnotationScale(viewport, scale);
        // Closed before the next two calls, since both open the same viewport again to read its
        // scale.
        viewport->close();
        workAtScaleOfViewport();
        redrawAnnotations();
    }
    zredSendSysVarChanged(variableName, status == Zorv::eOk);
    return status == Zorv::eOk;
}

// Variables

bool b_cannoscalevalue(bool set, const asymb&, SysvarValue& value)
{
    if (set)
        return true;
    value.real = 1;
    if (const ScaleCopy scale = getAnnoScale())
        scale->getScale(value.real);
    return true;
}

bool b_annoallvisible(bool set, const asymb& variable, SysvarValue& value)
{
    if (!curDwg)
        return false;
    if (!set) {
        value.number = annotationsAreAllVisible();
        return true;
    }
    const bool areVisible = value.number != 0;
    if (isTileModeOn()) {
        curDwg->setAnnoAllVisible(areVisible);
    } else {
        zredSendSysVarWillChange(variable.name);
        // The layout is closed before the redraw, which opens it again to read the flag.
        ZrDbLayout* const layout = openShownLayout(ZrDb::kForWrite);
        const bool done = layout && layout->setAnnoAllVisible(areVisible) == Zorv::eOk;
        if (layout)
            closeLayout(layout);
        zredSendSysVarChanged(variable.name, done);
    }
    redrawAnnotations();
    return true;
}

// Layouts have a value of their own.
bool b_annoautoscale(bool set, const asymb&, SysvarValue& value)
{
    short& kept = autoScale();
    if (set) {
        kept = static_cast<short>(value.number);
        UpdatePreferences(&kept);
    } else {
        value.number = kept;
    }
    return true;
}

} // namespace BagVars

// The handlers are registered while this static gets its value, so no other code has to call for
// it.
[[maybe_unused]] static const bool areHandled =
    handleVariables({{L"CANNOSCALEVALUE", BagVars::b_cannoscalevalue},
                     {L"ANNOALLVISIBLE", BagVars::b_annoallvisible},
                     {L"ANNOAUTOSCALE", BagVars::b_annoautoscale}});
