/*
 * Connects the monitor with the live variables: it lists those worth watching and reads, writes
 * and bounds them by name. Values cross as result buffers through the same general calls for all
 * types, and ZrMonitoredSysvarValue converts them on its side. An unknown name gives a value
 * without a type, which the monitor must expect.
 */
#include "variables/private/monitor_boundary.h"

#include <algorithm>
#include <climits>

#include "application/prompt_hooks.h"
#include "database/classic_lists.h"
#include "variables/AbstractSysVar.h"
#include "variables/system_variables.h"

namespace
{
const wchar_t* const level = L"SYSMON";

// Leaves out what users can't see or change, and the variable that holds the monitor's own level.
bool canBeMonitored(const AbstractSysVar& variable)
{
    return !variable.isHidden() && !variable.has(VariableFlag::Secret | VariableFlag::Deprecated) &&
           !variable.isLocked() && !variable.isReadOnly() && variable.name() != level;
}
} // namespace

short ZrSysvarMonitorBoundaryToCore::getSYSMON() const
{
    return static_cast<short>(getSysVarInt(level, 0));
}

bool ZrSysvarMonitorBoundaryToCore::setSYSMON(short value)
{
    return setSysVarInt(level, value);
}

ZrMonitoredSysvarValue ZrSysvarMonitorBoundaryToCore::getVar(const ZrString& name) const
{
    const auto variable = AbstractSysVar::findSysVar(name);
    if (!variable)
        return {};
    ZrMonitoredSysvarValue value(variable->type());
    const ValueList read(zrutNewRb(ItemType::None));
    if (zredGetVar(name, read.get()) == ListStatus::Normal)
        value.setFromResbuf(*read);
    return value;
}

bool ZrSysvarMonitorBoundaryToCore::setVar(const ZrString& name, const ZrMonitoredSysvarValue& value)
{
    const ValueList given = value.toResbuf();
    return given && zredSetVar(name, given.get()) == ListStatus::Normal;
}

std::optional<ZrRxVariable::Range> ZrSysvarMonitorBoundaryToCore::getRange(const ZrString& name) const
{
    ZrRxVariable::Range range{};
    short type = 0;
    if (!GetSysvarInfo(range, type, name))
        return {};
    // Narrowed to what a short can hold, since isValidValue compares shorts: 0 to 100000 becomes 0
    // to 32767.
    return ZrRxVariable::Range{std::max<int>(range.minimum, SHRT_MIN),
                               std::min<int>(range.maximum, SHRT_MAX)};
}

// Today's value becomes the preferred one of each entry. The entries keep a pointer to this
// object, so it must outlive them.
std::vector<ZrMonitoredSysvar> ZrSysvarMonitorBoundaryToCore::getAllSysvars()
{
    std::vector<ZrMonitoredSysvar> variables;
    AbstractSysVar::forEach([&](const AbstractSysVar& variable) {
        if (canBeMonitored(variable))
            variables.emplace_back(variable.name(), getVar(variable.name()), *this);
        return true;
    });
    return variables;
}

bool ZrSysvarMonitorBoundaryToCore::isInputBufferEmpty() const
{
    return !promptHooks.isInputPending();
}
