// Hatches follow their boundaries as soon as these have come to rest.
#include <algorithm>
#include <map>
#include <memory>
#include <set>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/heirs.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/viewport_border.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "display/display_queue.h"
#include "display/partial_regeneration.h"
#include "geometry/plane.h"
#include "hatch/compared_areas.h"
#include "hatch/earlier_areas.h"
#include "hatch/followed_areas.h"
#include "hatch/gone_edges.h"
#include "hatch/hatch_command.h"
#include "hatch/hatch_maker.h"
#include "hatch/lost_areas.h"
#include "hatch/message_names.h"
#include "hatch/old_hatches.h"
#include "hatch/own_solid.h"
#include "hatch/reached_objects.h"
#include "hatch/turned_outline.h"
#include "modeler/region.h"
#include "notices/followed_changes.h"
#include "notices/followers_behind.h"
#include "notices/following.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "regeneration/seen_parts.h"
#include "runtime/registry.h"
#include "undo/ZrDocUndoController.h"
#include "viewports/ZrViewport.h"

namespace
{

// Others stay as they are until the layer is open.
bool isOnOpenLayer(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity ? entity->layerId() : ZrDbObjectId());
    return !layer || (!layer->isLocked() && !layer->isFrozen());
}

bool hasItsDrawing(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                  : ZrDbObjectId());
    return !block || !block->isFromExternalReference() || block->xrefDatabase();
}

std::optional<unsigned> reasonToStay(ZrDbObjectId hatch, const ZrDbObjectIdArray& boundary)
{
    if (!isOnOpenLayer(hatch))
        return Message::HatchStaysBehind;
    if (!std::ranges::all_of(boundary, isOnOpenLayer))
        return Message::BoundaryStaysBehind;
    if (!std::ranges::all_of(boundary, hasItsDrawing))
        return Message::BoundaryIsNotLoaded;
    return {};
}

// They take all that is selected the same way.
constexpr auto wholeMoves = {
    L"MOVE",      L"ROTATE",      L"SCALE",      L"MIRROR",      L"3DMOVE", L"3DROTATE", L"3DSCALE",
    L"GRIP_MOVE", L"GRIP_ROTATE", L"GRIP_SCALE", L"GRIP_MIRROR", L"COPY",   L"ARRAY",    L"-ARRAY",
    L"EXPLODE",   L"PASTECLIP",   L"PASTEORIG",  L"PASTEBLOCK",  L"INSERT", L"-INSERT",  L"BLOCK",
    L"-BLOCK",    L"XREF",        L"-XREF",      L"LAYOUT",      L"-LAYOUT"};

struct Change {
    std::set<ZrDbObjectId> boundary; // what was changed of it
    FollowedChanges moves;           // how, since the hatch was at rest
    bool isMoved = false;            // the hatch itself
    ZrGeMatrix3d move;               // how
    bool isTakenAway = false;        // whatever the command does with others
    bool wasErased = false;          // the hatch, for a while
    bool wasTried = false;           // and nothing has changed since
    bool isBuiltOver = false;        // by a body whose other edges lie within it
    bool lacksRoom = false;          // for texts whose style has changed

    void goOn(const Change& later)
    {
        for (const auto& each : later.moves)
            if (const auto earlier = moves.find(each.first); earlier != moves.end())
                earlier->second.goOn(each.second);
            else if (!boundary.contains(each.first)) // else nobody knows how it has changed until then
                moves.insert(each);
        boundary.insert(later.boundary.begin(), later.boundary.end());
        isMoved = isMoved || later.isMoved;
        move = later.move * move;
        isTakenAway = isTakenAway || later.isTakenAway;
        wasErased = wasErased || later.wasErased;
        isBuiltOver = isBuiltOver || later.isBuiltOver;
        lacksRoom = lacksRoom || later.lacksRoom;
    }
};

struct ReasonTold {
    unsigned one, several;
};
constexpr ReasonTold messages[] = {
    {Message::HatchStaysBehind, Message::HatchesStayBehind},
    {Message::BoundaryStaysBehind, Message::BoundariesStayBehind},
    {Message::BoundaryIsNotLoaded, Message::BoundariesAreNotLoaded},
    {Message::BoundaryLost, Message::BoundariesLost},
    {Message::HatchLeftBoundary, Message::HatchesLeftBoundaries},
    {Message::AreaParted, Message::AreasParted},
    {Message::EndsAtOpening, Message::EndAtOpenings},
    {Message::PartOfBoundaryLost, Message::PartsOfBoundariesLost},
};

// Of each region or solid that has taken in others, as they were before.
using HatchesOfUnited = std::map<ZrDbObjectId, std::map<ZrDbObjectId, std::vector<ZrDbHatchLoop>>>;

// Hatches that follow one after the other.
struct Round {
    const RestOfChanges& rest;
    LaterObjects later;
    EarlierAreas& earlier;
    const HatchesOfUnited& hatchesOfUnited;
    std::set<ZrDbObjectId> incomplete = {}; // they have lost holes, or more
    std::set<ZrDbObjectId> behind = {};     // until their layers are open
    std::map<unsigned, int> reasons = {};   // why some stay behind, and how many
    bool hasJumped = false;                 // the last one, to other edges of a solid: it stays as it is

    void tell() const
    {
        for (const auto& [one, several] : messages)
            if (const auto reason = reasons.find(one); reason != reasons.end() && reason->second > 1)
                sayLoss(several, reason->second);
            else if (reason != reasons.end())
                sayLoss(one);
    }
};

// To where the hatch has come, as if it had always been there.
std::shared_ptr<const ZrDbCurve> broughtAlong(std::shared_ptr<const ZrDbCurve> curve, const Change& hatch)
{
    ZrDbEntity* moved = nullptr;
    if (!curve || !hatch.isMoved)
        return curve;
    curve->getTransformedCopy(hatch.move, moved);
    return std::shared_ptr<const ZrDbCurve>(ZrDbCurve::cast(moved));
}
zr::SharedEdges broughtAlong(zr::SharedEdges edges, const Change& hatch)
{
    if (!edges || !hatch.isMoved)
        return edges;
    auto moved = std::make_shared<std::vector<std::unique_ptr<ZrGeCurve3d>>>();
    for (const auto& edge : *edges)
        moved->emplace_back(edge->transformedCopy(hatch.move));
    return moved;
}

