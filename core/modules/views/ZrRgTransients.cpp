/*
 * Switches aids of the current viewport through one shared object that has no state of its own.
 * instance() hands it out just for the display in front, because the methods work on the current
 * viewport and don't know which display was asked for.
 */
#include "modules/views/ZrRgTransients.h"

#include "application/current_drawing.h"
#include "display/ZrDisplay.h"
#include "display/ZrRgDisplay.h"
#include "runtime/ZrPoint.h"
#include "viewaids/blips.h"
#include "viewaids/icon_bits.h"
#include "viewports/ZrViewport.h"

ZrRgTransients* ZrRgTransients::instance(const ZrRgDisplay* display)
{
    static ZrRgTransients services;
    // The test of display->display() keeps two null pointers from passing as equal.
    const bool isInFront = display && display->display() && display->display() == ZrDisplay::curDisplay();
    return isInFront ? &services : nullptr;
}

void ZrRgTransients::showBlip(int x, int y)
{
    if (const ZrViewport* const viewport = GetCurVP())
        DisplayBlip(viewport->cvuvtl(viewport->pixelToDisplay({x, y})));
}

// The next picture follows.
void ZrRgTransients::setGrid(bool on)
{
    if (ZrViewport* const viewport = GetCurVP())
        viewport->settings().gridOn = on;
}

void ZrRgTransients::setUcsIcon(bool on)
{
    if (ZrViewport* const viewport = GetCurVP()) {
        short& icon = viewport->settings().ucsIcon;
        // Changes the one bit and leaves the others of the setting as they are.
        icon = static_cast<short>(on ? icon | kIconOn : icon & ~kIconOn);
    }
}
