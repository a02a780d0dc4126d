/*
 * Turns faces of a sheet so that those hanging together look to one side. facesTurnedAway walks
 * over the shared edges and collects the faces to turn, then withTurned rebuilds the shape with
 * these reversed. The maps compare shapes without their orientation, so a face is found whichever
 * way it lies.
 */
#include "kernel/sheets/fronts.h"

#include <vector>

#include <BRep_Builder.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

namespace zr::kernel
{
namespace
{
// The face must have the edge, as nothing else ends the loop.
TopAbs_Orientation wayOf(const TopoDS_Shape& edge, const TopoDS_Shape& face)
{
    TopExp_Explorer own(face, TopAbs_EDGE);
    while (!own.Current().IsSame(edge))
        own.Next();
    return own.Current().Orientation();
}

// Those that look to another side than the first that they hang together with. Two faces that look to one
// side run along their common edge in opposite ways.
TopTools_MapOfShape facesTurnedAway(const TopoDS_Shape& sheet)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(sheet, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    TopTools_MapOfShape known, turned;
    for (TopExp_Explorer first(sheet, TopAbs_FACE); first.More(); first.Next()) {
        std::vector<TopoDS_Shape> reached;
        if (known.Add(first.Current()))
            reached.push_back(first.Current());
        while (!reached.empty()) {
            const TopoDS_Shape face = reached.back();
            reached.pop_back();
            for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
                const TopTools_ListOfShape& both = facesOfEdge.FindFromKey(edge.Current());
                const TopoDS_Shape& next = both.First().IsSame(face) ? both.Last() : both.First();
                // The number of faces is tested first, so that a face isn't marked as known over
                // an edge where it can't be compared.
                if (both.Extent() != 2 || !known.Add(next))
                    continue;
                const bool looksAway = wayOf(edge.Current(), next) == edge.Current().Orientation();
                // Counted against the first face: if B looks away from it and C away from B, C
                // looks as the first does and stays.
                if (looksAway != turned.Contains(face))
                    turned.Add(next);
                reached.push_back(next);
            }
        }
    }
    return turned;
}

TopoDS_Shape withTurned(const TopoDS_Shape& part, const TopTools_MapOfShape& turned)
{
    if (part.ShapeType() == TopAbs_FACE)
        return turned.Contains(part) ? part.Reversed() : part;
    // The iterator passes the part's location and orientation on to what it holds, so the new
    // container carries none itself.
    TopoDS_Shape made = part.EmptyCopied().Located({}).Oriented(TopAbs_FORWARD);
    for (TopoDS_Iterator each(part); each.More(); each.Next())
        BRep_Builder().Add(made, withTurned(each.Value(), turned));
    made.Closed(part.Closed());
    return made;
}
} // namespace

TopoDS_Shape withOneFront(const TopoDS_Shape& sheet)
{
    if (TopExp_Explorer(sheet, TopAbs_SOLID).More())
        return sheet;
    const TopTools_MapOfShape turned = facesTurnedAway(sheet);
    return turned.IsEmpty() ? sheet : withTurned(sheet, turned);
}
} // namespace zr::kernel
