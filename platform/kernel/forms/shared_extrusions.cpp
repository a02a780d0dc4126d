/*
 * Finds extruded faces that touch along edges and lie on one surface, though their base curves
 * start at different heights or their directions are opposite, and describes how to put them on a
 * single surface. The constructor does the search and records a place for each face that is to
 * change. The modification calls then only look these places up, handing out the common surface
 * and curves moved to fit it. Faces without a place are left as they are.
 */
#include "kernel/forms/shared_extrusions.h"

#include <cmath>
#include <map>
#include <optional>
#include <vector>

#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <gp.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include "kernel/forms/surface_change.h"

namespace zr::kernel
{
namespace
{
using Extrusion = Handle(Geom_SurfaceOfLinearExtrusion);

Extrusion extrusionOf(const TopoDS_Shape& face)
{
    // Null on other kinds of surface. The face's location is already worked into what BRep_Tool
    // returns, which is why NewSurface() can give an empty one.
    return Extrusion::DownCast(BRep_Tool::Surface(TopoDS::Face(face)));
}

struct Place {
    Extrusion surface;
    double height = 0;   // of the one before, on this one
    bool isOver = false; // that went the other way
};

// Nothing: they are two surfaces.
std::optional<Place> placeOn(const Extrusion& model, const Extrusion& other)
{
    constexpr double near = 1e-6, sameWay = 1e-9;
    constexpr int steps = 16;
    const Handle(Geom_Curve) line = model->BasisCurve(), second = other->BasisCurve();
    const double first = line->FirstParameter(), last = line->LastParameter();
    // Endless base curves have no ends to sample between. The parameter ranges must agree because
    // NewCurve2d() leaves U as it is.
    if (Precision::IsInfinite(first) || Precision::IsInfinite(last) ||
        !model->Direction().IsParallel(other->Direction(), sameWay) ||
        std::fabs(first - second->FirstParameter()) > near ||
        std::fabs(last - second->LastParameter()) > near)
        return {};
    // Measured along the model's direction: a base curve starting 5 further along it gives 5, one
    // starting 5 behind gives -5.
    const double height = gp_Vec(line->Value(first), second->Value(first)).Dot(model->Direction());
    const gp_Vec way = gp_Vec(model->Direction()) * height;
    for (int i = 0; i <= steps; ++i) {
        const double at = std::lerp(first, last, static_cast<double>(i) / steps);
        // Both curves must agree at equal parameters, at 17 points with both ends, not merely have
        // the same outline. A shift sideways fails here too, since only the part along the
        // direction is taken out.
        if (line->Value(at).Translated(way).Distance(second->Value(at)) > near)
            return {};
    }
    return Place{model, height, model->Direction().Dot(other->Direction()) < 0};
}

class Sharing final : public SurfaceChange
{
public:
    explicit Sharing(const TopoDS_Shape& body)
    {
        TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, m_facesOfEdge);
        // Each extruded face not yet reached becomes the model for its neighbors. It gets no place
        // itself, as it keeps its own surface.
        for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
            if (const Extrusion model = extrusionOf(face.Current());
                !model.IsNull() && m_known.Add(face.Current()))
                shareFrom(face.Current(), model);
    }
    bool isNeeded() const { return !m_places.empty(); }

    bool NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                    double& tolerance, bool& turnsWires, bool& turnsFace) override
    {
        const Place* const place = placeOf(face);
        if (!place)
            return false;
        surface = place->surface;
        location = TopLoc_Location();
        tolerance = BRep_Tool::Tolerance(face);
        turnsWires = turnsFace = place->isOver; // the normal looks the other way then
        return true;
    }
    bool NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge&, const TopoDS_Face&,
                    Handle(Geom2d_Curve) & curve, double& tolerance) override
    {
        const Place* const place = placeOf(face);
        if (!place)
            return false;
        // Copied, so that the curve of the old face stays untouched. V is mirrored first and
        // shifted after: with height 5, V 2 becomes 7, or 3 where the directions are opposite. The
        // other order would give -7.
        double first = 0, last = 0;
        curve = Handle(Geom2d_Curve)::DownCast(BRep_Tool::CurveOnSurface(edge, face, first, last)->Copy());
        if (place->isOver)
            curve->Mirror(gp::OX2d());
        curve->Translate(gp_Vec2d(0, place->height));
        tolerance = BRep_Tool::Tolerance(edge);
        return true;
    }

private:
    // Spreads from face to face across common edges, but compares each with the first model rather
    // than its neighbor, so small differences don't add up along a chain.
    void shareFrom(const TopoDS_Shape& first, const Extrusion& model)
    {
        for (std::vector<TopoDS_Shape> reached{first}; !reached.empty();) {
            const TopoDS_Shape from = reached.back();
            reached.pop_back();
            for (TopExp_Explorer edge(from, TopAbs_EDGE); edge.More(); edge.Next())
                for (const TopoDS_Shape& next : m_facesOfEdge.FindFromKey(edge.Current()))
                    if (share(model, next))
                        reached.push_back(next);
        }
    }
    bool share(const Extrusion& model, const TopoDS_Shape& face)
    {
        // A face already known, be it a model or placed, is refused, which also ends the search.
        // One that merely doesn't fit stays unknown and can still become a model.
        const Extrusion own = m_known.Contains(face) ? nullptr : extrusionOf(face);
        const std::optional<Place> place = own.IsNull() ? std::nullopt : placeOn(model, own);
        if (!place)
            return false;
        m_known.Add(face);
        // Keyed by the TShape, which stays the same when a face is met with another orientation.
        m_places[face.TShape().get()] = *place;
        return true;
    }
    const Place* placeOf(const TopoDS_Face& face) const
    {
        const auto found = m_places.find(face.TShape().get());
        return found == m_places.end() ? nullptr : &found->second;
    }

    TopTools_IndexedDataMapOfShapeListOfShape m_facesOfEdge;
    TopTools_MapOfShape m_known;
    std::map<const TopoDS_TShape*, Place> m_places;
};
} // namespace

Handle(BRepTools_Modification) sharingOfExtrusions(const TopoDS_Shape& body)
{
    const Handle(Sharing) sharing = new Sharing(body);
    return sharing->isNeeded() ? sharing.get() : nullptr;
}
} // namespace zr::kernel
