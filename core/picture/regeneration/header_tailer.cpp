/*
 * Opens and closes segments of the display list as objects are drawn, and records what became of
 * each object. vheader opens a segment and counts the depth up, vtailer closes one and counts it
 * down; back at 0, closeOutermost writes segment, layer and flags to the object's record and
 * enters its extents in the index. The copying functions and redrawAs reuse the graphics of a like
 * object instead of drawing, and have to leave equivalent notes. Everything shares the state of
 * the current regeneration context, so a header that opens a segment needs its tailer or a Cancel.
 */
#include "regeneration/header_tailer.h"

#include <algorithm>
#include <cmath>

#include "application/ZrDocGlobals.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLongTransaction.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/corners.h"
#include "graphics/vector_room.h"
#include "pal/workers.h"
#include "regeneration/fading.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"
#include "regeneration/private/output_state.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "regeneration/ZrOcttree.h"
#include "viewports/generation_list.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

ZrRfSubsData& outputState()
{
    return regenContext().output();
}

namespace
{
// Stands for "opens nothing". vheader and beginLoose compare with it to tell headers of objects
// from those that just change the look.
constexpr int noSegment = 1000;

// What a header opens. Those without a hint only change what follows.
constexpr int hintOf(VHEADTAIL_VALUES kind)
{
    switch (kind) {
    case HeaderCode::Entity:
    case HeaderCode::NestedEntity:
    case HeaderCode::Vertex:
    case HeaderCode::NestedVertex: return SegmentHints::Entity;
    case HeaderCode::Polyline:
    case HeaderCode::NestedPolyline: return SegmentHints::OldPolyline;
    case HeaderCode::Container:
    case HeaderCode::NestedContainer: return SegmentHints::Insert;
    case HeaderCode::WithAttributes:
    case HeaderCode::NestedWithAttributes: return SegmentHints::InsertWithAttributes;
    case HeaderCode::Dimension:
    case HeaderCode::NestedDimension: return SegmentHints::Dimension;
    case HeaderCode::Attribute:
    case HeaderCode::NestedAttribute: return SegmentHints::Attribute;
    case HeaderCode::OwnStrokes: return SegmentHints::OwnStrokes;
    default: return noSegment;
    }
}

// Has to fit hintOf: whatever opens a segment there needs a code here that ends it, or the depth
// doesn't return to 0 and the object isn't recorded. Entity, Vertex, Attribute and OwnStrokes are
// in both lists; containers, dimensions and polylines end with another code. AttributesFollow and
// CopyEnd are in neither and leave the depth alone.
constexpr bool closes(VHEADTAIL_VALUES kind)
{
    switch (kind) {
    case HeaderCode::Entity:
    case HeaderCode::NestedEntity:
    case HeaderCode::Vertex:
    case HeaderCode::NestedVertex:
    case HeaderCode::SequenceEnd:
    case HeaderCode::NestedSequenceEnd:
    case HeaderCode::ContainerEnd:
    case HeaderCode::NestedContainerEnd:
    case HeaderCode::Unseen:
    case HeaderCode::NestedUnseen:
    case HeaderCode::Attribute:
    case HeaderCode::NestedAttribute:
    case HeaderCode::OwnStrokes: return true;
    default: return false;
    }
}

void setLook(ZrRfSubsData& state, int layer, int colour)
{
    const LayerLook& look = layerCache()[layer];
    state.layer = layer;
    state.colour = ComplexColor(static_cast<std::uint32_t>(colour));
    // On the sheet it may be the outline of a viewport, which clips it also where it isn't plotted.
    state.isUnseen = look.isFrozen || (layerPlottingDisabled(layer, nullptr) && !state.isOnSheet);
    // Once set it stays set for the rest of the object, even if the top layer comes back. vheader
    // clears it for the next outermost object.
    state.hasSeveralLayers |= layer != state.topLayer;
    const bool isInBlock = regenContext().traits().isInBlock(); // a locked one is pale as a whole
    fadeColour(state, isInBlock ? layerCache()[state.topLayer] : look);
}

int visibilityOf(int layer)
{
    return !layerCache()[layer].isHidden() && !layerPlottingDisabled(layer, nullptr);
}

// Whatever is drawn anew comes in its order, over all that is there; but not over what was kept of the model.
bool comesLast(const ZrRfSubsData& state, const ZrDbStub* entity)
{
    // True puts the object behind everything drawn so far. In a partial regeneration it is false,
    // as the object must return to its old place. With a kept model it is true just for the
    // sheet's objects and for graphics without an object.
    return state.recomputesExtents && (!state.joinsKept || !entity || entity->vpVis());
}

// One that has a segment still goes on with it: then only some viewports are drawn anew.
void openOutermost(ZrRfSubsData& state, VHEADTAIL_VALUES kind, ZrDbStub* entity)
{
    ZrDisplay& display = *ZrDisplay::curDisplay();
    const auto segment = segmentOf(entity);
    // A reopened segment has its layer from earlier, so the current one is added as a change; the
    // two other ways pass it on opening. The qualified call picks the base's OpenSegment, for
    // objects that come last anyway.
    if (segment && display.SegmentHasGraphics(segment)) {
        display.ReopenSegment(segment, kMainMode, 0);
        display.AddLayerChange(kMainMode, state.layer, visibilityOf(state.layer));
    } else if (comesLast(state, entity))
        display.Vrel::OpenSegment(segmentKey(entity), kMainMode, state.layer, visibilityOf(state.layer),
                                  hintOf(kind));
    else
        display.OpenSegment(segmentKey(entity), kMainMode, state.layer, visibilityOf(state.layer),
                            hintOf(kind));
    // An object that goes on with its segment right after it was closed keeps adding to its
    // extents. Otherwise the index would learn just the extents of the last piece.
    if (!segment || entity != state.previous)
        state.extents = {};
    state.isEndless = false;
    state.entity = entity;
    state.vectorCount = 0;
}

void growSpace(ZrRfSubsData& state, bool paper)
{
    xtstruc& all = state.spaceExtents[paper];
    // In a regeneration that measures the drawing, the extents gather in the state and are set at
    // its end. Otherwise each call starts from the current extents and sets them at once if they
    // grew.
    if (!state.recomputesExtents)
        all = spaceExtents(paper);
    if (all.contains(state.extents))
        return;
    all.add(state.extents.min);
    all.add(state.extents.max);
    if (!state.recomputesExtents)
        setSpaceExtents(paper, all);
}

constexpr int many = 25; // vectors

void noteLook(ZrDbStubGraphics& graphics, int layer, bool hasSeveralLayers, bool hasManyVectors)
{
    graphics.layer = layer;
    graphics.flags = hasSeveralLayers ? graphics.flags | ZrDbStubGraphics::severalLayers
                                      : graphics.flags & ~ZrDbStubGraphics::severalLayers;
    // Both bits are cleared first, so that an object which has become simpler loses them. The
    // layers are noted twice, in flags and in irecFlags, and the two must agree.
    graphics.irecFlags &= static_cast<std::uint8_t>(~(IrecFlag::ManyVectors | IrecFlag::SeveralLayers));
    graphics.irecFlags |= static_cast<std::uint8_t>((hasManyVectors ? IrecFlag::ManyVectors : 0) |
                                                    (hasSeveralLayers ? IrecFlag::SeveralLayers : 0));
}

// What the object's record says of its graphics, for whoever looks for it without opening it.
void closeOutermost(ZrRfSubsData& state, Vrel::Segment segment)
{
    // The object stops being the open one even if it has no record to write to. As the previous
    // one it still tells openOutermost and extentsOfDrawn whose extents the state holds.
    ZrDbStub* const entity = std::exchange(state.entity, nullptr);
    state.previous = entity;
    ZrDbStubGraphics* const graphics = entity ? entity->graphics : nullptr;
    if (!graphics)
        return;
    graphics->segment = static_cast<std::int64_t>(segment);
    if (drawsForPlotter) // pages leave out what the window shows
        return;
    noteLook(*graphics, state.topLayer, state.hasSeveralLayers, state.vectorCount > many);
    const bool paper = entity->vpVis();
    if (!state.extents.isEmpty())
        growSpace(state, paper);
    // Endless comes before empty: such an object may have no measured extents at all, or just
    // those of some parts, and neither would tell where it can be seen.
    if (state.isEndless)
        octtree()->zapixte(entity);
    else if (state.extents.isEmpty())
        octtree()->zapuge(entity);
    else
        octtree()->addDrawn(entity, state.extents);
}

// All of it lies on the viewport's sheet.
bool isUncut(const xtstruc& extents, const ZrViewport& viewport)
{
    const DisplayRect& sheet = viewport.scale().sheet;
    // Testing the corners is enough in a parallel view, because the sheet is a rectangle and the
    // box lies between its corners. Each corner is passed as a rectangle without size, and its
    // depth plays no part.
    for (const ZrGePoint3d& corner : zr::cornersOf(extents.min, extents.max)) {
        const ZrGePoint3d seen = viewport.cvwtd(corner);
        if (!sheet.contains({seen.x, seen.y, seen.x, seen.y}))
            return false;
    }
    return true;
}

// The three lists run side by side: entry n of dx and dy belongs to entry n of viewports. The
// extents are those after the move.
struct Offsets { // in logical units
    std::vector<int> viewports, dx, dy;
    xtstruc moved;
};

// Nothing: somewhere it would be cut.
std::optional<Offsets> offsetsOf(const xtstruc& extents, const ZrGeVector3d& way)
{
    Offsets offsets{{}, {}, {}, {extents.min + way, extents.max + way}};
    for (const ZrViewport* const each : generationList()) {
        // Both places have to be uncut: graphics cut at the old place would lack a piece, and at
        // the new place they would need cutting. One viewport that fails is enough to give up the
        // copy for all.
        if (!isUncut(extents, *each) || !isUncut(offsets.moved, *each))
            return {};
        // The way is turned as a vector, so the view's position doesn't enter. If it measures 2.5
        // on the display and a display unit has 100 logical ones, the offset is 250.
        const ZrGeVector3d seen = each->cvwtdv(way) * each->scale().unitsPerDisplay;
        offsets.viewports.push_back(each->index());
        offsets.dx.push_back(static_cast<int>(std::lround(seen.x)));
        offsets.dy.push_back(static_cast<int>(std::lround(seen.y)));
    }
    return offsets;
}

bool canBecomeCopy(const ZrDbStub* entity, const ZrRfSubsData& state, const ZrDisplay& display)
{
    // The record is needed to note the copy, graphics that exist already would be doubled, and
    // inside another object the copy wouldn't be an outermost segment.
    return entity->graphics && !display.SegmentHasGraphics(segmentOf(entity)) && state.depth == 0;
}

// What drawing it would have noted.
void noteCopy(ZrRfSubsData& state, ZrDbStub* entity, const ZrDbStub* like, const xtstruc& extents,
              Vrel::Segment copy)
{
    state.entity = entity;
    state.extents = extents;
    state.isEndless = false;
    state.topLayer = static_cast<int>(like->graphics->layer);
    state.hasSeveralLayers = like->graphics->flags & ZrDbStubGraphics::severalLayers;
    // The record tells just whether there were more than 25 vectors, not how many. 26 stands in
    // for the count, so that closeOutermost sets the same flag again.
    state.vectorCount = like->graphics->irecFlags & IrecFlag::ManyVectors ? many + 1 : 0;
    closeOutermost(state, copy);
}

// The variable exists so that the registration runs when the program's statics are initialised.
// The state holds pointers to objects of the drawing, which mustn't outlive it, so it is replaced
// by a fresh one and the index is begun anew.
const bool registered = onForgetDrawing([](ZrApDocImpDocument* document) {
    document->globals()->part<ZrGiContextImp>().output() = {};
    document->globals()->part<ZrOcttree>().initatree();
});
} // namespace

