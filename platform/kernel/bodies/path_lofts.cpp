/*
 * Builds bodies and skins through a row of section outlines, along a path if one is given.
 * skinAlong first bends its own body part by part from corner to corner, and falls back on the
 * kernel's pipe where that result isn't sound. Both ways look up where the path crosses each
 * section's plane: the first to order the sections, the second to cut off what lies beyond them.
 * Unless the wishes settle the choice earlier, loft tries the path, then a plain skin, then
 * loftThrough.
 */
#include "kernel/bodies/path_lofts.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_CompCurve.hxx>
#include <BRepBuilderAPI_FindPlane.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepGProp.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <Geom_Plane.hxx>
#include <gp_Pln.hxx>
#include <GProp_GProps.hxx>
#include <Precision.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/areas.h"
#include "kernel/bodies/bent_space.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/lofts.h"
#include "kernel/bodies/skins.h"
#include "kernel/bodies/sweep_paths.h"
#include "kernel/forms/points.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"

namespace zr::kernel
{
// Rounding may make that the end of a ring, and then the kernel finds no section at its start.
static bool liesAtStart(const TopoDS_Wire& section, const TopoDS_Wire& path)
{
    constexpr double near = 1e-7;
    GProp_GProps line;
    BRepGProp::LinearProperties(section, line);
    const gp_Pnt middle = line.CentreOfMass();
    const BRepAdaptor_CompCurve curve(path);
    gp_Pnt start;
    gp_Vec along;
    curve.D1(curve.FirstParameter(), start, along);
    if (std::fabs(gp_Vec(start, middle).Dot(along.Normalized())) > near)
        return false;
    // A ring can pass through the plane at its start a second time, so the start must also be as
    // near to the middle as the path ever comes.
    const BRepExtrema_DistShapeShape gap(BRepBuilderAPI_MakeVertex(middle).Vertex(), path);
    return start.Distance(middle) < gap.Value() + near;
}

// Where the path crosses the section's plane, as near to its middle as it does. Nothing: it doesn't, or the
// section isn't flat.
static std::optional<double> crossingOf(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section)
{
    constexpr int samples = 256, halvings = 50;
    constexpr double near = 1e-7;
    const BRepBuilderAPI_FindPlane flat(section);
    if (!flat.Found())
        return {};
    const gp_Pln plane = flat.Plane()->Pln();
    GProp_GProps line;
    BRepGProp::LinearProperties(section, line);
    // The centre of a line is drawn towards the side with more of it, that of an area isn't. An
    // open section has no area to go by.
    const gp_Pnt middle = section.Closed()
                              ? pointOf(areaOf(BRepBuilderAPI_MakeFace(section, true).Face()).centroid)
                              : line.CentreOfMass();
    const auto height = [&](double at) {
        return gp_Vec(plane.Location(), path.Value(at)).Dot(gp_Vec(plane.Axis().Direction()));
    };
    std::optional<double> nearest;
    const auto take = [&](double at) {
        if (!nearest || path.Value(at).Distance(middle) < path.Value(*nearest).Distance(middle))
            nearest = at;
    };
    double before = path.FirstParameter();
    if (std::fabs(height(before)) < near)
        take(before);
    for (int i = 1; i <= samples; ++i) {
        const double here = std::lerp(path.FirstParameter(), path.LastParameter(), double(i) / samples);
        // A sample on the plane is taken as it is: its height may be zero, and then no change of
        // sign would show it.
        if (std::fabs(height(here)) < near) {
            take(here);
        } else if (height(before) * height(here) < 0) {
            // The plane stays between low and high, as low keeps the sign it began with. Each
            // halving leaves half of a step that was a 256th of the path.
            double low = before, high = here;
            for (int k = 0; k < halvings; ++k)
                (height(low) * height((low + high) / 2) > 0 ? low : high) = (low + high) / 2;
            take(low);
        }
        before = here;
    }
    return nearest;
}

// Cuts the wire down to what lies between two parameters of its path, with from before to. Edges
// are walked in the order of the path, and those between the two cut ones are kept whole.
static TopoDS_Wire partOf(const TopoDS_Wire& wire, const BRepAdaptor_CompCurve& path, double from, double to)
{
    TopoDS_Edge first, last;
    double start = 0, end = 0;
    path.Edge(from, first, start);
    path.Edge(to, last, end);
    BRepBuilderAPI_MakeWire part;
    bool hasBegun = false;
    for (BRepTools_WireExplorer each(wire); each.More(); each.Next()) {
        const TopoDS_Edge& edge = each.Current();
        hasBegun |= edge.IsSame(first);
        if (!hasBegun)
            continue;
        const bool isReversed = edge.Orientation() == TopAbs_REVERSED;
        double low = 0, high = 0;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, low, high);
        // A reversed edge is run from high to low. If its curve goes from 0 to 10 and the path
        // begins at 7, the stretch from 0 to 7 is kept.
        if (edge.IsSame(first))
            (isReversed ? high : low) = start;
        if (edge.IsSame(last))
            (isReversed ? low : high) = end;
        // A cut at a corner leaves nothing of one edge, and no edge can be made of that.
        if (high - low > Precision::PConfusion()) {
            const TopoDS_Shape piece = BRepBuilderAPI_MakeEdge(curve, low, high).Edge();
            part.Add(TopoDS::Edge(isReversed ? piece.Reversed() : piece));
        }
        if (edge.IsSame(last))
            break;
    }
    return part.Wire();
}

