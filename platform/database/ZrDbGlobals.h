// What one document's drawings share with the program around them. The core's document state derives from
// it; drawings without a document use the default one.
#pragma once

#include <vector>

#include "database/ZrFontDescription.h"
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

    // The fonts of the text style that was loaded last.
    ZrFontDescription* GetFontDescriptionRecord() { return &m_fonts; }
    double textTracking() const { return m_textTracking; } // 1: letters stand as their font has them
    void setTextTracking(double factor) { m_textTracking = factor; }

private:
    ZrDbObjectId m_modelSpace, m_paperSpace;
    int m_dbmod = 0;
    bool m_userBreak = false;
    ZrFontDescription m_fonts;
    double m_textTracking = 1;
    std::vector<ZrDbStub*> m_stubsNeedingGraphicsUpdate;
};

ZrDbGlobals* getDefaultGlobals(); // for drawings that nobody shows; never null
