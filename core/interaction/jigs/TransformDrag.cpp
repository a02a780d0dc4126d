/*
 * Shows copies of the selected objects moving with a matrix that the caller's sampler supplies.
 * run() hands this object to the drag engine, whose callbacks do the rest: subSample gets the
 * matrix, subUpdateEntity applies it to a copy, and subDrawEntity draws the copy, at several
 * places if the caller named them. m_seen keeps the matrix last applied, by which run() knows
 * whether a kept picture is out of date.
 */
#include "jigs/TransformDrag.h"

#include <memory>
#include <optional>
#include <tuple>

#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/viewport_border.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDbViewport.h"
#include "dragging/drag_keys.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "requests/ZrEdDragStyle.h"
#include "runtime/modules.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selected/SSet.h"
#include "selection/selection_update.h"

void takeWhole(ZrDbEntity& object, const ent_id&, const ZrGeMatrix3d& matrix)
{
    std::ignore = object.transformBy(matrix); // only shown: what refuses is seen where it stays
}

void takeSelected(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix)
{
    transformEntry(object, entry, matrix);
}

namespace
{
// Cameras show what they see while they are dragged. Their module knows how; mostly it isn't loaded.
class ShowCameraFrustum
{
public:
    // The frustums show from construction to destruction, so leaving run() by any way switches
    // them off. Without the service m_show is null and nothing happens.
    explicit ShowCameraFrustum(const SSet& objects)
        : m_objects(objects), m_show(reinterpret_cast<Show>(zrrxGetServiceSymbolAddr(
                                  L"ZrDbImpCamera_Service", "forceShowCameraFrustum")))
    {
        show(true);
    }
    ~ShowCameraFrustum() { show(false); }
    ShowCameraFrustum(const ShowCameraFrustum&) = delete;
    ShowCameraFrustum& operator=(const ShowCameraFrustum&) = delete;

private:
    using Show = void (*)(ZrDbEntity* entity, bool on);

    void show(bool on) const
    {
        if (!m_show || !GetDocGlobals())
            return;
        for (const ent_id& each : m_objects)
            if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity)
                m_show(entity.object(), on);
    }

    const SSet& m_objects;
    const Show m_show;
};
} // namespace

// DELETIONEFFECT shows objects that are about to go as if they were gone.
static ZrEdDragStyle styleOfMovedObjects(const SSet& objects)
{
    ZrEdDragStyle style;
    // A variable that is missing counts as 0, which leaves the default style.
    if (ZrRxVariablesDictionary::getInt16(L"DELETIONEFFECT", 0) != 1)
        return style;
    objects.draw(false);
    style.setStyleTypeForOriginal(zredHasDragOriginalStyleType()
                                      ? static_cast<ZrEdDragStyle::StyleType>(zredGetDragOriginalStyleType())
                                      : ZrEdDragStyle::Deleted);
    return style;
}

// Texts stay readable, and hatches keep their pattern, where a picture of them would be mirrored.
static bool mayMirrorPicture(const SSet& objects)
{
    for (const ent_id& each : objects) {
        // Classes derived from ZrDbCurve pass, but those derived from ZrDbBlockReference don't:
        // the second test wants exactly that class.
        const ZrRxClass* const kind = each.entity.objectClass();
        if (!kind || !(kind->isDerivedFrom(ZrDbCurve::desc()) || kind == ZrDbBlockReference::desc()))
            return false;
    }
    return true;
}

TransformDrag::TransformDrag(const DragPurpose& purpose, Sampler sampler, ObjectChange change, Places places)
    : m_sampler(std::move(sampler)), m_change(change), m_places(std::move(places))
{
    m_purpose.setAssocDraggerContext(purpose.context);
    m_purpose.setAssocDraggerFlags(purpose.flags);
}

TransformDrag::~TransformDrag()
{
    // The dragger is asked for only if the picture was kept, and may be gone by then.
    if (ZrDragger* const engine = m_keepsPicture ? curDragger() : nullptr)
        engine->dragclr();
}

