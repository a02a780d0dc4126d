#include "modules/snapping/snap_services.h"

#include "database/classic_names.h"
#include "database/coordinates.h"
#include "database/ZrDbFullSubentPath.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "geometry/classic_transforms.h"
#include "input/temporary_variable.h"
#include "input/ZrEdOsnapDisabler.h"
#include "registry/command_registry.h"
#include "requests/input_records.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "scripting/selection_request.h"
#include "scripting/selection_sets.h"
#include "snapping/snap_services.h"
#include "snapping/TrackingPoints.h"

Zorv::ErrorStatus zredGetCurrentOsnapCandidate(ZrApDocument* document, ZrDbFullSubentPath& path)
{
    const ZrApDocImpManager& documents = *ZrApDocImpManager::zrDocMgrObj();
    const auto* const asked = document && documents.isValidDocument(document)
                                  ? static_cast<ZrApDocImpDocument*>(document)
                              : document ? nullptr
                                         : documents.curDocumentImp();
    if (!asked)
        return Zorv::eBadArgument;
    const InputPointEvent& shown = asked->inputPointManagerImp()->pointInfo();
    const bool snaps = !shown.nestedKeyPointEntities.isEmpty();
    path = ZrDbFullSubentPath(snaps ? shown.nestedKeyPointEntities[0] : ZrArray<ZrDbObjectId>(),
                              {ZrDb::kEdgeSubentType, snaps ? shown.keyPointGsSelectionMark[0] : 0});
    return Zorv::eOk;
}

Zorv::ErrorStatus zredGetCurrentDizuDiveModes(int& modes, int& history)
{
    const TrackingPoints* const tracking = currentTrackingPoints();
    if (!tracking)
        return Zorv::eNotApplicable;
    if (tracking->followed().empty())
        return Zorv::eOk;
    const int mode = tracking->followed().front().mode;
    const bool isMark = mode == TrackingPoints::Mark;
    history = isMark ? PointHistory::ObjectTracked
              : mode ? PointHistory::ObjectSnapped
                     : PointHistory::PolarTracked;
    if (mode && !isMark)
        modes = mode;
    return Zorv::eOk;
}

void zredCvent2l(double* point)
{
    const ZrGePoint3d own(point[0], point[1], point[2]);
    cvwtl((toMatrix(mp) * own).data(), point);
}

Zorv::ErrorStatus zredGetEntitiesAtPoint(const ZrGePoint3d& point, ZrArray<ZrDbObjectId>& ids)
{
    constexpr double beside = 1e-5;
    ids.clear();
    const TemporaryVariable all(L"SELECTIONOFFSCREEN", 0);
    ZrGePoint3d user;
    cvwtu(point.data(), user.data());
    const ZrGePoint3d from = user + ZrGeVector3d(beside, beside, 0),
                      to = user - ZrGeVector3d(beside, beside, 0);
    zds_name set{};
    int count = 0;
    if (zredSSGet(L"_C", from.data(), to.data(), nullptr, &set) != ListStatus::Normal ||
        zredSSLength(&set, &count) != ListStatus::Normal)
        return Zorv::eOk;
    for (int i = 0; i < count; ++i) {
        zds_name name{};
        ZrDbObjectId id;
        if (zredSSName(&set, i, &name) == ListStatus::Normal && zrdbGetObjectId(id, name) == Zorv::eOk &&
            !ids.contains(id))
            ids.append(id);
    }
    zredSSFree(&set);
    return Zorv::eOk;
}

ZrEdOsnapDisabler* zrediGetOsnapDisabler(bool also3d)
{
    return new ZrEdOsnapDisabler(also3d);
}

void zrediReleaseOsnapDisabler(ZrEdOsnapDisabler* disabler)
{
    delete disabler;
}

bool zrcoreDizudiveMarkerPointAdd(const ZrGePoint3d& point)
{
    TrackingPoints* const tracking = currentTrackingPoints();
    return tracking && tracking->addMark(point);
}

void zrcoreDizudiveMarkerPauseTimeSet(int milliseconds)
{
    if (currentTrackingPoints())
        TrackingPoints::setPause(milliseconds);
}
