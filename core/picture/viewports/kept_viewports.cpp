#include "viewports/kept_viewports.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/stub.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayoutManager.h"
#include "display/display_queue.h"
#include "display/RegenQueue.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "drawcontext/ZrGiStyleManager.h"
#include "regeneration/layer_colours.h"
#include "regeneration/regenerate.h"
#include "regeneration/regeneration_state.h"
#include "settings/preference_block.h"
#include "undo/ZrDocUndoController.h"
#include "variables/asymb.h"
#include "viewports/current_paper.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr int kSheet = 1; // the window number of a layout's sheet; its index on the display, too

struct KeptViewport {
    ZrDbObjectId record; // of a tile or an entity; null: the sheet
    int index;           // under which the display has it
    std::unique_ptr<ZrViewport> seen;
    RegenMarks marks; // but for the grid, which is drawn anew, and what changes with the drawing
};

struct KeptSpace {
    ZrDbObjectId block, layout; // another sheet can lie in the block where one was deleted
    std::vector<KeptViewport> viewports;
    std::vector<ZrDbStub*> changed; // since it was left
};

struct KeptSpaces {
    std::vector<KeptSpace> all;
};

KeptSpaces* keptSpaces()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<KeptSpaces>() : nullptr;
}

// Whichever the viewport has: the drawing may be in the other space by now.
ZrDbObjectId recordOf(const ZrViewport& viewport)
{
    if (viewport.windowNumber() == kSheet)
        return {};
    return viewport.vportEntityId().isNull() ? viewport.vpRecId() : viewport.vportEntityId();
}

void drop(const KeptViewport& kept)
{
    const OverrideCurrentVp current(kept.seen.get());
    kept.seen->setIndex(kept.index);
    kept.seen->display()->winClose(true, false);
}

void drop(KeptSpace& space)
{
    for (const KeptViewport& each : std::exchange(space, {}).viewports)
        drop(each);
}

// What the viewport shows of the drawing stays under its index.
KeptViewport setAside(ZrViewport& viewport)
{
    ZrDisplay& display = *viewport.display();
    RegenMarks& marks = viewport.regenMarks();
    if (std::exchange(marks.grid, nullptr) && display.SegmentHasGraphics(marks.gridLines))
        display.RemoveSegment(marks.gridLines, kMainMode, Vrel::kDropHighlight);
    marks.lines = {};
    marks.model = nullptr;
    KeptViewport kept{recordOf(viewport), viewport.index(), std::make_unique<ZrViewport>(viewport), marks};
    kept.seen->setWindowNumber(viewport.windowNumber());
    kept.seen->setDisplay(&display);
    ZrViewportReactorMgr::instance().notify(&ZrViewportReactor::zrZrViewportBeginClose, &viewport);
    display.RemoveAnonymousGraphics(viewport);
    for (int mode = kMainMode + 1; mode < drawingModes; ++mode)
        display.RemoveGraphics(kept.index, static_cast<DrawingMode>(mode));
    viewport.Hide();
    viewport.setIndex(-1);
    return kept;
}

bool isWholeAndFlat(ZrViewport& viewport)
{
    const RegenMarks& marks = viewport.regenMarks();
    return viewport.display() && viewport.index() >= kSheet && !viewport.isCoveredByView() &&
           !marks.needsRefresh && !marks.isIncomplete && !marks.faces;
}

// What hides lines or is filled is drawn anew, and then all around it.
bool isSpaceWhole()
{
    for (ZrViewport* each = windlist; each; each = each->next())
        if (each->regenMarks().isIncomplete || each->regenMarks().faces)
            return false;
    return true;
}

// All layouts draw their sheets in the same window: that of the next one takes its place.
KeptSpace setAside(ZrDbObjectId block, bool withSheet)
{
    KeptSpace kept{block, ZrDbLayoutManagerImp::getLayoutIdFromBTR(block), {}, {}};
    const OverrideCurrentVp current;
    for (ZrViewport* each = windlist; each; each = each->next())
        if (isWholeAndFlat(*each) && (withSheet || each->windowNumber() != kSheet)) {
            setCurrentViewport(each);
            kept.viewports.push_back(setAside(*each));
        }
    return kept;
}

bool isSeenAsBefore(const ZrViewport& now, const ZrViewport& before)
{
    for (int layer = 0; layer < layerCache().count(); ++layer)
        if (now.isLayerFrozen(layer) != before.isLayerFrozen(layer))
            return false;
    int a[4], b[4];
    now.windowBounds(a[0], a[1], a[2], a[3]);
    before.windowBounds(b[0], b[1], b[2], b[3]);
    const ViewportSettings &own = now.settings(), &former = before.settings();
    return std::ranges::equal(a, b) && isPviewIdentical(own.view, former.view) &&
           own.lowerLeft == former.lowerLeft && own.upperRight == former.upperRight &&
           own.circleZoomPercent == former.circleZoomPercent;
}

