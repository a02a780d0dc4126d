/*
 * Remembers up to eight areas that a hatch has filled, oldest first, with what has changed around
 * them since, and puts one back when everything has returned. keep() stores the area from before a
 * change, takeAlong() only records the change, and bringBack() looks for the first area whose
 * objects are all in place. of() hands out copies with the changes summed up instead. When the
 * hatch itself has moved, `changed.others` is the inverse of its move, and broughtAlong() carries
 * the stored areas over before the change is added, so that they are compared where the hatch
 * stands now.
 */
#include "hatchfollowing/earlier_areas.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "geometry/rounding.h"
#include "hatch/compared_areas.h"

namespace
{

// With a range from 0 to 8 the places are at 0, 2, 4, 6 and 8, after the corners. A curve without
// a range is told by its corners alone.
ZrArray<ZrGePoint3d> placesOf(const ZrDbCurve& curve)
{
    constexpr int count = 5; // between its corners: bulges and radii
    ZrArray<ZrGePoint3d> places;
    curve.getStretchPoints(places);
    double from = 0, to = 0;
    if (curve.paramRange(from, to) == Zorv::eOk)
        for (int i = 0; i < count; ++i)
            if (ZrGePoint3d place; curve.pointAt(std::lerp(from, to, i / (count - 1.0)), place) == Zorv::eOk)
                places.append(place);
    return places;
}

double widthOf(const std::vector<ZrDbHatchLoop>& loops)
{
    return outlineWidth * sizeOf({loops, {}});
}

// Places are compared in their order, so a line drawn from the other end counts as elsewhere, and
// a polyline with one more corner fails by the count.
bool liesAs(const ZrDbCurve& one, const ZrDbCurve& other, double width)
{
    const ZrArray<ZrGePoint3d> some = placesOf(one), others = placesOf(other);
    return std::abs(lengthOf(one) - lengthOf(other)) <= width &&
           std::ranges::equal(some, others, [=](const ZrGePoint3d& a, const ZrGePoint3d& b) {
               return a.distanceTo(b) <= width;
           });
}

// Each corner keeps its number.
bool hasCorners(ZrDbObjectId id, const ZrArray<ZrGePoint3d>& corners, double width)
{
    // Without corners a null id is opened, which gives no entity: unknown corners never count as a
    // match.
    const ZrDbObjectPointer<ZrDbEntity> entity(corners.isEmpty() ? ZrDbObjectId() : id);
    ZrArray<ZrGePoint3d> now;
    return entity && entity->getStretchPoints(now) == Zorv::eOk &&
           std::ranges::equal(now, corners, [=](const ZrGePoint3d& a, const ZrGePoint3d& b) {
               return a.distanceTo(b) <= width;
           });
}

// Start, middle and end of the parameter range have to agree. The middle tells an arc from the
// chord between the same ends.
bool lieAlike(const ZrGeCurve3d& one, const ZrGeCurve3d& other, double width)
{
    const auto placeOn = [](const ZrGeCurve3d& curve, double share) {
        const ZrGeInterval range = curve.interval();
        return curve.evalPoint(std::lerp(range.lowerBound(), range.upperBound(), share));
    };
    return std::ranges::all_of(std::initializer_list<double>{0, 0.5, 1}, [&](double share) {
        return placeOn(one, share).distanceTo(placeOn(other, share)) <= width;
    });
}

// No edges kept means no match. They are compared in pairs, so they have to come in the same order
// as before.
bool hasEdges(ZrDbObjectId id, const zr::SharedEdges& edges, double width)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(edges && !edges->empty() ? id : ZrDbObjectId());
    std::vector<std::unique_ptr<ZrGeCurve3d>> now;
    return entity && entity->getEdges(now) == Zorv::eOk &&
           std::ranges::equal(now, *edges,
                              [=](const auto& a, const auto& b) { return lieAlike(*a, *b, width); });
}

