/*
 * Narrows the viewports to be drawn to those that an entity belongs in: just swinddata if its
 * vpVis is set, else all but swinddata; with tilemode on nothing is narrowed.
 */
#include "regeneration/entity_viewports.h"

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/stub.h"
#include "database/ZrDbHeader.h"

EntityViewports::EntityViewports(const ZrDbStub* entity)
{
    if (!entity || !activeHeader() || activeHeader()->tilemode())
        return;
    const bool isOnSheet = entity->vpVis();
    std::vector<ZrViewport*> viewports = generationViewports();
    std::erase_if(viewports, [&](const ZrViewport* each) { return (each == swinddata) != isOnSheet; });
    m_narrowed.emplace(viewports);
}
