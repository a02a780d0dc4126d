/*
 * Finds neighbouring rings that are smooth where they meet but have their seams apart, and builds
 * the replacements that bring one seam round to the other. One ring takes over its neighbour's
 * surface; where its circles must begin elsewhere, the rings beside them on the same axis follow.
 * A turn counts only when all rings reached could be made anew, otherwise the opposite attempt
 * begins afresh. Each turn is applied before the next one is looked for.
 */
#include "kernel/forms/rings_in_line.h"

#include <cmath>
#include <map>
#include <numbers>
#include <optional>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepLib.hxx>
#include <BRepTools.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <gp_Circ.hxx>
#include <gp_Lin.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include "kernel/forms/round_faces.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6;

// Opposite directions count as one axis too, since IsParallel() accepts both; the second test
// keeps out axes that run side by side.
bool areOneAxis(const gp_Ax1& axis, const gp_Ax1& other)
{
    return axis.Direction().IsParallel(other.Direction(), near) &&
           gp_Lin(axis).Distance(other.Location()) < near;
}

// A round face that runs all round.
struct Ring {
    TopoDS_Face face;
    Handle(Geom_ElementarySurface) surface;
    gp_Dir seam; // from the axis

    static std::optional<Ring> of(const TopoDS_Shape& shape)
    {
        const TopoDS_Face face = TopoDS::Face(shape.Oriented(TopAbs_FORWARD));
        const auto surface = Handle(Geom_ElementarySurface)::DownCast(BRep_Tool::Surface(face));
        if (surface.IsNull() || surface->IsKind(STANDARD_TYPE(Geom_Plane)))
            return {};
        double first = 0, last = 0, low = 0, high = 0;
        BRepTools::UVBounds(face, first, last, low, high);
        if (last - first < 2 * std::numbers::pi - near)
            return {};
        const gp_Ax3& axes = surface->Position();
        // The seam lies where U begins: with first = pi/2 the cosine vanishes and the seam points
        // along the surface's own Y direction.
        return Ring{face, surface,
                    gp_Vec(axes.XDirection()) * std::cos(first) +
                        gp_Vec(axes.YDirection()) * std::sin(first)};
    }
    gp_Ax1 axis() const { return surface->Axis(); }
};

class TurnOfRings
{
public:
    explicit TurnOfRings(const TopoDS_Shape& body)
    {
        TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, m_facesOfEdge);
    }

    // Null: there are none that could be in line, and aren't.
    Handle(BRepTools_ReShape) found()
    {
        for (int i = 1; i <= m_facesOfEdge.Extent(); ++i) {
            const TopTools_ListOfShape& faces = m_facesOfEdge(i);
            if (faces.Extent() != 2 || faces.First().IsSame(faces.Last()))
                continue;
            const std::optional<Ring> one = Ring::of(faces.First()), other = Ring::of(faces.Last());
            if (one && other && areApart(TopoDS::Edge(m_facesOfEdge.FindKey(i)), *one, *other) &&
                (turnsTo(*one, *other) || turnsTo(*other, *one)))
                return m_changes;
        }
        return {};
    }

