/*
 * Picks the parts of a split sheet whose whole border lies on the skin of the split solid, told by
 * the edges that both share after the splitting.
 */
#include "kernel/bodies/reaching_parts.h"

#include <vector>

#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/forms/together.h"

namespace zr::kernel
{
// A face that the splitter left whole is neither modified nor deleted and stands for itself; a
// deleted one adds nothing.
static std::vector<TopoDS_Shape> piecesOf(const TopoDS_Shape& shape, BRepBuilderAPI_MakeShape& splitter)
{
    std::vector<TopoDS_Shape> pieces;
    for (const TopoDS_Face& face : facesOf(shape)) {
        const TopTools_ListOfShape& now = splitter.Modified(face);
        pieces.insert(pieces.end(), now.begin(), now.end());
        if (now.IsEmpty() && !splitter.IsDeleted(face))
            pieces.push_back(face);
    }
    return pieces;
}

TopoDS_Shape partsThatReachThrough(const TopoDS_Shape& solid, const TopoDS_Shape& sheet,
                                   BRepBuilderAPI_MakeShape& splitter)
{
    TopTools_IndexedMapOfShape skin; // its edges
    for (const TopoDS_Shape& piece : piecesOf(solid, splitter))
        TopExp::MapShapes(piece, TopAbs_EDGE, skin);
    std::vector<TopoDS_Shape> parts;
    for (const TopoDS_Shape& part : piecesOf(sheet, splitter)) {
        TopExp_Explorer edge(part, TopAbs_EDGE);
        // Contains ignores orientation. A single edge off the skin rules the part out, but
        // degenerated edges, as at the pole of a ball, are points and don't count.
        while (edge.More() &&
               (skin.Contains(edge.Current()) || BRep_Tool::Degenerated(TopoDS::Edge(edge.Current()))))
            edge.Next();
        if (!edge.More())
            parts.push_back(part);
    }
    return parts.empty() ? TopoDS_Shape() : together(parts);
}
} // namespace zr::kernel
