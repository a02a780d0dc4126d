#include "requests/ZrGiTransientInputRouter.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "display/pixel_conversions.h"
#include "display/ZrDisplay.h"
#include "gi/ZrGiDrawable.h"
#include "pal/messages.h"
#include "requests/ZrEdInputProcessorExtension.h"
#include "runtime/ZrRxClass.h"
#include "transients/transient_selection.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "variables/system_variables.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace WindowMessage = zr::WindowMessage;

namespace
{
ZrEdInputProcessorExtension* processorOf(const ZrGiDrawable* drawable)
{
    return drawable ? static_cast<ZrEdInputProcessorExtension*>(
                          drawable->isA()->queryX(ZrEdInputProcessorExtension::desc()))
                    : nullptr;
}

bool isOtherInput(unsigned message)
{
    constexpr unsigned others[] = {WindowMessage::Cursor,  WindowMessage::ContextMenu,
                                   WindowMessage::KeyDown, WindowMessage::KeyUp,
                                   WindowMessage::Timer,   WindowMessage::MouseLeave};
    return std::ranges::find(others, message) != std::end(others);
}

std::vector<ZrEdSelectedTransient> transientsAt(const ZrPoint<int>& place)
{
    std::vector<ZrEdSelectedTransient> found;
    const ZrPoint<int> up{place.x, WinNormalizeY(place.y)};
    const ZrViewport* const under = whichwind(up.x, up.y);
    const ZrViewport* const viewport = under ? under : GetCurVP();
    if (!viewport)
        return found;
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        display->placeAids();
    const int size = getSysVarInt(L"PICKBOX");
    int left = 0, bottom = 0, right = 0, top = 0;
    viewport->windowBounds(left, bottom, right, top);
    const int x = up.x - left, y = up.y - bottom;
    zredSelectTransients({x - size, y - size, x + size, y + size}, viewport->windowNumber(), found);
    return found;
}
} // namespace

ZrGiTransientInputRouter::ZrGiTransientInputRouter()
{
    ZrTransientManagerService::getTransientManagerService().addReactor(this);
}

ZrGiTransientInputRouter::~ZrGiTransientInputRouter()
{
    ZrTransientManagerService::getTransientManagerService().removeReactor(this);
}

ZrGiTransientInputRouter* ZrGiTransientInputRouter::current()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<ZrGiTransientInputRouter>() : nullptr;
}

Zorv::ErrorStatus ZrGiTransientInputRouter::setCapture(ZrGiDrawable* drawable)
{
    ZrEdInputProcessorExtension* const processor = processorOf(drawable);
    if (!processor)
        return Zorv::eBadArgument;
    releaseCapture();
    m_input = drawable;
    m_part = 0;
    m_isCaptured = true;
    processor->onCaptured(drawable);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrGiTransientInputRouter::releaseCapture()
{
    if (!std::exchange(m_isCaptured, false))
        return Zorv::eNotApplicable;
    if (ZrEdInputProcessorExtension* const processor = processorOf(m_input))
        processor->onCaptureReleased(m_input);
    return Zorv::eOk;
}

bool ZrGiTransientInputRouter::process(unsigned message, unsigned long long wParam, long long lParam) const
{
    ZrEdInputProcessorExtension* const processor = processorOf(m_input);
    return processor && processor->onDeviceInput(m_input, WindowMessage::isOfMouse(message) ? m_part : 0,
                                                 message, wParam, lParam);
}

void ZrGiTransientInputRouter::leave()
{
    process(WindowMessage::MouseLeave, 0, 0);
    m_input = nullptr;
    m_part = 0;
}

// The one that has the pointer keeps it as long as it lies there, whatever comes over it.
void ZrGiTransientInputRouter::findInputTransient(const ZrPoint<int>& place)
{
    const std::vector<ZrEdSelectedTransient> under = transientsAt(place);
    auto hit = std::find_if(under.rbegin(), under.rend(),
                            [this](const auto& each) { return m_input && each.drawable() == m_input; });
    if (hit == under.rend())
        hit = std::find_if(under.rbegin(), under.rend(),
                           [](const auto& each) { return processorOf(each.drawable()) != nullptr; });
    ZrGiDrawable* const drawable = hit == under.rend() ? nullptr : hit->drawable();
    if (m_input && m_input != drawable)
        leave();
    m_input = drawable;
    m_part = drawable ? hit->marker() : 0;
}

bool ZrGiTransientInputRouter::routeDeviceInputToTransient(unsigned message, unsigned long long wParam,
                                                           long long lParam)
{
    if (message == WindowMessage::CancelMode)
        return releaseCapture() == Zorv::eOk;
    if (isOtherInput(message)) {
        const bool isUsed = process(message, wParam, lParam);
        if (message == WindowMessage::MouseLeave && !m_isCaptured)
            m_input = nullptr;
        return isUsed;
    }
    if (!WindowMessage::isOfMouse(message))
        return false;
    if (!m_isCaptured) {
        const ZrPoint<int> place = zr::pointerAt(lParam);
        const bool hasMoved = std::exchange(m_lastMove, place) != place;
        if (message == WindowMessage::MouseMove && !hasMoved)
            return false;
        findInputTransient(place);
    }
    ZrGiDrawable* const input = m_input;
    const bool isUsed = process(message, wParam, lParam);
    if (message == WindowMessage::MouseMove && input && !m_input && currentTransients()->shows(input))
        m_input = input; // it was taken away and shown again, with another look
    return isUsed;
}

bool ZrGiTransientInputRouter::routeInputPointToTransient(const ZrEdInputPoint* point,
                                                          ZrEdInputPointFilterResult& result)
{
    ZrEdInputProcessorExtension* const processor = processorOf(m_input);
    return processor && processor->onInputPoint(m_input, m_part, point, result);
}

// It may be an address and no more, so it isn't told.
void ZrGiTransientInputRouter::onTransientErased(const ZrGiDrawable* drawable)
{
    if (m_input != drawable)
        return;
    m_input = nullptr;
    m_isCaptured = false;
}
