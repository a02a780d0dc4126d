#include "kernel/sweeps.h"

#include <BRepAdaptor_CompCurve.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepTools.hxx>
#include <cmath>
#include <gp_Ax3.hxx>
#include <numbers>
#include <Standard_DomainError.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_ListOfShape.hxx>

#include "geometry/curves3d.h"
#include "kernel/areas.h"
#include "kernel/booleans.h"
#include "kernel/lofts.h"
#include "kernel/points.h"

namespace zr::kernel
{
TopoDS_Wire wireOf(const Curves& curves)
{
    const std::vector<TopoDS_Wire> wires = wiresOf(edgesOf(curves));
    if (wires.size() != 1)
        throw Standard_DomainError("the path has gaps");
    return wires.front();
}

namespace
{
TopoDS_Shape transformed(const TopoDS_Shape& shape, const gp_Trsf& move)
{
    return BRepBuilderAPI_Transform(shape, move, true).Shape();
}

// Square to the path's beginning, with its middle, or the point that the user has named, on the path.
TopoDS_Shape placed(const Shape& area, const BRepAdaptor_CompCurve& path, const SweepWishes& wishes)
{
    constexpr double flat = 1e-6;
    const TopoDS_Shape body = bodyOf(area);
    gp_Pnt start;
    gp_Vec along;
    path.D1(path.FirstParameter(), start, along);
    const AreaProperties properties = areaOf(body);
    gp_Vec normal = vectorOf(properties.normal);
    if (!wishes.aligns) {
        if (std::abs(normal.Dot(along)) < flat * along.Magnitude())
            throw Standard_DomainError("within its plane");
        return body;
    }
    if (normal.Dot(along) < 0)
        normal.Reverse();
    gp_Trsf move;
    const gp_Pnt base = pointOf(wishes.base ? *wishes.base : properties.centroid);
    if (const double angle = normal.Angle(along); angle > 1e-9) {
        gp_Vec axis = normal.Crossed(along);
        if (axis.Magnitude() < 1e-9)
            axis = gp_Ax3(base, gp_Dir(normal)).XDirection();
        move.SetRotation(gp_Ax1(base, gp_Dir(axis)), angle);
    }
    gp_Trsf shift;
    shift.SetTranslation(base, start);
    return transformed(body, shift * move);
}

TopoDS_Shape solidAlong(const TopoDS_Wire& path, const TopoDS_Wire& section)
{
    BRepOffsetAPI_MakePipeShell pipe(path);
    pipe.SetTransitionMode(BRepBuilderAPI_RightCorner);
    pipe.Add(section);
    pipe.Build();
    if (!pipe.IsDone() || !pipe.MakeSolid())
        throw Standard_DomainError("no result");
    return pipe.Shape();
}

bool hasCorners(const BRepAdaptor_CompCurve& path)
{
    constexpr double beside = 1e-6, bend = 0.01;
    const int pieces = path.NbIntervals(GeomAbs_C1);
    TColStd_Array1OfReal ends(1, pieces + 1);
    path.Intervals(ends, GeomAbs_C1);
    for (int i = 2; i <= pieces; ++i) {
        gp_Pnt point;
        gp_Vec before, after;
        path.D1(ends(i) - beside, point, before);
        path.D1(ends(i) + beside, point, after);
        if (before.Angle(after) > bend)
            return true;
    }
    return false;
}

// Sections along the path that turn and grow, joined smoothly. Their frame turns no more than the path does.
TopoDS_Shape turningSolid(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section,
                          const SweepWishes& wishes)
{
    constexpr double quarter = std::numbers::pi / 4;
    if (hasCorners(path))
        throw Standard_DomainError("the skin would tear at the corners");
    const int steps = 12 + static_cast<int>(std::abs(wishes.twist) / quarter) * 2;
    BRepOffsetAPI_ThruSections skin(true, false);
    gp_Pnt start;
    gp_Vec first;
    path.D1(path.FirstParameter(), start, first);
    gp_Trsf frame; // from the first section to the one before
    gp_Vec before = first;
    gp_Pnt at = start;
    for (int i = 0; i <= steps; ++i) {
        const double share = static_cast<double>(i) / steps;
        gp_Pnt point;
        gp_Vec along;
        path.D1(path.FirstParameter() + (path.LastParameter() - path.FirstParameter()) * share, point, along);
        gp_Trsf turn, shift;
        if (const gp_Vec axis = before.Crossed(along); axis.Magnitude() > 1e-12)
            turn.SetRotation(gp_Ax1(at, gp_Dir(axis)), before.Angle(along));
        shift.SetTranslation(at, point);
        frame = shift * turn * frame;
        gp_Trsf twist, growth;
        twist.SetRotation(gp_Ax1(start, gp_Dir(first)), wishes.twist * share);
        growth.SetScale(start, 1 + (wishes.scale - 1) * share);
        skin.AddWire(TopoDS::Wire(transformed(section, frame * twist * growth)));
        before = along;
        at = point;
    }
    skin.Build();
    if (!skin.IsDone())
        throw Standard_DomainError("no result");
    return skin.Shape();
}
} // namespace

TopoDS_Shape sweep(const Shape& area, const Curves& path, const SweepWishes& wishes)
{
    const TopoDS_Wire line = wireOf(path);
    const BRepAdaptor_CompCurve curve(line, true); // by its length
    const TopoDS_Shape profile = placed(area, curve, wishes);
    const TopoDS_Face face = facesOf(profile).front();
    const bool turns = wishes.twist != 0 || wishes.scale != 1;
    const auto bodyAlong = [&](const TopoDS_Wire& section) {
        return turns ? turningSolid(curve, section, wishes) : solidAlong(line, section);
    };
    const TopoDS_Wire outline = BRepTools::OuterWire(face);
    TopoDS_Shape body = bodyAlong(outline);
    for (TopExp_Explorer loop(face, TopAbs_WIRE); loop.More(); loop.Next())
        if (!loop.Current().IsSame(outline)) {
            const ShapeResult hollow =
                combine(Combination::Subtract, body, bodyAlong(TopoDS::Wire(loop.Current())));
            if (!hollow.shape)
                throw Standard_DomainError("no result");
            body = bodyOf(*hollow.shape);
        }
    return body;
}

TopoDS_Shape loft(const std::vector<SharedShape>& areas, const LoftWishes& wishes)
{
    const auto outlineOf = [](const SharedShape& area) {
        return BRepTools::OuterWire(facesOf(bodyOf(*area)).front());
    };
    if (needsOwnSkin(wishes)) {
        std::vector<TopoDS_Wire> outlines;
        for (const SharedShape& area : areas)
            outlines.push_back(outlineOf(area));
        return loftThrough(outlines, wishes, true);
    }
    if (!wishes.path.empty()) {
        BRepOffsetAPI_MakePipeShell pipe(wireOf(wishes.path));
        for (const SharedShape& area : areas)
            pipe.Add(outlineOf(area));
        pipe.Build();
        if (!pipe.IsDone() || !pipe.MakeSolid())
            throw Standard_DomainError("no result");
        return pipe.Shape();
    }
    BRepOffsetAPI_ThruSections skin(true, wishes.isRuled);
    for (const SharedShape& area : areas)
        skin.AddWire(outlineOf(area));
    skin.Build();
    if (!skin.IsDone())
        throw Standard_DomainError("no result");
    return skin.Shape();
}

TopoDS_Shape imprint(const Shape& solid, const Curves& curves)
{
    TopTools_ListOfShape bodies, tools;
    bodies.Append(bodyOf(solid));
    for (const TopoDS_Edge& edge : edgesOf(curves))
        tools.Append(edge);
    BRepAlgoAPI_Splitter splitter;
    splitter.SetArguments(bodies);
    splitter.SetTools(tools);
    splitter.SetNonDestructive(true);
    splitter.Build();
    TopExp_Explorer result(splitter.Shape(), TopAbs_SOLID);
    if (splitter.HasErrors() || !result.More() ||
        facesOf(result.Current()).size() == facesOf(bodyOf(solid)).size())
        throw Standard_DomainError("nothing is parted");
    return result.Current();
}
} // namespace zr::kernel
