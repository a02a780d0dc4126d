// A spline surface through a grid of points.
#pragma once

#include <Geom_BSplineSurface.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>

namespace zr::kernel
{
// One direction of it. Parameters lie evenly between the first and the last whatever the points are: surfaces
// that share the points of a border share the border.
class SplineAxis
{
public:
    SplineAxis(int count, int degree, double first = 0, double last = 1);

    int count() const { return m_parameters.Length(); }
    int degree() const { return m_degree; }
    double parameter(int i) const { return m_parameters(i); } // from 1 on
    const TColStd_Array1OfReal& knots() const { return m_knots; }
    const TColStd_Array1OfInteger& repetitions() const { return m_repetitions; }

    void makePoles(TColgp_Array1OfPnt& points) const; // of points on a line
private:
    int m_degree;
    TColStd_Array1OfReal m_parameters, m_flatKnots, m_knots;
    TColStd_Array1OfInteger m_contacts, m_repetitions;
};

Handle(Geom_BSplineSurface)
    surfaceThrough(TColgp_Array2OfPnt points, const SplineAxis& u, const SplineAxis& v);
} // namespace zr::kernel
