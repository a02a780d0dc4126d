#include "kernel/bodies/sweeps.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_CompCurve.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_FindPlane.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <Geom_Plane.hxx>
#include <gp.hxx>
#include <gp_Ax3.hxx>
#include <gp_Quaternion.hxx>
#include <Standard_DomainError.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/areas.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/overlapping_turns.h"
#include "kernel/bodies/skins.h"
#include "kernel/bodies/sweep_paths.h"
#include "kernel/bodies/turning_sweeps.h"
#include "kernel/forms/points.h"
#include "kernel/forms/together.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
namespace
{
TopoDS_Shape transformed(const TopoDS_Shape& shape, const gp_Trsf& move)
{
    return BRepBuilderAPI_Transform(shape, move, true).Shape();
}

bool isSteep(const gp_Vec& along)
{
    return std::abs(along.Z()) >= steepestUpright * along.Magnitude();
}

// What is level in a section stays so.
gp_Trsf squareTo(const gp_Vec& along, const gp_Pnt& base, gp_Vec normal)
{
    gp_Trsf turn;
    if (normal.Dot(along) < 0)
        normal.Reverse();
    if (isSteep(along) || isSteep(normal)) {
        turn.SetRotation(gp_Quaternion(normal, along));
        gp_Trsf back;
        back.SetTranslation(base.Transformed(turn), base);
        return back * turn;
    }
    const auto levelAcross = [&](const gp_Vec& way) {
        return gp_Ax3(base, gp_Dir(way), gp_Dir(gp_Vec(gp::DZ()).Crossed(way)));
    };
    turn.SetDisplacement(levelAcross(normal), levelAcross(along));
    return turn;
}

// A section may stand anywhere on its path, such as a bead in a corner of its ring: where that begins nobody
// sees. To its beginning it goes as the sweep would have brought it back.
gp_Trsf wayToStart(const BRepAdaptor_CompCurve& path, const std::optional<gp_Vec>& normal,
                   const SweepWishes& wishes)
{
    constexpr double near = 1e-6, clearly = 0.01, beside = 1e-5; // beyond what counts for the corner itself
    if (!wishes.stand)
        return {};
    const gp_Pnt base = pointOf(*wishes.stand);
    const double first = path.FirstParameter();
    double place = nearestOn(path, base);
    Course here(path, place);
    const Course end(path, path.LastParameter());
    const bool isAtJoint = place <= first && end.point.Distance(here.point) < near;
    if (isAtJoint) // of a ring
        here.before = end.before;
    // At a corner it stands across one of both sides.
    const auto across = [&](const gp_Vec& along) {
        return normal ? std::abs(normal->Dot(along.Normalized())) : 0;
    };
    const bool isBehindCorner = across(here.after) > across(here.before) - clearly;
    if (isAtJoint && !isBehindCorner)
        place = path.LastParameter();
    gp_Vec along = isBehindCorner ? here.after : here.before;
    if (here.bend() == 0)
        path.D1(place, here.point, along);
    gp_Trsf move; // the path may have moved away since
    move.SetTranslation(base, here.point);
    if (wishes.aligns && normal)
        move = squareTo(along, here.point, *normal) * move;
    if (place - first < beside)
        return move;
    gp_Pnt start;
    gp_Vec ahead;
    path.D1(first, start, ahead);
    gp_Trsf back = wayBack(path, isBehindCorner ? place : place - beside, wishes.banks), turn, shift;
    turn.SetRotation(gp_Quaternion(along.Transformed(back), ahead)); // by the last digits: else faces are
    back = turn * back;                                              // fitted, not exact
    shift.SetTranslation(here.point.Transformed(back), start);
    return shift * back * move;
}

TopoDS_Shape placed(const Shape& area, const BRepAdaptor_CompCurve& path, const SweepWishes& wishes)
{
    constexpr double flat = 1e-6;
    const TopoDS_Shape body = bodyOf(area);
    const gp_Vec normal = vectorOf(areaOf(body).normal);
    const gp_Trsf move = wayToStart(path, normal, wishes);
    gp_Pnt start;
    gp_Vec along;
    path.D1(path.FirstParameter(), start, along);
    if (std::abs(normal.Transformed(move).Dot(along)) < flat * along.Magnitude())
        throw Refusal(Zorv::eNothingThere);
    return transformed(body, move);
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

// By how much what runs beside a flat path is shorter, for each unit that it lies to the left.
double turnToLeft(const BRepAdaptor_CompCurve& path, const gp_Vec& up)
{
    constexpr double beside = 1e-6;
    constexpr int samples = 64; // of each piece
    const auto wayAt = [&](double place) {
        gp_Pnt point;
        gp_Vec way;
        path.D1(place, point, way);
        return way;
    };
    const std::vector<double> joints = jointsOf(path);
    double turn = 0;
    for (std::size_t i = 1; i < joints.size(); ++i) {
        const double from = joints[i - 1] + beside, to = joints[i] - beside;
        for (int k = 1; k <= samples; ++k)
            turn += wayAt(std::lerp(from, to, double(k - 1) / samples))
                        .AngleWithRef(wayAt(std::lerp(from, to, double(k) / samples)), up);
        const bool isEnd = i + 1 == joints.size();
        const double next = isEnd ? joints.front() : joints[i];
        if (!isEnd || path.Value(joints[i]).Distance(path.Value(next)) < beside) // a ring
            turn += 2 * std::tan(wayAt(to).AngleWithRef(wayAt(next + beside), up) / 2);
    }
    return turn;
}

// The section times the way of its middle, which is longer or shorter than the path where that bends beside
// it.
Promise promiseOf(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section, const SweepWishes& wishes)
{
    constexpr double accuracy = 0.1, ofFlatPaths = 0.02;
    if (wishes.taper != 0)
        return {};
    const AreaProperties area = areaOf(BRepBuilderAPI_MakeFace(section, true).Face());
    const Course start(path, path.FirstParameter());
    const gp_Vec along = start.after.Normalized(), toMiddle(start.point, pointOf(area.centroid));
    const double across = std::fabs(vectorOf(area.normal).Dot(along)) * area.area, scale = wishes.scale,
                 length = path.LastParameter() - path.FirstParameter();
    const BRepBuilderAPI_FindPlane flat(path.Wire());
    if (flat.Found() && scale == 1 && wishes.twist == 0) {
        const gp_Vec up = flat.Plane()->Axis().Direction();
        const double whole = across * (length - toMiddle.Dot(up.Crossed(along)) * turnToLeft(path, up));
        return {(1 - ofFlatPaths) * whole, (1 + ofFlatPaths) * whole};
    }
    double turn = turnBetween(path, path.FirstParameter(), path.LastParameter());
    for (const double corner : cornersOf(path))
        turn += 2 * std::tan(Course(path, corner).bend() / 2);
    const double whole = across * length * (1 + scale + scale * scale) / 3,
                 slack = accuracy * whole +
                         across * toMiddle.Magnitude() * turn * std::max(1., scale * scale * scale);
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
        const bool isRound = isRoundAbout(curve.Value(curve.FirstParameter()), section),
                   mustClose = !isSolid && path.Closed() && !BRepBuilderAPI_FindPlane(path).Found();
        const TopoDS_Shape body = guarded(
            [&] {
                return straightBody(path, curve, section, wishes, isRound ? Stance::Free : Stance::Upright,
                                    isSolid);
            },
            TopoDS_Shape());
        if (isRight(body) && (!mustClose || closesRound(body, section)) &&
            (!isRingFromCorner(curve) || leadsThroughFirstSide(body, curve, section, wishes)))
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

// As a spline does whose points lie on one line in another order: there the kernel would search without end.
bool turnsBack(const BRepAdaptor_CompCurve& path)
{
    constexpr int samples = 16; // of each piece
    constexpr double back = 3;  // radians from one to the next
    TColStd_Array1OfReal ends(1, path.NbIntervals(GeomAbs_CN) + 1);
    path.Intervals(ends, GeomAbs_CN);
    gp_Vec before;
    for (int i = 2; i <= ends.Upper(); ++i)
        for (int k = 0; k < samples; ++k) {
            gp_Pnt point;
            gp_Vec along;
            path.D1(std::lerp(ends(i - 1), ends(i), (k + 0.5) / samples), point, along);
            if (before.Magnitude() > 0 && before.Angle(along) > back)
                return true;
            before = along;
        }
    return false;
}

TopoDS_Shape bodyAlong(const TopoDS_Wire& path, const BRepAdaptor_CompCurve& curve,
                       const TopoDS_Wire& section, const SweepWishes& wishes, bool isSolid)
{
    if (turnsBack(curve))
        throw Refusal(Zorv::eOutlineCrosses);
    const TopoDS_Shape body = madeAlong(path, curve, section, wishes, isSolid);
    if (isSolid && (!haveTurnsRoom(curve, section, wishes) ||
                    isPierced(body, thoseThatMayCross(body, curve, wishes)))) // where the path crosses itself
        throw Refusal(Zorv::eOutlineCrosses);
    return body;
}
} // namespace

TopoDS_Shape sweep(const Shape& area, const Curves& path, const SweepWishes& wishes)
{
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

TopoDS_Shape sweepLine(const Curves& line, const Curves& path, const SweepWishes& wishes)
{
    const TopoDS_Wire way = pathOf(path);
    const BRepAdaptor_CompCurve curve(way, true);
    const std::vector<TopoDS_Wire> outlines = outlinesOf(line);
    const BRepBuilderAPI_FindPlane flat(outlines.front()); // none: it runs straight, or winds in space
    const gp_Trsf place = wayToStart(
        curve, flat.Found() ? std::optional<gp_Vec>(flat.Plane()->Axis().Direction()) : std::nullopt, wishes);
    std::vector<TopoDS_Shape> sheets;
    for (const TopoDS_Wire& outline : outlines) {
        const bool stays = place.Form() == gp_Identity;
        const TopoDS_Wire section = stays ? outline : TopoDS::Wire(transformed(outline, place));
        sheets.push_back(bodyAlong(way, curve, section, wishes, false));
    }
    return together(sheets);
}
} // namespace zr::kernel
