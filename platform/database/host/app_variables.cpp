/*
 * Makes the setters of the application's system variables, one for each entry of
 * app_variables.inc, and has each tell the editor about a real change.
 */
#include "database/host/editor_calls.h"
#include "database/ZrDbAppSystemVariables.h"

// notice must be made before the assignment: its constructor announces the change, its destructor
// reports it done. An equal value, or notify being false, gives it a null name.
#define ZR_APP_VARIABLE(name, getter, setter, type)                                                          \
    Zorv::ErrorStatus ZrDbAppSystemVariables::setter(type value, bool notify)                                \
    {                                                                                                        \
        const zr::VariableNotice notice(notify&& m_##getter != value ? name : nullptr);                      \
        m_##getter = value;                                                                                  \
        return Zorv::eOk;                                                                                    \
    }
#include "database/app_variables.inc"
#undef ZR_APP_VARIABLE
