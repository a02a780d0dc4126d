/*
 * Keeps the stored graphics of model space and paper space in step with layers and viewports.
 * Where the display can change a segment itself, each object's segment is handed to it and
 * replaced by what comes back. Where that isn't enough, as with thawed layers, blocks with parts
 * on several layers or hatches that leave room for texts, the objects are queued to be drawn anew.
 * PartsOnLayers decides which objects a set of layers touches.
 */
#include "regeneration/space_segments.h"

#include <algorithm>
#include <limits>
#include <set>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/blocks/block_contents.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/xref/loader.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbSpace.h"
#include "display/display_queue.h"
#include "display/partial_regeneration.h"
#include "display/ZrDisplay.h"
#include "regeneration/fading.h"
#include "regeneration/layer_colours.h"
#include "viewports/ZrViewport.h"

namespace
{
using Segment = Vrel::Segment;

// Objects whose graphics are gone are drawn anew when somebody asks.
template <class Change> void forEachSegment(ZrDbObjectId block, const Change& change)
{
    // A block without a space gives an empty walk.
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    // What comes back must be stored, as it takes the place of the old segment. Once it is 0,
    // later passes go by the object.
    for (ZrDbStub* each = space ? space->first() : nullptr; each; each = ZrDbSpace::next(each))
        if (each->graphics && each->graphics->segment)
            each->graphics->segment =
                static_cast<std::int64_t>(change(static_cast<Segment>(each->graphics->segment)));
}

template <class Change> void forEachSegment(const Change& change)
{
    forEachSegment(curDwg->modelSpaceId(), change);
    forEachSegment(curDwg->paperSpaceId(), change);
}

ZrDbObjectId spaceIn(int viewport)
{
    // The sheet itself is meant only when a layout is shown and the number is that of its own
    // window; any other number leads to model space.
    const bool isSheet = !activeHeader()->tilemode() && swinddata && swinddata->windowNumber() == viewport;
    return isSheet ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
}

} // namespace

void SegmentChangeLayers(const LayerChanges& changes, DrawingMode mode)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (changes.isEmpty() || !display || !curDwg)
        return;
    forEachSegment([&](Segment segment) { return display->SegmentChangeLayers(segment, changes, mode); });
}

// What was frozen in a viewport has no graphics there, so it is drawn anew when it is thawed.
void SegmentChangeLayers(const LayerChanges& changes, DrawingMode mode, int viewport)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (changes.isEmpty() || !display || !curDwg)
        return;
    std::vector<int> gone;
    // `frozen` begins as a copy of `thawed`, with the same size and nothing set.
    std::vector<bool> thawed(static_cast<std::size_t>(layerCache().count())), frozen = thawed;
    for (int layer = 0; layer < layerCache().count(); ++layer) {
        const LayerChanges::Code code = changes.code(layer);
        // A frozen layer goes into both `gone` and `frozen`, a hidden one only into `gone`, a
        // visible one only into `thawed`.
        if (code == LayerChanges::Frozen || code == LayerChanges::Hidden)
            gone.push_back(layer);
        frozen[static_cast<std::size_t>(layer)] = code == LayerChanges::Frozen;
        thawed[static_cast<std::size_t>(layer)] = code == LayerChanges::Visible;
    }
    const int index = display->getIndexFromVpNumber(viewport);
    if (!gone.empty())
        forEachSegment(spaceIn(viewport), [&](Segment segment) {
            // Each layer is taken from what the one before has left; when nothing is left, the
            // others are skipped.
            for (const int layer : gone)
                segment = segment ? display->SegmentRemoveLayer(segment, layer, mode, index) : segment;
            return segment;
        });
    // Asked here because drawLayersAnew() doesn't ask: with no layer set it would still queue each
    // object without a segment.
    if (std::ranges::find(thawed, true) != thawed.end())
        drawLayersAnew(thawed);
    drawFrozenBlocksAnew(frozen);
    // Hatches change their gaps either way, when a text appears and when it goes.
    std::vector<bool> switched = thawed;
    for (const int layer : gone)
        switched[static_cast<std::size_t>(layer)] = true;
    drawHatchesRoundTextsAnew(switched);
}

namespace
{
// Whether parts of an object lie on one of these layers. Blocks are looked through once.
class PartsOnLayers
{
public:
    // Keeps a reference to the layers, so the caller's list must outlive it.
    explicit PartsOnLayers(const std::vector<bool>& layers)
        : m_layers(layers), m_records(std::numeric_limits<int>::max())
    {
        for (std::size_t i = 0; i < layers.size(); ++i)
            if (layers[i])
                m_records.addPropId(layerCache()[static_cast<int>(i)].layer);
    }

