/*
 * Turns a click on a curve or on an edge of a body into a Path, the curve that a solid is drawn
 * along. askPath repeats the question until pathFrom accepts a pick; pathFrom gets the curve from
 * pickedLine, refuses what is already a profile and turns the curve so that it begins near the
 * click. sourceOf and seatOf hand the path and the profiles on to the modeler.
 */
#include "surfaces/private/paths.h"

#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "database/coordinates.h"
#include "database/curve_conversion.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbImpEntity.h"
#include "modeler/shape_kernel.h"
#include "questions/questions.h"
#include "requests/meant_places.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/picked_parts.h"
#include "surfaces/message_names.h"

zr::SurfaceSource sourceOf(const Path& path)
{
    return {path.source, zr::SurfaceSource::Path, path.edge};
}

Path pickedLine(const EntityPick& pick)
{
    // Shapes come first, and there only an edge serves; a negative edge number leaves the curve
    // null. Other entities need an end point, and the converted curve belongs to the Path.
    const ZrDbObjectId id = pick.entry.entity;
    if (const zr::SharedShape shape = shapeOfAny(id)) {
        const int edge = edgeOf(shape, pick).number;
        return {edge < 0 ? nullptr : shape->edgeCurve(edge), id, edge};
    }
    const ZrDbObjectPointer<ZrDbCurve> curve(id);
    ZrGeCurve3d* made = nullptr;
    ZrGePoint3d end;
    const bool isPath = curve && curve->getEndPoint(end) == Zorv::eOk &&
                        zrdbConvertZrDbCurveToGelibCurve(curve.object(), made) == Zorv::eOk;
    return {std::unique_ptr<ZrGeCurve3d>(isPath ? made : nullptr), id};
}

static bool beginsAtItsEnd(const ZrGeCurve3d& path, const EntityPick& pick)
{
    return pick.place && isMeantNearer(inWorld(*pick.place), path.endPoint(), path.startPoint());
}

Path pathFrom(const EntityPick& pick, const std::vector<Profile>& profiles)
{
    Path path = pickedLine(pick);
    // A whole profile bars its entity as path, a part only the same edge: one edge of a solid may
    // run along another.
    const bool isProfile = std::ranges::any_of(profiles, [&](const Profile& each) {
        return each.source == path.source && (!each.isPart || each.edge == path.edge);
    });
    if (!path || isProfile) {
        say(isProfile ? Message::PathIsProfile : Message::NoSuchPath);
        return {};
    }
    path.isReversed = beginsAtItsEnd(*path.curve, pick);
    if (path.isReversed)
        path.curve->reverse();
    return path;
}

zr::UsersPlane usersPlane()
{
    return {inWorld(UserVector(1, 0, 0)), inWorld(UserVector(0, 1, 0))};
}

zr::SectionSeat seatOf(const std::vector<Profile>& profiles, const ZrGeCurve3d& path, const ZrGePoint3d* base)
{
    std::vector<Line> sections;
    // The sections only borrow the curves, so the profiles must outlive this call.
    for (const Profile& profile : profiles)
        sections.push_back(profile.line());
    return zr::seatOf(sections, path, usersPlane(), base);
}

Path askPath(unsigned question, const std::vector<Profile>& profiles)
{
    for (;;) {
        EntityPick pick;
        if (!askObject(question, pick, {.isChanged = false}).isGiven())
            return {};
        if (Path path = pathFrom(pick, profiles))
            return path;
    }
}
