#include "documents/DocumentCommands.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbDatabase.h"

DocumentCommands* documentCommands()
{
    ZrDocGlobals* document = GetDocGlobals();
    return document ? &document->part<DocumentCommands>() : nullptr;
}

void missLast()
{
    DocumentCommands* const commands = documentCommands();
    if (!commands || !curDwg)
        return;
    commands->lastIsNotBefore = curDwg->handseed();
    commands->isNothingMade = commands->isFillMissing = true;
}

bool isLastMissing(ZrDbHandle newest)
{
    DocumentCommands* const commands = documentCommands();
    if (!commands)
        return false;
    if (newest >= commands->lastIsNotBefore)
        commands->lastIsNotBefore = {};
    return newest < commands->lastIsNotBefore;
}

void AskedQuestions::add(const ZrString& question)
{
    if (first.empty())
        first = question;
    isBackAtFirst = hasGoneOn && question == first;
    hasGoneOn |= question != first;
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

ManageUserBreak::ManageUserBreak(bool disable) : m_wasDisabled(zredIsUsrbrkDisabled())
{
    disable ? zredDisableUsrbrk() : zredEnableUsrbrk();
}

ManageUserBreak::~ManageUserBreak()
{
    m_wasDisabled ? zredDisableUsrbrk() : zredEnableUsrbrk();
}
