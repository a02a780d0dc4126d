// A surface as a field: how far each point lies from it. Where a surface of our own making ends, the plane
// that touches it there goes on.
#pragma once

#include <optional>

#include <Geom_Surface.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Vec.hxx>
#include <ShapeAnalysis_Surface.hxx>

namespace zr::kernel
{
class SurfaceField
{
public:
    explicit SurfaceField(const Handle(Geom_Surface) & surface);
    // The arc of a barrel, made a whole circle, crosses the axis: beyond that the surface is another one,
    // which may come nearer to a point. Only the part round the place counts.
    SurfaceField(const Handle(Geom_Surface) & surface, const gp_Pnt2d& place);

    struct Value {
        double distance = 0; // below 0 on the side from which the normal comes
        gp_Vec normal;
    };
    Value at(const gp_Pnt& point) const;
    double distanceOf(const gp_Pnt& point) const; // the same, but also at the tip, where there is no normal
    gp_Pnt2d parametersAt(const gp_Pnt& point) const;
    const Handle(Geom_Surface) & surface() const { return m_surface; }
    // Points lie no farther off: from one to the next it is a short way then.
    void expectWithin(double distance) { m_farthest = distance; }
    void lookFrom(const gp_Pnt2d& place) const { m_last = place; } // for the next point

private:
    struct Foot {
        gp_Pnt point;
        std::optional<gp_Vec> normal; // none at a tip
    };
    Foot footOf(const gp_Pnt& point) const;

    Handle(Geom_Surface) m_surface;
    Handle(ShapeAnalysis_Surface) m_search;
    bool m_isSmoothSheet = false;           // with borders all round, and without creases
    mutable std::optional<gp_Pnt2d> m_last; // that was found
    double m_farthest = 1e-7;
};
} // namespace zr::kernel
