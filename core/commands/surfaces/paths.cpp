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

// Whoever has drawn a profile at one end of the path wants it there, wherever he clicks.
static bool isDrawnAt(const ZrGePoint3d& end, const std::vector<Profile>& profiles)
{
    constexpr double near = 1e-6;
    return std::ranges::any_of(profiles,
                               [&](const Profile& each) { return each.room().swell(near).contains(end); });
}

static bool beginsAtItsEnd(const ZrGeCurve3d& path, const EntityPick& pick,
                           const std::vector<Profile>& profiles)
{
    const ZrGePoint3d start = path.startPoint(), end = path.endPoint();
    if (const bool isAtEnd = isDrawnAt(end, profiles); isAtEnd != isDrawnAt(start, profiles))
        return isAtEnd;
    return pick.place && isMeantNearer(inWorld(*pick.place), end, start);
}

Path pathFrom(const EntityPick& pick, const std::vector<Profile>& profiles)
{
    Path path = pickedLine(pick);
    const bool isProfile = std::ranges::any_of(profiles, [&](const Profile& each) {
        return each.source == path.source && (!each.isPart || each.edge == path.edge);
    });
    if (!path || isProfile) {
        say(isProfile ? Message::PathIsProfile : Message::NoSuchPath);
        return {};
    }
    path.isReversed = beginsAtItsEnd(*path.curve, pick, profiles);
    if (path.isReversed)
        path.curve->reverse();
    return path;
}

bool windsRound(const ZrGeCurve3d& path)
{
    constexpr int samples = 64;
    constexpr double leastShare = 0.7;               // of the axis in each place's own, some 45 degrees
    constexpr double level = 1e-3, steepest = 0.966; // 75 degrees
    constexpr double least = 1;                      // radians
    const ZrGeInterval range = path.interval();
    std::vector<ZrGeVector3d> axes;
    ZrGeVector3d sum;
    bool isSteep = false, bendsLevel = true, climbs = false;
    double turn = 0;
    ZrGeVector3d before;
    for (int i = 0; i <= samples; ++i) {
        const double t = range.lowerBound() + range.length() * i / samples;
        const ZrGeVector3d along = path.derivative(t, 1).normal(),
                           axis = along.crossProduct(path.derivative(t, 2));
        if (axis.isZeroLength())
            return false;
        axes.push_back(axis.normal());
        sum += axes.back();
        isSteep |= std::abs(along.z) > steepest;
        bendsLevel &= std::abs(axes.back().crossProduct(along).z) < level;
        climbs |= std::abs(along.z) > level;
        turn += i > 0 ? before.angleTo(along) : 0;
        before = along;
    }
    // The kernel keeps these upright: a track that climbs ever faster, and a road, which would lean by the
    // little that its spline is off.
    if (!isSteep && (!bendsLevel || (climbs && turn < least)))
        return false;
    return !sum.isZeroLength() && std::ranges::all_of(axes, [&](const ZrGeVector3d& axis) {
        return axis.dotProduct(sum.normal()) > leastShare;
    });
}

// Empty: not all of them are closed and flat.
static std::vector<zr::SharedShape> areasOf(const std::vector<Profile>& profiles)
{
    std::vector<zr::SharedShape> areas;
    for (const Profile& profile : profiles) {
        const std::vector<zr::SharedShape> own =
            profile.area ? std::vector{profile.area->shape()} : zr::shapeKernel()->areas(profile.line());
        if (own.size() != 1)
            return {};
        areas.push_back(own.front());
    }
    return areas;
}

zr::SectionSeat takeSeat(const std::vector<Profile>& profiles, Path& path)
{
    const std::vector<zr::SharedShape> areas = areasOf(profiles);
    std::vector<Line> lines;
    for (const Profile& profile : profiles)
        lines.push_back(profile.line());
    const auto seatNow = [&] {
        return areas.empty() ? zr::seatOfLines(lines, *path.curve, drawnRight(profiles.front()))
                             : zr::seatOf(areas, *path.curve);
    };
    const zr::SectionSeat seat = seatNow();
    if (seat.isAtStartOf(*path.curve))
        return seat;
    path.curve->reverse();
    if (const zr::SectionSeat other = seatNow(); other.isAtStartOf(*path.curve)) {
        path.isReversed = !path.isReversed;
        return other;
    }
    path.curve->reverse();
    return seat;
}

ZrGeVector3d drawnRight(const Profile& profile)
{
    constexpr double upright = 0.5; // or leaning by less than 30 degrees
    const ZrDbObjectPointer<ZrDbEntity> source(profile.source);
    const ZrDbExtrusion* const extrusion =
        source && !profile.isPart ? source->impEntity()->extrusion() : nullptr;
    return extrusion && std::abs(extrusion->normal().z) < upright
               ? ZrGeVector3d::kZAxis.crossProduct(extrusion->normal())
               : inWorld(UserVector(1, 0, 0));
}

Path askPath(unsigned question, const std::vector<Profile>& profiles)
{
    for (;;) {
        EntityPick pick;
        if (!askObject(question, pick, {.isChanged = false, .takes = ObjectKind::curveOrBody}).isGiven())
            return {};
        if (Path path = pathFrom(pick, profiles))
            return path;
    }
}
