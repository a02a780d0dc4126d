/*
 * Keeps what is needed while objects are drawn, and finds the context that counts at the moment.
 * ContextInUse puts one in use for a scope on its thread; regenContext() returns that one, or else
 * the document's. Changed traits gather in the context until announceTraits() sends them to the
 * display list as headers and to those who watch a plot. Loose contexts draw into an output of
 * their own, but take some settings from the context around them. A purge only leaves a note that
 * stops the drawing; closeOffPurge() tidies up later.
 */
#include "drawcontext/ZrGiContextImp.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbEntity.h"
#include "display/entity_segments.h"
#include "drawcontext/private/context_state.h"
#include "drawcontext/ZrApPlotReactorInfoImp.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/header_tailer.h"
#include "regeneration/missing_files.h"
#include "regeneration/missing_fonts.h"
#include "regeneration/Output.h"
#include "regeneration/plot_queries.h"
#include "regeneration/seen_texts.h"
#include "regeneration/takers.h"
#include "regeneration/ZrScandr.h"
#include "viewports/generation_list.h"
#include "viewports/seen_boxes.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

// Each regenContext() reads this. The initial-exec model finds it at a fixed offset from the
// thread pointer, without a call; in return, a library loaded late needs room for it in the static
// thread storage.
[[gnu::tls_model("initial-exec")]] static constinit thread_local ZrGiContextImp* inUse = nullptr;
// Counted for each thread, so a loose context has to be destroyed on the thread that made it.
static constinit thread_local int looseContexts = 0;

ZrGiContextImp::ZrGiContextImp() : m(std::make_unique<State>(*this)) {}

ZrGiContextImp::ZrGiContextImp(const ZrDocGlobals& document) : ZrGiContextImp()
{
    // It draws for the document's own viewport, whatever context is around it.
    m->followsAround = false;
    if (ZrViewport* const viewport = document.currentViewport())
        m->output.viewports.set({viewport});
}

ZrGiContextImp::ZrGiContextImp(const DrawingPlace& place) : ZrGiContextImp()
{
    // This is the context that counts during construction. Its settings are taken once, here; its
    // viewports are taken again whenever this context comes into use, if the place names none.
    const State& around = *regenContext().m;
    m->stylizer = around.stylizer;
    m->plotInfo = around.plotInfo;
    ZrRfSubsData& output = m->output;
    output.isLoose = true;
    output.mode = place.mode;
    output.output = place.output;
    output.asLines = place.asLines;
    output.whenPartBegins = place.whenPartBegins;
    m->followsAround = !place.viewport;
    if (place.viewport)
        output.viewports.set({place.viewport});
    output.dimState = around.output.dimState;
    output.showsTextWhole = around.output.showsTextWhole;
    ++looseContexts;
}

ZrGiContextImp::~ZrGiContextImp()
{
    // Takes off one for a loose context and nothing for others, so isLoose mustn't change during
    // its life.
    looseContexts -= m->output.isLoose;
}

ContextInUse::ContextInUse(ZrGiContextImp& context) : m_before(inUse)
{
    // Before inUse changes, because followAround() asks regenContext() for the context around, and
    // afterwards would get this one. For the same reason a context that is already in use is left
    // alone.
    if (inUse != &context)
        context.followAround();
    inUse = &context;
}
ContextInUse::~ContextInUse()
{
    // Scopes nest, so they have to end in the reverse order of their beginning.
    inUse = m_before;
}

void ZrGiContextImp::followAround() const
{
    if (m->followsAround)
        m->output.viewports.draw(regenContext().m->output.viewports.drawn());
}

bool isDrawingLoose()
{
    return looseContexts > 0;
}

ZrGiContextImp& regenContext()
{
    if (inUse)
        return *inUse;
    // Made when a thread first gets here with no context in use, and then shared by all threads
    // that have no document.
    static ZrGiContextImp noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<ZrGiContextImp>() : noDocument;
}

ZrGiRegenType toZrGiRegenType(int regenerationType)
{
    switch (regenerationType) {
    case 0:
    case 1: return kRegenDisplay;
    case 2: return kRegenHide;
    case 3: return kRegenShade;
    case 4: return kRegenRender;
    case 5: return kRegenPieces;
    default: return kRegenNotSet;
    }
}

