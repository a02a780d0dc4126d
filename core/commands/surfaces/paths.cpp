#include "surfaces/private/paths.h"

#include <algorithm>

#include "application/say.h"
#include "database/coordinates.h"
#include "database/curve_conversion.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "selection/ZrEntitySelector.h"
#include "surfaces/message_names.h"

static std::unique_ptr<ZrGeCurve3d> lineOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(id);
    ZrGeCurve3d* made = nullptr;
    ZrGePoint3d end;
    const bool isPath = curve && curve->getEndPoint(end) == Zorv::eOk &&
                        zrdbConvertZrDbCurveToGelibCurve(curve.object(), made) == Zorv::eOk;
    return std::unique_ptr<ZrGeCurve3d>(isPath ? made : nullptr);
}

std::unique_ptr<ZrGeCurve3d> pathFrom(const EntityPick& pick, const std::vector<Profile>& profiles)
{
    const auto isPicked = [&](const Profile& each) { return each.source == pick.entry.entity; };
    const bool isProfile = std::ranges::any_of(profiles, isPicked);
    std::unique_ptr<ZrGeCurve3d> path = isProfile ? nullptr : lineOf(pick.entry.entity);
    if (!path) {
        say(isProfile ? Message::PathIsProfile : Message::NoSuchPath);
        return nullptr;
    }
    const ZrGePoint3d click = inWorld(pick.point);
    if (pick.hasPlace && click.distanceTo(path->endPoint()) < click.distanceTo(path->startPoint()))
        path->reverse();
    return path;
}

std::unique_ptr<ZrGeCurve3d> askPath(unsigned question, const std::vector<Profile>& profiles)
{
    for (;;) {
        EntityPick pick;
        if (ZrEntitySelector().pickEntity(pick, rcCoreMsg(question)) != UDStatus::Value)
            return nullptr;
        if (std::unique_ptr<ZrGeCurve3d> path = pathFrom(pick, profiles))
            return path;
    }
}
