/*
 * Hollows a bar with two flat ends and two bent sides that meet at a mitre. The bar is parted in
 * the plane of the mitre, each piece is prolonged, narrowed by the caller's function and cut back
 * to its own extent, and the pieces of room are united and taken out of the bar. A body of another
 * kind gives a null shape, while a failure on the way throws.
 */
#include "kernel/walls/mitred_bars.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <vector>

#include <BRep_Builder.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_FindPlane.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <Geom_Plane.hxx>
#include <gp_Lin.hxx>
#include <gp_Pln.hxx>
#include <gp_Trsf.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Face.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6;

// Where one side ends at the other. Sweeps make this border of several edges, which leave its plane a little.
std::optional<gp_Pln> mitreOf(const TopoDS_Shape& bar)
{
    constexpr double rough = 0.01;
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndUniqueAncestors(bar, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    const BRep_Builder builder;
    TopoDS_Compound border;
    builder.MakeCompound(border);
    // At an end one of the two faces is flat, and a seam has a single face, so what remains are
    // the edges where both bent sides meet.
    for (int i = 1; i <= facesOfEdge.Extent(); ++i)
        if (const TopTools_ListOfShape& faces = facesOfEdge(i);
            faces.Extent() == 2 && !isFlat(faces.First()) && !isFlat(faces.Last())) {
            const TopoDS_Edge& edge = TopoDS::Edge(facesOfEdge.FindKey(i));
            if (BRepAdaptor_Curve(edge).GetType() == GeomAbs_Line) // the sides lie beside each other
                return {};
            builder.Add(border, edge);
        }
    const BRepBuilderAPI_FindPlane plane(border, rough);
    return plane.Found() ? std::optional(plane.Plane()->Pln()) : std::nullopt;
}

// The cutting face is a square that reaches by size each way from the origin of the plane; it has
// to pass the body on all sides to part it.
std::vector<TopoDS_Shape> partedAt(const gp_Pln& plane, const TopoDS_Shape& body, double size)
{
    std::vector<TopoDS_Shape> parts;
    for (const SharedShape& part : splitBy(body, BRepBuilderAPI_MakeFace(plane, -size, size, -size, size)))
        parts.push_back(bodyOf(*part));
    return parts;
}

// Far beyond both ends of the piece, which has straight lines along it.
TopoDS_Shape prolonged(const TopoDS_Shape& piece, double size)
{
    // Ends of a piece may be cut askew by the mitre, so the section is taken across the middle of
    // a straight edge. It is moved back by size and swept by twice that: for size 100 the new bar
    // reaches 100 to both sides of the cut.
    for (TopExp_Explorer edge(piece, TopAbs_EDGE); edge.More(); edge.Next()) {
        const BRepAdaptor_Curve line(TopoDS::Edge(edge.Current()));
        if (line.GetType() != GeomAbs_Line)
            continue;
        const gp_Pnt middle = line.Value(std::midpoint(line.FirstParameter(), line.LastParameter()));
        const gp_Vec along(line.Line().Direction());
        const gp_Pln across(middle, line.Line().Direction());
        for (const TopoDS_Face& face : facesOf(partedAt(across, piece, size).front()))
            if (isFlat(face) && across.Distance(middleOfFace(face).point) < near) {
                gp_Trsf back;
                back.SetTranslation(along * -size);
                return BRepPrimAPI_MakePrism(face.Moved(back), along * (2 * size)).Shape();
            }
    }
    throw Standard_DomainError("that is no straight piece");
}
} // namespace

TopoDS_Shape hollowAtMitre(const TopoDS_Shape& bar, const std::set<int>& openFaces, double thickness,
                           const std::function<TopoDS_Shape(const TopoDS_Shape&)>& narrowed)
{
    const std::vector<TopoDS_Face> faces = facesOf(bar);
    constexpr int ends = 2, sides = 2;
    if (thickness < 0 || faces.size() != ends + sides || std::ranges::count_if(faces, isFlat) != ends)
        return {};
    const std::optional<gp_Pln> mitre = mitreOf(bar);
    if (!mitre)
        return {};
    const ZrDbExtents box = boxOf(bar);
    // Twice the diagonal of the box, for example 100 for a diagonal of 50, so that cuts and
    // prolonged pieces pass the bar.
    const double size = 2 * box.minPoint().distanceTo(box.maxPoint());
    TopoDS_Shape room;
    for (const TopoDS_Shape& piece : partedAt(*mitre, bar, size)) {
        // Prolonging has to come first: the narrowed bar then runs through the mitre and the ends
        // without a wall there, and both rooms, cut back to their pieces, meet in the plane of the
        // mitre.
        const TopoDS_Shape part = combined(Combination::Intersect, narrowed(prolonged(piece, size)), piece);
        room = room.IsNull() ? part : combined(Combination::Unite, room, part);
    }
    // So far the room reaches through both ends. At a closed one a slab is taken from it again:
    // for thickness 3 the room stops 3 before the end.
    for (int i = 0; i < std::ssize(faces); ++i)
        if (const TopoDS_Face& end = faces[static_cast<std::size_t>(i)];
            isFlat(end) && !openFaces.contains(i))
            room = combined(
                Combination::Subtract, room,
                BRepPrimAPI_MakePrism(end, middleOfFace(end).normal.Normalized() * -thickness).Shape());
    return combined(Combination::Subtract, bar, room);
}
} // namespace zr::kernel
