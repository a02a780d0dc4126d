/*
 * Tells whether a place lies inside a closed outline or near its edge without walking all the
 * edges. The constructor cuts the outline's height into level bands and enters an edge in each
 * band it passes; both questions then test just the edges in the bands at the place's height. An
 * outline without corners has no bands, and both answer false.
 */
#include "hatch/IndexedOutline.h"

#include <algorithm>
#include <cmath>

IndexedOutline::IndexedOutline(std::vector<ZrGePoint2d> corners) : m_corners(std::move(corners))
{
    if (m_corners.empty())
        return;
    const auto [lowest, highest] = std::ranges::minmax(m_corners, {}, &ZrGePoint2d::y);
    // More would take too much room where long edges pass through all of them.
    const double count = std::ceil(4 * std::sqrt(static_cast<double>(m_corners.size())));
    m_lowest = lowest.y;
    m_bandHeight = (highest.y - lowest.y) / count;
    // 100 corners give 40 bands, 10000 give 400.
    m_bands.resize(static_cast<std::size_t>(count));
    for (std::size_t i = 0; i < m_corners.size(); ++i) {
        const auto [from, to] = std::minmax({m_corners[i].y, endOf(i).y});
        for (std::size_t band = bandAt(from); band <= bandAt(to); ++band)
            m_bands[band].push_back(static_cast<std::uint32_t>(i));
    }
}

std::size_t IndexedOutline::bandAt(double y) const
{
    // The highest corner would come out one band too far and is put into the last one. Places
    // above or below fall into an outer band, where the exact tests decide. A flat outline uses
    // band 0.
    const double band = m_bandHeight > 0 ? (y - m_lowest) / m_bandHeight : 0;
    return static_cast<std::size_t>(std::clamp(band, 0.0, static_cast<double>(m_bands.size() - 1)));
}

bool IndexedOutline::contains(ZrGePoint2d place) const
{
    bool isInside = false;
    if (m_bands.empty())
        return false;
    for (const std::uint32_t edge : m_bands[bandAt(place.y)]) {
        const ZrGePoint2d &a = m_corners[edge], b = endOf(edge);
        // Half-open in y: a corner at this very height counts once, and level edges, which would
        // divide by zero, are passed over.
        if ((a.y > place.y) != (b.y > place.y) && place.x < a.x + (b.x - a.x) * (place.y - a.y) / (b.y - a.y))
            isInside = !isInside;
    }
    return isInside;
}

bool IndexedOutline::isOnEdge(ZrGePoint2d place, double width) const
{
    if (m_bands.empty())
        return false;
    for (std::size_t band = bandAt(place.y - width); band <= bandAt(place.y + width); ++band)
        for (const std::uint32_t edge : m_bands[band]) {
            const ZrGePoint2d from = m_corners[edge];
            const ZrGeVector2d way = endOf(edge) - from, to = place - from;
            // An edge without length is measured from its corner.
            const double along = way.lengthSqrd() > 0 ? to.dotProduct(way) / way.lengthSqrd() : 0;
            if (place.distanceTo(from + way * std::clamp(along, 0.0, 1.0)) <= width)
                return true;
        }
    return false;
}
