/*
 * Keeps one zoom request for the whole process until somebody carries it out. GetPkZoomObj aims it
 * at a viewport, the Zorv methods work out a rectangle in units of that viewport's sheet, and
 * DoZoom brings it inside the sheet and marks it as waiting. pkzoom takes it out and changes the
 * view, either at once or when eventIsAwaited is signalled. A later request overwrites an earlier
 * one.
 */
#include "window/zoom_requests.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "graphics/window.h"
#include "regeneration/regenerate.h"
#include "runtime/ZrPoint.h"
#include "throat/CCmdThroat.h"
#include "throat/machine.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "window/view_change.h"

namespace
{
CPkZoom requests;
// Apart from m_isReady: this one tells that a request waits and is cleared by acknowledge_zoom,
// the other lets the rectangle be handed over once.
bool isPending = false;

struct Size {
    int width, height;
};

Size sheetOf(const ZrViewport& viewport)
{
    const ViewScale& scale = viewport.scale();
    return {static_cast<int>(scale.sheet.width() * scale.unitsPerDisplay),
            static_cast<int>(scale.sheet.height() * scale.unitsPerDisplay)};
}

// As large as before, inside 0 to the size; too large a one begins at 0.
std::pair<int, int> inside(int from, int to, int size)
{
    // On a sheet of 1000, -20 to 80 becomes 0 to 100, and 950 to 1050 becomes 900 to 1000.
    const int length = to - from;
    const int start = std::max(std::min(from, size - length), 0);
    return {start, start + length};
}

DisplayRect shownBy(const ZrViewport& viewport, const PixelRect& window)
{
    // The corners may come in any order, and pixel and display axes may differ, so they are sorted
    // afterwards.
    const ZrGePoint2d from = viewport.pixelToDisplay({window.x1, window.y1});
    const ZrGePoint2d to = viewport.pixelToDisplay({window.x2, window.y2});
    return {std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x), std::max(from.y, to.y)};
}
} // namespace

CPkZoom* GetPkZoomObj(ZrViewport* viewport)
{
    requests.m_document = GetDocGlobals();
    // The number is kept, not the pointer: viewport() looks it up each time and so notices when
    // the viewport has gone.
    requests.m_number = viewport ? viewport->windowNumber() : short(0);
    return &requests;
}

ZrViewport* CPkZoom::viewport() const
{
    return m_document == GetDocGlobals() ? findvport(m_number) : nullptr;
}

void CPkZoom::DoZoom()
{
    const ZrViewport* const shown = viewport();
    if (!shown)
        return;
    const Size sheet = sheetOf(*shown);
    std::tie(m_x0, m_x1) = inside(m_x0, m_x1, sheet.width);
    std::tie(m_y0, m_y1) = inside(m_y0, m_y1, sheet.height);
    m_isReady = isPending = true;
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->sendMouseOut();
}

void CPkZoom::ZorvBigZoom(int x0, int y0, int x1, int y1)
{
    std::tie(m_x0, m_y0, m_x1, m_y1) = std::tie(x0, y0, x1, y1);
    DoZoom();
}

void CPkZoom::ZorvZoom(const PixelRect& window)
{
    ZrViewport* const shown = viewport();
    if (!shown)
        return;
    // Taken in display coordinates before a regeneration can change the sheet; the places on the
    // sheet are worked out after it.
    const DisplayRect wanted = shownBy(*shown, window);
    const OverrideCurrentVp current(shown);
    const ViewScale& scale = shown->scale();
    if (!scale.sheet.contains(wanted))
        doAutoRegen(); // the new sheet lies round what is seen now
    const ZrPoint<int> from = scale.logical(wanted.xMin, wanted.yMin),
                       to = scale.logical(wanted.xMax, wanted.yMax);
    const Size sheet = sheetOf(*shown);
    // Cut off here, not moved: on a sheet of 1000, 900 to 1100 becomes 900 to 1000. DoZoom alone
    // would move it to 800 to 1000 and show another part.
    ZorvBigZoom(std::max(from.x, 0), std::max(from.y, 0), std::min(to.x, sheet.width),
                std::min(to.y, sheet.height));
}

void CPkZoom::ZorvPanLogical(int dx, int dy)
{
    const ZrViewport* const shown = viewport();
    if (!shown)
        return;
    const PixelRect now = shown->logicalView();
    // The size stays the same, so at an edge of the sheet DoZoom lets the pan stop there.
    ZorvBigZoom(now.x1 + dx, now.y1 + dy, now.x2 + dx, now.y2 + dy);
}

void CPkZoom::ZorvPan(const ZrGeVector2d& way)
{
    const ZrViewport* const shown = viewport();
    if (!shown)
        return;
    const double units = shown->scale().unitsPerDisplay;
    // The picture goes one way when the window over the sheet goes the other: 2 to the right at
    // 100 units each is -200.
    ZorvPanLogical(-static_cast<int>(way.x * units), -static_cast<int>(way.y * units));
}

bool CPkZoom::GetZoomParams(short& number, int& x0, int& y0, int& x1, int& y1)
{
    // The request is used up even if its viewport has gone.
    if (!std::exchange(m_isReady, false) || !viewport())
        return false;
    number = m_number;
    std::tie(x0, y0, x1, y1) = std::tie(m_x0, m_y0, m_x1, m_y1);
    return true;
}

bool get_zoom_params(short& viewport, int& x0, int& y0, int& x1, int& y1)
{
    return requests.GetZoomParams(viewport, x0, y0, x1, y1);
}

bool check_zoom()
{
    return isPending;
}

void acknowledge_zoom()
{
    isPending = false;
}

void pkzoom()
{
    short number = 0;
    int x0, y0, x1, y1;
    // Before the checks, so that a request that can't be carried out isn't tried again at every
    // wait for input.
    acknowledge_zoom();
    if (!get_zoom_params(number, x0, y0, x1, y1) || x0 == x1 || y0 == y1)
        return;
    // Not null here: get_zoom_params has just found a viewport with this number.
    const OverrideCurrentVp current(findvport(number));
    const ViewScale& scale = GetCurVP()->scale();
    const ZrGePoint2d from = scale.display({x0, y0}), to = scale.display({x1, y1});
    ViewChange change;
    change.fit({from.x, from.y, to.x, to.y});
    change.showUnrecorded();
}

void pkzoom(int x1, int y1, int x2, int y2)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport || x1 == x2 || y1 == y2) // a click is no rectangle
        return;
    // Overwrites a request that may still wait, and the call below carries out the new one at
    // once.
    GetPkZoomObj(viewport)->ZorvZoom({x1, y1, x2, y2});
    pkzoom();
}

// Set up with the program's static objects; the name itself is never read.
[[maybe_unused]] static const bool areCarriedOut = eventIsAwaited.follow([] {
    if (check_zoom())
        pkzoom();
});
