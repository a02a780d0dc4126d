// The part of a drawing's state that the command loop and the regeneration share.
#pragma once

#include <memory>

#include "base/forward.h"

class ZrRegenGlobals
{
public:
    explicit ZrRegenGlobals(ZrDocGlobals* globals);
    virtual ~ZrRegenGlobals();
    ZrRegenGlobals(const ZrRegenGlobals&) = delete;
    ZrRegenGlobals& operator=(const ZrRegenGlobals&) = delete;

    ZrApDocument* document() const;
    ZrDocGlobals* docGlobals() const;

    // Viewports.
    ZrViewport* GetViewportWindowList() const;
    void SetViewportWindowList(ZrViewport* list);
    ZrViewport* GetViewportWindowDataPtr() const;
    short maximizedViewport() const; // its number; 0: none
    void setMaximizedViewport(short number);
    bool is3dOrbitEnabled() const;
    void set3dOrbitEnabled(bool enabled);

    // A command that turns the UCS puts it back at its end.
    bool getRestoreUCS() const;
    void setRestoreUCS(bool restore);
    const ZrDbUcsPlane& getOrigUCSPlane() const; // to which it goes back
    void setOrigUCSPlane(const ZrDbUcsPlane& plane);
    bool getInitialDUCSPick() const;
    void setInitialDUCSPick(bool pick);

private:
    struct State;
    std::unique_ptr<State> m;
};

ZrRegenGlobals* GetRegenGlobals(); // null without a document
bool IsRegenGlobalsNull();
