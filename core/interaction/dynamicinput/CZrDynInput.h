// Typed values at the pointer.
#pragma once

#include "base/forward.h"
#include "dynamicinput/field_codes.h"
#include "runtime/ZrString.h"

class CDynInputState;

class CZrDynInput
{
public:
    virtual ~CZrDynInput() = default;

    virtual bool show() { return false; }
    static void show(upacket*) {}
    virtual bool hide() { return true; }
    virtual bool refresh() { return false; }
    virtual bool isVisible() const { return false; }
    virtual bool isEnabled() const { return false; }
    virtual void setupDynamicInput(upacket*, bool) {}
    virtual void applyConstraints(double*) {}
    virtual bool hasConstraints() const { return false; } // a typed value is held
    // What is held of the only value that is asked for: it answers wherever the pointer is.
    virtual ZrString heldAnswer() const { return {}; }
    // From the drawing's window. True: taken.
    virtual bool onExternalKeyDown(unsigned /*key*/) { return false; }
    virtual bool onExternalChar(unsigned /*character*/) { return false; }
    void setUPacket(upacket*) {}
    virtual void setErrorMessage(const wchar_t*) {}
    virtual void questionIsAnswered() {} // rightly or not
    virtual void forget() {}             // what was typed and held for a point that is given
    void onCommandInProgressChanged(short) {}
    virtual void saveState(CDynInputState*) {} // and begins anew
    virtual void restoreState(CDynInputState*) {}
};

CZrDynInput* getPointerInputManager(); // of the current view
CZrDynInput* zredGetCurDynInputManager();
void lookAgain();   // what is dragged follows a value that is held now, though the pointer rests
bool sizesAnswer(); // those beside what is drawn. False: the point is told from elsewhere

// Whether the boxes hold coordinates, and from what these count: for a menu that offers the others.
bool zredCanDisplayDynInputContextMenu(ZrDynInput::DiCoordModifier& modifier);
