// Who wants the sizes beside dragged objects to look otherwise: a program with records of the drawing.
#pragma once

#include "base/forward.h"
#include "base/listeners.h"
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
