// Single objects on the display.
#include <algorithm>
#include <new>

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLine.h"
#include "display/display_queue.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiStyleManager.h"
#include "regeneration/LikeLines.h"
#include "regeneration/regenerate.h"
#include "regeneration/ZrOcttree.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/ZrViewport.h"

void undrawEntity(ZrDbStub* entity)
{
    ZrDbStubGraphics* const graphics = entity ? entity->actual()->graphics : nullptr;
    if (!graphics)
        return;
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (display && graphics->segment)
        display->RemoveSegment(static_cast<Vrel::Segment>(graphics->segment), kMainMode,
                               Vrel::kDropHighlight);
    graphics->segment = 0; // it keeps its place in the index: most come back to where they were
}

bool redrawEntities(const std::vector<ZrDbStub*>& entities, const std::vector<ZrViewport*>& viewports)
{
    noteOtherChange();
    const OverrideCurrentVp current;
    const GenerationListScope drawn(viewports);
    const ZrRegenStyleEnabler styles;
    ZrDisplay& display = *ZrDisplay::curDisplay();
    for (ZrDbStub* const entity : entities) {
        ZrDbStubGraphics* const graphics = entity->graphics;
        const bool isOnSheet = entity->vpVis();
        const auto shows = [=](const ZrViewport* each) { return each->isPaperspace() == isOnSheet; };
        if (!graphics || std::ranges::none_of(viewports, shows)) // else it would count as unseen
            continue;
        for (const ZrViewport* const each : viewports)
            if (graphics->segment)
                graphics->segment = static_cast<std::int64_t>(
                    display.RemoveSegment(static_cast<Vrel::Segment>(graphics->segment), kMainMode,
                                          each->index(), Vrel::kDropHighlight));
        if (!entity->isErased() && !regenEntity(entity))
            return false;
    }
    return true;
}

static bool draw(ZrDbEntity& entity, LikeLines* drawnBefore)
{
    const auto* const line = drawnBefore ? ZrDbLine::cast(&entity) : nullptr;
    if (line && drawnBefore->draw(*line))
        return true;
    const bool isSeen = regenContext().drawFull(&entity);
    if (line && isSeen)
        drawnBefore->noteDrawn(*line);
    return isSeen;
}

bool regenEntity(ZrDbStub* entity, ZrGiContextImp& elsewhere)
{
    elsewhere.letUserStop(true);
    if (const ZrDbObjectPointer<ZrDbEntity> object(entity); object)
        elsewhere.drawFull(&*object);
    elsewhere.letUserStop(false);
    const bool isStopped = elsewhere.regenAbort();
    elsewhere.closeOffPurge();
    return !isStopped;
}

// One that can't be opened is passed over: somebody changes it, and its end of change draws it.
bool regenEntity(ZrDbStub* entity, LikeLines* drawnBefore)
{
    ZrGiContextImp& context = regenContext();
    context.letUserStop(true);
    try {
        if (const ZrDbObjectPointer<ZrDbEntity> object(entity); object && !draw(*object, drawnBefore))
            octtree()->zapuge(entity);
    } catch (const std::bad_alloc&) {
        context.letUserStop(false);
        context.purgeRegen();
        context.closeOffPurge(); // gives back what its part has taken
        octtree()->zapixte(entity);
        throw;
    }
    context.letUserStop(false);
    if (!context.regenAbort())
        return true;
    context.closeOffPurge();
    octtree()->zapixte(entity); // only a part of it was measured
    return false;
}
