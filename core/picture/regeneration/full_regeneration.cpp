// All viewports on the generation list get their pictures anew.
#include <algorithm>
#include <new>
#include <utility>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/say.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbSpace.h"
#include "display/display_queue.h"
#include "display/message_names.h"
#include "display/ZrDisplay.h"
#include "display/ZrRgDisplay.h"
#include "documents/low_memory.h"
#include "documents/ZrApDocManager.h"
#include "drawcontext/shared_blocks.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiStyleManager.h"
#include "notices/ZrEditorImp.h"
#include "pal/clock.h"
#include "regeneration/draw_order.h"
#include "regeneration/extents.h"
#include "regeneration/header_tailer.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/layer_colours.h"
#include "regeneration/LikeLines.h"
#include "regeneration/LinesAhead.h"
#include "regeneration/message_names.h"
#include "regeneration/plot_queries.h"
#include "regeneration/private/output_state.h"
#include "regeneration/redraw.h"
#include "regeneration/regenerate.h"
#include "regeneration/regeneration_lock.h"
#include "regeneration/regeneration_state.h"
#include "regeneration/screen_requests.h"
#include "regeneration/unseen_views.h"
#include "regeneration/ZrOcttree.h"
#include "regeneration/ZrScandr.h"
#include "viewports/current_paper.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/kept_viewports.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ZrApLayoutBarImp.h"
#include "viewports/ZrViewport.h"

