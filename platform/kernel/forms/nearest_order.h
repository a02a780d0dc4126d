// Lines of places that face each other, so that a surface between them isn't wrung.
#pragma once

#include <algorithm>
#include <vector>

namespace zr::kernel
{
template <class Place> double gapBetween(const std::vector<Place>& a, const std::vector<Place>& b)
{
    double sum = 0;
    for (std::size_t i = 0; i < a.size(); ++i)
        sum += a[i].point.Distance(b[i].point);
    return sum;
}

// Lines run either way, and rings begin anywhere, or at each so many places: as they are nearest. Both ends
// of a ring are the same place.
template <class Place>
std::vector<Place> facing(const std::vector<Place>& from, const std::vector<Place>& to,
                          const std::vector<Place>& reversed, bool isRing, int step = 1)
{
    constexpr double tolerance = 1e-6;
    std::vector<Place> nearest = to;
    for (std::vector<Place> now : {to, reversed}) {
        const int shifts = isRing ? static_cast<int>(to.size() - 1) / step : 1;
        for (int shift = 0; shift < shifts; ++shift) {
            if (gapBetween(from, now) < gapBetween(from, nearest) - tolerance)
                nearest = now;
            now.pop_back();
            std::ranges::rotate(now, now.begin() + step % static_cast<int>(now.size()));
            now.push_back(now.front());
        }
    }
    return nearest;
}
} // namespace zr::kernel
