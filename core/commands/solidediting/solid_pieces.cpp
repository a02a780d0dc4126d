#include "solidediting/private/solid_pieces.h"

#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "modeler/solid.h"

namespace
{

ZrDbObjectId addPiece(const zr::SharedShape& shape, const ZrDb3dSolid& like)
{
    auto piece = std::make_unique<ZrDb3dSolid>();
    const ZrDb3dSolid* const made = piece.get();
    return piece->setShape(shape) == Zorv::eOk && addToDrawing(std::move(piece), like) ? made->objectId()
                                                                                       : ZrDbObjectId();
}

void erase(const std::vector<ZrDbObjectId>& solids)
{
    for (const ZrDbObjectId id : solids)
        if (const ZrDbObjectPointer<ZrDb3dSolid> solid(id, ZrDb::kForWrite); solid)
            solid->erase();
}

} // namespace

std::vector<ZrDbObjectId> partSolid(ZrDbObjectId id, const std::vector<zr::SharedShape>& pieces)
{
    const ZrDbObjectPointer<ZrDb3dSolid> solid(id, ZrDb::kForWrite);
    if (!solid || pieces.size() < 2)
        return {};
    std::vector<ZrDbObjectId> parts;
    for (std::size_t i = 1; i < pieces.size(); ++i) {
        const ZrDbObjectId added = addPiece(pieces[i], *solid);
        if (added.isNull())
            return erase(parts), std::vector<ZrDbObjectId>();
        parts.push_back(added);
    }
    if (solid->setShape(pieces.front()) != Zorv::eOk)
        return erase(parts), std::vector<ZrDbObjectId>();
    parts.push_back(id);
    return parts;
}
