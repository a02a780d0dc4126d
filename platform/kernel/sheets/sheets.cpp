/*
 * Makes open surfaces out of curves by extruding, revolving or lofting them, and makes solids out
 * of surfaces by closing or thickening them. Curves are gathered into outlines, an outline gives
 * one sheet, and the sheets are put together into one shape at the end. Towards a solid, faces are
 * sorted into shells, a shell has to be closed to become a body, and the bodies are then united or
 * cut out of each other by size and place. Failures leave as exceptions: a Refusal carries a
 * status, a Standard_DomainError says that no usable result was found.
 */
#include "kernel/sheets/sheets.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <optional>

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepGProp.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepLib.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <GProp_GProps.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "geometry/curves3d.h"
#include "kernel/bodies/areas.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/leaning_sheets.h"
#include "kernel/bodies/lofts.h"
#include "kernel/bodies/path_lofts.h"
#include "kernel/bodies/skins.h"
#include "kernel/bodies/sweep_paths.h"
#include "kernel/forms/points.h"
#include "kernel/forms/together.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/fronts.h"
#include "kernel/walls/offsets.h"
#include "kernel/walls/thick_nets.h"

namespace zr::kernel
{
// Calls work once for each wire that outlinesOf finds, so curves that don't hang together give
// sheets of their own before together() makes one shape of them.
template <class Work> static TopoDS_Shape ofEachOutline(const Curves& line, const Work& work)
{
    std::vector<TopoDS_Shape> sheets;
    std::ranges::transform(outlinesOf(line), std::back_inserter(sheets), work);
    return together(sheets);
}

// The vector gives the direction and the length of the prism. Only a taper of exactly 0 takes the
// plain prism; the least lean goes to leaningSides.
TopoDS_Shape extrudeLine(const Curves& line, const ZrGeVector3d& way, double taper)
{
    const gp_Vec direction = vectorOf(way);
    return ofEachOutline(line, [&](const TopoDS_Wire& outline) {
        return taper == 0 ? BRepPrimAPI_MakePrism(outline, direction).Shape()
                          : leaningSides(outline, direction, taper);
    });
}

// Where a segment that turns in its own plane comes nearest to the axis, between its ends.
static std::optional<ZrGePoint3d> turningPoint(const ZrGeCurve3d& curve, const ZrGePoint3d& point,
                                               const ZrGeVector3d& axis)
{
    // Relative to the segment's length: the product of its way with the unit vector of the axis is
    // that length times a cosine, so long and short segments are judged by the same angle.
    constexpr double tolerance = 1e-9;
    const ZrGePoint3d start = curve.startPoint();
    const ZrGeVector3d way = curve.endPoint() - start, up = axis.normal();
    if (curve.type() != ZrGe::kLineSeg3d || std::abs(way.dotProduct(up)) > tolerance * way.length())
        return {};
    // Foot of the axis on the segment, as a part of its length. From (-2,1,0) to (6,1,0) about the
    // z axis through the origin it is 2 * 8 / 64 = 0.25, which gives the place (0,1,0). At an end
    // or beyond it there is nothing to split.
    const double share = (point - start).dotProduct(way) / way.lengthSqrd();
    return share > tolerance && share < 1 - tolerance ? std::optional(start + way * share) : std::nullopt;
}

// The kernel refuses curves that run through the axis, but not where both were rounded far from the origin
// and pass each other by a hair.
static bool crosses(const ZrGeCurve3d& curve, const ZrGePoint3d& point, const ZrGeVector3d& axis)
{
    constexpr double hair = 2e-5; // of surveyed places in millimeters
    constexpr int samples = 9;
    const ZrGeLine3d line(point, axis);
    ZrArray<ZrGePoint3d> places;
    curve.getSamplePoints(samples, places);
    const auto fromAxis = [&](const ZrGePoint3d& place) { return line.distanceTo(place); };
    const ZrGePoint3d farthest = *std::ranges::max_element(places, {}, fromAxis);
    // A curve that lies in the axis doesn't cross it. This must also be settled first, because the
    // plane below needs a direction that leads away from the axis.
    if (fromAxis(farthest) < hair)
        return false;
    // The plane is spanned by the axis and the farthest sample. In its coordinates y is the signed
    // distance from the axis, and z tells how far the curve leaves the plane.
    const ZrGePlane common(point, axis, farthest - point);
    const std::unique_ptr<ZrGeCurve3d> seen(curve.transformedCopy(ZrGeMatrix3d::worldToPlane(common)));
    const ZrGeBoundBlock3d box = seen->orthoBoundBlock();
    const ZrGePoint3d &least = box.minPoint(), &most = box.maxPoint();
    // Crossing means being on both sides of the axis by more than a hair while staying in one
    // plane with it. A curve that passes in front of or behind the axis has a larger z and is let
    // through.
    return least.y < -hair && most.y > hair && least.z > -hair && most.z < hair;
}

// Such a segment covers a ring twice. One flat face can't, and would leave it out.
TopoDS_Shape revolveLine(const Curves& line, const ZrGePoint3d& point, const ZrGeVector3d& axis, double angle)
{
    std::vector<ZrGeLineSeg3d> halves;
    // The parts keep pointers into this vector, so it must not grow beyond what is reserved. A
    // curve adds two halves at most.
    halves.reserve(2 * line.size());
    Curves parts;
    for (const ZrGeCurve3d* const curve : line) {
        const auto turn = turningPoint(*curve, point, axis);
        if (!turn) {
            // Asked only of curves that weren't split: a segment square to the axis that runs
            // through it is split on the axis itself, and neither half crosses.
            if (crosses(*curve, point, axis))
                throw Refusal(Zorv::eOutlineCrosses);
            parts.push_back(curve);
            continue;
        }
        parts.push_back(&halves.emplace_back(curve->startPoint(), *turn));
        parts.push_back(&halves.emplace_back(*turn, curve->endPoint()));
    }
    return ofEachOutline(parts,
                         [&](const TopoDS_Wire& outline) { return turned(outline, point, axis, angle); });
}

// An own skin takes precedence over a path when the wishes ask for both. The last argument, false,
// leaves the skin open instead of making a solid.
TopoDS_Shape loftLines(const std::vector<Curves>& lines, const LoftWishes& wishes)
{
    std::vector<TopoDS_Wire> wires;
    for (const Curves& line : lines)
        wires.push_back(wireOf(line));
    if (needsOwnSkin(wishes))
        return loftThrough(wires, wishes, false);
    return wishes.path.empty() ? plainSkin(wires, wishes, false) : skinAlong(wishes.path, wires, false);
}

static bool isEmpty(const TopoDS_Face& face)
{
    constexpr double narrowest = 1e-7;
    return guarded(
        [&] {
            GProp_GProps border, skin;
            BRepGProp::LinearProperties(face, border);
            BRepGProp::SurfaceProperties(face, skin);
            // Area against the length of the border: a strip of 10 by 1e-8 has 1e-7 against a
            // limit of about 2e-6 and counts as empty. Written as a negation, so that a NaN counts
            // as empty too.
            return !(std::fabs(skin.Mass()) > narrowest * border.Mass());
        },
        true);
}

TopoDS_Shape withoutEmptyFaces(const TopoDS_Shape& sheet)
{
    std::vector<TopoDS_Face> faces = facesOf(sheet);
    const std::size_t all = faces.size();
    std::erase_if(faces, isEmpty);
    if (faces.empty())
        throw Refusal(Zorv::eNothingThere);
    // With nothing to drop, the sheet goes back as it came, with its own structure. Otherwise the
    // faces that are left are put into one new shell.
    if (faces.size() == all)
        return sheet;
    TopoDS_Shell shell;
    const BRep_Builder builder;
    builder.MakeShell(shell);
    for (const TopoDS_Face& face : faces)
        builder.Add(shell, face);
    return shell;
}

std::vector<TopoDS_Edge> freeEdgesOf(const TopoDS_Shape& sheet)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(sheet, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    std::vector<TopoDS_Edge> border;
    // The map counts from 1. A seam lists its face twice and so isn't free. Degenerated edges,
    // such as the pole of a ball, have one face but no length, and are left out.
    for (int i = 1; i <= facesOfEdge.Extent(); ++i)
        if (const TopoDS_Edge edge = TopoDS::Edge(facesOfEdge.FindKey(i));
            facesOfEdge(i).Extent() == 1 && !BRep_Tool::Degenerated(edge))
            border.push_back(edge);
    return border;
}

// The first wall is taken as it is, since a null shape can't be united with anything. An empty
// list gives a null shape.
static TopoDS_Shape united(const std::vector<TopoDS_Shape>& walls)
{
    TopoDS_Shape whole;
    for (const TopoDS_Shape& wall : walls)
        whole = whole.IsNull() ? wall : combined(Combination::Unite, whole, wall);
    return whole;
}

static TopoDS_Shape thickenedByKernel(const TopoDS_Shape& sheet, double thickness)
{
    constexpr double tolerance = 1e-6;
    const TopoDS_Shape body = offsetShape(sheet, thickness, tolerance, true);
    TopoDS_Solid outwards = TopoDS::Solid(TopExp_Explorer(body, TopAbs_SOLID).Current());
    // Turns the solid so that its matter lies inside, whichever side of the sheet the offset went
    // to.
    BRepLib::OrientClosedSolid(outwards);
    return outwards;
}

static TopoDS_Shape thickenSheet(const TopoDS_Shape& sheet, double thickness)
{
    // A null shape stands for a rejected result. Soundness is asked first, so the measurements run
    // only on walls that passed it.
    const auto unlessWrong = [&](const TopoDS_Shape& walls) {
        return isSound(walls) && isAsThick(walls, sheet, thickness) &&
                       !isThinner(walls, facesOf(sheet), {}, thickness)
                   ? walls
                   : TopoDS_Shape();
    };
    // The kernel takes some things in the order of their places in memory, and now and then fails by that:
    // the next copy has others.
    const auto byKernel = [&] {
        // The first try is guarded, the second isn't, so that its exception reaches
        // byKernelOrAsNet. Large nets get no second try.
        const auto once = [&] { return unlessWrong(thickenedByKernel(sheet, thickness)); };
        const TopoDS_Shape walls = guarded(once, TopoDS_Shape());
        return walls.IsNull() && !isLargeNet(sheet) ? once() : walls;
    };
    const TopoDS_Shape walls =
        byKernelOrAsNet(sheet, byKernel, [&] { return unlessWrong(thickenNet(sheet, thickness)); });
    if (walls.IsNull())
        throw Standard_DomainError("no such wall");
    return walls;
}

TopoDS_Shape thicken(const Shape& sheet, double thickness)
{
    // A body of one part is thickened whole. Several parts get walls one by one, which are united
    // afterwards, so one part without a wall makes the whole call fail.
    const TopoDS_Shape body = withOneFront(bodyOf(sheet));
    const std::vector<TopoDS_Shape> parts = sheetsOf(body);
    if (parts.size() == 1)
        return thickenSheet(body, thickness);
    std::vector<TopoDS_Shape> walls;
    for (const TopoDS_Shape& part : parts)
        walls.push_back(thickenSheet(part, thickness));
    return united(walls);
}

// Balls and rings have one face, which closes itself and may lie beside others that are sewn.
static std::vector<TopoDS_Shell> shellsOf(const TopoDS_Shape& skin)
{
    std::vector<TopoDS_Shell> shells;
    for (TopExp_Explorer sewn(skin, TopAbs_SHELL); sewn.More(); sewn.Next())
        shells.push_back(TopoDS::Shell(sewn.Current()));
    const BRep_Builder builder;
    // The third argument skips faces that belong to a shell, so none is taken twice. Each loose
    // face gets a shell of its own.
    for (TopExp_Explorer face(skin, TopAbs_FACE, TopAbs_SHELL); face.More(); face.Next()) {
        builder.MakeShell(shells.emplace_back());
        builder.Add(shells.back(), face.Current());
    }
    return shells;
}

static TopoDS_Shape solidOfShell(TopoDS_Shell shell)
{
    // The argument is a copy, but it shares its data with the caller's shell, so the flag is set
    // there as well.
    shell.Closed(shell.Closed() ||
                 BRep_Tool::IsClosed(shell)); // sewing doesn't tell where a cone has its tip
    if (!shell.Closed())
        throw Standard_DomainError("the surfaces leave gaps");
    TopoDS_Solid solid = BRepBuilderAPI_MakeSolid(shell);
    BRepLib::OrientClosedSolid(solid);
    return solid;
}

// One corner stands for the whole body, which is enough as long as the two skins don't cross. A
// corner on the border counts as outside. The body must have a vertex.
static bool liesIn(const TopoDS_Shape& room, const TopoDS_Shape& body)
{
    constexpr double near = 1e-7;
    const TopExp_Explorer corner(body, TopAbs_VERTEX);
    const gp_Pnt place = BRep_Tool::Pnt(TopoDS::Vertex(corner.Current()));
    return BRepClass3d_SolidClassifier(room, place, near).State() == TopAbs_IN;
}

TopoDS_Shape solidIn(const TopoDS_Shape& skin)
{
    // The first shell is taken and others are passed over; solidsIn is for several. Loose faces
    // all go into one shell here, unlike in shellsOf.
    if (const TopExp_Explorer sewn(skin, TopAbs_SHELL); sewn.More())
        return solidOfShell(TopoDS::Shell(sewn.Current()));
    TopoDS_Shell shell; // a ball or a ring has one face, which closes itself
    const BRep_Builder builder;
    builder.MakeShell(shell);
    for (TopExp_Explorer face(skin, TopAbs_FACE); face.More(); face.Next())
        builder.Add(shell, face.Current());
    return solidOfShell(shell);
}

// Where one skin lies within another, it is that of a hollow.
TopoDS_Shape solidsIn(const TopoDS_Shape& skin)
{
    std::vector<TopoDS_Shape> bodies;
    for (const TopoDS_Shell& shell : shellsOf(skin))
        bodies.push_back(solidOfShell(shell));
    if (bodies.empty())
        throw Standard_DomainError("there is no surface");
    // Largest first, so that a hollow comes after the body around it. With volumes 100, 30 within
    // it and 5 within that, 30 is subtracted and leaves 70; the last lies in the hollow, not in
    // the matter, and is united to give 75.
    if (bodies.size() > 1)
        std::ranges::stable_sort(bodies, std::greater(), roughVolumeOf);
    TopoDS_Shape whole = bodies.front();
    for (auto body = std::next(bodies.begin()); body != bodies.end(); ++body)
        whole = combined(liesIn(whole, *body) ? Combination::Subtract : Combination::Unite, whole, *body);
    return whole;
}

TopoDS_Shape solidWithin(const std::vector<SharedShape>& sheets)
{
    // The tip of a cone gets lost when it is sewn.
    const TopoDS_Shape& first = bodyOf(*sheets.front());
    // A single sheet whose shells are all marked closed is used without sewing. Loose faces get
    // new shells without that mark and are sewn. The list of sheets must not be empty.
    const std::vector<TopoDS_Shell> shells = shellsOf(first);
    if (sheets.size() == 1 && std::ranges::all_of(shells, [](const auto& shell) { return shell.Closed(); }))
        return solidsIn(first);
    // Borders farther apart than this stay open, and solidOfShell then throws.
    BRepBuilderAPI_Sewing sewing(1e-5);
    for (const SharedShape& sheet : sheets)
        sewing.Add(bodyOf(*sheet));
    sewing.Perform();
    return solidsIn(sewing.SewedShape());
}

TopoDS_Shape skinOf(const Shape& solid)
{
    return together(shellsOf(bodyOf(solid)));
}

bool looksAwayFrom(const TopoDS_Shape& sheet, const TopoDS_Shape& other)
{
    const SkinPoint front = middleOfFace(facesOf(sheet).front());
    double nearest = HUGE_VAL;
    gp_Vec there;
    for (const TopoDS_Face& face : facesOf(other)) {
        // The foot is sought on the whole surface under the face, so it may lie beyond the face's
        // border. The nearest of these feet decides.
        const gp_Pnt2d place =
            ShapeAnalysis_Surface(BRep_Tool::Surface(face)).ValueOfUV(front.point, Precision::Confusion());
        gp_Pnt point;
        gp_Vec normal;
        BRepGProp_Face(face).Normal(place.X(), place.Y(), point, normal);
        if (const double distance = point.Distance(front.point); distance < nearest) {
            nearest = distance;
            there = normal;
        }
    }
    // Normals that point against each other have a negative product. Only the middle of the
    // sheet's first face is compared, and without a face in other the product is 0, which gives
    // false.
    return there.Dot(front.normal) < 0;
}
} // namespace zr::kernel
