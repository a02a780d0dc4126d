#include "hatch/followed_areas.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "boundaries/seen_parts.h"
#include "boundaries/traced_area.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "geometry/area.h"
#include "geometry/corners.h"
#include "geometry/samples.h"
#include "hatch/compared_areas.h"
#include "hatch/hatch_maker.h"
#include "modeler/region.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{

using Part = ZrDbImpHatch::Part;

// --- The objects that may bound an area ---

std::optional<zr::FlatBox> boxIn(const ZrGeMatrix3d& toPlane, ZrDbObjectId id) // nothing: it is endless
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    ZrDbExtents extents;
    if (!entity || entity->getGeomExtents(extents) != Zorv::eOk || !extents.isValid())
        return {};
    extents.transformBy(toPlane);
    const ZrGePoint3d &min = extents.minPoint(), &max = extents.maxPoint();
    return zr::FlatBox{{min.x, min.y}, {max.x, max.y}};
}

class Neighbours
{
public:
    Neighbours(const ZrDbHatch& hatch, const ZrDbObjectIdArray& own)
        : m_toPlane(ZrGeMatrix3d::worldToPlane(hatch.normal()))
    {
        add(m_own, own);
    }

    // That the area reaches, or could reach now that its own have changed.
    ZrDbObjectIdArray around(const Part& part) const { return meeting(reachOf(part), m_own); }
    ZrDbObjectIdArray around(const Part& part, const ZrDbObjectIdArray& later)
    {
        if (m_later.empty())
            add(m_later, later);
        const zr::FlatBox reach = reachOf(part);
        ZrDbObjectIdArray near = meeting(reach, m_own);
        near.append(meeting(reach, m_later));
        return near;
    }

private:
    using Boxes = std::map<ZrDbObjectId, zr::FlatBox>;

    void add(Boxes& boxes, const ZrDbObjectIdArray& objects) const
    {
        for (const ZrDbObjectId id : objects)
            if (!m_own.contains(id))
                boxes.emplace(id, boxOf(id));
    }

    static ZrDbObjectIdArray meeting(const zr::FlatBox& reach, const Boxes& boxes)
    {
        ZrDbObjectIdArray near;
        for (const auto& [id, box] : boxes)
            if (box.meets(reach))
                near.append(id);
        return near;
    }

    zr::FlatBox reachOf(const Part& part) const
    {
        ZrGePoint2d min, max;
        part.loops.front().box().getMinMaxPoints(min, max);
        zr::FlatBox reach{min, max};
        for (const ZrDbHatchLoop& loop : part.loops)
            for (const ZrDbObjectId id : loop.sources)
                if (const auto own = m_own.find(id); own != m_own.end() && !id.isErased())
                    reach.extend(own->second);
        return reach;
    }

    zr::FlatBox boxOf(ZrDbObjectId id) const
    {
        return boxIn(m_toPlane, id).value_or(zr::FlatBox{{-HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL}});
    }

    const ZrGeMatrix3d m_toPlane;
    Boxes m_own, m_later;
};

// --- The same area ---

// Where a changed area may be found: at the point that was clicked, in the middle of what the hatch fills
// there, then on the way to its corners. All of them lie in it: beside it may be another room.
std::vector<ZrGePoint2d> seedsIn(const Part& part, double fineness)
{
    constexpr std::size_t enoughCorners = 16; // each may be traced from
    std::vector<ZrGePoint2d> seeds = part.seedPoints;
    ZrDbHatch alone;
    alone.impHatch()->loops = part.loops;
    const ZrGePoint2d middle = alone.impHatch()->middle();
    seeds.push_back(middle);
    const Outline corners = part.loops.front().outline(fineness);
    const std::size_t step = corners.size() / enoughCorners + 1;
    for (const double share : {0.5, 0.9})
        for (std::size_t i = 0; i < corners.size(); i += step)
            seeds.push_back(middle + (corners[i] - middle) * share);
    const FilledPlaces area(part.loops, fineness);
    std::erase_if(seeds, [&](ZrGePoint2d seed) { return !area.holds(seed); });
    return seeds;
}

