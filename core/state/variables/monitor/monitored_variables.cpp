/*
 * Holds a preferred and a current value for each watched variable, moves them to and from the
 * editor through the core boundary, and counts those that differ.
 */
#include "variables/monitored_variables.h"

ZrMonitoredSysvar::ZrMonitoredSysvar(const ZrString& name, const ZrMonitoredSysvarValue& preferred,
                                     IZrSysvarMonitorBoundaryToCore& core)
    : m_name(name), m_preferred(preferred), m_range(core.getRange(name)), m_core(&core)
{
}

bool ZrMonitoredSysvar::setPreferedValue(const ZrMonitoredSysvarValue& value)
{
    // The type is fixed at construction, so a preferred value can't turn into one the variable
    // doesn't take.
    if (value.isUnknown() || value.type() != m_preferred.type())
        return false;
    m_preferred = value;
    return true;
}

bool ZrMonitoredSysvar::isValidValue(const ZrMonitoredSysvarValue& value) const
{
    if (!m_range)
        return true;
    const ValueList given = value.toResbuf();
    // With a range, only values passed as shorts can be valid.
    return given && given->restype == RTSHORT && given->value.shortValue >= m_range->minimum &&
           given->value.shortValue <= m_range->maximum;
}

void ZrMonitoredSysvar::syncCurrentValue()
{
    m_current = m_core->getVar(m_name);
}

bool ZrMonitoredSysvar::resetToPreferedValue()
{
    if (m_preferred.isUnknown())
        return false;
    const bool isSet = m_core->setVar(m_name, m_preferred);
    // Done even after a failed set, so that the current value shows what the variable really
    // holds.
    syncCurrentValue();
    return isSet;
}

int countingDifference(ZrMonitoredSysvarGroup& variables)
{
    int count = 0;
    for (auto& [name, variable] : variables) {
        // Skipped before the read, so their current values aren't refreshed.
        if (variable.prefered_value().isUnknown())
            continue;
        variable.syncCurrentValue();
        count += !variable.currentValue().isUnknown() && !variable.isPreferedValue();
    }
    return count;
}