std::optional<xtstruc> extentsOfDrawn(const ZrDbStub* entity)
{
    // This works just for the object closed last, and until the next one opens, since the extents
    // are then used again.
    const ZrRfSubsData& state = outputState();
    if (state.previous != entity || state.isEndless || state.extents.isEmpty())
        return {};
    return state.extents;
}

// The extents are those of the object that is copied, before the move. When this returns false
// nothing has been noted, so the caller can still draw the object in the usual way.
bool copyDrawn(ZrDbStub* entity, const ZrDbStub* like, const xtstruc& extents, const ZrGeVector3d& way)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    ZrRfSubsData& state = outputState();
    const auto source = segmentOf(like);
    if (!display || !source || !canBecomeCopy(entity, state, *display))
        return false;
    const std::optional<Offsets> offsets = offsetsOf(extents, way);
    if (!offsets)
        return false;
    const Vrel::Segment copy = display->CloneSegment(source, segmentKey(entity), comesLast(state, entity),
                                                     offsets->viewports, offsets->dx, offsets->dy);
    if (copy)
        noteCopy(state, entity, like, offsets->moved, copy);
    return copy;
}

static xtstruc extentsOf(const glineseg& line)
{
    xtstruc extents;
    extents.add(line.from);
    extents.add(line.to);
    return extents;
}

