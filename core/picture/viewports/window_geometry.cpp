// The rectangle of a viewport in the drawing window.
#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/ZrDbHeader.h"
#include "display/ZrDisplay.h"
#include "graphics/vrel.h"
#include "viewports/private/viewport_state.h"
#include "viewports/tiles.h"
#include "viewports/ViewProjection.h"

void ZrViewport::SetWindowBounds(int left, int bottom, int right, int top)
{
    std::tie(m->left, m->bottom, m->right, m->top) = std::make_tuple(left, bottom, right, top);
    m->settings.aspectRatio = static_cast<double>(pixelWidth()) / pixelHeight();
}

void ZrViewport::windowBounds(int& left, int& bottom, int& right, int& top) const
{
    std::tie(left, bottom, right, top) = std::tie(m->left, m->bottom, m->right, m->top);
}

int ZrViewport::pixelWidth() const
{
    // Both edge pixels count, so 0 to 799 is 800 wide; the least is 1, which keeps the ratios made
    // from it finite.
    return std::max(m->right - m->left + 1, 1);
}

int ZrViewport::pixelHeight() const
{
    return std::max(m->top - m->bottom + 1, 1);
}

// Finds the part of a floating viewport that the sheet's window shows, first in pixels, then in
// m->clipped as a rectangle of the model. False means that too little is seen. A viewport that
// isn't floating, or has no sheet window, keeps its bounds and leaves clipped empty.
bool ZrViewport::ClipViewport()
{
    constexpr int leastPixels = 10;
    m->clipped.reset();
    if (!isFloating() || !swinddata)
        return true;
    const ViewScale& sheet = swinddata->scale();
    const auto& [from, to] = std::tie(m->settings.lowerLeft, m->settings.upperRight);
    const DisplayRect paper{from.x, from.y, to.x, to.y};
    const DisplayRect& seen = sheet.window;
    int left, bottom, right, top;
    swinddata->windowBounds(left, bottom, right, top);

    // The border of the viewport lies on the sheet, so whole pixels inside of it are the model's.
    const auto pixels = [&](double place) {
        return static_cast<int>(std::floor(place / sheet.displayPerPixel));
    };
    // With half a unit per pixel and the sheet seen from 0 at pixel 0, an edge at 10.2 lies in
    // pixel 20, so the first one inside is 21; a far edge at 30.2 lies in pixel 60 and gives 59.
    // An edge outside of the window gives the window's own border.
    const auto first = [&](double edge, double seenFrom, int at) {
        return edge > seenFrom ? at + pixels(edge - seenFrom) + 1 : at;
    };
    const auto last = [&](double edge, double seenFrom, double seenTo, int from, int to) {
        return edge < seenTo ? from + pixels(edge - seenFrom) - 1 : to;
    };
    const bool isSeen =
        paper.xMin < seen.xMax && paper.xMax > seen.xMin && paper.yMin < seen.yMax && paper.yMax > seen.yMin;
    // Unseen, all four are 0: that makes a size of one pixel, which the test below turns away.
    const int x1 = isSeen ? first(paper.xMin, seen.xMin, left) : 0;
    const int y1 = isSeen ? first(paper.yMin, seen.yMin, bottom) : 0;
    const int x2 = isSeen ? last(paper.xMax, seen.xMin, seen.xMax, left, right) : 0;
    const int y2 = isSeen ? last(paper.yMax, seen.yMin, seen.yMax, bottom, top) : 0;
    if (x2 - x1 + 1 < leastPixels || y2 - y1 + 1 < leastPixels) {
        if (m->isOnScreen)
            SetOffScreen();
        return false;
    }
    if (!std::exchange(m->isOnScreen, true))
        Show();
    // Stored without SetWindowBounds, which would replace the aspect ratio of the viewport by that
    // of its visible part.
    std::tie(m->left, m->bottom, m->right, m->top) = std::make_tuple(x1, y1, x2, y2);

    const pview& view = m->settings.view;
    const double unit = view.height / paper.height(); // of the model for one of the sheet
    const ZrGePoint2d corner(view.centre.x - paper.width() * unit / 2, view.centre.y - view.height / 2);
    // From pixel to sheet to model: pixel 21 at 0.5 per pixel is 10.5 on the sheet, 0.5 past a
    // paper edge at 10, and with 10 model units for one of the sheet 5 past the model's corner.
    const auto inModel = [&](int pixel, int at, double seenFrom, double paperFrom, double modelFrom) {
        return modelFrom + (seenFrom + (pixel - at) * sheet.displayPerPixel - paperFrom) * unit;
    };
    // x2 and y2 are the last pixels inside, so their far edges are one further.
    m->clipped = DisplayRect{inModel(x1, left, seen.xMin, paper.xMin, corner.x),
                             inModel(y1, bottom, seen.yMin, paper.yMin, corner.y),
                             inModel(x2 + 1, left, seen.xMin, paper.xMin, corner.x),
                             inModel(y2 + 1, bottom, seen.yMin, paper.yMin, corner.y)};
    return true;
}

int widthBetweenTiles(const ZrDisplay& display)
{
    // Odd at any scale, so that a middle pixel lies on the shared edge: scale 1 gives 5, scale 1.5
    // gives 7.
    return 2 * static_cast<int>(std::lround(2 * display.scale())) + 1;
}

