/*
 * Hollows a solid whose skin consists of cones that run from a tip to a curve, flat sides that go
 * on from them smoothly, and flat ends. FoldedSkin sorts the faces once; moved() then finds new
 * corners and curves, rebuilds each cone from straight rulings and each flat face from its
 * outline, and sews them together. Neighbours take their corners and curves from the same caches,
 * so that their borders coincide. Ends with tips are built too far out, and hollowFolded trims
 * them where the wall needs it before it subtracts one solid from the other.
 */
#include "kernel/walls/folded_skins.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <Standard_DomainError.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_ListOfShape.hxx>

#include "geometry/plane.h"
#include "kernel/bodies/areas.h"
#include "kernel/bodies/booleans.h"
#include "kernel/edits/demanded_move.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/forms/points.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
namespace
{
constexpr int steps = 32; // along a curve
constexpr double near = 1e-6;

[[noreturn]] void refuse()
{
    throw Standard_DomainError("not folded of sheet");
}

// The share runs over the edge's parameter range, not its length, and disregards its orientation:
// 0 lies at TopExp::FirstVertex, 1 at LastVertex. BRepGProp_Face turns the normal for a reversed
// face, so it points out of the solid.
SkinPoint borderAt(const TopoDS_Edge& edge, const TopoDS_Face& face, double share)
{
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) flat = BRep_Tool::CurveOnSurface(edge, face, first, last);
    const gp_Pnt2d place = flat->Value(first + (last - first) * share);
    SkinPoint border;
    BRepGProp_Face(face).Normal(place.X(), place.Y(), border.point, border.normal);
    border.normal.Normalize();
    return border;
}

struct Cone {
    TopoDS_Face face;
    TopoDS_Edge curve; // which its rulings lead to from the tip
    TopoDS_Vertex tip;
};

// The tip is known by a degenerated edge, where the surface shrinks to a point. An empty result
// means that there is none, and the constructor then accepts the face only as a plane.
std::optional<Cone> coneOf(const TopoDS_Face& face)
{
    Cone cone{face, {}, {}};
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
        if (BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())))
            cone.tip = TopExp::FirstVertex(TopoDS::Edge(edge.Current()));
    if (cone.tip.IsNull())
        return {};
    for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge edge = TopoDS::Edge(each.Current().Oriented(TopAbs_FORWARD));
        if (BRep_Tool::Degenerated(edge) || TopExp::FirstVertex(edge).IsSame(cone.tip) ||
            TopExp::LastVertex(edge).IsSame(cone.tip))
            continue;
        // Edges at the tip are rulings. A second edge away from it would leave them no single
        // curve to lead to.
        if (!cone.curve.IsNull())
            refuse();
        cone.curve = edge;
    }
    const gp_Pnt tip = BRep_Tool::Pnt(cone.tip);
    for (const double share : {0.1, 0.5, 0.8}) { // flat along each ruling: the tip lies in the plane there
        const SkinPoint border = borderAt(cone.curve, face, share);
        if (std::abs(gp_Vec(border.point, tip).Dot(border.normal)) > near)
            refuse();
    }
    return cone;
}

class FoldedSkin
{
public:
    explicit FoldedSkin(const TopoDS_Shape& body) : m_faces(facesOf(body))
    {
        // Unique lists name a face once even if it touches an edge or corner twice; creaseEnd
        // relies on that when it counts sides.
        TopExp::MapShapesAndUniqueAncestors(body, TopAbs_EDGE, TopAbs_FACE, m_facesOfEdge);
        TopExp::MapShapesAndUniqueAncestors(body, TopAbs_VERTEX, TopAbs_FACE, m_facesOfCorner);
        for (const TopoDS_Face& face : m_faces)
            if (std::optional<Cone> cone = coneOf(face))
                m_cones.push_back(*std::move(cone));
            else if (BRepAdaptor_Surface(face).GetType() != GeomAbs_Plane)
                refuse();
        if (m_cones.empty())
            refuse();
        // This needs a pass of its own, because addSide asks isCone about the neighbours and so
        // wants the full list of cones.
        for (const Cone& cone : m_cones)
            for (TopExp_Explorer edge(cone.face, TopAbs_EDGE); edge.More(); edge.Next())
                if (const TopoDS_Edge& ruling = TopoDS::Edge(edge.Current());
                    !BRep_Tool::Degenerated(ruling) && !ruling.IsSame(cone.curve))
                    addSide(ruling, cone.face);
    }