bool copyDrawn(const LineCopy& line, const ZrDbStub* like)
{
    constexpr Vrel::Segment none = ~Vrel::Segment{0}; // behind one that isn't there: everything in its order
    ZrDisplay* const display = ZrDisplay::curDisplay();
    ZrRfSubsData& state = outputState();
    const auto source = segmentOf(like);
    if (!display || !source)
        return false;
    const auto own = segmentOf(line.entity);
    // While plotting, an object may have graphics in the window and still need others for the
    // page. The rule that it has none yet is then dropped, but it must still be an outermost one.
    const bool isInWindow = drawsForPlotter && own && display->SegmentHasGraphics(own); // besides the page
    if (isInWindow ? state.depth != 0 : !canBecomeCopy(line.entity, state, *display))
        return false;
    // The copy goes behind the object's own segment if it has one in the window, else to the end
    // or to the place that the draw order gives it.
    const Vrel::Segment after = isInWindow                      ? own
                                : comesLast(state, line.entity) ? none
                                                                : display->placeOf(*line.entity);
    const Vrel::Segment copy = display->CopyVector(after, source, segmentKey(line.entity), line.ends);
    if (copy)
        noteCopy(state, line.entity, like, extentsOf(line.world), copy);
    return copy;
}

// Gives lines that are already displayed new ends, one after the other, and stops at the first
// that can't be done this way. The result is the number done: if the fourth of ten fails it is 3,
// and the caller has to go on from there.
std::size_t redrawAs(std::span<const LineCopy> lines, const ZrDbStub* like)
{
    ZrDisplay& display = *ZrDisplay::curDisplay();
    ZrOcttree& index = *octtree();
    ZrRfSubsData& state = outputState();
    const auto source = segmentOf(like);
    const bool isAsMade = display.isDrawnAsMade(like->owner);
    // The state's extents serve as a sum over many lines here, so they mustn't be taken for those
    // of a single object.
    state.previous = nullptr;
    state.extents = {};
    const auto isInPlace = [&](const ZrDbStub& entity, Vrel::Segment own) {
        // A line is in place if it lies directly over its predecessor in a space that is drawn as
        // it was made, or where the display would put it now. The test for zero keeps a missing
        // segment from matching a predecessor that has none.
        const auto below = display.SegmentPrior(own);
        return (isAsMade && below && below == segmentOf(entity.previous)) || below == display.placeOf(entity);
    };
    const auto isRedrawn = [&](const LineCopy& line) {
        const auto own = segmentOf(line.entity);
        if (!isInPlace(*line.entity, own) || !display.RedrawVector(own, source, line.ends))
            return false;
        index.addDrawn(line.entity, extentsOf(line.world));
        state.extents.add(line.world.from);
        state.extents.add(line.world.to);
        return true;
    };
    // The search does the work: its predicate redraws the line and enters it in the index. It is
    // asked in order and not again after a failure, so the lines before the end are exactly those
    // done.
    const auto end = std::ranges::find_if_not(lines, isRedrawn);
    if (!state.extents.isEmpty())
        growSpace(state, false);
    return static_cast<std::size_t>(end - lines.begin());
}