// The kernel goes on to both ends of the path, and lets the skin grow or shrink there as it did between the
// sections: two rings become a spike.
static TopoDS_Wire betweenSections(const TopoDS_Wire& way, const std::vector<TopoDS_Wire>& sections)
{
    constexpr double little = 1e-6;
    const BRepAdaptor_CompCurve path(way, true);
    std::vector<double> places;
    for (const TopoDS_Wire& section : sections)
        if (const auto place = crossingOf(path, section))
            places.push_back(*place);
    // The way stays whole if it is a ring, or if some section has no crossing, since its place
    // would then be unknown.
    if (way.Closed() || places.size() < 2 || places.size() != sections.size())
        return way;
    const auto [from, to] = std::ranges::minmax(places);
    const bool reaches = from - path.FirstParameter() < little && path.LastParameter() - to < little;
    return reaches || to - from < little ? way : partOf(way, path, from, to);
}

// It wrings sections that turn, or loses some of their room.
static TopoDS_Shape kernelSkinAlong(const Curves& path, const std::vector<TopoDS_Wire>& sections,
                                    bool isSolid)
{
    const TopoDS_Wire way = betweenSections(wireOf(path), sections);
    BRepOffsetAPI_MakePipeShell pipe(way);
    // On a ring, a section at the start is tied to the first vertex, so that rounding can't put it
    // at the end.
    for (const TopoDS_Wire& section : sections)
        if (way.Closed() && liesAtStart(section, way))
            pipe.Add(section, TopExp::FirstVertex(BRepTools_WireExplorer(way).Current(), true));
        else
            pipe.Add(section);
    pipe.Build();
    if (!pipe.IsDone() || (isSolid && !pipe.MakeSolid()))
        throw Standard_DomainError("no result");
    return pipe.Shape();
}

// The path leads from the first section to the last. Those that lie at its corners part the body.
static TopoDS_Shape bentAlong(const BRepAdaptor_CompCurve& path, const std::vector<double>& crossings,
                              const std::vector<TopoDS_Wire>& sections, bool isSolid)
{
    constexpr double near = 1e-6;
    const std::vector<double> corners = cornersOf(path);
    std::vector<TopoDS_Shape> parts;
    for (std::size_t from = 0, to = 1; to < sections.size(); ++to) {
        // Parts share the section at their corner: of sections 0 to 3 with a corner at 2, the
        // first part takes 0 to 2 and the next 2 to 3.
        const bool isAtCorner = std::ranges::any_of(
            corners, [&](double corner) { return std::fabs(corner - crossings[to]) < near; });
        if (!isAtCorner && to + 1 < sections.size())
            continue;
        const auto part = [=](const auto& all) {
            return std::vector(all.begin() + static_cast<std::ptrdiff_t>(from),
                               all.begin() + static_cast<std::ptrdiff_t>(to) + 1);
        };
        const std::vector<TopoDS_Wire> own = part(sections);
        const TopoDS_Shape body = loftAlong(BentSpace(path, part(crossings), own), own, isSolid);
        // Solids are united as they come, so parts holds a single body. Skins are gathered and
        // sewn at the end.
        if (isSolid && !parts.empty())
            parts.front() = combined(Combination::Unite, parts.front(), body);
        else
            parts.push_back(body);
        from = to;
    }
    return isSolid ? parts.front() : sewn(parts, false);
}

