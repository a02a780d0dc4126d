/*
 * Offers other modules small services around the current view: measuring what is drawn, fitting or
 * restoring the view, regenerating, panning and zooming. Most make a ViewChange or pass the call
 * on; only the frozen layer answers keep state between calls.
 */
#include "modules/views/view_services.h"

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "regeneration/regenerate.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "viewports/frozen_layers.h"
#include "viewports/ZrViewport.h"
#include "views/zoom.h"
#include "window/view_change.h"
#include "window/view_extents.h"
#include "window/viewport_services.h"

// On false the four outputs aren't written, so the caller mustn't read them.
bool getextfast(double* xMin, double* yMin, double* xMax, double* yMax)
{
    const auto drawn = extentsOfSpace();
    if (!drawn)
        return false;
    *xMin = drawn->xMin;
    *yMin = drawn->yMin;
    *xMax = drawn->xMax;
    *yMax = drawn->yMax;
    return true;
}

void calc_newview(int what)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    ViewChange change;
    const double width = change.aspectRatio() * change.view.height;
    const DisplayRect seen = DisplayRect::around(change.view.centre, width, change.view.height);
    // 0 fits all that is drawn, or the present view if nothing is; other values just add the
    // margin to the present view.
    change.fitWithMargin(what == 0 ? extentsOfSpace().value_or(seen) : seen);
    viewport->settings().view.height = change.view.height;
    viewport->settings().view.centre = change.view.centre;
}

void extendCurrentView(pview& before)
{
    ViewChange change;
    // Saved before fitting, and filled in even if the view then stays, so it can always go to
    // restoreCurrentView().
    before = change.view;
    if (const auto drawn = extentsOfSpace())
        change.fitWithMargin(*drawn);
    // Only ever zooms out: from height 10, a fitted 12 is shown, while a fitted 8 is dropped.
    if (change.view.height > before.height)
        change.showUnrecorded();
}

void restoreCurrentView(const pview& view)
{
    ViewChange change;
    // Just height and centre are taken over from the saved view.
    change.view.height = view.height;
    change.view.centre = view.centre;
    change.showUnrecorded();
}

void setCurrentView(const ZrDbViewTableRecord& record)
{
    zredSetCurrentView(&record, nullptr);
}

namespace
{
// Shared by get_froze() and ll_free(), which replaces it with a fresh one.
FrozenLayers asked;
}

bool get_froze(ZrDbObjectId layer)
{
    return asked.isFrozen(layer);
}

void ll_free()
{
    asked = {};
}

void docsregen()
{
    if (workingInPaperSpace())
        regenerate(What::All);
    else
        regenerate(What::Viewport);
}

int zredGetAnimationFrameId()
{
    const wchar_t* const service = L"Stagepane_Service";
    // Looked up at run time by name, so without the service the answer is 0. The cast below must
    // match the function's real signature.
    void* const function =
        zrrxServiceIsRegistered(service) ? zrrxGetServiceSymbolAddr(service, "getAnimationFrameId") : nullptr;
    return function ? reinterpret_cast<int (*)()>(function)() : 0;
}

void dashView()
{
    viewCmd();
}

void ZrPan(const double* vector)
{
    // panc() takes rows of three numbers, hence an array with a single row.
    double local[1][3];
    cvwtlv(vector, local[0]);
    panc(local);
}

void zrInternalZoomFactor(double factor)
{
    zoomauto(ZoomAuto::Scale, factor, ZoomScale::OfPaper, 0, 0);
}
