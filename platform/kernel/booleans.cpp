/*
 * Unites, intersects, subtracts and splits shapes. combine picks the kernel's operation and finish
 * runs it; merged then joins the faces that lie on one surface, except over smooth edges that the
 * operands already had. splitBy doesn't merge: it gives solids, or sheets when what it splits
 * holds no solid.
 */
#include "kernel/booleans.h"

#include <algorithm>

#include <BRep_Builder.hxx>
#include <BRepAlgoAPI_Common.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepLib.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include "kernel/turned_seams.h"

namespace zr::kernel
{
namespace
{

// An imprinted line or a tangent edge was there before: merging must leave it.
void keepSmoothEdges(const TopoDS_Shape& operand, BRepAlgoAPI_BooleanOperation& operation,
                     const TurnedSeams& result, ShapeUpgrade_UnifySameDomain& merging)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(operand, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    for (int i = 1; i <= facesOfEdge.Extent(); ++i) {
        const TopTools_ListOfShape& faces = facesOfEdge(i);
        // Only an edge between two different faces can be lost by merging them.
        if (faces.Extent() != 2 || faces.First().IsSame(faces.Last()))
            continue;
        const TopoDS_Edge edge = TopoDS::Edge(facesOfEdge.FindKey(i));
        // Faces that meet at a corner aren't merged, so their edge needs no keeping. The angle is
        // in radians.
        if (BRepLib::ContinuityOfFaces(edge, TopoDS::Face(faces.First()), TopoDS::Face(faces.Last()), 0.01) <
            GeomAbs_G1)
            continue;
        // The operation may have cut the edge into pieces, and then each of them is kept. An empty
        // list means that the edge went through as it was.
        const TopTools_ListOfShape& now = operation.Modified(edge);
        if (now.IsEmpty())
            merging.KeepShape(result.now(edge));
        // merging works on the body of result and not on that of the operation, so every edge has
        // to go through now() first.
        for (const TopoDS_Shape& piece : now)
            merging.KeepShape(result.now(piece));
    }
}

// Faces that were one stay in pieces when the kernel can't merge them, as round a cut ring: the body is
// right.
TopoDS_Shape merged(BRepAlgoAPI_BooleanOperation& operation, const TopoDS_Shape& blank,
                    const TopoDS_Shape& tool)
{
    try {
        const TurnedSeams result(operation.Shape());
        // The edges to keep must be named before Build, and the operation must already be built,
        // since it is asked what became of them.
        ShapeUpgrade_UnifySameDomain merging(result.body(), true, true, false);
        keepSmoothEdges(blank, operation, result, merging);
        keepSmoothEdges(tool, operation, result, merging);
        merging.Build();
        return merging.Shape();
    } catch (const Standard_Failure&) {
        // The result before merging: it has more faces, but the same form.
        return operation.Shape();
    }
}

ShapeResult finish(BRepAlgoAPI_BooleanOperation& operation, const TopoDS_Shape& blank,
                   const TopoDS_Shape& tool, double gap)
{
    TopTools_ListOfShape blanks, tools;
    blanks.Append(blank);
    tools.Append(tool);
    operation.SetArguments(blanks);
    operation.SetTools(tools);
    // The operands share their geometry with bodies that are still in use, so the kernel mustn't
    // adjust them in place.
    operation.SetNonDestructive(true);
    // Places up to this far apart count as touching. At 0, only the tolerances of the shapes
    // themselves do.
    operation.SetFuzzyValue(gap);
    operation.Build();
    if (operation.HasErrors())
        return {Zorv::eNoSuchShape, nullptr};
    const TopoDS_Shape result = merged(operation, blank, tool);
    // For the kernel an empty result is no error: the intersection of two boxes that lie apart is
    // a compound without members.
    if (result.IsNull() || (result.ShapeType() == TopAbs_COMPOUND && !TopoDS_Iterator(result).More()))
        return {Zorv::eNothingThere, nullptr}; // nothing is left, or nothing meets
    return shapeOf(result);
}

} // namespace

// The order of the operands matters only for subtracting, where tool is taken away from blank.
ShapeResult combine(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap)
{
    if (how == Combination::Unite) {
        BRepAlgoAPI_Fuse operation;
        return finish(operation, blank, tool, gap);
    }
    if (how == Combination::Intersect) {
        BRepAlgoAPI_Common operation;
        return finish(operation, blank, tool, gap);
    }
    // Whatever is neither Unite nor Intersect is subtracted.
    BRepAlgoAPI_Cut operation;
    return finish(operation, blank, tool, gap);
}

// Of a sheet: faces that hang together, but not over the lines along which it was cut.
static std::vector<TopoDS_Shape> sheetsOf(BRepAlgoAPI_Splitter& splitter)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(splitter.Shape(), TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    TopTools_MapOfShape cuts;
    // The edges where the tool met the sheet; the search below doesn't cross them.
    for (const TopoDS_Shape& edge : splitter.SectionEdges())
        cuts.Add(edge);
    TopTools_MapOfShape known;
    std::vector<TopoDS_Shape> sheets;
    for (TopExp_Explorer first(splitter.Shape(), TopAbs_FACE); first.More(); first.Next()) {
        // Add tells whether the face is new, so it asks and marks in one step. A face that an
        // earlier sheet has reached begins no other.
        if (!known.Add(first.Current()))
            continue;
        TopoDS_Compound sheet;
        BRep_Builder().MakeCompound(sheet);
        // Goes from face to face over shared edges until no new one is found. Faces are marked
        // when they are put on the list and not when taken off, or one with two ways in would be
        // added twice.
        for (std::vector<TopoDS_Shape> reached{first.Current()}; !reached.empty();) {
            const TopoDS_Shape face = reached.back();
            reached.pop_back();
            BRep_Builder().Add(sheet, face);
            for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
                for (const TopoDS_Shape& next : facesOfEdge.FindFromKey(edge.Current()))
                    if (!cuts.Contains(edge.Current()) && known.Add(next))
                        reached.push_back(next);
        }
        sheets.push_back(sheet);
    }
    return sheets;
}

// Gives an empty list when the kernel fails. Despite its name, solid may also be a sheet.
std::vector<SharedShape> splitBy(const TopoDS_Shape& solid, const TopoDS_Shape& sheet)
{
    TopTools_ListOfShape solids, tools;
    solids.Append(solid);
    tools.Append(sheet);
    BRepAlgoAPI_Splitter splitter;
    splitter.SetArguments(solids);
    splitter.SetTools(tools);
    splitter.SetNonDestructive(true);
    splitter.Build();
    std::vector<SharedShape> pieces;
    if (splitter.HasErrors())
        return pieces;
    const auto add = [&](const TopoDS_Shape& piece) {
        // A piece that can't be made a shape is left out, and the others still count.
        if (const ShapeResult result = shapeOf(piece); result.shape)
            pieces.push_back(result.shape);
    };
    // A sheet leaves no solids in the result, so the loop after this adds nothing to its pieces.
    if (!TopExp_Explorer(solid, TopAbs_SOLID).More())
        std::ranges::for_each(sheetsOf(splitter), add);
    for (TopExp_Explorer piece(splitter.Shape(), TopAbs_SOLID); piece.More(); piece.Next())
        add(piece.Current());
    return pieces;
}

} // namespace zr::kernel
