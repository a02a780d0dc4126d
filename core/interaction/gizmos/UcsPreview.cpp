/*
 * Puts its own icon in place of the usual one while it lives, and moves it with each monitored
 * point through m_made.
 */
#include "gizmos/UcsPreview.h"

#include "gizmos/ZrUcsStateManager.h"

UcsPreview::UcsPreview(const ZrDbUcsPlane& present, Made made)
    : m_present(present), m_made(std::move(made)), m_manager(currentInputPointManager())
{
    m_document.setDocToWatch(m_manager->document(), true);
    m_manager->addPointMonitor(this);
    currentUcsStateManager()->hide(true);
    m_picture.ucs = {0, present.origin(), present.xAxis(), present.yAxis(), present.zAxis(), 0, {}};
    m_picture.show();
}

UcsPreview::~UcsPreview()
{
    // After the document's destruction its manager must not be touched.
    if (m_document.isDestroyed())
        return;
    m_picture.hide();
    m_manager->removePointMonitor(this);
    if (ZrUcsStateManager* const state = currentUcsStateManager())
        state->hide(false);
}

Zorv::ErrorStatus UcsPreview::monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&)
{
    // A fresh copy each time, so that changes by m_made don't pile up from point to point.
    ZrDbUcsPlane plane = m_present;
    m_made(plane, input.computedPoint());
    m_picture.ucs = {0, plane.origin(), plane.xAxis(), plane.yAxis(), plane.zAxis(), 0, {}};
    m_picture.redraw(true);
    return Zorv::eOk;
}
