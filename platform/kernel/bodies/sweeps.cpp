#include "kernel/bodies/sweeps.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>
#include <optional>
#include <ranges>

#include <Bnd_Box.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_CompCurve.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_FindPlane.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepGProp.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <Geom_Plane.hxx>
#include <gp.hxx>
#include <gp_Ax3.hxx>
#include <gp_Quaternion.hxx>
#include <GProp_GProps.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/areas.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/level_sides.h"
#include "kernel/bodies/mouldings.h"
#include "kernel/bodies/overlapping_turns.h"
#include "kernel/bodies/skins.h"
#include "kernel/bodies/sweep_paths.h"
#include "kernel/bodies/turning_sweeps.h"
#include "kernel/forms/points.h"
#include "kernel/forms/together.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/sheets/sheets.h"
#include "modeler/seat.h"

namespace zr::kernel
{
namespace
{
TopoDS_Shape transformed(const TopoDS_Shape& shape, const gp_Trsf& move)
{
    return BRepBuilderAPI_Transform(shape, move, true).Shape();
}

// How far the other is from running along this one or square to it.
double turnToSquare(const gp_Vec& side, const gp_Vec& other, const gp_Vec& normal)
{
    return std::remainder(side.AngleWithRef(other, normal), std::numbers::pi / 2);
}

std::vector<gp_Vec> straightSidesOf(const TopoDS_Shape& body)
{
    std::vector<gp_Vec> sides;
    for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next())
        if (const BRepAdaptor_Curve line(TopoDS::Edge(edge.Current())); line.GetType() == GeomAbs_Line)
            sides.emplace_back(line.Value(line.FirstParameter()), line.Value(line.LastParameter()));
    return sides;
}

// By how little a section turns in its plane for one of its sides to run along that direction or square to
// it. Where its path runs along an axis of the plane, all stays as it was drawn: a square on its corner, too.
double turnTo(const gp_Vec& direction, const TopoDS_Shape& body, const gp_Vec& normal, const gp_Vec& axis,
              const gp_Vec& path)
{
    constexpr double square = 1e-9;
    if (std::abs(turnToSquare(axis, path, normal)) < square)
        return 0;
    std::optional<double> least;
    for (const gp_Vec& side : straightSidesOf(body))
        if (const double turn = turnToSquare(side, direction, normal);
            !least || std::abs(turn) < std::abs(*least))
            least = turn;
    return least.value_or(turnToSquare(axis, direction, normal)); // ellipses go by the axes
}

std::vector<gp_Vec> placesOnEdgesOf(const TopoDS_Shape& body)
{
    std::vector<gp_Vec> places;
    for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next()) {
        const BRepAdaptor_Curve line(TopoDS::Edge(edge.Current()));
        for (const double share : {0., 0.25, 0.5, 0.75, 1.})
            places.emplace_back(gp::Origin(),
                                line.Value(std::lerp(line.FirstParameter(), line.LastParameter(), share)));
    }
    return places;
}

std::pair<double, double> extentAlong(const std::vector<gp_Vec>& places, const gp_Vec& way)
{
    const auto [least, most] = std::ranges::minmax(
        places | std::views::transform([&](const gp_Vec& place) { return place.Dot(way); }));
    return {least, most};
}

// By a line square to that way.
bool isMirrored(const TopoDS_Shape& body, const gp_Vec& way)
{
    constexpr double near = 1e-3; // of its width
    const gp_Vec across = way.Normalized();
    const std::vector<gp_Vec> places = placesOnEdgesOf(body);
    const auto [left, right] = extentAlong(places, across);
    return std::ranges::all_of(places, [&, middle = (left + right) / 2,
                                        slack = near * (right - left)](const gp_Vec& place) {
        const gp_Vec other = place + across * (2 * (middle - place.Dot(across)));
        return std::ranges::any_of(places,
                                   [&](const gp_Vec& each) { return (each - other).Magnitude() < slack; });
    });
}

bool isOneStraightLine(const TopoDS_Shape& body)
{
    TopExp_Explorer edge(body, TopAbs_EDGE);
    const bool isStraight = BRepAdaptor_Curve(TopoDS::Edge(edge.Current())).GetType() == GeomAbs_Line;
    edge.Next();
    return isStraight && !edge.More();
}

// As roads, slabs and paving are; walls and beams don't fall to one side.
bool isFlatSection(const TopoDS_Shape& body, const gp_Vec& up, const gp_Vec& right)
{
    constexpr double thickest = 0.1; // of its width
    const std::vector<gp_Vec> places = placesOnEdgesOf(body);
    const auto [left, farRight] = extentAlong(places, right.Normalized());
    const auto [bottom, top] = extentAlong(places, up.Crossed(right).Normalized());
    return top - bottom < thickest * (farRight - left);
}

