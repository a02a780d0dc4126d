/*
 * Turns off the current document's messages and later turns them on again, but only if this object
 * was what turned them off.
 */
#include "references/reference_changes.h"

#include <utility>

#include "application/ZrDocGlobals.h"

void ZrEdXrefDlgHook::setQuietmode()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    if (m_silenced || !globals || !globals->messagesAreDisplayed())
        return;
    m_silenced = globals;
    globals->enableMessageDisplay(false);
}

void ZrEdXrefDlgHook::rlsQuietmode()
{
    if (ZrDocGlobals* const globals = std::exchange(m_silenced, nullptr))
        globals->enableMessageDisplay(true);
}
