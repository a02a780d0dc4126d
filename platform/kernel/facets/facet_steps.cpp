/*
 * Chooses parameters along a curve, closer together where it bends more. Pieces cuts the range
 * into short parts, the caller fills needed with steps per unit for each, count() adds them up and
 * steps() spreads the places accordingly. stepsAlong() does all this for a curve in space.
 */
#include "kernel/facets/facet_steps.h"

#include <algorithm>
#include <cmath>

#include <TColStd_Array1OfReal.hxx>

namespace zr::kernel
{
Pieces::Pieces(const std::vector<double>& knots)
{
    constexpr int least = 16;
    // One interval gets 16 pieces, three get 5 each, and from eight on each gets 2. At least two
    // knots are required, or this divides by zero.
    const int ofEach = std::max(2, least / static_cast<int>(knots.size() - 1));
    for (std::size_t knot = 1; knot < knots.size(); ++knot)
        for (int piece = 0; piece < ofEach; ++piece)
            ends.push_back(std::lerp(knots[knot - 1], knots[knot], double(piece) / ofEach));
    // Sized before the last end is added, so there is one entry for each piece.
    needed.resize(ends.size());
    ends.push_back(knots.back());
}

double Pieces::count() const
{
    double all = 0;
    for (std::size_t i = 0; i < needed.size(); ++i)
        all += needed[i] * length(i);
    return all;
}

std::vector<double> Pieces::steps(double wished) const
{
    const int count = std::max(1, static_cast<int>(std::ceil(wished)));
    const double all = this->count(), length = ends.back() - ends.front(), more = std::max(0., count - all);
    std::vector<double> places{ends.front()};
    double before = 0;
    for (std::size_t i = 0; i < needed.size(); ++i) {
        // The shares add up to 1. If two pieces of length 1 need 3 and 1 steps and 8 are wished,
        // more is 4, which adds 2 to each: 5/8 and 3/8. A straight line needs 0, but then more is
        // at least 1, so nothing is divided by zero.
        const double share = (needed[i] + more / length) * this->length(i) / (all + more);
        for (int next = static_cast<int>(std::ssize(places));
             next < count && double(next) / count < before + share; ++next)
            places.push_back(ends[i] + this->length(i) * (double(next) / count - before) / share);
        before += share;
    }
    places.push_back(ends.back());
    return places;
}

double stepsNeeded(const gp_Vec& first, const gp_Vec& second, const IMeshTools_Parameters& fineness)
{
    const double speed = first.Magnitude();
    if (speed <= 0)
        return 0;
    const double turning = first.Crossed(second).Magnitude() / (speed * speed); // radians
    // An arc with step s and curvature k stands s * s * k / 8 off its chord, hence the root. A
    // circle of radius 10 turns 1 radian per unit; a deflection of 0.1 asks for sqrt(10 / 0.8) =
    // 3.54 steps per radian, 23 for the full circle.
    return std::max(turning / fineness.Angle, std::sqrt(turning * speed / (8 * fineness.Deflection)));
}

std::vector<double> stepsAlong(const Adaptor3d_Curve& curve, const IMeshTools_Parameters& fineness)
{
    TColStd_Array1OfReal knots(1, curve.NbIntervals(GeomAbs_CN) + 1);
    curve.Intervals(knots, GeomAbs_CN);
    Pieces pieces({knots.begin(), knots.end()});
    for (std::size_t i = 0; i < pieces.needed.size(); ++i) {
        gp_Pnt ignored;
        gp_Vec first, second;
        curve.D2(pieces.middle(i), ignored, first, second);
        pieces.needed[i] = stepsNeeded(first, second, fineness);
    }
    return pieces.steps(pieces.count());
}
} // namespace zr::kernel