std::shared_ptr<const ShownBlock> broughtAlong(std::shared_ptr<const ShownBlock> block, const Change& hatch)
{
    return block && hatch.isMoved ? block->movedBy(hatch.move) : block;
}

ZrArray<ZrGePoint3d> broughtAlong(ZrArray<ZrGePoint3d> corners, const Change& hatch)
{
    for (ZrGePoint3d& corner : corners)
        corner = hatch.isMoved ? hatch.move * corner : corner;
    return corners;
}

// Towards the hatch: it may have come along, or have left some behind.
ChangedBoundary changesFor(const ZrDbObjectIdArray& boundary, const Change& hatch)
{
    ChangedBoundary changes;
    const ZrGeMatrix3d back = hatch.isMoved ? hatch.move.inverse() : ZrGeMatrix3d();
    changes.others = back;
    if (hatch.isMoved)
        for (const ZrDbObjectId id : boundary)
            changes[id].move = back;
    for (const ZrDbObjectId id : hatch.boundary) {
        BoundaryChange& change = changes[id] = {};
        const auto known = hatch.moves.find(id);
        if (known == hatch.moves.end())
            continue;
        change.move = known->second.moveOf(id);
        if (change.move)
            change.move = *change.move * back;
        change.before = broughtAlong(known->second.curveBefore(), hatch);
        change.corners = broughtAlong(known->second.cornersBefore(), hatch);
        if (!change.move)
            change.edges = broughtAlong(known->second.edgesBefore(), hatch);
        change.shown = broughtAlong(known->second.shownBefore(), hatch);
        change.shape = change.move || hatch.isMoved ? nullptr : known->second.shapeBefore();
    }
    return changes;
}

ChangedBoundary changesFor(const ZrDbHatch& hatch, const Change& change)
{
    ZrDbObjectIdArray boundary;
    hatch.getAssocObjIds(boundary);
    return changesFor(boundary, change);
}

// The pattern keeps its size, as it does where the boundary grows in its plane.
ZrGeMatrix3d withoutGrowth(const ZrGeMatrix3d& move, const ZrGePoint3d& place)
{
    return move * ZrGeMatrix3d::scaling(1 / move.scale(), place);
}

// Solids and blocks don't say how a hatch on one of their faces lies, but it has gone where they all went.
// Nothing: that is in its plane, where it finds its boundary, or the boundary says it.
std::optional<ZrGeMatrix3d> moveOutOfPlane(const ZrDbHatch& hatch, const Change& change)
{
    const ZrDbObjectIdArray outline = edgesOfOutline(hatch);
    if (zr::heightAbove(hatch.normal(), outline))
        return {};
    if (const auto height = change.isMoved ? std::nullopt : heightOfOutline(hatch, change.moves))
        return zr::areLevel(hatch.elevation(), *height)
                   ? std::nullopt
                   : std::optional(ZrGeMatrix3d::translation(hatch.normal() * (*height - hatch.elevation())));
    const std::optional<ZrGeMatrix3d> common = changesFor(outline, change).moveOfAll(outline);
    if (!common)
        return {};
    const ZrGePlane before(ZrGePoint3d() + hatch.normal() * hatch.elevation(), hatch.normal());
    const ZrGePlane now(*common * before.pointOnPlane(), (*common * hatch.normal()).normal());
    if (now.isCoplanarTo(before))
        return {};
    return common->isUniScaledOrtho() ? withoutGrowth(*common, middleOf(*hatch.impHatch())) : *common;
}

// The face of a solid on which it lies was pulled elsewhere.
std::optional<ZrGeMatrix3d> moveOfFaceBelow(const ZrDbHatch& hatch, const Change& change)
{
    const ZrGePoint3d place = middleOf(*hatch.impHatch());
    for (const ZrDbObjectId id : change.boundary)
        if (const auto known = change.moves.find(id); known != change.moves.end())
            if (const auto move = known->second.moveOfFace(id, place, hatch.normal()))
                return move;
    return {};
}

void stayOnOwnSolid(ZrDbHatch& hatch, Change& change)
{
    if (change.isMoved)
        return;
    const auto moveOf = [&](ZrDbObjectId id) {
        const auto known = change.moves.find(id);
        return !change.boundary.contains(id) ? std::optional(ZrGeMatrix3d())
               : known == change.moves.end() ? std::nullopt
                                             : known->second.moveOf(id);
    };
    for (const ZrDbObjectId left : leaveOtherSolids(hatch, moveOf))
        change.boundary.erase(left);
}

// Its region or solid has become one with that of another hatch, and nothing ends them towards each other.
bool runsOverNeighbour(const ZrDbHatch& hatch, const Round& round)
{
    constexpr double little = 1e-6;
    const std::vector<ZrDbHatchLoop>& now = hatch.impHatch()->loops;
    return std::ranges::any_of(round.hatchesOfUnited, [&](const auto& region) {
        const auto& hatches = region.second;
        const auto own = hatches.find(hatch.objectId());
        return own != hatches.end() && std::ranges::any_of(hatches, [&](const auto& other) {
                   return other.first != own->first &&
                          areaInBoth(now, other.second) >
                              areaInBoth(own->second, other.second) + little * filledArea(other.second);
               });
    });
}

bool isFlat(ZrDbObjectId id);

// Over it or under it, as the upper end of a tapered column lies over its foot.
bool hadEdgesWithin(const BoundaryChange& solid, const HatchedArea& area, const ZrDbHatch& hatch)
{
    const double width = outlineWidth * sizeOf({area.loops, {}});
    const FilledPlaces filled(area.loops, width / 4);
    zr::PlaceInPlane plane{ZrGeMatrix3d::worldToPlane(hatch.normal()), {}, HUGE_VAL};
    if (!hatch.normal().isParallelTo(ZrGeVector3d::kZAxis))
        plane.height = hatch.elevation(); // on walls it ends at nothing else
    return std::ranges::any_of(*solid.edges, [&](const auto& edge) {
        return std::ranges::any_of(zr::seenFromAbove(*edge, plane), [&](const auto& seen) {
            const ZrGeInterval all = seen->interval();
            const ZrGePoint2d middle = seen->evalPoint(std::midpoint(all.lowerBound(), all.upperBound()));
            return filled.holds(middle) && !filled.ends(middle, width);
        });
    });
}