int TransformDrag::run(SSet& objects, bool originalsStay)
{
    ZrDragger* const engine = curDragger();
    // The sampler then runs once without the engine, and none of the callbacks below is reached.
    if (!engine || ZrApAppImp::theApp()->hasTypedAhead())
        return m_sampler(m_matrix); // nobody looks at the drawing
    m_objects.clear();
    // Copies are matched to entries by position, so the selection must keep its entries in place
    // until the drag ends.
    for (const ent_id& each : objects)
        m_objects.push_back(&each);
    const ZrEdDragStyle style = originalsStay ? ZrEdDragStyle() : styleOfMovedObjects(objects);
    m_looksTheSame = style == ZrEdDragStyle();
    m_mayMirror = mayMirrorPicture(objects);
    std::optional<ShowCameraFrustum> frustums;
    if (!m_looksTheSame)
        frustums.emplace(objects);
    const int status = engine->start(originalsStay ? DragFlag::OriginalsStay : 0, nullptr, &objects, this,
                                     m_keepsPicture, &m_purpose, &style);
    if (m_keepsPicture && m_matrix != m_seen)
        engine->dragclr(); // typed, while the pointer was elsewhere
    return status;
}

ZrEdJig::DragStatus TransformDrag::subSample(const ZrEdDragger*, ZrGePoint3d&)
{
    const ZrGeMatrix3d before = m_matrix;
    const int status = m_sampler(m_matrix);
    if (status != ZrEdJig::Normal)
        return static_cast<ZrEdJig::DragStatus>(status);
    // The engine can then move the finished picture instead of having the copies changed. That
    // takes one place, whole objects, an unchanged look and a matrix without distortion. A scale
    // of 2 has determinant 8 and passes; a plain reflection has -1 and needs m_mayMirror.
    const bool keepsShape = m_change == takeWhole && m_looksTheSame && !m_places &&
                            m_matrix.isUniScaledOrtho() && (m_mayMirror || m_matrix.det() > 0);
    curDragger()->setDrugmovePlace(keepsShape ? &m_matrix : nullptr);
    // A key can change what is shown for the same matrix, so an equal matrix alone isn't enough
    // for Unchanged.
    return m_matrix == before && !needRefreshForKeys() ? ZrEdJig::Unchanged : ZrEdJig::Normal;
}

// A viewport's own border can't stand askew.
ZrDbEntity* TransformDrag::subCloneEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity, int index)
{
    const auto* const viewport = ZrDbViewport::cast(entity);
    return viewport && !viewport->isNonRectClipOn() && m_change == takeWhole
               ? zr::borderOf(*viewport).release()
               : ZrEdDraggerCallback::subCloneEntity(dragger, entity, index);
}

ZrEdJig::DragStatus TransformDrag::subUpdateEntity(const ZrEdDragger*, ZrDbEntity* copy, int index)
{
    m_seen = m_matrix;
    // With places the copy stays where the original is: subDrawEntity moves clones of it, and a
    // change made here would be added to theirs.
    if (!m_places)
        m_change(*copy, *m_objects[static_cast<std::size_t>(index)], m_matrix);
    return ZrEdJig::Unchanged;
}

Zorv::ErrorStatus TransformDrag::subDrawEntity(const ZrEdDragger* dragger, const ZrDbEntity* copy, int index)
{
    if (!m_places)
        return ZrEdDraggerCallback::subDrawEntity(dragger, copy, index);
    for (const ZrGeMatrix3d& place : m_places(m_matrix)) {
        // transformBy alters its object, so three places take three clones of the unmoved copy. A
        // place that is refused is left out, and the others are still drawn.
        const std::unique_ptr<ZrDbEntity> shown(ZrDbEntity::cast(copy->clone()));
        if (!shown)
            continue;
        zrdbCutLike(*shown, *copy);
        if (shown->transformBy(place) == Zorv::eOk)
            dragger->draw(shown.get(), index);
    }
    return Zorv::eOk;
}