// Whatever bounded the area does so still, or lies in it: else it has run out into the one beside.
bool hasObjectsOf(const ZrDbHatchLoop& before, const std::vector<ZrDbHatchLoop>& now)
{
    return std::ranges::all_of(before.sources, [&](ZrDbObjectId object) {
        return std::ranges::any_of(now,
                                   [&](const ZrDbHatchLoop& loop) { return loop.sources.contains(object); });
    });
}

// Furniture that stood across a wall may have left: then the area has grown by no more than that covered.
bool hasGrownByWhatLeft(const ZrDbHatchLoop& before, const std::vector<ZrDbHatchLoop>& now,
                        const ZrGeMatrix3d& toPlane)
{
    double covered = 0;
    zr::FlatBox area;
    now.front().box().getMinMaxPoints(area.min, area.max);
    for (const ZrDbObjectId object : before.sources) {
        const auto isOf = [&](const ZrDbHatchLoop& loop) { return loop.sources.contains(object); };
        const ZrDbObjectPointer<ZrDbCurve> curve(object);
        if (std::ranges::any_of(now, isOf) || (curve && !curve->isClosed()))
            continue;
        if (const auto box = boxIn(toPlane, object); box && !box->meets(area))
            covered += (box->max.x - box->min.x) * (box->max.y - box->min.y);
    }
    constexpr double little = 0.02; // of it: what has only just reached into it
    return now.front().area() - before.area() <= covered + little * before.area();
}

// What was drawn meanwhile cuts no holes, unless a hole's edge was made into it.
void leaveOutLaterIslands(std::vector<ZrDbHatchLoop>& area, const Part& before,
                          const ZrDbObjectIdArray& later, double width)
{
    const auto isOldHole = [&](const ZrDbHatchLoop& hole) {
        return std::ranges::any_of(before.loops, [&](const ZrDbHatchLoop& loop) {
            return areSame(hole.outline(width / 4), loop.outline(width / 4), width);
        });
    };
    const auto isLater = [&](ZrDbObjectId id) { return later.contains(id); };
    area.erase(std::remove_if(area.begin() + 1, area.end(),
                              [&](const ZrDbHatchLoop& hole) {
                                  return std::ranges::all_of(hole.sources, isLater) && !isOldHole(hole);
                              }),
               area.end());
}

// An object with several outlines, such as a block, may bound an area by some of them alone: where the hatch
// went on across one, it still does, also where that one lies across its edge now.
class FilledBefore
{
public:
    FilledBefore(const Part& before, const ChangedBoundary& changed, const ZrGeMatrix3d& toPlane,
                 double width)
        : m_before(before), m_changed(changed), m_toPlane(toPlane), m_width(width),
          m_area(before.loops, width / 4)
    {
    }

    bool isAcross(ZrDbObjectId object, const ZrGeCurve2d& curve) const
    {
        const auto samples = zr::samplesOf(curve, m_width);
        const std::optional<ZrGeMatrix3d> move = moveInPlane(object);
        if (!move || samples.isEmpty())
            return false;
        const auto isWithin = [&](ZrGePoint2d end) {
            const ZrGePoint2d place = moved(end, move->inverse());
            return m_area.holds(place) && !m_area.ends(place, m_width);
        };
        if (isWithin(samples.first()) != isWithin(samples.last()))
            return false; // a loose end separates nothing
        Outline thereAndBack(samples.begin(), samples.end());
        thereAndBack.insert(thereAndBack.end(), std::reverse_iterator(samples.end()),
                            std::reverse_iterator(samples.begin()));
        return isAcross(object, std::move(thereAndBack));
    }