bool isDrawnFromBeginning()
{
    const ZrRfSubsData& state = outputState();
    return state.recomputesExtents && !state.joinsKept && !drawsForPlotter && state.depth == 0;
}

bool comesOverAll(const ZrDbStub& entity)
{
    if (isDrawnFromBeginning())
        return true;
    const ZrDisplay& display = *ZrDisplay::curDisplay();
    // Zero means that no place was looked up or found, and the answer is then no. Otherwise the
    // object is on top if no segment follows the one that it belongs behind.
    const Vrel::Segment below =
        isDrawnAmongOthers() && display.isDrawnAsMade(entity.owner) ? display.placeOf(entity) : 0;
    return below && !display.SegmentNext(below);
}

// This isn't the opposite of isDrawnFromBeginning: both are false while plotting, inside an
// object, and in a whole regeneration that keeps graphics of the model.
bool isDrawnAmongOthers()
{
    const ZrRfSubsData& state = outputState();
    return !state.recomputesExtents && !drawsForPlotter && state.depth == 0;
}

bool copyDrawn(std::span<const LineCopy> lines, const ZrDbStub* like)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    const auto room = display ? display->RoomForVectors(segmentOf(like), lines.size()) : nullptr;
    if (!room)
        return false;
    ZrOcttree& index = *octtree();
    // The places in the index and in the display are set aside before the threads start, so that
    // filling them needs no growing.
    const std::size_t first = index.makeRoom(lines.size());
    constexpr std::size_t portion = zr::VectorRoom::portion;
    // Rounded up, so that a remainder gets a portion of its own: one line more than two full
    // portions makes three.
    std::vector<xtstruc> extents((lines.size() + portion - 1) / portion);
    // Threads share nothing that they write: each line has its own place in the room and in the
    // index, and each portion its own extents. For this the lines must name different objects, and
    // each of these must already have its graphics record. The output state is left alone until
    // all are done.
    zr::parallel(extents.size(), [&](std::size_t number) {
        const std::size_t end = std::min(lines.size(), (number + 1) * portion);
        for (std::size_t i = number * portion; i < end; ++i) {
            const LineCopy& line = lines[i];
            ZrDbStubGraphics& graphics = *line.entity->graphics;
            graphics.segment = static_cast<std::int64_t>(room->put(i, segmentKey(line.entity), line.ends));
            noteLook(graphics, static_cast<int>(like->graphics->layer), false, false);
            index.put(first + i, line.entity, cvextoi(extentsOf(line.world)));
            extents[number].add(line.world.from);
            extents[number].add(line.world.to);
        }
    });
    ZrRfSubsData& state = outputState();
    state.previous = nullptr;
    bool isBeyond = false; // what the index covered: it grows, and all from there on need their new places
    for (std::size_t number = 0; number < extents.size(); ++number) {
        state.extents = extents[number];
        growSpace(state, false);
        // The threads computed index places from the old extents of the space. Once a portion lies
        // beyond them, it and all later ones are entered again; if the second of three does, the
        // first keeps its places.
        isBeyond |= !cvextoi(state.extents).isKnown();
        if (!isBeyond)
            continue;
        for (const LineCopy& line :
             lines.subspan(number * portion).first(std::min(portion, lines.size() - number * portion)))
            index.addDrawn(line.entity, extentsOf(line.world));
    }
    return true;
}

