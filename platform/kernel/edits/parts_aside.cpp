#include "kernel/edits/parts_aside.h"

#include <algorithm>

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepTools.hxx>
#include <gp_Pln.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>
#include <TopTools_MapOfShape.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/chosen_lines.h"
#include "kernel/edits/weighed_body.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"
#include "modeler/shape/same_parts.h"

namespace zr::kernel
{
namespace
{
// From its outline in a flat face on.
struct Part {
    TopoDS_Wire outline;
    TopoDS_Face flat;
    bool isHole = false;
    double depth = 0;          // of a hole, as far as it matters
    bool goesOnBeyond = false; // into the rounding: a post down to it, a hole up through it
};

bool isChosen(const TopoDS_Shape& outline, const ChosenLines& lines)
{
    for (TopExp_Explorer each(outline, TopAbs_EDGE); each.More(); each.Next())
        if (lines.lineOf(TopoDS::Edge(each.Current())))
            return true;
    return false;
}

FlatRim::Border borderAt(const FlatRim& rim, const TopoDS_Shape& outline, const ChosenLines& lines)
{
    using Border = FlatRim::Border;
    Border found = Border::OutOfReach;
    for (TopExp_Explorer each(outline, TopAbs_EDGE); found != Border::Stop && each.More(); each.Next())
        if (const Border met = rim.borderAt(TopoDS::Edge(each.Current()), rim.flat, lines);
            met == Border::Stop || met == Border::Gap)
            found = met;
    return found;
}

std::vector<Part> partsBeside(const ChosenLines& lines)
{
    std::vector<Part> parts;
    TopTools_MapOfShape known;
    const auto findBeside = [&](const FlatRim& rim) {
        const TopoDS_Wire outer = BRepTools::OuterWire(rim.flat);
        for (TopExp_Explorer wire(rim.flat, TopAbs_WIRE); wire.More(); wire.Next()) {
            const TopoDS_Wire& inner = TopoDS::Wire(wire.Current());
            if (inner.IsSame(outer) || known.Contains(inner) || isChosen(inner, lines))
                continue;
            const FlatRim::Border met = borderAt(rim, inner, lines);
            if (met == FlatRim::Border::OutOfReach)
                continue;
            const bool isGap = met == FlatRim::Border::Gap;
            parts.push_back({inner, rim.flat, rim.isHollow == isGap, 2 * rim.reach, isGap});
            known.Add(inner);
        }
    };
    for (const ChosenLines::Line& line : lines.all())
        for (const TopoDS_Edge& edge : line.edges) {
            const TopTools_ListOfShape& faces = lines.facesAt(edge);
            const TopoDS_Shape &one = faces.First(), &other = faces.Last();
            if (!one.IsSame(other) && isFlat(one))
                findBeside({edge, TopoDS::Face(one), TopoDS::Face(other), line.radius});
            if (!one.IsSame(other) && isFlat(other))
                findBeside({edge, TopoDS::Face(other), TopoDS::Face(one), line.radius});
        }
    return parts;
}

// Those in one flat face are put aside at once: large plates have many.
std::vector<std::vector<Part>> groupsOf(const std::vector<Part>& parts)
{
    std::vector<std::vector<Part>> groups;
    for (const Part& part : parts) {
        auto group = std::ranges::find_if(groups, [&](const std::vector<Part>& each) {
            return each.front().flat.IsSame(part.flat) && each.front().isHole == part.isHole;
        });
        if (group == groups.end())
            group = groups.insert(group, std::vector<Part>());
        group->push_back(part);
    }
    return groups;
}

TopoDS_Shape columnOn(const Part& part, double height)
{
    const TopoDS_Face foot = BRepBuilderAPI_MakeFace(BRepAdaptor_Surface(part.flat).Plane(), part.outline);
    return kernel::standingOn(foot, middleOfFace(part.flat).normal * height, 0);
}

// What fills the holes, or stands there.
TopoDS_Shape bodyOfParts(const std::vector<Part>& group, const TopoDS_Shape& body)
{
    const ZrDbExtents box = boxOf(body);
    std::vector<TopoDS_Shape> all;
    for (const Part& part : group)
        all.push_back(columnOn(part, part.isHole ? -part.depth : (box.maxPoint() - box.minPoint()).length()));
    return combined(group.front().isHole ? Combination::Subtract : Combination::Intersect, asOne(all), body);
}

// On the other side of the flat face, as far as the rounding may reach. Null: nothing goes on there.
TopoDS_Shape bodyBeyondFace(const std::vector<Part>& group, const TopoDS_Shape& body)
{
    std::vector<TopoDS_Shape> all;
    for (const Part& part : group)
        if (part.goesOnBeyond)
            all.push_back(columnOn(part, part.isHole ? part.depth : -part.depth));
    return all.empty() ? TopoDS_Shape()
                       : combined(group.front().isHole ? Combination::Subtract : Combination::Intersect,
                                  asOne(all), body);
}

SharedShape solidOf(const TopoDS_Shape& body)
{
    const ShapeResult made = shapeOf(body);
    if (!made.shape)
        throw Refusal(made.status);
    return made.shape;
}

// Without those that it lacks.
std::vector<EdgeRadius> edgesLike(const Shape& shape, const Shape& solid,
                                  const std::vector<EdgeRadius>& edges)
{
    std::vector<EdgeRadius> found;
    for (const EdgeRadius& each : edges)
        if (const int edge = edgeLike(shape, solid, each.edge); edge >= 0)
            found.push_back({edge, each.radius});
    return found;
}
} // namespace

TopoDS_Shape roundWithPartsAside(const Shape& solid, const std::vector<EdgeRadius>& edges,
                                 const RoundBody& roundUsually)
{
    const std::vector<Part> parts = guarded([&] { return partsBeside(ChosenLines(solid, edges)); }, {});
    if (parts.empty())
        return {};
    WeighedBody without(bodyOf(solid));
    std::vector<std::pair<TopoDS_Shape, bool>> aside;
    const std::vector<std::vector<Part>> groups = groupsOf(parts);
    for (const std::vector<Part>& group : groups) {
        const bool isHole = group.front().isHole;
        const TopoDS_Shape body = bodyOfParts(group, without.body());
        const double volume = massOf(body).volume;
        isHole ? without.fill(body, volume) : without.cut(body, volume);
        aside.emplace_back(body, isHole);
    }
    for (const std::vector<Part>& group : groups)
        if (const TopoDS_Shape body = bodyBeyondFace(group, without.body()); !body.IsNull())
            aside.emplace_back(body, group.front().isHole);
    const SharedShape bare = solidOf(without.result());
    const std::vector<EdgeRadius> now = edgesLike(*bare, solid, edges);
    if (now.empty())
        throw Refusal(Zorv::eNoRoomForRounding);
    WeighedBody rounded(roundUsually(bare, now));
    for (const auto& [body, isHole] : aside)
        isHole ? rounded.cut(body) : rounded.fill(body);
    if (now.size() == edges.size())
        return rounded.result();
    std::vector<EdgeRadius> ofParts = edges;
    std::erase_if(ofParts, [&](const EdgeRadius& each) { return edgeLike(*bare, solid, each.edge) >= 0; });
    const SharedShape whole = solidOf(rounded.result());
    const std::vector<EdgeRadius> then = edgesLike(*whole, solid, ofParts);
    if (then.size() < ofParts.size())
        throw Refusal(Zorv::eNoRoomForRounding);
    return roundUsually(whole, then);
}
} // namespace zr::kernel