// Three corners of the box that aren't in one line fix the plane: a move that leaves them in place
// leaves the area there. Half a turn about the middle is noticed, as it swaps min and max. The
// area needs at least one loop.
bool isInPlace(const ZrGeMatrix3d& move, const HatchedArea& area, const ZrGeMatrix3d& toWorld, double width)
{
    ZrGePoint2d min, max;
    area.loops.front().box().getMinMaxPoints(min, max);
    return std::ranges::all_of(std::initializer_list<ZrGePoint2d>{min, max, {min.x, max.y}},
                               [&](ZrGePoint2d corner) {
                                   const ZrGePoint3d place = toWorld * ZrGePoint3d(corner.x, corner.y, 0);
                                   return place.distanceTo(move * place) <= width;
                               });
}

bool isShownAs(ZrDbObjectId id, const std::shared_ptr<const ShownBlock>& before, const HatchedArea& area,
               const ZrGeMatrix3d& toWorld, double width)
{
    const std::optional<ShownBlock> now = before ? ShownBlock::by(id) : std::nullopt;
    // The place now times the inverse of the one before is the way the reference has gone: from x
    // = 2 to x = 7 it is a shift by 5.
    return now && now->isSamePartAs(*before) &&
           isInPlace(now->place * before->place.inverse(), area, toWorld, width);
}

bool areEqual(const std::vector<ZrDbHatchLoop>& some, const std::vector<ZrDbHatchLoop>& others)
{
    const double width = widthOf(some);
    return std::ranges::equal(some, others, [=](const ZrDbHatchLoop& one, const ZrDbHatchLoop& other) {
        const bool isUntouched =
            (one.isRoundText() && other.isRoundText()) || // these keep to it by themselves
            (one.points == other.points && one.bulges == other.bulges && one.curves == other.curves);
        // Equal shapes from other objects, or from the same ones in another order, are another
        // area. Outlines are compared only where the points differ.
        return one.sources == other.sources &&
               (isUntouched || areSame(one.outline(width / 4), other.outline(width / 4), width));
    });
}

bool isStretched(ZrDbObjectId id, const ZrArray<ZrGePoint3d>& corners, double width)
{
    // No corners means that none are known, which is no proof of a stretch.
    return !corners.isEmpty() && !hasCorners(id, corners, width);
}

// By XCLIP.
bool isCutOtherwise(ZrDbObjectId id, const std::shared_ptr<const ShownBlock>& before)
{
    const std::optional<ShownBlock> now = before ? ShownBlock::by(id) : std::nullopt;
    return now && !now->isSamePartAs(*before);
}

// Or curves were erased, or come back. Else something was hidden or made anew, and may lie where it did
// without being the same.
bool areAllMoves(const ChangedBoundary& changed, const std::set<ZrDbObjectId>& erased, double width)
{
    // Once the hatch has moved, an object whose own move is the identity counts as moved, too.
    // Otherwise the identity is no move, and the object has to show another change below.
    const bool hasHatchMoved = !changed.others.isEqualTo(ZrGeMatrix3d()); // and they with it, perhaps
    return std::ranges::all_of(changed, [&, width](const auto& each) {
        const auto& [id, change] = each;
        const bool isMove = change.move && (hasHatchMoved || !change.move->isEqualTo(ZrGeMatrix3d()));
        if (isMove && !id.isErased()) // a circle that is turned about its middle lies where it did
            return true;
        if (!change.before)
            return !id.isErased() && !change.move &&
                   (isStretched(id, change.corners, width) || isRewritten(id, change) ||
                    isCutOtherwise(id, change.shown));
        const ZrDbObjectPointer<ZrDbCurve> curve(id);
        // A curve passes if it can't be opened, was erased since the first area was kept, or lies
        // elsewhere. A single one that fails makes the whole answer false, and keep() then forgets
        // the hatch.
        return !curve || erased.contains(id) || !liesAs(*curve, *change.before, width);
    });
}

} // namespace

