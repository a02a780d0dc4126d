/*
 * Finds splines that pass through given points at evenly spaced parameters. A SplineAxis fixes
 * parameters and knots once, and makePoles then solves for any row of points; surfaceThrough does
 * so along v, then along u on the poles that gave.
 */
#include "kernel/forms/grid_spline.h"

#include <BSplCLib.hxx>
#include <Standard_DomainError.hxx>

namespace zr::kernel
{
SplineAxis::SplineAxis(int count, int degree, double first, double last)
    : m_degree(degree), m_parameters(1, count), m_flatKnots(1, count + degree + 1),
      m_knots(1, count - degree + 1), m_contacts(1, count), m_repetitions(1, count - degree + 1)
{
    // Needs at least two points, and more points than the degree. With 7 points, degree 3 and 0 to
    // 1, the knots are 0, 1/3, 1/2, 2/3, 1, repeated 4, 1, 1, 1, 4 times: 11 in all, which is 7 +
    // 3 + 1.
    for (int i = 1; i <= count; ++i)
        m_parameters(i) = first + (last - first) * (i - 1) / (count - 1);
    m_contacts.Init(0);
    const int inner = count - degree - 1; // each the mean of the parameters around
    m_repetitions.Init(1);
    m_repetitions(1) = m_repetitions(inner + 2) = degree + 1;
    m_knots(1) = first;
    m_knots(inner + 2) = last;
    for (int i = 1; i <= inner; ++i) {
        double sum = 0;
        for (int k = 1; k <= degree; ++k)
            sum += m_parameters(i + k);
        m_knots(i + 1) = sum / degree;
    }
    BSplCLib::KnotSequence(m_knots, m_repetitions, m_flatKnots);
}

void SplineAxis::makePoles(TColgp_Array1OfPnt& points) const
{
    int problem = 0;
    // Overwrites the points with the poles.
    BSplCLib::Interpolate(m_degree, m_flatKnots, m_parameters, m_contacts, points, problem);
    if (problem)
        throw Standard_DomainError("no spline through the points");
}

Handle(Geom_BSplineSurface)
    surfaceThrough(TColgp_Array2OfPnt points, const SplineAxis& u, const SplineAxis& v)
{
    for (int i = 1; i <= u.count(); ++i) {
        TColgp_Array1OfPnt line(1, v.count());
        for (int k = 1; k <= v.count(); ++k)
            line(k) = points(i, k);
        v.makePoles(line);
        for (int k = 1; k <= v.count(); ++k)
            points(i, k) = line(k);
    }
    for (int k = 1; k <= v.count(); ++k) {
        TColgp_Array1OfPnt line(1, u.count());
        for (int i = 1; i <= u.count(); ++i)
            line(i) = points(i, k);
        u.makePoles(line);
        for (int i = 1; i <= u.count(); ++i)
            points(i, k) = line(i);
    }
    return new Geom_BSplineSurface(points, u.knots(), v.knots(), u.repetitions(), v.repetitions(), u.degree(),
                                   v.degree());
}
} // namespace zr::kernel
