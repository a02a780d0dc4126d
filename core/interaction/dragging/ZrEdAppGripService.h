// An application that gives objects grips of its own, in place of theirs, or moves them in its own way.
#pragma once

#include <vector>

#include "database/ZrDbEntity.h"
#include "database/ZrDbFullSubentPath.h"
#include "database/ZrDbGripData.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"

class ZrEdAppGripService
{
public:
    using Status = Zorv::ErrorStatus; // eNotApplicable: this object is left to others

    virtual ~ZrEdAppGripService(); // leaves all documents

    virtual Status appGetGripPoints(const ZrDbEntity&, ZrArray<ZrGePoint3d>&, ZrArray<int>& /*snapModes*/,
                                    ZrArray<int>& /*geometryIds*/)
    {
        return Zorv::eNotApplicable;
    }
    // By their numbers. While they are dragged or copied, the entity is a copy.
    virtual Status appMoveGripPointsAt(ZrDbEntity&, const ZrArray<int>&, const ZrGeVector3d&)
    {
        return Zorv::eNotApplicable;
    }

    // The same with data of the application's own: such grips come first, and move by their data alone.
    virtual Status appGetGripPoints(const ZrDbEntity&, std::vector<ZrDbGripData>&, const GripLook&)
    {
        return Zorv::eNotApplicable;
    }
    virtual Status appMoveGripPointsAt(ZrDbEntity&, const std::vector<std::shared_ptr<void>>& /*appData*/,
                                       const ZrGeVector3d&)
    {
        return Zorv::eNotApplicable;
    }

    // Of a part that is picked without the rest of its object. Each index counts within its path.
    virtual Status getGripPointsAtSubentPath(const ZrDbEntity&, const ZrDbFullSubentPath&,
                                             ZrArray<ZrGePoint3d>&)
    {
        return Zorv::eNotApplicable;
    }
    virtual Status moveGripPointsAtSubentPaths(ZrDbEntity&, const ZrArray<ZrDbFullSubentPath>&,
                                               const ZrArray<int>&, const ZrGeVector3d&)
    {
        return Zorv::eNotApplicable;
    }

    virtual Status appGripStatus(ZrDbEntity&, ZrDb::GripStat) { return Zorv::eNotApplicable; }
};