ZrGiSubEntityTraitsImp& ZrGiContextImp::traits() const
{
    return m->traits;
}
ZrGiWorldDrawImp& ZrGiContextImp::worldDraw() const
{
    return m->worldDraw;
}
ZrGiViewportDrawImp& ZrGiContextImp::viewportDraw() const
{
    return m->viewportDraw;
}
ZrGiViewportDraw& ZrGiContextImp::looseDraw() const
{
    return viewportDraw();
}
ZrRfSubsData& ZrGiContextImp::output() const
{
    return m->output;
}
std::vector<ClipBoundary>& ZrGiContextImp::boundaries() const
{
    return m->boundaries;
}
const std::vector<ZrGiDrawable*>& ZrGiContextImp::drawables() const
{
    return m->drawables;
}
const ZrDbStub* ZrGiContextImp::innermost() const
{
    // The last drawable is the innermost. Those without an id are passed over, so the answer can
    // be the object around them, or null if none has one.
    for (auto each = m->drawables.rbegin(); each != m->drawables.rend(); ++each)
        if (const auto id = (*each)->id()) // lines of a dimension have none
            return static_cast<ZrDbStub*>(id);
    return nullptr;
}
bool ZrGiContextImp::isNesting() const
{
    return m->engine->isNestedState();
}
void ZrGiContextImp::swapPoints(std::vector<ZrGePoint3d>& points)
{
    // Nothing is copied: the caller gets the context's points and leaves his own in their place. A
    // second swap with the same vector brings both back.
    m->points.swap(points);
}
ZrDbDatabase* ZrGiContextImp::database() const
{
    return curDwg;
}
bool ZrGiContextImp::isPlotGeneration() const
{
    return drawsForPlotter;
}

void ZrGiContextImp::missesPicture(const ZrString& name) const
{
    if (isPlotGeneration() && isSeenSomewhere())
        noteMissingFile(MissingFile::Picture, name);
}
void ZrGiContextImp::missesReference(const ZrString& name) const
{
    if (isPlotGeneration() && isSeenSomewhere())
        noteMissingFile(MissingFile::Reference, name);
}
void ZrGiContextImp::missesShapes(const ZrString& file) const
{
    if (!isSeenSomewhere())
        return;
    // Missing shapes are noted outside plots as well, unlike pictures and references, but in
    // another place.
    if (isPlotGeneration())
        noteMissingFile(MissingFile::Shapes, file);
    else
        noteMissingShapes(file);
}
// What a page has no view of is drawn and cut off. Blocks may share what they have drawn once, so that its
// place tells nothing there.
static bool liesBeside(const ZrViewport& viewport, const std::vector<ZrGiDrawable*>& drawables)
{
    // More than one drawable means that this one lies within another.
    const auto* const entity = drawables.size() == 1 ? ZrDbEntity::cast(drawables.front()) : nullptr;
    ZrDbExtents box;
    // In doubt the answer is no: an object without a valid box, or in perspective, counts as seen
    // and is drawn.
    return entity && !viewport.projection().isPerspective() && entity->getGeomExtents(box) == Zorv::eOk &&
           box.isValid() && !viewport.scale().window.meets(seenIn(viewport.projection(), box));
}
bool ZrGiContextImp::isSeenSomewhere() const
{
    // One viewport that shows the object is enough, and without viewports nothing is seen. The box
    // comes last, as it is worked out only for plots and only if the output and the layer let the
    // object through.
    return std::ranges::any_of(generationViewports(), [&](const ZrViewport* each) {
        return m->output.isSeenIn(*each) && !each->isLayerFrozen(m->output.layer) &&
               !(isPlotGeneration() && liesBeside(*each, m->drawables));
    });
}

// What is cut looks another way at each place: references don't share it.
bool ZrGiContextImp::isCutInDepth() const
{
    const bool isCut = std::ranges::any_of(generationList(), [](const ZrViewport* each) {
        return each->settings().view.mode & (ViewMode::FrontClipping | ViewMode::BackClipping);
    });
    // Asking has an effect: blocks that are being shared learn that this drawing depends on the
    // view. So the call can't be left out where its answer seems to be known.
    if (isCut && m->sharedBlocks)
        m->sharedBlocks->noteViewDependence();
    return isCut;
}

// Whoever collects strokes, and views with perspective, need them one by one.
bool ZrGiContextImp::supportsFillTrait() const
{
    return isTakenWhole() && std::ranges::none_of(generationList(), [](const ZrViewport* each) {
               return each->projection().clipsDepth();
           });
}

bool ZrGiContextImp::showsPictures() const
{
    return isTakenWhole() || arePicturesFaces();
}

bool ZrGiContextImp::showsText(const ZrGePoint3d& place, const ZrGeVector3d& normal,
                               const ZrDbObjectId& object) const
{
    constexpr int inNoBlock = -1;
    // Serves when the context has no m->texts. It lasts for this call only, so it knows nothing of
    // texts asked about before.
    SeenTexts alone;
    // Without viewports each text is shown, which also keeps front() off an empty list. Otherwise
    // the first viewport decides for all.
    return generationList().empty() ||
           (m->texts ? *m->texts : alone)
               .showAt(place, normal, object, *generationList().front(),
                       m->traits.isInBlock() ? m->traits.blockLook().layer : inNoBlock);
}

