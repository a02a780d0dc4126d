/*
 * Thin entry points through which modules reach the managers of transients and of tools. Child
 * transients go to the manager from currentTransients(), the others to that from
 * zrgiGetTransientManager(), and a missing manager makes these calls fail or do nothing.
 * addTransient enlarges the caller's viewport list, so the same list can go to updateTransient and
 * eraseTransient afterwards.
 */
#include "modules/transients/transient_services.h"

#include "application/current_drawing.h"
#include "documents/ZrApDocManager.h"
#include "gi/ZrGiWorldDraw.h"
#include "gizmos/ZrTmManager.h"
#include "graphics/window.h"
#include "transients/x_markers.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "transients/ZrTmTransient.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

bool redrawTransient(ZrTmTransient* transient, bool updateDisplay, int viewport)
{
    return transient->drawable()->redraw(updateDisplay, viewport);
}

void zredDisplaySelectionForChangingView(const ZrDbObjectIdArray& entities, bool enable)
{
    if (ZrTmManager* const tools = ZrTmManager::GetInstance())
        tools->enableAllBut(entities, enable);
}

bool AddChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    ZrGiTransientManager* const manager = currentTransients();
    return manager && manager->addChildTransient(child, parent);
}

bool UpdateChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    ZrGiTransientManager* const manager = currentTransients();
    // The manager gets the call even with a null child or parent; the result then is false. True
    // means that both were given and a manager was there, not that the picture has changed.
    if (manager)
        manager->updateChildTransient(child, parent);
    return child && parent && manager;
}

void CvtLgToPx(int x, int y, ZrGePoint3d& point)
{
    const ZrViewport* const viewport = GetCurVP();
    // Without a current viewport the point keeps what the caller had in it.
    if (!viewport)
        return;
    const ViewScale& scale = viewport->scale();
    // Both factors multiply before the division: with 4 and 0.5 the divisor is 2, so x = 110 in a
    // view that begins at 10 gives (110 - 10) / 2 = 50.
    const double unitsPerPixel = scale.unitsPerDisplay * scale.displayPerPixel;
    const PixelRect view = viewport->logicalView();
    point.x = (x - view.x1) / unitsPerPixel;
    point.y = (y - view.y1) / unitsPerPixel;
}

void OPMxmark(double x, double y, double z, XmarkId** marker)
{
    constexpr int white = 7;
    constexpr double size = 0.02;
    XmarkWithCircle(x, y, z, marker, white, size, 0);
}

void OPMxemark(XmarkId** marker)
{
    Xemark(marker);
}

static ZrGiTransientManager::Viewports listed(const ZrArray<int>& viewports)
{
    // An empty list becomes an empty set of viewports.
    return {viewports.begin(), viewports.end()};
}

bool addTransient(ZrGiDrawable* drawable, ZrArray<int>& viewports)
{
    ZrGiTransientManager* const manager = zrgiGetTransientManager();
    if (!manager || !GetCurVP())
        return false;
    // The list gets the number of the current window before the manager is asked, and keeps it
    // whatever the answer is.
    viewports.append(GetCurVP()->windowNumber());
    return manager->addTransient(drawable, kTransientPreview, TransientOrder::Usual, listed(viewports));
}

bool eraseTransient(ZrGiDrawable* drawable, const ZrArray<int>& viewports)
{
    ZrGiTransientManager* const manager = zrgiGetTransientManager();
    return manager && manager->eraseTransient(drawable, listed(viewports));
}

void updateTransient(ZrGiDrawable* drawable, const ZrArray<int>& viewports)
{
    if (ZrGiTransientManager* const manager = zrgiGetTransientManager())
        manager->updateTransient(drawable, listed(viewports));
}
