#include "hatch/hatch_following.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <tuple>
#include <utility>

#include "application/say.h"
#include "boundaries/traced_area.h"
#include "database/fields/field_code.h"
#include "database/hatch/filled_area.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "display/partial_regeneration.h"
#include "geometry/area.h"
#include "hatch/compared_areas.h"
#include "hatch/hatch_maker.h"
#include "hatch/message_names.h"
#include "hatch/old_hatches.h"
#include "notices/following.h"
#include "notices/succession.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "regeneration/seen_parts.h"
#include "undo/ZrDocUndoController.h"

using Part = ZrDbImpHatch::Part;
using Objects = std::set<ZrDbObjectId>;

namespace
{

struct Change {
    Objects boundary;         // what was changed of it, or has left it
    bool isMoved = false;     // the hatch itself
    bool isStretched = false; // by STRETCH, which leaves it to its boundary
    bool isToldOf = false;    // it waits for a layer or a reference
};

Objects asSet(const ZrDbObjectIdArray& ids)
{
    return {ids.begin(), ids.end()};
}

// All over what it fills: an area is found again from any place in it.
std::vector<ZrGePoint2d> placesIn(const std::vector<ZrDbHatchLoop>& loops)
{
    constexpr std::size_t enoughCorners = 16;
    const double fineness = outlineFineness * sizeOf({loops, {}});
    ZrDbHatch area;
    area.impHatch()->loops = loops;
    const ZrGePoint2d middle = area.impHatch()->middle();
    std::vector<ZrGePoint2d> places{middle};
    const FilledPlaces filled(loops, fineness);
    const Outline corners = loops.front().outline(fineness);
    const std::size_t step = corners.size() / enoughCorners + 1;
    for (const double share : {0.5, 0.9})
        for (std::size_t i = 0; i < corners.size(); i += step)
            if (const ZrGePoint2d place = middle + (corners[i] - middle) * share; filled.holds(place))
                places.push_back(place);
    return places;
}

bool liesIn(const IndexedOutline& outline, const ZrDbHatchLoop& loop)
{
    return std::ranges::all_of(outlineOf(loop), [&](ZrGePoint2d corner) { return outline.contains(corner); });
}

std::vector<bool> areIslandsInside(const std::vector<ZrDbHatchLoop>& loops)
{
    std::vector<IndexedOutline> outlines;
    for (const ZrDbHatchLoop& loop : loops)
        if (loop.isOutline())
            outlines.emplace_back(outlineOf(loop));
    std::vector<bool> areInside;
    for (const ZrDbHatchLoop& loop : loops)
        areInside.push_back(!loop.isOutline() && std::ranges::any_of(outlines, [&](const auto& outline) {
            return liesIn(outline, loop);
        }));
    return areInside;
}

// Islands that have left their area go on leaving room in it, and fill nothing beside.
void keepIslandsEmpty(std::vector<ZrDbHatchLoop>& loops, const std::vector<ZrDbHatchLoop>& before)
{
    constexpr int cuts = ZrDbHatch::kTextbox | ZrDbHatch::kDerived; // as texts do
    const std::vector<bool> areInside = areIslandsInside(loops), wereInside = areIslandsInside(before);
    for (std::size_t i = 0; i < loops.size(); ++i)
        if (!loops[i].isRoundText() && (wereInside[i] || (before[i].type & cuts) == cuts))
            loops[i].type = areInside[i] ? loops[i].type & ~cuts : loops[i].type | cuts;
}

// As whole objects, wherever these are now. False: they don't close, or only parts of them have bounded it.
bool takeObjectsAnew(const ZrDbHatch& hatch, std::vector<ZrDbHatchLoop>& loops)
{
    ZrDbHatch area;
    area.setNormal(hatch.normal());
    area.impHatch()->loops = loops;
    if (area.impHatch()->updateHatchBoundary() != Zorv::eOk)
        return false;
    loops.swap(area.impHatch()->loops);
    keepIslandsEmpty(loops, area.impHatch()->loops);
    return true;
}

// A hatch that looks at its boundary again.
class Follower
{
public:
    // `known` are its objects and those that have left it, but may be back.
    Follower(const ZrDbHatch& hatch, const Objects& known, const Objects& changed)
        : m_hatch(hatch), m_changed(changed)
    {
        for (const ZrDbObjectId id : known)
            if (!id.isErased())
                m_objects.append(id);
        for (const ZrDbObjectId id : changed)
            if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
                m_places.emplace_back(id, placeOf(*entity));
    }

