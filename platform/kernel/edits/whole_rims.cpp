/*
 * Bevels a flat face along its whole outer border in one step. The face that the chosen edges
 * surround is found first, and the sides below must go on straight as deep as the bevel. Then a
 * ring is made, as an upright body less one that leans inwards, and taken off the solid. It
 * doesn't depend on how long the edges are, so rounded corners may be smaller than the bevel.
 */
#include "kernel/edits/whole_rims.h"

#include <algorithm>
#include <array>
#include <cmath>

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>

#include "geometry/matrices.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/leaning_bodies.h"
#include "kernel/bodies/primitives.h"
#include "kernel/edits/chosen_lines.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/face_border.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

// Holes in the face don't matter: its outer border is what must be chosen.
bool isChosenAllRound(const TopoDS_Face& face, const ChosenLines& lines)
{
    for (TopExp_Explorer each(BRepTools::OuterWire(face), TopAbs_EDGE); each.More(); each.Next())
        if (!lines.lineOf(TopoDS::Edge(each.Current())))
            return false;
    return isFlat(face);
}

// The one that is flat and chosen all round, where no other edge is chosen.
TopoDS_Face faceWithin(const ChosenLines& lines)
{
    std::size_t chosen = 0;
    for (const ChosenLines::Line& line : lines.all())
        chosen += line.edges.size();
    for (const TopoDS_Shape& each : lines.facesAt(lines.all().front().edges.front())) {
        std::size_t borders = 0;
        for (TopExp_Explorer border(BRepTools::OuterWire(TopoDS::Face(each)), TopAbs_EDGE); border.More();
             border.Next())
            ++borders;
        // With as many border edges as chosen ones, and all of them chosen, none can be left over
        // elsewhere on the solid.
        if (borders == chosen && isChosenAllRound(TopoDS::Face(each), lines))
            return TopoDS::Face(each);
    }
    throw Refusal(Zorv::eBlendTooLarge);
}

// Looks at three places along the edge. The way must lead into the side, not out of it, and its
// end must still lie on the side: a side that is too low or that leans fails.
bool goesStraightOn(const TopoDS_Edge& edge, const TopoDS_Face& side, const gp_Vec& way)
{
    const FaceBorder border(edge, side);
    return std::ranges::all_of(std::array{0.1, 0.5, 0.9}, [&](double share) {
        const FaceBorder::Place place = border.at(share);
        return (-place.outwards).Dot(way) > 0 &&
               BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place.point.Translated(way)).Vertex(),
                                          side)
                       .Value() < tolerance;
    });
}
} // namespace

TopoDS_Shape bevelWholeRim(const Shape& solid, const EdgeCuts& cuts)
{
    const ChosenLines lines(solid, cuts.edges);
    const TopoDS_Face face = faceWithin(lines);
    // One width is measured in the face that the cuts name, the other in its neighbour. With 2 in
    // the named face and 1 beside it, the bevel is 2 wide and 1 deep if that is the face found
    // here, else 1 wide and 2 deep.
    const bool isBase = facesOf(bodyOf(solid)).at(static_cast<std::size_t>(cuts.face)).IsSame(face);
    const double beside = cuts.edges.front().radius, width = isBase ? cuts.inFace : beside,
                 depth = isBase ? beside : cuts.inFace;
    const gp_Vec up = middleOfFace(face).normal * depth;
    for (const ChosenLines::Line& line : lines.all())
        for (const TopoDS_Edge& edge : line.edges)
            for (const TopoDS_Shape& side : lines.facesAt(edge))
                if (!side.IsSame(face) && !goesStraightOn(edge, TopoDS::Face(side), -up))
                    throw Refusal(Zorv::eBlendTooLarge);
    // Made anew from its plane and outer border, the face has no holes, so the ring can't get a
    // bevel round these.
    const TopoDS_Face whole =
        BRepBuilderAPI_MakeFace(BRepAdaptor_Surface(face).Plane(), BRepTools::OuterWire(face));
    // The ring stands on the level where the bevel ends, and reaches up to the face.
    const TopoDS_Face base =
        TopoDS::Face(moved(whole, ZrGeMatrix3d::translation({-up.X(), -up.Y(), -up.Z()})));
    // The leaning body comes in by the width over the depth: for 2 and 1 the angle is atan(2),
    // about 63 degrees. What is left of the upright one is a wedge all round, with nothing at the
    // bottom and the full width at the top.
    const TopoDS_Shape rim =
        combined(Combination::Subtract, BRepPrimAPI_MakePrism(base, up).Shape(),
                 leaningAlongCurves(base, up, std::atan(width / depth), Leaning::Fitted));
    return combined(Combination::Subtract, bodyOf(solid), rim);
}

bool areLinesAndArcs(const Shape& solid, const std::vector<int>& edges)
{
    // Without edges the answer is yes.
    return std::ranges::all_of(edges, [&](int edge) {
        const GeomAbs_CurveType type = BRepAdaptor_Curve(edgeAt(solid, edge)).GetType();
        return type == GeomAbs_Line || type == GeomAbs_Circle;
    });
}
} // namespace zr::kernel
