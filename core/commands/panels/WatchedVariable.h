// A context whose observers hear when a variable changes.
#pragma once

#include "panels/ZrDiContext.h"
#include "runtime/ZrRxVariablesDictionary.h"

template <class Context> class WatchedVariable final : public ZrRxVariableReactor
{
public:
    explicit WatchedVariable(const wchar_t* variable) : m_name(variable) {}

    void begin(const wchar_t* context)
    {
        if (ZrRxVariable* const variable = ZrRxVariablesDictionary::get()->getVariable(m_name))
            variable->addReactor(this);
        ZrDiManager::getContextManager().addContext(context, &m_context);
    }
    void end(const wchar_t* context)
    {
        ZrDiManager::getContextManager().removeContext(context);
        if (ZrRxVariable* const variable = ZrRxVariablesDictionary::get()->getVariable(m_name))
            variable->removeReactor(this);
    }

private:
    void changed(const ZrRxVariable*, const ZrRxVariableChangedEventArgs&) override { m_context.notify(); }

    const wchar_t* m_name;
    Context m_context;
};
