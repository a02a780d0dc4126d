/*
 * Marks a point with a small cross, a preview transient in pixels of the current viewport, if
 * BLIPMODE is on and the point lies inside that viewport.
 */
#include "viewaids/blips.h"

#include "application/current_drawing.h"
#include "database/ZrDbAppSystemVariables.h"
#include "database/ZrDbHostApplicationServices.h"
#include "runtime/ZrPoint.h"
#include "transients/transient_calls.h"
#include "viewports/ZrViewport.h"

void DisplayBlip(const ZrGePoint3d& local)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !zrdbHostApplicationServices()->applicationVariables()->blipmode())
        return;
    const ZrGePoint3d seen = viewport->cvltd(local);
    const ZrPoint<int> pixel = viewport->displayToPixel({seen.x, seen.y});
    if (!viewport->PointInViewport(pixel.x, pixel.y))
        return;
    int left = 0, bottom = 0, right = 0, top = 0;
    viewport->windowBounds(left, bottom, right, top);
    constexpr double arm = 2;
    constexpr int strokes = 2147483645; // nobody takes them off one by one
    // From pixels of the window to pixels of the viewport: 130, 90 with the corner at 100, 50
    // gives 30, 40, and the strokes reach 2 pixels to either side.
    const ZrGePoint3d centre(pixel.x - left, pixel.y - bottom, 0);
    const ZrCmEntityColor colour = ZrCmEntityColor::fromIndex(ZrCm::indexForeground);
    auto blip = std::make_unique<ZrDcBlipTransient>();
    for (const ZrGeVector3d& way : {ZrGeVector3d(arm, 0, 0), ZrGeVector3d(0, arm, 0)})
        blip->addVector(centre - way, centre + way, colour);
    // If the blip isn't taken, the smart pointer still owns it and deletes it.
    if (AddTransient(blip.get(), kTransientPreview, strokes))
        blip.release(); // the display's from now on
}
