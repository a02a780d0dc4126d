/*
 * Follows the faces of a solid through changes as lists of indices, one list for each old face.
 * Two changes in a row are chained by looking up the indices of the first in the second. After a
 * defeaturing the history of the kernel comes first; old faces that share one and the same list
 * are then told apart by a point inside each, sought on the new faces.
 */
#include "kernel/edits/face_pieces.h"

#include <iterator>

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <IntTools_Context.hxx>

namespace zr::kernel
{
namespace
{
// Null: there is none.
TopoDS_Shape placeWithin(const TopoDS_Face& face)
{
    gp_Pnt within;
    gp_Pnt2d flat;
    return BOPTools_AlgoTools3D::PointInFace(face, within, flat, new IntTools_Context) == 0
               ? BRepBuilderAPI_MakeVertex(within).Shape()
               : TopoDS_Shape();
}

bool liesOn(const TopoDS_Face& face, const TopoDS_Shape& place)
{
    return BRepExtrema_DistShapeShape(place, face).Value() < 1e-6;
}
} // namespace

FacePieces unchangedPieces(const Shape& solid)
{
    FacePieces pieces;
    for (int face = 0; face < std::ssize(solid.tables().faces); ++face)
        pieces.push_back({face});
    return pieces;
}

FacePieces piecesOfPieces(const FacePieces& first, const FacePieces& then)
{
    // With {{0, 2}} first and {{1}, {}, {3, 4}} then, the result is {{1, 3, 4}}. Each index in the
    // first must have its entry in the second.
    FacePieces all;
    for (const std::vector<int>& pieces : first) {
        std::vector<int>& whole = all.emplace_back();
        for (const int piece : pieces)
            std::ranges::copy(then[static_cast<std::size_t>(piece)], std::back_inserter(whole));
    }
    return all;
}

FacePieces piecesAfter(BRepAlgoAPI_Defeaturing& maker, const std::vector<TopoDS_Face>& before,
                       const std::vector<TopoDS_Face>& after)
{
    FacePieces all = piecesAfter<BRepAlgoAPI_Defeaturing>(maker, before, after);
    // The loop overwrites entries, so it counts in a copy: of {4, 5} and {4, 5} the second would
    // no longer look shared once the first had become {4}.
    const FacePieces known = all;
    for (std::size_t face = 0; face < all.size(); ++face) {
        const bool isShared = !known[face].empty() && std::ranges::count(known, known[face]) > 1;
        const TopoDS_Shape place = isShared ? placeWithin(before[face]) : TopoDS_Shape();
        if (place.IsNull())
            continue;
        const auto now =
            std::ranges::find_if(after, [&](const TopoDS_Face& each) { return liesOn(each, place); });
        // Where no new face holds the point, the list from the kernel stays.
        if (now != after.end())
            all[face] = {static_cast<int>(now - after.begin())};
    }
    return all;
}
} // namespace zr::kernel
