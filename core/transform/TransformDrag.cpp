#include "transform/TransformDrag.h"

#include <memory>
#include <vector>

#include "database/coordinates.h"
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
    m_objects.clear();
    for (const ent_id& each : objects)
        m_objects.push_back(&each);
    return engine->start(originalsStay ? DragFlag::OriginalsStay : 0, nullptr, &objects, this, false, nullptr,
                         nullptr);
}

ZrEdJig::DragStatus TransformDrag::subSample(const ZrEdDragger*, ZrGePoint3d&)
{
    const ZrGeMatrix3d before = m_matrix;
    const int status = m_sampler(m_matrix);
    if (status != ZrEdJig::Normal)
        return static_cast<ZrEdJig::DragStatus>(status);
    ZrGeVector3d way = m_matrix.translation();
    cvwtlv(way.data(), way.data());
    const bool onlyMoves =
        m_change == takeWhole && m_matrix == ZrGeMatrix3d::translation(m_matrix.translation());
    curDragger()->setDrugmoveOffset(onlyMoves ? &way : nullptr);
    return m_matrix == before ? ZrEdJig::Unchanged : ZrEdJig::Normal;
}

ZrEdJig::DragStatus TransformDrag::subUpdateEntity(const ZrEdDragger*, ZrDbEntity* copy, int index)
{
    m_change(*copy, *m_objects[static_cast<std::size_t>(index)], m_matrix);
    return ZrEdJig::Unchanged;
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