bool hasSideParallelTo(const gp_Vec& way, const std::vector<gp_Vec>& sides)
{
    constexpr double parallel = 1e-3;
    return std::ranges::any_of(sides, [&](const gp_Vec& side) { return side.IsParallel(way, parallel); });
}

// Gutters, crowns and ridge caps may have slanted sides only: what tells how they stand is the axis in which
// they are mirrored, if it is the only one. It was drawn along the paper's axes, or along or square to a path
// that runs askew on that. Angle irons and channels have such an axis, too, but stand on their sides. Roads,
// slabs and paving fall to one side by a few percent, and keep that fall, unless they were drawn square to
// one of the ways of the path that tell how the plan is turned. In older drawings, which have none of these,
// nothing keeps a fall.
double turnOnPlan(const TopoDS_Shape& body, const gp_Vec& up, const gp_Vec& right, const gp_Vec& path,
                  const std::vector<gp_Vec>& waysOfPlan, bool isOneOfSeveral)
{
    constexpr double along = 1e-3, nearlyAlong = 0.01, steepestFall = 0.1;
    const std::vector<gp_Vec> sides = straightSidesOf(body);
    const auto hasSideAlong = [&](const gp_Vec& way, double slack) {
        return std::ranges::any_of(
            sides, [&](const gp_Vec& side) { return std::abs(turnToSquare(side, way, up)) < slack; });
    };
    const bool hasSlantedSides = std::ranges::any_of(
        sides, [&](const gp_Vec& side) { return std::abs(turnToSquare(side, sides.front(), up)) > along; });
    const bool isOnPath = hasSideAlong(path, along), isOlder = waysOfPlan.empty();
    if (hasSlantedSides && !hasSideAlong(right, along) && !(isOnPath && isOlder)) {
        if (!isOnPath && isMirrored(body, right) != isMirrored(body, up.Crossed(right)))
            return 0;
        const gp_Vec across = up.Crossed(path);
        const bool isLevelAlong = isMirrored(body, path),
                   hasOneAxis = isLevelAlong != isMirrored(body, across),
                   standsOnSides = hasSideParallelTo(path, sides) && hasSideParallelTo(across, sides);
        if (hasOneAxis && !standsOnSides && (isLevelAlong || !isOlder))
            return std::remainder((isLevelAlong ? path : across).AngleWithRef(right, up), std::numbers::pi);
        if (isOnPath && !hasSideAlong(right, steepestFall))
            return turnToSquare(path, right, up); // not by another side, which may lean
    }
    const double turn = turnTo(right, body, up, right, path);
    if (isOneOfSeveral && isOneStraightLine(body) && std::abs(turn) >= steepestFall)
        return 0; // such as an embankment beside its road: the right is that of both
    if (isOlder || isOnPath ||
        std::ranges::any_of(waysOfPlan, [&](const gp_Vec& way) { return hasSideAlong(way, nearlyAlong); }))
        return turn;
    if (std::abs(turn) >= steepestFall)
        return turn;
    const gp_Vec itsOwnRight = right.Rotated(gp_Ax1(gp::Origin(), gp_Dir(up)), -turn);
    return isOneOfSeveral || isFlatSection(body, up, itsOwnRight) ? 0 : turn;
}

gp_Trsf turned(const gp_Pnt& base, const gp_Vec& axis, double angle)
{
    gp_Trsf turn;
    turn.SetRotation(gp_Ax1(base, gp_Dir(axis)), angle);
    return turn;
}

// As a section is seen by whoever draws it: on the ground from above, on a wall from before it.
struct View {
    gp_Dir towardsHim, right, up = gp::DZ(); // up is where it rises once it stands on its path
};

bool isUpright(const gp_Vec& normal)
{
    constexpr double leaning = 0.5; // 30 degrees
    return std::abs(normal.Z()) < leaning * normal.Magnitude();
}

bool liesSquareTo(const gp_Vec& normal, const BRepAdaptor_CompCurve& path)
{
    constexpr int samples = 64;
    constexpr double flat = 1e-6; // of its length
    const double first = path.FirstParameter(), length = path.LastParameter() - first;
    const gp_Pnt start = path.Value(first);
    for (int i = 1; i <= samples; ++i)
        if (std::abs(gp_Vec(start, path.Value(first + length * i / samples)).Dot(normal)) > flat * length)
            return false;
    return true;
}

