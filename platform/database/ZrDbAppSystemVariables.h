// Settings that belong to the program and not to a drawing, as far as drawings need them.
#pragma once

#include <cstdint>

#include "runtime/status.h"
#include "runtime/variable_rows.h"

class ZrDbAppSystemVariables
{
public:
    // With notify, the editor hears of the change.
#define ZR_APP_VARIABLE(name, getter, setter, type)                                                          \
    type getter() const                                                                                      \
    {                                                                                                        \
        return m_##getter;                                                                                   \
    }                                                                                                        \
    Zorv::ErrorStatus setter(type value, bool notify = true);
#include "database/app_variables.inc"
#undef ZR_APP_VARIABLE

private:
#define ZR_APP_VARIABLE(name, getter, setter, type) type m_##getter = firstValue<type>(name);
#include "database/app_variables.inc"
#undef ZR_APP_VARIABLE
};
