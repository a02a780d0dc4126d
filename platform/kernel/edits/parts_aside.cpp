/*
 * Takes holes and posts that a rounding would run into off a body, has the edges rounded on the
 * simpler body, and puts them back. partsBeside looks at the flat faces beside the chosen edges
 * and describes what the roundings meet as feet in those faces; groupsOf gathers these by face and
 * kind. roundWithPartsAside turns each group into a body, fills it in or cuts it off, and gives
 * roundMeanwhile a step that does the reverse on the rounded result. A null shape tells the caller
 * that nothing was put aside.
 */
#include "kernel/edits/parts_aside.h"

#include <algorithm>

#include <Bnd_Box2d.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTools.hxx>
#include <gp_Pln.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/chosen_lines.h"
#include "kernel/edits/followed_faces.h"
#include "kernel/edits/meanwhile.h"
#include "kernel/edits/weighed_body.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
// From its foot in a flat face on.
struct Part {
    TopoDS_Face foot, flat;
    bool isHole = false;
    double depth = 0;          // of a hole, as far as it matters
    bool goesOnBeyond = false; // into the rounding: a post down to it, a hole up through it
};

std::vector<TopoDS_Edge> chosenOf(const TopoDS_Shape& outline, const ChosenLines& lines)
{
    std::vector<TopoDS_Edge> chosen;
    for (TopExp_Explorer each(outline, TopAbs_EDGE); each.More(); each.Next())
        if (const TopoDS_Edge& edge = TopoDS::Edge(each.Current()); lines.lineOf(edge))
            chosen.push_back(edge);
    return chosen;
}

// Both can be true, as the edges of one outline may answer differently. For an inner outline
// isStop then decides; the surroundings of a foot are left alone.
struct Met {
    bool isStop = false, isGap = false;
};