// Upwards from the ground, or from a slope on which both were drawn as they would be on the ground.
std::optional<gp_Dir> upFromPlan(const gp_Vec& normal, const BRepAdaptor_CompCurve& path, bool isOlder)
{
    constexpr double near = 1e-6;
    if (normal.IsParallel(gp::DZ(), near))
        return gp::DZ();
    const gp_Dir up(normal.Z() < 0 ? normal.Reversed() : normal);
    return !isOlder && !isUpright(normal) && liesSquareTo(up, path) ? std::optional(up) : std::nullopt;
}

View viewOfPlan(const gp_Dir& up, const gp_Vec& drawnRight)
{
    const gp_Vec level = drawnRight - gp_Vec(up) * drawnRight.Dot(up);
    return {up, level.Magnitude() > 1e-6 ? gp_Dir(level) : gp_Ax3(gp::Origin(), up).XDirection(), up};
}

View viewOfWall(const gp_Vec& normal, const gp_Vec& drawnRight)
{
    constexpr double little = 1e-3; // from the right rather than from the left, where the plan doesn't tell
    const gp_Vec right = gp_Vec(gp::DZ()).Crossed(normal),
                 wished = drawnRight + gp_Vec(gp::DZ()).Crossed(drawnRight) * little;
    const bool isBehind = right.Dot(wished) < 0;
    return {gp_Dir(isBehind ? normal.Reversed() : normal), gp_Dir(isBehind ? right.Reversed() : right)};
}

// It stands on its path as whoever goes along that sees it: what is up rises, and its right side is on the
// right.
gp_Trsf standing(const View& view, const gp_Pnt& base, const gp_Vec& along)
{
    gp_Trsf up;
    up.SetDisplacement(gp_Ax3(base, view.towardsHim, view.right),
                       gp_Ax3(base, gp_Dir(along.Reversed()), gp_Dir(along.Crossed(view.up))));
    return up;
}

bool isSteep(const gp_Vec& along)
{
    return std::abs(along.Z()) >= steepestUpright * along.Magnitude();
}

// The way of its longest straight part that isn't steep; else that other one.
gp_Vec longestLevelSideOf(const BRepAdaptor_CompCurve& path, const gp_Vec& other)
{
    std::vector<gp_Vec> sides = straightSidesOf(path.Wire());
    std::erase_if(sides, isSteep);
    return sides.empty() ? other : std::ranges::max(sides, {}, &gp_Vec::SquareMagnitude);
}

// What was drawn level stays so where the section stands a little aside of a path that climbs.
gp_Trsf squareTo(const gp_Vec& along, const gp_Pnt& base, const gp_Vec& normal)
{
    gp_Trsf turn;
    if (isSteep(along) || isSteep(normal))
        return turn;
    const auto levelAcross = [&](const gp_Vec& way) {
        return gp_Ax3(base, gp_Dir(way), gp_Dir(gp_Vec(gp::DZ()).Crossed(way)));
    };
    turn.SetDisplacement(levelAcross(normal.Dot(along) < 0 ? normal.Reversed() : normal), levelAcross(along));
    return turn;
}

// Where somebody draws a section on its path, the path begins only for whoever made it. From there it goes to
// the path's beginning as the sweep would have brought it back.
class Stand
{
public:
    Stand(const BRepAdaptor_CompCurve& path, const gp_Pnt& base, const gp_Vec& normal,
          const SweepWishes& wishes)
        : m_path(path), m_place(nearestOn(path, base)), m_banks(wishes.banks)
    {
        constexpr double near = 1e-6, halfAcross = 0.5, clearly = 0.01;
        Course here(path, m_place);
        const Course end(path, path.LastParameter());
        const bool isAtJoint = m_place <= path.FirstParameter() && end.point.Distance(here.point) < near;
        if (isAtJoint) // of a ring
            here.before = end.before;
        m_point = here.point;
        m_touches = wishes.stands || m_point.Distance(base) < near;
        const auto across = [&](const gp_Vec& along) { return std::abs(normal.Dot(along.Normalized())); };
        m_isBehindCorner = across(here.after) > across(here.before) - clearly;
        if (isAtJoint && !m_isBehindCorner)
            m_place = path.LastParameter();
        m_along = m_isBehindCorner ? here.after : here.before;
        if (here.bend() == 0)
            path.D1(m_place, m_point, m_along);
        const bool liesOnPlan = !isSteep(m_along) && std::hypot(normal.X(), normal.Y()) < near;
        m_isAcross = across(m_along) > halfAcross && !liesOnPlan;
    }