    // An end borders on no cone along a ruling, though it may meet one at its curve or its tip.
    bool isEnd(int face) const
    {
        const TopoDS_Face& own = m_faces[static_cast<std::size_t>(face)];
        return !isCone(own) && !m_sides.Contains(own);
    }
    std::vector<int> ends() const
    {
        std::vector<int> ends;
        for (int face = 0; face < std::ssize(m_faces); ++face)
            if (isEnd(face))
                ends.push_back(face);
        return ends;
    }
    gp_Pln planeOf(int face) const // its normal leaves the solid
    {
        const SkinPoint border = middleOfFace(m_faces[static_cast<std::size_t>(face)]);
        return {border.point, border.normal};
    }

    // The solid within the moved sides. Ends with tips of cones lie farther outside.
    TopoDS_Shape moved(double distance)
    {
        constexpr double beyondTips = 10; // times the distance, which the moved tips lie off by some
        // Counted along normals that leave the solid: 2 moves the skin outwards, -2 inwards, and
        // m_beyond is 20 for both.
        m_distance = distance;
        m_beyond = beyondTips * std::abs(distance);
        // What both maps hold is right for one distance only.
        m_places.clear();
        m_curves.clear();
        BRepBuilderAPI_Sewing skin(1e-5);
        for (const Cone& cone : m_cones) {
            BRepOffsetAPI_ThruSections rulings(false, true);
            rulings.AddWire(BRepBuilderAPI_MakeWire(movedCurve(cone)));
            rulings.AddVertex(BRepBuilderAPI_MakeVertex(movedCorner(cone.tip)));
            skin.Add(rulings.Shape());
        }
        for (const TopoDS_Face& face : m_faces)
            if (!isCone(face))
                skin.Add(movedFlat(face));
        skin.Perform();
        return solidIn(skin.SewedShape());
    }

private:
    bool isCone(const TopoDS_Face& face) const
    {
        return std::ranges::any_of(m_cones, [&](const Cone& each) { return each.face.IsSame(face); });
    }

    TopoDS_Face faceBeyond(const TopoDS_Edge& edge, const TopoDS_Face& face) const
    {
        for (const TopoDS_Shape& each : m_facesOfEdge.FindFromKey(edge))
            if (!each.IsSame(face))
                return TopoDS::Face(each);
        refuse();
    }

    // A flat one goes on from the cone without a crease.
    void addSide(const TopoDS_Edge& ruling, const TopoDS_Face& cone)
    {
        const TopoDS_Face other = faceBeyond(ruling, cone);
        // Compared halfway along the ruling, since the cone has no usable normal at its tip.
        if (borderAt(ruling, cone, 0.5).normal.Angle(borderAt(ruling, other, 0.5).normal) > 1e-5)
            refuse();
        if (!isCone(other))
            m_sides.Add(other);
    }

    bool isTip(const TopoDS_Vertex& corner) const
    {
        return std::ranges::any_of(m_cones, [&](const Cone& each) { return each.tip.IsSame(corner); });
    }

    // Gathers what the faces here ask of the move: flat sides, and cones whose curve ends here,
    // want the distance along their normals; ends want 0, so that the corner slides within their
    // plane. At a tip the ends have no say, and creaseEnd makes up for it. The result is kept, so
    // that each face gets the very same point.
    gp_Pnt movedCorner(const TopoDS_Vertex& corner)
    {
        const int number = m_facesOfCorner.FindIndex(corner);
        const auto known = m_places.find(number);
        if (known != m_places.end())
            return known->second;
        // Flat sides have to meet there. The planes of a cone pass it closely.
        constexpr double leastWeight = 1e-6, closely = 0.05;
        const bool isAtTip = isTip(corner);
        DemandedMove move;
        for (const TopoDS_Shape& each : m_facesOfCorner(number)) {
            const TopoDS_Face& face = TopoDS::Face(each);
            if (m_sides.Contains(face))
                move.demand(middleOfFace(face).normal, m_distance);
            else if (!isCone(face) && !isAtTip)
                move.demand(middleOfFace(face).normal, 0);
        }
        // One corner can be the tip of one cone and the end of another's curve. For a tip 33
        // tangent planes along the curve are asked, with so little weight that the flat sides
        // outweigh them.
        for (const Cone& cone : m_cones)
            if (cone.tip.IsSame(corner))
                for (int i = 0; i <= steps; ++i)
                    move.demand(borderAt(cone.curve, cone.face, double(i) / steps).normal, m_distance,
                                leastWeight);
            else if (TopExp::FirstVertex(cone.curve).IsSame(corner))
                move.demand(borderAt(cone.curve, cone.face, 0).normal, m_distance);
            else if (TopExp::LastVertex(cone.curve).IsSame(corner))
                move.demand(borderAt(cone.curve, cone.face, 1).normal, m_distance);
        const gp_Vec way = move.way();
        // The moved planes of a cone need not share a point, so a distance of 2 allows a miss of
        // 0.1 at a tip. At other corners the demands must agree.
        if (move.worstMiss(way) > (isAtTip ? closely * std::abs(m_distance) : near))
            refuse();
        return m_places[number] = BRep_Tool::Pnt(corner).Translated(way);
    }

