#include "regeneration/entity_viewports.h"

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/stub.h"
#include "database/ZrDbHeader.h"
#include "regeneration/private/output_state.h"
#include "viewports/generation_list.h"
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
SeenInside::SeenInside(int layer) : m_unseen(outputState().unseen), m_before(m_unseen.size())
{
    for (const ZrViewport* const each : generationList())
        if (each->isLayerFrozen(layer))
            m_unseen.push_back(each);
}

SeenInside::~SeenInside()
{
    m_unseen.resize(m_before);
}