bool isRewritten(ZrDbObjectId id, const BoundaryChange& change)
{
    const ZrRxClass& kind = *id.objectClass();
    // Without corners the value doesn't matter, as hasCorners() says false then.
    const double rounding = zr::roundingAt(change.corners.isEmpty() ? ZrGePoint3d() : change.corners[0]);
    return (kind.isDerivedFrom(ZrDbText::desc()) || kind.isDerivedFrom(ZrDbMText::desc())) && !change.move &&
           hasCorners(id, change.corners, rounding);
}

HatchedArea::HatchedArea(const ZrDbImpHatch& hatch)
    : loops(hatch.loops), lostLoops(hatch.lostLoops), wholeLoops(hatch.wholeLoops),
      seedPoints(hatch.seedPoints)
{
}

void HatchedArea::putInto(ZrDbImpHatch& hatch) const
{
    hatch.loops = loops;
    hatch.lostLoops = lostLoops;
    hatch.wholeLoops = wholeLoops;
    hatch.seedPoints = seedPoints;
}

void EarlierAreas::Moved::bringAlong(const ZrGeMatrix3d& by)
{
    for (ZrGePoint3d& corner : corners)
        corner = by * corner;
    // Edges are given up rather than moved, so hasEdges() says false from now on and the object
    // needs another proof that it is back.
    edges = nullptr;
    if (shown)
        shown = shown->movedBy(by);
    ZrDbEntity* copy = nullptr;
    if (curve)
        curve->getTransformedCopy(by, copy);
    // The curve is const and may be shared with the changes that of() hands out, so a transformed
    // copy takes its place.
    curve.reset(ZrDbCurve::cast(copy));
}

void EarlierAreas::Earlier::bringAlong(const ZrGeMatrix3d& move)
{
    const ZrGeMatrix3d back = move.inverse();
    // A move told for the old place is retold for the new one: go back, do it, come again. After a
    // shift by (10, 0), a quarter turn about (0, 0) is one about (10, 0): that point goes back to
    // (0, 0), stays there and returns.
    others = move * others * back;
    for (Step& step : steps) {
        step.move = move * step.move * back;
        step.others = move * step.others * back;
    }
    for (auto& [id, since] : moved) {
        if (since.move)
            since.move = move * *since.move * back;
        since.bringAlong(move);
    }
}

// It may have come along with the boundary before it became a part of that.
EarlierAreas::Moved EarlierAreas::Earlier::asItWas(ZrDbObjectId id, const BoundaryChange& change) const
{
    // Steps run from oldest to newest, each put on the left: shifts by 5 and then 3 make 8. The
    // object as it was just before this change is then taken back by 8, to where it was when the
    // area was filled.
    ZrGeMatrix3d since;
    for (const Step& step : steps)
        since = step.moveOf(id) * since;
    Moved then{change.before, since, change.corners, change.edges, change.shown};
    if (!since.isEqualTo(ZrGeMatrix3d()))
        then.bringAlong(since.inverse());
    return then;
}

void EarlierAreas::Earlier::add(const ChangedBoundary& changed, const ChangedTogether& together)
{
    // If the boundary has no common move, those that came along are taken to have gone as the
    // others did.
    const Step step{changed.moveOfAll().value_or(changed.others), changed.others, together};
    for (const auto& [id, change] : changed) {
        // asItWas() goes through the steps before this one, so the new step is pushed only at the
        // end. Pushed earlier, this change would count twice.
        if (!moved.contains(id))
            moved.emplace(id, asItWas(id, change));
        Moved& all = moved.at(id);
        // Once a change has no move, the sum stays empty whatever comes later, and being back has
        // to be proved by shape.
        all.move = all.move && change.move ? std::optional(*change.move * *all.move) : std::nullopt;
        if (!change.shown) // nobody knows what its block has shown
            all.shown = nullptr;
    }
    for (auto& [id, since] : moved)
        if (since.move && !changed.contains(id)) // it no longer bounds the hatch, which has gone elsewhere
            since.move = step.moveOf(id) * *since.move;
    others = changed.others * others;
    steps.push_back(step);
    // The two oldest steps become one that names no objects: of 17 steps 16 are left, and shifts
    // of the others by 2 and 3 are kept as 5.
    if (constexpr std::size_t most = 16; steps.size() > most) { // who came along so long ago is forgotten
        steps[1] = {{}, steps[1].others * steps[0].others, {}};
        steps.erase(steps.begin());
    }
}

