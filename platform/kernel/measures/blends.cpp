/*
 * Tells whether the faces that have replaced edges are the ones wanted. Both checks look up the
 * old faces beside an edge in the body as it was, then measure at sample places in the body as it
 * is now. Rounded ones must leave the body as a whole intact, and along their borders their
 * normals must stay between those of the two old faces. Bevels must end at the wanted distances
 * from the old edge. What can't be judged, such as a rounding beside a spline or a place whose rim
 * a corner has cut off, counts as right.
 */
#include "kernel/measures/blends.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <optional>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <Extrema_ExtPC.hxx>
#include <Geom_ElementarySurface.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include "kernel/forms/surface_field.h"
#include "kernel/measures/checks.h"
#include "kernel/sheets/face_border.h"

namespace zr::kernel
{
namespace
{
using FacesOfEdge = TopTools_IndexedDataMapOfShapeListOfShape;

// The map compares edges without regard to their direction, so one that runs the other way is
// found too. A seam lists its face twice. Asking for an edge that isn't in the body throws.
FacesOfEdge facesOfEdgesOf(const TopoDS_Shape& body)
{
    FacesOfEdge faces;
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, faces);
    return faces;
}

double outwardsOf(const TopoDS_Face& face)
{
    return face.Orientation() == TopAbs_REVERSED ? -1 : 1;
}

// It asks the whole surface and not the part within the face, so places beside the face's border
// have a normal as well.
class Side
{
public:
    explicit Side(const TopoDS_Face& face) : m_field(BRep_Tool::Surface(face)), m_sense(outwardsOf(face)) {}
    gp_Vec normalAt(const gp_Pnt& place) const { return m_field.at(place).normal * m_sense; }

private:
    SurfaceField m_field;
    double m_sense;
};

// From the one side to the other a blend turns by no more than these differ.
bool looksBetween(const gp_Vec& normal, const gp_Vec& one, const gp_Vec& other)
{
    constexpr double alike = 0.05, beyond = -0.05;
    const double common = one.Dot(other), square = 1 - common * common;
    // Splits the normal into shares of the two others; between them both shares are positive. For
    // (1, 0, 0) and (0, 1, 0) the normal (0.7, 0.7, 0) has 0.7 and 0.7, while (-0.1, 0.99, 0) has
    // -0.1 and is out.
    const auto share = [&](const gp_Vec& own, const gp_Vec& next) {
        return (normal.Dot(own) - common * normal.Dot(next)) / square;
    };
    // Normals within about 13 degrees of parallel, or of opposite, leave next to nothing to divide
    // by, so this is asked before share() is.
    return square < alike || std::min(share(one, other), share(other, one)) > beyond;
}

// Where two round ones cross twice the kernel may lead them to the wrong place. Other surfaces than these end
// beside the blend.
bool staysBetween(const TopoDS_Face& blend, const Side& one, const Side& other)
{
    for (TopExp_Explorer each(blend, TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge& edge = TopoDS::Edge(each.Current());
        // It is shrunk to a point and has no curve in space on which places could be taken.
        if (BRep_Tool::Degenerated(edge))
            continue;
        const FaceBorder border(edge, blend);
        for (const double share : {0.1, 0.5, 0.9}) {
            const FaceBorder::Place place = border.at(share);
            if (!looksBetween(place.normal * outwardsOf(blend), one.normalAt(place.point),
                              other.normalAt(place.point)))
                return false;
        }
    }
    return true;
}

bool isElementary(const TopoDS_Shape& face)
{
    // Planes, cylinders, cones, spheres and tori.
    return BRep_Tool::Surface(TopoDS::Face(face))->IsKind(STANDARD_TYPE(Geom_ElementarySurface));
}

// To where the bevel ends on that side. None: beside the place a corner has cut that off.
std::optional<double> widthAt(const gp_Pnt& place, const TopoDS_Face& bevel, const TopoDS_Shape& side,
                              const FacesOfEdge& faces)
{
    // The bevel has cut the side back, so in the new body it is another face. It is known again by
    // the surface that both lie on.
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(TopoDS::Face(side));
    std::optional<double> least;
    for (TopExp_Explorer each(bevel, TopAbs_EDGE); each.More(); each.Next()) {
        const TopTools_ListOfShape& both = faces.FindFromKey(each.Current());
        if (std::none_of(both.begin(), both.end(), [&](const TopoDS_Shape& face) {
                return BRep_Tool::Surface(TopoDS::Face(face)) == surface;
            }))
            continue;
        const BRepAdaptor_Curve rim(TopoDS::Edge(each.Current()));
        const Extrema_ExtPC feet(place, rim);
        // Feet are square to the rim. Where the rim ends before it comes opposite the place there
        // is none, and the answer stays empty.
        for (int i = 1; feet.IsDone() && i <= feet.NbExt(); ++i)
            if (feet.IsMin(i))
                least = std::min(least.value_or(INFINITY), std::sqrt(feet.SquareDistance(i)));
    }
    return least;
}

bool hasOneOf(const std::array<double, 2>& widths, const Blend& bevel, const TopoDS_Shape& side,
              const FacesOfEdge& faces)
{
    constexpr double noticed = 0.01; // share of the width
    const BRepAdaptor_Curve edge(bevel.edge);
    return std::ranges::all_of(std::array{0.1, 0.3, 0.5, 0.7, 0.9}, [&](double share) {
        const gp_Pnt place = edge.Value(std::lerp(edge.FirstParameter(), edge.LastParameter(), share));
        const std::optional<double> found = widthAt(place, bevel.face, side, faces);
        // For a width of 2 a distance of 1.99 passes and 1.97 doesn't. A width of 0 would match
        // nothing.
        return !found || std::ranges::any_of(widths, [&](double width) {
            return std::fabs(*found - width) < noticed * width;
        });
    });
}

bool haveCorners(const std::vector<Blend>& blends)
{
    TopTools_MapOfShape edges, ends;
    return std::ranges::any_of(blends, [&](const Blend& blend) {
        // An edge that is listed twice leaves this empty, and a ring holds its one vertex once, so
        // neither makes a corner with itself. Edges from A to B and from B to C do, since B comes
        // a second time.
        TopTools_IndexedMapOfShape own;
        if (edges.Add(blend.edge))
            TopExp::MapShapes(blend.edge, TopAbs_VERTEX, own);
        return std::any_of(own.cbegin(), own.cend(), [&](const TopoDS_Shape& end) { return !ends.Add(end); });
    });
}

// Where the kernel finds no corner it may draw a patch beside the faces round it. A blend that runs out over
// a hole may lie as loosely there, and is right.
bool areJoined(const std::vector<Blend>& blends, double reach, const TopoDS_Shape& now,
               const TopoDS_Shape& before)
{
    // With a reach of 10 edges may be loose by 0.55, or by as much as they were before if that is
    // more.
    constexpr double widest = 0.055; // share of the reach. Good ones between an inner edge and others: 0.048
    return !haveCorners(blends) || loosenessOf(now) <= std::max(widest * reach, loosenessOf(before));
}
} // namespace

bool areRight(const std::vector<Blend>& blends, double reach, const TopoDS_Shape& now,
              const TopoDS_Shape& before)
{
    std::vector<TopoDS_Face> faces;
    std::ranges::transform(blends, std::back_inserter(faces), &Blend::face);
    if (!areJoined(blends, reach, now, before) || isPierced(now, faces) || isFilled(now, before))
        return false;
    const FacesOfEdge facesOfEdge = facesOfEdgesOf(before);
    TopTools_IndexedMapOfShape turned; // as the body has them: makers give them turned anyhow
    TopExp::MapShapes(now, TopAbs_FACE, turned);
    return std::ranges::all_of(blends, [&](const Blend& blend) {
        const TopTools_ListOfShape& sides = facesOfEdge.FindFromKey(blend.edge);
        const int number = turned.FindIndex(blend.face);
        // A blend that is gone from the body, an edge without two faces beside it, or a spline
        // among the three: then the normals aren't compared.
        if (number == 0 || sides.Extent() != 2 || !isElementary(blend.face) ||
            !std::all_of(sides.begin(), sides.end(), isElementary))
            return true;
        return staysBetween(TopoDS::Face(turned(number)), Side(TopoDS::Face(sides.First())),
                            Side(TopoDS::Face(sides.Last())));
    });
}

bool areAsWide(const std::vector<Blend>& bevels, const BevelSize& size, const TopoDS_Shape& now,
               const TopoDS_Shape& before)
{
    const FacesOfEdge sidesOfEdge = facesOfEdgesOf(before), faces = facesOfEdgesOf(now);
    return std::ranges::all_of(bevels, [&](const Blend& bevel) {
        const TopTools_ListOfShape& sides = sidesOfEdge.FindFromKey(bevel.edge);
        const auto isFace = [&](const TopoDS_Shape& side) { return side.IsSame(size.face); };
        const bool isAtFace = std::any_of(sides.begin(), sides.end(), isFace); // else the line has left it
        return std::all_of(sides.begin(), sides.end(), [&](const TopoDS_Shape& side) {
            const double own = isFace(side) ? size.inFace : size.beside;
            // With 2 in the face and 3 beside it, an edge at the face must show 2 there and 3 on
            // its other side. Away from the face nothing tells which side is which, so both sides
            // may have either.
            return hasOneOf({own, isAtFace ? own : size.inFace}, bevel, side, faces);
        });
    });
}
} // namespace zr::kernel
