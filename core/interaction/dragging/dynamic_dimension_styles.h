// Who wants the sizes beside dragged objects to look otherwise: a program with records of the drawing, or
// with colours for their texts.
#pragma once

#include "base/forward.h"
#include "base/listeners.h"
#include "gi/colour.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

// Null: it leaves that to others.
class ZrDbCustomDynStyleReactor
{
public:
    virtual ~ZrDbCustomDynStyleReactor() = default;
    virtual ZrDbObjectId getCustomDynDimTextStyleId(ZrDbDatabase*) { return {}; }
    virtual ZrDbObjectId getCustomDynLineTypeId(ZrDbDatabase*) { return {}; }
    virtual ZrDbObjectId getCustomDynArrowTypeId(ZrDbDatabase*) { return {}; } // a block
};

class ZrDbCustomDynStyleNotifier
{
public:
    static ZrDbCustomDynStyleNotifier& instance();
    bool addReactor(ZrDbCustomDynStyleReactor* reactor) { return reactor && m_reactors.add(reactor); }
    bool removeReactor(ZrDbCustomDynStyleReactor* reactor) { return m_reactors.remove(reactor); }

    void dress(ZrDbDimension& size, ZrDbDatabase* drawing); // as the first of them that answers wants it

private:
    ListenerList<ZrDbCustomDynStyleReactor*> m_reactors;
};

// Gives the texts of single sizes colours of their own, for as long as it lives.
class ZrEdDynDimStyleOverride
{
public:
    ZrEdDynDimStyleOverride();
    virtual ~ZrEdDynDimStyleOverride();
    ZrEdDynDimStyleOverride(const ZrEdDynDimStyleOverride&) = delete;
    ZrEdDynDimStyleOverride& operator=(const ZrEdDynDimStyleOverride&) = delete;
    static Zorv::ErrorStatus getDynDimTextColor(const ZrDbDimData* size, ZrCmEntityColor& colour);

protected:
    // Another answer than eOk leaves it to others.
    virtual Zorv::ErrorStatus getDynDimTextColorOverride(const ZrDbDimData* size,
                                                         ZrCmEntityColor& colour) = 0;
};
