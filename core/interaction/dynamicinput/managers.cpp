#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "dynamicinput/CDynInputState.h"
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

DynInputPause::DynInputPause() : m_boxes(CZrPointerInput::current())
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    m_watcher.setDocToWatch(globals ? globals->document() : nullptr, true);
    if (m_boxes)
        m_boxes->saveState(&m_state);
}

DynInputPause::~DynInputPause()
{
    if (m_boxes && !m_watcher.isDestroyed())
        m_boxes->restoreState(&m_state);
}

void dynInputSysvarChanged(int mode)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || mode > 0)
        return; // the pointer's next movement shows it
    globals->part<CZrPointerInput>().hide();
    globals->part<CZrDimensionInput>().hide();
}
