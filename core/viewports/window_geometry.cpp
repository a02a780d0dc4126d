// The rectangle of a viewport in the drawing window.
#include <algorithm>
#include <cmath>
#include <tuple>

#include "display/ZrDisplay.h"
#include "graphics/vrel.h"
#include "viewports/private/viewport_state.h"

// Both edges belong to the window. The aspect ratio follows from the new pixels, so the bounds
// have to be set before it is worked out, and a caller that needs the old ratio reads it first.
void ZrViewport::SetWindowBounds(int left, int bottom, int right, int top)
{
    std::tie(m->left, m->bottom, m->right, m->top) = std::make_tuple(left, bottom, right, top);
    m->settings.aspectRatio = static_cast<double>(pixelWidth()) / pixelHeight();
}

void ZrViewport::windowBounds(int& left, int& bottom, int& right, int& top) const
{
    std::tie(left, bottom, right, top) = std::tie(m->left, m->bottom, m->right, m->top);
}

// Counts both edges: left 10 and right 19 make 10 pixels. At least 1, so the ratios can divide by
// it.
int ZrViewport::pixelWidth() const
{
    return std::max(m->right - m->left + 1, 1);
}

int ZrViewport::pixelHeight() const
{
    return std::max(m->top - m->bottom + 1, 1);
}

// Neighbours leave a line between them; at the border of the drawing area there is none.
void ZrViewport::InitFromViewDescriptor(bool dropFrozenLayers, bool reopen)
{
    if (dropFrozenLayers)
        FreeFrozenLayerBitmap();
    if (!m->display)
        return;
    // A scale of 1 gives 3 pixels.
    const int gap = static_cast<int>(std::lround(2 * m->display->scale())) + 1;
    // Turns a share of the drawing area into a pixel. With 101 pixels and a gap of 3, a tile from
    // 0 to 0.5 covers 0 to 47 and its neighbour from 0.5 to 1 covers 53 to 100.
    const auto edge = [](double share, int size, int between) {
        const bool isBorder = share == 0 || share == 1;
        return static_cast<int>(std::lround(share * (size - 1))) + (isBorder ? 0 : between);
    };
    const auto& [from, to] = std::tie(m->settings.lowerLeft, m->settings.upperRight);
    const int width = m->display->width(), height = m->display->height();
    // Read before SetWindowBounds replaces them; the view is fitted by comparing old and new.
    const int oldWidth = pixelWidth(), oldHeight = pixelHeight();
    const double oldAspect = m->settings.aspectRatio;
    SetWindowBounds(edge(from.x, width, gap), edge(from.y, height, gap), edge(to.x, width, -gap),
                    edge(to.y, height, -gap));
    const double aspect = m->settings.aspectRatio;
    pview& view = m->settings.view;
    if (reopen) {
        // A resized window keeps its centre and its scale. From 100x100 to 200x100, wider is 2 and
        // the aspect goes from 1 to 2, so the height is multiplied by 2 * 1 / 2 = 1 and twice the
        // width is seen.
        const double wider = static_cast<double>(pixelWidth()) / oldWidth;
        const double higher = static_cast<double>(pixelHeight()) / oldHeight;
        view.height *= higher >= wider ? higher : wider * oldAspect / aspect;
        m->display->winReopen(*this);
    } else {
        // Here the lower left corner of the view stays instead. The height grows if the window is
        // narrower in proportion, so that the old width still fits: height 10 and aspect 2
        // becoming 1 give height 20, and the width remains 20. In perspective the centre isn't
        // moved.
        const ZrGePoint2d corner(view.centre.x - oldAspect * view.height / 2,
                                 view.centre.y - view.height / 2);
        view.height = std::max(view.height, oldAspect / aspect * view.height);
        if (!(view.mode & ViewMode::Perspective))
            view.centre = {corner.x + aspect * view.height / 2, corner.y + view.height / 2};
        m->display->winOpen(*this);
    }
    m->isOnScreen = true;
    EstablishViewTransform();
    RecalculateScaling();
    m->display->UpdateViewportBackgroundColor(*this);
}

void ZrViewport::reInitFromViewDescriptor()
{
    InitFromViewDescriptor(false, true);
}

// False while the viewport has no index or no display.
bool ZrViewport::PointInViewport(int x, int y) const
{
    return m->index >= 0 && m->display && m->display->IsPointInViewport(m->index, x, y);
}
