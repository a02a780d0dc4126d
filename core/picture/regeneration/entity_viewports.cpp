#include "regeneration/entity_viewports.h"

#include <utility>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/stub.h"
#include "database/ZrDbHeader.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

EntityViewports::EntityViewports(const ZrDbStub* entity)
{
    if (!entity || !activeHeader())
        return;
    const bool isOnSheet = entity->vpVis();
    if (activeHeader()->tilemode()) {
        if (isOnSheet) // no tile shows it
            m_narrowed.emplace(std::vector<ZrViewport*>());
        return;
    }
    std::vector<ZrViewport*> viewports = generationViewports();
    std::erase_if(viewports, [&](const ZrViewport* each) { return (each == swinddata) != isOnSheet; });
    m_narrowed.emplace(viewports);
}

// They stay on the list: the object counts for the extents of the drawing wherever it is seen.
SeenInside::SeenInside(int layer)
{
    for (ZrViewport* each = genlist; each; each = each->nextgen())
        if (each->isLayerFrozen(layer) && !std::exchange(each->regenMarks().isSuppressed, true))
            m_suppressed.push_back(each);
}

SeenInside::~SeenInside()
{
    for (ZrViewport* const each : m_suppressed)
        each->regenMarks().isSuppressed = false;
}
