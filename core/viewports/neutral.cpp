// Layouts have no sheet yet, and nothing is drawn over viewports: these answer what holds in the model.
#include "viewports/space_switch.h"
#include "viewports/ui_elements.h"
#include "viewports/view_history.h"

int chg_space(bool)
{
    return 0;
}

int chg_spac1(bool)
{
    return 0;
}

bool getvports()
{
    return false;
}

void vportsynch() {}

void putvplist2() {}

void ZrVportUiElementsMgr::initialize() {}

void ZrVportUiElementsMgr::terminate() {}

bool zoomRequestPending()
{
    return false;
}
