/*
 * Splits a solid into separate entities, one for each piece of its shape. The first piece stays in
 * the original entity, which thus keeps its id, and the others become new ones modelled on it.
 * Either all pieces are placed or the new ones are erased again and an empty list is returned.
 */
#include "solidediting/private/solid_pieces.h"

#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "modeler/solid.h"
#include "surfaces/bodies.h"

namespace
{

ZrDbObjectId addPiece(const zr::SharedShape& shape, const ZrDbEntity& like)
{
    std::unique_ptr<ZrDbEntity> piece = bodyOf(shape);
    const ZrDbEntity* const made = piece.get();
    // The bare pointer is taken before the move empties piece, and read only if adding succeeded.
    return made && addHeirOf(like, std::move(piece)) ? made->objectId() : ZrDbObjectId();
}

void erase(const std::vector<ZrDbObjectId>& solids)
{
    for (const ZrDbObjectId id : solids)
        if (const ZrDbObjectPointer<ZrDbEntity> solid(id, ZrDb::kForWrite); solid)
            solid->erase();
}

} // namespace

std::vector<ZrDbObjectId> partSolid(ZrDbObjectId id, const std::vector<zr::SharedShape>& pieces)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite);
    auto* const solid = dynamic_cast<ZrDbShapedEntity*>(entity.object());
    if (!solid || pieces.size() < 2)
        return {};
    std::vector<ZrDbObjectId> parts;
    for (std::size_t i = 1; i < pieces.size(); ++i) {
        const ZrDbObjectId added = addPiece(pieces[i], *solid);
        if (added.isNull())
            return erase(parts), std::vector<ZrDbObjectId>();
        parts.push_back(added);
    }
    // Comes last, so that a failure before it leaves the original whole.
    if (solid->setRest(pieces.front()) != Zorv::eOk)
        return erase(parts), std::vector<ZrDbObjectId>();
    parts.push_back(id);
    return parts;
}