    // False: an area doesn't close any more, or another one is there.
    bool follow(Part& area) const
    {
        return !isReached(area) || followIslands(area) ||
               (area.seedPoints.empty() && takeObjectsAnew(m_hatch, area.loops)) || traceAgain(area);
    }

private:
    zr::FlatBox placeOf(const ZrDbEntity& entity) const
    {
        ZrDbExtents box;
        if (entity.getGeomExtents(box) != Zorv::eOk) // it is endless
            return {{-HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL}};
        box.transformBy(ZrGeMatrix3d::worldToPlane(m_hatch.normal()));
        return {{box.minPoint().x, box.minPoint().y}, {box.maxPoint().x, box.maxPoint().y}};
    }

    bool isChanged(const ZrDbHatchLoop& loop) const
    {
        return std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) { return m_changed.contains(id); });
    }

    bool isReached(const Part& area) const
    {
        const zr::FlatBox box = boxOf(area.loops.front());
        return std::ranges::any_of(area.loops, [&](const auto& loop) { return isChanged(loop); }) ||
               std::ranges::any_of(m_places, [&](const auto& each) { return each.second.meets(box); });
    }

    // Where nothing else has changed, and each lies apart from all others, these needn't be looked at: a hall
    // may have thousands.
    bool followIslands(Part& area) const
    {
        std::vector<ZrDbHatchLoop> changed, others;
        for (const ZrDbHatchLoop& loop : area.loops)
            (isChanged(loop) ? changed : others).push_back(loop);
        Objects islands;
        for (const ZrDbHatchLoop& loop : changed)
            if (loop.sources.length() != 1 || !islands.insert(loop.sources[0]).second)
                return false;
        const zr::FlatBox all = boxOf(area.loops.front());
        if (isChanged(area.loops.front()) || std::ranges::any_of(m_places, [&](const auto& each) {
                return each.second.meets(all) && !islands.contains(each.first);
            }))
            return false;
        std::erase_if(changed, [](const ZrDbHatchLoop& loop) { return loop.sources[0].isErased(); });
        if (!changed.empty() && !takeObjectsAnew(m_hatch, changed))
            return false;
        std::vector<ZrDbImpHatch::Shown> edges{{&others.front(), false}};
        std::vector<zr::FlatBox> boxes;
        std::transform(others.begin() + 1, others.end(), std::back_inserter(boxes), boxOf);
        const IndexedOutline outline(outlineOf(others.front()));
        for (const ZrDbHatchLoop& loop : changed) {
            const auto meets = [box = boxOf(loop)](const zr::FlatBox& other) { return other.meets(box); };
            if (!liesIn(outline, loop) || std::ranges::any_of(boxes, meets))
                return false;
            boxes.push_back(boxOf(loop));
            edges.push_back({&loop, false});
        }
        if (FilledArea(edges).findMeetings())
            return false;
        std::ranges::move(changed, std::back_inserter(others));
        area.loops = std::move(others);
        return true;
    }

    // The outline is the former one, with an island that has come upon it or has left it; else it is a
    // neighbour's.
    static bool isWithin(const ZrDbObjectIdArray& some, const ZrDbObjectIdArray& others)
    {
        const Objects one = asSet(some), other = asSet(others);
        return std::ranges::includes(one, other) || std::ranges::includes(other, one);
    }

    // Among its own objects alone. Of the areas that are found from places of the former one, the same one
    // has the same objects around it. Where several have, it is that with the clicked place.
    bool traceAgain(Part& area) const
    {
        const ZrDbObjectIdArray sources = area.loops.front().sources;
        const std::vector<ZrGePoint2d> filled = placesIn(area.loops);
        const ZrGePoint2d clicked = area.seedPoints.empty() ? filled.front() : area.seedPoints.front();
        std::vector<ZrGePoint2d> places{clicked};
        const auto hasOtherParts = [&](ZrDbObjectId id) { // nobody knows which of them have bounded it
            return m_changed.contains(id) && id.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
        };
        if (std::ranges::none_of(sources, hasOtherParts)) {
            std::ranges::copy(filled, std::back_inserter(places));
            if (std::vector outline{area.loops.front()}; takeObjectsAnew(m_hatch, outline))
                std::ranges::copy(placesIn(outline),
                                  std::back_inserter(places)); // it may have gone elsewhere
        }
        std::vector<Outline> known;
        std::tuple<bool, bool, std::ptrdiff_t> most;
        bool isFound = false;
        for (const ZrGePoint2d place : places) {
            if (std::ranges::any_of(known, [&](const Outline& each) { return zr::contains(each, place); }))
                continue;
            std::vector<ZrDbHatchLoop> loops = traceAt(place, sizeOf(area));
            if (loops.empty())
                continue;
            const Outline& outline = known.emplace_back(outlineOf(loops.front()));
            if (!isWithin(sources, loops.front().sources))
                continue;
            const bool isSame = asSet(sources) == asSet(loops.front().sources);
            const auto holds = [&](ZrGePoint2d each) { return zr::contains(outline, each); };
            const std::tuple likeness(isSame, holds(clicked), std::ranges::count_if(filled, holds));
            if (isFound && likeness <= most)
                continue;
            isFound = true;
            most = likeness;
            area = {std::move(loops), {holds(clicked) ? clicked : place}};
        }
        return isFound;
    }

    // Layers that were turned off hide no edges of a boundary that was chosen before, but what a block
    // doesn't show has never bounded anything.
    std::vector<ZrDbHatchLoop> traceAt(ZrGePoint2d place, double size) const
    {
        const auto isHidden = [](const TracedEdge& edge) {
            return !edge.hiddenBy.isNull() && edge.part && !edge.part->references.isEmpty();
        };
        return hatchLoops(
            traceAmong(m_objects, m_hatch.normal(), {place.x, place.y, m_hatch.elevation()}, size, isHidden)
                .loops);
    }

    const ZrDbHatch& m_hatch;
    const Objects& m_changed;
    ZrDbObjectIdArray m_objects;
    std::vector<std::pair<ZrDbObjectId, zr::FlatBox>> m_places; // of those that were changed
};

