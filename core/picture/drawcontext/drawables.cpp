// How one drawable, and all that is inside it, is drawn.
#include <algorithm>
#include <exception>
#include <new>
#include <optional>
#include <span>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/entity_overrules.h"
#include "database/stub.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbPoint.h"
#include "display/entity_segments.h"
#include "drawcontext/private/context_state.h"
#include "drawcontext/ZrApPlotReactorInfoImp.h"
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiDrawableOverrule.h"
#include "regeneration/entity_viewports.h"
#include "regeneration/fading.h"
#include "regeneration/header_tailer.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"
#include "regeneration/sized_by_view.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
using Request = ZrGiStateTransitionEngine::Request;

// Translates the attribute bits of a drawable into the kind of frame that EngineFrame opens for
// it. The tests run from special to general: Entity alone gives Entity, Entity with Compound gives
// Container, and HasAttributes on top of those gives WithAttributes. Without Entity the answer is
// Loose, whatever else is set.
Request requestFor(unsigned attributes)
{
    constexpr unsigned dimension = ZrGiAttribute::Entity | ZrGiAttribute::Compound | ZrGiAttribute::Dimension;
    if (!(attributes & ZrGiAttribute::Entity))
        return Request::Loose;
    // The full mask is compared because a plain test for any shared bit would hold for every
    // entity. This has to come before the Container case, since a dimension carries Compound too.
    if ((attributes & dimension) == dimension)
        return Request::Dimension;
    if (!(attributes & ZrGiAttribute::Compound))
        return Request::Entity;
    return attributes & ZrGiAttribute::HasAttributes ? Request::WithAttributes : Request::Container;
}

ZrGiFillType fillTypeIn(const ZrViewport& viewport)
{
    // Relies on the order of the RegenMarks types: Vectors and those below it leave areas
    // unfilled, those above it fill them. The cast is there because regenMarks() is called on a
    // viewport that isn't const.
    return const_cast<ZrViewport&>(viewport).regenMarks().type <= RegenMarks::Vectors ? kNotFilled : kFilled;
}

// What is drawn inside an object leaves its look alone.
class TraitsScope
{
public:
    // Takes a copy of all values, so whatever is set while the scope lives is undone by the
    // destructor, also when drawing ends with an exception.
    explicit TraitsScope(ZrGiSubEntityTraitsImp& traits) : m_traits(traits), m_before(traits.values()) {}
    ~TraitsScope() { m_traits.setValues(m_before); }
    TraitsScope(const TraitsScope&) = delete;
    TraitsScope& operator=(const TraitsScope&) = delete;

private:
    ZrGiSubEntityTraitsImp& m_traits;
    const ZrGiSubEntityTraitsImp::Values m_before;
};

// What "by block" and layer 0 mean inside a block reference.
class ZrGiBlockTraitsHandler
{
public:
    explicit ZrGiBlockTraitsHandler(ZrGiSubEntityTraitsImp& traits)
        : m_traits(traits), m_before(traits.blockLook()), m_wasInBlock(traits.isInBlock())
    {
        // The look in force at this moment, which is that of the reference itself, becomes what
        // its contents inherit. The material is replaced by the effective one first, so that the
        // contents get it already worked out.
        OutputLook look = traits.look();
        look.material = traits.effectiveMaterial();
        traits.setBlockLook(look, true);
    }
    ~ZrGiBlockTraitsHandler() { m_traits.setBlockLook(m_before, m_wasInBlock); }
    ZrGiBlockTraitsHandler(const ZrGiBlockTraitsHandler&) = delete;
    ZrGiBlockTraitsHandler& operator=(const ZrGiBlockTraitsHandler&) = delete;

private:
    ZrGiSubEntityTraitsImp& m_traits;
    const OutputLook m_before;
    // Put back rather than cleared: when a block inside another block ends, the parts that follow
    // still lie in the outer one.
    const bool m_wasInBlock;
};

