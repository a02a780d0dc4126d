/*
 * Works out how much of each pixel a shape covers. addEdge splits an edge at the rows that it
 * crosses, and addPiece notes in each row how the coverage changes from pixel to pixel. finish
 * adds up these changes from the left, so all edges of the loops have to be in before it is
 * called; their order doesn't matter.
 */
#include "graphics/raster/coverage.h"

#include <algorithm>
#include <cmath>

namespace zr
{

// Two more places than pixels: an edge clamped to the right border begins at place width and
// writes its remainder to width + 1.
Coverage::Coverage(const PixelRect& area)
    : m_area(area), m_width(static_cast<std::size_t>(area.width()) + 2),
      m_sums(m_width * static_cast<std::size_t>(area.height()))
{
}

// Each edge covers all that lies right of it; edges downwards take it away again.
void Coverage::addEdge(double x1, double y1, double x2, double y2)
{
    if (y1 == y2)
        return;
    const float way = y1 < y2 ? 1 : -1;
    if (y1 > y2) {
        std::swap(x1, x2);
        std::swap(y1, y2);
    }
    const double slope = (x2 - x1) / (y2 - y1), width = m_area.width();
    const double low = std::max(y1, static_cast<double>(m_area.y1)),
                 high = std::min(y2, static_cast<double>(m_area.y2) + 1);
    for (double y = low; y < high;) {
        const double next = std::min(std::floor(y) + 1, high);
        const auto place = [&](double at) {
            // What lies left of the area moves to its border and still counts for the whole row;
            // what lies right of it lands in places that finish doesn't read.
            return static_cast<float>(std::clamp(x1 + (at - y1) * slope - m_area.x1, 0.0, width));
        };
        const auto row = static_cast<std::size_t>(static_cast<int>(std::floor(y)) - m_area.y1);
        addPiece(&m_sums[row * m_width], place(y), place(next), way * static_cast<float>(next - y));
        y = next;
    }
}

// A row keeps by how much each pixel is covered more than the one on its left.
void Coverage::addPiece(float* row, float x1, float x2, float rise)
{
    if (x1 > x2)
        std::swap(x1, x2);
    // An upright edge at 2.25 with rise 1 gets first 2 and last 3: it adds 0.75 to pixel 2 and the
    // other 0.25 to pixel 3, so all further ones have 1.
    const int first = static_cast<int>(x1), last = std::max(static_cast<int>(std::ceil(x2)), first + 1);
    const float perPixel = x2 > x1 ? 1 / (x2 - x1) : 0;
    float passed = 0, left = 0; // part of the edge, and coverage of the pixel before
    for (int x = first; x < last; ++x) {
        const float from = std::max(x1, static_cast<float>(x)), to = std::min(x2, static_cast<float>(x + 1));
        const float share = last == first + 1 ? 1 : (to - from) * perPixel;
        const float covered = rise * (passed + share * (static_cast<float>(x + 1) - (from + to) / 2));
        row[x] += covered - left;
        left = covered;
        passed += share;
    }
    row[last] += rise - left;
}

std::vector<std::uint8_t> Coverage::finish() const
{
    std::vector<std::uint8_t> covered;
    covered.reserve(static_cast<std::size_t>(m_area.width()) * static_cast<std::size_t>(m_area.height()));
    for (const float* row = m_sums.data(); row < m_sums.data() + m_sums.size(); row += m_width) {
        float sum = 0;
        for (int x = 0; x < m_area.width(); ++x) {
            sum += row[x];
            // The sign depends on the direction of the loop and is dropped. Loops in the same
            // direction that overlap stop at 1, while an opposite one inside cancels out to a
            // hole.
            covered.push_back(static_cast<std::uint8_t>(std::min(std::fabs(sum), 1.0f) * 255 + 0.5f));
        }
    }
    return covered;
}

} // namespace zr
