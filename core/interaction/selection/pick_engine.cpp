/*
 * Finds the objects that a click, an area, a fence or a way means, mainly from the strokes kept
 * for the display. After begin has reset the state, pick, area and fence get candidates in drawing
 * order, test them stroke by stroke against a shape, ask the filter, add to found and finally
 * bring in groups; near relies on the kept segments instead. One iterator, vectors, is shared by
 * these steps: a test leaves it on the stroke that decided, and entry reads marker and nesting
 * there, so nothing may move it in between. Text boxes and faces help where no stroke is met.
 */
#include <cmath>
#include <map>
#include <memory>
#include <numeric>
#include <set>
#include <span>

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "display/display_queue.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "geometry/boxes.h"
#include "geometry/curves3d.h"
#include "graphics/masks.h"
#include "regeneration/draw_order.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/layer_colours.h"
#include "regeneration/LinesBehindFaces.h"
#include "regeneration/linetype_figures.h"
#include "regeneration/polygon_output.h"
#include "regeneration/seen_surfaces.h"
#include "regeneration/shown_objects.h"
#include "requests/meant_places.h"
#include "runtime/ZrRxClass.h"
#include "selected/document_selections.h"
#include "selection/private/BehindFaces.h"
#include "selection/private/query_search.h"
#include "selection/text_boxes.h"
#include "spaceviews/ShownFaces.h"
#include "spaceviews/SpaceLines.h"
#include "spaceviews/SpaceModel.h"
#include "variables/system_variables.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_names.h"
#include "viewports/ZrViewport.h"

namespace
{

// How the old stack calls the kinds of a path.
constexpr int containerOfVertices = -4, innermost = -4, attribute = -14;

elab_stack pathOf(const std::vector<ZorvVectorIterator::Level>& nesting)
{
    elab_stack path;
    // Levels at the end that hold just an object's own strokes are dropped, but the outermost
    // stays. So a nesting that isn't empty gives a path that isn't either, and entry can read its
    // last element.
    std::size_t depth = nesting.size();
    while (depth > 1 && nesting[depth - 1].hint == SegmentHints::OwnStrokes)
        --depth;
    for (std::size_t i = 0; i < depth; ++i) {
        const ZorvVectorIterator::Level& level = nesting[i];
        // The last level is named by its place in the path, not by its hint: a line in a reference
        // gives the reference's hint and then -4, an attribute there ends the path with -14.
        int type = level.hint == SegmentHints::OldPolyline ? containerOfVertices : level.hint;
        if (i + 1 == depth)
            type = level.hint == SegmentHints::Attribute ? attribute : innermost;
        path.entries.push_back({type, level.key, level.instance});
    }
    return path;
}

} // namespace

void ZrQueryEntity::Search::begin(int queryFlags, int rejectMask)
{
    // RecordsNesting wins where LeafOnly is given as well.
    flags = queryFlags & QueryFlag::RecordsNesting ? queryFlags & ~QueryFlag::LeafOnly : queryFlags;
    // Looking through viewports means objects of the other space, so the bit that refuses them is
    // taken out.
    mask = flags & QueryFlag::ThroughViewports ? rejectMask & ~RejectBit::OtherSpace : rejectMask;
    groups = 0;
    hasPassedNewer = hasPassedHidden = false;
    hasGivenUp = false;
    through.clear();
    masked = {};
    found.wipe(false);
    selector.reset();
    // Stands for no class yet, so that hasTextGaps looks up the class of the first object it gets.
    kindBefore = ~0u;
    // Emptied rather than set to false: holdsLineWithLetters finds the answer when it first needs
    // it and keeps it for this search.
    hasLettersOnLines.reset();
    vectors.setTakesGaps(getSysVarInt(L"LTGAPSELECTION"));
    takesTextGaps = getSysVarInt(L"TEXTGAPSELECTION");
}

bool ZrQueryEntity::Search::givesUp()
{
    // Once the search is outdated, the answer stays true until the next begin and isOutdated isn't
    // asked again. What was found is dropped at that moment, so loops that ask this return at
    // once. Without isOutdated a search runs to its end.
    if (isOutdated && !hasGivenUp && isOutdated()) {
        hasGivenUp = true;
        found.wipe(false);
    }
    return hasGivenUp;
}

bool ZrQueryEntity::Search::passes(ZrDbObjectId entity, LNSEL_TYP type)
{
    return rejects.chkreject(mask | RejectBit::Count, entity, type);
}

// May name one object that candidates has to leave out. While it is null, the comparison there is
// with a null id, which no entity has.
ZrDbObjectId (*growingObject)() = nullptr;

ZrDbObjectId spaceOf(const SelectionView& view)
{
    return view.viewport().isPaperspace() ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
}

void followDrawing()
{
    // Comes before segments are asked for, so that objects whose graphics are still queued can be
    // found, too.
    generateQueuedGraphics(true);
    followChangedFaces();
}

std::vector<ZrQueryEntity::Search::Candidate>
ZrQueryEntity::Search::candidates(const SelectionView& view, const apbox& box, const Places& border) const
{
    std::vector<Candidate> candidates;
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display || !curDwg)
        return candidates;
    followDrawing();
    const LogicalWindow window{box.xmin, box.ymin, box.xmax, box.ymax};
    const std::vector<KeptSegment> kept =
        segmentsIn(*display, view.viewport().index(), window, view.pixelAround(border));
    candidates.reserve(kept.size());
    const ZrDbObjectId growing = growingObject ? growingObject() : ZrDbObjectId();
    for (std::size_t i = 0; i < kept.size(); ++i) {
        // Entities are fetched 16 places before the loop needs them; the test below keeps this
        // look ahead within the list.
        constexpr std::size_t ahead = 16;
        if (i + ahead < kept.size())
            fetchEntity(kept[i + ahead].key);
        // A key may lead to no entity any more, or to an erased one. The order of the segments is
        // kept, as pickAmong takes the end of the list for the top.
        if (ZrDbStub* const entity = entityOfKey(kept[i].key);
            entity && !entity->isErased() && growing != ZrDbObjectId(entity))
            candidates.push_back(
                {entity, kept[i].segment, kept[i].isInside, kept[i].isAtBorder, kept[i].isAround});
    }
    return candidates;
}

