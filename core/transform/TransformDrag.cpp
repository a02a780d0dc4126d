#include "transform/TransformDrag.h"

#include <memory>

#include "database/coordinates.h"
#include "database/ZrDbViewport.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "input/ZrEdDragStyle.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selection/SSet.h"
#include "transform/selection_update.h"
#include "transform/ViewportRotationWorker.h"

void takeWhole(ZrDbEntity& object, const ent_id&, const ZrGeMatrix3d& matrix)
{
    object.transformBy(matrix);
}

void takeSelected(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix)
{
    transformEntry(object, entry, matrix);
}

// DELETIONEFFECT shows objects that are about to go as if they were gone.
static ZrEdDragStyle styleOfMovedObjects(const SSet& objects)
{
    ZrEdDragStyle style;
    if (ZrRxVariablesDictionary::getInt16(L"DELETIONEFFECT", 0) != 1)
        return style;
    objects.draw(false);
    style.setStyleTypeForOriginal(zredHasDragOriginalStyleType()
                                      ? static_cast<ZrEdDragStyle::StyleType>(zredGetDragOriginalStyleType())
                                      : ZrEdDragStyle::Deleted);
    return style;
}

TransformDrag::TransformDrag(const DragPurpose& purpose, Sampler sampler, ObjectChange change, Places places)
    : m_sampler(std::move(sampler)), m_change(change), m_places(std::move(places))
{
    m_purpose.setAssocDraggerContext(purpose.context);
    m_purpose.setAssocDraggerFlags(purpose.flags);
}

int TransformDrag::run(SSet& objects, bool originalsStay)
{
    ZrDragger* const engine = curDragger();
    if (!engine)
        return m_sampler(m_matrix); // nobody looks at the drawing
    m_objects.clear();
    for (const ent_id& each : objects)
        m_objects.push_back(&each);
    const ZrEdDragStyle style = originalsStay ? ZrEdDragStyle() : styleOfMovedObjects(objects);
    m_looksTheSame = style == ZrEdDragStyle();
    return engine->start(originalsStay ? DragFlag::OriginalsStay : 0, nullptr, &objects, this, false,
                         &m_purpose, &style);
}

ZrEdJig::DragStatus TransformDrag::subSample(const ZrEdDragger*, ZrGePoint3d&)
{
    const ZrGeMatrix3d before = m_matrix;
    const int status = m_sampler(m_matrix);
    if (status != ZrEdJig::Normal)
        return static_cast<ZrEdJig::DragStatus>(status);
    ZrGeVector3d way = m_matrix.translation();
    cvwtlv(way.data(), way.data());
    const bool onlyMoves = m_change == takeWhole && m_looksTheSame && !m_places &&
                           m_matrix == ZrGeMatrix3d::translation(m_matrix.translation());
    curDragger()->setDrugmoveOffset(onlyMoves ? &way : nullptr);
    return m_matrix == before ? ZrEdJig::Unchanged : ZrEdJig::Normal;
}

// A viewport's own border can't stand askew.
ZrDbEntity* TransformDrag::subCloneEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity, int index)
{
    const auto* const viewport = ZrDbViewport::cast(entity);
    return viewport && !viewport->isNonRectClipOn() && m_change == takeWhole
               ? borderOf(*viewport).release()
               : ZrEdDraggerCallback::subCloneEntity(dragger, entity, index);
}

ZrEdJig::DragStatus TransformDrag::subUpdateEntity(const ZrEdDragger*, ZrDbEntity* copy, int index)
{
    if (!m_places)
        m_change(*copy, *m_objects[static_cast<std::size_t>(index)], m_matrix);
    return ZrEdJig::Unchanged;
}

Zorv::ErrorStatus TransformDrag::subDrawEntity(const ZrEdDragger* dragger, const ZrDbEntity* copy, int index)
{
    if (!m_places)
        return ZrEdDraggerCallback::subDrawEntity(dragger, copy, index);
    for (const ZrGeMatrix3d& place : m_places(m_matrix)) {
        const std::unique_ptr<ZrDbEntity> shown(ZrDbEntity::cast(copy->clone()));
        if (shown && shown->transformBy(place) == Zorv::eOk)
            dragger->draw(shown.get(), index);
    }
    return Zorv::eOk;
}
