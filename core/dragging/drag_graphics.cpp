// What a drag shows: the dragged objects as they will look, over the drawing for a moment.
#include "base/old_globals.h"
#include "database/ZrDbEntity.h"
#include "display/ZrDisplay.h"
#include "dragging/private/drag_state.h"
#include "drawcontext/ZrGiContextImp.h"
#include "regeneration/takers.h"
#include "viewports/generation_list.h"
#include "viewports/ZrViewport.h"

void eraseDragGraphics()
{
    if (ZrDisplay* display = ZrDisplay::curDisplay())
        display->RemoveGraphics(kDragMode);
}

bool ZrDragger::subDrawEntity(ZrDbEntity* entity, int, bool)
{
    if (rgbrk || !entity)
        return !rgbrk;
    std::vector<ZrViewport*> viewports = generationViewports();
    std::erase_if(viewports, [](const ZrViewport* each) { return !each->display() || !each->isOnScreen(); });
    const GenerationListScope seen(viewports);
    const LooseGraphicsScope over(kDragMode);
    regenContext().draw(entity);
    return !rgbrk;
}