    // Where the crease between two flat sides that starts at the moved tip meets the end.
    gp_Pnt creaseEnd(const TopoDS_Vertex& tip, const TopoDS_Face& end)
    {
        std::vector<gp_Vec> sides;
        for (const TopoDS_Shape& face : m_facesOfCorner.FindFromKey(tip))
            if (m_sides.Contains(face))
                sides.push_back(middleOfFace(TopoDS::Face(face)).normal);
        // The crease is the line where two planes cross; another number of sides gives no single
        // line.
        if (sides.size() != 2)
            refuse();
        const gp_Pnt start = movedCorner(tip);
        const SkinPoint border = middleOfFace(end);
        // Its sense doesn't matter: ahead changes sign with it, and the quotient turns it back.
        const gp_Vec crease = sides[0].Crossed(sides[1]);
        // The point lands m_beyond outside the end's plane. For a distance of -2 and a tip that
        // sank 3 below the end, missing is 3 + 20 = 23.
        const double missing = gp_Vec(start, border.point).Dot(border.normal) + m_beyond,
                     ahead = crease.Dot(border.normal);
        // Refuses a tip that already lies as far out as the raised plane, and a crease that runs
        // parallel to the end.
        if (missing < near || std::abs(ahead) < near)
            refuse();
        return start.Translated(crease * (missing / ahead));
    }