    const gp_Pnt& point() const { return m_point; } // of the path
    const gp_Vec& along() const { return m_along; }
    bool touches() const { return m_touches; }
    bool isOnPath() const { return m_touches && m_isAcross; }
    gp_Trsf wayHome() const
    {
        constexpr double beside = 1e-5; // beyond what counts for the corner itself
        const double first = m_path.FirstParameter();
        if (m_place - first < beside)
            return {};
        gp_Pnt start;
        gp_Vec along;
        m_path.D1(first, start, along);
        gp_Trsf back = wayBack(m_path, m_isBehindCorner ? m_place : m_place - beside, m_banks), turn, shift;
        turn.SetRotation(gp_Quaternion(m_along.Transformed(back), along)); // by the last digits: else faces
        back = turn * back;                                                // are fitted, not exact
        shift.SetTranslation(m_point.Transformed(back), start);
        return shift * back;
    }

private:
    const BRepAdaptor_CompCurve& m_path;
    double m_place;
    gp_Pnt m_point;
    gp_Vec m_along;
    bool m_banks, m_isBehindCorner, m_touches, m_isAcross;
};

// Square to the path's beginning, with the base on the path.
gp_Trsf placing(const TopoDS_Shape& body, gp_Vec normal, gp_Pnt base, const BRepAdaptor_CompCurve& path,
                const SweepWishes& wishes)
{
    gp_Pnt start;
    gp_Vec along;
    path.D1(path.FirstParameter(), start, along);
    const Stand stand(path, base, normal, wishes);
    const gp_Trsf home =
        stand.isOnPath() ? stand.wayHome() * squareTo(stand.along(), base, normal) : gp_Trsf();
    if (!stand.isOnPath() && wishes.looksBack)
        along.Reverse();
    normal.Transform(home);
    base.Transform(home);
    if (normal.Dot(along) < 0)
        normal.Reverse();
    const gp_Vec right = vectorOf(wishes.right);
    const bool isBeside = !stand.isOnPath() && !isSteep(along);
    const std::optional<gp_Dir> up = isBeside ? upFromPlan(normal, path, wishes.isOlder) : std::nullopt;
    gp_Trsf move;
    if (up) {
        const View view = viewOfPlan(*up, right);
        const auto onPlan = [&](const gp_Vec& way) { return way - gp_Vec(*up) * way.Dot(*up); };
        std::vector<gp_Vec> waysOfPlan;
        if (!wishes.isOlder)
            waysOfPlan = {onPlan(isSteep(stand.along()) ? along : stand.along()),
                          onPlan(longestLevelSideOf(path, along))};
        move = standing(view, base, along) *
               turned(base, *up,
                      turnOnPlan(body, *up, view.right, onPlan(along), waysOfPlan, wishes.isOneOfSeveral));
    } else if (isBeside && isUpright(normal)) {
        move = standing(viewOfWall(normal, right), base, along);
    } else if (const double angle = normal.Angle(along); angle > 1e-9) {
        gp_Vec axis = normal.Crossed(along);
        if (axis.Magnitude() < 1e-9)
            axis = gp_Ax3(base, gp_Dir(normal)).XDirection();
        move = turned(base, axis, angle);
        if (std::abs(normal.Dot(along)) < 1e-6 * normal.Magnitude() * along.Magnitude())
            move =
                move * turned(base, normal,
                              turnTo(along, body, normal, gp_Ax3(base, gp_Dir(normal)).XDirection(), along));
    }
    gp_Trsf shift;
    shift.SetTranslation(base, start);
    return shift * move * home;
}

TopoDS_Shape placed(const Shape& area, const BRepAdaptor_CompCurve& path, const SweepWishes& wishes)
{
    constexpr double flat = 1e-6;
    const TopoDS_Shape body = bodyOf(area);
    const AreaProperties properties = areaOf(body);
    const gp_Vec normal = vectorOf(properties.normal);
    if (wishes.aligns) {
        const gp_Pnt base = pointOf(wishes.base ? *wishes.base : properties.centroid);
        const TopoDS_Shape turning = wishes.turnsWith ? bodyOf(*wishes.turnsWith) : body;
        return transformed(body, placing(turning, normal, base, path, wishes));
    }
    const gp_Trsf home =
        wishes.base ? Stand(path, pointOf(*wishes.base), normal, wishes).wayHome() : gp_Trsf();
    gp_Pnt start;
    gp_Vec along;
    path.D1(path.FirstParameter(), start, along);
    if (std::abs(normal.Transformed(home).Dot(along)) < flat * along.Magnitude())
        throw Refusal(Zorv::eNothingThere);
    return transformed(body, home);
}

// --- Sections that turn and grow along the path ---

bool isRoundAbout(const gp_Pnt& place, const TopoDS_Wire& section)
{
    constexpr double near = 1e-6;
    const auto isAround = [&](const TopoDS_Shape& edge) {
        const BRepAdaptor_Curve line(TopoDS::Edge(edge));
        return line.GetType() == GeomAbs_Circle && line.Circle().Location().Distance(place) < near;
    };
    for (TopExp_Explorer edge(section, TopAbs_EDGE); edge.More(); edge.Next())
        if (!isAround(edge.Current()))
            return false;
    return true;
}

