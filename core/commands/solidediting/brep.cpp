// BREP: solids become nothing but their faces and edges, surfaces follow their curves no more. Of a solid
// whose pieces were picked only these lose what is known of them.
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "modeler/surface.h"
#include "questions/questions.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "solidediting/message_names.h"
#include "solidediting/solid_commands.h"

namespace
{
Zorv::ErrorStatus makePlain(ZrDb3dSolid& solid, const ent_id& entry)
{
    if (!entry.hasParts())
        return solid.setMade(solid.shape(), {});
    zr::Piece history = solid.history();
    for (const subent_id& part : *entry.parts) {
        const int number = part.id.type() == ZrDb::kClassSubentType ? static_cast<int>(part.id.index()) : 0;
        const zr::SharedShape shape = zr::shapeOf(zr::pieceAt(history, number)).shape;
        if (!shape)
            return Zorv::eNotApplicable;
        history = zr::withPiece(history, number, zr::bodyPiece(shape));
    }
    return solid.setMade(solid.shape(), history);
}

// False: it is neither, or may not be changed.
bool makePlain(const ent_id& entry)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity, ZrDb::kForWrite);
    if (ZrDb3dSolid* const solid = ZrDb3dSolid::cast(entity.object()))
        return makePlain(*solid, entry) == Zorv::eOk;
    ZrDbSurface* const surface = ZrDbSurface::cast(entity.object());
    return surface && surface->setShape(surface->shape(), {}) == Zorv::eOk;
}
} // namespace

void brepCommand()
{
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt = rcCoreMsg(Message::AskWithoutHistory);
    if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForEditing, prompts) < 1)
        return;
    int count = 0;
    for (const ent_id& each : documentSelections()->previous)
        count += makePlain(each);
    sayDone(Message::WithoutHistory, count);
}
