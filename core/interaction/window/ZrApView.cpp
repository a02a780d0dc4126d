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