bool hasSeveralPieces(const TopoDS_Wire& path)
{
    TopExp_Explorer edge(path, TopAbs_EDGE);
    edge.Next();
    return edge.More();
}

// Free ones follow the path alone.
enum class Stance { Free, Upright };

TopoDS_Shape straightBody(const TopoDS_Wire& path, const BRepAdaptor_CompCurve& curve,
                          const TopoDS_Wire& section, const SweepWishes& wishes, Stance stance, bool isSolid)
{
    constexpr int forManyWaves = 1000; // pieces of the sides
    constexpr double near = 1e-3;
    const std::optional<gp_Dir> up = wishes.banks ? std::nullopt : uprightOf(curve);
    BRepOffsetAPI_MakePipeShell pipe(path);
    if (wishes.banks) {
        if (!bendsSteadily(curve)) // the kernel's sides have thousands of pieces then
            throw Standard_DomainError("no exact way");
        pipe.SetMode(true); // as the path bends in space
    } else if (up && stance == Stance::Upright) {
        if (hasSeveralPieces(path)) // beyond the first one the kernel leaves the path
            throw Standard_DomainError("no exact way");
        const gp_Vec height = gp_Vec(*up) * (curve.LastParameter() - curve.FirstParameter());
        pipe.SetMode(BRepPrimAPI_MakePrism(path, height).Shape()); // square to a wall on the path
    }
    // Free ones in space take long for so many.
    if (!wishes.banks && (up ? stance == Stance::Upright : BRepBuilderAPI_FindPlane(path).Found()))
        pipe.SetMaxSegments(forManyWaves);
    pipe.SetTransitionMode(BRepBuilderAPI_RightCorner);
    pipe.Add(section);
    pipe.Build();
    // Where it runs out of pieces, the kernel leaves the path, goes straight on, and calls that done.
    if (!pipe.IsDone() || pipe.ErrorOnSurface() > near || (isSolid && !pipe.MakeSolid()))
        throw Standard_DomainError("no result");
    return pipe.Shape();
}

// The section times the way of its middle, which is longer or shorter than the path where that bends beside
// it.
Promise promiseOf(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section, const SweepWishes& wishes)
{
    constexpr double accuracy = 0.1;
    if (wishes.taper != 0)
        return {};
    const AreaProperties area = areaOf(BRepBuilderAPI_MakeFace(section, true).Face());
    const Course start(path, path.FirstParameter());
    double turn = turnBetween(path, path.FirstParameter(), path.LastParameter());
    for (const double corner : cornersOf(path))
        turn += 2 * std::tan(Course(path, corner).bend() / 2);
    const double across = std::fabs(vectorOf(area.normal).Dot(start.after.Normalized())) * area.area,
                 aside = pointOf(area.centroid).Distance(start.point), scale = wishes.scale,
                 whole = across * (path.LastParameter() - path.FirstParameter()) *
                         (1 + scale + scale * scale) / 3,
                 slack = accuracy * whole + across * aside * turn * std::max(1., scale * scale * scale);
    return {whole - slack, whole + slack};
}

// The kernel may lose a part of the line in which two sides meet: an edge ends there before the next begins.
bool isBorderWhole(const TopoDS_Face& face)
{
    constexpr double near = 1e-3; // of its parameters' range
    double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
    BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
    gp_XY way;
    for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next()) {
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) line =
            BRep_Tool::CurveOnSurface(TopoDS::Edge(each.Current()), face, first, last);
        const gp_XY own = line->Value(last).XY() - line->Value(first).XY();
        way += each.Current().Orientation() == TopAbs_REVERSED ? -own : own;
    }
    return std::fabs(way.X()) < near * (uHigh - uLow) && std::fabs(way.Y()) < near * (vHigh - vLow);
}

// Where a ring in space begins at a corner, the kernel lets both ends stick out beyond that.
bool closesRound(const TopoDS_Shape& sheet, const TopoDS_Wire& section)
{
    const auto sides = static_cast<std::size_t>(section.NbChildren());
    const std::size_t rims = section.Closed() ? 0 : 2;
    return freeEdgesOf(sheet).size() * sides <= rims * facesOf(sheet).size();
}

bool isRingFromCorner(const BRepAdaptor_CompCurve& path)
{
    constexpr double near = 1e-6, least = 0.01;
    const Course start(path, path.FirstParameter()), end(path, path.LastParameter());
    return start.point.Distance(end.point) < near && start.after.Angle(end.before) > least;
}

