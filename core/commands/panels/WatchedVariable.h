// A context whose observers hear when a variable changes.
#pragma once

#include "panels/ZrDiContext.h"
#include "runtime/ZrRxVariablesDictionary.h"

template <class Context> class WatchedVariable final : public ZrRxVariableReactor
{
public:
    WatchedVariable(const wchar_t* context, const wchar_t* variable) : m_name(context), m_variable(variable)
    {
    }

    // The dictionary and the manager get plain pointers to this object and its context, so it must
    // stay where it is until end() has run. Without the variable the context is still added, but
    // no change is heard.
    void begin()
    {
        if (ZrRxVariable* const variable = ZrRxVariablesDictionary::get()->getVariable(m_variable))
            variable->addReactor(this);
        ZrDiManager::getContextManager().addContext(m_name, &m_context);
    }
    void end()
    {
        ZrDiManager::getContextManager().removeContext(m_name);
        if (ZrRxVariable* const variable = ZrRxVariablesDictionary::get()->getVariable(m_variable))
            variable->removeReactor(this);
    }

private:
    void changed(const ZrRxVariable*, const ZrRxVariableChangedEventArgs&) override { m_context.notify(); }

    // Only the pointers are kept: the texts must live as long as this object.
    const wchar_t *const m_name, *const m_variable;
    Context m_context;
};