class EngineFrame
{
public:
    // If open() throws, the destructor doesn't run, so close() is only called for a frame that was
    // really opened.
    EngineFrame(ZrGiStateTransitionEngine& engine, Request request, ZrDbStub* entity) : m_engine(engine)
    {
        m_engine.open(request, entity);
    }
    ~EngineFrame() noexcept(false) // what is drawn may wait until here for its memory
    {
        try {
            m_engine.close(true);
        } catch (const std::bad_alloc&) {
            // Throwing while another exception unwinds the stack would end the program. Lack of
            // memory is therefore passed on only if no exception has started since the frame was
            // made, otherwise the one under way goes on alone.
            if (std::uncaught_exceptions() == m_exceptions)
                throw;
        }
    }
    EngineFrame(const EngineFrame&) = delete;
    EngineFrame& operator=(const EngineFrame&) = delete;

private:
    ZrGiStateTransitionEngine& m_engine;
    // A count and not a yes or no, because a frame may be made while an exception is already being
    // handled by some destructor. If it is 1 both here and at the end, nothing new has happened
    // and the frame may still throw.
    const int m_exceptions = std::uncaught_exceptions();
};
} // namespace

// Keeps the stack of drawables being drawn: the front is the outermost one, the back the current
// one. An empty stack is how draw(), drawFull() and drawNow() recognise an outermost drawable, and
// its size limits the depth. Only pointers are kept, so scopes must end in reverse order and
// within the life of their drawables.
class ZrGiContextImp::DrawableScope
{
public:
    DrawableScope(std::vector<ZrGiDrawable*>& drawables, ZrGiDrawable& drawable) : m_drawables(drawables)
    {
        m_drawables.push_back(&drawable);
    }
    ~DrawableScope() { m_drawables.pop_back(); }
    DrawableScope(const DrawableScope&) = delete;
    DrawableScope& operator=(const DrawableScope&) = delete;

private:
    std::vector<ZrGiDrawable*>& m_drawables;
};

void ZrGiContextImp::lookForStop()
{
    constexpr std::size_t betweenLooks = 100;
    // The order of the conditions matters. The counter moves only while something is being drawn
    // and the user may stop it, and the host is asked at multiples of a hundred, for instance when
    // it goes from 199 to 200.
    if (m->userMayStop && !m->drawables.empty() && ++m->drawnInside % betweenLooks == 0 && !regenAbort() &&
        zrdbHostApplicationServices()->userBreak(true))
        purgeRegen();
}

// Every way into drawing passes here first. A true answer promises a drawable that isn't null and
// a generation list that isn't empty, which is why the callers may use front() without a test.
bool ZrGiContextImp::canDraw(const ZrGiDrawable* drawable)
{
    constexpr std::size_t deepest = 100; // blocks that contain each other would never end
    lookForStop();
    // regenAbort() is read after lookForStop(), which may just have called purgeRegen(). With 99
    // drawables on the stack one more is let in, with 100 it is refused.
    return drawable && !regenAbort() && !generationList().empty() && m->drawables.size() < deepest;
}

// An outermost drawable starts from fresh traits, with the fill type of the first viewport. One
// inside another starts from the traits of what surrounds it, and gives them back unchanged for
// the next part.
bool ZrGiContextImp::drawFull(ZrGiDrawable* drawable)
{
    const ContextInUse here(*this);
    if (!canDraw(drawable))
        return false;
    if (m->drawables.empty()) {
        m->traits.reinitialize(fillTypeIn(*generationList().front()));
        const bool isSeen = drawNow(*drawable);
        // Comes after drawNow() whatever that returned, so also for an entity turned away before
        // isWantedInPlot() was reached.
        if (m->plotInfo)
            m->plotInfo->endEntity();
        return isSeen;
    }
    const TraitsScope traits(m->traits);
    return drawNow(*drawable);
}

// For an outermost drawable this is the short way: no test for frozen layers, no questions to the
// plot, no shared blocks and no frame of its own in the engine. Parts inside it still go through
// drawFull(). True means that it was handled, even if it is invisible.
bool ZrGiContextImp::draw(ZrGiDrawable* drawable)
{
    if (!m->drawables.empty())
        return drawFull(drawable);
    const ContextInUse here(*this);
    if (!canDraw(drawable))
        return false;
    m->traits.reinitialize(fillTypeIn(*generationList().front()));
    const DrawableScope scope(m->drawables, *drawable);
    const unsigned attributes = setAttributes(*drawable, layerCache());
    if (!(attributes & ZrGiAttribute::Invisible))
        drawWithContents(*drawable, attributes);
    return true;
}

