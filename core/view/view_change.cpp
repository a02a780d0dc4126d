#include "view/view_change.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "commands/display_services.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "regeneration/regenerate.h"
#include "viewaids/SnapMarker.h"
#include "viewaids/ZrCursor.h"
#include "viewports/view_state.h"
#include "viewports/ZrViewport.h"

ViewChange::ViewChange()
{
    if (const ZrViewport* const viewport = GetCurVP()) {
        view = viewport->to_pview();
        m_aspectRatio = viewport->settings().aspectRatio;
    }
}

void ViewChange::fit(const DisplayRect& area)
{
    view.height = std::max(area.height(), area.width() / m_aspectRatio);
    view.centre = area.centre();
}

bool ViewChange::showUnrecorded()
{
    ZrViewport* const viewport = GetCurVP();
    const bool isView = std::isfinite(view.height) && view.height > 0 && std::isfinite(view.centre.x) &&
                        std::isfinite(view.centre.y);
    if (!viewport || !isView)
        return false;
    ViewState before;
    viewport->SaveView(before);
    if (!viewport->SetupView(view)) {
        if (!noTransparentRegen()) {
            viewport->RestoreView(before);
            return false;
        }
        csregen();
    }
    if (ZrCursor* cursor = currentCursor())
        cursor->refresh();
    if (SnapMarker* marker = currentSnapMarker())
        marker->refresh();
    if (ZrDragger* dragger = curDragger())
        dragger->refresh();
    zredUpdateDisplayNoForce();
    return true;
}

bool ViewChange::show()
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    const pview before = viewport->to_pview();
    if (!showUnrecorded())
        return false;
    viewport->pushView(before, isViewChangeUndoing());
    return true;
}
