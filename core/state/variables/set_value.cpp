// The one engine behind all reading and setting of system variables.
#include <cmath>
#include <string_view>
#include <utility>

#include "application/document_region.h"
#include "application/host_hooks.h"
#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/editor_notices.h"
#include "undo/ZrDocUndoController.h"
#include "variables/private/read_only_rules.h"
#include "variables/private/set_value.h"
#include "variables/private/value_rules.h"

short ol_errno = 0;

ZrString& whyRefused()
{
    static ZrString reason;
    return reason;
}

namespace
{
bool isNumber(VariableType type)
{
    return type == VariableType::Short || type == VariableType::Long;
}
bool isReal(VariableType type)
{
    return type == VariableType::Real || type == VariableType::Angle || type == VariableType::Orientation;
}

SetResult refuse(short error)
{
    ol_errno = error;
    return SetResult::Refused;
}

bool maySetNow(const asymb& variable, VariableSetter setter)
{
    if (variable.has(VariableFlag::ReadOnly) || isLockedForPrograms(variable))
        return false;
    if (!variable.has(VariableFlag::NotInCommand))
        return true;
    const int commands = GetCommandInProgressInDoc();
    return commands == 0 || (commands == 1 && setter == VariableSetter::User);
}

// What is typed has the same limit. Programs may keep any number in variables of their own.
bool isTooLarge(const asymb& variable, double value)
{
    constexpr double farthest = 1e18;
    return variable.type == VariableType::Real && !(std::fabs(value) <= farthest) &&
           !std::wstring_view(variable.name).starts_with(L"USERR");
}

short rangeError(const asymb& variable, double value)
{
    if (isTooLarge(variable, value))
        return VariableError::OutOfRange;
    if (value == 0 && variable.has(VariableFlag::NotZero))
        return VariableError::Zero;
    if (value < 0 && variable.has(VariableFlag::NotNegative))
        return VariableError::OutOfRange;
    const bool fits = !isNumber(variable.type) || (value >= variable.least && value <= variable.greatest);
    return fits ? 0 : VariableError::OutOfRange;
}

short valueError(const asymb& variable, SysvarValue& value)
{
    if (variable.type == VariableType::Long && variable.has(VariableFlag::NotNegative))
        value.number = std::abs(value.number);
    const double number = isReal(variable.type) ? value.real : isNumber(variable.type) ? value.number : 1;
    const short error = rangeError(variable, number);
    return error ? error : checkValue(variable, value);
}

// Records keep the address of what names the variable.
const SysVarUndoDescriptor* undoDescriptor(const asymb& variable, int width)
{
    static std::vector<SysVarUndoDescriptor> descriptors(static_cast<std::size_t>(bagvarn));
    SysVarUndoDescriptor& descriptor = descriptors[static_cast<std::size_t>(&variable - bagvar())];
    descriptor = {variable.name, width};
    return &descriptor;
}

// Before the change. Places that tell listeners themselves also record.
void recordForUndo(const asymb& variable, const ValuePlace& place)
{
    ZrDocUndoController* history = curDocUndoController();
    if (!history || !place.undoPlace)
        return;
    const auto [start, width] = place.undoPlace(variable);
    if (start && width)
        history->writeSysVar(undoDescriptor(variable, width), start, 0);
    else if (start)
        history->writeString(*static_cast<ZrString*>(start));
}

bool isUnchanged(const asymb& variable, const ValuePlace& place, const SysvarValue& value)
{
    SysvarValue old;
    return isNumber(variable.type) && place.undoPlace && place.read(variable, old) &&
           old.number == value.number;
}
} // namespace

bool getSysvarValue(const asymb* variable, SysvarValue& value)
{
    const ValuePlace* place = placeOf(*variable);
    return place && place->read(*variable, value);
}

SetResult setSysvar(const asymb* variable, SysvarValue value, VariableSetter setter)
{
    whyRefused().clear();
    const ValuePlace* place = placeOf(*variable);
    if (!place || !maySetNow(*variable, setter)) {
        ol_errno = VariableError::NotNow;
        return SetResult::NotNow;
    }
    if (const short error = valueError(*variable, value))
        return refuse(error);
    keepThoughUsual(*variable);
    if (isUnchanged(*variable, *place, value))
        return SetResult::Done;

    const bool tells = !place->tellsListeners && !variable->has(VariableFlag::TellsItself);
    if (tells)
        zredSendSysVarWillChange(variable->name);
    recordForUndo(*variable, *place);
    const short errorBefore = std::exchange(ol_errno, 0);
    const bool done = place->write(*variable, value);
    static const asymb& errorNumber = sysvar(L"ERRNO");
    if (!done && !ol_errno)
        ol_errno = VariableError::OutOfRange;
    else if (done && variable != &errorNumber)
        ol_errno = errorBefore;
    if (tells)
        zredSendSysVarChanged(variable->name, done);
    if (done)
        applyConsequences(*variable, value);
    return done ? SetResult::Done : SetResult::Refused;
}
