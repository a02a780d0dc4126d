/*
 * Takes a snapshot of the variables that belong to the program and not to a drawing, together with
 * the preferences, and puts it back later. restore() takes a second snapshot and sets just the
 * variables that differ from the first. The preferences are assigned last, so they end as they
 * were whatever setting the variables did to them.
 */
#include "support/program_settings.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "requests/prompt_status.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{
// Asks the built-in variables first and then the registered ones. Unknown names are refused, and
// so are read-only variables, which restore() has no use for.
bool isOfProgram(const wchar_t* name)
{
    if (const asymb* const variable = findSysvar(name, true))
        return variable->home != VariableHome::Drawing && !variable->has(VariableFlag::ReadOnly);
    const ZrRxVariable* const variable = ZrRxVariablesDictionary::get()->getVariable(name);
    return variable && variable->storageType() != ZrRxVariable::Drawing && !variable->isReadOnly();
}
} // namespace

bool ProgramSettings::Value::operator==(const Value& other) const
{
    // The types have to agree first, because restype says which member of the union may be read.
    if (number.restype != other.number.restype || text != other.text)
        return false;
    switch (number.restype) {
    case RTSHORT: return number.value.shortValue == other.number.value.shortValue;
    case RTLONG: return number.value.longValue == other.number.value.longValue;
    case RTREAL: return number.value.realValue == other.number.value.realValue;
    case RTSTR: return true;
    default:
        return std::equal(number.value.pointValue, number.value.pointValue + 3,
                          other.number.value.pointValue);
    }
}

std::map<ZrString, ProgramSettings::Value> ProgramSettings::variables()
{
    ZrStringArray names;
    zredGetSysvarList(L"*", names);
    std::map<ZrString, Value> values;
    for (const ZrString& name : names) {
        Value value;
        if (!isOfProgram(name) || zredGetVar(name, &value.number) != Zorv::eNormal)
            continue;
        if (value.number.restype == RTSTR && value.number.value.stringValue) {
            value.text = value.number.value.stringValue;
            // The text has been copied, so the string is freed here, and the null keeps a dangling
            // pointer out of the map.
            std::free(std::exchange(value.number.value.stringValue, nullptr));
        }
        values.emplace(name, value);
    }
    return values;
}

ProgramSettings::ProgramSettings() : m_variables(variables()), m_preferences(prefs()) {}

void ProgramSettings::restore() const
{
    const auto now = variables();
    for (const auto& [name, before] : m_variables) {
        const auto changed = now.find(name);
        // A variable that has gone since is passed over; one that is new since isn't looked at.
        if (changed == now.end() || changed->second == before)
            continue;
        resbuf value = before.number;
        if (value.restype == RTSTR)
            value.value.stringValue = const_cast<wchar_t*>(before.text.c_str());
        zredSetVar(name, &value);
    }
    prefs() = m_preferences;
}
