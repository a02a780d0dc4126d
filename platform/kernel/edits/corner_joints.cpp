#include "kernel/edits/corner_joints.h"

#include <algorithm>
#include <cmath>

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <gp_Pln.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "kernel/bodies/imprints.h"
#include "kernel/edits/edits.h"
#include "kernel/edits/known_borders.h"
#include "kernel/forms/old_seams.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"
#include "modeler/shape/same_parts.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

// Where the lines end that the edges run on in.
TopTools_MapOfShape cornersOf(const Shape& solid, const std::vector<int>& edges)
{
    TopTools_MapOfShape corners;
    const KnownBorders known(bodyOf(solid));
    BRepFilletAPI_MakeFillet lines(bodyOf(solid));
    for (const int edge : edges)
        lines.Add(edgeAt(solid, edge));
    for (int line = 1; line <= lines.NbContours(); ++line) {
        corners.Add(lines.FirstVertex(line));
        corners.Add(lines.LastVertex(line));
    }
    return corners;
}

bool liesInPlaneOf(const TopoDS_Shape& face, const TopoDS_Shape& other)
{
    const BRepAdaptor_Surface one(TopoDS::Face(face), false), two(TopoDS::Face(other), false);
    return one.GetType() == GeomAbs_Plane && two.GetType() == GeomAbs_Plane &&
           one.Plane().Axis().IsParallel(two.Plane().Axis(), tolerance) &&
           one.Plane().Distance(two.Plane().Location()) < tolerance;
}

TopTools_ListOfShape jointsAt(const TopTools_MapOfShape& corners, const TopoDS_Shape& body)
{
    TopTools_ListOfShape joints;
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    for (int i = 1; i <= facesOfEdge.Extent(); ++i) {
        const TopoDS_Edge& edge = TopoDS::Edge(facesOfEdge.FindKey(i));
        const TopTools_ListOfShape& sides = facesOfEdge(i);
        if ((corners.Contains(TopExp::FirstVertex(edge)) || corners.Contains(TopExp::LastVertex(edge))) &&
            sides.Extent() == 2 && !sides.First().IsSame(sides.Last()) &&
            liesInPlaneOf(sides.First(), sides.Last()))
            joints.Append(edge);
    }
    return joints;
}

TopoDS_Shape withoutJoints(const TopoDS_Shape& body, const TopTools_ListOfShape& joints)
{
    TopTools_MapOfShape seams;
    for (const TopoDS_Shape& joint : joints)
        seams.Add(joint);
    return mergedAcross(seams, body);
}

int faceAround(const Shape& whole, const TopoDS_Face& part)
{
    const TopoDS_Vertex middle = BRepBuilderAPI_MakeVertex(middleOfFace(part).point);
    const std::vector<TopoDS_Face> faces = facesOf(bodyOf(whole));
    const auto holds = [&](const TopoDS_Face& face) {
        return BRepExtrema_DistShapeShape(middle, face).Value() < tolerance;
    };
    return static_cast<int>(std::ranges::find_if(faces, holds) - faces.begin());
}

EdgesToBlend sameOn(const Shape& whole, const Shape& solid, const EdgesToBlend& wanted)
{
    EdgesToBlend there;
    for (const int edge : wanted.edges)
        there.edges.push_back(edgeLike(whole, solid, edge));
    if (std::ranges::find(there.edges, -1) != there.edges.end())
        throw Refusal(Zorv::eNoSuchShape);
    if (wanted.face >= 0)
        there.face = faceAround(whole, facesOf(bodyOf(solid)).at(static_cast<std::size_t>(wanted.face)));
    return there;
}

bool fillSameRoom(const TopoDS_Shape& one, const TopoDS_Shape& other)
{
    const double volume = massOf(other).volume;
    return std::abs(massOf(one).volume - volume) <= tolerance * volume;
}
} // namespace

TopoDS_Shape blendedUnderJoints(const Shape& solid, const EdgesToBlend& wanted, const Blending& blend)
{
    const TopoDS_Shape body = bodyOf(solid);
    const TopTools_ListOfShape joints = jointsAt(cornersOf(solid, wanted.edges), body);
    if (joints.IsEmpty())
        return blend(solid, wanted);
    const SharedShape whole = shapeOf(withoutJoints(body, joints)).shape;
    if (!whole || whole->tables().faces.size() == solid.tables().faces.size())
        return blend(solid, wanted);
    const TopoDS_Shape blended = blend(*whole, sameOn(*whole, solid, wanted));
    const TopoDS_Shape parted = partedBy(joints, blended);
    return fillSameRoom(parted, blended) ? parted : blended; // beside a bevel that ends in a joint
}
} // namespace zr::kernel
