/*
 * Gives the surfaces of a body equal or longer ones with the same parameters, and later puts the
 * old ones back into what was made of it. The constructor notes the swaps both ways: a Swap
 * carries them over the body by way of a BRepTools_Modifier, and m_back keeps the way home. From
 * then on now() leads from the given body's edges and faces to those of body(), and takenOff()
 * runs a second Swap over the result. Surfaces are known by their address, so both runs need faces
 * that still point to the same objects.
 */
#include "kernel/forms/disguises.h"

#include <BRepTools.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert.hxx>
#include <GeomLib.hxx>
#include <Precision.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/surface_change.h"

namespace zr::kernel
{
namespace
{
class Swap final : public SurfaceChange
{
public:
    explicit Swap(const SurfaceSwaps& swaps) : m_swaps(swaps) {}

    bool NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                    double& tolerance, bool& turnsWires, bool& turnsFace) override
    {
        // This overload returns the surface as it is stored and leaves the face's placement in
        // location. The one without a location may return a moved copy, whose address would be in
        // no map.
        const auto swap = m_swaps.find(BRep_Tool::Surface(face, location).get());
        if (swap == m_swaps.end())
            return false;
        surface = swap->second;
        tolerance = BRep_Tool::Tolerance(face);
        turnsWires = turnsFace = false;
        return true;
    }
    bool NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge&, const TopoDS_Face&,
                    Handle(Geom2d_Curve) & curve, double& tolerance) override
    {
        TopLoc_Location location;
        if (!m_swaps.contains(BRep_Tool::Surface(face, location).get()))
            return false;
        double first = 0, last = 0;
        // The parameters are the old ones, so the flat curve fits the new surface as it is. For a
        // plane that stores none the kernel works one out here, and an extruded surface needs it.
        curve = Handle(Geom2d_Curve)::DownCast(BRep_Tool::CurveOnSurface(edge, face, first, last)->Copy());
        tolerance = BRep_Tool::Tolerance(edge);
        return true;
    }

private:
    const SurfaceSwaps m_swaps;
};

// With the same parameters. Null: it has no other form.
Handle(Geom_Surface) ofAnyForm(const Handle(Geom_Surface) & surface)
{
    const auto plain = Handle(Geom_ElementarySurface)::DownCast(surface);
    if (plain.IsNull())
        return {};
    // A plane is origin + u * X + v * Y, so its line at v = 0, pushed along Y, reaches the same
    // place at the same u and v. A cylinder's circle does so along the axis.
    if (plain->IsKind(STANDARD_TYPE(Geom_Plane)))
        return new Geom_SurfaceOfLinearExtrusion(plain->VIso(0), plain->Position().YDirection());
    if (plain->IsKind(STANDARD_TYPE(Geom_CylindricalSurface)))
        return new Geom_SurfaceOfLinearExtrusion(plain->VIso(0), plain->Axis().Direction());
    // What is left has its outline at u = 0 and turns it round the axis by u. In a left-handed
    // system u runs the other way, hence the reversed axis.
    const gp_Ax1 axis = plain->Axis();
    return new Geom_SurfaceOfRevolution(plain->UIso(0), plain->Position().Direct() ? axis : axis.Reversed());
}

Handle(Geom_BSplineCurve) profileOf(const Handle(Geom_Surface) & surface)
{
    const auto extruded = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(surface);
    return extruded.IsNull() ? nullptr : Handle(Geom_BSplineCurve)::DownCast(extruded->BasisCurve());
}

FaceSpan spanOf(const TopoDS_Face& face)
{
    FaceSpan used;
    BRepTools::UVBounds(face, used.u.first, used.u.last, used.v.first, used.v.last);
    return used;
}

