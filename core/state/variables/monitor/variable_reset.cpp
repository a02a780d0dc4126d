/*
 * Gathers what is to be watched, removed and reset, in copies of the monitor's variables, and
 * brings it to the monitor in apply(). Removals and resets are kept as sets of names beside the
 * copies, so a removed variable can still be found and taken back. The output, if there is one,
 * hears of additions, removals and resets as they reach the monitor.
 */
#include "variables/variable_reset.h"

#include "undo/ZrDocUndoController.h"

ZrResetSysvarsCommandHandler::ZrResetSysvarsCommandHandler(ZrSysvarMonitor& monitor,
                                                           ZrResetSysvarsCommandOutput* output)
    : m_monitor(monitor), m_output(output), m_all(monitor.core().getAllSysvars()),
      m_isEnabled(monitor.isEnabled()), m_hasBalloon(monitor.isBalloonAlertEnabled())
{
    // Variables whose preferred value is unknown are left out, and as apply() goes through these
    // copies only, it leaves them in the monitor as they are.
    for (const auto& [name, variable] : monitor)
        if (!variable.prefered_value().isUnknown())
            m_variables.emplace(name, variable);
}

ZrMonitoredSysvar* ZrResetSysvarsCommandHandler::findMonitoredSysvar(const ZrString& name)
{
    const auto found = m_variables.find(name);
    return found == m_variables.end() ? nullptr : &found->second;
}

bool ZrResetSysvarsCommandHandler::isSysvarMonitored(const ZrString& name) const
{
    return m_variables.contains(name) && !m_removed.contains(name);
}

ZrMonitoredSysvar& ZrResetSysvarsCommandHandler::addMonitoredSysvarExtend(const ZrMonitoredSysvar& variable)
{
    const auto [place, isNew] = m_variables.emplace(variable.name(), variable);
    // An entry that is there already isn't replaced by emplace, so it gets the new preferred value
    // here.
    if (!isNew)
        place->second.setPreferedValue(variable.prefered_value());
    // Adding again takes back an earlier removal, and a reset to the former value.
    m_removed.erase(variable.name());
    m_reset.erase(variable.name());
    return place->second;
}

void ZrResetSysvarsCommandHandler::removeMonitoredSysvar(const ZrString& name)
{
    // The copy stays, since apply() finds removed variables by going through the copies.
    if (m_variables.contains(name))
        m_removed.insert(name);
}

bool ZrResetSysvarsCommandHandler::resetMonitoredSysvar(const ZrString& name)
{
    ZrMonitoredSysvar* const variable = findMonitoredSysvar(name);
    if (!variable)
        return false;
    // Noted whether or not the reset succeeds; apply() tries it again on the monitor's own entry.
    m_reset.insert(name);
    return variable->resetToPreferedValue();
}

std::vector<const ZrMonitoredSysvar*> ZrResetSysvarsCommandHandler::getNonMonitoredSysvars() const
{
    std::vector<const ZrMonitoredSysvar*> others;
    for (const ZrMonitoredSysvar& variable : m_all)
        if (!isSysvarMonitored(variable.name()))
            others.push_back(&variable);
    return others;
}

void ZrResetSysvarsCommandHandler::apply()
{
    // Undo gets the monitor's state before the first change to it.
    if (ZrDocUndoController* const history = curDocUndoController())
        history->writeSysvarMonitor(m_monitor);
    for (const auto& [name, variable] : m_variables)
        applyTo(name, variable);
    applyLevel();
}

void ZrResetSysvarsCommandHandler::applyTo(const ZrString& name, const ZrMonitoredSysvar& wanted)
{
    ZrMonitoredSysvar* const watched = m_monitor.findMonitoredSysvar(name);
    if (m_removed.contains(name)) {
        // Added and removed again before apply(): the monitor never had it, so there is nothing to
        // tell.
        if (!watched)
            return;
        m_monitor.removeMonitoredSysvar(name);
        if (m_output)
            m_output->removed(name, true);
        return;
    }
    if (watched) {
        // Must come before the reset below, which goes to the preferred value that the monitor has
        // by then.
        watched->setPreferedValue(wanted.prefered_value());
    } else {
        m_monitor.addMonitoredSysvar(wanted);
        if (m_output)
            m_output->added(name, true);
    }
    if (!m_reset.contains(name))
        return;
    const bool isDone = m_monitor.resetMonitoredSysvar(name);
    ZrEdSysvarMonitorRegister::disableCommandLineNotify(); // the user knows
    if (m_output)
        m_output->reset(name, isDone);
}

void ZrResetSysvarsCommandHandler::applyLevel()
{
    // Off wins over the balloon.
    if (!m_isEnabled)
        m_monitor.disable();
    else if (m_hasBalloon)
        m_monitor.enableBalloonAlert();
    else
        m_monitor.enable();
}
