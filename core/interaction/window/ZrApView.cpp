#include "window/ZrApView.h"

#include "window/ZrApViewImp.h"

ZrApView::ZrApView(ZrApDocument* document)
    : ZrApWindow(std::unique_ptr<ZrApWindowImp>(ZrApViewImp::createInstance(document)))
{
}

ZrApViewImp* ZrApView::imp() const
{
    return static_cast<ZrApViewImp*>(windowImp());
}

void ZrApView::setHost(IZrApViewHost* host)
{
    imp()->setHost(host);
}

int ZrApView::initialize(const Quenlark::Zorvexa::PAL::WindowingSystem::DeviceContext& surface)
{
    return imp()->initialize(surface);
}

int ZrApView::initialShowWindow()
{
    return imp()->initialShowWindow();
}
void ZrApView::terminate()
{
    imp()->terminate();
}
void ZrApView::onActivate(bool active)
{
    imp()->onActivate(active);
}
ZrApDocument* ZrApView::document() const
{
    return imp()->document();
}
void* ZrApView::windowHandle() const
{
    return imp()->windowHandle();
}
Quenlark::Zorvexa::PAL::View* ZrApView::deviceDependentView() const
{
    return imp()->deviceDependentView();
}
bool ZrApView::isViewActive() const
{
    return imp()->isViewActive();
}
bool ZrApView::isPtInView(const ZrPoint<int>& point) const
{
    return imp()->isPtInView(point);
}
bool ZrApView::showDocumentControls()
{
    return imp()->showDocumentControls();
}
bool ZrApView::onCommandMessage(unsigned id, void* window, void* control)
{
    return imp()->onCommandMessage(id, window, control);
}
Quenlark::Zorvexa::ZrApGesture::Processor* ZrApView::gestureProcessor() const
{
    return imp()->gestureProcessor();
}
ZrSize<int> ZrApView::clientAreaSize() const
{
    return imp()->clientAreaSize();
}
ZrPoint<int> ZrApView::clientToScreen(const ZrPoint<int>& point) const
{
    return imp()->clientToScreen(point);
}
ZrPoint<int> ZrApView::screenToClient(const ZrPoint<int>& point) const
{
    return imp()->screenToClient(point);
}
bool ZrApView::hasScrollbars() const
{
    return ::hasScrollbars(*imp());
}
void ZrApView::setHasScrollbars(bool has)
{
    imp()->scrolling().hasBars = has;
}
bool ZrApView::scrollingEnabled() const
{
    return imp()->scrolling().isEnabled;
}
void ZrApView::setScrollingEnabled(bool enabled)
{
    imp()->scrolling().isEnabled = enabled;
}
std::optional<ScrollBar> ZrApView::horizontalScrollbar() const
{
    const std::optional<ScrollBars> bars = curView() == this ? scrollBars() : std::nullopt;
    return bars ? std::optional(bars->across) : std::nullopt;
}
std::optional<ScrollBar> ZrApView::verticalScrollbar() const
{
    const std::optional<ScrollBars> bars = curView() == this ? scrollBars() : std::nullopt;
    return bars ? std::optional(bars->down) : std::nullopt;
}
bool ZrApView::getQnlZoomInProgress() const
{
    return imp()->scrolling().isZoomedByProgram;
}
void ZrApView::setQnlZoomInProgress(bool zooms)
{
    imp()->scrolling().isZoomedByProgram = zooms;
}
bool ZrApView::isEnterImeCompositionMode() const
{
    return imp()->isEnterImeCompositionMode();
}
void ZrApView::cancelImeMessage()
{
    imp()->cancelImeMessage();
}
void ZrApView::resendCancelledImeMessage()
{
    imp()->resendCancelledImeMessage();
}
void ZrApView::suppressResendEatenImeChar()
{
    imp()->suppressResendEatenImeChar();
}
