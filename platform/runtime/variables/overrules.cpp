/*
 * Lets code put an overrule in front of a variable's stored value, tell listeners when it is
 * switched, and bypass it for a scope. The overrule and the count of suppressing scopes both live
 * in the variable's state.
 */
#include "runtime/text_keys.h"
#include "runtime/variables/state.h"
#include "runtime/ZrRxVariableOverrule.h"
#include "runtime/ZrRxVariablesDictionary.h"

#include <cstdlib>

void ZrRxVariableOverrule::setEnabled(bool enabled)
{
    if (m_isEnabled == enabled)
        return;
    m_isEnabled = enabled;
    // Listeners may add or remove others while they are told. The loop runs over a copy, and
    // whoever has left the real list meanwhile is skipped.
    const auto listeners = m_reactors;
    for (ZrRxVariableOverruleReactor* listener : listeners) {
        if (!m_reactors.contains(listener))
            continue;
        enabled ? listener->overruleEnabled(this) : listener->overruleDisabled(this);
    }
}

void ZrRxVariableOverrule::addReactor(ZrRxVariableOverruleReactor* reactor)
{
    if (reactor && !m_reactors.contains(reactor))
        m_reactors.append(reactor);
}

void ZrRxVariableOverrule::removeReactor(ZrRxVariableOverruleReactor* reactor)
{
    m_reactors.removeFirst(reactor);
}

void zrrxRegisterVariableOverrule(const wchar_t* name, ZrRxVariableOverrule* overrule)
{
    // Replaces an earlier overrule; an unknown name is ignored. The state doesn't own it, so
    // unregister it before it is destroyed.
    if (const ZrRxVariable* variable = ZrRxVariablesDictionary::get()->getVariable(name))
        variable->state().overrule = overrule;
}

void zrrxUnregisterVariableOverrule(const wchar_t* name)
{
    zrrxRegisterVariableOverrule(name, nullptr);
}

ZrRxVariableOverruleSuppresser::ZrRxVariableOverruleSuppresser(const wchar_t* name)
    : m_variable(ZrRxVariablesDictionary::get()->getVariable(name))
{
    // A count, not a flag, so scopes may nest.
    if (m_variable)
        ++m_variable->state().suppressed;
}

ZrRxVariableOverruleSuppresser::~ZrRxVariableOverruleSuppresser()
{
    if (m_variable)
        --m_variable->state().suppressed;
}

void ZrRxVariableOverruleStr::copyVariableResbuf(const resbuf& from, resbuf& to) const
{
    to = from;
    // Replaces the pointer shared by the line above with a copy from malloc, which release frees.
    to.value.stringValue = newVariableText(from.value.stringValue);
}

void ZrRxVariableOverruleStr::release(resbuf& value) const
{
    std::free(value.value.stringValue);
}
