/*
 * Small setters for what input filters and monitors hand back; an empty tooltip text counts as
 * nothing to append.
 */
#include "commands/input_records.h"

const InputPointEvent& ZrEdInputPoint::nobody()
{
    static const InputPointEvent event;
    return event;
}

void ZrEdInputPointFilterResult::setNewPoint(const ZrGePoint3d& point)
{
    m_point = point;
    m_hasPoint = true;
}

void ZrEdInputPointMonitorResult::setAdditionalTooltipString(const wchar_t* text)
{
    m_tooltip = text;
    m_appends = !m_tooltip.empty();
}
