#include "kernel/walls/offsets.h"

#include <algorithm>
#include <cmath>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepGProp.hxx>
#include <BRepLProp_SLProps.hxx>
#include <BRepOffset_MakeOffset.hxx>
#include <BRepTools.hxx>
#include <GProp_GProps.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "kernel/forms/as_splines.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/forms/together.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/sheets.h"
#include "kernel/walls/moved_patches.h"

namespace zr::kernel
{
// Where a sheet is twisted at its border, the kernel may let walls run to and fro. A wall can't be larger
// than its height times the mean of its two long edges.
static bool hasFoldedWall(const TopoDS_Shape& body, const TopoDS_Shape& sheet, double height)
{
    TopTools_IndexedMapOfShape before;
    TopExp::MapShapes(sheet, TopAbs_FACE, before);
    return std::ranges::any_of(facesOf(body), [&](const TopoDS_Face& face) {
        if (before.Contains(face) || BRepAdaptor_Surface(face).GetType() != GeomAbs_BSplineSurface)
            return false;
        GProp_GProps border, skin;
        BRepGProp::LinearProperties(face, border);
        BRepGProp::SurfaceProperties(face, skin);
        return skin.Mass() > std::fabs(height) * border.Mass() / 2;
    });
}

static bool isSheet(const TopoDS_Shape& body)
{
    return !TopExp_Explorer(body, TopAbs_SOLID).More();
}

// Where it finds no end for a face, that reaches as far as any can.
static bool staysNear(const TopoDS_Shape& offset, const TopoDS_Shape& before, double distance)
{
    constexpr double farthest = 20; // times the distance, at the sharpest corners
    ZrGeBoundBlock3d room = boxOf(before).box();
    room.swell(farthest * std::fabs(distance));
    const ZrDbExtents now = boxOf(offset);
    return room.contains(now.minPoint()) && room.contains(now.maxPoint());
}

// Strips that lay side by side may each have been moved for themselves, and end between gaps, far from where
// the border is.
static bool isTorn(const TopoDS_Shape& offset, const TopoDS_Shape& before, double distance)
{
    constexpr double usual = 3, atSharpCorners = 10; // times the distance; these get no new edges
    const std::vector<TopoDS_Edge> border = freeEdgesOf(before), now = freeEdgesOf(offset);
    const double most = (now.size() > border.size() ? usual : atSharpCorners) * std::fabs(distance);
    const TopoDS_Shape whole = together(border);
    return std::ranges::any_of(now, [&](const TopoDS_Edge& edge) {
        const BRepAdaptor_Curve curve(edge);
        const gp_Pnt middle = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
        const TopoDS_Vertex place = BRepBuilderAPI_MakeVertex(middle);
        return border.empty() || BRepExtrema_DistShapeShape(place, whole).Value() > most;
    });
}

// The kernel may return any faces for a solid that it can't shrink.
static bool isSizeRight(const TopoDS_Shape& offset, const TopoDS_Shape& before, double distance)
{
    if (!staysNear(offset, before, distance))
        return false;
    if (isSheet(before))
        return !isTorn(offset, before, distance);
    const double size = roughVolumeOf(offset);
    const bool isRounded = facesOf(offset).size() > facesOf(before).size(); // where faces part
    return size > 0 && !isRounded && (size < roughVolumeOf(before)) == (distance < 0);
}

// The kernel takes faces for smooth that meet at up to 6 degrees, and leaves a gap between them when it moves
// them that far.
static bool gapes(const TopoDS_Shape& moved, double distance)
{
    constexpr double usual = 2e-3, share = 5e-3;
    const double most = usual + share * std::fabs(distance);
    for (TopExp_Explorer edge(moved, TopAbs_EDGE); edge.More(); edge.Next())
        if (BRep_Tool::Tolerance(TopoDS::Edge(edge.Current())) > most)
            return true;
    for (TopExp_Explorer corner(moved, TopAbs_VERTEX); corner.More(); corner.Next())
        if (BRep_Tool::Tolerance(TopoDS::Vertex(corner.Current())) > most)
            return true;
    return false;
}

static bool turnsInsideOut(const TopoDS_Face& face, double distance)
{
    constexpr int samples = 8;
    constexpr double tolerance = 1e-6;
    const BRepAdaptor_Surface surface(face);
    BRepLProp_SLProps place(surface, 2, tolerance);
    double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
    BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
    const double way = face.Orientation() == TopAbs_REVERSED ? -distance : distance;
    for (int i = 0; i <= samples * samples; ++i) {
        place.SetParameters(uLow + (uHigh - uLow) * (i / samples) / samples,
                            vLow + (vHigh - vLow) * (i % samples) / samples);
        if (place.IsCurvatureDefined() &&
            std::max(way * place.MinCurvature(), way * place.MaxCurvature()) > 1 - tolerance)
            return true;
    }
    return false;
}

bool turnsInsideOut(const TopoDS_Shape& sheet, double distance)
{
    return std::ranges::any_of(facesOf(sheet),
                               [&](const TopoDS_Face& face) { return turnsInsideOut(face, distance); });
}

TopoDS_Shape offsetShape(const TopoDS_Shape& body, double distance, double tolerance, bool isFilled)
{
    if (hasFadingCreases(body))
        return movedPatches(body, distance, isFilled);
    const TopoDS_Shape moved = movedApart([&](GeomAbs_JoinType join) {
        const auto made = [&](const TopoDS_Shape& own) {
            BRepOffset_MakeOffset maker(own, distance, tolerance, BRepOffset_Skin, false, false, join,
                                        isFilled);
            const bool isRight =
                maker.IsDone() && isSound(maker.Shape()) &&
                (isFilled ? !isSheet(maker.Shape()) && !hasFoldedWall(maker.Shape(), own, distance)
                          : isSizeRight(maker.Shape(), own, distance));
            return isRight ? maker.Shape() : TopoDS_Shape();
        };
        // It leaves its marks on what it gets, and fails when it gets that again.
        const TopoDS_Shape shape =
            guarded([&] { return made(BRepBuilderAPI_Copy(body).Shape()); }, TopoDS_Shape());
        return shape.IsNull() && isFilled ? made(asSplines(body)) : shape;
    });
    const bool isRounded = isSheet(body) && !isFilled && facesOf(moved).size() > facesOf(body).size();
    if (!isRounded && !gapes(moved, distance))
        return moved;
    const TopoDS_Shape patches =
        guarded([&] { return movedPatches(body, distance, isFilled); }, TopoDS_Shape());
    return !patches.IsNull() && isSound(patches) ? patches : moved;
}
} // namespace zr::kernel