    bool isAcrossText(const ZrDbHatchLoop& hole) const
    {
        const auto isSameText = [&](const ZrDbHatchLoop& old) { // which may say more now
            return old.type & ZrDbHatch::kTextbox && old.sources == hole.sources;
        };
        return hole.type & ZrDbHatch::kTextbox && hole.sources.length() == 1 &&
               std::ranges::none_of(m_before.loops, isSameText) &&
               isAcross(hole.sources[0], hole.outline(m_width / 4));
    }

    // An edge that ended it lies in it now, as it was: there is a gap beside.
    bool hasRunOut(const std::vector<ZrDbHatchLoop>& now) const
    {
        constexpr double least = 0.03;
        std::vector<ZrGeMatrix3d> moves;
        for (const ZrDbObjectId id : m_before.loops.front().sources)
            if (const std::optional<ZrGeMatrix3d> move = moveInPlane(id))
                moves.push_back(*move);
            else
                return showsOthers(id) && isMostlyBeside(now);
        const FilledPlaces area(now, m_width / 4);
        const auto isWithin = [&](ZrGePoint2d place) {
            return std::ranges::all_of(moves, [&](const ZrGeMatrix3d& move) {
                const ZrGePoint2d there = moved(place, move);
                return area.holds(there) && !area.ends(there, 2 * m_width);
            });
        };
        return shareOf(m_before.loops.front().outline(m_width / 4), isWithin) > least;
    }

private:
    // A block was made anew, or read again: where its edges have gone, nobody knows.
    bool showsOthers(ZrDbObjectId object) const
    {
        return object.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
    }

    // A wall has gone elsewhere, and left its hatch in the room.
    bool isMostlyBeside(const std::vector<ZrDbHatchLoop>& now) const
    {
        constexpr double most = 0.5;
        const Outline before = m_before.loops.front().outline(m_width / 4),
                      after = now.front().outline(m_width / 4);
        return sharedArea(after, before) < most * sharedArea(after, after);
    }

    // Nothing: the object has another shape.
    std::optional<ZrGeMatrix3d> moveInPlane(ZrDbObjectId object) const
    {
        const auto change = m_changed.find(object);
        const std::optional<ZrGeMatrix3d> move =
            change == m_changed.end() ? m_changed.others : change->second.move;
        return move ? std::optional(m_toPlane * *move * m_toPlane.inverse()) : std::nullopt;
    }
    static ZrGePoint2d moved(ZrGePoint2d place, const ZrGeMatrix3d& move)
    {
        const ZrGePoint3d there = move * ZrGePoint3d(place.x, place.y, 0);
        return {there.x, there.y};
    }

    bool isAcross(ZrDbObjectId object, Outline line) const
    {
        constexpr double least = 0.02; // less are single places, where it meets an edge
        const std::optional<ZrGeMatrix3d> move = moveInPlane(object);
        if (!move)
            return false;
        const ZrGeMatrix3d back = move->inverse();
        for (ZrGePoint2d& place : line)
            place = moved(place, back);
        return shareOf(line, [&](ZrGePoint2d place) { return m_area.holds(place); }) > least &&
               shareOf(line, [&](ZrGePoint2d place) { return m_area.ends(place, m_width); }) <= least;
    }

    const Part& m_before;
    const ChangedBoundary& m_changed;
    const ZrGeMatrix3d m_toPlane;
    const double m_width;
    const FilledPlaces m_area;
};

// Where all objects that make up its outline have moved the same way, the area lies there now.
Part movedWithOutline(Part part, const ChangedBoundary& changed, const ZrGeMatrix3d& toPlane)
{
    std::optional<ZrGeMatrix3d> move;
    for (const ZrDbObjectId id : part.loops.front().sources) {
        const auto change = changed.find(id);
        if (change == changed.end() || !change->second.move ||
            (move && !move->isEqualTo(*change->second.move)))
            return part;
        move = change->second.move;
    }
    if (!move)
        return part;
    const ZrGeMatrix3d inPlane = toPlane * *move * toPlane.inverse();
    for (ZrDbHatchLoop& loop : part.loops)
        loop.transformBy(inPlane);
    for (ZrGePoint2d& seed : part.seedPoints) {
        const ZrGePoint3d now = inPlane * ZrGePoint3d(seed.x, seed.y, 0);
        seed = {now.x, now.y};
    }
    return part;
}

