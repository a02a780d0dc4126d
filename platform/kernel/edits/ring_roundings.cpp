#include "kernel/edits/ring_roundings.h"

#include <cmath>
#include <optional>
#include <utility>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <gp_Circ.hxx>
#include <gp_Cylinder.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/face_border.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

using FacesOfEdge = TopTools_IndexedDataMapOfShapeListOfShape;

// A whole circle between a flat face and a cylinder that stands square on it.
struct Ring {
    TopoDS_Edge edge;
    TopoDS_Face flat, round;
    gp_Circ circle;
    gp_Vec intoFlat, intoRound; // from the edge's first point
    bool isHollow = false;      // it is filled
};

std::optional<Ring> ringAt(const TopoDS_Edge& edge, const FacesOfEdge& facesOfEdge)
{
    const BRepAdaptor_Curve curve(edge);
    const TopTools_ListOfShape& faces = facesOfEdge.FindFromKey(edge);
    if (curve.GetType() != GeomAbs_Circle || !curve.IsClosed() || faces.Extent() != 2)
        return {};
    Ring ring;
    ring.edge = edge;
    ring.flat = TopoDS::Face(faces.First());
    ring.round = TopoDS::Face(faces.Last());
    if (BRepAdaptor_Surface(ring.flat).GetType() != GeomAbs_Plane)
        std::swap(ring.flat, ring.round);
    const BRepAdaptor_Surface flat(ring.flat), round(ring.round);
    if (flat.GetType() != GeomAbs_Plane || round.GetType() != GeomAbs_Cylinder ||
        !round.Cylinder().Axis().IsParallel(flat.Plane().Axis(), tolerance))
        return {};
    ring.circle = curve.Circle();
    ring.intoFlat = -FaceBorder(edge, ring.flat).at(0).outwards;
    ring.intoRound = -FaceBorder(edge, ring.round).at(0).outwards;
    ring.isHollow = middleOfFace(ring.flat).normal.Dot(ring.intoRound) > 0;
    return ring;
}

// Each of its corners lies on the flat face, or as high above it as the rounding reaches.
bool isHighEnough(const TopoDS_Face& wall, const SkinPoint& flat, double radius)
{
    for (TopExp_Explorer each(wall, TopAbs_VERTEX); each.More(); each.Next()) {
        const double height =
            gp_Vec(flat.point, BRep_Tool::Pnt(TopoDS::Vertex(each.Current()))).Dot(flat.normal);
        if (height > tolerance && height < radius)
            return false;
    }
    return true;
}

bool hasRoomAlongAxis(const Ring& ring, double radius)
{
    const BRepAdaptor_Surface round(ring.round);
    const bool runsInwards =
        ring.intoFlat.Dot(gp_Vec(ring.circle.Location(), FaceBorder(ring.edge, ring.flat).at(0).point)) < 0;
    return round.LastVParameter() - round.FirstVParameter() > radius &&
           (!runsInwards || ring.circle.Radius() > radius);
}

// Nearer than the rounding reaches. A foot is filled up to a wall; a rim is cut away at the part's side.
bool endsAtBorder(const Ring& ring, double radius, const FacesOfEdge& facesOfEdge)
{
    const SkinPoint flat = middleOfFace(ring.flat);
    int near = 0;
    for (TopExp_Explorer each(ring.flat, TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge& border = TopoDS::Edge(each.Current());
        if (border.IsSame(ring.edge) ||
            BRepExtrema_DistShapeShape(border, ring.edge).Value() > radius - tolerance)
            continue;
        for (const TopoDS_Shape& face : facesOfEdge.FindFromKey(border))
            if (!face.IsSame(ring.flat)) {
                const double rises =
                    -FaceBorder(border, TopoDS::Face(face)).at(0.5).outwards.Dot(flat.normal);
                if (ring.isHollow ? rises < 1 - tolerance || !isHighEnough(TopoDS::Face(face), flat, radius)
                                  : rises > tolerance - 1)
                    return false;
                ++near;
            }
    }
    return near > 0;
}

TopoDS_Shape bodyBetween(const Ring& ring, double radius)
{
    const gp_Pnt corner = FaceBorder(ring.edge, ring.flat).at(0).point,
                 onFlat = corner.Translated(ring.intoFlat * radius),
                 onRound = corner.Translated(ring.intoRound * radius);
    const gp_Vec diagonal = ring.intoFlat + ring.intoRound;
    const GC_MakeArcOfCircle arc(onFlat, corner.Translated(diagonal * (radius * (1 - std::sqrt(0.5)))),
                                 onRound);
    BRepBuilderAPI_MakeWire outline(BRepBuilderAPI_MakeEdge(corner, onFlat),
                                    BRepBuilderAPI_MakeEdge(arc.Value()),
                                    BRepBuilderAPI_MakeEdge(onRound, corner));
    return BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeFace(outline.Wire(), true).Face(), ring.circle.Axis())
        .Shape();
}

// Beyond a thin wall, or a slot, it isn't meant.
std::vector<TopoDS_Shape> piecesAtEdge(const TopoDS_Shape& all, const TopoDS_Edge& edge)
{
    std::vector<TopoDS_Shape> pieces;
    for (TopExp_Explorer each(all, TopAbs_SOLID); each.More(); each.Next())
        if (BRepExtrema_DistShapeShape(each.Current(), edge).Value() < tolerance)
            pieces.push_back(each.Current());
    return pieces;
}
} // namespace

TopoDS_Shape roundRingsPastBorders(const Shape& solid, const std::vector<EdgeRadius>& edges)
{
    FacesOfEdge facesOfEdge;
    TopExp::MapShapesAndUniqueAncestors(bodyOf(solid), TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    std::vector<std::pair<Ring, double>> rings;
    for (const EdgeRadius& each : edges) {
        const std::optional<Ring> ring = ringAt(edgeAt(solid, each.edge), facesOfEdge);
        if (!ring || !hasRoomAlongAxis(*ring, each.radius) || !endsAtBorder(*ring, each.radius, facesOfEdge))
            return {};
        rings.emplace_back(*ring, each.radius);
    }
    TopoDS_Shape body = bodyOf(solid);
    double expected = massOf(body).volume, all = 0;
    for (const auto& [ring, radius] : rings) {
        const TopoDS_Shape between = bodyBetween(ring, radius);
        const TopoDS_Shape changed =
            combined(ring.isHollow ? Combination::Subtract : Combination::Intersect, between, body);
        for (const TopoDS_Shape& piece : piecesAtEdge(changed, ring.edge)) {
            const double volume = massOf(piece).volume;
            all += volume;
            expected += ring.isHollow ? volume : -volume;
            body = combined(ring.isHollow ? Combination::Unite : Combination::Subtract, body, piece);
        }
    }
    constexpr double noticed = 1e-3;
    if (all == 0 || std::abs(massOf(body).volume - expected) > noticed * all)
        throw Refusal(Zorv::eNoRoomForRounding);
    return body;
}
} // namespace zr::kernel