namespace
{

// Where the line of sight meets the text.
bool isHiddenByFaces(const ZrViewport& viewport, std::span<const ZrGePoint3d> corners,
                     const SelectorPoint& sight)
{
    if (!showsNothingBehindFaces(viewport) || !hidesTexts(viewport))
        return false;
    // Three corners give the plane of the text. If the line of sight runs along that plane, they
    // don't meet and the text counts as not hidden.
    ZrGePoint3d place;
    return ZrGeLine3d(sight.point, sight.direction)
               .intersectWith(ZrGePlane(corners[0], corners[1], corners[2]), place) &&
           isBehindFace(viewport, place);
}

// `click`: null where those behind faces count, too.
std::vector<svector> boxesOfText(const SelectionView& view, ZrDbStub* entity, const apbox& around,
                                 const SelectorPoint* click)
{
    // Asking the class first spares opening objects that can have no text.
    if (!canHaveTexts(ZrDbObjectId(entity).objectClass()))
        return {};
    const ZrDbObjectPointer<ZrDbEntity> open(entity);
    if (!open || !isSwitchedOn(view.viewport(), *open))
        return {};
    const ZrArray<ZrGePoint3d> corners =
        textBoxesOf(*open, view.inWorld(std::midpoint(around.xmin, around.xmax),
                                        std::midpoint(around.ymin, around.ymax)));
    std::vector<svector> edges;
    constexpr int cornersOfBox = 4;
    // Four corners make a box: eight give boxes at 0 and 4, and a rest of fewer than four is left
    // out.
    for (int first = 0; first + cornersOfBox <= corners.length(); first += cornersOfBox) {
        const std::span<const ZrGePoint3d> ownCorners(&corners[first], cornersOfBox);
        if (click && isHiddenByFaces(view.viewport(), ownCorners, *click))
            continue;
        std::vector<ZrGePoint2d> seen;
        for (const ZrGePoint3d& place : outlineInDepth(ownCorners, view.viewport().projection()))
            seen.emplace_back(place.x, place.y);
        const std::vector<svector> box = view.edges(seen, true);
        edges.insert(edges.end(), box.begin(), box.end());
    }
    const auto isHidden = [&](const svector& edge) { return view.withinOutline(edge).empty(); };
    // A viewport's outline drops the boxes only if no edge of any of them lies within it. If one
    // shows, all edges are returned uncut, so that they still enclose their areas.
    if (view.hasOutline() && std::ranges::all_of(edges, isHidden))
        edges.clear();
    return edges;
}

} // namespace

// Of patterned areas the lines there count, and windows hold all or nothing of them, wherever the view lies.
void ZrQueryEntity::Search::lookFor(const Shape& shape)
{
    // Set before vectors.start, since it governs which strokes of patterns the iterator gives.
    if (shape.takesWhole())
        vectors.setOutlinesOfPatterns();
    else
        vectors.setPatternsNear({shape.box.xmin, shape.box.ymin, shape.box.xmax, shape.box.ymax},
                                shape.place().x, shape.place().y);
}

bool ZrQueryEntity::Search::hasTextGaps(ZrDbStub* entity)
{
    if (!takesTextGaps)
        return false;
    const std::uint32_t kind = entity->actual()->classIndex;
    // The exchange stores the new kind and returns the one before, so the class is looked up just
    // where the kind changes: for line, line, text that is twice.
    if (std::exchange(kindBefore, kind) != kind) {
        const ZrRxClass* const own = ZrDbObjectId(entity).objectClass();
        isText = own && (own->isDerivedFrom(ZrDbText::desc()) || own->isDerivedFrom(ZrDbMText::desc()));
    }
    return isText;
}

bool ZrQueryEntity::Search::meets(const SelectionView& view, ZrDbStub* entity, Shape& shape)
{
    return meets(view, Candidate{entity, segmentOf(entity)}, shape);
}

// Where a round viewport shows nothing, nothing is crossed. Windows hold what is seen at least in part.
static Verdict testShown(const SelectionView& view, const svector& stroke, Shape& shape, bool& isSeen)
{
    // With no outline everything is shown, and isSeen stays as it came; the callers start it as
    // true in that case.
    if (!view.hasOutline())
        return shape.test(stroke);
    // A shape that takes the whole object has to judge the full stroke, also what the outline
    // hides; it merely notes whether some of the object shows. Other shapes are given the shown
    // pieces alone.
    if (shape.takesWhole()) {
        isSeen = isSeen || !view.withinOutline(stroke).empty();
        return shape.test(stroke);
    }
    if (!crosses(shape.box, stroke))
        return Verdict::GoOn;
    isSeen = true;
    for (const svector& part : view.withinOutline(stroke))
        if (const Verdict verdict = shape.test(part); verdict != Verdict::GoOn)
            return verdict;
    return Verdict::GoOn;
}