// From the face of a solid on which it lies, or from the outline of which one was made, to its other edges.
bool jumpsOnSolid(const ZrDbHatch& hatch, const HatchedArea& before, const ChangedBoundary& changed)
{
    constexpr double all = 1 - 1e-6;
    const std::vector<ZrDbHatchLoop>& now = hatch.impHatch()->loops;
    return std::ranges::any_of(changed, [&](const auto& each) {
        const auto& [id, change] = each;
        return change.edges && !isFlat(id) &&
               std::ranges::any_of(before.loops,
                                   [&, solid = id](const ZrDbHatchLoop& loop) {
                                       return loop.isOutline() && loop.sources.contains(solid);
                                   }) &&
               (change.before || hadEdgesWithin(change, before, hatch)) &&
               areaInBoth(before.loops, now) < all * std::max(filledArea(before.loops), filledArea(now));
    });
}

Following followAreas(ZrDbHatch& hatch, const ChangedBoundary& changed, Round& round)
{
    const HatchedArea before(*hatch.impHatch());
    const Following areas = followBoundary(hatch, changed, round.later);
    const bool isUnited = std::ranges::any_of(
        changed, [&](const auto& each) { return round.hatchesOfUnited.contains(each.first); });
    std::optional<Following> onFaces;
    if (!isUnited) // faces of others don't become its own
        onFaces = followFaces(hatch, before, areas, changed, round.later);
    const bool isOnFace = onFaces && onFaces != Following::None;
    const Following now = isOnFace ? *onFaces : areas;
    round.hasJumped =
        !isOnFace && (onFaces || (areas != Following::None && jumpsOnSolid(hatch, before, changed)));
    if (round.hasJumped || (now != Following::None && runsOverNeighbour(hatch, round))) {
        before.putInto(*hatch.impHatch());
        return Following::None;
    }
    return now == Following::None || hatch.evaluateHatch() == Zorv::eOk ? now : Following::None;
}

// Until it is bound as it was.
void stayAlone(ZrDbHatch& hatch)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    loseBoundary(data.loops, data.lostLoops);
    hatch.setAssociative(false);
}

// A piece of it was left when something parted it, which has gone, or no longer reaches across.
bool isWholeAgain(ZrDbHatch& hatch, const ChangedBoundary& changed, Round& round)
{
    for (EarlierArea& earlier : round.earlier.of(hatch, changed)) {
        earlier.area.putInto(*hatch.impHatch());
        if (followAreas(hatch, earlier.changed, round) == Following::All)
            return true;
    }
    return false;
}

// The same for one that was parted before the drawing was opened. An edge that has moved since is found in
// the midst of the area, which then stays alone.
bool isWholeAsStored(ZrDbHatch& hatch, const HatchedArea& piece, ChangedBoundary changed, Round& round)
{
    if (piece.wholeLoops.empty())
        return false;
    ZrDbImpHatch& data = *hatch.impHatch();
    piece.putInto(data);
    data.loops = std::exchange(data.wholeLoops, {});
    const bool hasEdge = std::ranges::any_of(data.loops, [&](const ZrDbHatchLoop& loop) {
        return loop.isOutline() &&
               std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) { return changed.contains(id); });
    });
    for (auto& [id, change] : changed)
        if (!hasEdge && !change.before) // a solid has stood elsewhere in the whole area
            change.move.reset();
    for (const ZrDbHatchLoop& loop : data.loops)
        for (const ZrDbObjectId edge : loop.sources)
            changed.try_emplace(edge, BoundaryChange{.move = ZrGeMatrix3d(), .before = nullptr})
                .first->second.before.reset(); // that was when it parted the area
    constexpr double most = 0.5;
    const Following areas = followAreas(hatch, changed, round);
    if (areas == Following::Parted) // by something else
        data.wholeLoops = piece.wholeLoops;
    return areas < Following::Parted || (areas == Following::Parted && areaInBoth(piece.loops, data.loops) >
                                                                           most * filledArea(piece.loops));
}

// A door that swings into a room takes its floor away. One in a hatched wall parts that, as everybody wants.
bool isCutOffAtOpening(const std::vector<ZrDbHatchLoop>& before, const std::vector<ZrDbHatchLoop>& now)
{
    constexpr double little = 1e-6;
    constexpr double leastOfRoom = 2; // times the passage through its wall
    const double all = filledArea(before), lost = all - filledArea(now);
    const auto isEdge = [&](const ZrDbHatchLoop& loop) { // and no stone behind the door, or in its way
        return !loop.isRoundText() && (loop.isOutline() || loop.area() > leastOfRoom * lost) &&
               std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) { return hasObject(now, id); });
    };
    return lost > little * all && std::ranges::count_if(now, isEdge) == std::ranges::count_if(before, isEdge);
}

// As if they had always belonged to its boundary. Where that can't be, it covers them.
void leaveOut(const ZrDbObjectIdArray& objects, ZrDbHatch& hatch, Round& round)
{
    ChangedBoundary back;
    for (const ZrDbObjectId id : objects)
        back[id] = {};
    const HatchedArea covering(*hatch.impHatch());
    if (back.empty() || followAreas(hatch, back, round) == Following::All)
        return;
    covering.putInto(*hatch.impHatch());
    hatch.evaluateHatch();
}

// STRETCH takes some hatches along that only went on following before: then all may lie where it did though
// the hatch has moved.
bool isAllBackThere(ZrDbHatch& hatch, const Change& change, Round& round)
{
    if (!change.isMoved)
        return false;
    ZrDbImpHatch& data = *hatch.impHatch();
    const HatchedArea moved(data);
    const std::unique_ptr<ZrDbHatch> left(static_cast<ZrDbHatch*>(hatch.clone()));
    if (left->transformBy(change.move.inverse()) != Zorv::eOk)
        return false;
    HatchedArea(*left->impHatch()).putInto(data);
    Change ofOthers = change;
    ofOthers.isMoved = false;
    if (round.earlier.bringBack(hatch, changesFor(hatch, ofOthers), round.later))
        return true;
    moved.putInto(data);
    return false;
}

// In an earlier area, but for what has come into that.
bool settlesBack(ZrDbHatch& hatch, const HatchedArea& before, Round& round)
{
    if (hatch.evaluateHatch() != Zorv::eOk)
        return false;
    leaveRoomForTexts(hatch);
    leaveOut(objectsCovered(hatch, before.loops), hatch, round);
    return true;
}

