/*
 * Draws an image in the upper right corner of the top right viewport. GetDocCtrlImage() holds the
 * one image that the elements draw and measure by; without pixels nothing appears. The follower
 * enables or disables an element as the state of its viewport changes, and subViewportDraw()
 * decides anew at each drawing whether its viewport is the one in the corner.
 */
#include "window/ZrDocumentControl.h"

#include <utility>

#include "application/current_drawing.h"
#include "display/display_services.h"
#include "gi/ZrGiWorldDraw.h"
#include "regeneration/plot_queries.h"
#include "viewports/element_extensions.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportUiHost.h"
#include "window/ZrApViewImp.h"

ZR_RX_QUEUED_CLASS(ZrDocumentControl, L"ZrGiDrawable", nullptr)

static bool isSwitchedOff = false;

static const ZrViewport* topRightViewport()
{
    const ZrViewport* found = nullptr;
    std::pair<int, int> best;
    // The body reads the current viewport, so it relies on the iterator to make each one current
    // in turn.
    for (ALLVISWNDSIterHelper each; !each.done(); each.next()) {
        const ZrViewport* const viewport = GetCurVP();
        if (!isTileModeOn() && viewport->windowNumber() != 1)
            continue; // on a sheet it stands over all of it
        int left, bottom, right, top;
        viewport->windowBounds(left, bottom, right, top);
        // Pairs compare top first, and right only between equal tops: (600, 400) beats (500, 800).
        // Of equal corners the first found stays.
        if (const std::pair corner(top, right); !found || corner > best) {
            found = viewport;
            best = corner;
        }
    }
    return found;
}

static int withDistance(int length)
{
    constexpr int distance = 4; // pixels
    // The scaled length is cut to whole pixels before the gap is added: 101 at a scale of 1.5
    // gives 151 + 4 = 155.
    return static_cast<int>(static_cast<float>(length) * zredGetDpiScalingValue()) + distance;
}

ZrDocumentControlImage& GetDocCtrlImage()
{
    static ZrDocumentControlImage image;
    return image;
}

bool ZrDocumentControl::isDocControlEnabled(const ZrViewport* viewport)
{
    ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    return viewport && view && view->showDocumentControls() && !inPlot() && !inPlotPreview() &&
           viewport == topRightViewport();
}

bool ZrDocumentControl::isDocControlDisplayed(ZrViewport* viewport)
{
    // Unlike isDocControlEnabled() this also needs the switch to be on and the host to have the
    // element for this viewport.
    return !isSwitchedOff && ZrViewportUiHost(viewport).getElement(ViewportElement::DocumentControls) &&
           isDocControlEnabled(viewport);
}

int ZrDocumentControl::viewportWidthOffset()
{
    return withDistance(GetDocCtrlImage().width);
}

int ZrDocumentControl::viewportHeightOffset()
{
    return withDistance(GetDocCtrlImage().height);
}

ZrDocumentControl::ZrDocumentControl(ZrViewport* viewport) : GsTransient(ViewportElement::DocumentControls)
{
    setViewport(viewport);
}

bool ZrDocumentControl::enabled() const
{
    // Asks only for pixels, not for the corner: an element in another viewport may be enabled and
    // still draw nothing.
    return !GetDocCtrlImage().pixels.empty();
}

bool ZrDocumentControl::syncToViewport(ZrViewport* viewport)
{
    setViewport(viewport);
    return true;
}

void ZrDocumentControl::subViewportDraw(ZrGiViewportDraw* draw)
{
    const ZrDocumentControlImage& image = GetDocCtrlImage();
    if (image.pixels.empty() || isSwitchedOff || !isDocControlEnabled(viewport()))
        return;
    int left, bottom, right, top;
    viewport()->windowBounds(left, bottom, right, top);
    // Lower left corner of the image, counted from that of the viewport. With 800 pixels of width
    // and an offset of 155, x is 645.
    const int x = right - left - viewportWidthOffset(), y = top - bottom - viewportHeightOffset();
    // A viewport too small for the image and its gap gets none, rather than one that is cut off.
    if (x < 1 || y < 1)
        return;
    constexpr double half = 0.5; // whole numbers name the middles of pixels
    const double scale = zredGetDpiScalingValue();
    ZrGiViewportGeometry& geometry = draw->geometry();
    geometry.pushPositionTransform(kPositionOnScreen, ZrGePoint2d());
    geometry.image(
        {static_cast<unsigned>(image.width), static_cast<unsigned>(image.height), image.pixels.data()},
        {x - half, y - half, 0}, {image.width * scale, 0, 0}, {0, image.height * scale, 0},
        ZrGiGeometry::kEightBitAlpha);
    geometry.popModelTransform();
}

namespace
{
// Each change may give the strip another place.
class ControlsFollowState : public ZrVportUiStateChangeExtension
{
public:
    void onStateChange(ZrViewport* viewport, ZrGiDrawable* element, StateEvent) override
    {
        show(element, viewport);
    }
    void onLayoutWillSwitch(ZrGiDrawable* element, const wchar_t*, const wchar_t*) override
    {
        // Off before the switch; onLayoutSwitched() enables it again in the viewport that is
        // current by then.
        ZrViewportUiHost(GetCurVP()).enableElement(ZrDocumentControl::cast(element), false, false);
    }
    void onLayoutSwitched(ZrGiDrawable* element, const wchar_t*) override { show(element, GetCurVP()); }
    void onZrViewportSplitted(ZrGiDrawable*, ZrViewport*, ZrViewport*) override {}

private:
    static void show(ZrGiDrawable* element, ZrViewport* viewport)
    {
        if (ZrDocumentControl* const control = ZrDocumentControl::cast(element))
            ZrViewportUiHost(viewport).enableElement(control, control->enabled(), true);
    }
};

ElementFactory<ZrDocumentControl> factory;
} // namespace

void registerDocumentControls()
{
    using Event = ZrVpUiHostEvent;
    // Made at the first call and kept: a later registration adds the same object again.
    static auto* const follower = new ControlsFollowState; // classes end late
    ZrDocumentControl::desc()->addX(ZrVportUiStateChangeExtension::desc(), follower);
    ZrVportUiElementsMgr::GetInstance().RegisterClassFactory(
        ViewportElement::DocumentControls, &factory,
        Event::DocumentBecameCurrent | Event::ViewInitialized | Event::ViewportSplit | Event::LayoutSwitched,
        Event::DocumentToBeDestroyed | Event::ViewportBeginsToClose);
}

void unregisterDocumentControls()
{
    // Undone in reverse order of the registration: the factory goes before the class loses its
    // follower.
    ZrVportUiElementsMgr::GetInstance().UnRegisterClassFactory(ViewportElement::DocumentControls);
    ZrDocumentControl::desc()->delX(ZrVportUiStateChangeExtension::desc());
}

void setDWCForCurrentDocumentOnOff(bool on)
{
    // Only the flag changes here; the next drawing reads it.
    isSwitchedOff = !on;
}
