/*
 * Keeps the ids of both spaces and the stubs waiting for a graphics update, in one object that is
 * shared by the whole process.
 */
#include "database/ZrDbGlobals.h"

#include <utility>

ZrDbGlobals::ZrDbGlobals() = default;
ZrDbGlobals::~ZrDbGlobals() = default;

void ZrDbGlobals::setSpaceIds(ZrDbObjectId modelSpace, ZrDbObjectId paperSpace)
{
    m_modelSpace = modelSpace;
    m_paperSpace = paperSpace;
}

void ZrDbGlobals::setStubsNeedingGraphicsUpdate(std::vector<ZrDbStub*> stubs)
{
    m_stubsNeedingGraphicsUpdate = std::move(stubs);
}

ZrDbGlobals* getDefaultGlobals()
{
    static ZrDbGlobals globals;
    return &globals;
}