// Puts the sections in the order of the path before the body is bent. They come as a copy, since
// they may be turned round here.
static TopoDS_Shape bentAlong(const Curves& line, std::vector<TopoDS_Wire> sections, bool isSolid)
{
    const TopoDS_Wire way = pathOf(line);
    const BRepAdaptor_CompCurve path(way, true);
    std::vector<double> crossings;
    for (const TopoDS_Wire& section : sections)
        if (const auto crossing = crossingOf(path, section))
            crossings.push_back(*crossing);
    // Sections without a crossing were passed over above, so with fewer crossings the two lists
    // would no longer match by index.
    if (way.Closed() || crossings.size() < sections.size())
        throw Standard_DomainError("no such path");
    if (crossings.front() > crossings.back()) {
        std::ranges::reverse(crossings);
        std::ranges::reverse(sections);
    }
    // Places must strictly rise: 1, 3, 5 will do, while 1, 3, 3 or 1, 5, 3 is refused.
    if (std::ranges::adjacent_find(crossings, std::greater_equal()) != crossings.end())
        throw Standard_DomainError("the path doesn't lead from one to the next");
    return bentAlong(path, crossings, sections, isSolid);
}

// The order of the tests matters, as a null body must not reach the other two.
static bool isFaultless(const TopoDS_Shape& body)
{
    return !body.IsNull() && isSound(body) && faultOf(*shapeOf(body).shape) == Zorv::eOk;
}

// An open skin only has to be sound, while a solid must also pass faultOf. The kernel's pipe runs
// outside guarded, so its errors reach the caller, and its result isn't tested here.
TopoDS_Shape skinAlong(const Curves& path, const std::vector<TopoDS_Wire>& sections, bool isSolid)
{
    const TopoDS_Shape own = guarded([&] { return bentAlong(path, sections, isSolid); }, TopoDS_Shape());
    const bool isRight = isSolid ? isFaultless(own) : !own.IsNull() && isSound(own);
    return isRight ? own : kernelSkinAlong(path, sections, isSolid);
}

// Compares the length with the distance between the ends, relative to the length: a path of 1000
// may be longer by less than 0.0001. A ring has no distance between its ends and so never counts
// as straight.
static bool isStraight(const TopoDS_Wire& path)
{
    constexpr double same = 1e-7;
    GProp_GProps line;
    BRepGProp::LinearProperties(path, line);
    const BRepAdaptor_CompCurve curve(path);
    return line.Mass() - curve.Value(curve.FirstParameter()).Distance(curve.Value(curve.LastParameter())) <
           same * line.Mass();
}

// Each area must consist of one face, of which only the outer outline is used. A tip and a path
// exclude each other, and this is checked before any skin is built.
TopoDS_Shape loft(const std::vector<SharedShape>& areas, const LoftWishes& wishes)
{
    const auto outlineOf = [](const SharedShape& area) {
        const std::vector<TopoDS_Face> faces = facesOf(bodyOf(*area));
        if (faces.size() != 1)
            throw Standard_DomainError("which of them would go on isn't known");
        return BRepTools::OuterWire(faces.front());
    };
    if ((wishes.startTip || wishes.endTip) && !wishes.path.empty())
        throw Standard_DomainError("no such skin leads to a tip");
    std::vector<TopoDS_Wire> outlines;
    for (const SharedShape& area : areas)
        outlines.push_back(outlineOf(area));
    if (needsOwnSkin(wishes))
        return loftThrough(outlines, wishes, true);
    if (!wishes.path.empty()) {
        // A straight one leads them nowhere else.
        if (!isStraight(wireOf(wishes.path)))
            return skinAlong(wishes.path, outlines, true);
        // With a straight path, a failure here isn't final, since the plain skin below can still
        // join the sections.
        const TopoDS_Shape along =
            guarded([&] { return skinAlong(wishes.path, outlines, true); }, TopoDS_Shape());
        if (isFaultless(along))
            return along;
    }
    // The kernel takes some sections the wrong way round.
    const TopoDS_Shape plain = plainSkin(outlines, wishes, true);
    // Tips and ruled sides are left to the plain skin alone, so it is returned whatever
    // isFaultless would say.
    const bool isOnlyWay = wishes.startTip || wishes.endTip || wishes.isRuled;
    if (isOnlyWay || isFaultless(plain))
        return plain;
    const TopoDS_Shape own = guarded([&] { return loftThrough(outlines, wishes, true); }, TopoDS_Shape());
    // The plain skin remains the answer where loftThrough yields nothing.
    return own.IsNull() ? plain : own;
}
} // namespace zr::kernel
