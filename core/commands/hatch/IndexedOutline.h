// An outline that is asked about many places: those of site plans have thousands of corners.
#pragma once

#include <cstdint>
#include <vector>

#include "geometry/points.h"

class IndexedOutline
{
public:
    explicit IndexedOutline(std::vector<ZrGePoint2d> corners);

    bool contains(ZrGePoint2d place) const;
    bool isOnEdge(ZrGePoint2d place, double width) const; // or beside it
    const std::vector<ZrGePoint2d>& corners() const { return m_corners; }

private:
    std::size_t bandAt(double y) const;
    ZrGePoint2d endOf(std::size_t edge) const
    {
        return m_corners[edge + 1 < m_corners.size() ? edge + 1 : 0];
    }

    std::vector<ZrGePoint2d> m_corners;
    double m_lowest = 0, m_bandHeight = 0;
    std::vector<std::vector<std::uint32_t>> m_bands; // the edges in each, by the corners where they begin
};