// Such as a basin that has come out of its shower: wherever it stands now, it didn't matter then.
bool EarlierAreas::Earlier::isIslandSince(ZrDbObjectId id, const std::vector<ZrDbHatchLoop>& now) const
{
    // Lost loops count as well: an object among them had a part in the area then, and has to be
    // back.
    return !hasObject(area.loops, id) && !hasObject(area.lostLoops, id) &&
           std::ranges::any_of(now, [=](const ZrDbHatchLoop& loop) {
               return !loop.isOutline() && loop.sources.contains(id);
           });
}

bool EarlierAreas::Earlier::isAllBack(const ZrDbImpHatch& hatch) const
{
    const double width = widthOf(area.loops);
    const ZrGeMatrix3d toWorld = hatch.toWorld();
    return std::ranges::all_of(moved, [&](const auto& each) {
        const auto& [id, since] = each;
        if (isIslandSince(id, hatch.loops))
            return true;
        // A known move decides alone, even if corners are kept, too. Without it one match among
        // corners, edges and block is enough, and an object that has none of them kept isn't back.
        if (!since.curve)
            return since.move ? isInPlace(*since.move, area, toWorld, width)
                              : hasCorners(id, since.corners, width) || hasEdges(id, since.edges, width) ||
                                    isShownAs(id, since.shown, area, toWorld, width);
        // A curve is judged by where it lies and not by its move, so one that was stretched and
        // stretched back counts as back. One that can't be opened doesn't.
        const ZrDbObjectPointer<ZrDbCurve> curve(id);
        return curve && liesAs(*curve, *since.curve, width);
    });
}

bool EarlierAreas::Earlier::hasStretchedOthers() const
{
    return std::ranges::any_of(moved, [](const auto& each) {
        const Moved& since = each.second;
        return !since.curve && !since.move && !since.corners.isEmpty();
    });
}

bool EarlierAreas::Earlier::hasCutOthers() const
{
    return std::ranges::any_of(
        moved, [](const auto& each) { return isCutOtherwise(each.first, each.second.shown); });
}

// Texts, blocks and solids whose moves were forgotten. Where an edge changes, what nobody knows would let the
// area run out into the next room.
void EarlierAreas::Earlier::leaveForgottenInPlace(const ChangedBoundary& changed)
{
    // Dropped from `moved`, an object counts as unmoved. This is done only if a changed object is
    // in an outline; where only islands have changed, the entries stay.
    const auto hasChanged = [&](ZrDbObjectId id) { return changed.contains(id); };
    if (std::ranges::any_of(area.loops, [=](const ZrDbHatchLoop& loop) {
            return loop.isOutline() && std::ranges::any_of(loop.sources, hasChanged);
        }))
        std::erase_if(moved, [](const auto& each) {
            const auto& [id, since] = each;
            return !since.curve && !since.move && !since.edges && !id.isErased();
        });
}

bool EarlierAreas::isStillBound(const ZrDbHatch& hatch, const ChangedBoundary& changed)
{
    const ZrDbImpHatch& data = *hatch.impHatch();
    // The present area is treated as an earlier one that has seen just this change. Even with all
    // in place, a changed object that isn't in its loops yet makes the answer false, as it may
    // part the area.
    Earlier before{HatchedArea(data)};
    before.add(changed);
    return before.isAllBack(data) &&
           std::ranges::all_of(changed, [&](const auto& each) { return hasObject(data.loops, each.first); });
}

