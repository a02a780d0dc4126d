// Where a place goes that several faces meet in, when each of them moves.
#pragma once

#include <vector>

#include <gp_Vec.hxx>

namespace zr::kernel
{
// It has moved so far along each of some directions, and no farther aside than it must.
class DemandedMove
{
public:
    // Of demands that can't all be met the heavier ones are.
    void demand(const gp_Vec& direction, double distance, double weight = 1)
    {
        m_demands.push_back({direction, distance, weight});
    }

    gp_Vec way() const; // throws where there is none
    double worstMiss(const gp_Vec& way, double leastWeight = 0) const;

private:
    struct Demand {
        gp_Vec direction;
        double distance = 0, weight = 1;
    };
    std::vector<Demand> m_demands;
};
} // namespace zr::kernel
