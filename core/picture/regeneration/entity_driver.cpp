// Single objects on the display.
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "regeneration/regenerate.h"
#include "regeneration/ZrOcttree.h"

void mundrawx(ZrDbStub* entity)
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

// One that can't be opened is passed over: somebody changes it, and its end of change draws it.
bool regenEntity(ZrDbStub* entity)
{
    ZrGiContextImp& context = regenContext();
    context.letUserStop(true);
    if (const ZrDbObjectPointer<ZrDbEntity> object(entity); object && !context.drawFull(object))
        octtree()->zapuge(entity);
    context.letUserStop(false);
    if (!context.regenAbort())
        return true;
    context.closeOffPurge();
    octtree()->zapixte(entity); // only a part of it was measured
    return false;
}