// Which was clicked there. What stands upon that place now is an island.
Part areaRound(ZrGePoint2d seed, const Part& part)
{
    std::vector<const ZrDbHatchLoop*> around;
    for (const ZrDbHatchLoop& loop : part.loops)
        if (!loop.isRoundText() && zr::contains(outlineOf(loop), seed))
            around.push_back(&loop);
    std::ranges::sort(around, std::greater(), [](const ZrDbHatchLoop* loop) { return loop->area(); });
    if (around.size() > 1 && around.size() % 2 == 0)
        around.pop_back();
    if (around.empty())
        return part;
    Part area{{*around.back()}, {seed}};
    const IndexedOutline outline(outlineOf(*around.back()));
    for (const ZrDbHatchLoop& loop : part.loops)
        if (std::ranges::find(around, &loop) == around.end() && outline.contains(loop.start()))
            area.loops.push_back(loop);
    return area;
}

// Also those that lie within others.
std::vector<Part> areasOf(const ZrDbImpHatch& hatch)
{
    std::vector<Part> areas;
    for (Part& part : hatch.parts())
        if (part.seedPoints.size() < 2)
            areas.push_back(std::move(part));
        else
            for (const ZrGePoint2d seed : part.seedPoints)
                areas.push_back(areaRound(seed, part));
    return areas;
}

bool isAmong(const std::vector<ZrDbHatchLoop>& loops, const ZrDbHatchLoop& loop)
{
    return std::ranges::any_of(loops, [&](const ZrDbHatchLoop& each) {
        return each.sources == loop.sources && coincide(each, loop);
    });
}

