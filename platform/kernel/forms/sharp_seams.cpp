/*
 * Splits closed faces whose normals differ on the two sides of their seam, and leaves smooth ones
 * such as full cylinders whole. A first pass over the faces returns the body itself if there is
 * nothing to split. Otherwise the divider runs with a tool that repeats the test face by face.
 */
#include "kernel/forms/sharp_seams.h"

#include <algorithm>
#include <numeric>

#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomLProp_SLProps.hxx>
#include <ShapeUpgrade_ClosedFaceDivide.hxx>
#include <ShapeUpgrade_ShapeDivide.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
namespace
{
// Of the face in the middle of an edge, as it lies along this side of it.
gp_Vec normalBeside(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
    double first = 0, last = 0;
    // A seam has two curves on its face, and the edge's orientation chooses between them. So the
    // reversed edge gives the normal at the other side.
    const gp_Pnt2d place =
        BRep_Tool::CurveOnSurface(edge, face, first, last)->Value(std::midpoint(first, last));
    GeomLProp_SLProps there(BRep_Tool::Surface(face), place.X(), place.Y(), 1, 1e-9);
    return there.IsNormalDefined() ? gp_Vec(there.Normal()) : gp_Vec();
}

bool hasSharpSeam(const TopoDS_Face& face)
{
    constexpr double bend = 0.01;
    for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge edge = TopoDS::Edge(each.Current());
        if (BRep_Tool::Degenerated(edge) || !BRep_Tool::IsClosed(edge, face))
            continue;
        const gp_Vec one = normalBeside(edge, face),
                     other = normalBeside(TopoDS::Edge(edge.Reversed()), face);
        // Angle() throws on a null vector, which normalBeside() returns where no normal is
        // defined, so the lengths are tested first. The bend is in radians, about 0.6 degrees.
        if (one.Magnitude() > 0 && other.Magnitude() > 0 && one.Angle(other) > bend)
            return true;
    }
    return false;
}

class SharpFaceDivide final : public ShapeUpgrade_ClosedFaceDivide
{
public:
    Standard_Boolean SplitSurface() override
    {
        // False leaves the face unsplit; without this test the base class would part smooth closed
        // faces too.
        return hasSharpSeam(myFace) && ShapeUpgrade_ClosedFaceDivide::SplitSurface();
    }
};
} // namespace

TopoDS_Shape withoutSharpSeams(const TopoDS_Shape& body)
{
    if (std::ranges::none_of(facesOf(body), hasSharpSeam))
        return body;
    ShapeUpgrade_ShapeDivide divide(body);
    divide.SetSplitFaceTool(new SharpFaceDivide);
    return divide.Perform() ? divide.Result() : body;
}
} // namespace zr::kernel
