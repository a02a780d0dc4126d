/*
 * Measures how far the contents of a block shifted when its definition was exchanged, and tells
 * the user. The constructor has to run before the exchange and tellIfMoved after it; in between,
 * the object keeps the references, the base point, and the transform and box of the first
 * reference, which stands for all. Without a reference or a valid box nothing is said.
 */
#include "blocks/private/shown_before.h"

#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "blocks/block_references.h"
#include "blocks/message_names.h"
#include "database/blocks/block_contents.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"

namespace
{

constexpr double blur = 1e-6;

double distance(const ZrDbExtents& a, const ZrDbExtents& b)
{
    return a.minPoint().distanceTo(b.minPoint()) + a.maxPoint().distanceTo(b.maxPoint());
}

ZrDbExtents moved(ZrDbExtents box, const ZrGeVector3d& way)
{
    box.transformBy(ZrGeMatrix3d::translation(way));
    return box;
}

bool areTurnedAlike(const ZrDbObjectIdArray& references)
{
    const ZrDbObjectPointer<ZrDbBlockReference> first(references.first());
    return std::ranges::all_of(references, [&](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbBlockReference> each(id);
        // A vector ignores where the reference lies. Its unequal parts show turns and mirroring:
        // swapped axes make (2, 1, 3) of it, while (1, 1, 1) would stay the same.
        const ZrGeVector3d diagonal(1, 2, 3);
        return each && first &&
               (each->blockTransform() * diagonal).isEqualTo(first->blockTransform() * diagonal);
    });
}

} // namespace

ShownBefore::ShownBefore(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    if (!block || getBlockReferenceIds(id, m_references) != Zorv::eOk || m_references.isEmpty())
        return;
    if (const ZrDbObjectPointer<ZrDbBlockReference> reference(m_references.first()); reference)
        m_place = reference->blockTransform();
    m_base = block->origin();
    m_box = zr::extentsOfBlock(id, m_place);
}

// Who has drawn more there has moved nothing, and neither has who moved the base point with all the rest.
void ShownBefore::tellIfMoved() const
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(m_references.isEmpty() ? ZrDbObjectId()
                                                                                 : m_references.first());
    if (!reference || !m_box.isValid())
        return;
    const ZrGeMatrix3d place = reference->blockTransform();
    const ZrDbExtents box = zr::extentsOfBlock(reference->blockTableRecord(), place);
    if (!box.isValid())
        return;
    const ZrGeVector3d byCorner = box.minPoint() - m_box.minPoint();
    // If the reference's scale went from 25.4 to 1, the old base counts 25.4 times as much in the
    // block's new numbers.
    const double size = box.minPoint().distanceTo(box.maxPoint()),
                 grown = m_place.scale() / place.scale(); // its numbers, with their unit
    // If the box shifted back by its corner covers the old one, it was a pure move. Otherwise the
    // way leads from the reference's position to where the old base would lie now.
    const bool isSame = distance(moved(box, -byCorner), m_box) <= blur * size;
    const ZrGeVector3d way =
        isSame ? byCorner : place * (ZrGePoint3d() + m_base.asVector() * grown) - reference->position();
    // Along one axis: old 0 to 10, now -5 to 7, way -5. Moved back, the distance falls from 8 to
    // 2, so it is told.
    if (way.length() <= blur * size || distance(moved(box, -way), m_box) >= distance(box, m_box))
        return;
    const UserVector seen = UserVector::fromWorld(way);
    sayLoss(areTurnedAlike(m_references) ? Message::FileHasOtherBase : Message::FileHasOtherBaseForAll,
            ZrDbObjectPointer<ZrDbBlockTableRecord>(reference->blockTableRecord())->getName(), seen.x,
            seen.y);
}
