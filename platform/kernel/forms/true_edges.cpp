/*
 * Brings loose tolerances of a body's edges and corners down to what is measured. The largest
 * coordinate of its corners sets the least tolerance that makes sense there. Then the edges are
 * measured against their faces, and after them the corners against the ends of their edges. That
 * order matters, since a corner may not be tighter than its edges and so gains only once they have
 * shrunk. Nothing is copied: the values are written into the TShapes, so whatever shares these
 * sees the change.
 */
#include "kernel/forms/true_edges.h"

#include <algorithm>
#include <cmath>

#include <BRep_TEdge.hxx>
#include <BRep_TFace.hxx>
#include <BRep_Tool.hxx>
#include <BRep_TVertex.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <ShapeAnalysis_Edge.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

namespace zr::kernel
{
namespace
{
class Ruler
{
public:
    explicit Ruler(double leastTolerance) : m_least(std::max(usual, leastTolerance)) {}

    void measure(const TopoDS_Edge& edge, const TopTools_ListOfShape& faces) const
    {
        double farthest = 0;
        for (const TopoDS_Shape& face : faces) {
            double distance = 0;
            // The distance comes back through the last argument. The worst of the faces counts.
            ShapeAnalysis_Edge().CheckSameParameter(edge, TopoDS::Face(face), distance);
            farthest = std::max(farthest, distance);
            Handle(BRep_TFace)::DownCast(face.TShape())->Tolerance(usual); // its edges tell more
        }
        // The lesser of old and measured value is kept, so measuring never loosens an edge. It is
        // set on the TShape itself because BRep_Builder::UpdateEdge only raises a tolerance.
        Handle(BRep_TEdge)::DownCast(edge.TShape())
            ->Tolerance(std::min(BRep_Tool::Tolerance(edge), toleranceFor(farthest)));
    }

    void measure(const TopoDS_Vertex& corner, const TopTools_ListOfShape& edges) const
    {
        // The corner's ball must hold the end of each edge and be no smaller than that edge's own
        // tolerance. A degenerated edge has no curve in space to measure, so it counts with
        // distance 0.
        double needed = m_least;
        for (const TopoDS_Shape& each : edges) {
            const TopoDS_Edge& edge = TopoDS::Edge(each);
            const double distance = BRep_Tool::Degenerated(edge) ? 0 : distanceFromEnd(corner, edge);
            needed = std::max({needed, BRep_Tool::Tolerance(edge), toleranceFor(distance)});
        }
        Handle(BRep_TVertex)::DownCast(corner.TShape())
            ->Tolerance(std::min(BRep_Tool::Tolerance(corner), needed));
    }

private:
    // Between the places where it is measured it may lie a little further off.
    double toleranceFor(double distance) const
    {
        // A distance of 2e-7 gives 3e-7, while 5e-8 would give 7.5e-8 and is lifted to m_least.
        constexpr double reserve = 1.5;
        return std::max(reserve * distance, m_least);
    }

    static double distanceFromEnd(const TopoDS_Vertex& corner, const TopoDS_Edge& edge)
    {
        return BRep_Tool::Pnt(corner).Distance(
            BRepAdaptor_Curve(edge).Value(BRep_Tool::Parameter(corner, edge)));
    }

    static constexpr double usual = 1e-7;
    const double m_least;
};

double farthestOf(const TopTools_IndexedDataMapOfShapeListOfShape& corners)
{
    // The largest single coordinate, not a distance from the origin. A body without corners gives
    // 0, and then the usual tolerance holds.
    double farthest = 0;
    for (int i = 1; i <= corners.Extent(); ++i) {
        const gp_Pnt at = BRep_Tool::Pnt(TopoDS::Vertex(corners.FindKey(i)));
        farthest = std::max({farthest, std::fabs(at.X()), std::fabs(at.Y()), std::fabs(at.Z())});
    }
    return farthest;
}
} // namespace

double leastToleranceAt(double farthest)
{
    // At 1e6 this gives 4e-9, which Ruler lifts to its usual 1e-7. Only beyond 2.5e7 does it take
    // over: 1e9 gives 4e-6.
    constexpr double digits = 4e-15;
    return digits * farthest;
}

void measureEdges(const TopoDS_Shape& body)
{
    constexpr double loose = 1e-5;                            // nobody minds less
    TopTools_IndexedDataMapOfShapeListOfShape edges, corners; // with the faces and the edges that they bound
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, edges);
    TopExp::MapShapesAndAncestors(body, TopAbs_VERTEX, TopAbs_EDGE, corners);
    const Ruler ruler(leastToleranceAt(farthestOf(corners)));
    for (int i = 1; i <= edges.Extent(); ++i)
        if (const TopoDS_Edge& edge = TopoDS::Edge(edges.FindKey(i));
            BRep_Tool::Tolerance(edge) > loose && !BRep_Tool::Degenerated(edge))
            ruler.measure(edge, edges(i));
    for (int i = 1; i <= corners.Extent(); ++i)
        if (const TopoDS_Vertex& corner = TopoDS::Vertex(corners.FindKey(i));
            BRep_Tool::Tolerance(corner) > loose)
            ruler.measure(corner, corners(i));
}
} // namespace zr::kernel
