/*
 * Keeps the break flag in the current document; without one, setting it does nothing and it reads
 * as disabled.
 */
#include "documents/DocumentCommands.h"

#include "application/ZrDocGlobals.h"

DocumentCommands* documentCommands()
{
    ZrDocGlobals* document = GetDocGlobals();
    return document ? &document->part<DocumentCommands>() : nullptr;
}

void zredEnableUsrbrk()
{
    if (DocumentCommands* commands = documentCommands())
        commands->breakDisabled = false;
}

void zredDisableUsrbrk()
{
    if (DocumentCommands* commands = documentCommands())
        commands->breakDisabled = true;
}

bool zredIsUsrbrkDisabled()
{
    const DocumentCommands* commands = documentCommands();
    return !commands || commands->breakDisabled;
}

// The old state is read before the body changes it, so guards inside one another put back what
// each has found.
ManageUserBreak::ManageUserBreak(bool disable) : m_wasDisabled(zredIsUsrbrkDisabled())
{
    disable ? zredDisableUsrbrk() : zredEnableUsrbrk();
}

ManageUserBreak::~ManageUserBreak()
{
    m_wasDisabled ? zredDisableUsrbrk() : zredEnableUsrbrk();
}