unsigned ZrGiContextImp::setAttributes(ZrGiDrawable& drawable, const ZrLayerCache& layers)
{
    const unsigned attributes = drawable.setAttributes(&m->traits);
    // The layer is looked up only after the drawable has written its own into the traits. On a
    // display, a point on a layer marked leavesPointsToBlock loses that layer again. For a plotter
    // it keeps it, and only merging is looked at.
    if (drawsForPlotter) {
        if (attributes & ZrGiAttribute::NoPlotMerge)
            m->traits.setNeverMerges();
    } else if (layers[m->traits.look().layer].leavesPointsToBlock && drawable.isKindOf(ZrDbPoint::desc()))
        m->traits.setLayer({});
    return attributes;
}

// The display hides what lies on layers that are off, but knows no layers in pictures that follow the
// pointer. References there show what lies on others.
static bool isOffInDrag(const LayerLook& layer, DrawingMode mode, const ZrGiDrawable& drawable)
{
    return layer.isOff && (mode == kDragMode || mode == kHighlightDragMode) &&
           !drawable.isKindOf(ZrDbBlockReference::desc());
}

bool ZrGiContextImp::drawNow(ZrGiDrawable& drawable)
{
    // Must be read before the next line puts the drawable on the stack, after which the stack is
    // never empty.
    const bool isOutermost = m->drawables.empty();
    const DrawableScope scope(m->drawables, drawable);
    const ZrLayerCache& layers = layerCache();
    const unsigned attributes = setAttributes(drawable, layers);
    const bool isEntity = attributes & ZrGiAttribute::Entity;
    // Only an entity's id is taken for a stub. Everything else goes on with null.
    ZrDbStub* const entity = isEntity ? static_cast<ZrDbStub*>(drawable.id()) : nullptr;
    // Something that isn't an entity can be drawn inside another drawable, but not by itself.
    if (attributes & ZrGiAttribute::Invisible || (isOutermost && !isEntity))
        return false;
    // The layer is noted although nothing gets drawn.
    if (layers[m->traits.look().layer].isFrozen) {
        noteLayerOfPart(m->traits.look().layer);
        return false;
    }
    if (isEntity && isOffInDrag(layers[m->traits.look().layer], output().mode, drawable))
        return false;
    // Lives until the return, so that all drawing below happens under it. Parts pass null, as the
    // viewports are chosen for the outermost entity. The list can be empty after this even though
    // canDraw() found it filled, hence the second test.
    const EntityViewports viewports(isOutermost ? entity : nullptr);
    if (generationList().empty())
        return false;
    // An entity that the plot doesn't want still counts as handled, so the result is true and not
    // false.
    if (m->plotInfo && isEntity && !isWantedInPlot(drawable, layers))
        return true;
    return m->sharedBlocks ? drawShared(drawable, attributes, entity)
                           : drawEntity(drawable, attributes, entity);
}

static bool isOverruled(const ZrGiDrawable* drawable)
{
    return ZrRxOverrule::hasOverrule(drawable, ZrGiDrawableOverrule::desc()) ||
           ZrRxOverrule::hasOverrule(drawable, ZrDbVisibilityOverrule::desc());
}

void ZrGiContextImp::setPlotReactorInfo(ZrApPlotReactorInfoImp* info)
{
    // Only the pointer is stored, so the object has to last as long as drawing may use it. Null
    // switches off the questions in drawNow() and the endEntity() in drawFull().
    m->plotInfo = info;
}

// What lies in a block is an object of its own. What a dimension consists of isn't.
bool ZrGiContextImp::isWantedInPlot(const ZrGiDrawable& drawable, const ZrLayerCache& layers)
{
    const auto isBlock = [](const ZrGiDrawable* each) {
        return each->isKindOf(ZrDbBlockReference::desc()) || each->isKindOf(ZrDbBlockTableRecord::desc());
    };
    const LayerLook& layer = layers[m->traits.look().layer];
    // Leaves out the last one on the stack, which is the drawable itself. DrawableScope has put it
    // there, so the size is at least 1 here.
    const auto around = std::span(m->drawables).first(m->drawables.size() - 1);
    // In these cases the plot isn't asked and drawing goes on. For an outermost entity nothing is
    // around, all_of() holds for the empty span, and the plot is asked.
    if (layer.isOff || !layer.isPlottable || !std::ranges::all_of(around, isBlock))
        return true;
    const bool isWanted = m->plotInfo->beginEntity(static_cast<const ZrDbEntity&>(drawable), layer.layer);
    if (m->plotInfo->isCancelled())
        purgeRegen();
    return isWanted;
}