// Copies a piece of existing graphics into the object that is being drawn, so no segment is opened
// or closed for it here. The moved extents are added to that object, whose tailer later enters
// them in the index.
bool copyPart(ZrDbStub* entity, const std::vector<std::int64_t>& path, const xtstruc& extents,
              const ZrGeVector3d& way)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    const std::optional<Offsets> offsets = offsetsOf(extents, way);
    if (!display || !offsets ||
        !display->CloneAndOffsetSubsegment(0, static_cast<int>(path.size()), path.data(), segmentKey(entity),
                                           static_cast<int>(offsets->viewports.size()),
                                           offsets->viewports.data(), offsets->dx.data(), offsets->dy.data()))
        return false;
    growObjectExtents(offsets->moved.min, offsets->moved.max);
    outputState().hasSeveralLayers = true; // perhaps: nobody has looked at its parts
    return true;
}

void noteLayerOfPart(int layer)
{
    ZrRfSubsData& state = outputState();
    // At depth 0 the top layer still belongs to the object before, so there is nothing to compare
    // with.
    state.hasSeveralLayers |= state.depth > 0 && layer != state.topLayer;
}

// Sets the object's extents aside and begins with empty ones, so that soFar tells of the part
// alone. The destructor joins both again. Parts may be nested, as each keeps what was there before
// it, but they have to end in reverse order.
PartExtents::PartExtents()
    : m_around(std::make_unique<xtstruc>(std::exchange(outputState().extents, {}))),
      m_isEndlessAround(std::exchange(outputState().isEndless, false))
{
}

