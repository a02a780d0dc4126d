#include "surfaceediting/private/selected_sheets.h"

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/machine.h"
#include "database/open_objects.h"
#include "modeler/region.h"
#include "modeler/surface.h"
#include "selection/ZrEidSelHandler.h"
#include "surfaceediting/message_names.h"

static zr::SharedShape shapeOf(ZrDbObjectId id, Bodies takes)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const bool serves = entity && (ZrDbSurface::cast(entity) || ZrDbRegion::cast(entity) ||
                                   (takes == Bodies::SolidsToo && ZrDb3dSolid::cast(entity)));
    return serves ? static_cast<const ZrDbShapedEntity*>(entity.object())->shape() : nullptr;
}

zr::SharedShape sheetShape(ZrDbObjectId id)
{
    return shapeOf(id, Bodies::Sheets);
}

std::vector<Sheet> askSheets(unsigned question, Bodies takes, ZrEntitySelectorPrompts prompts)
{
    prompts.firstPrompt = rcCoreMsg(question);
    std::vector<Sheet> sheets;
    while (sheets.empty()) {
        if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForEditing, prompts) < 1)
            return {};
        int refused = 0;
        for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr()) {
            const zr::SharedShape shape = shapeOf(each.entity, takes);
            shape ? sheets.push_back({each.entity, shape}) : void(++refused);
        }
        if (refused > 0)
            say(Message::NoSurfaces, refused);
        if (sheets.empty() && usrbrk())
            return {};
    }
    return sheets;
}

std::vector<zr::SharedShape> shapesOf(const std::vector<Sheet>& sheets)
{
    std::vector<zr::SharedShape> shapes;
    for (const Sheet& sheet : sheets)
        shapes.push_back(sheet.shape);
    return shapes;
}
