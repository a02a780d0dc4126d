// Shows each point to whoever watches the pointer, before the command gets it.
#include "database/coordinates.h"
#include "input/CZrCoreInput.h"
#include "input/last_point.h"
#include "input/ZrEdImpInputPointManager.h"

// Must run before each new point: sendIPNotification only adds history bits, so those of the point
// before would otherwise remain.
void ZrEdImpInputPointManager::beginPoint()
{
    m_pointInfo = {};
    m_pointInfo.document = m_document;
    m_filterResult = {};
}

// True means that the filter refused the point and it must be asked for again. The filter comes
// first, then the monitors.
bool ZrEdImpInputPointManager::sendIPNotification(int osnapOverrides,
                                                  const ZrArray<ZrDbCustomOsnapMode*>* customModes)
{
    m_filterResult = {};
    // With nobody watching, the point's record is left as it is.
    if (!hasFiltersOrMonitors())
        return false;
    InputPointEvent& point = m_pointInfo;
    if (m_forcedPicks)
        point.history |= PointHistory::ForcedPick;
    const bool isTyped = point.history & PointHistory::Typed;
    // A typed point that did not come from the user directly is marked as given by a program.
    if (point.pointComputed && isTyped && !was_interactive(false, false))
        point.history |= PointHistory::GivenByProgram;
    point.osnapOverrides = osnapOverrides;
    point.customOsnapOverrides = customModes ? *customModes : ZrArray<ZrDbCustomOsnapMode*>();
    const ZrGePoint3d last = lastInputPoint();
    // The last point is kept in local coordinates; those who watch get it in world coordinates.
    cvltw(last.data(), point.lastPoint.data());

    const ZrEdInputPoint shown(&point);
    if (m_pointFilter) {
        m_pointFilter->processInputPoint(shown, m_filterResult);
        point.tooltip = m_filterResult.newTooltipString();
        point.history |= PointHistory::Filtered;
    }
    // A movement can't be refused: the pointer is where it is.
    m_filterResult.setRetry(m_filterResult.retry() && isTyped);
    // Monitors never see a refused point.
    if (m_filterResult.retry())
        return true;
    m_monitors.visitReactors([&](ZrEdInputPointMonitor* monitor) {
        ZrEdInputPointMonitorResult comment;
        monitor->monitorInputPoint(shown, comment);
        // The filter's text replaces the tooltip and monitors add to it: "A" from the filter, then
        // "B" and "C", gives "ABC".
        if (comment.appendToTooltipStr())
            point.tooltip += comment.additionalTooltipString();
        return true;
    });
    return false;
}

bool ZrEdImpInputPointManager::excludeCurrentEntityFromOsnap(const ZrArray<ZrDbObjectId>& nestedEntity,
                                                             long long marker)
{
    bool isExcluded = false;
    m_monitors.visitReactors([&](ZrEdInputPointMonitor* monitor) {
        isExcluded = monitor->excludeFromOsnapCalculation(nestedEntity, marker);
        // Stops at the first monitor that excludes the entity; a later one would overwrite the
        // answer.
        return !isExcluded;
    });
    return isExcluded;
}