// Roundings that meet there are none.
Met metAt(const FlatRim& rim, const TopoDS_Shape& outline, const ChosenLines& lines)
{
    Met met;
    for (TopExp_Explorer each(outline, TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge& edge = TopoDS::Edge(each.Current());
        const FlatRim::Border border =
            lines.lineOf(edge) ? FlatRim::Border::OutOfReach : rim.borderAt(edge, rim.flat, lines);
        met.isStop = met.isStop || border == FlatRim::Border::Stop;
        met.isGap = met.isGap || border == FlatRim::Border::Gap;
    }
    return met;
}

// Walls round a foot, or the sides of the part behind a rim.
class Surroundings
{
public:
    void add(const FlatRim& rim, const TopoDS_Wire& outline)
    {
        // isHole is kept as the opposite of isHollow, so unequal values here mean the same kind.
        // Such rims in one face share an entry, whose room covers all their outlines and whose
        // reach is the greatest.
        auto same = std::ranges::find_if(m_all, [&](const Around& each) {
            return each.flat.IsSame(rim.flat) && each.isHole != rim.isHollow;
        });
        if (same == m_all.end())
            same = m_all.insert(same, {rim.flat, !rim.isHollow, 0, {}});
        double u[2] = {}, v[2] = {};
        BRepTools::UVBounds(rim.flat, outline, u[0], u[1], v[0], v[1]);
        same->room.Update(u[0], v[0], u[1], v[1]);
        same->reach = std::max(same->reach, rim.reach);
    }

    // Where other edges are rounded there, these would be missing meanwhile.
    void addTo(std::vector<Part>& parts, const ChosenLines& lines) const
    {
        constexpr double near = 1e-6, beyond = 1.1; // of what the roundings reach
        for (const Around& each : m_all) {
            const gp_Pln plane = BRepAdaptor_Surface(each.flat).Plane();
            double u[2] = {}, v[2] = {};
            Bnd_Box2d room = each.room;
            room.Enlarge(beyond * each.reach);
            room.Get(u[0], v[0], u[1], v[1]);
            // The rectangle less all that lies within the outer border leaves only what is outside
            // the face. With an outline from 0 to 10 and a reach of 2, the rectangle runs from
            // -2.2 to 12.2.
            const TopoDS_Face all = BRepBuilderAPI_MakeFace(plane, u[0], u[1], v[0], v[1]),
                              inner = BRepBuilderAPI_MakeFace(plane, BRepTools::OuterWire(each.flat));
            const TopoDS_Shape feet = BRepAlgoAPI_Cut(all, inner).Shape();
            const auto isThere = [&](const TopoDS_Edge& edge) {
                return BRepExtrema_DistShapeShape(feet, edge).Value() < near;
            };
            // One chosen edge of the outer border that touches a foot rules out the whole entry,
            // not just that foot.
            if (std::ranges::any_of(chosenOf(BRepTools::OuterWire(each.flat), lines), isThere))
                continue;
            for (const TopoDS_Face& foot : facesOf(feet))
                parts.push_back({foot, each.flat, each.isHole, 2 * each.reach});
        }
    }

private:
    struct Around {
        TopoDS_Face flat;
        bool isHole;
        double reach;
        Bnd_Box2d room; // in the plane
    };
    std::vector<Around> m_all;
};

// The map compares edges without regard to orientation, so the rim is found whichever way the
// outline runs through it.
bool isAt(const TopoDS_Edge& edge, const TopoDS_Shape& outline)
{
    TopTools_IndexedMapOfShape edges;
    TopExp::MapShapes(outline, TopAbs_EDGE, edges);
    return edges.Contains(edge);
}

std::vector<Part> partsBeside(const ChosenLines& lines)
{
    std::vector<Part> parts;
    Surroundings surroundings;
    TopTools_MapOfShape known;
    const auto findBeside = [&](const FlatRim& rim) {
        const TopoDS_Wire outer = BRepTools::OuterWire(rim.flat);
        for (TopExp_Explorer each(rim.flat, TopAbs_WIRE); each.More(); each.Next()) {
            const TopoDS_Wire& inner = TopoDS::Wire(each.Current());
            // Several chosen edges may reach the same inner outline; known keeps it from becoming
            // a part twice.
            if (inner.IsSame(outer) || known.Contains(inner))
                continue;
            if (isAt(rim.edge, inner)) {
                if (const Met met = metAt(rim, outer, lines); met.isStop && !met.isGap)
                    surroundings.add(rim, inner);
                continue;
            }
            // An outline with chosen edges of its own counts as not met: put aside, it would take
            // along edges that are still to be rounded.
            const Met met = !chosenOf(inner, lines).empty() ? Met() : metAt(rim, inner, lines);
            if (!met.isStop && !met.isGap)
                continue;
            const TopoDS_Face foot = BRepBuilderAPI_MakeFace(BRepAdaptor_Surface(rim.flat).Plane(), inner);
            // A stop beside a hollow rim is a post, beside any other rim a hole. A gap alone means
            // the reverse, and only then does the part go on beyond the face.
            parts.push_back({foot, rim.flat, rim.isHollow != met.isStop, 2 * rim.reach, !met.isStop});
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
    // Last, because room and reach of the surroundings are complete only after all rims have been
    // seen.
    surroundings.addTo(parts, lines);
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

// A positive height leads along the normal of the flat face, a negative one against it. The normal
// comes from flat, as the foot was made anew from a bare outline.
TopoDS_Shape columnOn(const Part& part, double height)
{
    return kernel::standingOn(part.foot, middleOfFace(part.flat).normal * height, 0);
}

// What fills the holes, or stands there.
TopoDS_Shape bodyOfParts(const std::vector<Part>& group, const TopoDS_Shape& body)
{
    const ZrDbExtents box = boxOf(body);
    std::vector<TopoDS_Shape> all;
    // Posts get the diagonal of the body's box as height, so that the column covers them however
    // tall they are: 130 for a box of 30 by 40 by 120. Holes need only their depth, against the
    // normal.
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
        // Each group is measured on the body as the groups before it left it, so that space or
        // material that two groups share is counted once.
        const TopoDS_Shape body = bodyOfParts(group, without.body());
        const double volume = massOf(body).volume;
        isHole ? without.fill(body, volume) : without.cut(body, volume);
        aside.emplace_back(body, isHole);
    }
    // Only after all groups are aside, and only noted for later: these bodies leave the bare body
    // as it is and take effect once the rounding is made.
    for (const std::vector<Part>& group : groups)
        if (const TopoDS_Shape body = bodyBeyondFace(group, without.body()); !body.IsNull())
            aside.emplace_back(body, group.front().isHole);
    // The step at the end turns things round: what was filled in is cut out again, and what was
    // cut off is filled in.
    return roundMeanwhile(solid, edges, solidOf(without.result()), roundUsually, [&](WeighedBody& rounded) {
        for (const auto& [body, isHole] : aside)
            isHole ? rounded.cut(body) : rounded.fill(body);
    });
}
} // namespace zr::kernel
