// Hatches follow their boundaries at the end of each command: until then both may be on their way.
#include <algorithm>
#include <map>
#include <set>

#include "application/say.h"
#include "boundaries/traced_area.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/area.h"
#include "hatch/hatch_command.h"
#include "hatch/hatch_maker.h"
#include "hatch/message_names.h"
#include "hatch/old_hatches.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "regeneration/layer_colours.h"
#include "runtime/fold.h"
#include "runtime/registry.h"

namespace
{

constexpr double outlineFineness = 1e-2; // of the hatch's size

bool isFilled(const std::vector<ZrDbHatchLoop>& loops, ZrGePoint2d place, double fineness)
{
    return std::ranges::count_if(
               loops, [&](const auto& loop) { return zr::contains(loop.outline(fineness), place); }) %
           2;
}

// What is filled round a seed, or round none: a seed may have been left behind.
std::vector<ZrDbImpHatch::Part> partsOf(const ZrDbImpHatch& hatch, ZrGePoint2d seed)
{
    std::vector<ZrDbImpHatch::Part> parts = hatch.parts();
    std::erase_if(parts, [&](const ZrDbImpHatch::Part& part) {
        return !part.seedPoints.empty() && std::ranges::find(part.seedPoints, seed) == part.seedPoints.end();
    });
    return parts;
}

// Where a changed area may be found when its seed point no longer lies in it: the middle of what the hatch
// fills there, which may have been stretched as well, then on the way to its corners.
std::vector<ZrGePoint2d> otherSeeds(const std::vector<ZrDbImpHatch::Part>& parts, double fineness)
{
    constexpr std::size_t enoughCorners = 16; // each may be traced from
    std::vector<ZrGePoint2d> seeds;
    for (const ZrDbImpHatch::Part& part : parts) {
        ZrDbHatch alone;
        alone.impHatch()->loops = part.loops;
        const ZrGePoint2d middle = alone.impHatch()->middle();
        seeds.push_back(middle);
        const std::vector<ZrGePoint2d> corners = part.loops.front().outline(fineness);
        const std::size_t step = corners.size() / enoughCorners + 1;
        for (const double share : {0.5, 0.9})
            for (std::size_t i = 0; i < corners.size(); i += step)
                if (const ZrGePoint2d place = middle + (corners[i] - middle) * share;
                    isFilled(part.loops, place, fineness))
                    seeds.push_back(place);
    }
    return seeds;
}

bool haveSameObjects(const ZrDbObjectIdArray& a, const ZrDbObjectIdArray& b)
{
    using Objects = std::set<ZrDbObjectId>;
    return Objects(a.begin(), a.end()) == Objects(b.begin(), b.end());
}

// Traced areas may use parts of their objects only.
bool traceAgain(ZrDbHatch& hatch)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    ZrDbObjectIdArray boundary;
    hatch.getAssocObjIds(boundary);
    std::vector<ZrDbHatchLoop> loops;
    ZrGePoint2d min, max;
    if (!data.getGeomExtents2d(min, max))
        return false;
    const double size = min.distanceTo(max), fineness = outlineFineness * size;
    const std::vector<ZrGePoint2d> before = data.seedPoints;
    // Each new seed is kept at once: its part is no longer free for others.
    for (ZrGePoint2d& seed : data.seedPoints) {
        const std::vector<ZrDbImpHatch::Part> parts = partsOf(data, seed);
        TracedArea traced;
        const auto isArea = [&](ZrGePoint2d place) {
            traced = traceAmong(boundary, hatch.normal(), place, size);
            return traced.result == TraceResult::Found;
        };
        // A wall that was moved past its seed leaves it in the room beside, which has other objects around.
        const auto isSameArea = [&](ZrGePoint2d place) {
            return isArea(place) && std::ranges::any_of(parts, [&](const ZrDbImpHatch::Part& part) {
                       return haveSameObjects(part.loops.front().sources, traced.loops.front().objects);
                   });
        };
        std::vector<ZrGePoint2d> places = otherSeeds(parts, fineness);
        places.insert(isFilled(data.loops, seed, fineness) ? places.begin() : places.end(), seed);
        auto found = std::ranges::find_if(places, isSameArea);
        if (found == places.end())
            found = std::ranges::find_if(places, isArea);
        if (found == places.end()) {
            data.seedPoints = before;
            return false;
        }
        seed = *found;
        std::vector<ZrDbHatchLoop> area = hatchLoops(std::move(traced.loops));
        if (before.size() > 1)
            area = loopsBesideOthers(std::move(area), hatch.hatchStyle());
        std::ranges::move(area, std::back_inserter(loops));
    }
    if (loops.empty())
        return false;
    data.loops = std::move(loops);
    return true;
}

