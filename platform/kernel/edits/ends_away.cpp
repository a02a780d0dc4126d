/*
 * Rounds edges beside round faces where the rounding would run past the end of such a face. The
 * faces at those ends are first found and numbered, then moved off or removed, so that the
 * rounding can be made on a body with room for it. Afterwards the surplus is cut off again, or the
 * old body filled back in. Where no such ends are found, or they can't be moved, the result is
 * null.
 */
#include "kernel/edits/ends_away.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/chosen_lines.h"
#include "kernel/edits/face_changes.h"
#include "kernel/edits/face_removal.h"
#include "kernel/edits/meanwhile.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
// Sides are found beside roundings that cut material off, and go outwards; walls stand beside
// hollow ones and go back.
struct Ends {
    std::set<int> sides, walls; // by the numbers of their faces
    double reach = 0;           // of the roundings there
};

// Then nothing is left of the face between them, and the radius is too large.
bool isInReachAllAlong(const ChosenLines::Line& line, const TopoDS_Edge& border, double reach)
{
    return std::ranges::all_of(line.edges, [&](const TopoDS_Edge& edge) {
        const BRepAdaptor_Curve curve(edge);
        // Five places on each edge of the line are tried; a single one that lies at the reach or
        // farther is enough to say no.
        return std::ranges::all_of(std::array{0., 0.25, 0.5, 0.75, 1.}, [&](double share) {
            const TopoDS_Vertex place = BRepBuilderAPI_MakeVertex(
                curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), share)));
            return BRepExtrema_DistShapeShape(place, border).Value() < reach;
        });
    });
}

Ends endsWithinReach(const Shape& solid, const ChosenLines& lines)
{
    const std::vector<TopoDS_Face> faces = facesOf(bodyOf(solid));
    Ends ends;
    const auto findAround = [&](const FlatRim& rim) {
        for (TopExp_Explorer each(rim.flat, TopAbs_EDGE); each.More(); each.Next()) {
            const TopoDS_Edge& border = TopoDS::Edge(each.Current());
            if (lines.lineOf(border) || rim.borderAt(border, rim.flat, lines) != FlatRim::Border::Stop ||
                isInReachAllAlong(*lines.lineOf(rim.edge), border, rim.reach))
                continue;
            // The face beyond the border is wanted; a seam, which has the same face on both sides,
            // gives none.
            for (const TopoDS_Shape& end : lines.facesAt(border))
                if (!end.IsSame(rim.flat)) {
                    const auto number = std::ranges::find_if(
                        faces, [&](const TopoDS_Face& face) { return face.IsSame(end); });
                    (rim.isHollow ? ends.walls : ends.sides).insert(static_cast<int>(number - faces.begin()));
                    ends.reach = std::max(ends.reach, rim.reach);
                }
        }
    };
    for (const ChosenLines::Line& line : lines.all())
        for (const TopoDS_Edge& edge : line.edges) {
            const TopTools_ListOfShape& both = lines.facesAt(edge);
            const TopoDS_Face &one = TopoDS::Face(both.First()), &other = TopoDS::Face(both.Last());
            if (one.IsSame(other))
                continue;
            // It is the ends of a round face that are wanted, so each face that isn't flat is
            // searched, and of two round ones both.
            if (!isFlat(one))
                findAround({edge, one, other, line.radius});
            if (!isFlat(other))
                findAround({edge, other, one, line.radius});
        }
    return ends;
}

// Null: they can't go away. Round holes are filled: that is quick also where there are many.
SharedShape withEndsAway(const SharedShape& solid, const std::vector<int>& ends, double outwards)
{
    const std::vector<TopoDS_Face> faces = facesOf(bodyOf(*solid));
    const auto isBent = [&](int end) { return !isFlat(faces.at(static_cast<std::size_t>(end))); };
    // Ends that go outwards are tried in up to three ways, from filling to removal; walls, with a
    // distance below 0, can only be offset.
    const bool areHoles = outwards > 0 && std::ranges::all_of(ends, isBent);
    SharedShape away;
    if (areHoles)
        away = guarded([&] { return closedOver(solid, ends).shape; }, nullptr);
    if (!away)
        away = guarded([&] { return offsetFaces(solid, ends, outwards); }, nullptr);
    if (!away && outwards > 0) // a hole with flat sides, or one that its other end keeps open
        away = guarded([&] { return withoutFaces(solid, ends); }, nullptr);
    return away;
}
} // namespace

TopoDS_Shape roundWithEndsAway(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                               const RoundBody& roundUsually)
{
    const Ends ends = guarded([&] { return endsWithinReach(*solid, ChosenLines(*solid, edges)); }, {});
    // Equal when nothing lies within reach or the search failed, but also when there are both
    // kinds: they would have to move in opposite directions.
    if (ends.sides.empty() == ends.walls.empty())
        return {};
    constexpr double beyond = 1.5; // of the reach
    const bool areWalls = ends.sides.empty();
    const std::set<int>& all = areWalls ? ends.walls : ends.sides;
    // For a reach of 2 sides go out by 3, and walls back by 3.
    const SharedShape away =
        withEndsAway(solid, {all.begin(), all.end()}, ends.reach * (areWalls ? -beyond : beyond));
    if (!away)
        return {};
    return roundMeanwhile(*solid, edges, away, roundUsually, [&](WeighedBody& rounded) {
        if (areWalls) {
            rounded.fill(bodyOf(*solid)); // of the missing part alone the kernel would cut nothing off
            return;
        }
        // What the longer part has beyond the old one; it is cut off the rounded body, so that the
        // end lies where it was.
        const TopoDS_Shape part = combined(Combination::Subtract, bodyOf(*away), bodyOf(*solid));
        if (!differBy(part, bodyOf(*away), bodyOf(*solid), ends.reach))
            throw Refusal(Zorv::eNoRoomForRounding);
        rounded.cut(part);
    });
}
} // namespace zr::kernel