// Empty: there is none.
std::vector<EarlierAreas::Earlier> EarlierAreas::upToOneThatIsBack(std::vector<Earlier> areas,
                                                                   const ChangedBoundary& changed,
                                                                   const ChangedTogether& together,
                                                                   const ZrDbImpHatch& hatch)
{
    for (Earlier& each : areas)
        each.add(changed, together);
    // Each area has got the change by now. If 1 is the first of the areas 0 to 3 that is back, 0
    // and 1 are left and the caller finds it at the end.
    const auto back = std::ranges::find_if(areas, [&](const Earlier& each) { return each.isAllBack(hatch); });
    areas.erase(back == areas.end() ? areas.begin() : back + 1, areas.end());
    return areas;
}

std::vector<EarlierArea> EarlierAreas::of(const ZrDbHatch& hatch, const ChangedBoundary& changed) const
{
    std::vector<EarlierArea> areas;
    const auto known = m_hatches.find(hatch.objectId());
    if (known == m_hatches.end())
        return areas;
    for (Earlier& each : broughtAlong(known->second.areas, hatch, changed)) {
        // Asked before add(): an object stretched for the first time by the present change isn't
        // in `moved` yet and doesn't rule the area out.
        if (each.hasStretchedOthers() || each.hasCutOthers())
            continue; // it might run out into the next room
        // Also before add(), which enters those again that have changed just now, with a fresh
        // start.
        each.leaveForgottenInPlace(changed);
        each.add(changed);
        EarlierArea& earlier = areas.emplace_back(std::move(each.area), ChangedBoundary());
        earlier.changed.others = each.others;
        for (const auto& [id, since] : each.moved)
            earlier.changed[id] = {since.move, since.curve};
    }
    return areas;
}

// To where the hatch has come, as if it had always been there.
std::vector<EarlierAreas::Earlier>
EarlierAreas::broughtAlong(std::vector<Earlier> areas, const ZrDbHatch& hatch, const ChangedBoundary& changed)
{
    if (changed.others.isEqualTo(ZrGeMatrix3d()))
        return areas;
    const ZrGeMatrix3d move = changed.others.inverse();
    const std::unique_ptr<ZrDbHatch> copy(static_cast<ZrDbHatch*>(hatch.clone()));
    for (Earlier& each : areas) {
        // For a hatch shifted by (10, 0) the others have (-10, 0). That takes the copy back, the
        // old area is put in there, and the inverse brings both forward, ready for the next round.
        // If either fails, no areas are returned rather than some in the wrong place.
        if (copy->transformBy(changed.others) != Zorv::eOk)
            return {};
        each.area.putInto(*copy->impHatch());
        if (copy->transformBy(move) != Zorv::eOk)
            return {};
        each.area = HatchedArea(*copy->impHatch());
        each.bringAlong(move);
    }
    return areas;
}

// Before it went elsewhere itself.
static std::vector<ZrDbHatchLoop> loopsLeft(const ZrDbHatch& hatch, const ChangedBoundary& changed)
{
    // Hatch::now was noted before this move, so the present loops are taken back there to be
    // compared with it.
    if (changed.others.isEqualTo(ZrGeMatrix3d()))
        return hatch.impHatch()->loops;
    const std::unique_ptr<ZrDbHatch> copy(static_cast<ZrDbHatch*>(hatch.clone()));
    return copy->transformBy(changed.others) == Zorv::eOk ? copy->impHatch()->loops
                                                          : std::vector<ZrDbHatchLoop>();
}

// Or went back to, as the user has undone what came later. Else somebody has edited it.
bool EarlierAreas::Hatch::hasComeTo(const std::vector<ZrDbHatchLoop>& loops)
{
    // With areas A and B, `now` at C and loops like A: C doesn't fit, then B is taken and doesn't
    // either, then A fits and no areas are left. `areas` is used up, too, when nothing fits.
    while (!areEqual(now, loops)) {
        if (areas.empty())
            return false;
        now = std::move(areas.back().area.loops);
        areas.pop_back();
    }
    return true;
}

