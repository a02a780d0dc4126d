/*
 * Turns a body into triangles with points and normals, one entry for each face in the order of
 * facesOf(). The kernel cuts the plain faces first; freely bent ones, and flat ones that must
 * follow them, go to cutAsNet(), which gets its borders from the shared BorderLines. Cut then
 * compares the areas of what the kernel made, and a face that fails is cut as a net as well. Very
 * small bodies are enlarged before all this and their points shrunk afterwards.
 */
#include "kernel/facets/facets.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include <Bnd_Box.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <Geom2d_Curve.hxx>
#include <IMeshTools_Parameters.hxx>
#include <Poly_PolygonOnTriangulation.hxx>
#include <Poly_Triangulation.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/facets/net_facets.h"
#include "kernel/forms/together.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{
// What the kernel has cut a face into. It may leave parts out, or cover holes, and calls that done.
class Cut
{
public:
    explicit Cut(const TopoDS_Face& face) : m_face(face), m_triangles(BRep_Tool::Triangulation(face, m_place))
    {
        if (m_triangles.IsNull())
            return;
        const BRepGProp_Face surface(face);
        for (int i = 1; i <= m_triangles->NbNodes(); ++i) {
            gp_Vec normal(0, 0, 0);
            gp_Pnt ignored;
            // The normal keeps its length, which is the area in space for each unit of area in the
            // parameters; isWhole() relies on that. It already points the other way for reversed
            // faces.
            if (m_triangles->HasUVNodes())
                surface.Normal(m_triangles->UVNode(i).X(), m_triangles->UVNode(i).Y(), ignored, normal);
            m_normals.push_back(normal);
        }
    }

    // Two areas have to agree. In the parameters, the triangles must fill the border: if a hole of
    // 1 in a face of 10 is covered, flat is 10 but border 9. In space, they must follow the bend:
    // one chord across a quarter of a cylinder of radius 10 is 14.1 wide instead of 15.7, which is
    // more than 5 percent off.
    bool isWhole() const
    {
        if (m_triangles.IsNull() || !m_triangles->HasUVNodes())
            return false;
        constexpr double accuracy = 1e-6, coarse = 0.05;
        double flat = 0, seen = 0, wanted = 0;
        for (int i = 1; i <= m_triangles->NbTriangles(); ++i) {
            int a, b, c;
            m_triangles->Triangle(i).Get(a, b, c);
            const double part =
                between(m_triangles->UVNode(a), m_triangles->UVNode(b), m_triangles->UVNode(c));
            // Not the length of their sum: triangles that leave out a bend have normals against each other.
            const double density =
                (normalAt(a).Magnitude() + normalAt(b).Magnitude() + normalAt(c).Magnitude()) / 3;
            const gp_Vec sides = gp_Vec(m_triangles->Node(a), m_triangles->Node(b))
                                     .Crossed(gp_Vec(m_triangles->Node(a), m_triangles->Node(c)));
            flat += part;
            seen += sides.Magnitude() / 2;
            wanted += part * density;
        }
        const double border = withinBorder();
        return std::fabs(flat - border) <= accuracy * border && std::fabs(seen - wanted) <= coarse * wanted;
    }

    void take(Facets::Face& out) const
    {
        if (m_triangles.IsNull())
            return;
        // The nodes lie in the face's own place and are moved to that of the body here.
        for (int i = 1; i <= m_triangles->NbNodes(); ++i) {
            const gp_Pnt at = m_triangles->Node(i).Transformed(m_place);
            out.points.emplace_back(at.X(), at.Y(), at.Z());
            const gp_Vec& normal = normalAt(i);
            out.normals.push_back(ZrGeVector3d(normal.X(), normal.Y(), normal.Z()).normal());
        }
        for (int i = 1; i <= m_triangles->NbTriangles(); ++i) {
            int a, b, c;
            m_triangles->Triangle(i).Get(a, b, c);
            // The kernel winds triangles for the surface, not for the face, so a reversed face
            // needs them turned to match its normals.
            if (m_face.Orientation() == TopAbs_REVERSED)
                std::swap(b, c);
            // Kernel nodes count from 1, ours from 0. That fits only if out had no points before.
            out.triangles.insert(out.triangles.end(), {a - 1, b - 1, c - 1});
        }
    }

private:
    const gp_Vec& normalAt(int node) const { return m_normals[static_cast<std::size_t>(node) - 1]; }
    static double between(const gp_Pnt2d& a, const gp_Pnt2d& b, const gp_Pnt2d& c)
    {
        return (b.XY() - a.XY()).Crossed(c.XY() - a.XY()) / 2;
    }