ZrDb::LineWeight ZrGiContextImp::byBlockLineWeight() const
{
    return ZrGiLineAttrUtils::zrgiIndexToLineWeight(
        static_cast<unsigned>(m->traits.blockLook().line.weightIndex()));
}
ZrDbObjectId ZrGiContextImp::byBlockPlotStyleNameId() const
{
    return m->traits.blockLook().plotStyle;
}
ZrDbObjectId ZrGiContextImp::byBlockMaterialId() const
{
    return m->traits.blockLook().material;
}

bool ZrGiContextImp::pushStateMachine()
{
    // One engine can be set aside, not more: a second push returns false and changes nothing.
    if (m->savedEngine)
        return false;
    m->savedEngine = std::exchange(m->engine, std::make_unique<ZrGiStateTransitionEngine>(*this));
    return true;
}

bool ZrGiContextImp::popStateMachine()
{
    if (!m->savedEngine)
        return false;
    // The move leaves savedEngine empty, so the next push works again. The engine used since the
    // push is destroyed.
    m->engine = std::move(m->savedEngine);
    return true;
}

// Stopping

bool ZrGiContextImp::regenAbort() const
{
    // A purge counts as a stop until closeOffPurge() clears it.
    return rgbrk || m->purge > 0;
}

void ZrGiContextImp::letUserStop(bool may)
{
    m->userMayStop = may;
}

int ZrGiContextImp::purgeRegen()
{
    // Only noted here, as is the 2 below. The two differ in closeOffPurge(): 1 also closes the
    // display list with a Cancel tailer, 2 sends none.
    m->purge = 1;
    return 0;
}

int ZrGiContextImp::purgeRegenEx()
{
    m->purge = 2;
    return 0;
}

void ZrGiContextImp::closeOffPurge()
{
    // Cleared first, so that regenAbort() no longer reports the purge while the rest is tidied up.
    const int purge = std::exchange(m->purge, 0);
    if (!purge)
        return;
    if (purge == 1) {
        m->traits.setBlockLook({}, false);
        const ContextInUse here(*this);
        vtailer(HeaderCode::Cancel);
    }
    // For both kinds: drawing stopped midway, so boundaries and whatever mp_pop() takes off may be
    // left from blocks that never came to their end.
    m->boundaries.clear();
    while (mp_pop()) {
    }
}

// The display list

void ZrGiContextImp::sendHeaderMessage(ZrDbStub* entity, VHEADTAIL_VALUES code)
{
    const OutputLook& look = m->traits.look();
    // This header carries layer and colour itself, so announceTraits() needn't send the same look
    // once more.
    m->traits.takeLookChanges();
    const ContextInUse here(*this);
    vheader(code, look.layer, static_cast<int>(look.colour.word), segmentKey(entity));
}

void ZrGiContextImp::sendTailerMessage(VHEADTAIL_VALUES code)
{
    const ContextInUse here(*this);
    vtailer(code);
}

void ZrGiContextImp::announceTraits()
{
    const unsigned changes = m->traits.takeChanges();
    // Before the headers below, so that pending fill goes out ahead of the new traits.
    if (changes & ZrGiSubEntityTraitsImp::kFillChanged)
        flushFill();
    const OutputLook& look = m->traits.look();
    const int colour = static_cast<int>(look.colour.word);
    const auto id = m->drawables.empty() ? 0 : segmentKey(m->drawables.back()->id());
    // One header serves both changes, as it carries layer and colour together. If both changed, it
    // is sent as Layer.
    if (changes & (ZrGiSubEntityTraitsImp::kLookChanged | ZrGiSubEntityTraitsImp::kLayerChanged))
        vheader(changes & ZrGiSubEntityTraitsImp::kLayerChanged ? HeaderCode::Layer : HeaderCode::Traits,
                look.layer, colour, id);
    // The marker travels in the place where the other headers have the object's id.
    if (changes & ZrGiSubEntityTraitsImp::kMarkerChanged)
        vheader(HeaderCode::Marker, look.layer, colour, m->traits.values().marker);
    // Watchers hear of parts only while a drawable is open; back() below relies on that too. If
    // both changed, the layer is told before the marker.
    if (!m->plotInfo || m->drawables.empty())
        return;
    if (changes & ZrGiSubEntityTraitsImp::kLayerChanged)
        m->plotInfo->beginSubEntity(look.layer);
    if (changes & ZrGiSubEntityTraitsImp::kMarkerChanged)
        m->plotInfo->beginSubEntity(m->drawables.back(), m->traits.values().marker);
}

// Free functions

bool zrgiRegenerateEntity(ZrDbEntity* entity)
{
    return regenContext().drawFull(entity);
}

void zrgiAddViewId(const ZrViewport* viewport)
{
    // This reaches the context that counts on this thread at the moment, so an id has to be
    // removed under the same context that it was added to.
    regenContext().viewportDraw().viewportImp().addViewId(viewport);
}
void zrgiRemoveViewId(const ZrViewport* viewport)
{
    regenContext().viewportDraw().viewportImp().removeViewId(viewport);
}