// Who has seen all of the paper sees it in a window of another shape as well, with as much room around it.
static pview withWholePaper(pview view, double aspect, const pview& before, double oldAspect)
{
    const ZrDbHeader* const header = activeHeader();
    if (!header || aspect == oldAspect)
        return view;
    const ZrGeVector2d paper = header->plimmax() - header->plimmin();
    const ZrGePoint2d middle = header->plimmin() + paper / 2;
    // The least view height that shows the whole paper: 297 by 210 needs 210 at a shape of 2, and
    // 297 at a shape of 1.
    const auto fitting = [&](double shape) { return std::max(paper.y, paper.x / shape); };
    const auto room = [&](const pview& seen, double shape) {
        return ZrGeVector2d(seen.height * shape - paper.x, seen.height - paper.y) / 2;
    };
    const ZrGeVector2d off = before.centre - middle, most = room(before, oldAspect);
    // Room is negative where the paper was larger than the view, so that case ends here too and
    // the caller's view stays.
    if (!(paper.x > 0 && paper.y > 0) || std::fabs(off.x) > most.x || std::fabs(off.y) > most.y)
        return view;
    // The margin is kept as a factor: a height of 231 where 210 would fit becomes 326.7 where 297
    // would.
    view.height = before.height * fitting(aspect) / fitting(oldAspect);
    const ZrGeVector2d now = room(view, aspect);
    view.centre = middle + ZrGeVector2d(std::clamp(off.x, -now.x, now.x), std::clamp(off.y, -now.y, now.y));
    return view;
}

// Neighbours leave a band between them; at the border of the drawing area there is none.
void ZrViewport::InitFromViewDescriptor(bool dropFrozenLayers, bool reopen)
{
    if (dropFrozenLayers)
        FreeFrozenLayerBitmap();
    if (!m->display)
        return;
    if (isFloating()) {
        const bool isShown = ClipViewport();
        // Opened even when too little of it is seen, and hidden only afterwards.
        reopen ? m->display->winReopen(*this) : m->display->winOpen(*this);
        if (!isShown)
            Hide();
        return fillWindow();
    }
    const int gap = widthBetweenTiles(*m->display) / 2 + 1;
    // A shared edge at half of 1001 pixels is pixel 500. With a gap of 3 the tiles end at 497 and
    // begin at 503, which leaves 5 between them.
    const auto edge = [](double share, int size, int between) {
        const bool isBorder = share == 0 || share == 1;
        return static_cast<int>(std::lround(share * (size - 1))) + (isBorder ? 0 : between);
    };
    const auto& [from, to] = std::tie(m->settings.lowerLeft, m->settings.upperRight);
    const int width = m->display->width(), height = m->display->height();
    // Read before SetWindowBounds replaces both the bounds and the aspect ratio.
    const int oldWidth = pixelWidth(), oldHeight = pixelHeight();
    const double oldAspect = m->settings.aspectRatio, oldSize = eyeDistance(m->settings.view, oldAspect);
    SetWindowBounds(edge(from.x, width, gap), edge(from.y, height, gap), edge(to.x, width, -gap),
                    edge(to.y, height, -gap));
    const double aspect = m->settings.aspectRatio;
    pview& view = m->settings.view;
    const pview before = view;
    if (reopen) {
        // The picture keeps its scale: from 800 by 400 to 1200 by 400 pixels the factor is 1
        // either way, as 1.5 * 2 / 3 is 1. The two differ only if the old aspect ratio wasn't that
        // of the old pixels.
        const double wider = static_cast<double>(pixelWidth()) / oldWidth;
        const double higher = static_cast<double>(pixelHeight()) / oldHeight;
        view.height *= higher >= wider ? higher : wider * oldAspect / aspect;
    } else {
        // The lower left corner stays outside of perspective, so it is taken with the old height.
        // Going from a shape of 2 to 1 doubles the height, and the old width is still seen; a
        // wider window shows more at the right.
        const ZrGePoint2d corner(view.centre.x - oldAspect * view.height / 2,
                                 view.centre.y - view.height / 2);
        view.height = std::max(view.height, oldAspect / aspect * view.height);
        if (!(view.mode & ViewMode::Perspective))
            view.centre = {corner.x + aspect * view.height / 2, corner.y + view.height / 2};
    }
    if (isPaperspace())
        view = withWholePaper(view, aspect, before, oldAspect);
    reopen ? m->display->winReopen(*this) : m->display->winOpen(*this);
    // In perspective the eye stays where it is, and the picture grows with the window: he who stands in a
    // room would step back through its wall.
    if (view.mode & ViewMode::Perspective && oldSize > 0)
        view.height *= oldSize / eyeDistance(view, aspect);
    // Stored perspective views keep the length of their diagonal, which is the height times
    // hypot(aspect, 1).
    if (aspect != oldAspect)
        for (pview& before : m->settings.history.views)
            if (before.mode & ViewMode::Perspective)
                before.height *= std::hypot(oldAspect, 1) / std::hypot(aspect, 1);
    m->isOnScreen = true;
    fillWindow();
}

// What is drawn stands on the old sheet, and stays there as long as the window lies on it.
void ZrViewport::fillWindow()
{
    // m->display is used below without a test, so the caller has to make sure of it.
    EstablishViewTransform();
    if (ViewOK()) {
        RecomputeVP();
        m->display->winUpdate(*this);
    } else {
        RecalculateScaling();
    }
    m->display->UpdateViewportBackgroundColor(*this);
    // A style that nobody can show stays in the drawing, and the viewport is flat.
    if (!m->settings.view.visualStyle.isNull())
        recreateGsData();
}

void ZrViewport::reInitFromViewDescriptor()
{
    // The bitmap of frozen layers stays, and the height of the view follows the new size in
    // pixels.
    InitFromViewDescriptor(false, true);
}

bool ZrViewport::PointInViewport(int x, int y) const
{
    return m->index >= 0 && m->display && m->display->IsPointInViewport(m->index, x, y);
}
