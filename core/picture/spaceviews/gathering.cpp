/*
 * Settles what the gathering of faces and lines gets to see. isOnHiddenLayer() judges what is
 * being drawn at the moment by its state and layer; takeDrawnObjects() walks through a whole space
 * of the current drawing and hands over one object after another.
 */
#include "spaceviews/private/gathering.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "drawcontext/ZrGiContextImp.h"
#include "regeneration/draw_order.h"
#include "regeneration/layer_colours.h"
#include "regeneration/private/output_state.h"
#include "viewports/ZrViewport.h"

bool isOnHiddenLayer(const ZrGiContextImp& context, const ZrViewport& viewport)
{
    const ZrRfSubsData& state = context.output();
    return context.innermost() &&
           (state.isUnseen || !state.isSeenIn(viewport) || layerCache()[state.layer].isHidden() ||
            viewport.isLayerFrozen(state.layer));
}

bool takeDrawnObjects(const ZrViewport& viewport, const std::function<bool(ZrDbStub* object)>& take,
                      const std::function<void(StubSpan next)>& expect)
{
    constexpr std::size_t betweenLooks = 100; // for the Escape key
    constexpr std::size_t expected = 400;
    const ZrDbObjectId space = viewport.isPaperspace() ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
    // The spans that `expect` gets point into this list, so they hold only until this function
    // returns.
    const std::vector<ZrDbStub*> objects = entitiesInDrawOrder(space);
    for (std::size_t i = 0; i < objects.size(); ++i) {
        // With 900 objects, it hears of 400, 400 and 100, each time just before the first of them
        // is taken.
        if (expect && i % expected == 0)
            expect(StubSpan(objects).subspan(i, std::min(expected, objects.size() - i)));
        // A refusal by `take` ends the walk at once, but the Escape key is asked for only after
        // every hundredth object. What was taken before stays with the caller.
        if (!take(objects[i]) ||
            ((i + 1) % betweenLooks == 0 && zrdbHostApplicationServices()->userBreak(true)))
            return false;
    }
    return true;
}
