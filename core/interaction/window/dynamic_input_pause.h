#pragma once

#include "runtime/ZrRxVariablesDictionary.h"

// While a tool has the pointer nothing is typed beside it: DYNMODE is negative.
class DynamicInputPause
{
public:
    DynamicInputPause() : m_before(ZrRxVariablesDictionary::getInt16(name)) { set(-m_before); }
    ~DynamicInputPause() { set(m_before); }
    DynamicInputPause(const DynamicInputPause&) = delete;
    DynamicInputPause& operator=(const DynamicInputPause&) = delete;

private:
    static constexpr const wchar_t* name = L"DYNMODE";

    void set(int mode)
    {
        if (m_before > 0)
            ZrRxVariablesDictionary::setInt16(name, static_cast<short>(mode));
    }

    const short m_before;
};