// Where it runs below texts, it still does when these say something else.
bool isBelowRewritten(const HatchedArea& area, const ChangedBoundary& changed)
{
    return !changed.empty() && std::ranges::all_of(changed, [&](const auto& each) {
        const auto& [id, change] = each;
        return isRewritten(id, change) && !hasObject(area.loops, id) && !hasObject(area.lostLoops, id);
    });
}

// What has lost its boundary stays as it is. False: it may find it again before the program ends.
bool followNewBoundary(ZrDbHatch& hatch, const Change& change, Round& round)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    const HatchedArea before(data);
    const ChangedBoundary changed = changesFor(hatch, change);
    if (isBelowRewritten(before, changed))
        return true;
    if (change.wasErased && !change.isMoved && EarlierAreas::isStillBound(hatch, changed)) {
        leaveRoomForTexts(hatch);
        return true; // looked for again, it would end at what was drawn over it since
    }
    if ((isAllBackThere(hatch, change, round) || round.earlier.bringBack(hatch, changed, round.later)) &&
        settlesBack(hatch, before, round))
        return true;
    Following areas = followAreas(hatch, changed, round);
    if (areas == Following::None && !round.hasJumped &&
        (isWholeAgain(hatch, changed, round) || isWholeAsStored(hatch, before, changed, round)))
        areas = Following::All;
    if (areas <= Following::Parted)
        leaveOut(objectsAlong(hatch, before.loops, changed, round.later), hatch, round);
    if (areas == Following::Parted) {
        ++round.reasons[Message::AreaParted];
        if (data.wholeLoops.empty())
            data.wholeLoops = before.loops;
    }
    if (areas == Following::Opened) {
        if (isCutOffAtOpening(before.loops, data.loops))
            ++round.reasons[Message::EndsAtOpening];
        round.earlier.forget(hatch.objectId());
        data.wholeLoops.clear();
        return true;
    }
    if (areas <= Following::Parted) {
        round.earlier.keep(hatch, before, changed, round.later);
        return true;
    }
    if (areas == Following::None || !round.rest.isLast)
        before.putInto(data);
    if (!round.rest.isLast)
        return false;
    if (areas == Following::None) {
        stayAlone(hatch);
        round.earlier.keep(hatch, before, changed, round.later);
    } else {
        round.earlier.forget(hatch.objectId());
    }
    ++round.reasons[areas == Following::None ? Message::BoundaryLost : Message::PartOfBoundaryLost];
    return true;
}

// What was left behind may bound it there as well: a wall is moved between two others.
bool isBoundedThere(ZrDbHatch& hatch, const Change& change, Round& round)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    const HatchedArea before(data);
    const ChangedBoundary changed = changesFor(hatch, change);
    if (round.earlier.bringBack(hatch, changed, round.later) && settlesBack(hatch, before, round))
        return true;
    if (followAreas(hatch, changed, round) == Following::All && haveSameOutlines(before.loops, data.loops)) {
        round.earlier.keep(hatch, before, changed, round.later);
        return true;
    }
    before.putInto(data);
    return false;
}

// Holes and all. True: something had left it before, or come in, and it is as it was then.
bool comesBackAlong(ZrDbHatch& hatch, const Change& change, Round& round)
{
    const HatchedArea before(*hatch.impHatch());
    const ChangedBoundary changed = changesFor(hatch, change);
    if (round.earlier.bringBack(hatch, changed, round.later) && settlesBack(hatch, before, round))
        return true;
    round.earlier.takeAlong(hatch, changed, round.later);
    leaveRoomForTexts(hatch);
    return false;
}

void movePatternAlone(ZrDbHatch& hatch, const ZrGeMatrix3d& move)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    const std::vector<ZrDbHatchLoop> loops = data.loops;
    const std::vector<ZrGePoint2d> seeds = data.seedPoints;
    if (hatch.transformBy(move) != Zorv::eOk)
        return;
    data.loops = loops;
    data.seedPoints = seeds;
}

// STRETCH takes the pattern along with an area that goes elsewhere as it was, and leaves it in one that
// becomes another, whichever corners of the hatch itself were in the window.
class StretchedPattern
{
public:
    StretchedPattern(const ZrDbHatch& hatch, const Change& change, const ChangedBoundary& changes)
        : m_isMoved(change.isMoved), m_move(m_isMoved ? change.move : moveOfOutline(hatch, changes)),
          m_wanted(hatch.impHatch()->loops)
    {
        if (!m_isMoved && m_move)
            for (ZrDbHatchLoop& loop : m_wanted)
                loop.transformBy(inPlaneOf(hatch, *m_move));
    }

    void settle(ZrDbHatch& hatch) const
    {
        if (m_move && haveSameOutlines(m_wanted, hatch.impHatch()->loops) != m_isMoved)
            movePatternAlone(hatch, m_isMoved ? m_move->inverse() : *m_move);
    }

private:
    static std::optional<ZrGeMatrix3d> moveOfOutline(const ZrDbHatch& hatch, const ChangedBoundary& changes)
    {
        return changes.moveOfAll(edgesOfOutline(hatch));
    }
    static ZrGeMatrix3d inPlaneOf(const ZrDbHatch& hatch, const ZrGeMatrix3d& move)
    {
        const ZrGeMatrix3d toWorld = hatch.impHatch()->toWorld();
        return toWorld.inverse() * move * toWorld;
    }

    const bool m_isMoved; // the hatch, by itself
    const std::optional<ZrGeMatrix3d> m_move;
    std::vector<ZrDbHatchLoop> m_wanted; // where the pattern goes with the area
};

// What has bounded it may be back.
void followAgain(ZrDbObjectId id, const Change& change, Round& round)
{
    ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch || hatch->assertWriteEnabled() != Zorv::eOk)
        return;
    ZrDbImpHatch& data = *hatch->impHatch();
    const HatchedArea before(data);
    const ChangedBoundary changed = changesFor(*hatch, change);
    const bool isAllBack =
        round.earlier.bringBack(*hatch, changed, round.later) && hatch->evaluateHatch() == Zorv::eOk;
    if (!isAllBack &&
        (followAreas(*hatch, changed, round) == Following::None || followsNothing({data.loops, {}}))) {
        before.putInto(data);
        return round.earlier.takeAlong(*hatch, changed, round.later);
    }
    hatch->setAssociative(true);
    hatch.close();
    zrdbWatchBoundary(id);
}

bool hasBoundary(ZrDbObjectId id, ZrDbObjectIdArray& boundary)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    return hatch && hatch->associative() && hatch->getAssocObjIds(boundary) == Zorv::eOk;
}

