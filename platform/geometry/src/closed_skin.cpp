/*
 * Tells whether triangles, given as three corners each, close up: every side must be matched by
 * one that runs the other way between the same places, counting repeats.
 */
#include "geometry/closed_skin.h"

#include <algorithm>
#include <utility>

#include "geometry/place_numbers.h"

bool zr::areClosed(std::span<const ZrGePoint3d> corners)
{
    PlaceNumbers numbers;
    numbers.expect(corners.size() / 4); // mostly six triangles share one
    std::vector<std::pair<std::uint32_t, std::uint32_t>> sides, opposite;
    // Corners left over after the last full triangle are ignored, and an empty list counts as
    // closed.
    for (std::size_t first = 0; first + 2 < corners.size(); first += 3)
        for (std::size_t i = 0; i < 3; ++i) {
            const std::uint32_t from = numbers.of(corners[first + i]),
                                to = numbers.of(corners[first + (i + 1) % 3]);
            sides.emplace_back(from, to);
            opposite.emplace_back(to, from);
        }
    // Sorting both lists lets one comparison check the matching, multiplicity included.
    std::ranges::sort(sides);
    std::ranges::sort(opposite);
    return sides == opposite;
}
