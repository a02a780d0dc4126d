/*
 * Takes a transient off display when it ends, and draws those that have a position of their own.
 * The destructor reports to the service, which finds the managers that show the transient.
 */
#include "gizmos/ZrTransient.h"

#include "application/current_drawing.h"
#include "gizmos/ZrTransientManagerService.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrTransient, L"ZrGiDrawable", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcTransient, L"ZrTransient", nullptr)

ZrTransient::~ZrTransient()
{
    ZrTransientManagerService::getTransientManagerService().forget(this);
}

long long ZrTransient::viewportId() const
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? viewport->index() : -1;
}

void ZrDcTransient::setPosition(ZrGiPositionTransformBehavior behavior, const ZrGePoint2d& offset)
{
    m_behavior = behavior;
    m_offset = offset;
}

void ZrDcTransient::pushPosition(ZrGiViewportGeometry& geometry) const
{
    geometry.pushPositionTransform(m_behavior, m_offset);
}

void ZrDcTransient::subViewportDraw(ZrGiViewportDraw* draw)
{
    ZrGiViewportGeometry& geometry = draw->geometry();
    // A child pushes no position. The pop below hangs on the same test, so pushes and pops stay
    // paired.
    if (!m_parent)
        pushPosition(geometry);
    viewportDrawFunc(geometry, draw->subEntityTraits());
    if (!m_parent)
        geometry.popModelTransform();
}