// Letters and signs of a linetype stand out of the line that users mean by a window.
bool ZrQueryEntity::Search::holdsLineWithLetters(const SelectionView& view, const Candidate& candidate,
                                                 Shape& shape)
{
    if (!shape.takesWhole())
        return false;
    // Worked out once for a search, as it concerns the whole drawing and not this candidate.
    if (!hasLettersOnLines)
        hasLettersOnLines = hasLinetypeWithFigures(*curDwg);
    if (!*hasLettersOnLines || !isLineWithFigures(candidate.entity))
        return false;
    // The iterator serves later candidates as well, so the user's setting must come back on every
    // way out of here, also on the early return.
    const ZrScopeGuard putBack([&] { vectors.setTakesGaps(getSysVarInt(L"LTGAPSELECTION")); });
    vectors.setTakesGaps(true);
    vectors.start(*ZrDisplay::curDisplay(), candidate.segment, view.viewport().index());
    shape.begin();
    // The strokes are read a second time with the gaps filled. Only the undashed path and the
    // edges of wide dashes are tested, so a letter that stands out of the window no longer refuses
    // the line.
    bool isSeen = !view.hasOutline();
    for (; !vectors.atEnd(); vectors.next()) {
        const LogicalVector& v = vectors.segment();
        const bool isLine = vectors.isUndashedPath() || vectors.isEdgeOfArea(); // the latter of wide dashes
        if (isLine && testShown(view, {v.x1, v.y1, v.x2, v.y2}, shape, isSeen) != Verdict::GoOn)
            return false;
    }
    // It isn't enough that no stroke objected: something must be seen, and the shape must accept
    // what it has gathered.
    return isSeen && shape.takesWhatRemains();
}

Verdict ZrQueryEntity::Search::goToDecidingStroke(const SelectionView& view, Shape& shape, bool& isSeen)
{
    // Reading starts from where vectors stands and ends on the stroke that decides, so marker and
    // nesting there belong to the hit. GoOn means that the strokes ran out.
    std::vector<svector> border; // of what is painted, with the islands in it
    const auto isEdge = [&] {
        // Edges of letters make an area of their own only while text gaps are off. With them on,
        // boxesOfText stands for the text with all between its letters.
        return vectors.isEdgeOfArea() || (!takesTextGaps && vectors.isEdgeOfLetter());
    };
    const auto isComplete = [&] {
        return vectors.completesPaint() || (!takesTextGaps && vectors.completesLetters());
    };
    for (; !vectors.atEnd(); vectors.next()) {
        const LogicalVector& v = vectors.segment();
        const svector stroke{v.x1, v.y1, v.x2, v.y2};
        // A stroke from (5, 5) to (5, 5) is a point. EdgesOnly skips those, PointsOnly skips the
        // strokes with a length.
        const bool isPoint = v.x1 == v.x2 && v.y1 == v.y2;
        if (flags & (isPoint ? QueryFlag::EdgesOnly : QueryFlag::PointsOnly) ||
            (!shape.takesAreas() && vectors.isEdgeOfArea()))
            continue;
        if (const Verdict verdict = testShown(view, stroke, shape, isSeen); verdict != Verdict::GoOn)
            return verdict;
        if (isEdge())
            border.push_back(stroke);
        // A small box in the middle of a large filled square crosses none of its edges. So the
        // edges are gathered until the area is complete, and then the box is tested against all of
        // them, with islands, at once.
        if (isComplete() && shape.liesIn(border))
            return Verdict::Take;
        // The next area has to start with an empty border, else edges of two areas would be judged
        // as one.
        if (isComplete() || !isEdge())
            border.clear();
    }
    return Verdict::GoOn;
}

bool ZrQueryEntity::Search::meets(const SelectionView& view, const Candidate& candidate, Shape& shape)
{
    ZrDbStub* const entity = candidate.entity;
    // The shape gathers what it sees over many strokes, so it has to forget the candidate before.
    shape.begin();
    lookFor(shape);
    vectors.start(*ZrDisplay::curDisplay(), candidate.segment, view.viewport().index());
    // A mask covers the first strokes of this one segment, as leaveOutMasked has noted; reading
    // starts behind them.
    if (candidate.segment == masked.segment)
        vectors.passTo(masked.end);
    if (vectors.atEnd()) // its layer is off, or it is hidden in another way
        return false;
    // The box of a text is asked before its strokes. For a shape that takes the whole its answer
    // is final either way; for the others a miss leads on to the strokes.
    if (hasTextGaps(entity))
        if (const std::vector<svector> box = boxesOfText(view, entity, shape.box, clickOnSeen());
            !box.empty()) {
            if (const bool isTaken = shape.takesArea(box); isTaken || shape.takesWhole())
                return isTaken;
            shape.begin(); // a line below the letters, or what they stand on, reaches beyond
        }
    bool isSeen = !view.hasOutline();
    // A refusal isn't final for a window: lines with letters get their second reading. Take needs
    // none.
    if (const Verdict verdict = goToDecidingStroke(view, shape, isSeen); verdict != Verdict::GoOn)
        return verdict == Verdict::Take || holdsLineWithLetters(view, candidate, shape);
    // No stroke has decided. The shape may still accept all it has seen, or meet the box of a text
    // within the object, but neither counts where the outline shows nothing of it.
    return isSeen && (shape.takesWhatRemains() || takesTextsOf(view, entity, shape));
}

// Also where it has no stroke.
bool ZrQueryEntity::Search::takesTextsOf(const SelectionView& view, ZrDbStub* entity, Shape& shape)
{
    if (!takesTextGaps)
        return false;
    const std::vector<svector> box = boxesOfText(view, entity, shape.box, clickOnSeen());
    return !box.empty() && shape.takesArea(box);
}

bool ZrQueryEntity::Search::meets(const SelectionView& view, const Candidate& candidate, Shape& shape,
                                  const BehindFaces& hidden, bool crosses)
{
    ZrDbStub* const entity = candidate.entity;
    if (!hidden.areAny()) {
        // A candidate that lies inside may be taken without reading its strokes if the shape
        // allows that. Not so with texts, whose boxes count, nor under an outline, which may hide
        // the object.
        if (!candidate.isInside || !shape.takesInside() || hasTextGaps(entity) || view.hasOutline())
            return meets(view, candidate, shape);
        // Otherwise the iterator would stay on strokes of an earlier object, and entry would give
        // this one their marker.
        vectors.leave(); // nobody has to read them
        return true;
    }
    // A crossing needs one hit, be it a shown line, something behind faces or a text. A window
    // needs all: the lines, where this viewport shows them, and what is hidden. Where it doesn't
    // show them, isTaken and isWanted are both false and thus equal, and hidden.take decides
    // alone.
    const bool isWanted = crosses || showsLinesOf(view.viewport(), entity),
               isTaken = isWanted && meets(view, candidate, shape);
    if (crosses)
        return isTaken || hidden.take(entity, shape, crosses) || takesTextsOf(view, entity, shape);
    return isTaken == isWanted && hidden.take(entity, shape, crosses);
}