// An edge of an area before the change, and where its surroundings are now. As seen along a normal.
class ChangedEdge
{
public:
    ChangedEdge(ZrDbObjectId id, const BoundaryChange& change, const ZrGeVector3d& normal, double width)
        : m_now(id), m_change(change), m_normal(normal), m_width(width)
    {
    }

    // Of a place beside one of its points: it stays on the same side. Nothing: the point isn't one of its, or
    // is still one, so that the edge has moved along itself, was cut or extended.
    std::optional<ZrGePoint3d> beside(const ZrGePoint3d& point, const ZrGeVector3d& aside) const
    {
        if (!m_now || isOn(*m_now, point))
            return {};
        if (m_change.move)
            return isOn(*m_now, *m_change.move * point) ? std::optional(*m_change.move * (point + aside))
                                                        : std::nullopt;
        if (!m_change.before || !isOn(*m_change.before, point))
            return {};
        ZrGePoint3d place;
        ZrGeVector3d before, now;
        if (!findShare(point, place, before, now))
            return {};
        const ZrGeVector3d left = m_normal.crossProduct(now).normal() * aside.length();
        return place + (m_normal.crossProduct(before).dotProduct(aside) > 0 ? left : -left);
    }

private:
    bool isOn(const ZrDbCurve& curve, const ZrGePoint3d& point) const
    {
        ZrGePoint3d closest;
        return curve.getClosestPointTo(point, m_normal, closest) == Zorv::eOk &&
               m_normal.crossProduct(closest - point).length() <= m_width;
    }

    // The same share of the curve, as it was and as it is, and its directions there.
    bool findShare(const ZrGePoint3d& point, ZrGePoint3d& place, ZrGeVector3d& before,
                   ZrGeVector3d& now) const
    {
        const ZrDbCurve& old = *m_change.before;
        double from = 0, to = 0, fromNow = 0, toNow = 0, param = 0;
        ZrGePoint3d closest;
        if (old.paramRange(from, to) != Zorv::eOk || m_now->paramRange(fromNow, toNow) != Zorv::eOk ||
            old.getClosestPointTo(point, m_normal, closest) != Zorv::eOk ||
            old.getParamAtPoint(closest, param) != Zorv::eOk)
            return false;
        const double paramNow = std::lerp(fromNow, toNow, (param - from) / (to - from));
        return old.tangentAt(param, before) == Zorv::eOk && m_now->pointAt(paramNow, place) == Zorv::eOk &&
               m_now->tangentAt(paramNow, now) == Zorv::eOk;
    }

    const ZrDbObjectPointer<ZrDbCurve> m_now;
    const BoundaryChange& m_change;
    const ZrGeVector3d m_normal;
    const double m_width;
};

struct Inside {
    ZrGePoint3d edge;
    ZrGeVector3d aside; // from there into the area
};

std::vector<Inside> placesAlongEdges(const Part& part, const ZrGeMatrix3d& toWorld)
{
    constexpr int count = 100;
    const double width = outlineWidth * sizeOf(part), inwards = 10 * width;
    const FilledPlaces area(part.loops, width / 4);
    std::vector<Inside> places;
    for (const auto& [place, along] : samplesAlong(part.loops.front().outline(width / 4), count))
        for (const double way : {inwards, -inwards})
            if (const ZrGeVector2d aside = along.normal().perpVector() * way; area.holds(place + aside))
                places.push_back({toWorld * ZrGePoint3d(place.x, place.y, 0),
                                  toWorld * ZrGeVector3d(aside.x, aside.y, 0)});
    return places;
}

// The area stays on the same side of what bounds it.
struct Sides {
    std::vector<ZrGePoint2d> inside, outside;

