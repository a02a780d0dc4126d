// The objects round a hatch that may bound its areas.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "boundaries/traced_area.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/box_tree.h"
#include "geometry/matrices.h"

class GoneEdges;
class ZrRxClass;

std::optional<zr::FlatBox> boxIn(const ZrGeMatrix3d& toPlane, ZrDbObjectId id); // nothing: it is endless
double areaWithin(ZrDbObjectId id,
                  const ZrGeVector3d& normal); // its outer outlines; 0: it has none by itself

bool mayBound(const ZrRxClass& kind); // texts cut holes, and blocks hold either

// What has changed in one command, and was there before it. What doesn't bound a hatch may have come along
// with what does.
struct ChangedTogether {
    std::shared_ptr<const std::set<ZrDbObjectId>> objects; // null: there are too many to keep, or none
    std::uint64_t firstNewHandle = 0;

    bool holds(ZrDbObjectId id) const;
};

// What may bound a hatch, of a block from some handle on: edges that were cut, joined or taken apart go on in
// them.
class LaterObjects
{
public:
    explicit LaterObjects(std::uint64_t firstHandle, std::set<ZrDbObjectId> changed = {})
        : m_firstHandle(firstHandle),
          m_changed(std::make_shared<const std::set<ZrDbObjectId>>(std::move(changed)))
    {
    }
    const ZrDbObjectIdArray& in(ZrDbObjectId block);
    ZrDbObjectIdArray near(ZrDbObjectId block, const ZrGeMatrix3d& toPlane,
                           const zr::FlatBox& place); // or endless
    bool haveChanged(ZrDbObjectId id) const           // with the boundary, or are new
    {
        return m_changed->contains(id);
    }
    const std::set<ZrDbObjectId>& changed() const { return *m_changed; }
    ChangedTogether changedTogether() const;
    using Places = std::vector<std::pair<ZrDbObjectId, ZrDbExtents>>; // none: it is endless
    const Places& movedIn(ZrDbObjectId block) const;                  // or got another color, or the like

private:
    const std::uint64_t m_firstHandle;
    const std::shared_ptr<const std::set<ZrDbObjectId>> m_changed;
    std::map<ZrDbObjectId, ZrDbObjectIdArray> m_objects;
    std::map<ZrDbObjectId, Places> m_places;
    mutable std::map<ZrDbObjectId, Places> m_moved; // each hatch asks for them
};

ZrDbObjectIdArray objectsAt(const ZrDbEntity& entity); // none: there are too many to look at each
// On walls and roofs only what lies in their plane bounds a hatch, unless edges before or behind it have done
// so already. In plans all that is drawn there does.
ZrDbObjectIdArray objectsBounding(const ZrDbHatch& hatch);
// The same of those that have moved: the former finds them where they were drawn last.
ZrDbObjectIdArray movedObjectsBounding(const ZrDbHatch& hatch, const LaterObjects& later);
TracedArea traceAgain(const ZrDbHatch& hatch, const ZrDbObjectIdArray& objects, ZrGePoint2d seed, double size,
                      TraceAmong choice = {});
// What has bounded the hatch once: its edges may reach there again.
void addWatched(const ZrDbObjectIdArray& near, const ZrDbHatch& hatch, ZrDbObjectIdArray& boundary);
void addThoseOn(const GoneEdges& edges, const ZrDbObjectIdArray& near, const ZrDbObjectIdArray& boundary,
                ZrDbObjectIdArray& others);
// An edge that is gone may have been joined to another object, which lies there then. All others that cross
// the hatch have let it be whole until now.
void addHeirs(const ZrDbObjectIdArray& near, const ZrDbHatch& hatch, const ZrDbObjectIdArray& boundary,
              ZrDbObjectIdArray& later);
// Curves between two ends of the boundary that nothing else meets: corners that were rounded or bevelled.
void addBridges(const ZrDbObjectIdArray& near, const ZrDbHatch& hatch, ZrDbObjectIdArray& boundary);

class Neighbours
{
public:
    Neighbours(const ZrDbHatch& hatch, const ZrDbObjectIdArray& own);

    // That the area reaches, or could reach now that its own have changed.
    ZrDbObjectIdArray around(const ZrDbImpHatch::Part& part) const;
    ZrDbObjectIdArray around(const ZrDbImpHatch::Part& part, const ZrDbObjectIdArray& later);

private:
    using Boxes = std::map<ZrDbObjectId, zr::FlatBox>;
    void add(Boxes& boxes, const ZrDbObjectIdArray& objects) const;
    static ZrDbObjectIdArray meeting(const zr::FlatBox& reach, const Boxes& boxes);
    zr::FlatBox reachOf(const ZrDbImpHatch::Part& part) const;

    const ZrGeMatrix3d m_toPlane;
    Boxes m_own, m_later;
};