// Between the letters of a symbol that text is meant, as on them.
void ZrQueryEntity::Search::goToTextOf(ZrDbObjectId entity)
{
    // Without a click there is no single place to ask for, so the id stays null, nothing is opened
    // and the function ends below.
    const ZrDbObjectPointer<ZrDbBlockReference> reference(
        selector && selector->type() == Selector::PickPoint ? entity : ZrDbObjectId());
    const ZrDbAttribute* const text =
        reference ? ::attributeAt(*reference, selector->points[0].point) : nullptr;
    if (!text)
        return;
    vectors.start(*ZrDisplay::curDisplay(), segmentOf(entity), GetCurVP()->index());
    const auto isThere = [&] {
        const std::vector<ZorvVectorIterator::Level>& nesting = vectors.nesting();
        return nesting.size() > 1 && nesting[1].key == segmentKey(text->objectId());
    };
    // Nested objects other than the text are skipped whole, strokes of the reference itself one by
    // one. If the text has no stroke, the iterator ends and entry names no inner object.
    while (!vectors.atEnd() && !isThere())
        vectors.nesting().size() > 1 ? vectors.nextEntity() : vectors.next();
}

ent_id ZrQueryEntity::Search::entry(ZrDbObjectId entity)
{
    // A hit on a text box alone leaves the iterator at its end, so the attribute under the click
    // is looked for first.
    if (wantsInner() && vectors.atEnd())
        goToTextOf(entity);
    ent_id entry(entity, selector);
    entry.leaf = entity;
    // At the end of the strokes there is nothing to tell a marker from: it is 0, and the leaf
    // stays the entity itself.
    entry.marker = vectors.atEnd() ? 0 : vectors.marker();
    if (wantsInner() && !vectors.atEnd()) {
        const elab_stack path = pathOf(vectors.nesting());
        entry.leaf = entityOfKey(path.entries.back().address);
        entry.selector = Selector::set_leaf(selector, path, flags & QueryFlag::LeafOnly);
    }
    return entry;
}

ent_id ZrQueryEntity::Search::entry(const SpaceModel::Owner& face)
{
    ent_id entry = wholeInSpace(face.entity);
    if (!wantsInner() || face.inner.empty())
        return entry;
    // A face has no stroke with a nesting, so the path is made from the ids that come with it.
    // Three ids give Insert, Insert and innermost; the last is the leaf.
    elab_stack path;
    for (const ZrDbObjectId id : face.inner)
        path.entries.push_back(
            {id == face.inner.back() ? innermost : SegmentHints::Insert, segmentKey(id), 0});
    entry.leaf = face.inner.back();
    entry.selector = Selector::set_leaf(selector, path, flags & QueryFlag::LeafOnly);
    return entry;
}

void ZrQueryEntity::Search::take(const ent_id& entry)
{
    // Null entries are passed over here, so callers may hand on a part or face that wasn't found.
    if (!entry.entity.isNull() && (flags & QueryFlag::AllowsDuplicates || found.find(entry) < 0))
        found.grow(entry);
}

// Bit 1 brings groups and bit 2 boundaries of hatches, so 3 brings both. The flags listed as
// single ask for one object or its inside and switch off either.
static bool comesAlong(int flags, int what) // PICKSTYLE
{
    constexpr int single =
        QueryFlag::WithoutGroups | QueryFlag::RecordsNesting | QueryFlag::LeafOnly | QueryFlag::Parts;
    return !(flags & single) && getSysVarInt(L"PICKSTYLE") & what;
}

bool ZrQueryEntity::Search::wantsGroups() const
{
    constexpr int wholeGroups = 1;
    return comesAlong(flags, wholeGroups);
}

// Who thaws a layer again would miss what had been erased or moved with a group. A group may also reach from
// a sheet to the model.
bool ZrQueryEntity::Search::staysOut(ZrDbObjectId member)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(member);
    const ZrViewport* const viewport = GetCurVP();
    // The pointer itself is the answer. An object that can't be opened gives false and is left to
    // the filter; one that opens but belongs to another space gives true and stays out.
    if (!entity || entity->ownerId() != workedSpaceId())
        return entity;
    // Of the reasons for being unseen just the frozen layer counts: a member hidden in another way
    // still comes along. Without a current viewport none is held back.
    return viewport && whyUnseen(*viewport, *entity) == Unseen::LayerFrozen;
}

bool ZrQueryEntity::Search::comesWithGroup(ZrDbObjectId member)
{
    return !staysOut(member) && passes(member, LNSEL_GROUP);
}

void ZrQueryEntity::Search::forEachBoundary(const VisitCompanion& visit)
{
    constexpr int withBoundaries = 2;
    if (!comesAlong(flags, withBoundaries))
        return;
    const auto record = std::make_shared<Selector>(Selector::Hatch);
    // Counted before the first visit, since visit may add to found. Boundaries that come in this
    // way aren't asked for boundaries of their own.
    const int picked = found.node_count();
    for (int place = 0; place < picked; ++place) {
        const ZrDbObjectPointer<ZrDbHatch> hatch(found.at(place).entity);
        ZrDbObjectIdArray boundary;
        // For other objects, and for hatches that aren't associative, the list stays empty.
        if (hatch && hatch->associative())
            hatch->getAssocObjIds(boundary);
        for (const ZrDbObjectId id : boundary)
            if (!id.isErased() && found.find(id) < 0)
                visit(id, record);
    }
}