// References first look for one like them that is drawn already.
bool ZrGiContextImp::drawShared(ZrGiDrawable& drawable, unsigned attributes, ZrDbStub* entity)
{
    // Said before any early return, so that it is also noted for drawables that aren't shared
    // themselves but lie in one that may be.
    if (attributes & ZrGiAttribute::DependsOnBlock)
        m->sharedBlocks->noteViewDependence();
    // The stack includes the drawable itself, so an overrule on it or on anything around it
    // prevents sharing. So does a clipping boundary, as what is drawn then depends on more than
    // the shape.
    if (!(attributes & ZrGiAttribute::Compound) || isBoundaryClipping() ||
        std::ranges::any_of(m->drawables, isOverruled))
        return drawEntity(drawable, attributes, entity);
    // The entities around this one, from the outermost inwards. Block table records are left out:
    // for a reference in the block of another reference the path holds one key, that of the outer
    // reference.
    SharedBlocks::Path around;
    for (const ZrGiDrawable* const each : std::span(m->drawables).first(m->drawables.size() - 1))
        if (each->isKindOf(ZrDbEntity::desc()))
            around.push_back(segmentKey(each->id()));
    // Has to be read before the path is moved into shapeOf() on the next line.
    const bool isNested = !around.empty();
    const auto shape = m->sharedBlocks->shapeOf(drawable, m->traits.look(), std::move(around));
    if (!shape)
        return drawEntity(drawable, attributes, entity);
    const SharedBlocks::Reference reference(*m->sharedBlocks);
    if (m->sharedBlocks->copy(*shape))
        return true;
    // Made before drawing so that it is there while the part is drawn. A nested reference reports
    // the extents gathered in it, an outermost one those of its entity.
    std::optional<PartExtents> part;
    if (isNested)
        part.emplace();
    drawEntity(drawable, attributes, entity);
    // Only after drawing has succeeded. If drawEntity() throws, the shape isn't noted as drawn.
    m->sharedBlocks->noteDrawn(*shape, part ? part->soFar() : extentsOfDrawn(entity));
    return true;
}

bool ZrGiContextImp::drawEntity(ZrGiDrawable& drawable, unsigned attributes, ZrDbStub* entity)
{
    // The frame is closed when this method returns, which is after all contents have been drawn
    // into it.
    const EngineFrame frame(*m->engine, requestFor(attributes), entity);
    drawWithContents(drawable, attributes);
    return true;
}

static bool showsOtherDrawing(const ZrGiDrawable& drawable)
{
    // Compares the exact class, which also makes the cast on the next line valid.
    return drawable.isA() == ZrDbBlockTableRecord::desc() &&
           static_cast<const ZrDbBlockTableRecord&>(drawable).isFromExternalReference();
}

void ZrGiContextImp::drawWithContents(ZrGiDrawable& drawable, unsigned attributes)
{
    // Declared outside the condition so that, once made, it lasts until the contents are drawn.
    std::optional<InReferencedDrawing> inOther;
    if (showsOtherDrawing(drawable))
        inOther.emplace();
    if (!(attributes & ZrGiAttribute::Compound))
        return drawGraphics(drawable, attributes);
    // From here on the drawable's own layer and look stand for what its contents inherit. Both
    // objects undo their work in reverse order at the end, so siblings of the drawable don't see
    // it.
    const SeenInside seen(m->traits.look().layer);
    const ZrGiBlockTraitsHandler block(m->traits);
    drawGraphics(drawable, attributes);
}

void ZrGiContextImp::drawGraphics(ZrGiDrawable& drawable, unsigned attributes)
{
    const ZrDbStub* const stub =
        attributes & ZrGiAttribute::Entity ? static_cast<ZrDbStub*>(drawable.id()) : nullptr;
    // An entity with scales of its own looks different from view to view, so it goes to
    // drawAtScales(), and a shared block around it is told that it depends on the view.
    if (!stub || !stub->has(ZrDbStubFlag::HasScales))
        return drawStrokes(drawable, attributes);
    if (m->sharedBlocks)
        m->sharedBlocks->noteViewDependence();
    drawAtScales(static_cast<ZrDbEntity&>(drawable), attributes);
}

