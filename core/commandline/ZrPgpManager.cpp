// No alias file is read yet: every name is what it is.
#include "commandline/ZrPgpManager.h"

bool ZrPgpManager::init()
{
    return instance()->loadPgpDocuments();
}

ZrPgpManager* ZrPgpManager::instance()
{
    static ZrPgpManager manager;
    return &manager;
}

void ZrPgpManager::destroy() {}

bool ZrPgpManager::loadPgpDocuments()
{
    return true;
}

const ZrPgpCommandAlias* ZrPgpManager::findCommandAlias(const wchar_t*) const
{
    return nullptr;
}

const ZrPgpShellCommand* ZrPgpManager::findShellCommand(const wchar_t*) const
{
    return nullptr;
}
