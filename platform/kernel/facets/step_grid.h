// The parameters of a face, counted in steps that are as close together as its surface bends. Triangles are
// made where each step is as long as any other: there none is pointed, and in space they are as long as the
// surface is straight.
#pragma once

#include <vector>

#include <Geom_Surface.hxx>
#include <gp_Pnt2d.hxx>
#include <IMeshTools_Parameters.hxx>
#include <TopoDS_Face.hxx>

namespace zr::kernel
{
struct Pieces;

class StepGrid
{
public:
    StepGrid(const TopoDS_Face& face, const IMeshTools_Parameters& fineness);

    gp_XY placeOf(const gp_Pnt2d& flat) const { return {m_u.countAt(flat.X()), m_v.countAt(flat.Y())}; }
    gp_Pnt2d flat(const gp_XY& place) const
    {
        return {m_u.parameterAt(place.X()), m_v.parameterAt(place.Y())};
    }
    gp_Pnt pointAt(const gp_Pnt2d& place) const { return m_surface->Value(place.X(), place.Y()); }
    int uCount() const { return m_u.count(); }
    int vCount() const { return m_v.count(); }

private:
    class Axis
    {
    public:
        Axis() = default;
        explicit Axis(std::vector<double> steps) : m_steps(std::move(steps)) {}
        int count() const { return static_cast<int>(m_steps.size()) - 1; }
        double countAt(double parameter) const;
        double parameterAt(double count) const;

    private:
        std::vector<double> m_steps; // with both ends
    };

    double measure(Pieces& u, Pieces& v) const;

    Handle(Geom_Surface) m_surface;
    IMeshTools_Parameters m_fineness;
    Axis m_u, m_v;
};
} // namespace zr::kernel