// Where a ring begins at a corner, the kernel can't tell along which of both sides the section was placed.
bool leadsThroughFirstSide(const TopoDS_Shape& body, const BRepAdaptor_CompCurve& path,
                           const TopoDS_Wire& section, const SweepWishes& wishes)
{
    constexpr double near = 1e-3;
    const Course start(path, path.FirstParameter());
    std::vector<gp_Pnt> places; // between its corners, too: those of an arc may all lie above the path
    for (TopExp_Explorer each(section, TopAbs_EDGE); each.More(); each.Next()) {
        const BRepAdaptor_Curve side(TopoDS::Edge(each.Current()));
        for (const double share : {0., 0.5, 1.})
            places.push_back(side.Value(std::lerp(side.FirstParameter(), side.LastParameter(), share)));
    }
    const auto isAtStart = [&](const gp_Pnt& place) { // perhaps it leans there
        return std::abs(gp_Vec(start.point, place).Dot(start.after.Normalized())) <= near;
    };
    const gp_Trsf halfway = wayBack(path, jointsOf(path)[1] / 2, wishes.banks).Inverted();
    return std::ranges::none_of(places, isAtStart) || std::ranges::all_of(places, [&](const gp_Pnt& place) {
               const TopoDS_Vertex there = BRepBuilderAPI_MakeVertex(place.Transformed(halfway));
               return BRepExtrema_DistShapeShape(there, body).Value() <= near;
           });
}

TopoDS_Shape madeAlong(const TopoDS_Wire& path, const BRepAdaptor_CompCurve& curve,
                       const TopoDS_Wire& section, const SweepWishes& wishes, bool isSolid)
{
    if (isSolid && turnsInsideOut(curve, section, wishes))
        throw Refusal(Zorv::eBlendTooLarge);
    const Promise promise = isSolid ? promiseOf(curve, section, wishes) : Promise();
    const auto isRight = [&](const TopoDS_Shape& body) {
        return !body.IsNull() && isSound(body) &&
               (isSolid ? keeps(promise, body) : std::ranges::all_of(facesOf(body), isBorderWhole));
    };
    if (wishes.twist == 0 && wishes.scale == 1 && wishes.taper == 0) {
        // Faces beside bends don't always meet at corners, and rings that aren't flat don't close.
        const bool isRound = isRoundAbout(curve.Value(curve.FirstParameter()), section);
        const auto straight = [&](Stance stance) {
            return guarded([&] { return straightBody(path, curve, section, wishes, stance, isSolid); },
                           TopoDS_Shape());
        };
        const bool isLedFreely = isRound || wishes.banks || !levelSidesOf(curve);
        const auto exact = [&] {
            return isLedFreely ? straight(isRound ? Stance::Free : Stance::Upright) : TopoDS_Shape();
        };
        const auto mitred = [&] {
            const bool isUpright = !wishes.banks && uprightOf(curve);
            return isUpright ? TopoDS_Shape() : moulding(path, section, isSolid);
        };
        const auto waving = [&] {
            return isRound && !wishes.banks && uprightOf(curve) ? straight(Stance::Upright) : TopoDS_Shape();
        };
        std::array<std::function<TopoDS_Shape()>, 3> ways{exact, mitred, waving};
        if (hasBentMitre(path)) // the kernel takes long to lose these
            std::swap(ways[0], ways[1]);
        const bool isFromCorner = isRingFromCorner(curve),
                   mustClose = !isSolid && path.Closed() && !BRepBuilderAPI_FindPlane(path).Found();
        for (const auto& way : ways)
            if (const TopoDS_Shape body = way();
                isRight(body) && (!mustClose || closesRound(body, section)) &&
                (!isFromCorner || leadsThroughFirstSide(body, curve, section, wishes)))
                return body;
    }
    const TopoDS_Shape body = turningBody(curve, section, wishes, isSolid);
    if (!isRight(body))
        throw Refusal(isSound(body) ? Zorv::eOutlineCrosses : Zorv::eNoSuchShape);
    return body;
}

bool isThread(const BRepAdaptor_CompCurve& path, const SweepWishes& wishes)
{
    return wishes.twist == 0 && wishes.scale == 1 && wishes.taper == 0 && isHelix(path);
}

// Sharp ones that overlap only at their foot are right once that lies in a bolt.
bool haveTurnsRoom(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section, const SweepWishes& wishes)
{
    constexpr double most = 0.005; // of the volume
    return !isThread(path, wishes) || shareCountedTwice(path, section) < most;
}

