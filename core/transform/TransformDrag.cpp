#include "transform/TransformDrag.h"

#include <memory>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "regeneration/append.h"
#include "selection/SSet.h"

int TransformDrag::run(SSet& objects, bool originalsStay)
{
    ZrDragger* const engine = curDragger();
    if (!engine)
        return m_sampler(m_matrix); // nobody looks at the drawing
    m_objects = &objects;
    const ZrDragCallbackVoidT draw(this, &TransformDrag::drawObjects);
    const int flags = DragFlag::DrawnByCallback | (originalsStay ? DragFlag::OriginalsStay : 0);
    return engine->start(flags, &draw, &objects, this, false, nullptr, nullptr);
}

ZrEdJig::DragStatus TransformDrag::subSample(const ZrEdDragger*, ZrGePoint3d&)
{
    const ZrGeMatrix3d before = m_matrix;
    const int status = m_sampler(m_matrix);
    return status == ZrEdJig::Normal && m_matrix == before ? ZrEdJig::Unchanged
                                                           : static_cast<ZrEdJig::DragStatus>(status);
}

// Of very many objects some are enough to see where all will be.
void TransformDrag::drawObjects()
{
    constexpr int most = 2000;
    int index = 0;
    for (const ent_id& each : *m_objects) {
        if (index == most)
            return;
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        const std::unique_ptr<ZrDbEntity> copy(entity ? ZrDbEntity::cast(entity->clone()) : nullptr);
        if (!copy)
            continue;
        m_change(*copy, each, m_matrix);
        curDragger()->subDrawEntity(copy.get(), index++, false);
    }
}

void transformObjects(const SSet& objects, const ZrGeMatrix3d& matrix, bool copies, ObjectChange change)
{
    std::vector<ZrDbEntity*> made;
    for (const ent_id& each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity, copies ? ZrDb::kForRead : ZrDb::kForWrite);
        if (!entity)
            continue;
        if (!copies)
            change(*entity, each, matrix);
        else if (ZrDbEntity* const copy = ZrDbEntity::cast(entity->clone()))
            made.push_back(copy);
    }
    for (ZrDbEntity* const copy : made) {
        copy->transformBy(matrix);
        apndrZrDbEntity(copy);
    }
}
