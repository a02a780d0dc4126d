#include "kernel/walls/offsets.h"

#include <algorithm>
#include <cmath>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepGProp.hxx>
#include <BRepOffset_MakeOffset.hxx>
#include <GProp_GProps.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"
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

// Where it finds no end for a face, that reaches as far as any can.
static bool staysNear(const TopoDS_Shape& offset, const TopoDS_Shape& before, double distance)
{
    constexpr double farthest = 20; // times the distance, at the sharpest corners
    ZrGeBoundBlock3d room = boxOf(before).box();
    room.swell(farthest * std::fabs(distance));
    const ZrDbExtents now = boxOf(offset);
    return room.contains(now.minPoint()) && room.contains(now.maxPoint());
}

// The kernel may return any faces for a solid that it can't shrink.
static bool isSizeRight(const TopoDS_Shape& offset, const TopoDS_Shape& before, double distance)
{
    if (!staysNear(offset, before, distance))
        return false;
    if (!TopExp_Explorer(before, TopAbs_SOLID).More())
        return true;
    const double size = roughVolumeOf(offset);
    return size > 0 && (size < roughVolumeOf(before)) == (distance < 0);
}

bool gapes(const TopoDS_Shape& moved, double distance)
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

TopoDS_Shape offsetShape(const TopoDS_Shape& body, double distance, double tolerance, bool isFilled)
{
    if (hasFadingCreases(body))
        return movedPatches(body, distance, isFilled);
    const TopoDS_Shape moved = movedApart([&](GeomAbs_JoinType join) {
        const auto made = [&](const TopoDS_Shape& own) {
            BRepOffset_MakeOffset maker(own, distance, tolerance, BRepOffset_Skin, false, false, join,
                                        isFilled);
            const bool isRight = maker.IsDone() && isSound(maker.Shape()) &&
                                 (isFilled ? !hasFoldedWall(maker.Shape(), own, distance)
                                           : isSizeRight(maker.Shape(), own, distance));
            return isRight ? maker.Shape() : TopoDS_Shape();
        };
        // It leaves its marks on what it gets, and fails when it gets that again.
        const TopoDS_Shape shape =
            guarded([&] { return made(BRepBuilderAPI_Copy(body).Shape()); }, TopoDS_Shape());
        return shape.IsNull() && isFilled ? made(BRepBuilderAPI_NurbsConvert(body, true).Shape()) : shape;
    });
    return withoutGaps(moved, distance, [&] {
        const TopoDS_Shape patches = movedPatches(body, distance, isFilled);
        return isSound(patches) ? patches : TopoDS_Shape();
    });
}
} // namespace zr::kernel
