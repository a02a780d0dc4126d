#include "kernel/forms/disguises.h"

#include <Geom2d_Curve.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>

#include "kernel/forms/form_exchange.h"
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
    if (plain->IsKind(STANDARD_TYPE(Geom_Plane)))
        return new Geom_SurfaceOfLinearExtrusion(plain->VIso(0), plain->Position().YDirection());
    if (plain->IsKind(STANDARD_TYPE(Geom_CylindricalSurface)))
        return new Geom_SurfaceOfLinearExtrusion(plain->VIso(0), plain->Axis().Direction());
    const gp_Ax1 axis = plain->Axis();
    return new Geom_SurfaceOfRevolution(plain->UIso(0), plain->Position().Direct() ? axis : axis.Reversed());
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
        if (const Handle(Geom_Surface) other = ofAnyForm(surface); !other.IsNull()) {
            swaps[surface.get()] = other;
            m_back[other.get()] = surface;
        }
    }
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
    return m_change ? BRepTools_Modifier(result, new Swap(m_back)).ModifiedShape(result) : result;
}
} // namespace zr::kernel