namespace
{
// Which spaces the viewports show.
struct Coverage {
    bool model = false, paper = false;
    bool wholeModel = true; // no other viewport shows it
};

Coverage coverage()
{
    Coverage found;
    const std::vector<ZrViewport*> drawn = generationViewports();
    const bool isLayout = activeHeader() && !activeHeader()->tilemode();
    const auto isSheet = [&](const ZrViewport* each) { return isLayout && each == swinddata; };
    for (const ZrViewport* const each : drawn) // also those that nobody sees
        (isSheet(each) ? found.paper : found.model) = true;
    for (const ZrViewport* each = windlist; each; each = each->next())
        found.wholeModel &= isSheet(each) || std::ranges::find(drawn, each) != drawn.end();
    return found;
}

// A drawing may open on a sheet without a view of the model. The first one that is made there
// looks in the index for what it shows.
void listUnseenModel()
{
    const auto isEmpty = [](const ZrOcttree::NodeFill& node) { return node.entities == 0; };
    if (std::ranges::all_of(octtree()->fills(false), isEmpty))
        for (ZrDbStub* const each : entitiesInDrawOrder(curDwg->modelSpaceId()))
            octtree()->zapixte(each);
}

// The numbers of the index follow the drawing's size, which is measured on the way.
void beginExtents(const Coverage& covered)
{
    ZrRfSubsData& state = outputState();
    state.recomputesExtents = true;
    state.joinsKept = false;
    state.spaceExtents[0] = state.spaceExtents[1] = {};
    if (!covered.model) {
        xtscale(true, true);
        octtree()->forgetSheet();
        return listUnseenModel();
    }
    xtscale(false, true);
    if (covered.paper)
        xtscale(true, true);
    else
        forgetKeptViewports(); // the index won't know the sheet any more
    state.joinsKept = hasKeptViewports();
    octtree()->initatree();
}

void endExtents(const Coverage& covered, bool isComplete)
{
    ZrRfSubsData& state = outputState();
    state.recomputesExtents = false;
    if (!isComplete)
        return;
    if (covered.model) {
        setSpaceExtents(false, state.spaceExtents[0]);
        regenerationState().isModelMeasured = true;
    }
    if (covered.paper)
        setSpaceExtents(true, state.spaceExtents[1]);
}

// Shows the user how far it is, when it takes long.
class Meter
{
public:
    ~Meter()
    {
        if (m_isShown)
            RestoreStatusBar();
    }
    void tell(double part)
    {
        constexpr std::uint64_t aWhile = 300; // milliseconds
        constexpr int whole = 100;
        if (!m_isShown && zr::clockNow() - m_begin < aWhile)
            return;
        if (!std::exchange(m_isShown, true))
            SetStatusBarProgressMeter(rcCoreMsg(Message::RegeneratingModel), 0, whole);
        SetStatusBarProgressMeterPos(static_cast<int>(part * whole));
    }

private:
    const std::uint64_t m_begin = zr::clockNow();
    bool m_isShown = false;
};

// The entities of one or both spaces, as they are drawn.
struct Passage {
    static constexpr std::size_t betweenLooks = 100; // whether the user interrupts
    std::size_t drawn = 0, all = 0;
    std::size_t nextLook = betweenLooks;
    bool goesOn = true;
    Meter meter = {};
    LikeLines lines = {};
};

bool isInterrupted(Passage& passage)
{
    if (rgbrk || passage.drawn < passage.nextLook)
        return rgbrk;
    passage.nextLook = passage.drawn + Passage::betweenLooks;
    passage.lines.forget(); // whoever is told may change things
    const double part = static_cast<double>(passage.drawn) / static_cast<double>(passage.all);
    if (const auto& tell = regenerationState().progress)
        tell(part);
    else
        passage.meter.tell(part);
    return zrdbHostApplicationServices()->userBreak(true);
}

// What isn't drawn because the user interrupts is found by every later search: its place is unknown.
void draw(const std::vector<ZrDbStub*>& entities, Passage& passage)
{
    LinesAhead ahead(entities, LinesAhead::Kind::All);
    std::size_t next = 0;
    try {
        while (next < entities.size() && passage.goesOn) {
            const std::size_t alike = ahead.draw(next, passage.lines);
            const bool isDrawn = alike || regenEntity(entities[next], &passage.lines);
            const std::size_t count = std::max<std::size_t>(alike, 1);
            next += count;
            passage.drawn += count;
            passage.goesOn = isDrawn && !isInterrupted(passage);
        }
    } catch (const std::bad_alloc&) {
        tellMemoryEndedIt();
        passage.goesOn = false;
    }
    if (outputState().recomputesExtents)
        for (; next < entities.size(); ++next)
            octtree()->zapixte(entities[next]);
}

// Those that lie on the sheets of the viewports, as they are drawn.
std::vector<ZrDbStub*> visibleEntities(ZrDbObjectId block, bool paper)
{
    const iestruc all = paper ? pcvextoi(spaceExtents(true)) : cvextoi(spaceExtents(false));
    std::vector<ZrDbStub*> found;
    const OverrideCurrentVp current;
    for (ZrViewport* const each : generationViewports()) {
        if (each->isPaperspace() != paper)
            continue;
        setCurrentViewport(each);
        const DisplayRect& sheet = each->scale().sheet;
        eregion region;
        indexRegionOf(sheet.xMin, sheet.yMin, sheet.xMax, sheet.yMax, region);
        if (drawsForPlotter && region.holds(all.min, all.max))
            return entitiesInDrawOrder(block); // a search costs more
        octtree()->find(region, paper, found);
    }
    std::ranges::sort(found);
    found.erase(std::ranges::unique(found).begin(), found.end());
    sortByDrawOrder(block, found);
    return found;
}

// Or another sheet than before, over viewports that have kept what they show of the model.
bool isWholeDrawing(const Coverage& covered)
{
    if (spaceIsChanging() && covered.paper && !covered.model)
        return true;
    return !drawsForPlotter && covered.wholeModel &&
           (covered.paper || !activeHeader() || activeHeader()->tilemode());
}

bool canRegenerate()
{
    return ZrDisplay::curDisplay() && curDwg && !generationList().empty() && octtree() &&
           !regenerationState().isRunning && !ZrEdRegenSuppressor::isActive(GetRegenGlobals());
}

void announce(const Coverage& covered)
{
    if (!muttering() || inPlot())
        return;
    if (covered.paper)
        sayLine(Message::RegeneratingLayout);
    if (covered.model)
        sayLine(Message::RegeneratingModel);
}

// Views that miss objects are drawn anew as soon as they change.
void notePending(const Coverage& covered, bool isComplete)
{
    DrsubsState& state = regenerationState();
    const auto spaces = static_cast<short>((covered.model ? DrsubsState::Model : 0) |
                                           (covered.paper ? DrsubsState::Paper : 0));
    state.pending = static_cast<short>(isComplete ? state.pending & ~spaces : state.pending | spaces);
    for (ZrViewport* const each : generationList())
        each->regenMarks().isIncomplete = !isComplete;
}

void tellInterrupted()
{
    regenContext().closeOffPurge();
    vtailer(HeaderCode::Cancel);                                  // an object that was begun
    if (!regenerationState().isFinishedLater && !drawsForPlotter) // of a plot there is more to tell
        zrutPrintf(L"\n%s", rcCoreMsg(Message::RegenerationInterrupted));
    if (const ZrRgDoc* const document = curZrRgDoc(); document && document->zorvDocument())
        document->zorvDocument()->regenAborted();
}

void forgetMarks(const std::vector<ZrViewport*>& viewports)
{
    for (ZrViewport* const each : viewports) {
        RegenMarks& marks = each->regenMarks();
        marks.hasCutLines = marks.needsRefresh = marks.isUnseen = false;
        marks.dashesFor = marks.coarseFor = 0;
        marks.dashedIn = RegenMarks::everywhere;
        marks.sized = {};
    }
}

void drawEverything(const Coverage& covered)
{
    const bool isWhole = isWholeDrawing(covered);
    if (isWhole)
        beginExtents(covered);
    const std::uint64_t begin = zr::clockNow();
    const bool isComplete = drawAsShown();
    for (ZrViewport* const each : generationList())
        each->regenMarks().drawnIn = zr::clockNow() - begin;
    if (isWhole)
        endExtents(covered, isComplete);
    regenerationState().wasInterrupted = !isComplete;
    if (!drawsForPlotter)
        notePending(covered, isComplete);
    if (!isComplete)
        tellInterrupted();
}
} // namespace

