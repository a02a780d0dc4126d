/*
 * Pulls profiles into solids, surfaces or changed meshes. The command asks for the profiles, then
 * for the way, during which the taper may be set as well, and shows the first profile as it would
 * become. Picked mesh faces are pulled first and leave the list. The remaining profiles follow a
 * path as a sweep, or go straight by a height or a direction. Areas become solids, and lines
 * become surfaces with a recipe that keeps the expressions.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "application/say.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "geometry/nurbs.h"
#include "geometry/plane.h"
#include "modeler/mesh.h"
#include "modeler/surface.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "solids/areas.h"
#include "solids/standing.h"
#include "surfaces/bodies.h"
#include "surfaces/expressions.h"
#include "surfaces/message_names.h"
#include "surfaces/private/paths.h"
#include "surfaces/profiles.h"
#include "surfaces/surface_commands.h"

namespace
{

// The path counts before the direction, and the direction before the height. The command tests
// them in that order, so whoever fills one leaves those ahead of it empty.
struct Way {
    double height = 0;        // along the area's normal, on the side of the user's Z axis
    ZrGeVector3d direction;   // in the world; null: the height counts
    Path path;                // then only this
    ZrString expression = {}; // of the height
};

// The taper is replaced only by a complete and acceptable answer. After Enter or a cancelled
// expression it stays as it was, and the caller checks whether the user cancelled.
void askTaper(Measure& taper, bool mayFollow)
{
    constexpr double upright = std::numbers::pi / 2;
    for (;;) {
        Measure given;
        const Answer answer = askAngle({mayFollow ? Message::AskTaperOrExpression : Message::AskExtrudeTaper,
                                        taper.value < 0 ? L"-" : L"", std::abs(taper.value)},
                                       given.value, {.kind = AngleKind::Slope});
        if (answer.is(L"Expression")) {
            const auto measure = askMeasure(Sign::Any);
            if (!measure)
                return;
            // Expressions are in degrees, the taper in radians: 45 becomes about 0.785. The text
            // is kept as typed.
            given = {measure->value * std::numbers::pi / 180, measure->expression};
        } else if (answer.isGiven()) {
            // Brings the angle into the half turn on either side of 0: 350 degrees becomes -10.
            given.value = std::remainder(given.value, 2 * std::numbers::pi); // typed below 0
        } else {
            return;
        }
        // At a right angle the sides would lie flat, so anything that comes within a millionth of
        // a radian of it is asked for again.
        if (std::abs(given.value) < upright - 1e-6) {
            taper = given;
            return;
        }
        say(Message::TaperIsTooBig);
    }
}

// What the first profile becomes.
std::unique_ptr<ZrDbEntity> extrudedBody(const Profile& profile, const ZrGeVector3d& way, double taper)
{
    // An area gives a solid, a mere line a surface. Null means that it can't be made, and then
    // nothing is shown.
    if (profile.area) {
        auto solid = std::make_unique<ZrDb3dSolid>();
        return solid->extrude(profile.area.get(), way, taper) == Zorv::eOk ? std::move(solid) : nullptr;
    }
    auto surface = std::make_unique<ZrDbSurface>();
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    const zr::ShapeResult made =
        kernel ? kernel->extrudedLine(profile.line(), way, taper) : zr::ShapeResult();
    return made.shape && surface->setShape(made.shape) == Zorv::eOk ? std::move(surface) : nullptr;
}

// The first one is shown as high as the pointer is.
std::optional<Way> askWay(const std::vector<Profile>& profiles, const ZrGeVector3d& outwards, Measure& taper)
{
    const Profile& first = profiles.front();
    // Stands at the middle of the first profile and points the way it faces, so the pointer's
    // height is measured from there.
    Standing solid{.base = LocalPoint::fromWorld(first.middle()), .axis = LocalVector::fromWorld(outwards)};
    // Height and taper are read when the preview is drawn, so a taper set in an earlier round
    // shows at once.
    const auto shown = [&] { return extrudedBody(first, outwards * shownSize(solid.height), taper.value); };
    // One mesh face among the profiles rules out expressions for them all, as a pulled mesh gets
    // no recipe that could keep one.
    const bool mayFollow = surfacesFollow() && std::ranges::none_of(profiles, &Profile::isMeshFace);
    const unsigned question = mayFollow ? Message::AskHeightOrExpression : Message::AskHeight;
    for (;;) {
        const Answer answer =
            askHeight({.question = question, .last = lastSolid().height, .notNegative = false}, solid, shown);
        if (answer.isGiven()) {
            if (isSize(solid.height)) {
                // Remembered as the default for the next solid; heights from an expression are
                // not.
                lastSolid().height = solid.height;
                return Way{solid.height, {}, {}};
            }
            say(Message::HeightIsZero);
        } else if (answer.is(L"Direction")) {
            const auto direction = askDirectionByPoints();
            if (!direction)
                return {};
            if (!direction->isZeroLength())
                return Way{0, *direction, {}};
            // Two points in one place give no way, so the question is put again, whereas a
            // cancelled direction ends the command.
            say(Message::WayHasNoLength);
        } else if (answer.is(L"Path")) {
            if (Path path = askPath(Message::AskExtrudePath, profiles))
                return Way{0, {}, std::move(path)};
            return {};
        } else if (answer.is(L"Taper")) {
            askTaper(taper, mayFollow);
        } else if (answer.is(L"Expression")) {
            if (const auto measure = askMeasure())
                return Way{measure->value, {}, {}, measure->expression};
        } else {
            return {};
        }
        // The taper and the expression return here both when they were cancelled and when they
        // were merely left. Only the former may end the command.
        if (cancel()) // the taper, or the expression
            return {};
    }
}

// Faces go outwards, flat outlines and lines out of their plane, to the user's side, and other lines up.
ZrGeVector3d outwardsOf(const Profile& profile)
{
    // The order matters: a known outward direction wins, then the normal of the mesh face, and
    // last the profile's own plane, turned to the user.
    if (!profile.outwards.isZeroLength())
        return profile.outwards;
    const ZrDbObjectPointer<ZrDbSubDMesh> mesh(profile.isMeshFace() ? profile.source : ZrDbObjectId());
    ZrGePlane plane;
    if (mesh && mesh->getFacePlane(profile.meshFace, plane) == Zorv::eOk)
        return plane.normal();
    // A straight line has no plane of its own and so no normal; the plane's normal stands in for
    // it.
    return towardsUser(profile.normal().value_or(planeNormal()));
}

// From its end that lies nearer to the face.
std::vector<ZrGePoint3d> pathFrom(const ZrGePoint3d& face, const ZrGeCurve3d& path)
{
    constexpr double fineness = 0.002; // of the distance that it spans
    const ZrGeInterval range = path.interval();
    double size = 0;
    // The end alone would not do, as a closed path ends where it starts. For a circle of radius 5
    // the distances are about 7.07, 10 and 0, so the size is 10 and the polyline may stray by
    // 0.02.
    for (const double share : {0.25, 0.5, 1.})
        size = std::max(
            size, path.startPoint().distanceTo(path.evalPoint(range.lowerBound() + range.length() * share)));
    std::vector<ZrGePoint3d> points = ZrGeNurbCurve3d::fromCurve(path).toPolyline(size * fineness).points();
    // The pull starts at the first point, so a path drawn towards the face is turned round.
    if (points.size() > 1 && face.distanceTo(points.back()) < face.distanceTo(points.front()))
        std::ranges::reverse(points);
    return points;
}

// False means that the mesh was left as it was or refused the pull; the caller counts these.
bool pullFace(const Profile& profile, const Way& way, double taper)
{
    constexpr double along = 1e-6; // then there is nothing between the face and where it goes
    const ZrGeVector3d normal = outwardsOf(profile);
    zr::MeshPull pull{.height = way.height, .direction = way.direction, .taper = taper};
    if (way.path)
        pull.path = pathFrom(profile.middle(), *way.path.curve);
    // The first step decides: that of the path, or else the direction. With a mere height both are
    // null, and the check below is skipped, as the height runs along the normal.
    const ZrGeVector3d first = pull.path.size() > 1 ? pull.path[1] - pull.path[0] : way.direction;
    if (!first.isZeroLength() && std::abs(first.normal().dotProduct(normal)) < along)
        return false;
    const ZrDbObjectPointer<ZrDbSubDMesh> mesh(profile.source, ZrDb::kForWrite);
    return mesh && mesh->extrudeFaces({profile.meshFace}, pull) == Zorv::eOk;
}

// Their numbers change when one is pulled: those behind it move up, and it becomes the last.
void pullMeshFaces(std::vector<Profile>& profiles, const Way& way, double taper)
{
    int failed = 0;
    for (std::size_t i = 0; i < profiles.size(); ++i) {
        if (!profiles[i].isMeshFace())
            continue;
        if (!pullFace(profiles[i], way, taper)) {
            ++failed;
            continue;
        }
        // Of the faces 2, 5 and 7 of one mesh, pulling 2 turns the others into 4 and 6, and
        // pulling 4 then turns 6 into 5. Without this the later pulls would take hold of wrong
        // faces. After a failed pull the numbers stay, which is why that case skips this.
        const long long pulled = profiles[i].meshFace.subentId().index();
        for (std::size_t later = i + 1; later < profiles.size(); ++later)
            if (const ZrDbSubentId id = profiles[later].meshFace.subentId();
                profiles[later].source == profiles[i].source && id.index() > pulled)
                profiles[later].meshFace.setSubentId({id.type(), id.index() - 1});
    }
    // Failed faces go as well. What follows knows only areas and lines.
    std::erase_if(profiles, [](const Profile& each) { return each.isMeshFace(); });
    if (failed > 0)
        say(Message::MeshFacesFailed, failed);
}

// Then it would only slide over itself.
bool liesInPlaneOf(const Profile& profile, const ZrGeVector3d& way)
{
    constexpr double least = 1e-6;
    const std::optional<ZrGeVector3d> normal = profile.normal();
    // Both vectors have length 1, so the product is the sine of the angle between the way and the
    // plane. A profile without a normal passes, as it has no plane to slide in.
    return normal && std::abs(normal->dotProduct(way.normal())) < least;
}

// The profiles stay where they are, and the path comes to them.
void extrudeAlong(const std::vector<Profile>& profiles, Path path, const Measure& taper)
{
    const zr::SectionSeat seat = seatOf(profiles, *path.curve);
    // A sweep runs from the start of the curve, so the profiles must stand at that end.
    if (seat.isOnPath &&
        seat.base.distanceTo(path.curve->endPoint()) < seat.base.distanceTo(path.curve->startPoint())) {
        path.curve->reverse(); // it was drawn from its other end to them
        // Toggled and not just set, as the path may have been reversed before. The recipe passes
        // it on, so that the surface is made again in the same direction.
        path.isReversed = !path.isReversed;
    }
    // The solids and the recipe must agree on this: where the path comes to the profiles, the
    // solids get no stand and the recipe a 1; otherwise they get the seat's base and a 2.
    const bool comes = zr::comesTo(seat, *path.curve);
    const auto alongPath = [&](ZrDb3dSolid& solid, const Profile& profile) {
        const zr::ShapeResult result = zr::shapeKernel()->swept(
            profile.area->shape(), {{path.curve.get()}},
            {.stand = comes ? nullptr : &seat.base, .aligns = false, .taper = taper.value});
        return result.shape ? solid.setShape(result.shape) : result.status;
    };
    makeBodies(profiles, alongPath,
               {zr::SurfaceRecipe::Swept,
                {path.isReversed ? 1. : 0., comes ? 1. : 2., 0, 0, 1, 0, 1, seat.base.x, seat.base.y,
                 seat.base.z, taper.value},
                {sourceOf(path)},
                {},
                {},
                {},
                taper.expression},
               path.used());
}
} // namespace

void extrudeCommand()
{
    std::vector<Profile> profiles = askProfiles(Message::AskToExtrude, Takes::OpenAndMeshFaces);
    if (profiles.empty())
        return;
    Measure taper;
    // The taper is filled on the way, by reference, so it must be read only after this.
    auto way = askWay(profiles, outwardsOf(profiles.front()), taper);
    if (!way)
        return;
    pullMeshFaces(profiles, *way, taper.value);
    if (profiles.empty())
        return;
    if (way->path)
        return extrudeAlong(profiles, std::move(way->path), taper);
    // A direction is the same for all profiles, but a height is taken along each one's own normal:
    // height 3 gives (0, 0, 3) for one that faces up and (3, 0, 0) for one that faces along X.
    const auto wayOf = [&](const Profile& profile) {
        return way->direction.isZeroLength() ? outwardsOf(profile) * way->height : way->direction;
    };
    makeBodies(
        profiles,
        [&](ZrDb3dSolid& solid, const Profile& profile) {
            return solid.extrude(profile.area.get(), wayOf(profile), taper.value);
        },
        [&](const Profile& line) -> std::optional<zr::SurfaceRecipe> {
            const ZrGeVector3d to = wayOf(line);
            // No recipe means no surface for this line; the others are still made.
            if (liesInPlaneOf(line, to))
                return {};
            return zr::SurfaceRecipe{zr::SurfaceRecipe::Extruded,
                                     {to.x, to.y, to.z, taper.value},
                                     {},
                                     {},
                                     {},
                                     way->expression,
                                     taper.expression};
        });
}
