// The part of a drawing's state that the command loop and the regeneration share.
#pragma once

#include <memory>
#include <vector>

#include "base/forward.h"
#include "runtime/status.h"

class CommandStackItem;

class ZrRegenGlobals
{
public:
    explicit ZrRegenGlobals(ZrDocGlobals* globals);
    virtual ~ZrRegenGlobals();
    ZrRegenGlobals(const ZrRegenGlobals&) = delete;
    ZrRegenGlobals& operator=(const ZrRegenGlobals&) = delete;

    ZrApDocument* document() const;
    ZrDocGlobals* docGlobals() const;

    // Command processors: a program that runs commands from inside a command has one of its own.
    CommandProcessor* GetCommandProcessor() const;
    int CommandProcessorCount() const;
    void PushCommandProcessor();
    void PopCommandProcessor(); // the first one stays as long as the document
    CommandStack* GetCommandStack() const;
    int GetCommandNestedDepth() const;
    CommandStackItem* GetCurrentCommand() const;
    int commandActive() const; // CMDACTIVE

    // Viewports. The first one is the sheet of a layout.
    ZrViewport* viewport() const;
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
Zorv::ErrorStatus zredSetIsViewportMaximized(bool maximized, bool second);