// They stayed behind before the drawing was saved.
std::map<ZrDbObjectId, Change> hatchesLeftBehind(const ZrDbDatabase* drawing)
{
    std::map<ZrDbObjectId, Change> behind;
    for (SymUtil::Iterator block(SymUtil::kBlock, drawing, SymUtil::Iterator::kPattern, L"*"); !block.done();
         block.step()) {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(block.getRecordId()); walk.currentStub(); walk.nextStub()) {
            const ZrDbObjectId id = walk.currentStub();
            ZrDbObjectIdArray boundary;
            if (id.database() != drawing || !id.objectClass()->isDerivedFrom(ZrDbHatch::desc()) ||
                !hasBoundary(id, boundary) || !reasonToStay(id, boundary))
                continue;
            const ZrDbObjectPointer<ZrDbHatch> hatch(id);
            for (const ZrDbHatchLoop& loop : hatch->impHatch()->loops)
                for (const ZrDbObjectId edge : edgesThatHaveLeft(loop, hatch->normal()))
                    behind[id].boundary.insert(edge);
        }
    }
    return behind;
}

bool isErased(ZrDbObjectId id)
{
    return id.isErased();
}

bool isShutIn(ZrDbObjectId id) // by its layer, or that of some of its boundary
{
    ZrDbObjectIdArray boundary;
    return isErased(id) || (hasBoundary(id, boundary) && reasonToStay(id, boundary));
}

bool waitsForBoundary(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    return hatch && hatch->impHatch()->waitsForBoundary();
}

bool showsOthers(const Change& change) // a block was made anew, or read again
{
    return std::ranges::any_of(change.moves, [](const auto& each) {
        const auto& [id, move] = each;
        return id.objectClass()->isDerivedFrom(ZrDbBlockReference::desc()) && !id.isErased() &&
               !move.moveOf(id);
    });
}

// In the view of a sheet where it was made, and in blocks that have changed those that were hidden then. But
// none of its boundary: they may have been frozen since. Nothing: it was made in the model, and saw them all.
std::optional<std::set<ZrDbObjectId>> layersFrozenFor(ZrDbObjectId id, const Change& change)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    if (!hatch || hatch->ownerId() != curDwg->modelSpaceId())
        return {};
    const ZrDbObjectIdArray hidden =
        showsOthers(change) ? hatch->impHatch()->hiddenLayers : ZrDbObjectIdArray();
    const ZrViewport* const current = hidden.isEmpty() ? nullptr : GetCurVP();
    const bool isOnSheet = !hatch->impHatch()->view.isNull();
    const ZrDbObjectPointer<ZrDbViewport> view(isOnSheet                          ? hatch->impHatch()->view
                                               : current && current->isFloating() ? current->vportEntityId()
                                                                                  : ZrDbObjectId());
    if (!view && hidden.isEmpty())
        return {};
    std::set<ZrDbObjectId> layers(hidden.begin(), hidden.end());
    if (view)
        layers.insert(view->getFrozenLayerList().begin(), view->getFrozenLayerList().end());
    ZrDbObjectIdArray boundary;
    hatch->getAssocObjIds(boundary);
    for (const ZrDbObjectId edge : boundary)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(edge, ZrDb::kForRead, true); entity)
            layers.erase(entity->layerId());
    return layers;
}

bool follow(ZrDbObjectId id, const Change& change, Round& round)
{
    const FrozenInView frozen(layersFrozenFor(id, change));
    ZrDbObjectIdArray boundary;
    if (!hasBoundary(id, boundary)) {
        if (waitsForBoundary(id))
            followAgain(id, change, round);
        else if (change.boundary.empty())
            forgetBoundaryOf(id);
        else if (isOldHatch(id))
            convertOldHatch(id);
        return true;
    }
    if (const std::optional<unsigned> reason = reasonToStay(id, boundary)) {
        ++round.reasons[*reason];
        if (*reason != Message::BoundaryIsNotLoaded)
            round.behind.insert(id);
        return true;
    }
    ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch || hatch->assertWriteEnabled() != Zorv::eOk)
        return true;
    if (change.lacksRoom) {
        leaveRoomForTexts(*hatch);
        if (change.boundary.empty() && !change.isMoved)
            return true;
    }
    if (change.isBuiltOver) {
        stayAlone(*hatch);
        ++round.reasons[Message::BoundaryLost];
        return true;
    }
    const bool isStretched = isOneOf(round.rest.command, {L"STRETCH", L"GRIP_STRETCH"});
    const bool isDraggedAlone = isOneOf(round.rest.command, {L"GRIP_STRETCH"}) && change.boundary.empty();
    const bool staysHere = isStretched && !isDraggedAlone && !change.isTakenAway;
    if (change.isMoved && !staysHere && std::ssize(change.boundary) < boundary.length()) {
        if (!round.rest.isLast)
            return false;
        if (!change.boundary.empty() && isBoundedThere(*hatch, change, round)) {
            hatch.close();
            zrdbWatchBoundary(id); // of a copy the wall that it shares with the first one knows nothing yet
            return true;
        }
        stayAlone(*hatch);
        ++round.reasons[Message::HatchLeftBoundary];
        return true;
    }
    if (change.isMoved && std::ssize(change.boundary) == boundary.length() &&
        isOneOf(round.rest.command, wholeMoves)) {
        if (comesBackAlong(*hatch, change, round)) {
            hatch.close();
            zrdbWatchBoundary(id);
        }
        return true;
    }
    const std::unique_ptr<ZrDbHatch> before(round.rest.isLast ? nullptr
                                                              : static_cast<ZrDbHatch*>(hatch->clone()));
    Change rest = change;
    if (const auto turn = turnOfOutline(*hatch); turn && hatch->transformBy(*turn) != Zorv::eOk)
        return true;
    if (const auto height = rest.isMoved ? std::nullopt : heightOnThick(*hatch, rest.moves))
        hatch->setElevation(*height);
    stayOnOwnSolid(*hatch, rest);
    boundary = {};
    hatch->getAssocObjIds(boundary);
    auto move = moveOutOfPlane(*hatch, rest);
    const bool isFolded = !move && (move = foldOfOutline(*hatch, change.moves));
    if (move && hatch->transformBy(*move) == Zorv::eOk) {
        rest.move = *move * (rest.isMoved ? rest.move : ZrGeMatrix3d());
        rest.isMoved = true;
    }
    if (const auto lift = rest.isMoved ? std::nullopt : moveOfFaceBelow(*hatch, rest);
        lift && hatch->transformBy(*lift) != Zorv::eOk)
        return true;
    const StretchedPattern pattern(*hatch, rest, changesFor(boundary, rest));
    const bool isDone = followNewBoundary(*hatch, rest, round);
    if (!isDone)
        hatch->copyFrom(before.get()); // in its plane, too
    else if (isStretched && !isFolded)
        pattern.settle(*hatch);
    if (!hatch->impHatch()->lostLoops.empty())
        round.incomplete.insert(id);
    hatch.close();
    zrdbWatchBoundary(id); // it may be made of others now
    return isDone;
}

