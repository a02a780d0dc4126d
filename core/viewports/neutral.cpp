// There are no controls over viewports yet, and no gesture leaves a request to zoom.
#include "viewports/ui_elements.h"
#include "viewports/view_history.h"

void ZrVportUiElementsMgr::initialize() {}

void ZrVportUiElementsMgr::terminate() {}

bool zoomRequestPending()
{
    return false;
}
