/*
 * Holds the parts of the input records that need more than a header, and the default answers of
 * the extension through which drawables take part in input. The defaults do nothing and return
 * false. Capture isn't kept here: the calls for it go to the current transient router, and without
 * one they report eNull or a null drawable.
 */
#include "requests/input_records.h"

#include "requests/last_point.h"
#include "requests/ZrEdInputProcessorExtension.h"
#include "requests/ZrGiTransientInputRouter.h"
#include "runtime/ZrRxClass.h"

// One empty event for all points made without one. Its address matters, too: history() recognizes
// it by that.
const InputPointEvent& ZrEdInputPoint::nobody()
{
    static const InputPointEvent event;
    return event;
}

// The result lives in a static variable that the next call overwrites. Whoever needs an earlier
// value has to copy it.
const ZrGePoint3d& ZrEdInputPoint::lastPoint()
{
    static ZrGePoint3d inWorld;
    const ZrGePoint3d local = lastInputPoint();
    cvltw(local.data(), inWorld.data());
    return inWorld;
}

void ZrEdInputPointFilterResult::setNewPoint(const ZrGePoint3d& point)
{
    m_point = point;
    m_hasPoint = true;
}

void ZrEdInputPointMonitorResult::setAdditionalTooltipString(const wchar_t* text)
{
    // An empty text counts as no answer, so it also takes back one given before.
    m_tooltip = text;
    m_appends = !m_tooltip.empty();
}

// Input of drawables

ZR_RX_CLASS(ZrEdInputProcessorExtension, L"ZrRxObject", nullptr)

bool ZrEdInputProcessorExtension::onDeviceInput(ZrGiDrawable*, long long, unsigned, unsigned long long,
                                                long long)
{
    return false;
}

bool ZrEdInputProcessorExtension::onInputPoint(ZrGiDrawable*, long long, const ZrEdInputPoint*,
                                               ZrEdInputPointFilterResult&)
{
    return false;
}

void ZrEdInputProcessorExtension::onCaptured(ZrGiDrawable*) {}

void ZrEdInputProcessorExtension::onCaptureReleased(ZrGiDrawable*) {}

Zorv::ErrorStatus ZrEdInputProcessorExtension::setCapture(ZrGiDrawable* drawable)
{
    ZrGiTransientInputRouter* const router = ZrGiTransientInputRouter::current();
    return router ? router->setCapture(drawable) : Zorv::eNull;
}

ZrGiDrawable* ZrEdInputProcessorExtension::getCapture()
{
    const ZrGiTransientInputRouter* const router = ZrGiTransientInputRouter::current();
    return router ? router->getCapture() : nullptr;
}

Zorv::ErrorStatus ZrEdInputProcessorExtension::releaseCapture()
{
    ZrGiTransientInputRouter* const router = ZrGiTransientInputRouter::current();
    return router ? router->releaseCapture() : Zorv::eNull;
}