// The area of a body is another one than that of its outline.
bool isFlat(ZrDbObjectId id)
{
    const ZrRxClass* const kind = id.objectClass();
    return kind && (kind->isDerivedFrom(ZrDbCurve::desc()) || kind->isDerivedFrom(ZrDbRegion::desc()));
}

// What has come in place of edges that are gone: these have another shape now, and are other objects.
class HeirsOfEdges
{
public:
    void add(ZrDbObjectId edge, const ZrDbObjectIdArray& heirs)
    {
        m_heirs[edge] = heirs;
        for (const ZrDbObjectId heir : heirs)
            if (const ZrRxClass* const kind = heir.objectClass()) {
                if (kind->isDerivedFrom(ZrDbRegion::desc()))
                    m_regions.insert(heir);
                if (kind->isDerivedFrom(ZrDbShapedEntity::desc()))
                    m_united.insert(heir);
            }
    }
    void clear()
    {
        m_heirs.clear();
        m_regions.clear();
        m_united.clear();
    }
    bool isRegion(ZrDbObjectId heir) const { return m_regions.contains(heir); }
    bool isUnited(ZrDbObjectId heir) const { return m_united.contains(heir); }

    void takeOver(ZrDbObjectId id, Change& change) const
    {
        std::map<ZrDbObjectId, ZrDbObjectIdArray> gone;
        for (const ZrDbObjectId edge : change.boundary)
            if (const ZrDbObjectIdArray heirs = heirsOf(edge); !heirs.isEmpty())
                gone.emplace(edge, heirs);
        ZrDbObjectPointer<ZrDbHatch> hatch(gone.empty() ? ZrDbObjectId() : id, ZrDb::kForWrite);
        if (!hatch || !hatch->associative() || hatch->assertWriteEnabled() != Zorv::eOk)
            return;
        std::vector<ZrDbHatchLoop>& loops = hatch->impHatch()->loops;
        ZrDbObjectIdArray boundary;
        hatch->getAssocObjIds(boundary);
        std::erase_if(gone, [&](const auto& each) { // nothing has come that wasn't there already
            const auto& [edge, heirs] = each;
            return heirs.length() == 1 && boundary.contains(heirs[0]) &&
                   (!isRegion(heirs[0]) || boundOneTogether(loops, edge, heirs[0]));
        });
        for (ZrDbHatchLoop& loop : std::exchange(loops, {}))
            std::ranges::move(boundByHeirs(std::move(loop), gone, hatch->normal()),
                              std::back_inserter(loops));
        for (const auto& [edge, heirs] : gone) {
            if (isFlat(edge) && heirs.length() == 1 && bearsItsOutline(heirs[0], *hatch)) {
                change.boundary.erase(edge); // the area is as it was
                change.isBuiltOver = change.isBuiltOver || showsEdgesWithin(heirs[0], *hatch);
                continue;
            }
            const auto move = change.moves.find(edge);
            for (const ZrDbObjectId heir : heirs) {
                change.boundary.insert(heir);
                if (move == change.moves.end())
                    continue;
                if (const auto [known, isNew] = change.moves.emplace(heir, move->second); !isNew)
                    known->second.takeIn(move->second);
            }
            change.boundary.erase(edge);
        }
        hatch.close();
        zrdbWatchBoundary(id);
    }

private:
    // None: the edge is there, or nothing has come in its place.
    ZrDbObjectIdArray heirsOf(ZrDbObjectId edge) const
    {
        const ZrDbObjectPointer<ZrDbViewport> view(edge); // which stands askew, or was clipped
        if (const ZrDbObjectId outline = zr::outlineOfView(view.object()); !outline.isErased())
            return {outline};
        const auto known = edge.isErased() ? m_heirs.find(edge) : m_heirs.end();
        ZrDbObjectIdArray all;
        for (const ZrDbObjectId heir : known == m_heirs.end() ? ZrDbObjectIdArray() : known->second)
            if (heir.isErased())
                all.append(heirsOf(heir));
            else
                all.append(heir);
        return all;
    }

    // Else each was filled by itself.
    static bool boundOneTogether(const std::vector<ZrDbHatchLoop>& loops, ZrDbObjectId edge,
                                 ZrDbObjectId other)
    {
        return std::ranges::any_of(loops, [=](const ZrDbHatchLoop& loop) {
            return loop.sources.contains(edge) && loop.sources.contains(other);
        });
    }

    // A body that was made of what the hatch fills, and stands there.
    static bool bearsItsOutline(ZrDbObjectId body, const ZrDbHatch& hatch)
    {
        return !isFlat(body) && std::ranges::all_of(hatch.impHatch()->loops, [&](const ZrDbHatchLoop& loop) {
            return !loop.sources.contains(body) || (loop.isOutline() && loop.sources.length() == 1 &&
                                                    edgesThatHaveLeft(loop, hatch.normal()).isEmpty());
        });
    }

    // Such as a hipped roof: with its next change the hatch would end at them.
    static bool showsEdgesWithin(ZrDbObjectId body, const ZrDbHatch& hatch)
    {
        const std::vector<ZrGePoint2d> places = placesSeenOn(body, hatch.normal());
        return std::ranges::any_of(hatch.impHatch()->loops, [&](const ZrDbHatchLoop& loop) {
            const double width = outlineWidth * sizeOf({{loop}, {}});
            const IndexedOutline outline(loop.outline(width / 4));
            return loop.sources.contains(body) && std::ranges::any_of(places, [&](ZrGePoint2d place) {
                       return outline.contains(place) && !outline.isOnEdge(place, width);
                   });
        });
    }