void EarlierAreas::Hatch::add(const ChangedBoundary& changed, const LaterObjects& later,
                              const ZrDbHatch& hatch)
{
    for (Earlier& each : areas)
        each.add(changed, later.changedTogether());
    // hasComeTo() compares with this next time. If it weren't noted, the change made here would
    // pass for an edit by somebody else.
    now = hatch.impHatch()->loops;
}

bool EarlierAreas::bringBack(ZrDbHatch& hatch, const ChangedBoundary& changed, const LaterObjects& later)
{
    const auto known = m_hatches.find(hatch.objectId());
    if (known == m_hatches.end())
        return false;
    ZrDbImpHatch& data = *hatch.impHatch();
    // This may drop areas that were undone, so it has to come before they are searched.
    if (!known->second.hasComeTo(loopsLeft(hatch, changed))) {
        m_hatches.erase(known);
        return false;
    }
    if (!areAllMoves(changed, known->second.erased, widthOf(data.loops)))
        return false;
    // A copy is searched. If none is back, the kept areas still lack this change until keep() or
    // takeAlong() adds it.
    std::vector<Earlier> areas = upToOneThatIsBack(broughtAlong(known->second.areas, hatch, changed), changed,
                                                   later.changedTogether(), data);
    if (areas.empty())
        return false;
    areas.back().area.putInto(data);
    areas.pop_back();
    // The older areas have had this change added already; another add() would count it twice.
    known->second.areas = std::move(areas);
    known->second.now = data.loops;
    return true;
}

void EarlierAreas::keep(const ZrDbHatch& hatch, HatchedArea before, const ChangedBoundary& changed,
                        const LaterObjects& later)
{
    constexpr std::size_t most = 8;
    Hatch& known = m_hatches[hatch.objectId()];
    // The lookup above may have made a new entry; forget() takes it out again, along with any
    // older areas.
    if (before.loops.empty() || !areAllMoves(changed, known.erased, widthOf(before.loops)))
        return forget(hatch.objectId());
    // Entered only after areAllMoves() has looked. When such an object comes back, its return
    // counts as a change though it lies just where it did.
    for (const auto& [id, change] : changed)
        if (id.isErased())
            known.erased.insert(id);
    // Only the older areas are brought along, so `before` has to stand where the hatch is now. It
    // is pushed ahead of add(), as this change is the first one since it was filled.
    known.areas = broughtAlong(std::move(known.areas), hatch, changed);
    known.areas.push_back({std::move(before)});
    if (known.areas.size() > most)
        known.areas.erase(known.areas.begin());
    known.add(changed, later, hatch);
}

void EarlierAreas::takeAlong(const ZrDbHatch& hatch, const ChangedBoundary& changed,
                             const LaterObjects& later)
{
    const auto known = m_hatches.find(hatch.objectId());
    if (known == m_hatches.end())
        return;
    // What the hatch filled before this change isn't stored, so bringBack() can't return to it,
    // but the older areas have to learn of the change.
    known->second.areas = broughtAlong(std::move(known->second.areas), hatch, changed);
    known->second.add(changed, later, hatch);
}

void EarlierAreas::forgetMoves()
{
    for (auto& [id, hatch] : m_hatches) {
        // These depend on moves that no longer hold, so they can't be told to be back and are
        // dropped whole.
        std::erase_if(hatch.areas, [](const Earlier& each) {
            return !each.others.isEqualTo(ZrGeMatrix3d()) || each.hasStretchedOthers();
        });
        for (Earlier& each : hatch.areas) {
            each.steps.clear();
            for (auto& [object, moved] : each.moved) {
                // Curves, edges and blocks still tell where things were. An object with none of
                // them can't be proved back any more; of() leaves it in place when an outline
                // changes.
                moved.move.reset();
                // Corners without a move would make hasStretchedOthers() take the object for
                // stretched.
                moved.corners = {}; // a text keeps its own where it is turned
            }
        }
    }
}

void EarlierAreas::forgetAllOf(const ZrDbDatabase* database)
{
    std::erase_if(m_hatches, [=](const auto& each) { return each.first.database() == database; });
}
