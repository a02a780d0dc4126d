#include "kernel/sheets.h"

#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib.hxx>
#include <BRepOffset_MakeOffset.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <cmath>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include "kernel/sweeps.h"

namespace zr::kernel
{
TopoDS_Shape extrudeLine(const Curves& line, const ZrGeVector3d& way)
{
    return BRepPrimAPI_MakePrism(wireOf(line), gp_Vec(way.x, way.y, way.z)).Shape();
}

TopoDS_Shape revolveLine(const Curves& line, const ZrGePoint3d& point, const ZrGeVector3d& axis, double angle)
{
    constexpr double fullTurn = 2 * M_PI;
    const gp_Ax1 about(gp_Pnt(point.x, point.y, point.z), gp_Dir(axis.x, axis.y, axis.z));
    return std::abs(angle) >= fullTurn - 1e-9 ? BRepPrimAPI_MakeRevol(wireOf(line), about).Shape()
                                              : BRepPrimAPI_MakeRevol(wireOf(line), about, angle).Shape();
}

TopoDS_Shape sweepLine(const Curves& line, const Curves& path)
{
    BRepOffsetAPI_MakePipeShell pipe(wireOf(path));
    pipe.SetTransitionMode(BRepBuilderAPI_RightCorner);
    pipe.Add(wireOf(line));
    pipe.Build();
    if (!pipe.IsDone())
        throw Standard_DomainError("no result");
    return pipe.Shape();
}

TopoDS_Shape thicken(const Shape& sheet, double thickness)
{
    constexpr double tolerance = 1e-6;
    BRepOffset_MakeOffset maker;
    maker.Initialize(bodyOf(sheet), thickness, tolerance, BRepOffset_Skin, false, false, GeomAbs_Intersection,
                     true);
    maker.MakeOffsetShape();
    if (!maker.IsDone())
        throw Standard_DomainError("no result");
    TopoDS_Shape body = maker.Shape();
    if (TopExp_Explorer solid(body, TopAbs_SOLID); solid.More()) {
        TopoDS_Solid outwards = TopoDS::Solid(solid.Current());
        BRepLib::OrientClosedSolid(outwards);
        return outwards;
    }
    throw Standard_DomainError("no result");
}

TopoDS_Shape solidWithin(const std::vector<SharedShape>& sheets)
{
    BRepBuilderAPI_Sewing sewing(1e-5);
    for (const SharedShape& sheet : sheets)
        sewing.Add(bodyOf(*sheet));
    sewing.Perform();
    const TopExp_Explorer shell(sewing.SewedShape(), TopAbs_SHELL);
    if (!shell.More() || !shell.Current().Closed())
        throw Standard_DomainError("the surfaces leave gaps");
    TopoDS_Solid solid = BRepBuilderAPI_MakeSolid(TopoDS::Shell(shell.Current()));
    BRepLib::OrientClosedSolid(solid);
    return solid;
}

TopoDS_Shape skinOf(const Shape& solid)
{
    return TopExp_Explorer(bodyOf(solid), TopAbs_SHELL).Current();
}
} // namespace zr::kernel
