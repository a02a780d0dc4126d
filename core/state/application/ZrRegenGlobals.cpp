#include "application/ZrRegenGlobals.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbUcsPlane.h"
#include "documents/ZrApDocImpDocument.h"

struct ZrRegenGlobals::State {
    ZrDocGlobals* globals;
    short maximizedViewport = 0;
    bool orbitEnabled = true;
    bool restoreUcs = false;
    ZrDbUcsPlane originalUcs;
    bool initialDynamicUcsPick = false;
};

ZrRegenGlobals* GetRegenGlobals()
{
    ZrDocGlobals* globals = GetDocGlobals();
    return globals ? globals->regenGlobals() : nullptr;
}
bool IsRegenGlobalsNull()
{
    return IsDocGlobalsNull();
}

ZrRegenGlobals::ZrRegenGlobals(ZrDocGlobals* globals) : m(std::make_unique<State>())
{
    m->globals = globals;
}

ZrRegenGlobals::~ZrRegenGlobals() = default;

ZrApDocument* ZrRegenGlobals::document() const
{
    return m->globals->document();
}
ZrDocGlobals* ZrRegenGlobals::docGlobals() const
{
    return m->globals;
}

// Viewports

ZrViewport* ZrRegenGlobals::GetViewportWindowList() const
{
    return m->globals->GetViewportWindowList();
}
void ZrRegenGlobals::SetViewportWindowList(ZrViewport* list)
{
    m->globals->SetViewportWindowList(list);
}
ZrViewport* ZrRegenGlobals::GetViewportWindowDataPtr() const
{
    return m->globals->GetViewportWindowDataPtr();
}
short ZrRegenGlobals::maximizedViewport() const
{
    return m->maximizedViewport;
}
void ZrRegenGlobals::setMaximizedViewport(short number)
{
    m->maximizedViewport = number;
}
bool ZrRegenGlobals::is3dOrbitEnabled() const
{
    return m->orbitEnabled;
}
void ZrRegenGlobals::set3dOrbitEnabled(bool enabled)
{
    m->orbitEnabled = enabled;
}
// UCS

bool ZrRegenGlobals::getRestoreUCS() const
{
    return m->restoreUcs;
}
void ZrRegenGlobals::setRestoreUCS(bool restore)
{
    m->restoreUcs = restore;
    m->initialDynamicUcsPick &= restore;
}
const ZrDbUcsPlane& ZrRegenGlobals::getOrigUCSPlane() const
{
    return m->originalUcs;
}
void ZrRegenGlobals::setOrigUCSPlane(const ZrDbUcsPlane& plane)
{
    m->originalUcs = plane;
}
bool ZrRegenGlobals::getInitialDUCSPick() const
{
    return m->initialDynamicUcsPick;
}
void ZrRegenGlobals::setInitialDUCSPick(bool pick)
{
    m->initialDynamicUcsPick = pick;
}
