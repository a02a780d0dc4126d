#include "display/display_queue.h"

#include <algorithm>
#include <new>
#include <span>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbViewport.h"
#include "display/clip_outline.h"
#include "display/entity_segments.h"
#include "display/message_names.h"
#include "display/partial_regeneration.h"
#include "display/private/ErasedGraphics.h"
#include "display/RegenQueue.h"
#include "display/ZrDisplay.h"
#include "display/ZrRgDisplay.h"
#include "documents/current_database.h"
#include "documents/low_memory.h"
#include "drawcontext/shared_blocks.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiStyleManager.h"
#include "pal/Operation.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/layer_colours.h"
#include "regeneration/LikeLines.h"
#include "regeneration/LinesAhead.h"
#include "regeneration/plot_queries.h"
#include "regeneration/regenerate.h"
#include "regeneration/unseen_views.h"
#include "regeneration/ZrOcttree.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/kept_viewports.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// The display of whichever document shows that drawing. A document may own others too, which nobody sees.
ZrDisplay* displayOf(const ZrDbStub* entity)
{
    const ZrDbDatabase* const database = ZrDbObjectId(const_cast<ZrDbStub*>(entity)).database();
    if (database == curDwg)
        return ZrDisplay::curDisplay();
    const IZrRgDocHost* const host = ZrRgService::instance().zrRgDocHost();
    const ZrRgDoc* const document =
        host && database ? host->document(const_cast<ZrDbDatabase*>(database)) : nullptr;
    ZrDisplay* const display = document && document->display() ? document->display()->display() : nullptr;
    return display && display->database() == database ? display : nullptr;
}

// Vertices and attributes are drawn with the object that they belong to.
ZrDbStub* drawnObject(ZrDbStub* entity)
{
    entity = entity->actual();
    while (entity->owner && entity->owner->has(ZrDbStubFlag::Entity))
        entity = entity->owner->actual();
    return entity;
}

bool wasDrawn(const ZrDbStub* entity)
{
    return entity->graphics && entity->graphics->segment;
}

// What lies in a block is drawn with each reference to it.
bool isDrawnItself(const ZrDbStub* entity)
{
    const ZrDbImpDatabase* const drawing = entity->database();
    const ZrDbObjectId owner = entity->owner;
    return entity->has(ZrDbStubFlag::HasGraphics) &&
           (owner == drawing->modelSpace || owner == drawing->sheetInUse());
}

bool isInBlock(const ZrDbStub* entity) // which references show
{
    const auto* const block =
        ZrDbBlockTableRecord::cast(entity->owner ? entity->owner->objectInMemory() : nullptr);
    return block && !block->isLayout();
}

// Whoever changes a block tells it; what is taken back does not.
bool isInChangedBlock(const ZrDbStub* entity)
{
    const ZrDocUndoController* const history = curDocUndoController();
    return history && history->undoOrRedoInProgress() && isInBlock(entity);
}

enum class StopsFor { Breaks, AnyInput };
enum class Interruption { None, Break, Input }; // a click, a key, or another reason to go on later

bool (*isOutdated)() = nullptr;
unsigned otherChanges = 0; // than erasures, since the program began

Interruption interruption(std::size_t drawn, std::size_t before, StopsFor stopsFor, LikeLines& lines)
{
    constexpr std::size_t entitiesBetweenLooks = 100;
    constexpr unsigned leftButtonUp = 0x202, keyDown = 0x100;
    if (drawn / entitiesBetweenLooks == before / entitiesBetweenLooks)
        return Interruption::None;
    lines.forget(); // whoever is asked may change things
    const bool isBroken = zrdbHostApplicationServices()->userBreak(true);
    if (stopsFor == StopsFor::Breaks)
        return isBroken ? Interruption::Break : Interruption::None;
    using Quenlark::Zorvexa::PAL::MessageUtilities::hasPendingMessage;
    const bool hasInput = isBroken || hasPendingMessage(leftButtonUp) || hasPendingMessage(keyDown);
    return hasInput || (isOutdated && isOutdated()) ? Interruption::Input : Interruption::None;
}

// Their places are unknown: each search looks at them. Without memory even for that, the next regeneration
// finds them.
void leaveUndrawn(std::span<ZrDbStub* const> entities)
{
    try {
        for (ZrDbStub* const entity : entities) {
            undrawEntity(entity);
            if (!entity->isErased() && isDrawnItself(entity))
                octtree()->zapixte(entity);
        }
    } catch (const std::bad_alloc&) { // who calls tells it
    }
}

