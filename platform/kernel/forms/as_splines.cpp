#include "kernel/forms/as_splines.h"

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepTools.hxx>
#include <BRepTools_NurbsConvertModification.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include "kernel/forms/journal.h"

namespace zr::kernel
{
namespace
{
// Where a face is a spline already, the kernel may give one part of its seam the line of another part, or of
// another face's seam. These keep theirs.
class KeptSeams : public BRepTools_NurbsConvertModification
{
public:
    bool NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge& newEdge,
                    const TopoDS_Face& newFace, Handle(Geom2d_Curve) & curve, double& tolerance) override
    {
        if (!BRepTools::IsReallyClosed(edge, face) || BRep_Tool::Degenerated(edge) ||
            BRepAdaptor_Surface(face, false).GetType() != GeomAbs_BSplineSurface ||
            BRepAdaptor_Curve(edge).GetType() != GeomAbs_BSplineCurve)
            return BRepTools_NurbsConvertModification::NewCurve2d(edge, face, newEdge, newFace, curve,
                                                                  tolerance);
        double first = 0, last = 0;
        curve = BRep_Tool::CurveOnSurface(edge, face, first, last);
        tolerance = BRep_Tool::Tolerance(edge);
        return true;
    }
};

class Conversion : public BRepBuilderAPI_NurbsConvert
{
public:
    explicit Conversion(const TopoDS_Shape& shape)
    {
        myModification = new KeptSeams;
        Perform(shape, true);
    }
};
} // namespace

TopoDS_Shape asSplines(const TopoDS_Shape& shape)
{
    Conversion conversion(shape);
    Journal::tell(shape, conversion);
    return conversion.Shape();
}
} // namespace zr::kernel