void ZrQueryEntity::Search::forEachMember(const VisitCompanion& visit)
{
    if (!wantsGroups())
        return;
    const auto record = std::make_shared<Selector>(Selector::Group);
    // Fixed before the visits, as in forEachBoundary, so members just added don't bring further
    // groups.
    const int picked = found.node_count();
    std::set<ZrDbObjectId> known;
    ZrDbObjectIdArray groupsOfEntity, members;
    for (int place = 0; place < picked; ++place) {
        const ZrDbStub* const stub = found.at(place).entity;
        if (!stub->has(ZrDbStubFlag::HasReactors)) // groups are among them
            continue;
        const ZrDbObjectPointer<ZrDbEntity> entity(found.at(place).entity);
        entityToGroups(entity, groupsOfEntity, true);
        for (const ZrDbObjectId id : groupsOfEntity) {
            // Insertion succeeds the first time alone. Two picked members of one group thus lead
            // to one round through its members, and the second time a null id is opened.
            const ZrDbObjectPointer<ZrDbGroup> group(known.insert(id).second ? id : ZrDbObjectId());
            if (!group)
                continue; // known already, or a program is changing it
            group->allEntityIds(members);
            for (const ZrDbObjectId member : members)
                if (found.find(member) < 0)
                    visit(member, record);
        }
    }
    // Groups that couldn't be opened count as well, since their ids are in the set.
    groups = static_cast<int>(known.size());
}

void ZrQueryEntity::Search::addGroups()
{
    const auto add = [this](ZrDbObjectId id, const SelectorPtr& record) {
        if (comesWithGroup(id))
            found.grow(ent_id(id, record));
    };
    // Boundaries go first, so that forEachMember finds them in found and brings their groups, too.
    forEachBoundary(add);
    forEachMember(add);
}

void ZrQueryEntity::Search::countGroups()
{
    // The visits do nothing; what matters is the number that forEachMember leaves in groups.
    forEachMember([](ZrDbObjectId, const SelectorPtr&) {});
}

// How near to the viewer a line of the object comes in the box.
static double nearestIn(const apbox& box, ZrViewport& viewport, ZrDbStub* entity)
{
    const ZrDbObjectPointer<ZrDbEntity> open(entity);
    const auto draw = [&](ZrGiContextImp& context) {
        if (open)
            context.draw(open.object());
    };
    // Objects without a line in the box keep this value and count as farthest from the viewer.
    double nearest = -HUGE_VAL;
    for (const SpaceLine& line : linesOfCopies(viewport, kDragMode, draw)) {
        const ZrGePoint3d from = viewport.cvwtd(line.from), to = viewport.cvwtd(line.to);
        const ZrPoint<int> a = viewport.cvdtsc({from.x, from.y}), b = viewport.cvdtsc({to.x, to.y});
        const auto fromStart = [&a](double x, double y) { return std::hypot(x - a.x, y - a.y); };
        const double length = fromStart(b.x, b.y);
        svector met;
        if (!crosses(box, {a.x, a.y, b.x, b.y}, &met))
            continue;
        // The share of the line, as seen, up to where the box meets it. A line from depth 2 to
        // depth 6 that is met after a quarter of its length counts with 3. Seen end-on it has no
        // length, and its start counts.
        const double share = length > 0 ? fromStart(met.x1, met.y1) / length : 0;
        nearest = std::max(nearest, from.z + (to.z - from.z) * share);
    }
    return nearest;
}

void ZrQueryEntity::Search::bringForwardHinted(std::vector<ZrDbStub*>& under) const
{
    const auto hinted = hint.isNull() ? under.end()
                                      : std::ranges::find(under, hint.top(),
                                                          [](ZrDbStub* each) { return ZrDbObjectId(each); });
    // The end of the list is the top. Only the hinted object changes its place among the others:
    // A, H, B, C becomes A, B, C, H.
    if (hinted != under.end())
        std::rotate(hinted, hinted + 1, under.end());
}

// Numbers with a height mean what reaches it, whatever is seen in front.
void ZrQueryEntity::Search::bringForwardTyped(std::vector<ZrDbStub*>& under) const
{
    if (!typedAt || !isHeightTyped() || under.size() < 2)
        return;
    const ZrGePoint3d place = inWorld(*typedAt);
    // What does not reach the place goes to the front, which leaves the rest at the end and so on
    // top. Objects that can't be opened or have no extents go to the front, too. Boxes are widened
    // by shownStep, so that a place just beyond still counts.
    std::ranges::stable_partition(under, [&](ZrDbStub* each) {
        const ZrDbObjectPointer<ZrDbEntity> entity{ZrDbObjectId(each)};
        ZrDbExtents box;
        return !entity || entity->getGeomExtents(box) != Zorv::eOk ||
               !ZrGeBoundBlock3d(box.box()).swell(shownStep()).contains(place);
    });
}

void ZrQueryEntity::Search::sortByDepth(const SelectionView& view, const apbox& box,
                                        std::vector<ZrDbStub*>& under) const
{
    constexpr std::size_t most = 50; // else the user would wait
    auto& viewport = const_cast<ZrViewport&>(view.viewport());
    // In all these cases the drawing order stays as it was.
    if (under.size() < 2 || under.size() > most || chosenShadeMode(viewport) == ShadeMode::Flat2d ||
        !getSysVarInt(L"3DSELECTIONMODE"))
        return;
    // The lines are generated anew for this view, so it has to be the current one and the only one
    // in the list while that goes on.
    const OverrideCurrentVp current(&viewport);
    const GenerationListScope alone(std::vector{&viewport});
    std::map<const ZrDbStub*, double> depths;
    // The depths are found before sorting: nearestIn draws the object, and a sort would ask for it
    // many times.
    for (ZrDbStub* const each : under)
        depths[each] = nearestIn(box, viewport, each);
    // Depth grows toward the viewer, so the nearest object comes last, where pickAmong begins.
    // Equal depths keep their drawing order.
    std::ranges::stable_sort(under, {}, [&](const ZrDbStub* each) { return depths.at(each); });
}