    static void appendOnce(ZrDbObjectId id, ZrDbObjectIdArray& all)
    {
        if (!all.contains(id))
            all.append(id);
    }

    // An outline that became several, such as an hourglass that has shrunk, is a loop for each.
    static std::vector<ZrDbHatchLoop> boundByHeirs(ZrDbHatchLoop loop,
                                                   const std::map<ZrDbObjectId, ZrDbObjectIdArray>& gone,
                                                   const ZrGeVector3d& normal)
    {
        ZrDbObjectIdArray sources;
        for (const ZrDbObjectId source : loop.sources)
            if (const auto heirs = gone.find(source); heirs == gone.end())
                appendOnce(source, sources);
            else
                for (const ZrDbObjectId heir : heirs->second)
                    appendOnce(heir, sources);
        std::vector<ZrDbHatchLoop> loops;
        if (loop.sources.length() == 1 && sources.length() > 1)
            loops = outlinesOf(sources, normal);
        for (ZrDbHatchLoop& each : loops)
            each.type |= loop.type & ~ZrDbHatch::kPolyline;
        loop.sources = sources;
        if (loops.empty())
            loops.push_back(std::move(loop));
        return loops;
    }

    static std::vector<ZrDbHatchLoop> outlinesOf(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal)
    {
        std::vector<ZrDbObjectPointer<ZrDbEntity>> open;
        ZrArray<const ZrDbEntity*> entities;
        for (const ZrDbObjectId id : objects)
            if (open.emplace_back(id))
                entities.append(open.back().object());
        std::vector<ZrDbHatchLoop> loops;
        return zr::joinIntoLoops(entities, normal, loops) == Zorv::eOk ? std::move(loops)
                                                                       : std::vector<ZrDbHatchLoop>();
    }

    std::map<ZrDbObjectId, ZrDbObjectIdArray> m_heirs;
    std::set<ZrDbObjectId> m_regions, m_united; // among the heirs; the latter with solids
};

class HatchFollower : public ZrEditorReactor
{
public:
    void add(ZrDbObjectId hatch, ZrDbObjectId changed)
    {
        if (const auto known = m_moves.find(changed);
            known != m_moves.end() && known->second.keepsFrame(changed))
            return;
        Change& change = m_waiting[hatch];
        change.wasTried = false;
        if (changed == hatch)
            change.isMoved = true;
        else
            change.boundary.insert(changed);
    }

    void addMove(ZrDbObjectId hatch, const ZrGeMatrix3d& move)
    {
        add(hatch, hatch);
        ZrGeMatrix3d& all = m_waiting[hatch].move;
        all = move * all;
    }

    void takeAway(ZrDbObjectId hatch)
    {
        if (const auto waiting = m_waiting.find(hatch); waiting != m_waiting.end())
            waiting->second.isTakenAway = true;
    }

    void keepPlace(const ZrDbObject* object)
    {
        m_moves.try_emplace(object->objectId(), object).first->second.beginChange();
    }
    void keepMove(const ZrDbObject* object, const ZrGeMatrix3d& move)
    {
        if (const auto known = m_moves.find(object->objectId()); known != m_moves.end())
            known->second.add(move);
    }
    void keepRemade(const ZrDbBlockReference* reference)
    {
        m_moves.try_emplace(reference->objectId(), reference).first->second.showOthers();
    }

    void addHeirs(ZrDbObjectId edge, const ZrDbObjectIdArray& heirs) { m_heirs.add(edge, heirs); }

    bool waits(ZrDbObjectId hatch) const { return m_waiting.contains(hatch); }
    bool forget(ZrDbObjectId hatch) { return m_waiting.erase(hatch) > 0; }
    bool followNow(ZrDbObjectId hatch)
    {
        if (!waits(hatch))
            return false;
        takeMoves();
        takeHeirs(m_waiting);
        auto change = m_waiting.extract(hatch);
        const RestOfChanges rest{L"", true};
        Round round{rest, laterObjects(rest), m_earlier, m_hatchesOfUnited};
        follow(hatch, change.mapped(), round);
        m_waiting.erase(hatch); // what it has caused itself
        round.tell();
        return true;
    }

    void followNow(const RestOfChanges& rest)
    {
        takeMoves();
        addRoundRestyledTexts();
        followAll(rest);
        m_moves.clear(); // what they have caused themselves
        m_changedBefore = m_changed.size();
        m_firstOfCommand = curDwg ? curDwg->imp()->handseed() : 0;
        if (!rest.isLast)
            return;
        m_heirs.clear();
        m_hatchesOfUnited.clear();
        m_changed.clear();
        m_changedBefore = 0;
        m_drawing = curDwg;
        m_firstHandle = m_firstOfCommand;
    }
    void endDwgOpen(const wchar_t*, ZrDbDatabase* database) override
    {
        watchOldHatches(database);
        m_behind.add(hatchesLeftBehind(database));
    }
    void databaseToBeDestroyed(ZrDbDatabase* database) override
    {
        const auto isOfIt = [=](const auto& each) { return each.first.database() == database; };
        std::erase_if(m_waiting, isOfIt);
        m_erased.forgetAllOf(database);
        m_behind.forgetAllOf(database);
        std::erase_if(m_moves, isOfIt);
        std::erase_if(m_incomplete, [=](ZrDbObjectId id) { return id.database() == database; });
        m_earlier.forgetAllOf(database);
    }

    void noteChange(ZrDbObjectId object)
    {
        if (m_changed.empty() || m_changed.back() != object)
            m_changed.push_back(object);
    }

private:
    // Each command of a program is followed as if it were typed: what was drawn before bounds nothing. At the
    // end all may be needed to close what has opened.
    LaterObjects laterObjects(const RestOfChanges& rest) const
    {
        const std::uint64_t first = rest.isLast ? m_firstHandle : m_firstOfCommand;
        const auto begin = m_changed.begin() + (rest.isLast ? 0 : m_changedBefore);
        return LaterObjects(m_drawing == curDwg ? first : ~std::uint64_t{}, {begin, m_changed.end()});
    }

    // Some hatches wait for several commands of a program, while others follow each.
    void takeMoves()
    {
        for (auto& [id, move] : m_moves)
            move.heedLimit(id);
        for (auto& [hatch, change] : m_waiting)
            for (const ZrDbObjectId id : change.boundary)
                if (const auto known = m_moves.find(id); known != m_moves.end())
                    if (const auto [earlier, isNew] = change.moves.insert(*known); !isNew)
                        earlier->second.goOn(known->second);
        m_moves.clear();
    }