    // 1: it has all on the inside, -1: all on the outside.
    double shareOf(const Outline& area) const
    {
        const auto isIn = [&](ZrGePoint2d place) { return zr::contains(area, place); };
        const auto held = std::ranges::count_if(inside, isIn) - std::ranges::count_if(outside, isIn);
        return inside.empty() ? 0 : static_cast<double>(held) / static_cast<double>(inside.size());
    }
};

Sides sidesOfChangedEdges(const Part& before, const ChangedBoundary& changed, const ZrGeVector3d& normal)
{
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    const auto flat = [&](const ZrGePoint3d& place) {
        const ZrGePoint3d inPlane = toPlane * place;
        return ZrGePoint2d(inPlane.x, inPlane.y);
    };
    const std::vector<Inside> all = placesAlongEdges(before, toPlane.inverse());
    Sides sides;
    for (const ZrDbObjectId id : before.loops.front().sources) {
        const auto change = changed.find(id);
        if (change == changed.end())
            continue;
        const ChangedEdge object(id, change->second, normal, outlineWidth * sizeOf(before));
        for (const auto& [edge, aside] : all)
            if (const auto inside = object.beside(edge, aside), outside = object.beside(edge, -aside);
                inside && outside) {
                sides.inside.push_back(flat(*inside));
                sides.outside.push_back(flat(*outside));
            }
    }
    return sides;
}

struct Sought {
    Part before; // where it would be had all moved as its outline has
    Sides sides;
};

// Two rooms with one wall between them have the same objects around. Where that wall has moved into what was
// filled, the room that lies in it is the one. And an outline that hasn't changed is the same, whatever its
// edges have been made into.
std::optional<Part> tracedAmong(const ZrDbObjectIdArray& objects, const ZrDbHatch& hatch,
                                const Sought& sought, const FilledBefore& filled,
                                const LeftOut& isLeftOut = {})
{
    const auto& [before, sides] = sought;
    const double size = sizeOf(before), fineness = outlineFineness * size, width = outlineWidth * size;
    const Outline outline = before.loops.front().outline(width / 4);
    std::optional<Part> best;
    double mostAlike = 0;
    std::vector<FilledPlaces> known;
    std::vector<ZrGePoint2d> seeds = seedsIn(before, fineness);
    seeds.insert(seeds.end(), sides.inside.begin(), sides.inside.end());
    for (const ZrGePoint2d seed : seeds) {
        if (std::ranges::any_of(known, [&](const FilledPlaces& area) { return area.holds(seed); }))
            continue;
        TracedArea traced = traceAmong(objects, hatch.normal(), seed, size, isLeftOut);
        if (traced.result != TraceResult::Found)
            continue;
        const std::vector<ZrDbHatchLoop> area = hatchLoops(std::move(traced.loops));
        known.emplace_back(area, fineness);
        const Outline now = area.front().outline(width / 4);
        constexpr double most = 0.5, nearlyAll = 1.1; // of 1.2
        constexpr std::size_t enough = 20;            // of a hundred places: one edge alone says little
        const bool isTold = sides.inside.size() >= enough;
        const double side = sides.shareOf(now), own = likeness(outline, now),
                     alike = own + (own > nearlyAll         ? 1
                                    : side > most && isTold ? side
                                                            : 0);
        if (side < 0)
            continue; // it lies beside
        if (alike <= mostAlike)
            continue;
        const ZrDbHatchLoop& old = before.loops.front();
        if ((hasObjectsOf(old, area) && !filled.hasRunOut(area)) ||
            hasGrownByWhatLeft(old, area, ZrGeMatrix3d::worldToPlane(hatch.normal())) ||
            areSame(now, outline, width)) {
            best = Part{area, {}};
            if (hatch.numSeedPoints())
                best->seedPoints = {seed};
            mostAlike = alike;
        }
    }
    return best;
}

