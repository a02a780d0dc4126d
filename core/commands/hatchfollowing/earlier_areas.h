// What hatches have filled before their boundaries moved. Once all is back where it was, they fill that
// again: looked for among edges that cross each other, it may be found as another area. And an area that was
// parted is whole again as soon as nothing parts it.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "database/ZrDbImpHatch.h"
#include "hatchfollowing/followed_areas.h"

struct HatchedArea {
    explicit HatchedArea(const ZrDbImpHatch& hatch);
    void putInto(ZrDbImpHatch& hatch) const;

    std::vector<ZrDbHatchLoop> loops, lostLoops, wholeLoops;
    std::vector<ZrGePoint2d> seedPoints;
};

// A text that lies where it did, and says something else: a field in it tells another size, say.
bool isRewritten(ZrDbObjectId id, const BoundaryChange& change);

struct EarlierArea {
    HatchedArea area;
    ChangedBoundary changed; // since then
};

class EarlierAreas
{
public:
    static bool isStillBound(const ZrDbHatch& hatch, const ChangedBoundary& changed); // all is where it was
    std::vector<EarlierArea> of(const ZrDbHatch& hatch,
                                const ChangedBoundary& changed) const; // first ones first
    bool bringBack(ZrDbHatch& hatch, const ChangedBoundary& changed,
                   const LaterObjects& later); // false: something is elsewhere
    void keep(const ZrDbHatch& hatch, HatchedArea before, const ChangedBoundary& changed,
              const LaterObjects& later);
    void takeAlong(const ZrDbHatch& hatch, const ChangedBoundary& changed, const LaterObjects& later);

    void forget(ZrDbObjectId hatch) { m_hatches.erase(hatch); }
    void forgetMoves(); // some were undone or done again: their curves still tell where they were
    void forgetAllOf(const ZrDbDatabase* database);

private:
    struct Moved {
        std::shared_ptr<const ZrDbCurve> curve;       // as it was; null: it is none
        std::optional<ZrGeMatrix3d> move;             // since then; nothing: it has another shape
        ZrArray<ZrGePoint3d> corners = {};            // as they were, of what else can be stretched
        zr::SharedEdges edges = {};                   // likewise, of regions and bodies
        std::shared_ptr<const ShownBlock> shown = {}; // likewise, of references

        void bringAlong(const ZrGeMatrix3d& move);
    };
    struct Step {
        ZrGeMatrix3d move, others; // of what bounded the hatch and has changed, and of all that stayed
        ChangedTogether objects;

        const ZrGeMatrix3d& moveOf(ZrDbObjectId id) const { return objects.holds(id) ? move : others; }
    };
    struct Earlier {
        HatchedArea area;
        std::map<ZrDbObjectId, Moved> moved = {};
        ZrGeMatrix3d others = {}; // towards the hatch
        std::vector<Step> steps = {};

        void bringAlong(const ZrGeMatrix3d& move);
        void add(const ChangedBoundary& changed, const ChangedTogether& together = {});
        Moved asItWas(ZrDbObjectId id, const BoundaryChange& change) const;
        bool isIslandSince(ZrDbObjectId id, const std::vector<ZrDbHatchLoop>& now) const;
        bool isAllBack(const ZrDbImpHatch& hatch) const;
        bool hasStretchedOthers() const; // than curves: what these have passed nobody knows
        bool hasCutOthers() const;       // by XCLIP, otherwise than then: likewise
        void leaveForgottenInPlace(const ChangedBoundary& changed);
    };
    struct Hatch {
        std::vector<Earlier> areas;
        std::vector<ZrDbHatchLoop> now;
        std::set<ZrDbObjectId> erased; // since the first one

        bool hasComeTo(const std::vector<ZrDbHatchLoop>& loops);
        void add(const ChangedBoundary& changed, const LaterObjects& later, const ZrDbHatch& hatch);
    };
    static std::vector<Earlier> broughtAlong(std::vector<Earlier> areas, const ZrDbHatch& hatch,
                                             const ChangedBoundary& changed);
    static std::vector<Earlier> upToOneThatIsBack(std::vector<Earlier> areas, const ChangedBoundary& changed,
                                                  const ChangedTogether& together, const ZrDbImpHatch& hatch);
    std::map<ZrDbObjectId, Hatch> m_hatches;
};