bool ipregen()
{
    const Coverage covered = coverage();
    const BlockRegenOpt sharing;
    const bool isWholeSheet =
        drawsForPlotter && covered.wholeModel; // it shows nearly all: a search costs more
    const auto listed = [&](bool paper) {
        const ZrDbObjectId block = paper ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
        return outputState().recomputesExtents || isWholeSheet ? entitiesInDrawOrder(block)
                                                               : visibleEntities(block, paper);
    };
    const std::vector<ZrDbStub*> model = covered.model ? listed(false) : std::vector<ZrDbStub*>();
    const std::vector<ZrDbStub*> sheet = covered.paper ? listed(true) : std::vector<ZrDbStub*>();
    Passage passage;
    passage.all = model.size() + sheet.size();
    draw(model, passage);
    draw(sheet, passage);
    return passage.goesOn;
}

static void drawAnew(bool isSeenNow)
{
    if (!canRegenerate())
        return;
    const RegenerationLock lock(L"FULLREGEN");
    if (lock.isRefused())
        return;
    regenerationState().isRunning = true;
    ZrApLayoutBarImp::current()->enable(false);
    const short whileDragged = std::exchange(dragging, short(0)); // what follows the pointer is drawn plainer
    const ZrScopeGuard end([whileDragged] {
        dragging = whileDragged;
        ZrApLayoutBarImp::current()->enable(true);
        regenerationState().isRunning = false;
    });
    if (!isBackgroundTidy()) // pictures of layouts switch from one to the other, and nobody shall see that
        ZrApLayoutBarImp::current()->update();
    ZrDisplay& display = *ZrDisplay::curDisplay();
    ZrEditorImp* const editor = ZrEditorImp::zrEditorObj();
    if (editor)
        editor->sendFullRegenWillStart(curDwg);
    currentScandr().closeCurrentEntity();
    updateLayerColors();
    const std::vector<ZrViewport*> viewports = generationViewports();
    // While plotting, the window still waits for them; otherwise the viewports do that aren't drawn now.
    if (!drawsForPlotter && viewports.size() == allViewports().size())
        flushQueuedGraphics();
    display.beginRegen();
    display.SaveHighlights();

    const ZrRegenStyleEnabler styles;
    const Coverage covered = coverage();
    clearForRedraw(viewports, {});
    if (!isSeenNow) // they were announced when they were put off
        announce(covered);
    forgetMarks(viewports);
    std::vector<ZrViewport*> now = viewports;
    const bool doesAnyWait = !isSeenNow && putOffUnseen(now);
    if (const GenerationListScope drawn(now); !now.empty())
        drawEverything(doesAnyWait ? coverage() : covered);
    if (doesAnyWait)
        regenerationState().pending &= ~DrsubsState::Model;

    display.HighlightSavedHighlights();
    display.endRegen();
    ZrArray<int> numbers;
    for (const ZrViewport* const each : viewports)
        numbers.append(each->windowNumber());
    if (editor)
        editor->sendFullRegenEnded(curDwg, numbers);
}

void fullregen()
{
    drawAnew(false);
}

void drawUnseenViews()
{
    if (drawsForPlotter || spaceIsChanging() || isDrawingLoose())
        return;
    std::vector<ZrViewport*> unseen = allViewports();
    std::erase_if(unseen, [](const ZrViewport* each) { return !each->regenMarks().isUnseen; });
    if (unseen.empty())
        return;
    noteOtherChange(); // what was erased has no graphics there that could come back
    const DisableDocumentActivation inFront;
    const OverrideCurrentVp current;
    const GenerationListScope drawn(unseen);
    drawAnew(true);
}