// Only where its own objects don't bound it any more, others that came since may: copied with all that was
// drawn across it, it is the same.
// With all holes that it has had: those that it has lost are filled, but not because the user wanted it.
std::optional<Part> tracedAgain(const ZrDbHatch& hatch, const Part& old, const Part& withAllHoles,
                                const ChangedBoundary& changed, Neighbours& neighbours,
                                const ZrDbObjectIdArray& later)
{
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(hatch.normal());
    const FilledBefore filled(withAllHoles, changed, toPlane, outlineWidth * sizeOf(old));
    const Sought sought{movedWithOutline(old, changed, toPlane),
                        sidesOfChangedEdges(old, changed, hatch.normal())};
    const Part& before = sought.before;
    const ZrDbObjectIdArray near = neighbours.around(before);
    ZrDbObjectIdArray ofLostHoles;
    for (std::size_t i = old.loops.size(); i < withAllHoles.loops.size(); ++i)
        ofLostHoles.append(withAllHoles.loops[i].sources);
    std::optional<Part> area =
        tracedAmong(near, hatch, sought, filled, [&](ZrDbObjectId object, const ZrGeCurve2d& curve) {
            return !ofLostHoles.contains(object) && filled.isAcross(object, curve);
        });
    if (!area)
        area = tracedAmong(near, hatch, sought, filled);
    if (area)
        area->loops.erase(
            std::remove_if(area->loops.begin() + 1, area->loops.end(),
                           [&](const ZrDbHatchLoop& hole) { return filled.isAcrossText(hole); }),
            area->loops.end());
    const auto isThere = [&](const ZrDbHatchLoop& loop) { return hasObjectsOf(loop, area->loops); };
    if (later.isEmpty() || (area && std::ranges::all_of(before.loops, isThere)))
        return area;
    std::optional<Part> withLater = tracedAmong(neighbours.around(before, later), hatch, sought, filled);
    if (!withLater)
        return area;
    leaveOutLaterIslands(withLater->loops, before, later, outlineWidth * sizeOf(before));
    return withLater;
}

} // namespace

static bool mayBound(const ZrRxClass& kind) // texts cut holes, and blocks hold either
{
    const ZrRxClass* const families[] = {ZrDbCurve::desc(), ZrDbRegion::desc(),
                                         ZrDbText::desc(),  ZrDbBlockReference::desc(),
                                         ZrDbMText::desc(), ZrDbDimension::desc()};
    return std::ranges::any_of(families, [&](const ZrRxClass* family) { return kind.isDerivedFrom(family); });
}

const ZrDbObjectIdArray& LaterObjects::in(ZrDbObjectId block)
{
    const auto [known, isNew] = m_objects.try_emplace(block);
    const ZrDbSpace* const space = isNew ? zrdbSpaceOf(block) : nullptr;
    for (ZrDbStub* each = space ? space->last(true) : nullptr; each && each->handle >= m_firstHandle;
         each = ZrDbSpace::previous(each, true))
        if (mayBound(*ZrDbObjectId(each).objectClass()))
            known->second.append(each);
    return known->second;
}

