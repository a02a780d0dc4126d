#include "surfaces/bodies.h"

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "modeler/surface.h"
#include "selection/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "variables/system_variables.h"

std::vector<ZrDbObjectId> askObjects(unsigned question, ZrEntitySelectorPrompts prompts)
{
    prompts.firstPrompt = rcCoreMsg(question);
    std::vector<ZrDbObjectId> ids;
    if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForEditing, prompts) > 0)
        for (const ent_id& each : documentSelections()->previous)
            ids.push_back(each.entity);
    return ids;
}

bool addBody(const zr::SharedShape& shape)
{
    if (!shape)
        return false;
    std::unique_ptr<ZrDbShapedEntity> body;
    if (shape->isSolid())
        body = std::make_unique<ZrDb3dSolid>();
    else
        body = std::make_unique<ZrDbSurface>();
    return body->setShape(shape) == Zorv::eOk && addToDrawing(std::move(body));
}

void eraseSource(ZrDbObjectId id)
{
    if (const ZrDbObjectPointer<ZrDbEntity> source(id, ZrDb::kForWrite);
        source && getSysVarInt(L"DELOBJ", 1) != 0)
        source->erase();
}