bool followSelected(ZrDbHatch& hatch, const Objects&, const Objects& changed)
{
    std::vector<ZrDbHatchLoop>& loops = hatch.impHatch()->loops;
    const auto isGone = [](ZrDbObjectId id) { return id.isErased(); };
    std::erase_if(loops, [&](const auto& island) { return std::ranges::any_of(island.sources, isGone); });
    if (!takeObjectsAnew(hatch, loops))
        return false;
    ZrDbObjectIdArray back; // islands that had been erased
    for (const ZrDbObjectId id : changed)
        if (!isGone(id) && !hasObject(loops, id))
            back.append(id);
    addLoopsOf(back, hatch);
    return true;
}

bool followPicked(ZrDbHatch& hatch, const Objects& known, const Objects& changed)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    const Follower follower(hatch, known, changed);
    std::vector<Part> areas = areasOf(data);
    std::vector<ZrDbHatchLoop> loops, outlines, texts;
    data.seedPoints.clear();
    for (Part& area : areas) {
        if (!follower.follow(area))
            return false;
        data.seedPoints.insert(data.seedPoints.end(), area.seedPoints.begin(), area.seedPoints.end());
        if (isAmong(outlines, area.loops.front())) // what was between two areas is gone: they are one
            continue;
        outlines.push_back(area.loops.front());
        if (areas.size() > 1)
            area.loops = loopsBesideOthers(std::move(area.loops), hatch.hatchStyle());
        for (ZrDbHatchLoop& loop : area.loops)
            if (!loop.isRoundText())
                loops.push_back(std::move(loop));
            else if (!isAmong(texts, loop)) // it lies in both
                texts.push_back(std::move(loop));
    }
    std::ranges::move(texts, std::back_inserter(loops));
    data.loops = std::move(loops);
    return true;
}

bool hasLostOutline(const ZrDbHatch& hatch)
{
    return std::ranges::any_of(hatch.impHatch()->loops, [](const ZrDbHatchLoop& loop) {
        return loop.isOutline() &&
               std::ranges::any_of(loop.sources, [](ZrDbObjectId id) { return id.isErased(); });
    });
}

bool isOnOpenLayer(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity ? entity->layerId() : ZrDbObjectId());
    return !layer || (!layer->isLocked() && !layer->isFrozen());
}

bool isLoaded(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                  : ZrDbObjectId());
    return !block || !block->isFromExternalReference() || block->xrefDatabase();
}

constexpr std::pair<unsigned, unsigned> reasons[] = {
    // of one, of several
    {Message::HatchStaysBehind, Message::HatchesStayBehind},
    {Message::BoundaryStaysBehind, Message::BoundariesStayBehind},
    {Message::BoundaryIsNotLoaded, Message::BoundariesAreNotLoaded},
    {Message::BoundaryLost, Message::BoundariesLost},
    {Message::HatchLeftBoundary, Message::HatchesLeftBoundaries},
};

// 0: nothing keeps it.
unsigned reasonToWait(ZrDbObjectId hatch, const ZrDbObjectIdArray& boundary)
{
    return !isOnOpenLayer(hatch)                           ? Message::HatchStaysBehind
           : !std::ranges::all_of(boundary, isOnOpenLayer) ? Message::BoundaryStaysBehind
           : !std::ranges::all_of(boundary, isLoaded)      ? Message::BoundaryIsNotLoaded
                                                           : 0;
}

// What has become of a hatch.
struct Outcome {
    unsigned told = 0; // 0: nothing is
    bool waits = false;
};

class HatchFollower : public ZrEditorReactor
{
public:
    void add(ZrDbObjectId hatch, ZrDbObjectId changed)
    {
        Change& change = m_waiting[hatch];
        if (changed == hatch)
            change.isMoved = true;
        else
            change.boundary.insert(changed);
    }
    void addHeirs(ZrDbObjectId old, const ZrDbObjectIdArray& heirs) { m_heirs[old].append(heirs); }

    bool waits(ZrDbObjectId hatch) const { return m_waiting.contains(hatch); }
    bool forget(ZrDbObjectId hatch) { return m_waiting.erase(hatch) > 0; }
    bool followNow(ZrDbObjectId hatch)
    {
        if (!waits(hatch))
            return false;
        Changes change;
        change.insert(m_waiting.extract(hatch));
        Changes others = std::exchange(m_waiting, {});
        follow(std::move(change), true);
        m_waiting.merge(others);
        return true;
    }