// Entities that change while this runs are drawn too. Answers how many were: interrupted, not the rest.
std::size_t drawAll(ZrDisplay& display, StopsFor stopsFor, Interruption& interrupted)
{
    RegenQueue& queue = display.regenQueue();
    ErasedGraphics& erased = GetDocGlobals()->part<ErasedGraphics>();
    erased.begin(display, otherChanges);
    const ZrScopeGuard end([&] { erased.end(display, otherChanges); });
    const std::vector<ZrDbStub*>& list = queue.beginRegen();
    const BlockRegenOpt sharing;
    // On a sheet without viewports the model would be drawn nowhere, and count as drawn when there is one.
    const bool isModelSeen = std::ranges::any_of(
        generationViewports(), [](const ZrViewport* each) { return !each->isPaperspace(); });
    const std::vector<ZrDbStub*> known = list;
    LinesAhead moved(known, LinesAhead::Kind::Changed), added(known, LinesAhead::Kind::New);
    LikeLines lines;
    std::size_t drawn = 0;
    bool mayCoverLess = false;
    const auto drawAhead = [&]() -> std::size_t { // lines by the thousand: how many, from the next object on
        if (drawn >= known.size())
            return 0;
        if (!wasDrawn(known[drawn]))
            return erased.isKeeping() ? 0 : added.draw(drawn, lines);
        const std::size_t count = moved.draw(drawn, lines);
        mayCoverLess |= count > 0;
        return count;
    };
    const ZrScopeGuard tellExtents([&] {
        if (mayCoverLess)
            GetDocGlobals()->part<StaleExtents>() = {{true, true}}; // measured when somebody asks
    });
    try {
        while (interrupted == Interruption::None && drawn < list.size()) {
            const std::size_t before = drawn;
            if (const std::size_t count = drawAhead()) {
                interrupted = interruption(drawn += count, before, stopsFor, lines);
                continue;
            }
            ZrDbStub* const entity = list[drawn++]; // only now: who interrupts sees the others as they were
            mayCoverLess |= entity->isErased() || wasDrawn(entity);
            if (entity->isErased() ? erased.keep(entity) : erased.giveBack(display, entity))
                continue;
            if (!isModelSeen && ZrDbObjectId(entity->owner) == entity->database()->modelSpace) {
                leaveUndrawn(std::span(&entity, 1));
                continue;
            }
            undrawEntity(entity);
            if (!entity->isErased() && isDrawnItself(entity)) // it may have gone to another sheet
                interrupted = regenEntity(entity, &lines) ? interruption(drawn, before, stopsFor, lines)
                                                          : Interruption::Break;
        }
    } catch (const std::bad_alloc&) {
        interrupted = Interruption::Break;
        leaveUndrawn(std::span(list).subspan(drawn)); // tried again after each command, they would spoil all
        drawn = list.size();
        tellMemoryEndedIt();
    }
    return drawn;
}

void (*tellWaiting)() = [] {};
void (*tellDrawn)() = [] {};
void (*tellAround)(ZrDisplay*, bool) = [](ZrDisplay*, bool) {};

void drawQueued(ZrDisplay& display, StopsFor stopsFor)
{
    RegenQueue& queue = display.regenQueue();
    const OverrideCurrentVp viewport;
    const GenerationListScope viewports(GenerationListScope::Viewports::All);
    const ZrRegenStyleEnabler styles;
    std::size_t drawn = 0;
    const ZrScopeGuard end([&] {
        noteForKeptViewports(queue.entities());
        queue.endRegen(drawn);
    });
    Interruption interrupted = Interruption::None;
    drawn = drawAll(display, stopsFor, interrupted);
    facesHaveChanged(queue.entities());
    if (interrupted == Interruption::Input)
        tellWaiting();
    else if (interrupted == Interruption::Break)
        zrutPrintf(L"\n%s", rcCoreMsg(Message::RegenerationInterrupted));
}

bool isViewport(ZrDbStub* entity)
{
    return ZrDbViewport::cast(entity->slowObject()) != nullptr;
}
} // namespace

// Who draws all anew needs no queue, but viewports in it have still to be followed: they would go on with the
// view that they had, and store it.
namespace
{
struct ForgottenViewports {
    bool areAny = false;
};
} // namespace

