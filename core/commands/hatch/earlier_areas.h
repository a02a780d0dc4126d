// What hatches have filled before their boundaries moved. Once all is back where it was, they fill that
// again: looked for among edges that cross each other, it may be found as another area.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "database/ZrDbImpHatch.h"
#include "hatch/followed_areas.h"

struct HatchedArea {
    explicit HatchedArea(const ZrDbImpHatch& hatch);
    void putInto(ZrDbImpHatch& hatch) const;

    std::vector<ZrDbHatchLoop> loops, lostLoops;
    std::vector<ZrGePoint2d> seedPoints;
};

class EarlierAreas
{
public:
    bool canBringBack(const ZrDbHatch& hatch, const ChangedBoundary& changed) const;
    bool bringBack(ZrDbHatch& hatch, const ChangedBoundary& changed); // false: something is elsewhere
    void keep(const ZrDbHatch& hatch, HatchedArea before, const ChangedBoundary& changed);

    void forget(ZrDbObjectId hatch) { m_hatches.erase(hatch); }
    void forgetAll() { m_hatches.clear(); }
    void forgetAllOf(const ZrDbDatabase* database);

private:
    struct Moved {
        std::shared_ptr<const ZrDbCurve> curve; // as it was; null: it is none
        ZrGeMatrix3d move;                      // since then
    };
    struct Earlier {
        HatchedArea area;
        std::map<ZrDbObjectId, Moved> moved;

        void add(const ChangedBoundary& changed);
        bool isAllBack(const ZrGeMatrix3d& toWorld) const;
    };
    struct Hatch {
        std::vector<Earlier> areas;
        std::vector<ZrDbHatchLoop> now; // else somebody has edited it
    };
    static std::vector<Earlier> upToOneThatIsBack(std::vector<Earlier> areas, const ChangedBoundary& changed,
                                                  const ZrGeMatrix3d& toWorld);
    std::map<ZrDbObjectId, Hatch> m_hatches;
};