    // In the parameters of the surface.
    double withinBorder() const
    {
        // Taken forward, the outer border adds its area and holes subtract theirs; a reversed face
        // would swap the signs. A seam is met twice, once in each direction, each time with its
        // own curve in the parameters.
        const TopoDS_Face face = TopoDS::Face(m_face.Oriented(TopAbs_FORWARD));
        double area = 0;
        for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next()) {
            const TopoDS_Edge& edge = TopoDS::Edge(each.Current());
            // Edges inside the face enclose nothing.
            if (edge.Orientation() != TopAbs_FORWARD && edge.Orientation() != TopAbs_REVERSED)
                continue;
            area += edge.Orientation() == TopAbs_REVERSED ? -besideLine(edge, face) : besideLine(edge, face);
        }
        return area;
    }
    double besideLine(const TopoDS_Edge& edge, const TopoDS_Face& face) const
    {
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) flat = BRep_Tool::CurveOnSurface(edge, face, first, last);
        if (flat.IsNull())
            return 0;
        TopLoc_Location place = m_place;
        const Handle(Poly_PolygonOnTriangulation) line =
            BRep_Tool::PolygonOnTriangulation(edge, m_triangles, place);
        const gp_Pnt2d origin;
        // The signed area of the triangle from the origin to both ends. Around a closed border
        // these add up to what it encloses, wherever the origin lies.
        if (line.IsNull() || !line->HasParameters())
            return between(origin, flat->Value(first), flat->Value(last));
        double area = 0;
        // The same corners as the triangles have, not the true curve: otherwise a bent edge would
        // differ by more than isWhole() allows, even with nothing left out.
        gp_Pnt2d from = flat->Value(line->Parameter(1));
        for (int i = 2; i <= line->NbNodes(); ++i) {
            const gp_Pnt2d to = flat->Value(line->Parameter(i));
            area += between(origin, from, to);
            from = to;
        }
        return area;
    }

    const TopoDS_Face m_face;
    // Has to stand before m_triangles: reading the triangles fills it, and members are set up in
    // this order.
    TopLoc_Location m_place;
    const Handle(Poly_Triangulation) m_triangles;
    std::vector<gp_Vec> m_normals;
};

// As springs, rings, bent pipes and hulls do. The kernel gives them a dozen times as many triangles as they
// need, and takes minutes for fine ones.
bool bendsFreely(const TopoDS_Face& face)
{
    // Only the kind of surface is asked for, so the adaptor need not work out the limits of the
    // face (false).
    const GeomAbs_SurfaceType kind = BRepAdaptor_Surface(face, false).GetType();
    return kind == GeomAbs_BSplineSurface || kind == GeomAbs_Torus || kind == GeomAbs_SurfaceOfRevolution;
}

// It has to follow a bent one beside it in more steps than the kernel would give it.
bool isBesideBend(const TopoDS_Face& face, BorderLines& lines)
{
    if (BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Plane)
        return false;
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
        if (lines.needsSteps(TopoDS::Edge(edge.Current())))
            return true;
    return false;
}

void cutByKernel(const TopoDS_Shape& body, const std::vector<TopoDS_Face>& faces,
                 const std::vector<TopoDS_Face>& others, const IMeshTools_Parameters& fineness)
{
    // The constructors do the cutting and leave the triangles in the faces, where Cut and
    // BorderLines find them; the objects themselves are not used again. If no face is left for the
    // kernel, nothing is done.
    if (others.size() == faces.size()) {
        const BRepMesh_IncrementalMesh whole(body, fineness);
    } else if (!others.empty()) {
        const BRepMesh_IncrementalMesh first(together(others), fineness);
    }
}
} // namespace