private:
    // Worth turning only if the seams or the starts of two cones differ, and nothing else does.
    // The last test asks that the faces be smooth across the edge, within an angle of 0.01.
    static bool areApart(const TopoDS_Edge& edge, const Ring& ring, const Ring& other)
    {
        constexpr double bend = 0.01;
        const bool areInLine =
            ring.seam.IsEqual(other.seam, near) && haveOneStart(ring.surface, other.surface);
        return !areInLine && areAlike(ring.surface, other.surface) && areOneAxis(ring.axis(), other.axis()) &&
               BRepLib::ContinuityOfFaces(edge, ring.face, other.face, bend) >= GeomAbs_G1;
    }

    // If they are smooth where they meet, too, they are one: only tubes of different thickness may touch so.
    static bool areAlike(const Handle(Geom_Surface) & surface, const Handle(Geom_Surface) & other)
    {
        const auto tube = Handle(Geom_ToroidalSurface)::DownCast(surface),
                   second = Handle(Geom_ToroidalSurface)::DownCast(other);
        return surface->DynamicType() == other->DynamicType() &&
               (tube.IsNull() || (std::fabs(tube->MajorRadius() - second->MajorRadius()) < near &&
                                  std::fabs(tube->MinorRadius() - second->MinorRadius()) < near));
    }

    // The kernel doesn't know cones again whose heights are counted from elsewhere.
    static bool haveOneStart(const Handle(Geom_Surface) & surface, const Handle(Geom_Surface) & other)
    {
        const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface),
                   second = Handle(Geom_ConicalSurface)::DownCast(other);
        return cone.IsNull() || second.IsNull() ||
               (cone->Location().Distance(second->Location()) < near &&
                cone->Axis().Direction().IsEqual(second->Axis().Direction(), near));
    }

    bool turnsTo(const Ring& model, Ring first)
    {
        // With the model's surface even a cone counts its heights from the same point. Should a
        // neighbour reach this ring again with its old surface, `known` already holds the face and
        // keeps that one out.
        first.surface = model.surface;
        // An attempt that failed half way leaves its replacements behind, so both stores start
        // empty.
        m_changes = new BRepTools_ReShape;
        m_begun.clear();
        TopTools_MapOfShape known;
        for (std::vector<Ring> reached{first}; !reached.empty();) {
            const Ring ring = reached.back();
            reached.pop_back();
            if (known.Add(ring.face) && !turns(ring, model.seam, reached))
                return false;
        }
        return true;
    }

    bool turns(const Ring& ring, const gp_Dir& seam, std::vector<Ring>& reached)
    {
        std::vector<TopoDS_Edge> edges;
        for (const TopoDS_Edge& edge : realEdgesOf(ring.face)) {
            const TopoDS_Edge now = beginningAt(seam, edge, ring.axis());
            edges.push_back(now);
            if (now.IsSame(edge))
                continue;
            // A circle that begins elsewhere has a new corner, so rings on the same axis that
            // share it must move their seams there as well. Planes have no seam and take the
            // circle as it is; beside anything else the whole turn is given up.
            for (const TopoDS_Shape& face : m_facesOfEdge.FindFromKey(edge))
                if (const std::optional<Ring> beside = Ring::of(face);
                    beside && areOneAxis(beside->axis(), ring.axis()))
                    reached.push_back(*beside);
                else if (!BRep_Tool::Surface(TopoDS::Face(face))->IsKind(STANDARD_TYPE(Geom_Plane)))
                    return false;
        }
        gp_Ax3 axes(ring.axis().Location(), ring.axis().Direction(), seam);
        // gp_Ax3 comes out right-handed here. A left-handed surface must stay so, or U would run
        // the other way round and the normal would flip.
        if (!ring.surface->Position().Direct())
            axes.YReverse();
        const auto surface = Handle(Geom_ElementarySurface)::DownCast(ring.surface->Copy());
        surface->SetPosition(axes);
        const std::vector<TopoDS_Face> made = roundFaces(surface, bordersOf(edges));
        // roundFaces() chooses the seam's place itself and may return several faces or none, so
        // the outcome counts only if it is one full ring with its seam where it was wanted.
        const std::optional<Ring> now = made.size() == 1 ? Ring::of(made.front()) : std::nullopt;
        if (!now || !now->seam.IsEqual(seam, near))
            return false;
        m_changes->Replace(ring.face, now->face);
        return true;
    }

    // Only circles can begin anywhere.
    TopoDS_Edge beginningAt(const gp_Dir& seam, const TopoDS_Edge& edge, const gp_Ax1& axis)
    {
        const BRepAdaptor_Curve curve(edge);
        if (!curve.IsClosed() || curve.GetType() != GeomAbs_Circle ||
            !areOneAxis(axis, curve.Circle().Axis()))
            return edge;
        gp_Circ circle = curve.Circle();
        if (gp_Dir(gp_Vec(circle.Location(), curve.Value(curve.FirstParameter()))).IsEqual(seam, near))
            return edge;
        // Keyed by the bare TShape, so that both faces at this edge get the same new edge and stay
        // joined. The circle keeps its direction and only its start moves, which is why the old
        // orientation still fits.
        TopoDS_Edge& now = m_begun[edge.TShape().get()];
        if (now.IsNull()) {
            circle.SetPosition(gp_Ax2(circle.Location(), circle.Axis().Direction(), seam));
            now = BRepBuilderAPI_MakeEdge(circle);
            m_changes->Replace(edge.Oriented(TopAbs_FORWARD), now);
        }
        return TopoDS::Edge(now.Oriented(edge.Orientation()));
    }

    TopTools_IndexedDataMapOfShapeListOfShape m_facesOfEdge;
    Handle(BRepTools_ReShape) m_changes;
    std::map<const TopoDS_TShape*, TopoDS_Edge> m_begun;
};
} // namespace

std::vector<Handle(BRepTools_ReShape)> turnsOfRings(const TopoDS_Shape& body)
{
    constexpr std::size_t most = 50; // two might turn each other for ever
    std::vector<Handle(BRepTools_ReShape)> turns;
    TopoDS_Shape now = body;
    // Each turn is searched for in the body that the turns before have left, so they must be
    // applied in this order.
    while (turns.size() < most) {
        const Handle(BRepTools_ReShape) next =
            guarded([&] { return TurnOfRings(now).found(); }, Handle(BRepTools_ReShape)());
        if (next.IsNull())
            break;
        now = next->Apply(now);
        turns.push_back(next);
    }
    return turns;
}
} // namespace zr::kernel