// Where a viewport shows faces, a click into one means its object; round bodies end in no line of theirs.
SpaceModel::Owner ZrQueryEntity::Search::ownerOfFace(const SelectionView& view, const apbox& box) const
{
    const ZrViewport& viewport = view.viewport();
    const SpaceModel* const model = viewport.regenMarks().model.get();
    const ShownFaces* const faces = viewport.regenMarks().faces.get();
    if (!model || !faces) // it may be left from another visual style
        return {};
    const int x = std::midpoint(box.xmin, box.xmax), y = std::midpoint(box.ymin, box.ymax);
    // The middle goes first, so it wins where several faces lie under the box. The corners help a
    // click that just misses an edge. A place whose owner is missing or erased leads on to the
    // next.
    for (const ZrPoint<int>& place : {ZrPoint<int>{x, y},
                                      {box.xmin, box.ymin},
                                      {box.xmax, box.ymin},
                                      {box.xmax, box.ymax},
                                      {box.xmin, box.ymax}}) {
        const ZrGePoint2d seen = viewport.scale().display(place);
        if (!faces->depthAt(seen)) // to look at all faces takes longer
            continue;
        SpaceModel::Owner owner = model->seenAt(viewport.projection(), seen);
        if (owner.entity && !owner.entity->isErased())
            return owner;
    }
    return {};
}

// Numbers name a face on which they lie, whatever hides it.
SpaceModel::Owner ZrQueryEntity::Search::ownerOfFaceAt(const SelectionView& view,
                                                       const LocalPoint& typed) const
{
    const ZrViewport& viewport = view.viewport();
    const SpaceModel* const model = viewport.regenMarks().model.get();
    if (!model || !viewport.regenMarks().faces)
        return {};
    const ZrGePoint3d place = viewport.projection().toDisplay(inWorld(typed));
    // This asks with a place in space instead of a line of sight, so a face behind others can
    // answer.
    SpaceModel::Owner owner = model->touchedAt(viewport.projection(), place, shownStep());
    return owner.entity && !owner.entity->isErased() ? owner : SpaceModel::Owner();
}

// What is clicked is what is meant, and nothing behind it.
bool ZrQueryEntity::Search::isBehindOthers(const SelectionView& view, ZrDbStub* entity,
                                           const apbox& box) const
{
    const ZrDbStub* const owner = ownerOfFace(view, box).entity;
    // With no face there, or a face of the object itself, nothing covers it.
    if (!owner || owner == entity)
        return false;
    // Needs the record of a click, as the line of sight comes from its first point.
    const SelectorPoint& sight = selector->points[0];
    const ZrDbObjectPointer<ZrDbEntity> open(entity);
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    if (!open || open->getPlane(plane, planarity) != Zorv::eOk || planarity != ZrDb::kPlanar)
        return true; // solids show a face wherever they are met
    ZrGePoint3d place;
    // For flat objects the place where the sight meets their plane is compared with the faces. A
    // sight along the plane meets nothing, and the object doesn't count as behind.
    return ZrGeLine3d(sight.point, sight.direction).intersectWith(plane, place) &&
           isBehindFace(view.viewport(), place);
}

// What is selected stands out through what covers it.
bool ZrQueryEntity::Search::meansSeen() const
{
    // Holds where there is a selection and the pick doesn't add to it.
    const bool isDeselecting = selected && !adds;
    return !typedAt && !isDeselecting && !(flags & QueryFlag::AllUnderTheBox);
}

const SelectorPoint* ZrQueryEntity::Search::clickOnSeen() const
{
    const bool isClick = selector && selector->type() == Selector::PickPoint;
    // Null tells boxesOfText to count hidden texts, too. Otherwise the pointer leads into
    // selector, so it is good only until that is replaced.
    return isClick && meansSeen() ? &selector->points[0] : nullptr;
}

// What a mask covers isn't seen, and who clicks there means nothing below it.
void ZrQueryEntity::Search::leaveOutMasked(const SelectionView& view, const apbox& box,
                                           std::vector<Candidate>& met)
{
    // Cleared before the early return, else meets would skip strokes by the mask of a pick before.
    masked = {};
    if (met.empty() || !meansSeen() || chosenShadeMode(view.viewport()) > ShadeMode::Wireframe)
        return;
    const auto inBackground = [](const Candidate&) { return MaskColour::Background; }; // others are picked
    const Masked hidden = maskedOf(met, *ZrDisplay::curDisplay(), view.viewport().index(),
                                   {box.xmin, box.ymin, box.xmax, box.ymax}, inBackground);
    // Segments that are covered whole stand at the front, since they were drawn first. If
    // hidden.segments is 2 of 5, the third becomes the front one, and meets reads it from
    // hidden.end on. At least one has to remain, as front is read next.
    met.erase(met.begin(), met.begin() + static_cast<std::ptrdiff_t>(hidden.segments));
    masked = {met.front().segment, hidden.end};
}

void ZrQueryEntity::Search::pick(const SelectionView& view, const ZrGePoint2d& place, const apbox& box)
{
    std::vector<Candidate> met = candidates(view, box);
    leaveOutMasked(view, box, met);
    std::vector<ZrDbStub*> under(met.begin(), met.end());
    // Each step moves its choice to the end and so outranks the one before: depth first, then the
    // typed height, then the hint.
    sortByDepth(view, box, under);
    bringForwardTyped(under);
    bringForwardHinted(under);
    const bool takesAll = flags & QueryFlag::AllUnderTheBox;
    CrossingBox shape;
    shape.box = box;
    CrossingLines there; // numbers mean the line that runs just there, else what fills the area
    // Typed numbers first try the small area just round the place. The whole box counts if nothing
    // is met in it.
    const bool isThere =
        typedAt && !takesAll && view.exactArea(place, place, there.box) && pickAmong(view, there, under);
    // Faces are asked only if no object was met. One that was met but refused counts as met, so
    // the face behind it isn't taken in its stead.
    if (!isThere && !pickAmong(view, shape, under))
        pickFace(view, box);
    addGroups();
}

