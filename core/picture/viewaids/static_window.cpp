#include "viewaids/static_window.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

std::vector<OverlayPicture::Area> shadeAround(const ZrGePoint2d& from, const ZrGePoint2d& to)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || from == to)
        return {};
    const DisplayRect& all = viewport->scale().sheet;
    const double left = std::min(from.x, to.x), right = std::max(from.x, to.x);
    const double low = std::min(from.y, to.y), high = std::max(from.y, to.y);
    const auto shade = [](double x1, double y1, double x2, double y2) {
        constexpr int half = 128;
        return OverlayPicture::Area{
            {{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}}, ComplexColor::rgb(128, 128, 128), half, false, false};
    };
    return {shade(all.xMin, all.yMin, left, all.yMax), shade(right, all.yMin, all.xMax, all.yMax),
            shade(left, all.yMin, right, low), shade(left, high, right, all.yMax)};
}

namespace
{
struct StaticWindow {
    std::unique_ptr<OverlayPicture> picture;
};
} // namespace

int zredHighlightStaticWindow(int viewportNumber, const ZrGePoint2d& from, const ZrGePoint2d& to)
{
    constexpr int noViewport = 3;
    zredDehighlightStaticWindow();
    ZrViewport* const viewport = findvport(viewportNumber);
    if (!viewport)
        return noViewport;
    const OverrideCurrentVp current(viewport);
    auto& picture = GetDocGlobals()->part<StaticWindow>().picture;
    picture = std::make_unique<OverlayPicture>();
    picture->show(shadeAround(from, to));
    return 0;
}

int zredDehighlightStaticWindow()
{
    if (ZrDocGlobals* globals = GetDocGlobals())
        globals->part<StaticWindow>().picture.reset();
    return 0;
}
