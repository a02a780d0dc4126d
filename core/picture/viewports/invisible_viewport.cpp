// Viewports that nobody sees: pictures of the drawing are made of them.
#include <cmath>

#include "application/current_drawing.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "viewports/current_viewport.h"
#include "viewports/private/viewport_state.h"

void ZrViewport::InitInvisibleViewport()
{
    // Set even when there is no display; from then on obtainZrGsView gives this viewport no view.
    m->isInvisible = true;
    m->settings.ucsIcon = 0;
    m->settings.orbitronDisplay = 0;
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    setDisplay(display);
    m->index = display->nextIndex();
    m->number = static_cast<short>(m->index);
    // The viewport stays the current one afterwards; a caller that needs the former one has to set
    // it again.
    setCurrentViewport(this);
    zrgiAddViewId(this);
    m->settings.lowerLeft = {0, 0};
    m->settings.upperRight = {1, 1};
    SetWindowBounds(0, 0, display->width() - 1, display->height() - 1);
    display->winOpen(*this);
    EstablishViewTransform();
    RecalculateScaling();
    Hide();
}

// As much of the drawing area as has that shape.
void ZrViewport::ReshapeInvisibleViewport(double aspect)
{
    constexpr double least = 1e-6;
    // Written as a negation so that a NaN is turned away together with zero and negative shapes.
    if (!m->display || !(aspect > 0) || std::abs(aspect - m->settings.aspectRatio) < least)
        return;
    const int width = m->display->width() - 1, height = m->display->height() - 1;
    const double whole = static_cast<double>(width) / height;
    // In an area of 1600 by 800, whole is 2. Shape 1 gives the corner (0.5, 1) and a window of 800
    // by 800; shape 4 gives (1, 0.5) and 1600 by 400.
    m->settings.upperRight = whole > aspect ? ZrGePoint2d(aspect / whole, 1) : ZrGePoint2d(1, whole / aspect);
    SetWindowBounds(0, 0, static_cast<int>(std::lround(width * m->settings.upperRight.x)),
                    static_cast<int>(std::lround(height * m->settings.upperRight.y)));
    m->settings.aspectRatio = aspect;
    m->display->winReopen(*this);
    EstablishViewTransform();
    RecalculateScaling();
}

void ZrViewport::FreeInvisibleViewport()
{
    if (!m->display)
        return;
    setCurrentViewport(this);
    m->display->winClose(true, false);
    zrgiRemoveViewId(this);
    // A second call then returns at once, as does one after an initialisation that found no
    // display.
    m->display = nullptr;
}
