/*
 * Makes sheets by pushing, turning or lofting lines, drops empty faces from them, and turns sheets
 * into solids. The makers join their curves into wires before anything else. solidWithin sews
 * separate sheets and passes the result to solidIn, which accepts only a closed skin, while
 * thicken gets its solid from an offset. Both ways orient the solid before returning it, so that
 * its material lies inside.
 */
#include "kernel/sheets.h"

#include <cmath>
#include <optional>

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepGProp.hxx>
#include <BRepLib.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <GProp_GProps.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include "geometry/curves3d.h"
#include "kernel/areas.h"
#include "kernel/guarded.h"
#include "kernel/leaning_sheets.h"
#include "kernel/lofts.h"
#include "kernel/offsets.h"
#include "kernel/points.h"
#include "kernel/sweeps.h"

namespace zr::kernel
{
TopoDS_Shape extrudeLine(const Curves& line, const ZrGeVector3d& way, double taper)
{
    const gp_Vec direction = vectorOf(way);
    // A wire has no area, so pushing it gives sides without lids.
    return taper == 0 ? BRepPrimAPI_MakePrism(wireOf(line), direction).Shape()
                      : leaningSides(wireOf(line), direction, taper);
}

// Where a segment that turns in its own plane comes nearest to the axis, between its ends.
static std::optional<ZrGePoint3d> turningPoint(const ZrGeCurve3d& curve, const ZrGePoint3d& point,
                                               const ZrGeVector3d& axis)
{
    constexpr double tolerance = 1e-9;
    const ZrGePoint3d start = curve.startPoint();
    const ZrGeVector3d way = curve.endPoint() - start, up = axis.normal();
    // Only a segment square to the axis qualifies, so it doesn't matter which point of the axis is
    // given. From (-1, 2, 0) to (3, 2, 0) round the z axis, share is 4 / 16 and the turn lies at
    // (0, 2, 0). A turn at either end leaves nothing to split.
    if (curve.type() != ZrGe::kLineSeg3d || std::abs(way.dotProduct(up)) > tolerance * way.length())
        return {};
    const double share = (point - start).dotProduct(way) / way.lengthSqrd();
    return share > tolerance && share < 1 - tolerance ? std::optional(start + way * share) : std::nullopt;
}

// Such a segment covers a ring twice. One flat face can't, and would leave it out.
TopoDS_Shape revolveLine(const Curves& line, const ZrGePoint3d& point, const ZrGeVector3d& axis, double angle)
{
    std::vector<ZrGeLineSeg3d> halves;
    // parts points into halves, which therefore must not reallocate while it grows. A curve adds
    // two at most.
    halves.reserve(2 * line.size());
    Curves parts;
    for (const ZrGeCurve3d* const curve : line) {
        const auto turn = turningPoint(*curve, point, axis);
        if (!turn) {
            parts.push_back(curve);
            continue;
        }
        parts.push_back(&halves.emplace_back(curve->startPoint(), *turn));
        parts.push_back(&halves.emplace_back(*turn, curve->endPoint()));
    }
    return turned(wireOf(parts), point, axis, angle);
}

TopoDS_Shape loftLines(const std::vector<Curves>& lines, const LoftWishes& wishes)
{
    std::vector<TopoDS_Wire> wires;
    for (const Curves& line : lines)
        wires.push_back(wireOf(line));
    // This comes before the question of a path, so such wishes never reach the pipe below, even
    // with a path.
    if (needsOwnSkin(wishes))
        return loftThrough(wires, wishes, false);
    if (wishes.path.empty())
        return plainSkin(wires, wishes, false);
    BRepOffsetAPI_MakePipeShell pipe(wireOf(wishes.path));
    for (const TopoDS_Wire& wire : wires)
        pipe.Add(wire);
    pipe.Build();
    return pipe.Shape();
}

static bool isEmpty(const TopoDS_Face& face)
{
    // Compared with area over border length, which is about half the width of a long strip. A face
    // of 100 by 1e-8 has an area of 1e-6 against a limit of 2e-5, so it is empty.
    constexpr double narrowest = 1e-7;
    return guarded(
        [&] {
            GProp_GProps border, skin;
            BRepGProp::LinearProperties(face, border);
            BRepGProp::SurfaceProperties(face, skin);
            // Negated so that an area that is no number counts as empty too.
            return !(std::fabs(skin.Mass()) > narrowest * border.Mass());
        },
        true);
}

TopoDS_Shape withoutEmptyFaces(const TopoDS_Shape& sheet)
{
    std::vector<TopoDS_Face> faces = facesOf(sheet);
    const std::size_t all = faces.size();
    std::erase_if(faces, isEmpty);
    if (faces.empty())
        throw Refusal(Zorv::eNothingThere);
    // A sheet that loses nothing keeps its structure. Otherwise the remaining faces are gathered
    // in a new shell, whatever held them before.
    if (faces.size() == all)
        return sheet;
    TopoDS_Shell shell;
    const BRep_Builder builder;
    builder.MakeShell(shell);
    for (const TopoDS_Face& face : faces)
        builder.Add(shell, face);
    return shell;
}

TopoDS_Shape thicken(const Shape& sheet, double thickness)
{
    constexpr double tolerance = 1e-6;
    const TopoDS_Shape body = offsetShape(bodyOf(sheet), thickness, tolerance, true);
    // Only the first solid of the offset is returned. The copy is needed because OrientClosedSolid
    // may reverse the solid it is given.
    if (TopExp_Explorer solid(body, TopAbs_SOLID); solid.More()) {
        TopoDS_Solid outwards = TopoDS::Solid(solid.Current());
        BRepLib::OrientClosedSolid(outwards);
        return outwards;
    }
    throw Standard_DomainError("no result");
}

TopoDS_Shape solidIn(const TopoDS_Shape& skin)
{
    TopoDS_Shell shell;
    if (const TopExp_Explorer sewn(skin, TopAbs_SHELL); sewn.More()) {
        shell = TopoDS::Shell(sewn.Current());
    } else { // a ball or a ring has one face, which closes itself
        BRep_Builder builder;
        builder.MakeShell(shell);
        for (TopExp_Explorer face(skin, TopAbs_FACE); face.More(); face.Next())
            builder.Add(shell, face.Current());
        // A shell built by hand doesn't have its closed flag set, and the check below reads only
        // that flag.
        shell.Closed(BRep_Tool::IsClosed(shell));
    }
    if (!shell.Closed())
        throw Standard_DomainError("the surfaces leave gaps");
    TopoDS_Solid solid = BRepBuilderAPI_MakeSolid(shell);
    BRepLib::OrientClosedSolid(solid);
    return solid;
}

TopoDS_Shape solidWithin(const std::vector<SharedShape>& sheets)
{
    // Edges up to this far apart are joined. A wider gap leaves the shell open, and solidIn
    // throws.
    BRepBuilderAPI_Sewing sewing(1e-5);
    for (const SharedShape& sheet : sheets)
        sewing.Add(bodyOf(*sheet));
    sewing.Perform();
    return solidIn(sewing.SewedShape());
}

TopoDS_Shape skinOf(const Shape& solid)
{
    // Needs a solid with at least one shell. Of several, such as those round a hollow, the first
    // is returned.
    return TopExp_Explorer(bodyOf(solid), TopAbs_SHELL).Current();
}
} // namespace zr::kernel