PartExtents::~PartExtents()
{
    ZrRfSubsData& state = outputState();
    if (!m_around->isEmpty()) {
        state.extents.add(m_around->min);
        state.extents.add(m_around->max);
    }
    state.isEndless |= m_isEndlessAround;
}

std::optional<xtstruc> PartExtents::soFar() const
{
    const ZrRfSubsData& state = outputState();
    return state.isEndless || state.extents.isEmpty() ? std::nullopt : std::optional(state.extents);
}

// Whether the object is one of those that are edited in place now, or nothing is.
static bool isInWorkSet(const ZrDbStub* entity)
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    const ZrDbObjectId current = globals ? globals->currentLongTransaction() : ZrDbObjectId();
    // Without an edit in place nothing is outside of it. The same answer is given below if the
    // transaction can't be had, so that objects aren't faded by mistake.
    if (current.isNull())
        return true;
    const ZrDbObjectPointer<ZrDbLongTransaction> transaction(current);
    return !transaction || transaction->workSetHas(const_cast<ZrDbStub*>(entity));
}

// Over the drawing there are no objects, only their marks and looks.
static void beginLoose(ZrRfSubsData& state, VHEADTAIL_VALUES kind, int layer, int colour, long long id)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    // Called before anything changes, so that it still finds the look of the part before.
    if (state.whenPartBegins)
        state.whenPartBegins();
    // Objects are counted here, not nested: the depth stays as it is, and vtailer returns at once
    // for loose output.
    if (hintOf(kind) != noSegment) {
        ++state.objectsBegun;
        if (!regenContext().traits().isInBlock())
            state.topLayer = layer;
    }
    if (kind != HeaderCode::Marker)
        setLook(state, layer, colour);
    else if (display && display->IsSegmentOpen(state.mode))
        display->AddSubentityMarker(state.mode, id);
}

void vheader(VHEADTAIL_VALUES kind, int layer, int colour, long long id)
{
    ZrRfSubsData& state = outputState();
    if (state.isLoose)
        return beginLoose(state, kind, layer, colour, id);
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display || kind == HeaderCode::Material || kind == HeaderCode::Mapper) // the flat picture has none
        return;
    if (kind == HeaderCode::Marker) {
        display->AddSubentityMarker(kMainMode, id);
        return;
    }
    const int hint = hintOf(kind);
    const bool isOutermost = state.depth == 0 && hint != noSegment;
    ZrDbStub* const entity = isOutermost ? entityOfKey(id) : nullptr;
    // All of this has to be set before setLook, which compares the layer with the top layer, asks
    // whether the object is on the sheet, and fades the colour if it is outside of the edit.
    if (isOutermost) {
        state.topLayer = layer;
        state.hasSeveralLayers = false;
        state.isOnSheet = entity && entity->vpVis();
        state.isOutsideOfEdit = !isInWorkSet(entity);
    }
    setLook(state, layer, colour);
    if (kind == HeaderCode::Layer)
        display->AddLayerChange(kMainMode, layer, visibilityOf(layer));
    else if (kind == HeaderCode::CopyEnd)
        display->ReinsertEntity(kMainMode);
    if (hint == noSegment)
        return;
    // The depth before counting decides: an entity in a container finds 1 and becomes a plain
    // nested segment with its id passed on as it is. The two tailers then count from 2 back to 0.
    if (state.depth++ == 0)
        openOutermost(state, kind, entity);
    else
        display->OpenSegment(id, kMainMode, layer, visibilityOf(layer), hint);
}

int vtailer(VHEADTAIL_VALUES kind)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    ZrRfSubsData& state = outputState();
    // A tailer without an open object does nothing, so the depth can't fall below 0, and Cancel
    // may be sent without knowing whether an object was begun.
    if (!display || state.isLoose || state.depth == 0)
        return 0;
    if (kind == HeaderCode::Cancel) {
        // Drops all open levels at once. closeOutermost is passed over, so record and index keep
        // what they said before, and the emptied extents make extentsOfDrawn return nothing for
        // this object.
        display->CancelEntityHierarchy(kMainMode);
        state.depth = 0;
        state.previous = std::exchange(state.entity, nullptr);
        state.extents = {};
    } else if (closes(kind)) {
        const Vrel::Segment segment = display->CloseSegment(kMainMode);
        if (--state.depth == 0)
            closeOutermost(state, segment);
    }
    return 0;
}
