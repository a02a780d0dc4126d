#include "spaceviews/private/gathering.h"

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "regeneration/draw_order.h"
#include "viewports/ZrViewport.h"

bool takeDrawnObjects(const ZrViewport& viewport, const std::function<bool(ZrDbStub* object)>& take)
{
    constexpr std::size_t betweenLooks = 100; // for the Escape key
    const ZrDbObjectId space = viewport.isPaperspace() ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
    std::size_t taken = 0;
    for (ZrDbStub* const each : entitiesInDrawOrder(space))
        if (!take(each) || (++taken % betweenLooks == 0 && zrdbHostApplicationServices()->userBreak(true)))
            return false;
    return true;
}