    void addRoundRestyledTexts()
    {
        for (const ZrDbObjectId id : takeHatchesRoundRestyledTexts())
            if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch && !hasRoomForTexts(*hatch))
                m_waiting[id].lacksRoom = true;
    }

    // As if it had come back.
    bool addDrawnAgain(std::map<ZrDbObjectId, Change>& hatches) const
    {
        bool hasAdded = false;
        LaterObjects drawn(m_drawing == curDwg ? m_firstHandle : ~std::uint64_t{});
        for (const ZrDbObjectId id : m_incomplete)
            if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch && hatch->database() == m_drawing)
                for (const ZrDbObjectId each : drawnAgain(drawn.in(hatch->ownerId()), *hatch))
                    hasAdded = hatches[id].boundary.insert(each).second || hasAdded;
        return hasAdded;
    }

    void forgetMoves()
    {
        m_earlier.forgetMoves();
        for (FollowersBehind<Change>* const all : {&m_erased, &m_behind})
            for (auto& [hatch, change] : all->behind())
                change.moves.clear();
    }

    void takeHeirs(std::map<ZrDbObjectId, Change>& hatches)
    {
        for (auto& [hatch, change] : hatches)
            m_heirs.takeOver(hatch, change);
        for (const auto& [id, change] : hatches)
            for (const ZrDbObjectId edge : change.boundary)
                if (const ZrDbObjectPointer<ZrDbHatch> hatch(m_heirs.isUnited(edge) ? id : ZrDbObjectId());
                    hatch)
                    m_hatchesOfUnited[edge][id] = hatch->impHatch()->loops;
    }

    void followAll(const RestOfChanges& rest)
    {
        std::map<ZrDbObjectId, Change> hatches = std::exchange(m_waiting, {});
        if (isOneOf(rest.command, {L"U", L"UNDO", L"REDO", L"MREDO"})) { // these bring hatches back as well
            m_erased.followUndo();
            m_behind.followUndo();
            return forgetMoves();
        }
        m_erased.joinWith(hatches);
        if (rest.isLast)
            m_behind.joinWith(hatches);
        for (auto& [hatch, change] : hatches)
            change.wasErased = change.wasErased || hatch.isErased();
        m_erased.takeFrom(hatches);
        const bool isDrawnAgain = rest.isLast && addDrawnAgain(hatches);
        if (hatches.empty())
            return;
        const auto hasLostEdges = [](const auto& each) {
            return std::ranges::any_of(each.second.boundary, [](ZrDbObjectId id) { return id.isErased(); });
        };
        if (isDrawnAgain || std::ranges::any_of(hatches, hasLostEdges))
            generateQueuedGraphics(true); // others have them now, and are found where they are drawn
        takeHeirs(hatches);
        Round round{rest, laterObjects(rest), m_earlier, m_hatchesOfUnited};
        std::map<ZrDbObjectId, Change> left;
        for (auto& [hatch, change] : hatches) {
            const bool isInVain = std::exchange(change.wasTried, true) && !rest.isLast;
            if (isInVain || !follow(hatch, change, round))
                left.emplace(hatch, std::move(change));
            else if (round.behind.contains(hatch))
                m_behind.add(hatch, std::move(change));
        }
        m_waiting = std::move(left); // without what they have caused themselves
        m_incomplete.merge(round.incomplete);
        round.tell();
    }

    std::map<ZrDbObjectId, Change> m_waiting;
    FollowersBehind<Change> m_erased{isErased}, m_behind{isShutIn};
    FollowedChanges m_moves;             // since the last command
    std::vector<ZrDbObjectId> m_changed; // or new, whether anything follows them or not
    HeirsOfEdges m_heirs;
    HatchesOfUnited m_hatchesOfUnited;
    EarlierAreas m_earlier;
    std::set<ZrDbObjectId> m_incomplete;     // what they have lost may be drawn again
    const ZrDbDatabase* m_drawing = nullptr; // where something was followed last
    std::uint64_t m_firstHandle = 0;         // of what was drawn there since
    std::uint64_t m_firstOfCommand = 0;      // the same of the last one in a program
    std::ptrdiff_t m_changedBefore = 0;      // it
};

HatchFollower& follower()
{
    static HatchFollower one;
    return one;
}

[[maybe_unused]] const bool follows =
    changesRest.follow([](const RestOfChanges& rest) { follower().followNow(rest); });

} // namespace

void followBoundaryLater(ZrDbObjectId hatch, ZrDbObjectId changed)
{
    if (!isUndoWalking()) // that brings hatches back as they were, also when others are drawn anew for it
        follower().add(hatch, changed);
}

void handHatchesOver(ZrDbObjectId edge, const ZrDbObjectIdArray& heirs)
{
    follower().addHeirs(edge, heirs);
}

void handFollowersOver(ZrDbObjectId curve, const ZrDbObjectIdArray& heirs)
{
    handHatchesOver(curve, heirs);
    if (heirs.length() != 1 || !isFlat(heirs[0]))
        return;
    zrdbHandFieldsOver(curve, heirs[0]);
    zrdbHandSurfacesOver(curve, heirs[0]);
}

void keepHatchMove(ZrDbObjectId hatch, const ZrGeMatrix3d& move)
{
    follower().addMove(hatch, move);
}

void takeHatchAway(ZrDbObjectId hatch)
{
    follower().takeAway(hatch);
}

void keepBoundaryPlace(const ZrDbObject* object)
{
    follower().keepPlace(object);
}

void keepBoundaryMove(const ZrDbObject* object, const ZrGeMatrix3d& move)
{
    follower().keepMove(object, move);
}

void keepBoundaryRemade(const ZrDbBlockReference* reference)
{
    follower().keepRemade(reference);
}

void noteChangeBesideHatches(ZrDbObjectId object)
{
    follower().noteChange(object);
}

bool hatchWaits(ZrDbObjectId hatch)
{
    return follower().waits(hatch);
}

bool leaveHatch(ZrDbObjectId hatch)
{
    return follower().forget(hatch);
}

bool followBoundaryNow(ZrDbObjectId hatch)
{
    return follower().followNow(hatch);
}

void startHatchFollowing()
{
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->addReactor(&follower());
}

void stopHatchFollowing()
{
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->removeReactor(&follower());
}