    bool include(ZrDbStub& entity)
    {
        const auto* const reference = ZrDbBlockReference::cast(entity.slowObject());
        return !reference || m_records.isAffected(*reference); // of others nobody knows
    }

    // As it was drawn.
    bool areShownBy(ZrDbStub& entity, const ZrDbStubGraphics& graphics)
    {
        // The layer noted at drawing time is compared first, and its number may lie beyond the
        // list. Only an object marked as lying on several layers is then looked into, which takes
        // longer.
        const bool isThere = graphics.layer < m_layers.size() && m_layers[graphics.layer];
        return isThere || (graphics.flags & ZrDbStubGraphics::severalLayers && include(entity));
    }

private:
    const std::vector<bool>& m_layers;
    ZrDbModPropList m_records;
};
} // namespace

// Goes through both spaces and queues what is meant; nothing is drawn here. Objects that have no
// graphics record are passed over, even if they would be meant.
template <class IsMeant> static void drawAnewWhere(const IsMeant& isMeant)
{
    for (const ZrDbObjectId block : {curDwg->modelSpaceId(), curDwg->paperSpaceId()}) {
        const ZrDbSpace* const space = zrdbSpaceOf(block);
        for (ZrDbStub* each = space ? space->first(true) : nullptr; each; each = ZrDbSpace::next(each, true))
            if (each->graphics && isMeant(*each, *each->graphics)) {
                const ZrDbObjectId id = each;
                queueGraphicsUpdate(&id, 1);
            }
    }
}

void drawLayersAnew(const std::vector<bool>& layers)
{
    PartsOnLayers parts(layers);
    drawAnewWhere([&](ZrDbStub& entity, const ZrDbStubGraphics& graphics) {
        // These are queued whatever their layer, since a missing segment doesn't tell why it is
        // missing.
        const bool isUndrawn = !graphics.segment; // perhaps because its layer was frozen
        return isUndrawn || parts.areShownBy(entity, graphics);
    });
}

void drawFrozenBlocksAnew(const std::vector<bool>& layers)
{
    if (std::ranges::find(layers, true) == layers.end())
        return;
    PartsOnLayers parts(layers);
    drawAnewWhere([&](ZrDbStub& entity, const ZrDbStubGraphics& graphics) {
        // A reference is looked into whatever its own layer. One without a segment has nothing to
        // correct and is left out.
        return graphics.segment && ZrDbBlockReference::cast(entity.slowObject()) && parts.include(entity);
    });
}

// Hatches may lie in any block, so the whole block table is walked, not just both spaces.
// `isMeant` chooses the texts or references whose room matters.
static void drawHatchesRoundAnew(const auto& isMeant)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> blocks(curDwg->tableId(SymbolKind::Block));
    if (!blocks)
        return;
    // Only loops round a text count, and of these such as have at least one source that is meant.
    const auto leavesRoom = [&](const ZrDbHatchLoop& loop) {
        return loop.isRoundText() && std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) {
                   ZrDbStub* const text = id;
                   const auto* const entity = ZrDbEntity::cast(text->slowObject());
                   return entity && isMeant(*text, *entity);
               });
    };
    // A set, so that a block with many such hatches is redrawn once.
    std::set<const ZrDbStub*> changed;
    for (int i = 0; i < blocks->recordCount(); ++i) {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(blocks->idAt(i)); walk.currentStub(); walk.nextStub()) {
            const ZrDbObjectId id = walk.currentStub();
            // The id tells the class, so other objects are passed over before their entity is
            // asked for.
            if (id.objectClass() != ZrDbHatch::desc())
                continue;
            const auto* const hatch = ZrDbHatch::cast(walk.impEntity());
            if (!hatch || std::ranges::none_of(hatch->impHatch()->loops, leavesRoom))
                continue;
            queueGraphicsUpdate(&id, 1);
            changed.insert(blocks->idAt(i));
        }
    }
    // References show the hatch through their block, so they must follow it. This waits until the
    // walk is over.
    if (!changed.empty())
        zr::redrawReferencesTo(std::move(changed));
}

