// There are no controls over viewports yet.
#include "viewports/ui_elements.h"

void ZrVportUiElementsMgr::initialize() {}

void ZrVportUiElementsMgr::terminate() {}