    // The cone and the flat face at its curve both ask for this edge, so it is built once and
    // shared.
    TopoDS_Edge movedCurve(const Cone& cone)
    {
        const int number = m_facesOfEdge.FindIndex(cone.curve);
        if (const auto known = m_curves.find(number); known != m_curves.end())
            return known->second;
        const gp_Vec end = middleOfFace(faceBeyond(cone.curve, cone.face)).normal;
        const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, steps + 1);
        // The ends come from movedCorner because the flat sides next to the cone use the same
        // points; otherwise gaps would open there.
        points->SetValue(1, movedCorner(TopExp::FirstVertex(cone.curve)));
        points->SetValue(steps + 1, movedCorner(TopExp::LastVertex(cone.curve)));
        // Points in between ask for the cone's distance but no move out of the end's plane.
        for (int i = 1; i < steps; ++i) {
            const SkinPoint border = borderAt(cone.curve, cone.face, double(i) / steps);
            DemandedMove move;
            move.demand(border.normal, m_distance);
            move.demand(end, 0);
            points->SetValue(i + 1, border.point.Translated(move.way()));
        }
        GeomAPI_Interpolate curve(points, false, 1e-9);
        curve.Perform();
        return m_curves[number] = BRepBuilderAPI_MakeEdge(curve.Curve());
    }

    // Follows the old outline and draws a new one through the moved corners, straight except along
    // the curve of a cone. Faces with holes are refused.
    TopoDS_Face movedFlat(const TopoDS_Face& face)
    {
        TopExp_Explorer outlines(face, TopAbs_WIRE);
        const TopoDS_Wire outline = TopoDS::Wire(outlines.Current());
        outlines.Next();
        if (outlines.More())
            refuse();
        const bool isSide = m_sides.Contains(face);
        BRepBuilderAPI_MakeWire wire;
        std::optional<gp_Pnt> first, last;
        // Bridges a gap with a line. That also draws the crease at a tip, which has two places on
        // a flat side: movedCorner next to a cone, creaseEnd along the end.
        const auto goTo = [&](const gp_Pnt& point) {
            if (last && last->Distance(point) > near)
                wire.Add(BRepBuilderAPI_MakeEdge(*last, point));
            last = point;
            first = first.value_or(point);
        };
        for (BRepTools_WireExplorer each(outline, face); each.More(); each.Next()) {
            const TopoDS_Edge& edge = each.Current();
            const TopoDS_Face beyond = faceBeyond(edge, face);
            const auto cone =
                std::ranges::find_if(m_cones, [&](const Cone& own) { return own.curve.IsSame(edge); });
            // The end whose raised plane takes the tips: this face itself or, for a side, the
            // neighbour across the edge.
            const TopoDS_Face& end = isSide ? beyond : face;
            const bool isAlongEnd = !isSide || (!isCone(beyond) && !m_sides.Contains(beyond));
            const auto placeOf = [&](const TopoDS_Vertex& corner) {
                return isAlongEnd && isTip(corner) ? creaseEnd(corner, end) : movedCorner(corner);
            };
            // True makes the vertices heed the edge's orientation, so that from and to follow the
            // outline.
            const gp_Pnt from = placeOf(TopExp::FirstVertex(edge, true)),
                         to = placeOf(TopExp::LastVertex(edge, true));
            goTo(from);
            if (cone != m_cones.end()) {
                wire.Add(movedCurve(*cone));
                last = to;
            } else if (BRepAdaptor_Curve(edge).GetType() == GeomAbs_Circle) {
                // This arc is no cone's curve, and a straight line would take its place.
                refuse();
            } else {
                goTo(to);
            }
        }
        // Closes the outline if its first and last edge put a tip in different places.
        goTo(*first);
        // True admits only a flat outline.
        return BRepBuilderAPI_MakeFace(wire.Wire(), true);
    }

    const std::vector<TopoDS_Face> m_faces;
    TopTools_IndexedDataMapOfShapeListOfShape m_facesOfEdge, m_facesOfCorner;
    std::vector<Cone> m_cones;
    TopTools_IndexedMapOfShape m_sides; // flat ones between cones
    double m_distance = 0, m_beyond = 0;
    // The keys are indices in m_facesOfCorner, and below in m_facesOfEdge. Those maps disregard
    // orientation, so a reversed edge finds the same entry.
    std::map<int, gp_Pnt> m_places;      // of moved corners
    std::map<int, TopoDS_Edge> m_curves; // moved
};

// What lies behind the plane, or before it where it is turned.
TopoDS_Shape within(const TopoDS_Shape& body, const gp_Pnt& point, const gp_Vec& normal)
{
    const ShapeResult part =
        cutOff(body, ZrGePlane({point.X(), point.Y(), point.Z()}, {-normal.X(), -normal.Y(), -normal.Z()}));
    // A plane that misses the body has nothing to trim.
    return part.status == Zorv::ePlaneMisses ? body : bodyOf(*part.shape);
}
} // namespace

TopoDS_Shape hollowFolded(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness)
{
    FoldedSkin skin(body);
    const std::vector<int> ends = skin.ends();
    if (!std::ranges::all_of(openFaces, [&](int face) { return skin.isEnd(face); }))
        refuse();
    // Thickness 2 asks for the inner skin at -2, thickness -2 for the outer one at 2.
    TopoDS_Shape other = skin.moved(-thickness);
    if (thickness < 0) {
        // The open faces were all found to be ends, so equal counts mean that no end is closed.
        if (openFaces.size() != ends.size())
            refuse();
        // Takes off what stands out past the ends, so that the outer wall stops flush with the
        // solid.
        for (const int end : ends)
            other = within(other, skin.planeOf(end).Location(), skin.planeOf(end).Axis().Direction());
        return combined(Combination::Subtract, other, body);
    }
    // A closed end keeps its wall: for thickness 2 the room is cut off 2 behind its plane. At an
    // open end the room stays untrimmed, reaching the plane or running past it, so that the
    // subtraction opens it.
    for (const int end : ends)
        if (!openFaces.contains(end)) {
            const gp_Vec out(skin.planeOf(end).Axis().Direction());
            other = within(other, skin.planeOf(end).Location().Translated(out * -thickness), out);
        }
    return combined(Combination::Subtract, body, other);
}
} // namespace zr::kernel
