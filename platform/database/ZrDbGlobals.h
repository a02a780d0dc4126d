// What one document's drawings share with the program around them. The core's document state derives from
// it; drawings without a document use the default one.
#pragma once

#include <vector>

#include "runtime/forward.h"

class ZrDbGlobals
{
public:
    ZrDbGlobals();
    virtual ~ZrDbGlobals();
    ZrDbGlobals(const ZrDbGlobals&) = delete;
    ZrDbGlobals& operator=(const ZrDbGlobals&) = delete;

    ZrDbObjectId modelSpaceId() const { return m_modelSpace; }
    ZrDbObjectId paperSpaceId() const { return m_paperSpace; }
    void setSpaceIds(ZrDbObjectId modelSpace, ZrDbObjectId paperSpace);

    // What changed since the last save: the bits of DBMOD in both bytes of a 16-bit value.
    int dbmod() const { return m_dbmod; }
    void setDbmodValue(int value) { m_dbmod = value; }

    bool userBreakFlag() const { return m_userBreak; }
    void setUserBreakFlag(bool flag) { m_userBreak = flag; }

    // Entities whose graphics are older than their data.
    std::vector<ZrDbStub*>& stubsNeedingGraphicsUpdate() { return m_stubsNeedingGraphicsUpdate; }
    void setStubsNeedingGraphicsUpdate(std::vector<ZrDbStub*> stubs);

private:
    ZrDbObjectId m_modelSpace, m_paperSpace;
    int m_dbmod = 0;
    bool m_userBreak = false;
    std::vector<ZrDbStub*> m_stubsNeedingGraphicsUpdate;
};

ZrDbGlobals* getDefaultGlobals(); // for drawings that nobody shows; never null
