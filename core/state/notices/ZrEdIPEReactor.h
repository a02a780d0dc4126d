// Who wants to hear of tools beside the command loop: texts that are edited in their place, and palettes.
#pragma once

#include "base/forward.h"
#include "base/listeners.h"

class ZrEdOPMObjectFilterReactor;
class ZrEdPropertyInspectorReactor;

class ZrEdIPEReactor
{
public:
    // `flag` and `how` are those of the editor's caller. A new text isn't in the drawing yet.
    virtual void ipeWillStart(ZrDbEntity* text, bool flag) = 0;
    virtual void ipeEnded(int how, ZrDbEntity* text, bool flag) = 0;

protected:
    ~ZrEdIPEReactor() = default;
};

class ZrEdIPEManager
{
public:
    static constexpr int kNewParagraphs = 1, kLineWasTyped = 2, kParagraphsChanged = 5;

    static ZrEdIPEManager& instance();

    void addReactor(ZrEdIPEReactor* reactor);
    void removeReactor(ZrEdIPEReactor* reactor);
    void sendIPEWillStart(ZrDbEntity* text, bool flag);
    void sendIPEEnded(int how, ZrDbEntity* text, bool flag);

private:
    ListenerList<ZrEdIPEReactor*> m_reactors;
};
void zredIPEAddReactor(ZrEdIPEReactor* reactor, bool add);

// The modules of the palettes keep these; without their module nothing happens.
void zredOPMObjectFilterAddReactor(ZrEdOPMObjectFilterReactor* reactor, bool add);
void zredPropertyInspectorAddReactor(ZrEdPropertyInspectorReactor* reactor, bool add);