// The last one drawn lies on top. One that the command refuses hides what lies below.
bool ZrQueryEntity::Search::pickAmong(const SelectionView& view, CrossingBox& shape,
                                      const std::vector<ZrDbStub*>& under)
{
    const bool takesAll = flags & QueryFlag::AllUnderTheBox;
    // A part that the typed numbers name settles the pick, even if the filter refuses it.
    if (const ent_id part = takesAll ? ent_id() : partTyped(under); !part.entity.isNull()) {
        if (passes(part.entity, LNSEL_PICK))
            take(part);
        return true;
    }
    const auto partOf = [&](ZrDbStub* entity, const ent_id& hit) {
        const ent_id met = hit.hasParts() ? hit : partsMet(view, hit, shape);
        return met.entity.isNull() ? metInSpace(view, entity, shape.box)
                                   : met; // no part owns a line on a face
    };
    bool isAnyMet = false;
    // Runs from the top down, so with AllUnderTheBox the topmost object comes first in found.
    for (auto each = under.rbegin(); each != under.rend(); ++each) {
        if (givesUp())
            return false;
        ZrDbStub* const entity = *each;
        const bool isMet = meets(view, entity, shape);
        if (isMet && !typedAt && vectors.isOnlyHighlighted() && isOnEdge(view.viewport(), entity))
            continue;
        // Has to come before entry, which takes the inner object from where the iterator stands.
        if (isMet && wantsInner())
            goToInnerOnTop(view, entity, shape);
        const ent_id hit = isMet ? entry(entity) : metInSpace(view, entity, shape.box);
        if (hit.entity.isNull())
            continue;
        isAnyMet = true;
        if (passes(entity, LNSEL_PICK))
            take(partOf(entity, hit));
        if (!takesAll)
            break;
    }
    return isAnyMet;
}

void ZrQueryEntity::Search::pickFace(const SelectionView& view, const apbox& box)
{
    SpaceModel::Owner face;
    if (typedAt && isHeightTyped())
        face = ownerOfFaceAt(view, *typedAt);
    // Also serves typed places whose height lies on no face.
    if (!face.entity)
        face = ownerOfFace(view, box);
    if (face.entity && !takesParts(face.entity) && passes(face.entity, LNSEL_PICK))
        take(entry(face));
}

// Objects that a reference shows lie on each other like those outside.
void ZrQueryEntity::Search::goToInnerOnTop(const SelectionView& view, ZrDbStub* entity, Shape& shape)
{
    if (vectors.atEnd())
        return;
    // Needed for the call alone; its value isn't used.
    bool isSeen = true;
    // The iterator stands on the first stroke met, while the last one met belongs to the inner
    // object on top. With hits at 3, 8 and 20, top becomes 20. By then the reading has gone past
    // it, so the strokes are started anew and passed up to 20.
    int top = vectors.count();
    for (vectors.next(); goToDecidingStroke(view, shape, isSeen) == Verdict::Take; vectors.next())
        top = vectors.count();
    vectors.start(*ZrDisplay::curDisplay(), segmentOf(entity), view.viewport().index());
    while (!vectors.atEnd() && vectors.count() < top)
        vectors.next();
}

// What faces hide lies in the area as well.
void ZrQueryEntity::Search::addHidden(const SelectionView& view, const BehindFaces& hidden, const apbox& box,
                                      std::vector<Candidate>& under)
{
    std::vector<ZrDbStub*> all(under.begin(), under.end());
    hidden.addMissing(all, box);
    // Nothing came in, so the candidates keep their isInside marks, which can spare reading them.
    if (all.size() == under.size())
        return;
    // Added objects must take their places in the drawing order. The list is then rebuilt from
    // entity and segment alone, without the earlier marks.
    sortByDrawOrder(spaceOf(view), all);
    under.clear();
    for (ZrDbStub* const each : all)
        under.push_back({each, segmentOf(each)});
}

void ZrQueryEntity::Search::area(const SelectionView& view, Shape& shape, LNSEL_TYP type)
{
    const bool crosses = type == LNSEL_CROSSING || type == LNSEL_CPOLYGON,
               wantsHiddenParts = flags & QueryFlag::Parts && !isOutdated && !getSysVarInt(L"CULLINGOBJ") &&
                                  &view.viewport() == GetCurVP();
    const auto lines = wantsHiddenParts ? std::make_unique<LinesBehindFaces>() : nullptr;
    Places border;
    if (crosses && flags & QueryFlag::Exact) {
        // The outline is closed by repeating its first corner: A, B, C becomes A, B, C, A. It must
        // have a corner, therefore.
        border = selector->outline;
        border.push_back(border.front());
    }
    std::vector<Candidate> under = candidates(view, shape.box, border);
    const BehindFaces hidden(view);
    if (hidden.areAny())
        addHidden(view, hidden, shape.box, under);
    // If found is empty at the start, no entry can be there twice, and looking each one up can be
    // spared.
    const bool areAllNew = found.is_empty(); // each comes once
    found.reserve(static_cast<int>(under.size()));
    const auto soon = [&](std::size_t place) { // 0: nobody has to read it
        const bool isRead = place < under.size() && !(under[place].isInside && shape.takesInside());
        return isRead ? under[place].segment : 0;
    };
    for (std::size_t i = 0; i < under.size(); ++i) {
        if (givesUp())
            return;
        constexpr std::size_t step = 8;
        // Strokes are fetched 24, 16 and 8 candidates ahead of the one being tested. Places past
        // the end, and candidates that are taken unread, give 0.
        fetchSegments(*ZrDisplay::curDisplay(), soon(i + 3 * step), soon(i + 2 * step), soon(i + step));
        const Candidate& candidate = under[i];
        ZrDbStub* const entity = candidate.entity;
        // Each way is tried only if the one before it fails: strokes, then the curve itself, then
        // for crossings what lies on faces. Objects taken by parts go their own way.
        ent_id met = takesParts(entity) ? partsMet(view, ent_id(entity, selector), shape)
                     : meets(view, candidate, shape, hidden, crosses) || reachesCurve(view, candidate, border)
                         ? entry(entity)
                     : crosses ? crossedInSpace(view, entity, shape.box)
                               : ent_id();
        if (met.entity.isNull() || !passes(entity, type))
            continue;
        // Too many is as good as none: with a limit of 2 the third accepted object empties found
        // and ends the search, before groups are added. A negative limit means no limit.
        if (limit >= 0 && found.node_count() >= limit)
            return found.wipe(false);
        if (areAllNew)
            found.grow(std::move(met));
        else
            take(met);
    }
    addGroups();
}