// Goes on straight beyond both ends of what the face uses. Null: it isn't extruded, or has no ends.
Handle(Geom_Surface) longer(const TopoDS_Face& face, const Handle(Geom_Surface) & surface)
{
    const Handle(Geom_BSplineCurve) profile = profileOf(surface);
    if (profile.IsNull())
        return {};
    const Span used = spanOf(face).u;
    const gp_Pnt start = profile->Value(used.first), end = profile->Value(used.last);
    // The ends meet, so the profile is closed and there is nowhere to go on.
    if (start.Distance(end) < Precision::Confusion())
        return {};
    Handle(Geom_BoundedCurve) line =
        GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(profile, used.first, used.last));
    // Measured before the loop, so that both ends grow alike: a piece 10 long gets 5 at each end
    // and is 20 long in the end.
    const double more = GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(line)) / 2;
    for (const bool isEnd : {true, false}) {
        gp_Pnt place;
        gp_Vec way;
        line->D1(isEnd ? line->LastParameter() : line->FirstParameter(), place, way);
        GeomLib::ExtendCurveToPoint(line, place.Translated(way.Normalized() * (isEnd ? more : -more)), 1,
                                    isEnd);
    }
    // Swap reuses the edges' flat curves, so the old part must keep its parameters. Where the old
    // ends are no longer met at them, the surface isn't swapped.
    const bool hasSameParameters = line->Value(used.first).Distance(start) < Precision::Confusion() &&
                                   line->Value(used.last).Distance(end) < Precision::Confusion();
    const auto extruded = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(surface);
    return hasSameParameters ? new Geom_SurfaceOfLinearExtrusion(line, extruded->Direction()) : nullptr;
}

// The face doesn't reach beyond the surface's ends.
bool isWithin(const TopoDS_Face& face, const Handle(Geom_Surface) & surface)
{
    const Handle(Geom_BSplineCurve) profile = profileOf(surface);
    // Planes, cylinders and the like have no profile that could end too soon, so they can go back.
    if (profile.IsNull())
        return true;
    const Span used = spanOf(face).u;
    return used.first >= profile->FirstParameter() - Precision::PConfusion() &&
           used.last <= profile->LastParameter() + Precision::PConfusion();
}
} // namespace

Disguise::Disguise(const TopoDS_Shape& body, Form form) : m_body(body)
{
    if (form == Form::Own)
        return;
    SurfaceSwaps swaps;
    for (const TopoDS_Face& face : facesOf(body)) {
        TopLoc_Location location;
        const Handle(Geom_Surface) surface = BRep_Tool::Surface(face, location);
        if (swaps.contains(surface.get()))
            continue;
        const Handle(Geom_Surface) other = form == Form::Any ? ofAnyForm(surface) : longer(face, surface);
        if (!other.IsNull()) {
            swaps[surface.get()] = other;
            // The key is a bare address. The faces of m_body hold the new surface, which keeps it
            // good, and the handle holds the old one.
            m_back[other.get()] = surface;
        }
    }
    if (swaps.empty())
        return;
    m_change = std::make_unique<BRepTools_Modifier>(body, new Swap(swaps));
    m_body = m_change->ModifiedShape(body);
}

TopoDS_Edge Disguise::now(const TopoDS_Edge& edge) const
{
    return m_change ? TopoDS::Edge(m_change->ModifiedShape(edge)) : edge;
}

TopoDS_Face Disguise::now(const TopoDS_Face& face) const
{
    return m_change ? TopoDS::Face(m_change->ModifiedShape(face)) : face;
}

TopoDS_Shape Disguise::takenOff(const TopoDS_Shape& result) const
{
    if (!m_change)
        return result;
    // A copy, since what is dropped depends on this result. One face that reaches into the added
    // part is enough: its surface then stays long for whatever else lies on it.
    SurfaceSwaps back = m_back;
    for (const TopoDS_Face& face : facesOf(result)) {
        TopLoc_Location location;
        const auto swap = back.find(BRep_Tool::Surface(face, location).get());
        if (swap != back.end() && !isWithin(face, swap->second))
            back.erase(swap);
    }
    return BRepTools_Modifier(result, new Swap(back)).ModifiedShape(result);
}
} // namespace zr::kernel
