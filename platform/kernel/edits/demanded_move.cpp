/*
 * Finds by weighted least squares the one displacement that comes nearest to all the demands, and
 * measures how far a given displacement misses them.
 */
#include "kernel/edits/demanded_move.h"

#include <algorithm>
#include <cmath>

#include <math_Gauss.hxx>
#include <Standard_DomainError.hxx>

namespace zr::kernel
{
gp_Vec DemandedMove::way() const
{
    // On the diagonal it keeps the matrix solvable where the directions don't span space: a single
    // demand of 2 along X gives (2, 0, 0), with no move aside.
    constexpr double weak = 1e-12;
    math_Matrix all(1, 3, 1, 3, 0.);
    math_Vector wanted(1, 3, 0.), way(1, 3);
    for (int i = 1; i <= 3; ++i)
        all(i, i) = weak;
    for (const auto& [direction, distance, weight] : m_demands)
        for (int i = 1; i <= 3; ++i) {
            wanted(i) += weight * distance * direction.Coord(i);
            for (int k = 1; k <= 3; ++k)
                all(i, k) += weight * direction.Coord(i) * direction.Coord(k);
        }
    const math_Gauss solution(all);
    if (!solution.IsDone())
        throw Standard_DomainError("no such place");
    solution.Solve(wanted, way);
    return {way(1), way(2), way(3)};
}

double DemandedMove::worstMiss(const gp_Vec& way, double leastWeight) const
{
    double worst = 0;
    for (const Demand& each : m_demands)
        if (each.weight >= leastWeight)
            worst = std::max(worst, std::abs(way.Dot(each.direction) - each.distance));
    return worst;
}
} // namespace zr::kernel