// What follows a helix slides along itself, and so do its sides: only its ends may run into them. The kernel
// takes long to tell where turns touch.
std::vector<TopoDS_Face> thoseThatMayCross(const TopoDS_Shape& body, const BRepAdaptor_CompCurve& path,
                                           const SweepWishes& wishes)
{
    std::vector<TopoDS_Face> faces = facesOf(body);
    if (isThread(path, wishes))
        std::erase_if(faces, [](const TopoDS_Face& face) {
            return BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Plane;
        });
    return faces;
}

TopoDS_Shape bodyAlong(const TopoDS_Wire& path, const BRepAdaptor_CompCurve& curve,
                       const TopoDS_Wire& section, const SweepWishes& wishes, bool isSolid)
{
    const TopoDS_Shape body = madeAlong(path, curve, section, wishes, isSolid);
    if (isSolid && (!haveTurnsRoom(curve, section, wishes) ||
                    isPierced(body, thoseThatMayCross(body, curve, wishes)))) // where the path crosses itself
        throw Refusal(Zorv::eOutlineCrosses);
    return body;
}
} // namespace

TopoDS_Shape roundBar(const TopoDS_Wire& path, double radius)
{
    const BRepAdaptor_CompCurve curve(path, true);
    gp_Pnt start;
    gp_Vec along;
    curve.D1(curve.FirstParameter(), start, along);
    const gp_Circ round(gp_Ax2(start, gp_Dir(along)), radius);
    const TopoDS_Wire section = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(round));
    return bodyAlong(path, curve, section, {}, true);
}

static SweepWishes beside(const Curves& path, SweepWishes wishes)
{
    wishes.looksBack ^= runsClockwise(*path.front()).value_or(false);
    return wishes;
}

TopoDS_Shape sweep(const Shape& area, const Curves& path, const SweepWishes& given)
{
    const SweepWishes wishes = beside(path, given);
    const TopoDS_Wire line = pathOf(path);
    const BRepAdaptor_CompCurve curve(line, true); // by its length
    const auto bodyOfFace = [&](const TopoDS_Face& face) {
        const TopoDS_Wire outline = BRepTools::OuterWire(face);
        TopoDS_Shape body = bodyAlong(line, curve, outline, wishes, true);
        for (TopExp_Explorer loop(face, TopAbs_WIRE); loop.More(); loop.Next())
            if (!loop.Current().IsSame(outline))
                body = combined(Combination::Subtract, body,
                                bodyAlong(line, curve, TopoDS::Wire(loop.Current()), wishes, true));
        return body;
    };
    TopoDS_Shape whole;
    for (const TopoDS_Face& face : facesOf(placed(area, curve, wishes)))
        whole = whole.IsNull() ? bodyOfFace(face) : combined(Combination::Unite, whole, bodyOfFace(face));
    return whole;
}

// Of the area that flat outlines shut in: those within others are holes.
static gp_Pnt middleWithin(const std::vector<TopoDS_Wire>& outlines)
{
    std::vector<TopoDS_Face> areas;
    for (const TopoDS_Wire& outline : outlines)
        areas.push_back(BRepBuilderAPI_MakeFace(outline, true));
    double size = 0;
    gp_XYZ sum;
    for (const TopoDS_Face& area : areas) {
        const TopExp_Explorer corner(area, TopAbs_VERTEX);
        const gp_Pnt place = BRep_Tool::Pnt(TopoDS::Vertex(corner.Current()));
        const auto around = std::ranges::count_if(areas, [&](const TopoDS_Face& other) {
            return !other.IsSame(area) && BRepClass_FaceClassifier(other, place, 1e-7).State() == TopAbs_IN;
        });
        const AreaProperties properties = areaOf(area);
        const double share = around % 2 == 0 ? properties.area : -properties.area;
        size += share;
        sum += pointOf(properties.centroid).XYZ() * share;
    }
    return sum / size;
}

// Where a path leads along the paper on which an open line lies, a flat ribbon would come of that, so it
// turns. On a slope that may be wanted: roads and roofs are made of a bent edge that goes aside.
static bool turnsToPath(const gp_Vec& normal, const Stand& stand, double size, double length)
{
    constexpr double near = 1e-6, halfAcross = 0.5, slender = 6; // as gutters and skirtings are
    const double across = std::abs(normal.Dot(stand.along().Normalized()));
    if (!isUpright(normal) && length < slender * size)
        return across < near;
    return across < (normal.IsParallel(gp::DZ(), near) ? steepestUpright : halfAcross);
}

static gp_Pnt footOn(const gp_Vec& normal, const gp_Pnt& place, const gp_Pnt& other)
{
    return other.Translated(normal * (gp_Vec(other, place).Dot(normal) / normal.SquareMagnitude()));
}

