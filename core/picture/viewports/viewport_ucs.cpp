/*
 * Hands the user's coordinate system from viewport to viewport in the model. keepViewportUcs
 * stores the present system in the current viewport before it is left, and applyViewportUcs brings
 * back that of the one entered. Both do nothing unless the system in use is the model's.
 */
#include "viewports/viewport_ucs.h"

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/coordinates.h"
#include "database/ZrDbUcsPlane.h"
#include "viewports/current_ucs.h"
#include "viewports/ZrViewport.h"

bool areAlike(const ZrDbUcsPlane& a, const ZrDbUcsPlane& b)
{
    // Compared exactly, and without the name: a named system and an unnamed one in the same place
    // are alike, and applyViewportUcs then changes nothing.
    return a.origin() == b.origin() && a.xAxis() == b.xAxis() && a.yAxis() == b.yAxis() &&
           a.localElevation() == b.localElevation();
}

// Those that never had one of their own go on with the one before.
void keepViewportUcs()
{
    if (csps != &msps)
        return;
    for (ZrViewport* each = windlist; each; each = each->next())
        if (!each->isPaperspace() && (each == GetCurVP() || !each->ucs()))
            each->setUcs(*csps);
}

void applyViewportUcs()
{
    const ZrViewport* const viewport = GetCurVP();
    const ZrDbUcsPlane* const own = viewport && !viewport->isPaperspace() ? viewport->ucs() : nullptr;
    if (!own || csps != &msps || !viewport->settings().ucsPerViewport || areAlike(*own, *csps))
        return;
    useUcs(ZrDbUcsPlane(*own), 1, true);
}

UcsData ucsOf(const ZrViewport& viewport)
{
    // Without a system of its own, or with UCSVP off, a viewport goes by the model's present one,
    // as the current viewport does.
    const bool isCurrent = &viewport == GetCurVP() || !viewport.ucs() || !viewport.settings().ucsPerViewport;
    const ZrDbUcsPlane& plane = viewport.isPaperspace() ? psps : isCurrent ? msps : *viewport.ucs();
    return {viewport.windowNumber(), plane.origin(),         plane.xAxis(), plane.yAxis(),
            plane.zAxis(),           plane.localElevation(), plane.getUcs()};
}
