/*
 * Reads DYNMODE through a variable looked up once, at the first call, and kept.
 */
#include "requests/dynamic_input_mode.h"

#include "runtime/ZrRxVariablesDictionary.h"

int dynamicInputMode()
{
    static const ZrRxVariable* const mode = ZrRxVariablesDictionary::get()->getVariable(L"DYNMODE");
    return ZrRxVariablesDictionary::getInt16(mode); // each key asks several times
}