void drawHatchesRoundTextsAnew(const std::vector<bool>& layers)
{
    if (std::ranges::find(layers, true) == layers.end())
        return;
    PartsOnLayers parts(layers);
    drawHatchesRoundAnew([&](ZrDbStub& text, const ZrDbEntity& entity) {
        // A reference is judged by what its block holds, a plain text by its own layer. That
        // layer's number is used as an index unasked, so the list needs an entry for each layer of
        // the cache.
        return ZrDbBlockReference::cast(&entity)
                   ? parts.include(text)
                   : layers[static_cast<std::size_t>(layerCache().indexOf(entity.layerId()))];
    });
}

// No layers are asked for: a hatch is drawn anew as soon as one source of such a loop is a
// reference.
void drawHatchesRoundReferencesAnew()
{
    drawHatchesRoundAnew(
        [](ZrDbStub&, const ZrDbEntity& entity) { return ZrDbBlockReference::cast(&entity) != nullptr; });
}

void drawPaleAnew(const std::vector<bool>& layers)
{
    if (std::ranges::find(layers, true) == layers.end())
        return;
    PartsOnLayers parts(layers);
    const bool isAllPale =
        traceFade().mode == kTraceView || !GetDocGlobals()->currentLongTransaction().isNull(); // most of it
    std::set<const ZrDbStub*> drawings;
    for (const ZrDbObjectId block : zr::referenceBlocks(*curDwg))
        drawings.insert(block);
    // References to the blocks of other drawings are pale too. They are gathered once, into a set,
    // since each object of both spaces may be looked up there.
    const ZrDbObjectIdArray shown = zr::referencesTo(std::move(drawings), false);
    const std::set<ZrDbObjectId> references(shown.begin(), shown.end());
    drawAnewWhere([&](ZrDbStub& entity, const ZrDbStubGraphics& graphics) {
        const int layer = static_cast<int>(graphics.layer);
        // An object is pale for one of three reasons: everything is, its layer is locked, or it
        // refers to another drawing.
        const bool isPale = isAllPale || layerCache()[layer].isLocked || references.contains(&entity);
        return isPale && graphics.segment && parts.areShownBy(entity, graphics);
    });
}

void drawMixedAnew(const std::vector<bool>& layers)
{
    if (std::ranges::find(layers, true) == layers.end())
        return;
    PartsOnLayers parts(layers);
    // Objects that lie on one layer are left alone here, even if that layer is in the list;
    // drawLayersAnew() takes these as well.
    drawAnewWhere([&](ZrDbStub& entity, const ZrDbStubGraphics& graphics) {
        return graphics.segment && graphics.flags & ZrDbStubGraphics::severalLayers && parts.include(entity);
    });
}

void SegmentRemoveLayer(int layer, DrawingMode mode)
{
    if (ZrDisplay* const display = ZrDisplay::curDisplay(); display && curDwg)
        forEachSegment([&](Segment segment) { return display->SegmentRemoveLayer(segment, layer, mode); });
}

// Touches the space that this viewport shows, and passes its index on so that the layer goes from
// there alone.
void SegmentRemoveLayer(int layer, DrawingMode mode, int viewport)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display || !curDwg)
        return;
    const int index = display->getIndexFromVpNumber(viewport);
    forEachSegment(spaceIn(viewport),
                   [&](Segment segment) { return display->SegmentRemoveLayer(segment, layer, mode, index); });
}

void SegmentRemove(int viewport)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display || !curDwg)
        return;
    // A viewport of 0 stands for all of them.
    const int index = viewport ? display->getIndexFromVpNumber(viewport) : 0;
    if (viewport) {
        // With a viewport given, each segment loses its part there and stays for the other
        // viewports; then the graphics under that index go.
        forEachSegment(spaceIn(viewport), [&](Segment segment) {
            return display->RemoveSegment(segment, kMainMode, index, Vrel::kDropHighlight);
        });
        display->RemoveGraphics(index, kMainMode);
        return;
    }
    // All segments are forgotten before the display drops its graphics, so no object keeps one
    // that is gone.
    forEachSegment([](Segment) { return Segment(); });
    display->RemoveGraphics(kMainMode);
}

void SegmentCloseViewport(int viewport)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    // Here 0 doesn't mean all viewports, as it does in SegmentRemove(): nothing happens.
    if (!display || !curDwg || !viewport)
        return;
    const int index = display->getIndexFromVpNumber(viewport);
    forEachSegment(spaceIn(viewport),
                   [&](Segment segment) { return display->RemoveViewportFromSegment(segment, index); });
}
