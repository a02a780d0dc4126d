#include "kernel/walls/mitred_walls.h"

#include <algorithm>
#include <cmath>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/edits/demanded_move.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/face_border.h"
#include "kernel/walls/thick_nets.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6;

[[noreturn]] void refuse(const char* why)
{
    throw Standard_DomainError(why);
}

gp_Vec normalAt(const TopoDS_Edge& edge, const TopoDS_Shape& face)
{
    const gp_Vec normal = FaceBorder(edge, TopoDS::Face(face)).at(0.5).normal;
    return face.Orientation() == TopAbs_REVERSED ? -normal : normal;
}

bool isPolygon(const TopoDS_Face& face)
{
    TopExp_Explorer hole(face, TopAbs_WIRE), edge(face, TopAbs_EDGE);
    hole.Next();
    while (edge.More() && BRepAdaptor_Curve(TopoDS::Edge(edge.Current())).GetType() == GeomAbs_Line)
        edge.Next();
    return !hole.More() && !edge.More() && BRepAdaptor_Surface(face).GetType() == GeomAbs_Plane;
}

class MitredWalls
{
public:
    MitredWalls(const TopoDS_Shape& sheet, double thickness) : m_thickness(thickness)
    {
        TopExp::MapShapesAndUniqueAncestors(sheet, TopAbs_EDGE, TopAbs_FACE, m_facesOfEdge);
        TopExp::MapShapesAndUniqueAncestors(sheet, TopAbs_VERTEX, TopAbs_EDGE, m_edgesOfCorner);
        TopExp::MapShapesAndUniqueAncestors(sheet, TopAbs_VERTEX, TopAbs_FACE, m_facesOfCorner);
    }

    TopoDS_Shape wallOf(const TopoDS_Face& face) const
    {
        const std::vector<Side> sides = sidesOf(face);
        if (std::ranges::all_of(sides, [](const Side& side) { return std::fabs(side.wider) < near; }))
            return {};
        if (!isPolygon(face))
            refuse("a face with mitres has no straight sides");
        const gp_Vec way = normalAt(sides.front().edge, face) * m_thickness;
        MeshTables outline;
        std::vector<int> corners;
        std::vector<ZrGePoint3d> moved;
        for (const Side* before = &sides.back(); const Side& side : sides) {
            const gp_Pnt corner = BRep_Tool::Pnt(side.start),
                         there = corner.Translated(wayOfCorner(side, *before, way));
            outline.points.emplace_back(corner.X(), corner.Y(), corner.Z());
            moved.emplace_back(there.X(), there.Y(), there.Z());
            corners.push_back(static_cast<int>(corners.size()));
            before = &side;
        }
        for (std::size_t i = 0, last = moved.size() - 1; i < moved.size(); last = i++)
            if ((moved[i] - moved[last]).dotProduct(outline.points[i] - outline.points[last]) <= 0)
                refuse("the wall is thicker than its face is wide");
        outline.addFace(corners);
        return bodyBetween(*Mesh::make(std::move(outline)), moved);
    }

private:
    struct Side {
        TopoDS_Edge edge;
        TopoDS_Vertex start;
        gp_Vec outwards;  // in the face
        double wider = 0; // how much farther out the other side of the wall ends
    };

    std::vector<Side> sidesOf(const TopoDS_Face& face) const
    {
        std::vector<Side> sides;
        for (BRepTools_WireExplorer each(BRepTools::OuterWire(face), face); each.More(); each.Next())
            if (const TopoDS_Edge& edge = each.Current(); !BRep_Tool::Degenerated(edge)) {
                const gp_Vec outwards = FaceBorder(edge, face).at(0.5).outwards;
                sides.push_back({edge, each.CurrentVertex(), outwards, widthOfMitre(edge, face, outwards)});
            }
        return sides;
    }

    double widthOfMitre(const TopoDS_Edge& edge, const TopoDS_Face& face, const gp_Vec& outwards) const
    {
        const TopTools_ListOfShape& faces = m_facesOfEdge.FindFromKey(edge);
        if (faces.Extent() == 1)
            return 0;
        if (faces.Extent() > 2)
            refuse("several faces meet");
        const gp_Vec next = normalAt(edge, faces.First().IsSame(face) ? faces.Last() : faces.First());
        return m_thickness * outwards.Dot(next) / (1 + normalAt(edge, face).Dot(next));
    }

    gp_Vec wayOfCorner(const Side& side, const Side& before, const gp_Vec& way) const
    {
        DemandedMove move;
        move.demand(way.Normalized(), way.Magnitude());
        for (const Side& each : {side, before})
            move.demand(each.outwards, each.wider);
        const bool isPeak = m_edgesOfCorner.FindFromKey(side.start).Extent() ==
                            m_facesOfCorner.FindFromKey(side.start).Extent();
        const gp_Vec done = move.way();
        if (isPeak)
            for (const TopoDS_Shape& face : m_facesOfCorner.FindFromKey(side.start))
                move.demand(middleOfFace(TopoDS::Face(face)).normal, m_thickness);
        if (move.worstMiss(done) > near)
            refuse("there is no one corner");
        return done;
    }

    const double m_thickness;
    TopTools_IndexedDataMapOfShapeListOfShape m_facesOfEdge, m_edgesOfCorner, m_facesOfCorner;
};
} // namespace

std::vector<TopoDS_Shape> mitredWalls(const TopoDS_Shape& sheet, double thickness)
{
    const MitredWalls maker(sheet, thickness);
    std::vector<TopoDS_Shape> walls;
    for (const TopoDS_Face& face : facesOf(sheet))
        walls.push_back(maker.wallOf(face));
    return walls;
}
} // namespace zr::kernel