void ZrQueryEntity::Search::fence(const SelectionView& view, const Places& places, Fence& shape)
{
    std::vector<std::pair<double, ent_id>> met;
    // Unlike the outline in area, a fence stays open, so its first place isn't repeated.
    const Places border = flags & QueryFlag::Exact ? places : Places();
    for (const Candidate& candidate : candidates(view, shape.box, border)) {
        if (givesUp())
            return;
        ZrDbStub* const entity = candidate.entity;
        const bool isMet = meets(view, candidate, shape) || reachesCurve(view, candidate, border, &shape);
        if (!isMet || !passes(entity, LNSEL_FENCE))
            continue;
        const auto record = std::make_shared<Selector>(Selector::Fence);
        auto crossings = shape.crossings(); // in order: the record needn't move what it has
        // Sorted along the fence, so that the front one read below is where the fence first meets
        // the object.
        std::ranges::stable_sort(crossings, {}, &Fence::Crossing::along);
        for (const Fence::Crossing& crossing : crossings) {
            const ZrGePoint2d place = view.viewport().cvsctd(crossing.place);
            record->add_intersection(crossing.along, view.viewport().cvdtw({place.x, place.y, 0}));
        }
        // Each object gets its own record, and it must be set before entry, which puts selector
        // into what it returns.
        selector = record;
        // Relies on at least one crossing being noted for an object that was met.
        const double along = record->crossed.front().along;
        met.emplace_back(along, partsMet(view, entry(entity), shape));
    }
    // Until here the objects are in drawing order. With SortsFence, one met at 2 comes before one
    // met at 7.5; those met at the same place keep their order.
    if (flags & QueryFlag::SortsFence)
        std::ranges::stable_sort(met, {}, &std::pair<double, ent_id>::first);
    for (const auto& [along, entry] : met)
        take(entry);
    addGroups();
}

namespace
{

// Cut to the sheet, beyond which nothing is kept where it lies. False: nothing of the way is left.
bool cutToSheet(LogicalWay& way)
{
    // The sheet goes from 0 to this in both directions. It is widened by the reach, as a way just
    // outside may still touch what lies inside.
    constexpr double most = ViewScale::largestUnit;
    double from = 0, to = 1;
    const auto cut = [&](double start, double length) {
        // A way that doesn't move in this direction can't be divided by its length: it lies within
        // the bounds as a whole or not at all.
        if (length == 0)
            return start >= -way.reach && start <= most + way.reach;
        // The shares of the way at which it passes the two bounds; a negative length swaps them,
        // hence min and max. With a reach of 10, a start of -50 and a length of 100, from becomes
        // 0.4, and the way then starts at -10.
        const double low = (-way.reach - start) / length, high = (most + way.reach - start) / length;
        from = std::max(from, std::min(low, high));
        to = std::min(to, std::max(low, high));
        return from <= to;
    };
    const double dx = way.x2 - way.x1, dy = way.y2 - way.y1;
    // Both cuts narrow the same from and to, so what remains lies within the bounds in both
    // directions.
    if (!cut(way.x1, dx) || !cut(way.y1, dy))
        return false;
    way = {way.x1 + from * dx, way.y1 + from * dy, way.x1 + to * dx, way.y1 + to * dy, way.reach};
    return true;
}

} // namespace

void ZrQueryEntity::Search::near(const SelectionView& view, const std::vector<SeenWay>& path)
{
    constexpr double rounding = 2; // units by which a box may have moved
    const ViewScale& scale = view.viewport().scale();
    std::vector<LogicalWay> ways;
    for (const SeenWay& each : path) {
        // From display coordinates to units of the sheet: with xMin 10 and 4 units to one of the
        // display, 12.5 becomes 10.
        const auto x = [&](double value) { return (value - scale.sheet.xMin) * scale.unitsPerDisplay; };
        const auto y = [&](double value) { return (value - scale.sheet.yMin) * scale.unitsPerDisplay; };
        LogicalWay way{x(each.from.x), y(each.from.y), x(each.to.x), y(each.to.y),
                       each.reach * scale.unitsPerDisplay + rounding};
        if (cutToSheet(way))
            ways.push_back(way);
    }
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    followDrawing();
    vectors.setOutlinesOfPatterns();
    // That a segment is kept near a way is enough here: no stroke is tested against a shape.
    for (const KeptSegment& kept : segmentsAlong(*display, view.viewport().index(), ways)) {
        if (givesUp())
            return;
        ZrDbStub* const entity = entityOfKey(kept.key);
        if (!entity || entity->isErased())
            continue;
        // Started only to see whether the object has a stroke to show. The entries carry no
        // selector, aren't looked up for duplicates and bring no groups.
        vectors.start(*display, kept.segment, view.viewport().index());
        if (!vectors.atEnd() && passes(entity, LNSEL_CROSSING)) // else its layer is off
            found.grow(ent_id(entity));
    }
}