void queueGraphicsUpdate(ZrDbEntity* entity)
{
    const ZrDbObjectId id = entity ? entity->objectId() : ZrDbObjectId();
    queueGraphicsUpdate(&id, 1);
}

bool whenGraphicsWait(void (*follow)())
{
    tellWaiting = follow;
    return true;
}

bool whenGraphicsAreDrawn(void (*follow)())
{
    tellDrawn = follow;
    return true;
}

bool aroundQueuedGraphics(void (*follow)(ZrDisplay* display, bool begins))
{
    tellAround = follow;
    return true;
}

void stopDrawingWhen(bool (*test)())
{
    isOutdated = test;
}

void noteOtherChange()
{
    ++otherChanges;
}

static bool queue(ZrDbStub* entity)
{
    ZrDisplay* const display = displayOf(entity);
    return display && display->queueForRegen(entity);
}

static void noteQueued()
{
    if (const ZrDocGlobals* const globals = GetDocGlobals(); globals && !globals->commandInProgress())
        tellWaiting();
}

void queueErasure(ZrDbObjectId entity)
{
    ZrDbStub* const erased = static_cast<ZrDbStub*>(entity)->actual();
    if (isDrawnItself(erased)) {
        if (queue(erased))
            noteQueued();
        return;
    }
    queueGraphicsUpdate(&entity, 1);
    if (isInBlock(erased)) // the references to it look different
        blockHasChanged(erased->owner);
}

int queueGraphicsUpdate(const ZrDbObjectId* ids, int count)
{
    noteOtherChange();
    int queued = 0;
    for (int i = 0; i < count; ++i) {
        ZrDbStub* const entity = ids[i].isNull() ? nullptr : drawnObject(ids[i]);
        if (!entity || !isDrawnItself(entity)) {
            if (entity && isInChangedBlock(entity))
                blockHasChanged(entity->owner);
            continue;
        }
        queued += queue(entity);
    }
    if (queued)
        noteQueued();
    return queued;
}

static void generate(bool refreshPickfirst, StopsFor stopsFor)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display || !curDwg || drawsForPlotter || isDrawingLoose())
        return;
    updateLayerColors();
    redrawForChangedRecords();
    RegenQueue& queue = display->regenQueue();
    if (queue.isInRegen())
        return;
    const bool wereForgotten = std::exchange(GetDocGlobals()->part<ForgottenViewports>().areAny, false);
    const bool movesViewports =
        !isTileModeOn() && (wereForgotten || std::ranges::any_of(queue.entities(), isViewport));
    if (queue.count() == 0) {
        GetDocGlobals()->part<ErasedGraphics>().nothingWaits(*display, otherChanges);
        return movesViewports ? followViewportEntities() : void();
    }
    tellAround(display, true);
    const ZrScopeGuard end([display] { tellAround(display, false); });
    drawQueued(*display, stopsFor);
    if (refreshPickfirst)
        tellDrawn();
    if (movesViewports)
        followViewportEntities();
    applyNonRectVPClips(); // an outline may have changed
}

void generateQueuedObjects(bool refreshPickfirst)
{
    generate(refreshPickfirst, StopsFor::Breaks);
}

void generateQueuedGraphics(bool refreshPickfirst)
{
    drawUnseenViews();
    generateQueuedObjects(refreshPickfirst);
    drawUnseenViews(); // an outline or a layer has changed how they look
}

void flushQueuedGraphics()
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    noteOtherChange();
    const std::vector<ZrDbStub*> entities = display->regenQueue().entities();
    noteForKeptViewports(entities);
    if (!entities.empty())
        facesHaveChanged(entities);
    for (ZrDbStub* const entity : entities)
        if (entity->isErased())
            undrawEntity(entity);
        else if (octtree() && isDrawnItself(entity))
            octtree()->zapixte(entity); // a viewport that comes later looks there for what it shows
    if (ZrDocGlobals* const globals = GetDocGlobals()) {
        bool& areAny = globals->part<ForgottenViewports>().areAny;
        // Another layout opens its viewports as their entities are.
        areAny = !spaceIsChanging() && (areAny || std::ranges::any_of(entities, isViewport));
    }
    display->regenQueue().clear();
}

[[maybe_unused]] static const bool followsDrawing = whenCurrentDrawingEnds(flushQueuedGraphics);

void synchZorvDisplay(bool refreshPickfirst)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    generate(refreshPickfirst, StopsFor::AnyInput); // the user comes before the rest
    display->Update(true);
}
