// A double click on an object at the prompt starts what edits it: the host's own action for its kind, else a
// command, else the editor that a module has added to its class. DBLCLKEDIT 0: it does nothing.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/ZrRxClass.h"

class ZrDbDoubleClickEdit : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbDoubleClickEdit)

public:
    // The entity is open for reading; the point is where the user clicked, in his system.
    virtual void startEdit(ZrDbEntity*, ZrGePoint3d) {}
    virtual void finishEdit() {} // another command starts, or nothing is picked any more
};

// The host's action or a command for that kind of object. False: there is none.
bool zredDoubleClickAction(ZrDbEntity* entity, ZrGePoint3d& point, bool setCursor);

void InitDoubleClickEditPE();
void UnInitDoubleClickEditPE();