// Lanes, decks and flat roofs are seen from before them, whatever was the ground when they were drawn: they
// keep their width, their fall and their height above the base. Rafters that go alone keep their direction.
static bool standsInWall(const TopoDS_Wire& line, const gp_Vec& wall, const gp_Pnt& base, bool isOneOfSeveral)
{
    constexpr double near = 1e-6, steepestFall = 0.1;
    const BRepAdaptor_CompCurve curve(line, true);
    const gp_Pnt start = curve.Value(curve.FirstParameter());
    const gp_Vec way(start, curve.Value(curve.LastParameter()));
    const double length = curve.LastParameter() - curve.FirstParameter(), slack = near * length;
    const auto liesInIt = [&](const gp_Vec& way) {
        return std::abs(way.Dot(wall)) <= slack * wall.Magnitude();
    };
    if (wall.Magnitude() < near || way.Magnitude() < length - slack || !liesInIt(way))
        return false;
    const gp_Vec toBase(start, base);
    if (isOneOfSeveral) // all lie in one plane: on the ground, too, some may have been drawn above others
        return liesInIt(toBase) && (std::abs(way.Z()) > slack || std::abs(toBase.Z()) > slack);
    return std::abs(way.Z()) <= steepestFall * length;
}

// Open lines go to their path as areas do. Those that meet it were drawn in their place.
static gp_Trsf placingOpen(const TopoDS_Wire& line, const BRepAdaptor_CompCurve& path,
                           const SweepWishes& wishes)
{
    constexpr double near = 1e-6;
    const BRepBuilderAPI_FindPlane flat(line);
    const gp_Vec normal = flat.Found() ? gp_Vec(flat.Plane()->Axis().Direction()) : gp_Vec();
    const gp_Pnt start = path.Value(path.FirstParameter());
    const Stand wished(path, wishes.base ? pointOf(*wishes.base) : start, normal, wishes);
    if (!wishes.aligns)
        return wished.wayHome();
    const Stand stand = wished.touches() ? wished : Stand(path, start, normal, wishes);
    Bnd_Box room;
    BRepBndLib::AddOptimal(line, room);
    room.Enlarge(near);
    const bool turns = flat.Found() && turnsToPath(normal, stand, std::sqrt(room.SquareExtent()),
                                                   path.LastParameter() - path.FirstParameter());
    if (!turns && !room.IsOut(stand.point()))
        return stand.wayHome();
    GProp_GProps properties;
    BRepGProp::LinearProperties(line, properties);
    const gp_Pnt base = wishes.base ? pointOf(*wishes.base) : properties.CentreOfMass();
    if (flat.Found())
        return placing(line, normal, base, path, wishes);
    const gp_Vec wall = vectorOf(wishes.right).Crossed(gp::DZ());
    const bool isFree = !wishes.stands && !wishes.isOlder;
    if (isFree && !isSteep(stand.along()) && standsInWall(line, wall, base, wishes.isOneOfSeveral))
        return placing(line, wall, footOn(wall, properties.CentreOfMass(), base), path, wishes);
    const bool isStraightOnGround = room.CornerMax().Z() - room.CornerMin().Z() < 4 * near;
    if (isStraightOnGround && isFree)
        return placing(line, gp::DZ(), base, path, wishes);
    const gp_Trsf home = wishes.stands ? stand.wayHome() : gp_Trsf(); // others keep their direction
    gp_Trsf shift;
    shift.SetTranslation(base.Transformed(home), start);
    return shift;
}

TopoDS_Shape sweepLine(const Curves& line, const Curves& path, const SweepWishes& given)
{
    const SweepWishes wishes = beside(path, given);
    const TopoDS_Wire way = pathOf(path);
    const BRepAdaptor_CompCurve curve(way, true);
    const std::vector<TopoDS_Wire> outlines = outlinesOf(line);
    gp_Trsf place;
    if (!outlines.front().Closed()) {
        place = placingOpen(outlines.front(), curve, wishes);
    } else if (BRepBuilderAPI_MakeFace flat(outlines.front(), true); flat.IsDone()) {
        const gp_Vec normal = vectorOf(areaOf(flat.Shape()).normal);
        const gp_Pnt base = wishes.base ? pointOf(*wishes.base) : middleWithin(outlines);
        if (wishes.aligns)
            place = placing(together(outlines), normal, base, curve, wishes);
        else if (wishes.base)
            place = Stand(curve, base, normal, wishes).wayHome();
    }
    std::vector<TopoDS_Shape> sheets;
    for (const TopoDS_Wire& outline : outlines) {
        const bool stays = place.Form() == gp_Identity;
        const TopoDS_Wire section = stays ? outline : TopoDS::Wire(transformed(outline, place));
        sheets.push_back(bodyAlong(way, curve, section, wishes, false));
    }
    return together(sheets);
}
} // namespace zr::kernel
