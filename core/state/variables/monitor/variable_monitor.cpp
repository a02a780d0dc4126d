/*
 * Watches a map of variables by name and tells registered actions when their state may have
 * changed. An ending operation or a change of a watched variable leads to takeActions(), which
 * holds back while operations are counted or the monitor is off. The actions then ask the monitor
 * how many variables differ: one prints the number, the other puts it into a variable of the
 * dictionary. Both compare it with the number before, so an unchanged one brings no notice.
 */
#include "variables/variable_monitor.h"

#include <algorithm>
#include <utility>

#include "application/say.h"
#include "database/classic_print.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/message_names.h"

ZrMonitoredSysvar* ZrSysvarMonitor::findMonitoredSysvar(const ZrString& name)
{
    const auto found = m_variables.find(name);
    return found == m_variables.end() ? nullptr : &found->second;
}

void ZrSysvarMonitor::addMonitoredSysvar(const ZrMonitoredSysvar& variable)
{
    // A name that is watched already keeps its entry, with the old preferred value.
    m_variables.emplace(variable.name(), variable);
}

bool ZrSysvarMonitor::resetMonitoredSysvar(const ZrString& name)
{
    ZrMonitoredSysvar* const variable = findMonitoredSysvar(name);
    return variable && variable->resetToPreferedValue();
}

int ZrSysvarMonitor::differenceNumber()
{
    return isEnabled() ? countingDifference(m_variables) : 0;
}

std::vector<ZrMonitoredSysvarDef> ZrSysvarMonitor::writeMonitoredSysvars() const
{
    std::vector<ZrMonitoredSysvarDef> variables;
    for (const auto& [name, variable] : m_variables)
        variables.push_back({name, variable.prefered_value().toStoredString()});
    return variables;
}

void ZrSysvarMonitor::readMonitoredSysvars(const std::vector<ZrMonitoredSysvarDef>& variables)
{
    m_variables.clear();
    for (const auto& [name, text] : variables) {
        // Read first for its type: the stored text is then understood as a value of that type.
        ZrMonitoredSysvarValue preferred = m_core.getVar(name);
        preferred.setFromStoredString(text);
        m_variables.insert_or_assign(name, ZrMonitoredSysvar(name, preferred, m_core));
    }
}

void ZrSysvarMonitor::onOperationEnded()
{
    m_operations = std::max(m_operations - 1, 0); // the monitor may have come in its midst
    takeActions();
}

void ZrSysvarMonitor::onSysvarChanged(const ZrString& name)
{
    if (isSysvarMonitored(name))
        takeActions();
}

void ZrSysvarMonitor::takeActions()
{
    // During a test, what is typed ahead doesn't hold the actions back.
    if (m_operations || !isEnabled() || (!m_besideTheTest && !m_core.isInputBufferEmpty()))
        return;
    m_actions.notify([this](IZrSysvarMonitorAction* action) { action->onOperationEnded(*this); });
}

void ZrSysvarMonitor::markTestBegin()
{
    // With 2 operations under way, 2 is set aside and counting starts at 0; markTestEnd() brings
    // the 2 back.
    m_besideTheTest = std::exchange(m_operations, 0);
}

void ZrSysvarMonitor::markTestEnd()
{
    // Without a test begun, the count stays as it is.
    m_operations = std::exchange(m_besideTheTest, {}).value_or(m_operations);
}

void ZrSysvarMonitorActionCMLNotify::onOperationEnded(IZrSysvarMonitor& monitor)
{
    const int number = monitor.differenceNumber();
    // The number is remembered even when notices are off, so that an old difference isn't news
    // later.
    if (std::exchange(m_told, number) == number || !m_notifies)
        return;
    if (number == 0)
        say(Message::AllVariablesAsPreferred);
    else
        aprint(rcCoreMsg(Message::VariablesWatched) +
               (number == 1 ? rcCoreMsg(Message::OneVariableDiffers)
                            : ZrString::format(rcCoreMsg(Message::VariablesDiffer), number)));
}

void ZrSysvarMonitorActionUIStatusUpdate::onOperationEnded(IZrSysvarMonitor& monitor)
{
    constexpr int mostShown = 5;
    const wchar_t* const shown = L"*SYSVARMONITORDIFNUMBER";
    // Going from 5 to 7 differences is no change here, and brings no balloon.
    const auto number = static_cast<short>(std::min(monitor.differenceNumber(), mostShown));
    const short before = ZrRxVariablesDictionary::getInt16(shown);
    if (before == number)
        return;
    ZrRxVariablesDictionary::setInt16(shown, number);
    if (before < number && monitor.isBalloonAlertEnabled())
        ZrRxVariablesDictionary::setInt16(L"*SYSVARMONITORSHOWBUBBLE", 1);
}