// Others stay as they are until the layer is open.
bool isOnOpenLayer(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    if (!entity)
        return true;
    const LayerLook& layer = layerCache()[layerCache().indexOf(entity->layerId())];
    return !layer.isLocked && !layer.isFrozen;
}

struct Change {
    std::set<ZrDbObjectId> boundary; // what was changed of it
    bool isMoved = false;            // the hatch itself
};

// Hatches that lost their boundary, and may get it back.
using Orphans = std::set<ZrDbObjectId>;

// One that has lost its boundary stays as it is.
void follow(ZrDbObjectId id, const Change& change, bool isStretched, Orphans& orphans)
{
    ZrDbObjectIdArray boundary;
    if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch && hatch->associative()) {
        hatch->getAssocObjIds(boundary);
    } else {
        if (change.boundary.empty())
            forgetBoundaryOf(id);
        else if (isOldHatch(id))
            convertOldHatch(id);
        return;
    }
    if (!isOnOpenLayer(id) || !std::ranges::all_of(boundary, isOnOpenLayer)) {
        say(isOnOpenLayer(id) ? Message::BoundaryStaysBehind : Message::HatchStaysBehind);
        return;
    }
    const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch || hatch->assertWriteEnabled() != Zorv::eOk)
        return;
    if (change.isMoved && !isStretched && std::ssize(change.boundary) < boundary.length()) {
        hatch->setAssociative(false);
        hatch->removeAssocObjIds();
        return;
    }
    const bool isDone = hatch->impHatch()->updateHatchBoundary() == Zorv::eOk || traceAgain(*hatch);
    if (isDone && hatch->evaluateHatch() == Zorv::eOk)
        return;
    hatch->setAssociative(false);
    orphans.insert(id);
    say(Message::BoundaryLost);
}

// Once more, now that erased objects are back.
void followAgain(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch)
        return;
    ZrDbObjectIdArray boundary;
    hatch->setAssociative(true);
    hatch->getAssocObjIds(boundary);
    if (boundary.isEmpty() ||
        std::ranges::any_of(boundary, [](ZrDbObjectId each) { return each.isErased(); }))
        hatch->setAssociative(false);
}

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

    void commandEnded(const wchar_t* name) override
    {
        const std::map<ZrDbObjectId, Change> hatches = std::exchange(m_waiting, {});
        const auto isOneOf = [&](std::initializer_list<const wchar_t*> names) {
            return std::ranges::any_of(
                names, [&](const wchar_t* each) { return zr::compareFolded(name, each) == 0; });
        };
        if (isOneOf({L"U", L"UNDO", L"REDO", L"MREDO"})) // these bring hatches back as well
            return;
        if (isOneOf({L"OOPS"}))
            for (const ZrDbObjectId orphan : std::exchange(m_orphans, {}))
                followAgain(orphan);
        if (!hatches.empty())
            m_orphans.clear();
        for (const auto& [hatch, change] : hatches)
            follow(hatch, change, isOneOf({L"STRETCH", L"GRIP_STRETCH"}), m_orphans);
        m_waiting.clear(); // what they have caused themselves
    }
    void commandCancelled(const wchar_t* name) override { commandEnded(name); }
    void commandFailed(const wchar_t* name) override { commandEnded(name); }
    void endDwgOpen(const wchar_t*, ZrDbDatabase* database) override { watchOldHatches(database); }
    void databaseToBeDestroyed(ZrDbDatabase* database) override
    {
        std::erase_if(m_waiting, [=](const auto& each) { return each.first.database() == database; });
        std::erase_if(m_orphans, [=](ZrDbObjectId hatch) { return hatch.database() == database; });
    }

private:
    std::map<ZrDbObjectId, Change> m_waiting;
    Orphans m_orphans;
};

HatchFollower& follower()
{
    static HatchFollower one;
    return one;
}

} // namespace

void followBoundaryLater(ZrDbObjectId hatch, ZrDbObjectId changed)
{
    follower().add(hatch, changed);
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