// Lines of a pattern where something of them may be clipped away in depth, elsewhere an area.
static bool differsInDepth(const ZrGiDrawable& drawable)
{
    const auto clips = [](const ZrViewport* each) { return each->projection().clipsDepth(); };
    const std::span<ZrViewport* const> viewports = generationList();
    // True only if some viewports clip and others don't. With a single viewport that can't be,
    // which drawStrokes() needs for its recursion to end.
    return drawable.isKindOf(ZrDbHatch::desc()) && std::ranges::any_of(viewports, clips) &&
           !std::ranges::all_of(viewports, clips);
}

// Some show a text in it, or a larger one, others don't.
bool ZrGiContextImp::leavesOtherRoom(const ZrGiDrawable& drawable) const
{
    const auto* const hatch = generationList().size() > 1 ? ZrDbHatch::cast(&drawable) : nullptr;
    if (!hatch)
        return false;
    // A copy, because OneViewport below changes the generation list while this one is walked.
    const std::vector<ZrViewport*> viewports = generationViewports();
    const auto roomsIn = [&](ZrViewport* viewport) {
        const OneViewport alone(viewport);
        return hatch->impHatch()->otherRooms(*this);
    };
    // The answer for the first viewport is worked out once, in the capture, and every viewport is
    // compared with it.
    return std::ranges::any_of(viewports, [&, first = roomsIn(viewports.front())](ZrViewport* each) {
        return roomsIn(each) != first;
    });
}

void ZrGiContextImp::drawStrokes(ZrGiDrawable& drawable, unsigned attributes)
{
    const ZrScopeGuard texts([this] { m->texts.emplace(); }, [this] { m->texts.reset(); });
    // Each viewport gets a round of its own with the same traits to begin with. Inside a round the
    // list holds one viewport, both tests fail, and the recursion stops after one step.
    if (differsInDepth(drawable) || leavesOtherRoom(drawable)) {
        for (ZrViewport* const each : generationViewports()) {
            const OneViewport alone(each);
            const TraitsScope traits(m->traits);
            drawStrokes(drawable, attributes);
        }
        return;
    }
    m->worldDraw.setRegenType(toZrGiRegenType(generationList().front()->regenMarks().type));
    const bool isComplete = drawable.worldDraw(&m->worldDraw);
    // Fills are made for the viewports in the generation list at that time. An area begun in
    // worldDraw() must therefore be finished before drawForViewports() narrows the list to one.
    flushFill();
    if (!isComplete)
        drawForViewports(drawable, attributes);
}

// With the object of the drawing that it belongs to. Copies of that would not be known.
void ZrGiContextImp::noteSizeOfView(ZrViewport& viewport)
{
    if (m->sharedBlocks)
        m->sharedBlocks->noteViewDependence();
    // The front of the stack, so a part deep inside a block marks the whole object that is
    // regenerated later.
    const auto* const object = ZrDbEntity::cast(m->drawables.front());
    if (object && !object->objectId().isNull() && output().mode == kMainMode && !output().isLoose &&
        !drawsForPlotter)
        noteSizedByView(object->objectId(), viewport);
}

void ZrGiContextImp::drawForViewports(ZrGiDrawable& drawable, unsigned attributes)
{
    for (ZrViewport* const viewport : generationViewports()) {
        if (regenAbort())
            return;
        // The list shrinks to this viewport for one round, which is why the loop runs over
        // generationViewports() and not over the list itself.
        const GenerationListScope alone(std::vector{viewport});
        const OverrideCurrentVp current(viewport);
        m->viewportDraw.setRegenType(toZrGiRegenType(viewport->regenMarks().type));
        m->traits.setFillType(fillTypeIn(*viewport));
        if (attributes & ZrGiAttribute::ViewDependent)
            noteSizeOfView(*viewport);
        // Asked again now that the viewport and fill type are set, so a drawable may choose other
        // traits for each view. The bits returned this time are ignored.
        if (!(attributes & ZrGiAttribute::Compound))
            setAttributes(drawable, layerCache());
        drawable.viewportDraw(&m->viewportDraw);
        // Before the scope of this viewport ends, or the area would be made for the wrong ones.
        flushFill();
    }
}

void ZrGiContextImp::regenerate(ZrGiDrawableIterator& drawables, bool* aborted)
{
    for (drawables.start(); !drawables.done() && !regenAbort(); drawables.step())
        draw(drawables.drawable());
    // Tells whether drawables were left over. A stop during the very last one still steps past it,
    // so that counts as finished.
    if (aborted)
        *aborted = !drawables.done();
}

void ZrGiContextImp::startAttributesSegment()
{
    m->engine->startAttributes();
}