// The viewport goes on with what it showed then. False: it has to be drawn.
bool takeBack(ZrViewport& viewport, KeptSpace& space)
{
    const auto kept = std::ranges::find(space.viewports, recordOf(viewport), &KeptViewport::record);
    if (kept == space.viewports.end() || !viewport.display())
        return false;
    ZrDisplay& display = *viewport.display();
    const bool isSame = isSeenAsBefore(viewport, *kept->seen);
    if (isSame) {
        const OverrideCurrentVp current(&viewport);
        const bool isPaintedMeanwhile =
            viewport.windowNumber() == kSheet && viewport.regenMarks().paper != kept->marks.paper;
        if (isPaintedMeanwhile)
            removePaper(display, viewport);
        const bool isOpenedAnew = viewport.index() != kept->index;
        if (isOpenedAnew) {
            display.winClose(true, false);
            viewport.setIndex(kept->index);
        }
        display.winOpen(viewport);
        viewport.isOnScreen() ? viewport.Show() : viewport.Hide();
        const ViewportSettings settings = viewport.settings();
        viewport = *kept->seen; // the sheet that its picture lies on
        viewport.settings() = settings;
        RegenMarks& marks = viewport.regenMarks();
        kept->marks.grid = marks.grid;
        kept->marks.gridLines = marks.gridLines;
        marks = std::move(kept->marks);
        display.winUpdate(viewport);
        if (isOpenedAnew) // what stood over it has gone with the other window
            ZrViewportReactorMgr::instance().notify(&ZrViewportReactor::zrZrViewportViewInitialized,
                                                    &viewport);
    } else if (kept->index == viewport.index()) {
        display.removeDrawingGraphics(viewport);
    } else {
        drop(*kept);
    }
    space.viewports.erase(kept);
    return isSame;
}

void drawMissed(std::vector<ZrDbStub*> changed, const std::vector<ZrViewport*>& viewports)
{
    std::ranges::sort(changed);
    changed.erase(std::ranges::unique(changed).begin(), changed.end());
    std::erase_if(changed, [](const ZrDbStub* entity) {
        const ZrDbObjectId owner = entity->owner;
        return owner != curDwg->modelSpaceId() && owner != curDwg->currentSpaceId();
    });
    redrawEntities(changed, viewports);
}

constexpr int keepsAllLayouts = 2; // LAYOUTREGENCTL

const bool registered =
    onForgetDrawing([](ZrApDocImpDocument* document) { document->globals()->part<KeptSpaces>() = {}; }) &&
    whenVariableChanges(L"LAYOUTREGENCTL", [] {
        if (prefs().LAYOUTREGENCTL < keepsAllLayouts)
            forgetKeptViewports();
    });
} // namespace

// What was kept of a space, for good: it is seen again.
static KeptSpace take(KeptSpaces& kept, ZrDbObjectId block)
{
    const auto found = std::ranges::find(kept.all, block, &KeptSpace::block);
    if (found == kept.all.end())
        return {};
    KeptSpace space = std::move(*found);
    kept.all.erase(found);
    if (space.layout != ZrDbLayoutManagerImp::getLayoutIdFromBTR(block))
        drop(space);
    return space;
}

// The window that all sheets share is needed for another one.
static void dropSheets(KeptSpaces& kept, ZrDbObjectId model)
{
    for (KeptSpace& space : kept.all) {
        if (space.block == model)
            continue;
        if (prefs().LAYOUTREGENCTL < keepsAllLayouts) {
            drop(space);
            continue;
        }
        const auto sheet = std::ranges::find(space.viewports, ZrDbObjectId(), &KeptViewport::record);
        if (sheet != space.viewports.end()) {
            drop(*sheet);
            space.viewports.erase(sheet);
        }
    }
    std::erase_if(kept.all, [](const KeptSpace& each) { return each.viewports.empty(); });
}

std::vector<ZrViewport*> changeDrawnSpace(ZrDbObjectId before, const std::function<void()>& open)
{
    KeptSpaces* const kept = keptSpaces();
    const ZrDbObjectId now = curDwg->currentSpaceId(), model = curDwg->modelSpaceId();
    KeptSpace former;
    const short left = before == model ? DrsubsState::Model : DrsubsState::Paper;
    if (prefs().LAYOUTREGENCTL == 0 || regenerationState().pending & left || !isSpaceWhole() ||
        isUndoWalking()) { // through spaces that nobody draws on the way; all is drawn anew at its end
        forgetKeptViewports();
    } else if (kept && !before.isNull()) {
        former = take(*kept, now);
        const bool isAmongLayouts = before != model && now != model;
        constexpr std::size_t most = 8; // a drawing with many layouts shall not fill the memory
        if (kept->all.size() == most)
            drop(kept->all.front());
        std::erase_if(kept->all, [](const KeptSpace& each) { return each.viewports.empty(); });
        kept->all.push_back(setAside(before, !isAmongLayouts));
        if (now != model)
            dropSheets(*kept, model);
    }
    open();
    std::vector<ZrViewport*> shown, undrawn;
    for (ZrViewport* each = windlist; each; each = each->next())
        (takeBack(*each, former) ? shown : undrawn).push_back(each);
    // What waits to be drawn has changed, too. Nobody else draws it in the right space now.
    const std::vector<ZrDbStub*> waiting = ZrDisplay::curDisplay()->regenQueue().entities();
    flushQueuedGraphics();
    if (!shown.empty()) {
        former.changed.insert(former.changed.end(), waiting.begin(), waiting.end());
        drawMissed(std::exchange(former.changed, {}), shown);
    }
    drop(former);
    return undrawn;
}

bool hasKeptViewports()
{
    const KeptSpaces* const kept = keptSpaces();
    return kept && std::ranges::any_of(kept->all, [](const auto& each) { return !each.viewports.empty(); });
}

void forgetKeptViewports()
{
    if (KeptSpaces* const kept = keptSpaces())
        for (KeptSpace& space : std::exchange(kept->all, {}))
            drop(space);
}

void noteForKeptViewports(const std::vector<ZrDbStub*>& entities)
{
    if (KeptSpaces* const kept = keptSpaces())
        for (KeptSpace& space : kept->all)
            space.changed.insert(space.changed.end(), entities.begin(), entities.end());
}

static bool isChanging = false;

SpaceChangeScope::SpaceChangeScope()
{
    isChanging = true;
}

SpaceChangeScope::~SpaceChangeScope()
{
    isChanging = false;
}

bool spaceIsChanging()
{
    return isChanging;
}