    void followAll(const RestOfChanges& rest)
    {
        const ZrDbObjectIdArray roundRestyledTexts = takeHatchesRoundRestyledTexts();
        if (m_waiting.empty() && m_heirs.empty() && m_orphans.empty() && roundRestyledTexts.isEmpty())
            return;
        if (isOneOf(rest.command, {L"U", L"UNDO", L"REDO", L"MREDO"})) // these bring hatches back as well
            return;
        if (isOneOf(rest.command, {L"STRETCH", L"GRIP_STRETCH"}))
            for (auto& [hatch, change] : m_waiting)
                change.isStretched = true;
        for (const ZrDbObjectId id : roundRestyledTexts)
            addTextsOf(id);
        if (!rest.isLast && !isOneOf(rest.command, {L"LISP"})) // a program goes on, and reads nothing yet
            return;
        if (isOneOf(rest.command, {L"OOPS"}))
            for (const auto& [orphan, boundary] : std::exchange(m_orphans, {}))
                tieAgain(orphan, boundary);
        follow(std::exchange(m_waiting, {}), rest.isLast);
        if (m_waiting.empty())
            m_heirs.clear();
    }
    void endDwgOpen(const wchar_t*, ZrDbDatabase* database) override { watchOldHatches(database); }
    void databaseToBeDestroyed(ZrDbDatabase* database) override
    {
        const auto isOfIt = [=](const auto& each) { return each.first.database() == database; };
        std::erase_if(m_waiting, isOfIt);
        std::erase_if(m_left, isOfIt);
        std::erase_if(m_heirs, isOfIt);
        std::erase_if(m_orphans, isOfIt);
    }

private:
    using Changes = std::map<ZrDbObjectId, Change>;

    void addTextsOf(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbHatch> hatch(id);
        for (const ZrDbHatchLoop& loop : hatch ? hatch->impHatch()->loops : std::vector<ZrDbHatchLoop>())
            if (loop.isRoundText())
                m_waiting[id].boundary.insert(loop.sources.begin(), loop.sources.end());
    }

    // Once erased objects are back, unless the user has changed it.
    void tieAgain(ZrDbObjectId id, const std::vector<ZrDbHatchLoop>& before)
    {
        const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
        const auto isGone = [](const ZrDbHatchLoop& loop) {
            return std::ranges::any_of(loop.sources, [](ZrDbObjectId each) { return each.isErased(); });
        };
        if (!hatch || hatch->associative() || std::ranges::any_of(before, isGone) ||
            !std::ranges::equal(hatch->impHatch()->loops, before, {}, &ZrDbHatchLoop::start,
                                &ZrDbHatchLoop::start))
            return;
        hatch->setAssociative(true);
        for (int i = 0; i < hatch->numLoops(); ++i) {
            const ZrDbObjectIdArray& sources = before[static_cast<std::size_t>(i)].sources;
            hatch->setAssocObjIdsAt(i, sources);
            m_waiting[id].boundary.insert(sources.begin(), sources.end());
        }
    }

    // What commands have made of its edges bounds it from now on. Answers what is new.
    ZrDbObjectIdArray takeHeirs(std::vector<ZrDbHatchLoop>& loops) const
    {
        ZrDbObjectIdArray taken;
        for (ZrDbHatchLoop& loop : loops) {
            const int before = loop.sources.length();
            ZrDbObjectIdArray all = std::exchange(loop.sources, {});
            for (int i = 0; i < all.length(); ++i) { // they may have heirs themselves
                const auto known = m_heirs.find(all[i]);
                const ZrDbObjectIdArray heirs =
                    known == m_heirs.end() ? ZrDbObjectIdArray{all[i]} : known->second;
                if (heirs.contains(all[i]))
                    loop.sources.append(all[i]);
                if (i >= before)
                    taken.append(all[i]);
                for (const ZrDbObjectId heir : heirs)
                    if (!all.contains(heir))
                        all.append(heir);
            }
        }
        return taken;
    }

