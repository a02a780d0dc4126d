#include "kernel/edits/corner_fills.h"

#include <cmath>
#include <numbers>
#include <utility>

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <GC_MakeArcOfCircle.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/forms/points.h"

namespace zr::kernel
{
namespace
{
TopoDS_Edge arcAt(const SharpCorner& corner, const gp_Pnt& onOne, const gp_Pnt& onOther, double radius)
{
    const double half = corner.intoOne.Angle(corner.intoOther) / 2;
    const gp_Vec between = (corner.intoOne + corner.intoOther).Normalized();
    const gp_Pnt top = corner.place.Translated(between * (radius / std::sin(half) - radius));
    return BRepBuilderAPI_MakeEdge(GC_MakeArcOfCircle(onOne, top, onOther).Value());
}

TopoDS_Face sectionOf(const SharpCorner& corner, const CornerBlend& blend)
{
    const gp_Pnt onOne = corner.place.Translated(corner.intoOne * blend.inOne),
                 onOther = corner.place.Translated(corner.intoOther * blend.inOther);
    const TopoDS_Edge across = blend.radius > 0 ? arcAt(corner, onOne, onOther, blend.radius)
                                                : BRepBuilderAPI_MakeEdge(onOne, onOther).Edge();
    BRepBuilderAPI_MakeWire outline(BRepBuilderAPI_MakeEdge(corner.place, onOne), across,
                                    BRepBuilderAPI_MakeEdge(onOther, corner.place));
    return BRepBuilderAPI_MakeFace(outline.Wire(), true);
}
} // namespace

double SharpCorner::reach(double radius) const
{
    return radius / std::tan(intoOne.Angle(intoOther) / 2);
}

// The kernel looks for ever for the border of two halves of a cylinder whose axes or turns are opposite.
TopoDS_Shape straightFill(const SharpCorner& start, const gp_Vec& way, const CornerBlend& blend)
{
    SharpCorner base = start;
    CornerBlend section = blend;
    const bool isUp = looksUp(way);
    if (!isUp)
        base.place.Translate(way);
    const gp_Vec sweep = isUp ? way : -way;
    if (base.intoOne.Crossed(base.intoOther).Dot(sweep) > 0) {
        std::swap(base.intoOne, base.intoOther);
        std::swap(section.inOne, section.inOther);
    }
    return BRepPrimAPI_MakePrism(sectionOf(base, section), sweep).Shape();
}

TopoDS_Shape roundFill(const SharpCorner& start, const gp_Ax1& axis, double angle, const CornerBlend& blend)
{
    const TopoDS_Face section = sectionOf(start, blend);
    return angle < 2 * std::numbers::pi - 1e-9 ? BRepPrimAPI_MakeRevol(section, axis, angle).Shape()
                                               : BRepPrimAPI_MakeRevol(section, axis).Shape();
}

TopoDS_Shape withoutBeyond(const TopoDS_Shape& fill, const gp_Pln& end, const gp_Vec& beyond)
{
    const ZrDbExtents box = boxOf(fill);
    const gp_Pnt middle = pointOf(box.minPoint() + (box.maxPoint() - box.minPoint()) / 2);
    const double size = 2 * (box.maxPoint() - box.minPoint()).length();
    const gp_Vec normal(end.Axis().Direction());
    const gp_Pln there(middle.Translated(normal * gp_Vec(middle, end.Location()).Dot(normal)),
                       end.Axis().Direction());
    const TopoDS_Face cut = BRepBuilderAPI_MakeFace(there, -size, size, -size, size);
    const gp_Vec way = normal * std::copysign(size, normal.Dot(beyond));
    return combined(Combination::Subtract, fill, BRepPrimAPI_MakePrism(cut, way).Shape());
}
} // namespace zr::kernel
