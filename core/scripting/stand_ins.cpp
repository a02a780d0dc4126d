// The least honest answers of list programs and their selection sets, until those are built.
#include "application/messages.h"
#include "runtime/ZrString.h"
#include "scripting/lisp_requests.h"
#include "scripting/selection_sets.h"

bool enableLisp()
{
    return false;
}

void psterm() {}

int ssgetback(SSet&, int, const wchar_t*)
{
    return -1;
}

ZrString ZrCoreRejectFunction::getOneEntityString()
{
    return m_message ? rcCoreMsg(m_message) : ZrString();
}

ZrString ZrCoreRejectFunction::getMultipleEntitiesString()
{
    return m_message ? rcCoreMsg(m_message + 1) : ZrString();
}

ZrString ZrCoreRejectFunction::getOneObjectString()
{
    return m_message ? rcCoreMsg(getWarningStringId()) : ZrString();
}