    Outcome follow(ZrDbObjectId id, Change& change, bool isLast)
    {
        if (id.isErased())
            return {0, true};
        const ZrDbObjectPointer<ZrDbHatch> hatch(id);
        if (!hatch) {
            if (change.boundary.empty())
                forgetBoundaryOf(id);
            else if (isOldHatch(id))
                convertOldHatch(id);
            return {};
        }
        ZrDbObjectIdArray boundary;
        hatch->getAssocObjIds(boundary);
        if (!hatch->associative() || boundary.isEmpty())
            return {};
        if (const unsigned reason = reasonToWait(id, boundary))
            return {std::exchange(change.isToldOf, true) ? 0 : reason, true};
        Objects& left = m_left[id];
        std::erase_if(change.boundary, [&](ZrDbObjectId each) { // else the user has taken it away
            return !boundary.contains(each) && !left.contains(each);
        });
        if (change.boundary.empty() && !change.isMoved)
            return {};
        const std::unique_ptr<ZrDbHatch> now(static_cast<ZrDbHatch*>(hatch->clone()));
        const bool hasLeft =
            change.isMoved &&
            (change.boundary.empty() ||
             (!change.isStretched && !std::ranges::includes(change.boundary, asSet(boundary))));
        const ZrDbObjectIdArray heirs = takeHeirs(now->impHatch()->loops);
        change.boundary.insert(heirs.begin(), heirs.end());
        Objects known = left;
        known.insert(boundary.begin(), boundary.end());
        known.insert(heirs.begin(), heirs.end());
        const auto followBoundary = now->numSeedPoints() > 0 ? followPicked : followSelected;
        const bool isDone = !hasLeft && !hasLostOutline(*now) &&
                            followBoundary(*now, known, change.boundary) && now->evaluateHatch() == Zorv::eOk;
        if (!isDone && !isLast) // what has opened may be closed again
            return {0, true};
        if (hatch->upgradeOpen() != Zorv::eOk)
            return {};
        if (isDone) {
            hatch->copyFrom(now.get());
            zr::followObjects(id, heirs);
            left = std::move(known);
            std::erase_if(left, [&](ZrDbObjectId each) { return hasObject(now->impHatch()->loops, each); });
            return {};
        }
        if (!hasLeft && hasLostOutline(*now))
            m_orphans[id] = hatch->impHatch()->loops;
        hatch->setAssociative(false);
        hatch->removeAssocObjIds();
        return {hasLeft ? Message::HatchLeftBoundary : Message::BoundaryLost};
    }

    void follow(Changes hatches, bool isLast)
    {
        std::map<unsigned, int> told;
        for (auto each = hatches.begin(); each != hatches.end();) {
            const Outcome outcome = follow(each->first, each->second, isLast);
            ++told[outcome.told];
            outcome.waits ? ++each : each = hatches.erase(each);
        }
        m_waiting = std::move(hatches); // without what they have caused themselves
        for (const auto& [one, several] : reasons)
            if (const auto reason = told.find(one); reason != told.end())
                reason->second > 1 ? sayLoss(several, reason->second) : sayLoss(one);
    }

    Changes m_waiting;
    std::map<ZrDbObjectId, Objects> m_left; // what has bounded each hatch before
    std::map<ZrDbObjectId, ZrDbObjectIdArray> m_heirs;
    std::map<ZrDbObjectId, std::vector<ZrDbHatchLoop>> m_orphans; // as they were with their boundary
};

HatchFollower& follower()
{
    static HatchFollower one;
    return one;
}

[[maybe_unused]] const bool follows =
    changesRest.follow([](const RestOfChanges& rest) { follower().followAll(rest); }) &&
    objectSucceeded.follow(
        [](ZrDbObjectId old, const ZrDbObjectIdArray& heirs) { follower().addHeirs(old, heirs); });

} // namespace

void followBoundaryLater(ZrDbObjectId hatch, ZrDbObjectId changed)
{
    if (!isUndoWalking()) // that brings hatches back as they were
        follower().add(hatch, changed);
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
    hearEditor(&follower());
}

void stopHatchFollowing()
{
    hearEditorNoMore(&follower());
}
