// A spline goes through another point, or in another direction there: all control points move as little as
// they can.
#include "geometry/bending.h"

#include <array>
#include <cmath>

namespace zr
{

// Clears a copy of the curve to all-zero control points, then sets single points to a unit vector:
// what the copy gives at t is that point's share in place and first derivative. Point 4 is in the
// group from 3 to 5, so its share is read from the y coordinate.
std::vector<Influence> influencesAt(const ZrGeNurbCurve3d& curve, double t)
{
    // A curve depends on each coordinate of its control points alike: three of them are tried at once.
    const std::size_t count = curve.points().size();
    ZrGeNurbCurve3d probe = curve;
    for (std::size_t i = 0; i < count; ++i)
        probe.setControlPoint(static_cast<int>(i), {});
    std::vector<Influence> influences(count);
    for (std::size_t first = 0; first < count; first += 3) {
        const std::size_t end = std::min(first + 3, count);
        for (std::size_t i = first; i < end; ++i) {
            ZrGePoint3d unit;
            unit[static_cast<int>(i - first)] = 1;
            probe.setControlPoint(static_cast<int>(i), unit);
        }
        const ZrGePoint3d place = probe.evalPoint(t);
        const ZrGeVector3d direction = probe.derivative(t, 1);
        for (std::size_t i = first; i < end; ++i) {
            influences[i] = {place[static_cast<int>(i - first)], direction[static_cast<int>(i - first)]};
            // Back to zero, or this group would add to the readings of the next one.
            probe.setControlPoint(static_cast<int>(i), {});
        }
    }
    return influences;
}

// Solves for the moves with the smallest sum of squares that add up to the wanted changes. Halfway
// along a straight segment the influences are {0.5, -1} and {0.5, 1}, so the sums are 0.5 and 2 on
// the diagonal: a wanted shift d with the derivative kept moves both ends by d. The result is
// empty if the conditions depend on one another.
template <std::size_t size>
std::vector<ZrGeVector3d> leastMoves(const std::vector<std::array<double, size>>& influences,
                                     const std::array<ZrGeVector3d, size>& wanted)
{
    double sums[size][size] = {};
    for (const auto& each : influences)
        for (std::size_t i = 0; i < size; ++i)
            for (std::size_t k = 0; k < size; ++k)
                sums[i][k] += each[i] * each[k];
    // Gauss, with the largest number first.
    std::array<ZrGeVector3d, size> factors = wanted;
    for (std::size_t column = 0; column < size; ++column) {
        std::size_t largest = column;
        for (std::size_t row = column + 1; row < size; ++row)
            if (std::abs(sums[row][column]) > std::abs(sums[largest][column]))
                largest = row;
        std::swap(sums[largest], sums[column]);
        std::swap(factors[largest], factors[column]);
        if (std::abs(sums[column][column]) < 1e-14)
            return {};
        // Clears the column above the diagonal as well as below, so that no back substitution is
        // needed and the division by sums[i][i] further down completes the solution.
        for (std::size_t row = 0; row < size; ++row) {
            const double share = row == column ? 0 : sums[row][column] / sums[column][column];
            for (std::size_t k = 0; k < size; ++k)
                sums[row][k] -= share * sums[column][k];
            factors[row] -= factors[column] * share;
        }
    }
    std::vector<ZrGeVector3d> moves;
    for (const auto& each : influences) {
        ZrGeVector3d move;
        for (std::size_t i = 0; i < size; ++i)
            move += factors[i] * (each[i] / sums[i][i]);
        moves.push_back(move);
    }
    return moves;
}
// The template's body is in this file, so the sizes used elsewhere have to be instantiated here.
template std::vector<ZrGeVector3d> leastMoves<2>(const std::vector<std::array<double, 2>>&,
                                                 const std::array<ZrGeVector3d, 2>&);
template std::vector<ZrGeVector3d> leastMoves<3>(const std::vector<std::array<double, 3>>&,
                                                 const std::array<ZrGeVector3d, 3>&);

// The direction is the whole first derivative, its length included. Returns false and leaves the
// curve as it was if no moves could be found.
bool bend(ZrGeNurbCurve3d& curve, double t, const ZrGePoint3d& place, const ZrGeVector3d& direction)
{
    std::vector<std::array<double, 2>> influences;
    for (const Influence& each : influencesAt(curve, t))
        influences.push_back({each.place, each.direction});
    // Both differences are taken from the curve before its first control point changes.
    const std::vector<ZrGeVector3d> moves =
        leastMoves<2>(influences, {place - curve.evalPoint(t), direction - curve.derivative(t, 1)});
    for (std::size_t i = 0; i < moves.size(); ++i)
        curve.setControlPoint(static_cast<int>(i), curve.points()[i] + moves[i]);
    return !moves.empty();
}

} // namespace zr