static Facets cutIntoFacets(const TopoDS_Shape& body, double deviation)
{
    IMeshTools_Parameters fineness;
    fineness.Deflection = deviation;
    fineness.Angle = 20 * std::numbers::pi / 180;
    const std::vector<TopoDS_Face> faces = facesOf(body);
    std::optional<BorderLines> lines;
    // Without a bent face no flat one can lie beside it, so the map of edges is spared until a net
    // is needed after all.
    if (std::ranges::any_of(faces, bendsFreely))
        lines.emplace(body, fineness);
    std::vector<bool> areOurs;
    std::vector<TopoDS_Face> others;
    for (const TopoDS_Face& face : faces) {
        areOurs.push_back(bendsFreely(face) || (lines && isBesideBend(face, *lines)));
        if (!areOurs.back())
            others.push_back(face);
    }
    // The second one takes ages for plates with many holes, but crashes nowhere.
    for (const auto way : {IMeshTools_MeshAlgoType_Delabella, IMeshTools_MeshAlgoType_Watson}) {
        fineness.MeshAlgo = way;
        // Yields true once the cut has come to its end, so the second way is tried only when the
        // first fails. This has to run before any net is cut, since the nets take over the border
        // points found here.
        if (guarded([&] { return cutByKernel(body, faces, others, fineness), true; }, false))
            break;
    }
    Facets all;
    const auto cutOurselves = [&](const TopoDS_Face& face, Facets::Face& out) {
        if (!lines)
            lines.emplace(body, fineness);
        // Filled apart from out, so that a net given up halfway leaves nothing behind in it.
        Facets::Face own;
        const bool isCut = guarded([&] { return cutAsNet(face, *lines, own); }, false);
        if (isCut)
            out = std::move(own);
        return isCut;
    };
    for (const TopoDS_Face& face : faces) {
        Facets::Face& out = all.faces.emplace_back();
        // Each face has added one entry to all.faces, so the last index there is also its index in
        // areOurs.
        if (areOurs[all.faces.size() - 1]) {
            if (cutOurselves(face, out))
                continue;
            // The net failed, so the kernel cuts this face after all, and the check below applies
            // to it too.
            const BRepMesh_IncrementalMesh alone(face, fineness);
        }
        const Cut cut(face);
        // A net replaces an incomplete cut. If that fails as well, the kernel's triangles are
        // taken, incomplete as they are.
        if (cut.isWhole() || !cutOurselves(face, out))
            cut.take(out);
    }
    return all;
}

// Where faces of small bodies bend, the kernel may leave out the last triangle: its lengths are made for
// bodies of some dozens of units.
Facets facetsOf(const TopoDS_Shape& body, double deviation)
{
    constexpr double least = 1, usual = 30;
    Bnd_Box room;
    // False leaves older triangles in the body out of the measure.
    BRepBndLib::Add(body, room, false);
    const double size = room.IsVoid() ? 0 : std::sqrt(room.SquareExtent());
    // An empty box has size 0 and must not reach the division below.
    if (size == 0 || size >= least)
        return cutIntoFacets(body, deviation);
    gp_Trsf larger;
    larger.SetScale({}, usual / size);
    // The deviation grows with the body: at size 0.5 the factor is 60, and 0.01 becomes 0.6. The
    // copy (true) takes the triangles, so the caller's body gets none from this.
    Facets facets =
        cutIntoFacets(BRepBuilderAPI_Transform(body, larger, true).Shape(), deviation * usual / size);
    // The body was scaled about the origin, so scaling the coordinates back is enough. Normals
    // keep their direction and stay as they are.
    for (Facets::Face& face : facets.faces)
        for (ZrGePoint3d& point : face.points)
            point = {point.x * size / usual, point.y * size / usual, point.z * size / usual};
    return facets;
}
} // namespace zr::kernel
