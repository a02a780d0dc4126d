#include "application/ZrDocGlobals.h"
#include "dynamicinput/CZrDimensionInput.h"
#include "dynamicinput/CZrPointerInput.h"
#include "runtime/ZrRxVariablesDictionary.h"

int dynamicInputMode()
{
    static const ZrRxVariable* const mode = ZrRxVariablesDictionary::get()->getVariable(L"DYNMODE");
    return ZrRxVariablesDictionary::getInt16(mode); // each key asks several times
}

CZrDynInput* getPointerInputManager()
{
    return CZrPointerInput::current();
}

CZrDynInput* zredGetCurDynInputManager()
{
    if (CZrDynInput* const sizes = CZrDimensionInput::current())
        return sizes;
    return CZrPointerInput::current();
}

void dynInputSysvarChanged(int mode)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || mode > 0)
        return; // the pointer's next movement shows it
    globals->part<CZrPointerInput>().hide();
    globals->part<CZrDimensionInput>().hide();
}
