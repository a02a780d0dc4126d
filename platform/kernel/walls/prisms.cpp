/*
 * Moves the skin of a body that stands straight on a flat foot by moving the foot's loops in their
 * plane and raising new prisms from them. movedPrism picks a way to stand and the new heights,
 * movedWalls builds the body, and movedLoop moves one loop at a time. The outer loop has to come
 * first, since the holes are taken out of what it gave. A null shape means that nothing is left or
 * the body doesn't suit, while a boolean that fails for another reason throws a Refusal.
 */
#include "kernel/walls/prisms.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepOffsetAPI_MakeOffset.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <gp_Pln.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/bodies/areas.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/leaning_outlines.h"
#include "kernel/bodies/standing_bodies.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"
#include "kernel/walls/offsets.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6;

// Only lines and circles pass: a single edge of another kind, such as an ellipse or a spline,
// rules the foot out.
bool hasPlainOutline(const TopoDS_Face& face)
{
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
        if (const GeomAbs_CurveType type = BRepAdaptor_Curve(TopoDS::Edge(edge.Current())).GetType();
            type != GeomAbs_Line && type != GeomAbs_Circle)
            return false;
    return true;
}

std::optional<StandingBody> prismOf(const TopoDS_Shape& body)
{
    for (const StandingBody& way : waysToStand(body))
        if (hasPlainOutline(way.foot))
            return way;
    return {};
}

// A moved outline can fall apart into several loops, so their areas are added up.
double roomIn(const TopoDS_Shape& loops)
{
    double room = 0;
    for (TopExp_Explorer loop(loops, TopAbs_WIRE); loop.More(); loop.Next())
        room += areaOf(BRepBuilderAPI_MakeFace(TopoDS::Wire(loop.Current()), true).Face()).area;
    return room;
}

// Above 0 the loop becomes wider. Nothing is left of one that is narrower than that.
std::vector<TopoDS_Wire> movedLoop(const TopoDS_Wire& loop, double outwards)
{
    const TopoDS_Face lid = BRepBuilderAPI_MakeFace(loop, true).Face();
    const AreaProperties room = areaOf(lid);
    // A circle of radius 2 has an area and a perimeter of 4 pi each. Moved by -3 that gives 4 pi -
    // 6 pi, which is below 0, so no loop comes back.
    if (room.area + outwards * room.perimeter / 2 < 0) // even a circle would be gone
        return {};
    // Of a round dent the kernel leaves nothing, or rounds all corners for it.
    const gp_Pln plane = BRepAdaptor_Surface(lid).Plane();
    const auto sharp = [&] { return widenedOutline(loop, plane, outwards); };
    // A null wire, or one whose face isn't sound, leads on to the kernel's own offset below.
    if (const TopoDS_Wire moved = guarded(sharp, TopoDS_Wire());
        !moved.IsNull() && isSound(BRepBuilderAPI_MakeFace(plane, moved, true).Shape()))
        return {moved};
    const TopoDS_Shape all = movedApart([&](GeomAbs_JoinType join) {
        BRepOffsetAPI_MakeOffset offset(loop, join);
        offset.Perform(outwards);
        // The sign of the offset depends on how the loop runs, so the area tells which way it
        // went. A 10 by 10 square moved by 1 must end above 100; if it comes out as 64, the offset
        // is done again with -1.
        if (offset.IsDone() &&
            (roomIn(offset.Shape()) > room.area) != (outwards > 0)) // it runs the other way
            offset.Perform(-outwards);
        return offset.IsDone() ? offset.Shape() : TopoDS_Shape();
    });
    std::vector<TopoDS_Wire> moved;
    for (TopExp_Explorer each(all, TopAbs_WIRE); each.More(); each.Next())
        moved.push_back(TopoDS::Wire(each.Current()));
    return moved;
}

// Between the two heights above the foot. Null: nothing is left.
TopoDS_Shape movedWalls(const StandingBody& prism, double outwards, double from, double to)
{
    const gp_Vec up = prism.height.Normalized();
    const gp_Pln plane = BRepAdaptor_Surface(prism.foot).Plane().Translated(up * from);
    gp_Trsf lift;
    lift.SetTranslation(up * from);
    TopoDS_Shape body;
    const auto take = [&](const TopoDS_Wire& loop, Combination how) {
        const TopoDS_Shape foot = BRepBuilderAPI_MakeFace(plane, TopoDS::Wire(loop.Moved(lift)), true).Face();
        const TopoDS_Shape part = BRepPrimAPI_MakePrism(foot, up * (to - from)).Shape();
        // Taking a hole out of nothing leaves nothing, so a hole can't become a body of its own.
        if (body.IsNull()) {
            body = how == Combination::Unite ? part : body;
            return;
        }
        // Holes may use up the whole body. That is a valid end and makes it null again; other
        // failures are passed on.
        const ShapeResult result = combine(how, body, part);
        if (!result.shape && result.status != Zorv::eNothingThere)
            throw Refusal(result.status);
        body = result.shape ? bodyOf(*result.shape) : TopoDS_Shape();
    };
    const TopoDS_Wire outer = BRepTools::OuterWire(prism.foot);
    for (const TopoDS_Wire& loop : movedLoop(outer, outwards))
        take(loop, Combination::Unite);
    // Holes move the other way: where the body grows by 1, a round hole's radius shrinks by 1.
    for (TopExp_Explorer loop(prism.foot, TopAbs_WIRE); loop.More(); loop.Next())
        if (!loop.Current().IsSame(outer))
            for (const TopoDS_Wire& hole : movedLoop(TopoDS::Wire(loop.Current()), -outwards))
                take(hole, Combination::Subtract);
    return body;
}
} // namespace

// Foot and top move as well as the sides. A height of 10 moved by 2 runs from -2 to 12, and moved
// by -3 from 3 to 7; moved by -5 nothing is left, and the result is null.
TopoDS_Shape movedPrism(const TopoDS_Shape& body, double outwards)
{
    const std::optional<StandingBody> prism = prismOf(body);
    if (!prism)
        return {};
    const double height = prism->height.Magnitude();
    return height + 2 * outwards > near ? movedWalls(*prism, outwards, -outwards, height + outwards)
                                        : TopoDS_Shape();
}
} // namespace zr::kernel
