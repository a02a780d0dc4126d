/*
 * Thickens the faces of a sheet one by one into solids that are cut at the mitres with their
 * neighbours. mitredWalls builds one MitredWalls, which records for the whole sheet what meets at
 * its edges and corners, and asks it for the wall of each face. The walls come in the order of
 * facesOf, with a null shape where a face has no mitre.
 */
#include "kernel/walls/mitred_walls.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepGProp_Face.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/edits/demanded_move.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/measures/checks.h"
#include "kernel/sheets/face_border.h"
#include "kernel/walls/straight_sheets.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6;

[[noreturn]] void refuse(const char* why)
{
    throw Standard_DomainError(why);
}

// Turned round for a reversed face, so that neighbours are compared by the side of the sheet and
// not by how their surfaces happen to run.
gp_Vec normalAt(const TopoDS_Edge& edge, const TopoDS_Shape& face)
{
    const gp_Vec normal = FaceBorder(edge, TopoDS::Face(face)).at(0.5).normal;
    return face.Orientation() == TopAbs_REVERSED ? -normal : normal;
}

// BRepGProp_Face already respects the orientation of the face, so nothing is turned here. Its
// normal has the length of the surface element and must be normalized.
gp_Vec normalAt(const TopoDS_Vertex& corner, const TopoDS_Shape& face)
{
    const gp_Pnt2d place = BRep_Tool::Parameters(corner, TopoDS::Face(face));
    gp_Pnt point;
    gp_Vec normal;
    BRepGProp_Face(TopoDS::Face(face)).Normal(place.X(), place.Y(), point, normal);
    return normal.Normalized();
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
        // Holds the face and its neighbours behind mitres. Smooth neighbours stay out, so the wall
        // isn't mitred against them.
        TopoDS_Compound around;
        const BRep_Builder builder;
        builder.MakeCompound(around);
        builder.Add(around, face);
        bool hasMitre = false;
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
            if (const TopoDS_Shape other = faceBehindMitre(TopoDS::Edge(edge.Current()), face);
                !other.IsNull()) {
                builder.Add(around, other);
                hasMitre = true;
            }
        if (!hasMitre)
            return {};
        for (TopExp_Explorer corner(face, TopAbs_VERTEX); corner.More(); corner.Next())
            demandOnePeak(TopoDS::Vertex(corner.Current()));
        const TopoDS_Shape wall = thickenStraightPart(face, around, m_thickness);
        if (!isSound(wall))
            refuse("the wall is thicker than its face is wide");
        return wall;
    }

private:
    // Null: there is none, or the sheet runs on smoothly.
    TopoDS_Shape faceBehindMitre(const TopoDS_Edge& edge, const TopoDS_Face& face) const
    {
        // One face means a free border. With two, equal normals mean a smooth passage; the slopes
        // of a ridge at 30 degrees have normals 60 degrees apart, and so a mitre.
        const TopTools_ListOfShape& faces = m_facesOfEdge.FindFromKey(edge);
        if (faces.Extent() > 2)
            refuse("several faces meet");
        const TopoDS_Shape& other = faces.First().IsSame(face) ? faces.Last() : faces.First();
        if (faces.Extent() == 1 || normalAt(edge, face).Angle(normalAt(edge, other)) < near)
            return {};
        if (BRepAdaptor_Curve(edge).GetType() != GeomAbs_Line)
            refuse("a mitre is round");
        return other;
    }

    void demandOnePeak(const TopoDS_Vertex& corner) const
    {
        const TopTools_ListOfShape& faces = m_facesOfCorner.FindFromKey(corner);
        // Around an inner corner there are as many edges as faces, four and four at a peak of four
        // hips. At a free border there is one edge more, as at the end of a ridge with two faces
        // and three edges; such corners aren't checked.
        if (faces.Extent() != m_edgesOfCorner.FindFromKey(corner).Extent())
            return;
        // Each face demands that the corner moves by the thickness along its normal. Three slopes
        // in different directions can agree on one point, but a fourth may miss it, and then the
        // walls would leave a gap.
        DemandedMove move;
        for (const TopoDS_Shape& face : faces)
            move.demand(normalAt(corner, face), m_thickness);
        if (move.worstMiss(move.way()) > near)
            refuse("there is no one corner");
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