// An island that reaches beyond its area goes on cutting what it covers, as texts do, and fills nothing
// beside.
static void cutOnly(std::vector<ZrDbHatchLoop>& loops)
{
    std::vector<ZrDbHatchLoop*> islands;
    std::vector<Outline> outer;
    ZrDbObjectIdArray outerObjects; // the holes of a region stay in it
    double size = 0;
    for (ZrDbHatchLoop& loop : loops) {
        if (!(loop.type & ZrDbHatch::kExternal)) {
            islands.push_back(&loop);
            continue;
        }
        ZrGePoint2d min, max;
        loop.box().getMinMaxPoints(min, max);
        size = std::max(size, min.distanceTo(max));
        outer.push_back(loop.outline(outlineWidth * min.distanceTo(max)));
        outerObjects.append(loop.sources);
    }
    std::erase_if(islands, [&](const ZrDbHatchLoop* island) {
        return std::ranges::any_of(island->sources,
                                   [&](ZrDbObjectId id) { return outerObjects.contains(id); });
    });
    const auto isWithin = [&](ZrGePoint2d place) {
        return std::ranges::any_of(outer, [=](const Outline& each) {
            return zr::contains(each, place) || isOn(each, place, 2 * outlineWidth * size);
        });
    };
    if (outer.empty())
        return;
    constexpr int cutsAsTexts = ZrDbHatch::kTextbox | ZrDbHatch::kDerived; // but is none
    std::vector<Outline> leaving;
    for (ZrDbHatchLoop* const island : islands)
        if (Outline own = island->outline(outlineWidth * size);
            !(island->type & ZrDbHatch::kTextbox) && !std::ranges::all_of(own, isWithin)) {
            island->type |= cutsAsTexts;
            leaving.push_back(std::move(own));
        }
    // What lies in such an island is filled again: so it has to cut as that does.
    for (ZrDbHatchLoop* const island : islands)
        if (std::ranges::any_of(leaving,
                                [&](const Outline& around) {
                                    return std::ranges::all_of(
                                        island->outline(outlineWidth * size),
                                        [&](ZrGePoint2d place) { return zr::contains(around, place); });
                                }) &&
            !island->isRoundText())
            island->type |= cutsAsTexts;
}

static bool follows(ZrDbImpHatch& data)
{
    const bool isDone = data.updateHatchBoundary() == Zorv::eOk;
    if (isDone)
        cutOnly(data.loops);
    return isDone;
}

// Objects that have cut holes and left, or were hidden, go on being watched.
static ZrDbObjectIdArray thoseComingBack(const ZrDbObjectIdArray& boundary, const ChangedBoundary& changed)
{
    ZrDbObjectIdArray back;
    for (const auto& [id, move] : changed)
        if (!id.isErased() && !boundary.contains(id))
            back.append(id);
    return back;
}

static ZrDbObjectIdArray objectsAt(const ZrDbHatch& hatch) // none: there are too many to look at each
{
    constexpr int most = 10'000;
    ZrDbExtents extents;
    const ZrViewport* const viewport = GetCurVP();
    const ZrDbObjectId space = workingInPaperSpace() ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
    if (!viewport || hatch.ownerId() != space || hatch.getGeomExtents(extents) != Zorv::eOk)
        return {};
    std::optional<DisplayRect> seen;
    for (const ZrGePoint3d& corner : zr::cornersOf(extents.minPoint(), extents.maxPoint())) {
        const ZrGePoint3d place = viewport->cvwtd(corner);
        const DisplayRect here{place.x, place.y, place.x, place.y};
        seen = seen ? seen->united(here) : here;
    }
    ZrDbObjectIdArray near = objectsIn(*seen);
    return near.length() > most ? ZrDbObjectIdArray() : near;
}

// What has bounded the hatch once: its edges may reach there again.
static void addWatched(const ZrDbObjectIdArray& near, const ZrDbHatch& hatch, ZrDbObjectIdArray& boundary)
{
    for (const ZrDbObjectId id : near)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id);
            entity && entity->hasPersistentReactor(hatch.objectId()) && !boundary.contains(id))
            boundary.append(id);
}

// An edge that is gone may have been joined to another object.
static void addHeirs(const ZrDbObjectIdArray& near, const ZrDbObjectIdArray& boundary,
                     ZrDbObjectIdArray& later)
{
    if (std::ranges::none_of(boundary, [](ZrDbObjectId id) { return id.isErased(); }))
        return;
    for (const ZrDbObjectId id : near)
        if (mayBound(*id.objectClass()) && !boundary.contains(id) && !later.contains(id))
            later.append(id);
}

static bool isAmong(const ZrDbHatchLoop& hole, const std::vector<ZrDbHatchLoop>& loops)
{
    return std::ranges::any_of(loops, [&](const ZrDbHatchLoop& loop) {
        return std::ranges::all_of(hole.sources, [&](ZrDbObjectId id) { return loop.sources.contains(id); });
    });
}

