/*
 * Finds the parameters at which a surface stops being as smooth as asked, and spreads sample
 * places between them. For a B-spline surface the breaks are read from its knots and their
 * multiplicities; for other surfaces the kernel's adaptor is asked. placesAcross builds on the
 * same breaks, asked for at the highest smoothness, and divides the pieces between them evenly.
 */
#include "kernel/forms/smooth_pieces.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include <Geom_BSplineSurface.hxx>
#include <TColStd_Array1OfReal.hxx>

namespace zr::kernel
{
namespace
{
// Of how many derivatives.
int orderOf(GeomAbs_Shape smoothness)
{
    switch (smoothness) {
    case GeomAbs_C0: return 0;
    case GeomAbs_G1:
    case GeomAbs_C1: return 1;
    case GeomAbs_G2:
    case GeomAbs_C2: return 2;
    case GeomAbs_C3: return 3;
    // GeomAbs_CN lands here. A knot takes at least one derivative from the degree, so none can
    // reach MaxDegree and all inner knots count as breaks.
    default: return Geom_BSplineSurface::MaxDegree();
    }
}

std::vector<double> endsOfKernel(const Adaptor3d_Surface& surface, bool ofV, GeomAbs_Shape smoothness)
{
    TColStd_Array1OfReal ends(
        1, 1 + (ofV ? surface.NbVIntervals(smoothness) : surface.NbUIntervals(smoothness)));
    ofV ? surface.VIntervals(ends, smoothness) : surface.UIntervals(ends, smoothness);
    return {ends.begin(), ends.end()};
}
} // namespace

std::vector<double> endsOfSmoothPieces(const Adaptor3d_Surface& surface, bool ofV, GeomAbs_Shape smoothness)
{
    if (surface.GetType() != GeomAbs_BSplineSurface)
        return endsOfKernel(surface, ofV, smoothness);
    const Handle(Geom_BSplineSurface) net = surface.BSpline();
    const double first = ofV ? surface.FirstVParameter() : surface.FirstUParameter(),
                 last = ofV ? surface.LastVParameter() : surface.LastUParameter(),
                 same = 1e-9 * (last - first);
    const int degree = ofV ? net->VDegree() : net->UDegree(), count = ofV ? net->NbVKnots() : net->NbUKnots();
    const auto knot = [&](int i) { return ofV ? net->VKnot(i) : net->UKnot(i); };
    const bool isPeriodic = ofV ? net->IsVPeriodic() : net->IsUPeriodic();
    // Without a period the step is infinite, so the inner loop below looks at a knot just once.
    const double period = isPeriodic ? knot(count) - knot(1) : INFINITY;
    std::vector<double> ends{first, last};
    // The first and last knots of a periodic surface are the same place one period apart; starting
    // at 2 counts it once.
    for (int i = isPeriodic ? 2 : 1; i <= count; ++i) {
        // A knot of multiplicity m leaves degree - m derivatives continuous: a single knot of a
        // cubic leaves 2, which is no break for C2 but is one for C3.
        if (degree - (ofV ? net->VMultiplicity(i) : net->UMultiplicity(i)) >= orderOf(smoothness))
            continue;
        // Moves the knot by whole periods to its first place at or after first: with period 10,
        // first 12 and knot 5 this is -10, and the place is 15.
        const double turns = isPeriodic ? std::floor((knot(i) - first) / period) * period : 0;
        for (double place = knot(i) - turns; place < last - same; place += period)
            if (place > first + same)
                ends.push_back(place);
    }
    // Both ends were put in first, and shifted knots need not come in rising order.
    std::ranges::sort(ends);
    return ends;
}

std::vector<double> placesAcross(const Adaptor3d_Surface& surface, bool ofV, double first, double last)
{
    constexpr int steps = 4, atLeast = 16;
    std::vector<double> ends{first};
    // Strictly between, so that first and last, which are put in by hand, don't come twice.
    std::ranges::copy_if(endsOfSmoothPieces(surface, ofV, GeomAbs_CN), std::back_inserter(ends),
                         [&](double end) { return end > first && end < last; });
    ends.push_back(last);
    // One piece is cut into 16, two into 8 each, three into 5 each, four or more into 4 each.
    // There is at least one piece, so this never divides by zero.
    const int each = std::max(steps, atLeast / static_cast<int>(ends.size() - 1));
    std::vector<double> places{first};
    for (std::size_t i = 1; i < ends.size(); ++i)
        for (int k = 1; k <= each; ++k)
            places.push_back(ends[i - 1] + (ends[i] - ends[i - 1]) * k / each);
    return places;
}
} // namespace zr::kernel