// Takes them out of the list.
static Part withLostHoles(Part part, std::vector<ZrDbHatchLoop>& lost)
{
    const Outline outline = part.loops.front().outline(outlineFineness * sizeOf(part));
    std::erase_if(lost, [&](const ZrDbHatchLoop& hole) {
        const bool isWithin = zr::contains(outline, hole.piece(0)->startPoint());
        if (isWithin && !isAmong(hole, part.loops))
            part.loops.push_back(hole);
        return isWithin;
    });
    return part;
}

// Whoever looks for the area again begins there, other programs too: an island may lie there now.
static void keepSeedsInside(ZrDbImpHatch& data)
{
    std::vector<ZrGePoint2d> inside;
    for (const Part& part : data.seedPoints.empty() ? std::vector<Part>() : data.parts()) {
        const FilledPlaces area(part.loops, outlineFineness * sizeOf(part));
        const auto seed =
            std::ranges::find_if(data.seedPoints, [&](ZrGePoint2d each) { return area.holds(each); });
        ZrDbHatch alone;
        alone.impHatch()->loops = part.loops;
        inside.push_back(seed == data.seedPoints.end() ? alone.impHatch()->middle() : *seed);
    }
    data.seedPoints = std::move(inside);
}

Following followBoundary(ZrDbHatch& hatch, const ChangedBoundary& changed, LaterObjects& later,
                         std::vector<ZrDbHatchLoop>& lostHoles)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    ZrDbObjectIdArray boundary;
    hatch.getAssocObjIds(boundary);
    const ZrDbObjectIdArray back = thoseComingBack(boundary, changed);
    if (back.isEmpty() && follows(data)) {
        keepSeedsInside(data);
        return Following::All;
    }
    boundary.append(back);
    for (const ZrDbHatchLoop& hole : lostHoles)
        boundary.append(hole.sources);
    const ZrDbObjectIdArray nearby = objectsAt(hatch);
    addWatched(nearby, hatch, boundary);
    ZrDbObjectIdArray laterObjects = later.in(hatch.ownerId());
    addHeirs(nearby, boundary, laterObjects);
    Neighbours neighbours(hatch, boundary);
    std::vector<Part> parts = data.parts();
    std::size_t lost = 0;
    for (Part& part : parts) {
        const auto isChanged = [&](const ZrDbHatchLoop& loop) {
            return std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) { return changed.contains(id); });
        };
        const ZrDbObjectIdArray near = neighbours.around(part);
        const bool isCutAgain = std::ranges::any_of(back, [&](ZrDbObjectId id) { return near.contains(id); });
        if (!isCutAgain && std::ranges::none_of(part.loops, isChanged))
            continue;
        ZrDbHatch alone;
        alone.setNormal(hatch.normal());
        alone.impHatch()->loops = part.loops;
        if (!isCutAgain && follows(*alone.impHatch())) {
            part.loops = alone.impHatch()->loops;
            continue;
        }
        const Part before = withLostHoles(part, lostHoles);
        if (std::optional<Part> now = tracedAgain(hatch, part, before, changed, neighbours, laterObjects)) {
            std::copy_if(before.loops.begin() + 1, before.loops.end(), std::back_inserter(lostHoles),
                         [&](const ZrDbHatchLoop& hole) { return !isAmong(hole, now->loops); });
            part = std::move(*now);
            if (parts.size() > 1)
                part.loops = loopsBesideOthers(std::move(part.loops), hatch.hatchStyle());
        } else {
            ++lost;
            for (ZrDbHatchLoop& loop : part.loops)
                loop.sources.clear();
        }
    }
    if (lost == parts.size())
        return Following::None;
    data.loops.clear();
    data.seedPoints.clear();
    for (Part& part : parts) {
        std::ranges::move(part.loops, std::back_inserter(data.loops));
        std::ranges::copy(part.seedPoints, std::back_inserter(data.seedPoints));
    }
    keepSeedsInside(data);
    return lost ? Following::Some : Following::All;
}
